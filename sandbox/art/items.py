"""Item slots and the icons of the sandbox's items."""
import math

from PIL import Image, ImageDraw, ImageFilter

from art.drawing import BLUE, CREAM, GOLD, INK, JADE, PAPER, RED, SCALE, STEEL, box, canvas, mix, text
from art.shapes import buttons, series, slot

SIDE = 72
GREY, WOOD, BRONZE, SILVER = (110, 110, 110), (140, 92, 52), (186, 132, 70), (200, 210, 222)
VIOLET, GREEN, SKIN, STRAW = (128, 78, 176), (84, 168, 92), (240, 200, 164), (216, 186, 110)


class Pen:
    """Draws outlined shapes on a canvas."""

    def __init__(self, width=SIDE, height=SIDE):
        self.image = canvas(width, height)
        self.draw = ImageDraw.Draw(self.image)

    def shape(self, color, *numbers):
        points = [(x * SCALE, y * SCALE) for x, y in zip(numbers[::2], numbers[1::2])]
        self.draw.polygon(points, color)
        self.draw.line(points + points[:2], mix(color, INK, .6), SCALE, "curve")
        return self

    def line(self, color, width, *numbers):
        self.draw.line([v * SCALE for v in numbers], color, int(width * SCALE), "curve")
        return self

    def oval(self, color, x, y, wide, high=None, ring=0):
        area = [v * SCALE for v in (x - wide, y - (high or wide), x + wide, y + (high or wide))]
        if ring:
            self.draw.ellipse(area, None, color, ring * SCALE)
        else:
            self.draw.ellipse(area, color, mix(color, INK, .6), SCALE)
        return self

    def box(self, color, *area, radius=3):
        box(self.image, area, radius, color, mix(color, INK, .6))
        return self

    def sign(self, words, color, x, y, size):
        text(self.image, (x, y), words, size, color)
        return self

    def slanted(self):
        return self.image.rotate(-45, Image.BICUBIC)


# Icons.

def potion(color, size):
    pen = Pen().box(SILVER, 30, 58 - 2 * size - 6, 42, 44).box(WOOD, 29, 50 - 2 * size - 4, 43, 58 - 2 * size - 4)
    pen.oval(color, 36, 66 - size, size).oval(mix(color, CREAM, .7), 36 - size * .4, 66 - size * 1.35, size * .2)
    return pen.image


def scroll(words, color):
    pen = Pen().box(PAPER, 16, 14, 56, 58).sign(words, color, 36, 35, 26)
    return pen.box(color, 10, 8, 62, 16).box(color, 10, 56, 62, 64).image


def book(words, color):
    pen = Pen().box(PAPER, 17, 11, 60, 65).box(color, 13, 7, 56, 61).line(GOLD, 1.5, 19, 8, 19, 60)
    return pen.box(PAPER, 27, 15, 50, 42, radius=1).sign(words, INK, 38.5, 28, 19).image


def pouch(words, color):
    pen = Pen().shape(color, 24, 8, 48, 8, 42, 24, 30, 24).oval(color, 36, 43, 24, 22)
    return pen.line(GOLD, 3, 27, 21, 45, 21).sign(words, CREAM, 36, 43, 22).image


def gourd():
    pen = Pen().box(WOOD, 32, 5, 40, 14).oval(STRAW, 36, 48, 19).oval(STRAW, 36, 22, 12)
    return pen.line(RED, 3, 26, 32, 46, 32, 54, 40).sign("酒", RED, 36, 49, 18).image


def jar(words, color):
    pen = Pen().oval(color, 36, 43, 22).box(mix(color, INK, .3), 23, 12, 49, 25)
    return pen.shape(PAPER, 36, 28, 51, 43, 36, 58, 21, 43).sign(words, INK, 36, 42, 16).image


def gem(color):
    pen = Pen().shape(color, 22, 16, 50, 16, 63, 31, 36, 62, 9, 31)
    pen.shape(mix(color, CREAM, .45), 22, 16, 50, 16, 45, 31, 27, 31).shape(mix(color, CREAM, .2), 27, 31, 45, 31, 36, 62)
    return pen.line(mix(color, INK, .6), 1, 9, 31, 63, 31).image


