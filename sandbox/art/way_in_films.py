"""The films behind the way in: a gate at dusk, the gate as it opens, and the terrace on which a role stands."""
import math
import random
import subprocess

from PIL import Image, ImageDraw, ImageFilter

from art.drawing import CREAM, DATA, GOLD, INK, JADE, SCALE, box, canvas, mix, shrink, text
from art.shapes import landscape

WIDTH, HEIGHT, RATE = 1280, 720, 15
LACQUER, TILE, STONE, FLAME = (128, 44, 40), mix(INK, JADE, .3), mix(INK, (150, 150, 160), .3), (255, 190, 100)
DOORWAY = (440, 236, 840, 590)


def polygon(image, points, color):
    ImageDraw.Draw(image).polygon([(x * SCALE, y * SCALE) for x, y in points], color)


def oval(image, x, y, across, down, fill=None, outline=None, width=1):
    area = [v * SCALE for v in (x - across, y - down, x + across, y + down)]
    ImageDraw.Draw(image).ellipse(area, fill, outline, width * SCALE)


def glow(image, x, y, across, down, color, opacity):
    light = Image.new("RGBA", image.size, color + (0,))
    oval(light, x, y, across, down, color + (opacity,))
    image.alpha_composite(light.filter(ImageFilter.GaussianBlur(min(across, down) * SCALE / 2)))


def roof(image, middle, top, half, height):
    """Eaves that sweep up at both ends."""
    parts = [step / 20 - 1 for step in range(41)]
    eaves = [(middle + half * part, top + height * (1 - .55 * abs(part) ** 5)) for part in parts]
    slope = [(half * (.68 + .32 * (step / 10) ** 2), top + height * .5 * math.sin(step / 10 * 1.9)) for step in range(11)]
    polygon(image, [(middle - x, y) for x, y in slope] + eaves + [(middle + x, y) for x, y in reversed(slope)], TILE)
    draw = ImageDraw.Draw(image)
    for (x, y), part in zip(eaves[2:-2], parts[2:-2]):
        draw.line([v * SCALE for v in (middle + half * part * .72, top + 2, x, y)], mix(TILE, INK, .6), 2 * SCALE)
    draw.line([(x * SCALE, y * SCALE) for x, y in eaves], GOLD, 3 * SCALE, "curve")
    box(image, (middle - half * .7, top - 6, middle + half * .7, top + 3), 4, mix(TILE, GOLD, .45))


def lantern(image, x, y):
    glow(image, x, y, 60, 60, FLAME, 130)
    box(image, (x - 1, y - 70, x + 1, y + 52), 0, GOLD)
    box(image, (x - 10, y - 30, x + 10, y + 30), 3, GOLD)
    for across, color in ((25, (214, 84, 56)), (16, (238, 128, 70)), (6, FLAME)):
        oval(image, x, y, across, 25, color)


def gate():
    image = landscape(WIDTH, HEIGHT, ((2, 4, 14), (240, 170, 140)), INK, 21, (1090, 170, 40))
    for step in range(4):
        half = 340 + 50 * step
        box(image, (640 - half, 588 + 14 * step, 640 + half, 720), 3, mix(STONE, INK, .25 * step), mix(STONE, CREAM, .1), 1)
    box(image, (0, 644, WIDTH, HEIGHT), 0, mix(INK, (0, 0, 0), .2))
    box(image, (380, 120, 900, 240), 0, mix(LACQUER, INK, .55))
    for x in (400, 880):
        box(image, (x - 40, 130, x + 40, 590), 0, mix(LACQUER, INK, .45))
        box(image, (x - 20, 130, x + 20, 590), 0, LACQUER)
        box(image, (x - 44, 566, x + 44, 592), 5, mix(STONE, CREAM, .12))
    for y in (140, 214):
        box(image, (340, y, 940, y + 20), 4, mix(JADE, INK, .35), mix(GOLD, INK, .3), 1)
    roof(image, 640, 56, 400, 84)
    box(image, (520, 112, 760, 216), 8, INK, GOLD, 4)
    text(image, (640, 160), "澄 屿", 68, CREAM)
    for x in (296, 984):
        lantern(image, x, 204)
    return shrink(image)


def door_leaf():
    """The left one."""
    left, top, right, bottom = DOORWAY
    width, height = (right - left) // 2, bottom - top
    image = canvas(width, height, LACQUER + (255,))
    box(image, (0, 0, width, height), 0, None, mix(LACQUER, INK, .6), 3)
    for x in range(30, width - 40, 40):
        for y in range(40, height, 46):
            oval(image, x, y, 5, 5, GOLD)
    oval(image, width - 22, height / 2, 9, 9, GOLD)
    oval(image, width - 22, height / 2 + 17, 13, 15, None, GOLD, 3)
    return shrink(image)


