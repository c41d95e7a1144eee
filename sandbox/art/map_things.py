"""What stands on the maps: trees, houses, stones and the like, lit from the upper left."""
import math
import random
from collections import namedtuple

from PIL import Image, ImageDraw

from art.drawing import GOLD, RED, SCALE, box, canvas, mix, shrink, text
from art.map_land import HIGH, WIDE

# takes: cells across and upwards; shadow: half its width and height; hides: whoever stands behind it
Thing = namedtuple("Thing", "picture takes shadow hides")

GREEN, LIME = ((26, 72, 54), (132, 186, 84)), ((44, 92, 52), (178, 206, 98))
BLOSSOM = (168, 84, 116), (255, 214, 222)
AMBER, MAPLE = ((128, 72, 28), (250, 200, 78)), ((106, 36, 30), (240, 122, 58))
WOOD, DARK_WOOD, STONE, NIGHT = (140, 98, 60), (78, 50, 36), (150, 154, 150), (24, 22, 30)


def polygon(image, points, fill):
    ImageDraw.Draw(image).polygon([(x * SCALE, y * SCALE) for x, y in points], fill)


def line(image, points, color, width=1):
    ImageDraw.Draw(image).line([(x * SCALE, y * SCALE) for x, y in points], color, round(width * SCALE), "curve")


def oval(image, x, y, across, up, fill, outline=None, width=1):
    area = [v * SCALE for v in (x - across, y - up, x + across, y + up)]
    ImageDraw.Draw(image).ellipse(area, fill, outline, round(width * SCALE))


def lighter(color, part):
    return mix(color, (255, 250, 232), part) if part > 0 else mix(color, NIGHT, -part)


# Plants.

def foliage(image, clumps, colors, dice):
    """Clumps are (x, y, radius, brightness)."""
    for x, y, radius, brightness in clumps:
        oval(image, x, y + 2, radius * .92, radius * .78, colors[0])
        leaves = []
        for _ in range(int(radius * radius / 4)):
            angle, out = dice.uniform(0, math.tau), math.sqrt(dice.random())
            dx, dy = math.cos(angle) * out, math.sin(angle) * out
            leaves.append((brightness + .38 - dx * .16 - dy * .36 + dice.uniform(-.1, .1), x + dx * radius, y + dy * radius * .82))
        for light, left, top in sorted(leaves):
            oval(image, left, top, dice.uniform(2.6, 4.6), dice.uniform(1.8, 3), mix(*colors, min(1, max(0, light))))


def tree(colors, seed):
    dice = random.Random(seed)
    size = dice.uniform(.85, 1.12)
    wide, high = int(200 * size), int(225 * size)
    image, middle = canvas(wide, high), wide / 2
    polygon(image, [(middle - 19, high - 3), (middle - 9, high - 16), (middle - 7, high - 100), (middle + 7, high - 100),
                    (middle + 10, high - 16), (middle + 20, high - 4), (middle + 2, high - 1)], DARK_WOOD)
    line(image, [(middle - 12, high - 6), (middle - 5, high - 18), (middle - 3, high - 70)], lighter(WOOD, -.12), 4)
    for side in -1, 1:
        line(image, [(middle, high - 48), (middle + side * 20, high - 72), (middle + side * 34, high - 104)], DARK_WOOD, 7)
    clumps = []
    for count, out in (9, 1), (5, .5), (1, 0):
        for i in range(count):
            angle = math.tau * (i + dice.uniform(-.25, .25)) / count
            dx, dy = math.cos(angle) * out, math.sin(angle) * out
            clumps.append((middle + dx * 58 * size, (86 + dy * 46 - (1 - out) * 14) * size, dice.uniform(27, 35) * size,
                           .2 - dy * .15 - dx * .08 - out * .14))
    foliage(image, clumps, colors, dice)
    return Thing(shrink(image), (1, 1), (62 * size, 22), True)


