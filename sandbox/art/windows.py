"""The look of the game's windows and of the main screen. Script/Theme.lua names these pictures."""
import math

from PIL import Image, ImageDraw

from art import items
from art.drawing import BLUE, CREAM, GOLD, INK, JADE, PAPER, RED, SCALE, STEEL, box, canvas, mix
from art.items import BRONZE, GREEN, SILVER, SKIN, VIOLET, WOOD, Pen
from art.shapes import series

# Textures have 16 steps of each colour: flat grounds lie on a step.
NIGHT, DEEP, DUSK, MOSS = (17, 34, 51), (17, 17, 34), (34, 51, 68), (34, 85, 85)
RUST, DIM_GOLD = (153, 68, 51), mix(GOLD, INK, .45)
BUTTON_WIDTHS = (60, 100, 140, 200, 280)


def pieces(image, corner):
    """The nine pieces of a ground. The client repeats the inner ones, so they are large."""
    cuts = [0, corner * SCALE, image.width - corner * SCALE, image.width]
    return [image.crop((left, top, right, bottom))
            for top, bottom in zip(cuts, cuts[1:]) for left, right in zip(cuts, cuts[1:])]


def ground(fill, edge=None):
    image = canvas(176, 176)
    box(image, (0, 0, 175.5, 175.5), 7, fill, edge)
    return pieces(image, 7)


def window():
    image = canvas(240, 240)
    box(image, (0, 0, 239.5, 239.5), 14, NIGHT, GOLD, 3)
    box(image, (6, 6, 233.5, 233.5), 9, None, DIM_GOLD, 1)
    return pieces(image, 16)


def plate(width, height, fill, edge):
    image = canvas(width, height)
    box(image, (0, 0, width - .5, height - .5), 12, mix(fill, INK, .25))
    box(image, (0, 0, width - .5, height - 6), 12, fill)
    box(image, (0, 0, width - .5, height - .5), 12, None, edge, 2)
    return image


def button_states(width, color, edge=GOLD):
    return [plate(width, 48, color, edge), plate(width, 48, mix(color, INK, .35), edge),
            plate(width, 48, (85, 85, 85), (136, 136, 136))]


def disc(size, fill=NIGHT + (221,), edge=GOLD, width=2):
    image = canvas(size, size)
    box(image, (1, 1, size - 1.5, size - 1.5), size / 2, fill, edge, width)
    return image