def charm(words, color, ink):
    pen = Pen().line(RED, 2, 36, 2, 36, 12).shape(color, 36, 7, 51, 16, 51, 66, 21, 66, 21, 16)
    return pen.sign(words, ink, 36, 34, 22).line(ink, 1.5, 27, 52, 45, 52, 29, 57, 43, 60).image


def ore():
    pen = Pen().shape(STEEL, 8, 48, 18, 22, 40, 12, 60, 26, 65, 52, 40, 62)
    return pen.shape(mix(STEEL, CREAM, .35), 18, 22, 40, 12, 44, 32, 26, 40).shape(SILVER, 48, 40, 56, 42, 52, 49).image


def pelt():
    edge = [(36, 6), (44, 16), (62, 12), (52, 30), (52, 44), (64, 60), (42, 55), (36, 68)]
    outline = edge + [(SIDE - x, y) for x, y in edge[-2:0:-1]]
    return Pen().shape(GREY, *sum(outline, ())).oval(mix(GREY, CREAM, .35), 36, 36, 8, 16).image


def herb():
    pen = Pen().line(GREEN, 3, 36, 66, 36, 22)
    for y, reach in ((58, 26), (44, 21)):
        for side in (-1, 1):
            pen.shape(GREEN, 36, y, 36 + side * reach * .4, y - 16, 36 + side * reach, y - 18, 36 + side * reach * .7, y - 4)
    return pen.oval(mix(BLUE, CREAM, .4), 36, 16, 8).image


def coins(count):
    pen = Pen()
    for x, y in [(36, 44), (23, 50), (49, 50), (28, 34), (45, 32), (36, 53)][:count]:
        pen.oval(GOLD, x, y, 13, 11).box(INK, x - 3, y - 3, x + 3, y + 3, radius=0)
    return pen.image


def sword(blade, hilt):
    pen = Pen().shape(blade, 36, 0, 41, 9, 41, 51, 31, 51, 31, 9).line(mix(blade, CREAM, .6), 1, 36, 5, 36, 50)
    return pen.box(WOOD, 33, 54, 39, 68).box(hilt, 24, 50, 48, 56).oval(hilt, 36, 68, 3.5)


def staff():
    return Pen().box(WOOD, 33, 18, 39, 71).oval(WOOD, 36, 13, 12, ring=4).oval(BLUE, 36, 13, 6)


def garment(color, trim, hem=62):
    pen = Pen().shape(color, 28, 9, 44, 9, 56, 15, 67, 38, 56, 43, 50, 30, 53, hem, 19, hem, 22, 30, 16, 43, 5, 38, 16, 15)
    return pen.line(trim, 3, 44, 10, 28, 36).line(trim, 3, 28, 10, 36, 23).box(trim, 21, 37, 51, 43, radius=1)


def armour():
    pen = garment(STEEL, GOLD)
    for y in (49, 55):
        pen.line(SILVER, 1, 21, y, 51, y)
    return pen.oval(SILVER, 17, 19, 9, 7).oval(SILVER, 55, 19, 9, 7)


def helmet():
    pen = Pen().shape(RED, 36, 3, 43, 15, 29, 15).oval(STEEL, 36, 36, 22).shape(STEEL, 13, 38, 25, 38, 25, 64, 11, 58)
    pen.shape(STEEL, 59, 38, 47, 38, 47, 64, 61, 58).box(GOLD, 13, 33, 59, 39)
    pen.draw.rectangle([v * SCALE for v in (26, 40, 46, 64)], (0, 0, 0, 0))
    return pen.image


def hat():
    pen = Pen().shape(STRAW, 36, 18, 69, 44, 36, 51, 3, 44)
    for x in (16, 29, 43, 56):
        pen.line(WOOD, .8, 36, 19, x, 47)
    return pen.image


def ring(metal, stone, glow=0):
    pen = Pen()
    if glow:
        pen.oval(GOLD, 36, 22, glow)
        pen.image.paste(pen.image.filter(ImageFilter.GaussianBlur(4 * SCALE)))
    return pen.oval(metal, 36, 43, 19, ring=5).shape(stone, 36, 11, 47, 22, 36, 33, 25, 22).image


