"""Things that many pictures are made of. Each function answers a canvas."""
import math
import random

from PIL import Image, ImageDraw, ImageFilter, ImageOps

from art.drawing import CREAM, GOLD, INK, JADE, PAPER, SCALE, box, canvas, mix, text


def landscape(width, height, sky, ground, seed, sun):
    """Mountains behind mountains in the mist, under a sun."""
    image = canvas(width, height)
    draw = ImageDraw.Draw(image)
    for y in range(image.height):
        draw.line([(0, y), (image.width, y)], mix(sky[0], sky[1], y / image.height))
    x, y, radius = [v * SCALE for v in sun]
    glow = Image.new("RGBA", image.size, (0, 0, 0, 0))
    ImageDraw.Draw(glow).ellipse([x - radius * 2, y - radius * 2, x + radius * 2, y + radius * 2], CREAM + (90,))
    image.alpha_composite(glow.filter(ImageFilter.GaussianBlur(radius * .7)))
    ImageDraw.Draw(image).ellipse([x - radius, y - radius, x + radius, y + radius], CREAM)
    dice = random.Random(seed)
    for layer in range(5):
        waves = [(dice.uniform(.8, 4) * (layer + 1), dice.uniform(0, 7), dice.uniform(.2, 1)) for _ in range(5)]
        base = image.height * (.46 + .12 * layer)
        line = [(x, base - image.height * .055 * sum(a * math.sin(x / image.width * f * 3 + p)
                                                      for f, p, a in waves)) for x in range(0, image.width + 8, 8)]
        draw = ImageDraw.Draw(image)
        draw.polygon(line + [(image.width, image.height), (0, image.height)],
                     mix(sky[1], ground, (layer + 1) / 5))
    return image


def frame(width, height, head=0, paper=PAPER):
    """Paper in a golden frame."""
    image = canvas(width, height)
    box(image, (0, 0, width - 1, height - 1), 14, paper + (250,), GOLD, 3)
    box(image, (7, 7, width - 8, height - 8), 9, None, mix(GOLD, paper, .5), 1)
    if head:
        box(image, (7, 7, width - 8, head), 9, JADE)
    return image


def dark_panel(width, height, heading):
    image = canvas(width, height)
    box(image, (0, 0, width - 1, height - 1), 18, INK + (205,), GOLD, 3)
    text(image, (width / 2, 42), heading, 30, GOLD)
    return image


def pieces(image):
    """The nine pieces of a frame, in reading order."""
    third = image.width // 3
    return [image.crop((x, y, x + third, y + third)) for y in (0, third, 2 * third) for x in (0, third, 2 * third)]


def button(width, height, words, state, color=JADE):
    fill = [color, mix(color, INK, .35), (150, 150, 145)][state]
    image = canvas(width, height)
    box(image, (0, 0, width - 1, height - 1), height / 3, fill, GOLD if state < 2 else (190, 190, 185), 2)
    text(image, (width / 2, height / 2), words, height * .45, CREAM if state < 2 else (225, 225, 220))
    return image


def bar(width, height, color):
    image = canvas(width, height)
    draw = ImageDraw.Draw(image)
    for x in range(image.width):
        draw.line([(x, 0), (x, image.height)], mix(mix(color, INK, .3), color, x / image.width))
    mask = Image.new("L", image.size, 0)
    ImageDraw.Draw(mask).rounded_rectangle([0, 0, image.width - 1, image.height - 1], image.height / 2, 255)
    image.putalpha(mask)
    return image


def groove(width, height):
    image = canvas(width, height)
    box(image, (0, 0, width - 1, height - 1), height / 2, INK + (200,), GOLD, 2)
    return image


def ribbon(width, height):
    """Dark in the middle, gone at the ends. Black, as the few steps of any colour would end in stripes of others."""
    image = canvas(width, height)
    draw = ImageDraw.Draw(image)
    for x in range(image.width):
        draw.line([(x, 0), (x, image.height)], (0, 0, 0, int(215 * min(1, 2.4 * (1 - abs(2 * x / image.width - 1))))))
    return image


def tick(size, state, gold=GOLD, cream=CREAM):
    """An empty box, one under the finger, a mark for it."""
    image = canvas(size, size)
    if state < 2:
        box(image, (1, 1, size - 2, size - 2), 5, [INK, JADE][state] + (255,), gold, 2)
    else:
        line = [(x * size * SCALE, y * size * SCALE) for x, y in ((.22, .52), (.43, .74), (.8, .27))]
        ImageDraw.Draw(image).line(line, cream, 4 * SCALE, "curve")
    return image


def ball(size, color):
    image = canvas(size, size)
    edge = size * SCALE
    ImageDraw.Draw(image).ellipse([2, 2, edge - 3, edge - 3], color, GOLD, 2 * SCALE)
    return image


def slot(size, words="", color=GOLD):
    """The place for an item."""
    image = canvas(size, size)
    box(image, (1, 1, size - 2, size - 2), 8, INK + (215,), mix(color, INK, .4), 2)
    text(image, (size / 2, size / 2), words, size * .4, color)
    return image


def item(size, words, color):
    """A stone with its sign."""
    image = canvas(size, size)
    box(image, (5, 5, size - 6, size - 6), size / 3, color, mix(color, CREAM, .6), 3)
    text(image, (size / 2, size / 2), words, size * .5, CREAM)
    return image


def spaced(image, margin):
    """With room around it, for a finger and from its neighbours."""
    return ImageOps.expand(image, margin * SCALE, (0, 0, 0, 0))


def series(first, images):
    """{id: picture} for pictures that follow each other by their ids: states, pieces, frames."""
    return {str(first + number): image for number, image in enumerate(images)}


def buttons(first, width, height, words="", color=JADE):
    """A button's three states: usual, pressed, disabled."""
    return series(first, [button(width, height, words, state, color) for state in range(3)])
