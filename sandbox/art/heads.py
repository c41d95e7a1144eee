"""What hangs over and around creatures: bars of life, plates, a title, a magic treasure, footprints, and the
progress bars of the world."""
import math

from PIL import ImageDraw, ImageFilter

from art.drawing import CREAM, GOLD, INK, JADE, RED, SCALE, STEEL, box, canvas, mix, text
from art.shapes import bar, buttons, groove, item, series

FRAMES = 6


def ellipse(image, x, y, width, height, color):
    area = (x - width / 2, y - height / 2, x + width / 2, y + height / 2)
    ImageDraw.Draw(image).ellipse([v * SCALE for v in area], color)


def life_frame():
    image = canvas(44, 8)
    box(image, (0, 0, 43.5, 7.5), 3, None, INK, 2)
    return image


def bubble():
    image = canvas(30, 30)
    box(image, (0, 0, 29.5, 29.5), 8, INK + (190,))
    return image


def badge():
    image = canvas(28, 18)
    box(image, (0, 0, 27, 17), 5, RED, GOLD)
    text(image, (14, 8.5), "VIP", 11, CREAM)
    return image


def stall():
    """A mat with wares before the keeper, and a board for the stall's name over him. The client puts the middle of
    the picture 60 to his left and 40 below his feet, and the name 130 above them."""
    image = canvas(250, 368)
    box(image, (122, 3, 248, 22), 5, mix(RED, INK, .55), GOLD, 1)
    box(image, (142, 158, 227, 190), 6, mix(RED, INK, .35), GOLD, 2)
    for x, color in ((162, JADE), (185, GOLD), (208, STEEL)):
        ellipse(image, x, 168, 17, 22, color)
        box(image, (x - 3, 152, x + 3, 159), 1, CREAM)
    return image


def title(phase):
    image = canvas(130, 30)
    box(image, (1, 1, 128, 28), 13, mix(RED, INK, .3), mix(GOLD, CREAM, .5 + .5 * math.sin(phase)), 2)
    text(image, (65, 14), "初入江湖", 19, CREAM)
    return image


def gourd(phase, glow):
    image = canvas(56, 56)
    ellipse(image, 28, 30, glow, glow, CREAM + (150,))
    image = image.filter(ImageFilter.GaussianBlur(3 * SCALE))
    y = 30 + 2 * math.sin(phase)
    ellipse(image, 28, y + 4, 20, 18, GOLD)
    ellipse(image, 28, y - 8, 13, 12, GOLD)
    box(image, (23, y - 4.5, 33, y - 2.5), 1, RED)
    box(image, (26, y - 18, 30, y - 13), 1, JADE)
    return image


def lotus(age):
    image = canvas(48, 32)
    for petal in range(6):
        angle, reach = petal * math.pi / 3, 7 + 7 * age
        ellipse(image, 24 + reach * math.cos(angle), 16 + .55 * reach * math.sin(angle), 14, 9,
                (240, 150, 190, int(230 * (1 - age))))
    return image


def progress_frame():
    image = canvas(280, 32)
    image.alpha_composite(groove(242, 20), (38 * SCALE, 5 * SCALE))
    image.alpha_composite(item(40, "行", JADE).crop([v * SCALE for v in (4, 4, 36, 36)]), (2 * SCALE, 0))
    return image


def pictures():
    phases = [2 * math.pi * frame / FRAMES for frame in range(FRAMES)]
    return {
        "6000100004": stall(),
        "6000100046": item(40, "亡", STEEL),
        "6000100127": life_frame(),
        "6000100130": bar(40, 6, (226, 56, 44)),
        "6000100132": bubble(),
        "6000700026": item(72, "侠", JADE),
        **buttons(6000700277, 150, 50),
        "6000700339": progress_frame(),
        "6000700340": bar(234, 12, GOLD),
        "6000700479": badge(),
        **series(6009000000, [title(phase) for phase in phases]),
        **series(6009000100, [lotus(frame / FRAMES) for frame in range(FRAMES)]),
        **series(2800100000, [gourd(phase, 26) for phase in phases]),
        **series(2850100000, [gourd(phase, 30 + 14 * math.sin(phase / 2)) for phase in phases]),
    }
