"""What widgets and the shared dialogs show unless they are given other pictures."""
from PIL import ImageDraw, ImageOps

from art.drawing import CREAM, GOLD, INK, JADE, SANS, SCALE, box, canvas, mix, text
from art.shapes import buttons, dark_panel, frame, groove, pieces, ribbon, series, spaced, tick


def panel(size):
    """A dark ground with a thin edge."""
    image = canvas(size, size)
    box(image, (0, 0, size - .5, size - .5), 5, mix(INK, JADE, .15) + (255,), mix(GOLD, INK, .45), 1)
    return image


def marker(is_open):
    """A triangle that points to the right, or down."""
    image = canvas(18, 18)
    corners = [(2, 4), (16, 4), (9, 15)] if is_open else [(4, 2), (4, 16), (15, 9)]
    ImageDraw.Draw(image).polygon([(x * SCALE, y * SCALE) for x, y in corners], CREAM)
    return image


def box_frame():
    """Without a head, as most questions have no title; those that have one put it close to the edge."""
    image = canvas(480, 304)
    box(image, (0, 0, 479, 303), 14, INK + (250,), GOLD, 3)
    return image


def question_frame():
    image = frame(480, 260, 56, INK)
    text(image, (240, 31), "请确认", 26, CREAM, name=SANS)
    return image


def pictures():
    return {
        **buttons(6000100023, 60, 30),
        **buttons(6000100032, 60, 30),
        **series(6000100064, pieces(dark_panel(72, 72, ""))),
        # What scripts get without a picture key: a frame, and a clear piece.
        **series(6000100143, pieces(panel(72))),
        **series(6000100133, [canvas(8, 8)] * 9),
        # Lists, trees and tabs. The plain ground also shades the tutorial and stands in for a button's pictures.
        "6000100026": marker(False),
        "6000100029": marker(True),
        "6000100073": canvas(32, 32, GOLD + (255,)),
        "6000100131": canvas(64, 64, (0, 17, 34, 255)),
        **series(6000300030, pieces(panel(72))),
        # Texts: what lies behind notices and coloured lines, and the sign of a channel.
        "6000100125": ribbon(900, 44),
        "6000100059": canvas(64, 24, (34, 34, 34, 170)),  # dark, or the client would put every tip on alarm red
        # Dialogs.
        "6000400050": frame(560, 530, 50, INK),
        **buttons(6000400056, 140, 44, "关闭"),
        "6000400088": frame(460, 370),
        "6001200070": groove(360, 44),
        "6002900017": spaced(tick(24, 0), 7),
        "6002900019": spaced(tick(24, 1), 7),
        "6002900020": spaced(tick(24, 2), 7),
        "6002900021": box_frame(),
        # Room above and below, as a box to tick may follow closely.
        **{key: ImageOps.expand(image, (0, 2 * SCALE), (0, 0, 0, 0)) for key, image in buttons(6002900022, 120, 36).items()},
        "6002900030": question_frame(),
        **buttons(6002900031, 140, 48),
    }
