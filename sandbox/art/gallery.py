"""What only the gallery of widgets and their tests show."""
import math

from PIL import Image, ImageDraw, ImageFilter

from art import skill_bar
from art.atlas import write_atlas, write_sizes
from art.drawing import CREAM, GOLD, INK, JADE, RED, SCALE, WEB, box, canvas, mix, shrink, text
from art.shapes import ball, bar, buttons, dark_panel, groove, landscape, pieces, series, spaced, tick

GREY = (130, 130, 130)


def glint(size, part):
    """A soft light that comes and goes."""
    image = canvas(size, size)
    ImageDraw.Draw(image).ellipse([size * .5, size * .5, size * 1.5, size * 1.5], CREAM + (int(230 * part),))
    return image.filter(ImageFilter.GaussianBlur(size * .22))


def emblem(size):
    """A sun over the sea."""
    image = landscape(size, size, ((38, 66, 98), (236, 190, 140)), INK, 8, (size * .62, size * .36, size * .12))
    mask = Image.new("L", image.size, 0)
    ImageDraw.Draw(mask).rounded_rectangle([0, 0, image.width - 1, image.height - 1], size * .2 * SCALE, 255)
    image.putalpha(mask)
    box(image, (0, 0, size - 1, size - 1), size * .2, None, GOLD, 3)
    return image


def sun(size, turn):
    """A sun whose rays turn; after eight pictures it looks as at first."""
    image = canvas(size, size)
    draw, middle = ImageDraw.Draw(image), size * SCALE / 2
    for ray in range(8):
        angle = math.pi / 4 * (ray + turn / 8)
        x, y = math.cos(angle), math.sin(angle)
        draw.line([middle * (1 + .62 * x), middle * (1 + .62 * y), middle * (1 + .92 * x), middle * (1 + .92 * y)],
                  GOLD, 3 * SCALE)
    draw.ellipse([middle * .55, middle * .55, middle * 1.45, middle * 1.45], CREAM)
    return image


def sign(character):
    image = canvas(10 if character in ":,." else 20, 28)
    text(image, (image.width / SCALE / 2, 13), character, 24, CREAM)
    return image


def plate(width, height, color):
    image = canvas(width, height)
    box(image, (0, 0, width - 1, height - 1), 6, color, mix(color, GOLD, .6), 1)
    return image


def plates(first, width, height):
    """A tab or a menu's header: usual, pressed, disabled, selected."""
    return series(first, [plate(width, height, color) for color in (mix(INK, JADE, .35), INK, GREY, JADE)])


def dot(size, color):
    image = canvas(size, size)
    ImageDraw.Draw(image).ellipse([size * SCALE * part for part in (.28, .28, .72, .72)], color)
    return image


def pictures():
    return {
        "6005000001": emblem(96),
        "6005000002": groove(260, 24),
        "6005000003": bar(252, 16, (196, 70, 60)),
        "6005000004": bar(252, 16, (70, 130, 200)),
        "6005000005": spaced(tick(24, 0, GREY), 7),
        "6005000006": spaced(tick(24, 2, cream=(150,) * 3), 7),
        **series(6005000011, [glint(40, part) for part in (.2, .6, 1, .6)]),
        # What moves: the characters of picture numbers, a slider, an animation.
        **series(6005100000, [sign(character) for character in "0123456789:,.%+-*/="]),
        "6005100020": groove(200, 14),
        "6005100021": bar(192, 8, JADE),
        **series(6005100022, [ball(28, color) for color in (CREAM, JADE, GREY)]),
        **series(6005100030, [sun(56, turn) for turn in range(8)]),
        # Choices: a radio button, a tab, a menu's header; and a button's mark and mask.
        **series(6005200000, [ball(28, INK), ball(28, JADE), ball(28, GREY), dot(28, CREAM)]),
        **plates(6005200010, 100, 40),
        **plates(6005200020, 236, 40),
        "6005200030": ball(18, RED),
        "6005200031": ball(96, INK + (190,)),
        "6005200032": ball(96, JADE),
    }


def files():
    """The atlases that only the web host has, one for each page that waits, and their sizes."""
    late = {
        "6005300000": emblem(96),
        **buttons(6005300001, 120, 36),
        **series(6005300004, [tick(24, state) for state in range(3)]),
        "6005300007": bar(192, 16, GOLD),
        **series(6005300010, pieces(dark_panel(72, 72, ""))),
        **series(6005300020, [sun(56, turn) for turn in range(8)]),
        **series(6005400001, skill_bar.button(76, skill_bar.plus)),
    }
    for atlas in "60053", "60054":
        write_atlas(f"{WEB}/gallery/rawImg/{atlas}", {key: shrink(image) for key, image in late.items() if key[:5] == atlas})
    write_sizes(f"{WEB}/gallery/picinfo.txt", late)
