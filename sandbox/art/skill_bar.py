"""Skill buttons with their digits and animations, and what the mini map and the world map draw."""
import math

from PIL import ImageDraw

from art.drawing import CREAM, GOLD, INK, RED, SANS, SCALE, canvas, font, mix
from art.map_marks import arcs, glowing, star
from art.map_things import line, oval, polygon
from art.shapes import series

BUTTON, ATTACK_BUTTON, MINI_MAP = 6007000001, 6007000011, 6007000021
COUNT_DIGITS, COUNTDOWN_DIGITS = 6001500096, 6007000100
READY, PRESSED, SWITCHED_ON, CHARGED, CHOSEN = 6007000200, 6007000210, 6007000220, 6007000230, 6104500000
MINT, AMBER = (130, 240, 190), (255, 170, 60)


def ring(side, inset, fill, outline=None, width=1):
    image = canvas(side, side)
    oval(image, side / 2, side / 2, side / 2 - inset, side / 2 - inset, fill, outline, width)
    return image


def rim(side, width):
    """Gold between two dark lines."""
    image = ring(side, .5, None, INK, width + 2)
    image.alpha_composite(ring(side, 1.5, None, GOLD, width))
    image.alpha_composite(ring(side, 1.5, None, mix(GOLD, CREAM, .7), 1))
    return image


def plus(side):
    image = canvas(side, side)
    for x, y in (.16, 0), (0, .16):
        line(image, [(side * (.5 - x), side * (.5 - y)), (side * (.5 + x), side * (.5 + y))], (*CREAM, 130), 3)
    return image


def sword(side):
    image = canvas(side, side)
    for step in range(12):
        oval(image, side / 2, side / 2, side * (.49 - step * .03), side * (.49 - step * .03), mix(mix(RED, INK, .55), RED, step / 11))

    def turned(points):
        return [(side * (.5 + (along + across) * .707), side * (.5 + (across - along) * .707)) for along, across in points]

    polygon(image, turned([(.4, 0), (.3, -.06), (-.15, -.06), (-.15, 0)]), (246, 250, 255))
    polygon(image, turned([(.4, 0), (.3, .06), (-.15, .06), (-.15, 0)]), (176, 190, 208))
    line(image, turned([(-.16, 0), (-.34, 0)]), (84, 48, 34), side * .06)
    line(image, turned([(-.16, -.15), (-.16, .15)]), GOLD, side * .055)
    oval(image, *turned([(-.36, 0)])[0], side * .045, side * .045, GOLD)
    return image


def button(side, empty_icon):
    """Back, sweep, frame, the mark of a skill that is switched on, the icon when empty, the light of a press."""
    return [ring(side, 2, (*INK, 190)), ring(side, 4, (6, 8, 14, 175)), rim(side, 3),
            glowing(ring(side, 6, None, MINT, 2.5), 1.5), empty_icon(side - 10), ring(side, 4, (*CREAM, 90))]


def digits(size):
    def character(sign):
        image = canvas(round(size * (.4 if sign in ":,." else .68)), size + 2)
        ImageDraw.Draw(image).text((image.width / 2, image.height * .85), sign, "white", font(size, SANS), "ms",
                                   stroke_width=round(1.3 * SCALE), stroke_fill=INK)
        return image

    return [character(sign) for sign in "0123456789:,.%+-*/="]


# Each animation is a function of the part of its time that has passed.

def ready(time):
    image = ring(104, 22 - 18 * time, (*CREAM, int(80 * math.sin(time * math.pi) ** 2)), (*CREAM, int(255 * (1 - time))), 3)
    return glowing(image, 2)


def pressed(time):
    return glowing(ring(104, 16 - 12 * time, None, (*GOLD, int(230 * (1 - time))), 3), 1.5)


def switched_on(time):
    image = canvas(104, 104)
    arcs(image, 52, 52, 39, 39, MINT, 3, 3, time)
    return glowing(image, 2)


def charged(time):
    image = ring(104, 13, None, AMBER, 3)
    for i in range(10):
        angle, height = i * math.tau / 10, 44 + 4 * math.sin((time + i * .4) * math.tau)
        polygon(image, [(52 + math.cos(angle + turn) * out, 52 + math.sin(angle + turn) * out)
                        for turn, out in ((-.2, 37), (.08, height), (.2, 37))], mix(AMBER, RED, .3))
    return glowing(image, 2)


def chosen(time):
    image = ring(104, 14, None, (120, 200, 255), 2.5)
    for i in range(4):
        angle = (i + time) * math.tau / 4
        star(image, 52 + 37 * math.cos(angle), 52 + 37 * math.sin(angle), 9, (230, 246, 255))
    return glowing(image, 2)


def markers():
    def dot(color):
        return ring(9, .5, color, INK, 1)

    arrow, transfer = canvas(20, 20), ring(14, 1, (*INK, 220), (150, 226, 255), 2)
    polygon(arrow, [(20, 10), (1, 1), (5, 10), (1, 19)], INK)
    polygon(arrow, [(17, 10), (3.5, 3.8), (6.5, 10), (3.5, 16.2)], CREAM)
    star(transfer, 7, 7, 4, (240, 252, 255))
    return {"6000100047": arrow, "6000100048": dot((240, 64, 52)), "6000100049": dot((255, 220, 60)),
            "6000100050": dot((200, 130, 255)), "6000100051": dot((245, 245, 245)), "6000100053": dot((70, 170, 255)),
            "6000100054": dot((90, 230, 120)), "6000100062": transfer}


def pictures():
    animations = (READY, 8, ready), (PRESSED, 5, pressed), (SWITCHED_ON, 8, switched_on), (CHARGED, 8, charged), (CHOSEN, 8, chosen)
    return {
        **series(BUTTON, button(76, plus)),
        **series(ATTACK_BUTTON, button(124, sword)),
        "6000700242": sword(64),  # of a button that names no icon
        **series(MINI_MAP, [ring(170, 1, (*INK, 200)), rim(178, 4)]),  # its shape, and the rim over it
        **series(COUNT_DIGITS, digits(16)),
        **series(COUNTDOWN_DIGITS, digits(26)),
        **{str(first + frame): draw(frame / count) for first, count, draw in animations for frame in range(count)},
        **markers(),
    }