def pine(seed):
    dice = random.Random(seed)
    high = dice.randrange(200, 250)
    image = canvas(140, high)
    box(image, (64, high - 50, 77, high - 2), 3, DARK_WOOD)
    for tier in range(6):
        foot, reach = high - 36 - tier * (high - 80) / 5.4, 62 - tier * 9
        polygon(image, [(70 - reach * .9, foot - 3), (70, foot - 52), (70 + reach * .9, foot - 3), (70, foot + 6)], (18, 52, 48))
        for _ in range(int(reach * 5)):
            side, down = dice.uniform(-1, 1), dice.uniform(.3, 1)
            x, y = 70 + side * reach * down, foot - 50 + down * (58 - 10 * side * side)
            line(image, [(x - side * 7, y - 9), (x, y)], mix((22, 64, 56), (104, 158, 98), max(0, down * .55 - side * .28 + dice.uniform(-.15, .1))), 2)
    return Thing(shrink(image), (1, 1), (46, 18), True)


def bush(colors, seed):
    image = canvas(84, 60)
    foliage(image, [(42, 24, 19, .15), (25, 37, 18, .1), (59, 37, 18, 0), (42, 40, 17, .1)], colors, random.Random(seed))
    return Thing(shrink(image), (1, 1), (30, 10), False)


def reeds(seed):
    dice, image = random.Random(seed), canvas(84, 70)
    for _ in range(34):
        x, lean, high = dice.uniform(16, 68), dice.uniform(-11, 11), dice.uniform(28, 54)
        line(image, [(x, 66 - dice.uniform(0, 8)), (x + lean * .3, 64 - high * .6), (x + lean, 64 - high)],
             mix((72, 112, 56), (196, 196, 108), dice.random()), 1.5)
        if dice.random() < .3:
            oval(image, x + lean, 62 - high, 2, 6, (232, 216, 176))
    return Thing(shrink(image), (0, 0), (20, 5), False)


def toadstools(color, seed):
    dice, image = random.Random(seed), canvas(50, 36)
    for x, y, size in (17, 28, 11), (34, 31, 7):
        box(image, (x - size / 4, y - size, x + size / 4, y + 2), 2, (232, 222, 196))
        oval(image, x, y - size, size, size * .6, lighter(color, -.3))
        oval(image, x - 1, y - size - 1.5, size * .88, size * .5, color)
        for _ in range(3):
            oval(image, x + dice.uniform(-.6, .5) * size, y - size * dice.uniform(1, 1.4), 1.4, 1, lighter(color, .8))
    return Thing(shrink(image), (0, 0), (12, 3), False)


def lily(flowers):
    image = canvas(50, 34)
    for x, y, size in (17, 20, 14), (36, 13, 10):
        oval(image, x + 1, y + 2, size, size * .55, (26, 78, 92))
        oval(image, x, y, size, size * .55, (96, 164, 88), (132, 192, 104))
    for angle in (-70, 70, -35, 35, 0) if flowers else ():
        dx, dy = math.sin(math.radians(angle)), -math.cos(math.radians(angle))
        line(image, [(20, 18), (20 + dx * 9, 18 + dy * 11)], mix((255, 226, 232), (232, 120, 160), abs(angle) / 80), 4)
    return shrink(image)


def vegetables(across, up):
    wide, high = across * WIDE, up * HIGH
    image, dice = canvas(wide, high), random.Random(across)
    box(image, (0, 0, wide, high), 14, (96, 68, 46))
    for y in range(18, high - 8, 29):
        box(image, (8, y - 8, wide - 8, y + 11), 9, (128, 94, 62))
        for x in range(24, wide - 14, 30):
            foliage(image, [(x, y - 2, dice.uniform(7, 10), .25)], LIME if y % 2 else GREEN, dice)
    return shrink(image)


# Stones.

