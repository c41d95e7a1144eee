"""What moves on the maps and what the player steers with. AniTime.xml lists the animations."""
import math
import random

import numpy
from PIL import Image, ImageDraw, ImageFilter

from art.drawing import CREAM, GOLD, INK, JADE, RED, SANS, SCALE, canvas, font, mix
from art.map_things import line, oval, polygon

PORTAL, ZONE_BORDER, FLAME, GLITTER, GLOOM = 7300100000, 7300900000, 7302200000, 7302300000, 7302100400
ROAD_FLAG, TOUCH, SHINE = 6104800000, 6103600000, 7408700000
SELECTION_MARKS = {7409100000: (96, 200, 255), 7409200000: (255, 84, 64), 7409300000: (255, 216, 96)}


def glowing(image, radius):
    glow = image.convert("RGBa").filter(ImageFilter.GaussianBlur(radius * SCALE)).convert("RGBA")
    return Image.alpha_composite(Image.alpha_composite(glow, glow), image)


def arcs(image, x, y, across, up, color, width, count, turn):
    area = [v * SCALE for v in (x - across, y - up, x + across, y + up)]
    for i in range(count):
        start = 360 * (i + turn) / count
        ImageDraw.Draw(image).arc(area, start, start + 230 / count, color, round(width * SCALE))


def star(image, x, y, size, color):
    polygon(image, [(x + math.cos(i * math.pi / 4) * size * (.22 if i % 2 else 1),
                     y + math.sin(i * math.pi / 4) * size * (.22 if i % 2 else 1)) for i in range(8)], color)


# Each animation is a function of the part of its time that has passed.

def portal(time):
    image, dice = canvas(160, 150), random.Random(1)
    oval(image, 80, 75, 66, 40, (150, 226, 255, 110), (220, 248, 255), 2)
    arcs(image, 80, 75, 57, 34, (120, 214, 255), 4, 6, time)
    arcs(image, 80, 75, 42, 24, (240, 252, 255), 2, 3, -time)
    for _ in range(12):
        rise = (time + dice.random()) % 1
        star(image, dice.uniform(28, 132), dice.uniform(62, 96) - rise * 52, 6 * math.sin(rise * math.pi), (240, 252, 255))
    return glowing(image, 4)


def zone_border(time):
    image = canvas(40, 40)
    star(image, 20, 20, 8 + 3 * math.sin(time * math.tau), (214, 130, 255))
    return glowing(image, 4)


def flame(time):
    image = canvas(48, 64)
    for size, color in (1, (240, 96, 32)), (.7, (255, 182, 56)), (.4, (255, 246, 190)):
        def side(sign):
            return [(24 + sign * 13 * size * math.sin(math.pi * (.2 + .8 * up) ** .8) + 4 * up * math.sin(time * math.tau - up * 5),
                     50 - up * size * (38 + 4 * math.sin(time * 2 * math.tau))) for up in numpy.linspace(0, 1, 12)]
        polygon(image, side(1) + side(-1)[::-1], color)
    return glowing(image, 3)


def glitter(time):
    image = canvas(64, 32)
    for spread in time, (time + .5) % 1:
        oval(image, 32, 16, 4 + 26 * spread, 2 + 11 * spread, None, (236, 252, 255, int(150 * (1 - spread))), 1.2)
    return image


def selection_mark(time, color):
    image = canvas(96, 60)
    oval(image, 48, 30, 32, 17, (*color, 40), (*color, 170), 1.5)
    arcs(image, 48, 30, 39, 22, color, 3, 4, time)
    return glowing(image, 2)


def road_flag(time):
    image = canvas(64, 96)
    oval(image, 32, 48, 8 + 18 * time, 4 + 10 * time, None, (*CREAM, int(255 * (1 - time))), 2.5)
    tip = 42 - 7 * math.sin(time * math.pi)
    polygon(image, [(32, tip), (20, tip - 22), (32, tip - 17)], (255, 226, 120))
    polygon(image, [(32, tip), (44, tip - 22), (32, tip - 17)], (226, 156, 48))
    return glowing(image, 1.5)


def touch(time):
    image = canvas(72, 72)
    oval(image, 36, 36, 10 + 20 * time, 10 + 20 * time, None, (*CREAM, int(220 * (1 - time))), 3)
    return glowing(image, 2)


def shine(time):
    image = canvas(40, 40)
    star(image, 24, 16, 1 + 12 * math.sin(time * math.pi), (255, 255, 240))
    return glowing(image, 1.5)


def gloom(_):
    """The cave's weather: the dark closes in around the middle of the window."""
    y, x = numpy.mgrid[-1:1:464j * SCALE, -2.3:2.3:1068j * SCALE]
    image = canvas(1068, 464, (4, 4, 12, 0))
    image.putalpha(Image.fromarray((numpy.clip((numpy.hypot(x * .8, y) - .55) / 1.1, 0, 1) ** 1.3 * 187).astype(numpy.uint8)))
    return image


def disc(size, fill, outline, width):
    image = canvas(size, size)
    oval(image, size / 2, size / 2, size / 2 - 5, size / 2 - 5, fill, outline, width)
    return image


def joystick():
    def pad(opacity):
        image = disc(170, (*INK, opacity // 2), (*GOLD, opacity), 2)
        for i in range(8):
            polygon(image, [(85 + math.cos(i * math.pi / 4 + turn) * out, 85 + math.sin(i * math.pi / 4 + turn) * out)
                            for turn, out in ((0, 71), (-.09, 62), (.09, 62))], (*CREAM, opacity * (2 - i % 2) // 2))
        return image

    thumb, rest, arrow = disc(76, JADE, GOLD, 3), pad(130), canvas(108, 36)
    for step in range(10):
        oval(thumb, 38 - step * .6, 38 - step * .9, 28 - step * 2, 28 - step * 2.1, mix(JADE, (190, 232, 210), step / 11))
    oval(rest, 85, 85, 30, 30, (*JADE, 130), (*GOLD, 130), 2)
    polygon(arrow, [(104, 18), (86, 4), (90, 18), (86, 32)], CREAM)
    return {"6000700001": pad(220), "6000700002": thumb, "6000700365": rest, "6000700416": glowing(arrow, 1.5),
            "6000700363": glowing(disc(120, None, (130, 230, 190), 2.5), 2), "6000700364": glowing(disc(176, None, mix(RED, GOLD, .6), 3), 2)}


def countdown_digit(digit):
    image = canvas(22, 34)
    ImageDraw.Draw(image).text((11 * SCALE, 15 * SCALE), str(digit), (255, 255, 0), font(32, SANS), "mm")
    return image


def pictures():
    animations = [(PORTAL, 12, portal), (ZONE_BORDER, 10, zone_border), (FLAME, 8, flame), (GLITTER, 12, glitter),
                  (GLOOM, 1, gloom), (ROAD_FLAG, 8, road_flag), (TOUCH, 6, touch), (SHINE, 8, shine)]
    animations += [(first, 8, lambda time, color=color: selection_mark(time, color)) for first, color in SELECTION_MARKS.items()]
    frames = {str(first + frame): draw(frame / count) for first, count, draw in animations for frame in range(count)}
    return {**frames, **joystick(), **{str(6001500001 + digit): countdown_digit(digit) for digit in range(10)}}
