"""The login site's answer with a code to scan for a top-up. It only looks like one: nothing can be read from it."""
import base64
import io
import json
import random

from PIL import Image, ImageDraw

from art.drawing import WEB

CELLS, MARGIN, CELL_SIZE = 25, 2, 7


def files():
    side = CELLS + 2 * MARGIN
    code = Image.new("L", (side, side), 255)
    draw, chance = ImageDraw.Draw(code), random.Random(1)
    cells = range(MARGIN, MARGIN + CELLS)
    draw.point([(x, y) for x in cells for y in cells if chance.random() < 0.5], 0)
    near, far = cells[3], cells[-4]
    for x, y in (near, near), (far, near), (near, far):
        for reach, shade in (4, 255), (3, 0), (2, 255), (1, 0):
            draw.rectangle((x - reach, y - reach, x + reach, y + reach), shade)
    picture = io.BytesIO()
    code.resize((side * CELL_SIZE,) * 2, Image.NEAREST).convert("RGB").save(picture, "PNG", optimize=True)
    with open(f"{WEB}/pay_code.json", "w") as answer:
        json.dump({"Data": base64.b64encode(picture.getvalue()).decode()}, answer)