def with_doors(back, beyond, leaf, opened):
    image = back.copy()
    left, top, right, bottom = DOORWAY
    image.paste(beyond.resize((right - left, bottom - top), Image.LANCZOS, (300, 60, 1040, 715)), (left, top))
    turned = leaf.resize((max(1, round(leaf.width * math.cos(opened * 1.45))), leaf.height), Image.LANCZOS)
    turned = Image.blend(turned, Image.new("RGBA", turned.size, INK + (255,)), opened * .5)
    image.paste(turned, (left, top))
    image.paste(turned.transpose(Image.FLIP_LEFT_RIGHT), (right - turned.width, top))
    return image


def with_sparks(back, part):
    """Fireflies on closed ways, so that the film can repeat."""
    dice, sparks = random.Random(3), Image.new("RGBA", back.size, CREAM + (0,))
    draw = ImageDraw.Draw(sparks)
    for _ in range(46):
        x, y, radius = dice.uniform(0, WIDTH), dice.uniform(240, 660), dice.uniform(1.5, 3.2)
        turn = 2 * math.pi * (part + dice.random())
        x, y = x + dice.uniform(-26, 26) * math.cos(turn), y + dice.uniform(-18, 18) * math.sin(turn)
        draw.ellipse([x - radius, y - radius, x + radius, y + radius], CREAM + (int(125 + 125 * math.sin(turn + radius * 9)),))
    return Image.alpha_composite(back, sparks.filter(ImageFilter.GaussianBlur(1.1)))


def morning():
    return landscape(WIDTH, HEIGHT, ((30, 74, 96), (226, 228, 196)), mix(INK, JADE, .2), 12, (170, 170, 46))


def terrace():
    image = morning()
    glow(image, 430, 390, 150, 190, CREAM, 90)
    for across, y, color in ((230, 566, mix(STONE, INK, .4)), (180, 536, STONE)):
        for depth in range(22, 0, -1):
            oval(image, 430, y + depth, across, across / 5, mix(color, INK, .55))
        oval(image, 430, y, across, across / 5, mix(color, CREAM, .22), mix(GOLD, color, .3), 2)
    oval(image, 430, 536, 140, 28, None, mix(GOLD, STONE, .5), 1)
    glow(image, 430, 534, 70, 13, INK, 170)
    return shrink(image)


def opening(back, beyond, leaf, part):
    def eased(start, end):
        return (1 - math.cos(math.pi * min(max((part - start) / (end - start), 0), 1))) / 2

    image, near = with_sparks(with_doors(back, beyond, leaf, eased(0, .6)), part / 3), eased(.25, 1.1) * .72
    image = image.resize(image.size, Image.BICUBIC, (640 * near, 420 * near, WIDTH - 640 * near, HEIGHT - 300 * near))
    return Image.blend(image, Image.new("RGBA", image.size, "black"), eased(.5, 1) * .9)


def into_night(image):
    """The login screen shows its films 10 points too low, whatever their size, under a black strip: so they end in black."""
    night = Image.new("RGBA", image.size, (0, 0, 0, 0))
    for y in range(56):
        night.paste((0, 0, 0, round(255 * (1 + math.cos(math.pi * y / 56)) / 2)), (0, y, WIDTH, y + 1))
    return Image.alpha_composite(image, night)


def write_film(name, seconds, draw):
    count = int(seconds * RATE)
    frames = b"".join(draw(number / count).convert("RGB").tobytes() for number in range(count))
    subprocess.run(["ffmpeg", "-y", "-loglevel", "error", "-f", "rawvideo", "-pix_fmt", "rgb24", "-s", f"{WIDTH}x{HEIGHT}",
                    "-r", str(RATE), "-i", "-", "-pix_fmt", "yuv420p", "-c:v", "libx264", "-crf", "23",
                    "-movflags", "+faststart", f"{DATA}/Video/{name}.mp4"], input=frames, check=True)


def files():
    back, beyond, leaf, stage = gate(), shrink(morning()), door_leaf(), terrace()
    closed = with_doors(back, beyond, leaf, 0)
    write_film("openDoor2", 6, lambda part: into_night(with_sparks(closed, part)))
    write_film("openDoor1", 1.8, lambda part: into_night(opening(back, beyond, leaf, part)))
    write_film("selectRole", 6, lambda part: with_sparks(stage, part))