def boulder(seed, color=STONE, high=56):
    dice, image = random.Random(seed), canvas(84, high)
    peak = 40 + dice.uniform(-8, 4), high * .42
    rim = [(42 + math.cos(angle) * dice.uniform(31, 40), min(high - 3, high * .6 + math.sin(angle) * high * dice.uniform(.46, .58)), angle)
           for angle in (math.tau * i / 9 + dice.uniform(-.2, .2) for i in range(9))]
    for a, b in zip(rim, rim[1:] + rim[:1]):
        polygon(image, [peak, a[:2], b[:2]], lighter(color, -.17 - .3 * math.cos(a[2] - .5)))
    polygon(image, [((x + peak[0]) / 2, (y + peak[1]) / 2 - 3) for x, y, _ in rim], lighter(color, .14))
    return Thing(shrink(image), (1, 1), (32, 10), False)


def spikes(color, seed, high=130):
    """Dripstones, or crystals."""
    dice, image = random.Random(seed), canvas(90, high)
    for x, part, foot in (45, 1, 10), (25, .55, 6), (65, .66, 5), (42, .3, 2):
        tip, base = (x + (x - 45) * .4 + dice.uniform(-4, 4), (high - foot) * (1 - part) + 1), high - foot
        half = 7 + 10 * part
        polygon(image, [(x - half, base - 4), (tip[0] - half * .4, tip[1] + 16), tip, (x, base)], lighter(color, .2))
        polygon(image, [(x + half, base - 4), (tip[0] + half * .4, tip[1] + 16), tip, (x, base)], lighter(color, -.32))
    return Thing(shrink(image), (1, 1), (30, 9), high > 100)


def cave_mouth(inside):
    image, dice = canvas(220, 150), random.Random(1)
    for step in range(12):
        box(image, (42 + step * 2.5, 30 + step * 3, 178 - step * 2.5, 230), 60, mix((58, 52, 50), inside, step / 11))
    for i in 0, 10, 1, 9, 2, 8, 3, 7, 4, 6, 5:
        angle = math.pi * i / 10
        stone = boulder(dice.random(), (140, 132, 120)).picture.resize((62 * SCALE, 50 * SCALE), Image.LANCZOS)
        image.alpha_composite(stone, (int((79 + math.cos(angle) * 78) * SCALE), int((100 - math.sin(angle) ** .8 * 98) * SCALE)))
    return Thing(shrink(image), (0, 0), (0, 0), False)


# What people have built.

def roof(image, left, right, ridge, eaves, color):
    """Tiles between a ridge and eaves that sweep upwards at their ends."""
    def at(across, down):
        inset = 34 * (1 - down) ** 1.7
        return (left + inset + across * (right - left - 2 * inset),
                ridge + (eaves - ridge) * down - abs(2 * across - 1) ** 5 * 17 * down ** 2)

    columns, rows = int((right - left) / 13), max(3, int((eaves - ridge) / 13))
    dice = random.Random(columns)
    line(image, [(x, y + 5) for x, y in (at(i / columns, 1) for i in range(columns + 1))], DARK_WOOD, 7)
    for row in range(rows):
        for column in range(columns):
            tone = lighter(color, -.22 + .34 * row / rows - .1 * column / columns + dice.uniform(-.04, .04))
            for start, end, part in (0, 1, -.36), (.12, .78, 0), (.2, .42, .17):
                a, b, top, bottom = (column + start) / columns, (column + end) / columns, row / rows, (row + (1 if part < 0 else .9)) / rows
                polygon(image, [at(a, top), at(b, top), at(b, bottom), at(a, bottom)], lighter(tone, part))
    for column in range(columns):
        oval(image, *at((column + .45) / columns, 1), 4.2, 4, lighter(color, .3), lighter(color, -.4))
    for side in 0, 1:
        line(image, [at(side, i / 10) for i in range(11)], lighter(color, -.42), 7)
    crest = [(x, y - abs(i / 10 - 1) ** 8 * 13) for i in range(21) for x, y in [at(i / 20 * 1.06 - .03, 0)]]
    line(image, crest, lighter(color, -.45), 11)
    line(image, [(x, y - 3) for x, y in crest], lighter(color, .25), 3)


