"""What skills and buffs show, the icons of both, and the floating numbers.

An effect is drawn for a moment `t` from 0 to 1 on a frame whose middle is the place on the ground.
"""
import math
import random

from PIL import Image, ImageDraw, ImageFilter

from art.drawing import CREAM, GOLD, INK, SCALE, box, canvas, font, mix, shrink, text
from art.sheets import write_sheet

SIZE = 480, 400
FLAT = .6  # how much of a length on the ground is left when it points up the screen
FIRE, ICE, LIGHT, LEAF = (255, 120, 30), (90, 190, 255), (255, 214, 90), (90, 220, 110)
VIOLET, STEEL, DUST = (170, 120, 255), (170, 210, 255), (190, 180, 170)
CHEST = 40


class Glow:
    """Shapes with a white heart in a coloured glow. Places count from the frame's middle, y up."""

    def __init__(self, color, strength=1):
        self.color, self.strength = color, strength
        self.mask = Image.new("L", (SIZE[0] * SCALE, SIZE[1] * SCALE))
        self.draw = ImageDraw.Draw(self.mask)

    @staticmethod
    def place(x, y):
        return (SIZE[0] / 2 + x) * SCALE, (SIZE[1] / 2 - y) * SCALE

    def shape(self, points, heat=1):
        self.draw.polygon([self.place(*point) for point in points], int(255 * heat))

    def line(self, points, width, heat=1):
        self.draw.line([self.place(*point) for point in points], int(255 * heat), max(round(width * SCALE), 1), "curve")

    def dot(self, x, y, radius, heat=1):
        self.draw.ellipse(self.place(x - radius, y + radius) + self.place(x + radius, y - radius), int(255 * heat))

    def ring(self, radius, width, y=0, flat=FLAT, heat=1):
        self.line([around(degrees, radius, y, flat) for degrees in range(0, 370, 10)], width, heat)

    def star(self, x, y, radius, rays=4, turn=0):
        self.shape([(x + dx, y + dy) for step in range(rays * 2)
                    for dx, dy in [around(turn + step * 180 / rays, radius * (.25 if step % 2 else 1), 0, 1)]])

    def picture(self):
        heat = shrink(self.mask)
        near, far = heat.filter(ImageFilter.GaussianBlur(1)), heat.filter(ImageFilter.GaussianBlur(4))
        image = Image.new("RGBA", SIZE, self.color)
        image.paste((255, 252, 236, 255), mask=near.point(lambda value: max(value - 150, 0) * 255 // 105))
        image.putalpha(Image.blend(near, far, .5).point(lambda value: int(min(value * 2.2, 255) * self.strength) // 17 * 17))
        return image


def around(degrees, radius, y=0, flat=FLAT):
    """Clockwise from up, as directions count."""
    return math.sin(math.radians(degrees)) * radius, y + math.cos(math.radians(degrees)) * radius * flat


def fading(t):
    return min(1, 2.2 - 2 * t)


def sparks(count, seed=1):
    dice = random.Random(seed)
    return [(dice.uniform(0, 360), dice.uniform(.4, 1), dice.random()) for _ in range(count)]


def arc(color, radius, span):
    def draw(t, direction):
        glow, head = Glow(color, fading(t)), direction * 45 + span / 2 - span * min(t * 1.3 + .4, 1.1)
        steps = [(head + span * (.9 - t * .4) * step / 16, math.sin(math.pi * (step / 16) ** .6)) for step in range(17)]
        glow.shape([around(degrees, radius, CHEST - 8) for degrees, _ in steps] +
                   [around(degrees, radius * (1 - .3 * width), CHEST - 8) for degrees, width in steps[::-1]])
        return glow
    return draw


def thrust(t, direction):
    glow, reach = Glow(STEEL, fading(t)), 60 + 70 * min(t * 2, 1)
    glow.shape([around(direction * 45 + aside, length, CHEST - 6) for aside, length in ((0, 20 + 60 * t), (5, reach * .8), (0, reach), (-5, reach * .8))])
    return glow


def burst(color, radius):
    def draw(t, _):
        glow = Glow(color, fading(t))
        if t < .6:
            glow.star(0, CHEST, radius * (.6 + t), 7, t * 40)
        glow.ring(radius * (.4 + t * .8), 3 * (1 - t) + .5, CHEST, 1, .7)
        for degrees, far, _ in sparks(10):
            glow.dot(*around(degrees, radius * far * (.6 + t), CHEST, 1), 3 * (1 - t) + .6)
        return glow
    return draw


def circle(color):
    def draw(t, _):
        glow, radius = Glow(color, fading(t)), 30 + 14 * min(t * 2, 1)
        glow.ring(radius, 2)
        for turn in (0, 45):
            glow.line([around(turn + corner * 90 + t * 50, radius) for corner in range(5)], 1.4, .85)
        return glow
    return draw


def fireball(t, _):
    glow = Glow(FIRE)
    for _, far, phase in sparks(16):
        age = (t + phase) % 1
        glow.dot(-age * 48, (far - .7) * 26 * age, 10 * (1 - age) + 1, .62)
    glow.dot(2, 0, 9)
    return glow


def shard(t, _):
    glow = Glow(ICE)
    glow.shape([(18, 0), (0, 5), (-20, 0), (0, -5)])
    glow.star(-20 - t * 16, math.sin(t * 6) * 5, 5)
    return glow


def talisman(t, _):
    glow, half = Glow(LIGHT), 5 + 2 * math.cos(t * 2 * math.pi)
    glow.shape([(-14, half), (14, half), (14, -half), (-14, -half)], .75)
    glow.line([(-9, 0), (-4, 3), (0, -3), (4, 3), (9, 0)], 1.6)
    for step in range(3):
        glow.star(-20 - (step + t) * 9, math.sin(step * 2) * 5, 5 - step)
    return glow


def zigzag(start, end, t):
    dice = random.Random(int(t * 60))
    return [start] + [(start[0] + (end[0] - start[0]) * step / 9 + dice.uniform(-11, 11),
                       start[1] + (end[1] - start[1]) * step / 9 + dice.uniform(-11, 11)) for step in range(1, 9)] + [end]


def lightning(t, _):
    glow = Glow(VIOLET, fading(t))
    glow.line(zigzag((10, 185), (0, 5), t), 6 - 4 * t)
    glow.ring(12 + 34 * t, 3 - 2 * t)
    return glow


def chain(t, _):
    glow = Glow(VIOLET, fading(t))
    glow.line(zigzag((-170, 0), (170, 0), t), 4 - 2 * t)
    return glow


def flames(t, _):
    glow = Glow(FIRE)
    for core in (0, 1):
        for degrees, far, phase in sparks(26):
            age, (x, y) = (t + phase) % 1, around(degrees, far * 20)
            if not core or age < .35:
                glow.dot(x * (1 - age * .7), y + 4 + age * 52, (9 * (1 - age) + 1) * (1 - core * .5), .55 + core * .4)
    return glow


def rising(color, height):
    def draw(t, _):
        glow = Glow(color, fading(t))
        glow.ring(30, 2.4, t * height * .7, heat=.85)
        for degrees, far, phase in sparks(12):
            x, y = around(degrees, far * 32)
            glow.star(x, y + (t * .7 + phase * .3) * height, 4 + 4 * phase)
        return glow
    return draw


def cloud(color):
    def draw(t, _):
        glow = Glow(color, fading(t) * .9)
        for degrees, far, phase in sparks(11):
            x, y = around(degrees, far * (12 + 28 * t))
            glow.dot(x, y + 10 + t * 40 * phase, 7 + 7 * t * far, .5 + phase * .2)
        return glow
    return draw


def bubble(color, radius=lambda t: 52, strength=lambda t: .9):
    def draw(t, _):
        glow = Glow(color, strength(t))
        glow.dot(0, CHEST, radius(t), .12)
        glow.ring(radius(t), 2.6, CHEST, 1)
        for turn in (0, 120, 240):
            glow.star(*around(turn + t * 120, radius(t), CHEST, .3), 6)
        return glow
    return draw


def embers(color):
    def draw(t, _):
        glow = Glow(color)
        for degrees, far, phase in sparks(7):
            age = (t + phase) % 1
            glow.dot(around(degrees, far * 26)[0], 14 + age * 66, 4 * math.sin(age * math.pi) + .4, .8)
        return glow
    return draw


# Picture id: (frames, directions, drawing), as SkillEffect, BufferEffect and RoleEffect name them. The first five
# digits name the atlas. Bullets point to the right.
EFFECTS = {
    7000100000: (4, 1, fireball),
    7000100001: (6, 1, burst(FIRE, 36)),
    7000100002: (6, 1, circle(FIRE)),
    7000100003: (6, 1, flames),
    7000200000: (4, 8, arc(STEEL, 58, 120)),
    7000200001: (4, 1, burst(STEEL, 20)),
    7000200002: (5, 1, burst(LIGHT, 46)),
    7000300000: (4, 1, bubble(LIGHT)),
    7000300001: (4, 1, bubble(LIGHT, lambda t: 16 + 36 * t)),
    7000300002: (4, 1, bubble(LIGHT, lambda t: 52 + 20 * t, lambda t: .7 - .6 * t)),
    7000300003: (4, 1, bubble(FIRE, lambda t: 48 + 4 * t, lambda t: 1)),
    7000400000: (4, 8, arc(LIGHT, 84, 220)),
    7000400001: (4, 8, thrust),
    7000400002: (4, 8, arc(FIRE, 70, 140)),
    7000400003: (6, 1, embers(FIRE)),
    7000500000: (5, 1, lightning),
    7000500001: (6, 1, circle(VIOLET)),
    7000500002: (4, 8, chain),
    7000600000: (4, 1, shard),
    7000600001: (5, 1, burst(ICE, 28)),
    7000600002: (6, 1, circle(ICE)),
    7000700000: (4, 1, talisman),
    7000700001: (6, 1, circle(LEAF)),
    7000700002: (6, 1, rising(LEAF, 90)),
    7000700003: (6, 1, cloud((120, 190, 60))),
    7000700004: (6, 1, embers(LEAF)),
    7000800000: (8, 1, rising(LIGHT, 130)),
    7000800001: (4, 8, cloud(DUST)),
}


def trimmed(image):
    area = image.getchannel("A").getbbox() or (0, 0, 1, 1)
    return image.crop(area), area[:2]


def files():
    atlases = {}
    for name, (count, directions, draw) in EFFECTS.items():
        for direction in range(directions):
            for frame in range(count):
                picture = draw(frame / count, direction).picture()
                atlases.setdefault(str(name)[:5], {})[f"{name}{direction:03}{frame:02}"] = trimmed(picture)
    for name, frames in atlases.items():
        write_sheet(name, frames, SIZE, compressed=True)


def icon(effect, t=.4, direction=1, side=64):
    """A moment of an effect in a round frame."""
    glow = EFFECTS[effect][2](t, direction)
    motif, _ = trimmed(glow.picture())
    grow = (side - 12) * SCALE / max(motif.size)
    motif = motif.resize((round(motif.width * grow), round(motif.height * grow)), Image.LANCZOS)
    image = canvas(side, side)
    box(image, (0, 0, side - .5, side - .5), side / 2, mix(glow.color, INK, .75))
    image.alpha_composite(motif, ((image.width - motif.width) // 2, (image.height - motif.height) // 2))
    box(image, (0, 0, side - .5, side - .5), side / 2, None, GOLD, 2.5)
    return image


def lettering(words, size, color):
    """Light above and coloured below, in a dark outline."""
    width, height = math.ceil(font(size).getlength(words) / SCALE) + 6, size + 8
    image, letters, shade = canvas(width, height), canvas(width, height), canvas(width, height)
    middle = width / 2, height / 2 - size * .06
    ImageDraw.Draw(image).text([value * SCALE for value in middle], words, INK, font(size), "mm", stroke_width=int(2.5 * SCALE))
    text(letters, middle, words, size, CREAM)
    for y in range(shade.height):
        ImageDraw.Draw(shade).line([(0, y), (shade.width, y)], mix(CREAM, color, min(y / shade.height * 1.7, 1)))
    image.paste(shade, mask=letters.filter(ImageFilter.MaxFilter(3)))
    return image


def numbers(first, sign, size, color, point=None):
    pictures = {first + place: lettering(letter, size, color) for place, letter in enumerate("0123456789" + sign)}
    if point:
        pictures.update({point + place: lettering(letter, size, color) for place, letter in enumerate(".万亿")})
    return pictures


def pictures():
    skills = [7000200000, 7000400000, 7000100000, 7000300000, 7000400001, 7000400002, 7000800001, 7000500000, 7000100003, 7000600000]
    buffs = [7000300000, 7000700003, 7000800001, 7000400003]
    more_skills = [7000700003, 7000700001, 7000700000, 7000700002, 7000200001]
    drawn = {first + place: icon(effect) for first, effects in ((6000200001, skills), (6000200011, buffs), (6000200021, more_skills))
             for place, effect in enumerate(effects)}
    drawn.update({
        6003900001: lettering("暴击", 30, FIRE),
        **numbers(6003900002, "-", 32, FIRE, 6003900107),
        **numbers(6003900025, "-", 24, (255, 80, 70), 6003900113),
        **numbers(6003900036, "+", 24, LEAF, 6003900116),
        6003900058: lettering("免疫", 24, LIGHT),
        6003900060: lettering("闪避", 24, STEEL),
        # For the scripts' kinds: magic lost and gained.
        **numbers(6003900070, "-", 20, ICE),
        **numbers(6003900081, "+", 20, ICE),
    })
    return {str(key): image for key, image in drawn.items()}
