"""The chat: the channels' icons, the bubble with its portraits, and the faces that players send."""
from PIL import ImageDraw

from art.drawing import BLUE, CREAM, GOLD, INK, JADE, RED, SCALE, STEEL, box, canvas, mix, text
from art.shapes import item, pieces, series

VIOLET = (150, 84, 178)
CHANNELS = [("近", STEEL), ("队", JADE), ("帮", JADE), ("密", BLUE), ("传", VIOLET), ("世", mix(GOLD, INK, .3)), ("系", RED)]
PORTRAITS = [("战", RED), ("战", VIOLET), ("法", BLUE), ("法", VIOLET), ("道", JADE), ("道", VIOLET), ("系", STEEL)]
BUBBLE = mix(INK, STEEL, .45)


def icon(words, color):
    """As high as a speaker's name, so that the lines of the chat have one height."""
    image = canvas(22, 20)
    box(image, (0, 1, 21, 19.5), 5, color)
    text(image, (11, 10), words, 14, CREAM)
    return image


def bubble():
    image = canvas(30, 30)
    box(image, (0, 0, 29.5, 29.5), 8, BUBBLE)
    return image


def tail(to_right):
    """Points from the bubble to the portrait."""
    image = canvas(10, 12)
    base, tip = (0, 10) if to_right else (10, 0)
    ImageDraw.Draw(image).polygon([(x * SCALE, y * SCALE) for x, y in [(base, 0), (tip, 0), (base, 12)]], BUBBLE)
    return image


def face(mouth):
    image = canvas(24, 24)
    box(image, (1, 1, 23, 23), 11, (250, 208, 74), mix(GOLD, INK, .3))
    for x in (8, 16):
        box(image, (x - 1.2, 8, x + 1.2, 11.5), 1, INK)
    area, start, end = mouth
    ImageDraw.Draw(image).arc([v * SCALE for v in area], start, end, INK, SCALE + 1)
    return image


def pictures():
    mouths = [((6, 9, 18, 19), 20, 160), ((7, 15, 17, 23), 200, 340), ((9, 14, 15, 20), 0, 360)]
    return {
        **series(6000100099, [icon(*look) for look in CHANNELS]),
        **series(6000100106, pieces(bubble())),
        **series(6000100115, [tail(True), tail(False)]),
        **series(6000100117, [item(56, *look) for look in PORTRAITS]),
        **series(6000400001, [face(mouth) for mouth in mouths]),
    }