def lantern(image, x, y):
    line(image, [(x, y - 20), (x, y + 21)], GOLD, 1.5)
    oval(image, x, y, 11, 12, RED)
    oval(image, x - 1, y - 1, 6, 10, (244, 118, 76))
    for top in y - 14, y + 10:
        box(image, (x - 5, top, x + 5, top + 4), 1, GOLD)


def signboard(image, x, y, words):
    half = 11 * len(words) + 8
    box(image, (x - half, y - 14, x + half, y + 14), 3, (40, 34, 40), GOLD, 1.5)
    text(image, (x, y - 1), words, 20, (244, 210, 130))


def house(across, sign="", tiles=(84, 104, 124), depth=3):
    wide, high = across * WIDE + 60, depth * HIGH + 150
    image, middle = canvas(wide, high), wide / 2
    left, right, eaves, floor = 36, wide - 36, high - 122, high - 20
    box(image, (left, eaves - 20, right, floor), 0, (234, 224, 202))
    for step in range(14):
        box(image, (left, eaves - 20 + step * 4, right, eaves - 16 + step * 4), 0, mix((120, 112, 112), (234, 224, 202), step / 14))
    box(image, (left, floor - 22, right, floor), 0, (136, 140, 140))
    for x in range(left, right - 12, 24):
        box(image, (x + 1, floor - 21, x + 22, floor - 12), 1, (164, 168, 164))
        box(image, (x + 13, floor - 10, min(x + 34, right), floor - 1), 1, (152, 156, 154))
    for x in (left + middle - 40) / 2, (right + middle + 40) / 2:
        box(image, (x - 24, floor - 72, x + 24, floor - 32), 2, (250, 222, 150), DARK_WOOD, 3)
        for step in -12, 0, 12:
            line(image, [(x + step, floor - 70), (x + step, floor - 34)], WOOD, 1.5)
            line(image, [(x - 22, floor - 52 + step * .8), (x + 22, floor - 52 + step * .8)], WOOD, 1.5)
    for side in -1, 1:
        box(image, (middle + min(0, side * 32), floor - 80, middle + max(0, side * 32), floor), 0, (132, 58, 42), DARK_WOOD, 2)
        oval(image, middle + side * 8, floor - 38, 3.5, 3.5, None, GOLD, 1.5)
    for x in left + 3, middle - 40, middle + 40, right - 3:
        box(image, (x - 5, eaves - 10, x + 5, floor), 1, (112, 50, 38))
        line(image, [(x - 2, eaves + 24), (x - 2, floor)], (164, 82, 56), 2)
    box(image, (left - 8, floor, right + 8, floor + 12), 2, (120, 126, 128))
    box(image, (left - 8, floor, right + 8, floor + 5), 2, (188, 190, 182))
    box(image, (middle - 44, floor + 9, middle + 44, floor + 19), 2, (172, 176, 170), (112, 118, 120))
    roof(image, 6, wide - 6, 22, eaves, tiles)
    if sign:
        signboard(image, middle, eaves + 14, sign)
        for x in left + 4, right - 4:
            lantern(image, x, eaves + 30)
    return Thing(shrink(image), (across, depth), (across * WIDE / 2, depth * HIGH * .55), True)


def gate(sign):
    image = canvas(330, 220)
    for x in 45, 285:
        box(image, (x - 9, 60, x + 9, 200), 2, (150, 52, 42))
        line(image, [(x - 4, 84), (x - 4, 196)], (200, 92, 66), 3)
        box(image, (x - 16, 192, x + 16, 218), 4, STONE, lighter(STONE, -.3))
    box(image, (28, 84, 302, 100), 2, (52, 110, 110), GOLD)
    roof(image, 6, 324, 20, 66, (70, 122, 112))
    signboard(image, 165, 92, sign)
    for x in 84, 246:
        lantern(image, x, 120)
    return Thing(shrink(image), (0, 0), (0, 0), True)


