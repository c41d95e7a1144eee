"""Colours, canvases and what is put on them. Sizes and places are given in the pixels of the finished picture."""
import os

from PIL import Image, ImageChops, ImageDraw, ImageFont

SANDBOX = os.path.dirname(os.path.dirname(os.path.abspath(__file__)))
DATA, WEB = SANDBOX + "/data", SANDBOX + "/web"
SERIF = "/usr/share/fonts/opentype/noto/NotoSerifCJK-Bold.ttc"
SANS = "/usr/share/fonts/opentype/noto/NotoSansCJK-Regular.ttc"
SCATTER = [0, 8, 2, 10, 12, 4, 14, 6, 3, 11, 1, 9, 15, 7, 13, 5]  # thresholds of 4 x 4 pixels
SCALE = 2  # drawn larger and shrunk, for smooth edges

INK, PAPER, GOLD, JADE, CREAM = (22, 30, 46), (243, 234, 213), (214, 168, 84), (64, 128, 118), (255, 244, 191)
RED, BLUE, STEEL = (190, 62, 52), (62, 108, 190), (104, 120, 140)


def font(size, name=SERIF):
    return ImageFont.truetype(name, int(size * SCALE), index=2)


def canvas(width, height, color=(0, 0, 0, 0)):
    return Image.new("RGBA", (int(width * SCALE), int(height * SCALE)), color)


def shrink(image):
    return image.resize((image.width // SCALE, image.height // SCALE), Image.LANCZOS)


def save(image, name, colors=128):
    path = os.path.join(DATA, name)
    os.makedirs(os.path.dirname(path), exist_ok=True)
    shrink(image).quantize(colors, method=Image.Quantize.FASTOCTREE).save(path, optimize=True)


def save_background(image, name):
    """With 16 steps of each colour, as the client's textures have them, and the steps scattered."""
    picture = shrink(image).convert("RGB")
    tile = Image.new("L", (4, 4))
    tile.putdata(SCATTER)
    noise = Image.new("L", picture.size)
    for x in range(0, picture.width, 4):
        noise.paste(tile, (x, 0))
    row = noise.crop((0, 0, picture.width, 4))
    for y in range(0, picture.height, 4):
        noise.paste(row, (0, y))
    picture = ImageChops.add(picture, Image.merge("RGB", [noise] * 3)).point(lambda value: value // 17 * 17)
    picture.save(f"{DATA}/{name}", optimize=True)


def text(image, place, words, size, color=INK, anchor="mm", name=SERIF):
    ImageDraw.Draw(image).text([v * SCALE for v in place], words, color, font(size, name), anchor)


def box(image, area, radius, fill=None, outline=None, width=1):
    ImageDraw.Draw(image).rounded_rectangle([v * SCALE for v in area], radius * SCALE, fill, outline,
                                            int(width * SCALE))


def mix(a, b, part):
    return tuple(int(x + (y - x) * part) for x, y in zip(a, b))