def with_icon(image, icon, size):
    icon = icon.resize((int(size * SCALE),) * 2, Image.LANCZOS)
    image.alpha_composite(icon, ((image.width - icon.width) // 2, (image.height - icon.height) // 2))
    return image


def medal(icon, size=64):
    """A round button's three states."""
    looks = [(NIGHT + (221,), GOLD, .7), (JADE, CREAM, .64), ((85, 85, 85), STEEL, .7)]
    return [with_icon(disc(size, fill, edge), icon, size * part) for fill, edge, part in looks]


def closer():
    cross = Pen().line(CREAM, 8, 18, 18, 54, 54).line(CREAM, 8, 54, 18, 18, 54).image
    return [with_icon(disc(52, color), cross, 32) for color in (RUST, mix(RUST, INK, .4), STEEL)]


def fill(color):
    image = canvas(64, 16, color + (255,))
    ImageDraw.Draw(image).rectangle([0, 0, image.width, 5 * SCALE], mix(color, CREAM, .25))
    return image


def switch(is_on):
    image = canvas(72, 40)
    box(image, (1, 3, 70, 37), 17, JADE if is_on else DEEP, GOLD if is_on else STEEL, 2)
    left = 40 if is_on else 6
    box(image, (left, 7, left + 26, 33), 13, CREAM if is_on else STEEL)
    return image


# Icons.

def bust(pen, x, y, color, size=1):
    pen.oval(color, x, y + 26 * size, 17 * size, 15 * size).oval(INK, x, y - 3 * size, 13 * size)
    return pen.oval(SKIN, x, y + size, 11 * size, 10 * size)


def gear():
    corners = [36 + (22, 31, 31, 22)[step % 4] * turn(step * math.pi / 16) for step in range(32)
               for turn in (math.cos, math.sin)]
    return Pen().shape(SILVER, *corners).oval(NIGHT, 36, 36, 10).image


def letter():
    return Pen().box(PAPER, 6, 16, 66, 58).line(WOOD, 2, 7, 17, 36, 41, 65, 17).oval(RED, 36, 41, 7).image


def ingot():
    pen = Pen().oval(mix(GOLD, CREAM, .4), 36, 32, 15, 14)
    return pen.shape(GOLD, 3, 24, 22, 36, 50, 36, 69, 24, 58, 52, 48, 58, 24, 58, 14, 52).image


def flag():
    pen = Pen().shape(RED, 18, 9, 66, 9, 56, 26, 66, 43, 18, 43).box(WOOD, 13, 4, 19, 69)
    return pen.sign("义", CREAM, 38, 25, 22).image


def cup():
    pen = Pen().oval(GOLD, 36, 24, 29, 13, ring=4).box(GOLD, 32, 40, 40, 58).box(WOOD, 20, 56, 52, 66)
    return pen.shape(GOLD, 18, 7, 54, 7, 52, 32, 42, 44, 30, 44, 20, 32).image


def booth():
    pen = Pen().box(WOOD, 12, 26, 16, 60).box(WOOD, 56, 26, 60, 60).box(BRONZE, 8, 48, 64, 66)
    for number in range(5):
        pen.box((RED, PAPER)[number % 2], 6 + 12 * number, 9, 18 + 12 * number, 30)
    return pen.image


def shoe():
    pen = Pen()
    pen.draw.arc([v * SCALE for v in (10, 6, 62, 70)], 125, 55, SILVER, 12 * SCALE)
    for x, y in ((17, 46), (18, 27), (36, 12), (54, 27), (55, 46)):
        pen.oval(INK, x, y, 2)
    return pen.image


def swords():
    blade = items.sword(SILVER, GOLD).image
    image = blade.rotate(-40, Image.BICUBIC)
    image.alpha_composite(blade.rotate(40, Image.BICUBIC))
    return image


def sight():
    pen = Pen().oval(CREAM, 36, 36, 24, ring=5).oval(RED, 36, 36, 8)
    return pen.line(CREAM, 5, 36, 2, 36, 20).line(CREAM, 5, 36, 52, 36, 70).line(CREAM, 5, 2, 36, 20, 36).line(
        CREAM, 5, 52, 36, 70, 36).image


def hand():
    pen = Pen()
    for x, top in ((20, 14), (30, 6), (40, 8), (50, 16)):
        pen.box(SKIN, x, top, x + 9, 46, radius=4)
    return pen.shape(SKIN, 20, 36, 59, 36, 57, 56, 48, 67, 27, 67, 6, 42, 11, 35, 20, 44).image


def squares():
    pen = Pen()
    for x, y, color in ((10, 10, CREAM), (39, 10, GOLD), (10, 39, GOLD), (39, 39, CREAM)):
        pen.box(color, x, y, x + 23, y + 23, radius=5)
    return pen.image


def speech():
    pen = Pen().shape(PAPER, 18, 46, 34, 50, 14, 66).box(PAPER, 5, 10, 67, 52, radius=14)
    return pen.oval(INK, 22, 31, 3).oval(INK, 36, 31, 3).oval(INK, 50, 31, 3).image


def bell():
    pen = Pen().oval(BRONZE, 36, 60, 7).oval(GOLD, 36, 28, 18, 20)
    return pen.shape(GOLD, 18, 28, 54, 28, 56, 46, 64, 56, 8, 56, 16, 46).image


def icons():
    """In the order of Theme.icons."""
    return [items.helmet(), items.pouch("包", WOOD), items.book("技", BLUE), shoe(), swords(), gear(),
            bust(bust(bust(Pen(), 17, 22, BLUE, .8), 55, 22, GREEN, .8), 36, 30, RED).image,
            bust(bust(Pen(), 22, 26, JADE), 50, 28, VIOLET).image, flag(), letter(), items.coins(5), ingot(), cup(),
            booth(), squares(), sight(), hand(), speech(), bell()]


def portrait(color, is_man):
    pen = Pen().oval(color, 36, 70, 24, 18)
    for x, y in [(36, 10)] if is_man else [(15, 18), (57, 18)]:
        pen.oval(INK if is_man else WOOD, x, y, 8)
    pen.oval(INK if is_man else WOOD, 36, 31, 21, 19).oval(SKIN, 36, 39, 18, 15)
    image = with_icon(disc(88, MOSS), pen.oval(INK, 29, 39, 1.5, 3).oval(INK, 43, 39, 1.5, 3).image, 84)
    image.putalpha(disc(88, MOSS).getchannel("A"))
    image.alpha_composite(disc(88, None, GOLD, 3))
    return image


def pictures():
    grounds = [window(), ground(DEEP + (204,), DIM_GOLD), ground(DUSK), ground(MOSS, GOLD), ground(NIGHT + (170,)),
               [canvas(2, 2)], ground(MOSS)]  # with one corner alone, nothing is drawn
    looks = [(JADE, GOLD), (RUST, GOLD), (DUSK, DIM_GOLD)]
    return {
        **{key: piece for number, nine in enumerate(grounds) for key, piece in series(6006000000 + 10 * number, nine).items()},
        **series(6006000100, [state for look in looks for width in BUTTON_WIDTHS for state in button_states(width, *look)]),
        **series(6006000200, closer()),
        **series(6006000203, [switch(False), switch(True), disc(20, RED, CREAM), canvas(8, 8, DEEP + (221,))]),
        **series(6006000210, [fill(color) for color in (RED, BLUE, GOLD, GREEN)]),
        **series(6006000220, [portrait(color, is_man) for color in (RED, BLUE, JADE) for is_man in (True, False)]),
        "6006000240": canvas(200, 140, DEEP + (255,)),
        **series(6006000300, [state for icon in icons() for state in medal(icon)]),
    }