def well():
    image = canvas(120, 140)
    box(image, (22, 92, 98, 136), 18, lighter(STONE, -.22))
    oval(image, 60, 102, 38, 18, lighter(STONE, .25))
    oval(image, 60, 103, 28, 11, (30, 66, 92))
    for x in 24, 96:
        box(image, (x - 3, 40, x + 3, 110), 1, WOOD)
    line(image, [(24, 64), (96, 64)], DARK_WOOD, 5)
    line(image, [(60, 64), (60, 86)], (214, 196, 150), 1.5)
    box(image, (53, 82, 67, 96), 2, WOOD, DARK_WOOD)
    roof(image, 4, 116, 18, 46, (132, 100, 72))
    return Thing(shrink(image), (1, 1), (38, 12), True)


def lamp_post():
    image = canvas(64, 120)
    box(image, (23, 106, 41, 118), 3, STONE, lighter(STONE, -.3))
    line(image, [(32, 108), (32, 6)], DARK_WOOD, 5)
    line(image, [(26, 14), (54, 14)], DARK_WOOD, 4)
    lantern(image, 50, 36)
    return Thing(shrink(image), (1, 1), (12, 5), True)


def brazier():
    image = canvas(50, 56)
    for x in 10, 25, 40:
        line(image, [(25, 22), (x, 53)], (60, 54, 54), 4)
    oval(image, 25, 19, 19, 12, (84, 72, 66))
    oval(image, 25, 14, 17, 7, (255, 150, 50), (120, 100, 84), 2)
    return Thing(shrink(image), (1, 1), (16, 5), False)


def barrels():
    image = canvas(76, 62)
    for x, y in (50, 4), (26, 12):
        box(image, (x - 17, y + 4, x + 17, y + 48), 11, WOOD, DARK_WOOD)
        for down in 20, 36:
            line(image, [(x - 17, y + down - 3), (x - 7, y + down), (x + 7, y + down), (x + 17, y + down - 3)], (64, 62, 66), 2.5)
        oval(image, x, y + 8, 15, 7, lighter(WOOD, .25), DARK_WOOD, 1.5)
    return Thing(shrink(image), (1, 1), (30, 9), False)


def anvil():
    image = canvas(64, 56)
    box(image, (15, 28, 49, 54), 7, WOOD, DARK_WOOD)
    polygon(image, [(3, 12), (58, 10), (56, 20), (41, 23), (45, 34), (19, 34), (23, 22)], (66, 72, 84))
    polygon(image, [(3, 12), (18, 6), (58, 6), (58, 13), (18, 14)], (160, 170, 182))
    return Thing(shrink(image), (1, 1), (22, 7), False)


def fence():
    image = canvas(WIDE + 8, 46)
    for y in 16, 30:
        line(image, [(0, y), (WIDE + 8, y)], lighter(WOOD, -.15), 4)
    for x in 19, 49:
        box(image, (x - 3, 4, x + 4, 44), 3, lighter(WOOD, .15), DARK_WOOD)
    return Thing(shrink(image), (1, 1), (26, 3), False)


def bridge(across, up):
    wide, high = across * WIDE, up * HIGH + 50
    image, dice = canvas(wide, high), random.Random(2)
    box(image, (10, high - 30, wide - 4, high), 10, (16, 44, 64, 130))
    arch = lambda x: 14 * (2 * x / wide - 1) ** 2
    for x in range(0, wide, 15):
        box(image, (x, 22 + arch(x), x + 15, high - 28 + arch(x)), 2, lighter((176, 132, 84), dice.uniform(-.14, .1)), DARK_WOOD, .6)
    for y in 26, high - 30:
        line(image, [(x, y - 17 + arch(x)) for x in range(6, wide, 6)], (170, 62, 48), 5)
        for x in range(6, wide, (wide - 12) // 5):
            box(image, (x - 4, y - 24 + arch(x), x + 4, y + 4 + arch(x)), 3, (146, 50, 42), DARK_WOOD, .6)
    return shrink(image)