def bracelet():
    pen = Pen()
    for step in range(12):
        pen.oval(JADE, 36 + 22 * math.sin(step * math.pi / 6), 36 - 17 * math.cos(step * math.pi / 6), 6)
    return pen.image


def necklace():
    return Pen().oval(GOLD, 36, 28, 20, 22, ring=2).shape(BLUE, 36, 44, 46, 55, 36, 68, 26, 55).image


def horse():
    pen = Pen().shape(INK, 40, 8, 56, 20, 66, 44, 66, 62, 50, 50)
    pen.shape(WOOD, 34, 13, 38, 4, 43, 14, 54, 28, 60, 66, 28, 66, 35, 40, 18, 49, 8, 41, 22, 21)
    return pen.oval(INK, 29, 25, 2).line(RED, 2, 15, 33, 23, 46).line(RED, 2, 20, 39, 41, 20).image


# By the last four digits of their ids, which are those of the items' types; money has 1 to 3.
def icons():
    return {
        1: coins(1), 2: coins(3), 3: coins(6),
        1001: potion(RED, 16), 1002: potion(BLUE, 16), 1003: scroll("回", JADE), 1004: potion(RED, 22),
        1005: potion(BLUE, 22), 1006: scroll("随", VIOLET), 1007: pouch("药", RED), 1008: gourd(),
        1101: pouch("囊", JADE), 1102: jar("修", STEEL), 1103: jar("福", RED),
        1201: book("战", RED), 1202: book("法", BLUE), 1203: book("道", JADE),
        2001: gem(GREEN), 2002: charm("护", STRAW, RED), 2003: gem(RED), 2004: ore(), 2005: pelt(), 2006: herb(),
        2007: charm("令", STEEL, CREAM),
        3001: sword(BRONZE, GOLD).slanted(), 3002: staff().slanted(), 3003: sword(mix(WOOD, CREAM, .4), RED).slanted(),
        **{number: pen.image for number, pen in clothes().items()},
        3009: horse(), 3010: helmet(), 3011: necklace(), 3012: ring(BRONZE, SILVER), 3013: ring(GOLD, GREEN),
        3014: bracelet(), 3015: hat(),
        **{4001 + step: ring(GOLD, RED, glow) for step, glow in enumerate((10, 15, 19, 15))},
    }


def clothes():
    return {3004: garment(BLUE, PAPER), 3005: garment(RED, PAPER), 3006: armour(), 3007: garment(VIOLET, GOLD, 68),
            3008: garment(JADE, CREAM, 68)}


# Slots.

def marks():
    bound = Pen().oval(GOLD, 13, 55, 5, 6, ring=2).box(GOLD, 6, 55, 20, 66, radius=2).image
    selected = canvas(SIDE, SIDE)
    box(selected, (0, 0, SIDE - 1, SIDE - 1), 8, None, CREAM, 3)
    locked = canvas(SIDE, SIDE)
    box(locked, (1, 1, SIDE - 2, SIDE - 2), 8, INK + (150,), RED, 2)
    sold = Pen().box(RED, 8, 25, 64, 47).sign("售罄", CREAM, 36, 35, 17).image.rotate(20, Image.BICUBIC)
    unknown = Pen().oval(GREY, 36, 36, 24).sign("?", CREAM, 36, 34, 32).image
    return [slot(SIDE), canvas(SIDE, SIDE, INK + (170,)), bound, selected, locked, slot(SIDE, "锁", GREY), unknown, sold]


def hint(words):
    """What belongs into an empty slot."""
    return Pen().sign(words, GREY, 36, 35, 20).image


def pictures():
    return {
        **buttons(6000100001, 110, 44),  # of an item's tip
        **series(6000100035, marks()),
        **{f"600100{number:04}": icon for number, icon in icons().items()},
        **series(6001005001, [hint(words) for words in ("武器", "头盔", "衣服", "项链", "戒指", "手镯", "坐骑", "斗笠")]),
    }
