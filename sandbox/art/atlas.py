"""Many pictures on one sheet, with a property list that says where each one lies."""
import os
import plistlib
import struct
import zlib

import numpy
from PIL import Image

from art.drawing import SCALE

MARGIN = 1  # around each picture: its own edge once more, so that it can be stretched without a seam


def write_compressed(image, path):
    """As the game's servers have them: compressed, with the nearest of 16 steps of each colour."""
    pixels = numpy.array(image.convert("RGBA"), dtype=float)
    pixels[..., :3] *= pixels[..., 3:] / 255
    r, g, b, a = [numpy.rint(pixels[..., channel] / 17).astype(numpy.uint32) for channel in range(4)]
    data = struct.pack("<4sIQIIIIIIIII", b"PVR\3", 2, 0x0404040461626772, 0, 0, image.height, image.width, 1, 1, 1, 1, 0)
    data += (r << 12 | g << 8 | b << 4 | a).astype("<u2").tobytes()
    with open(path, "wb") as file:
        file.write(struct.pack(">4sHHII", b"CCZ!", 0, 2, 0, len(data)) + zlib.compress(data, 9))


def pack(pictures):
    """The sheet and {name: upper left corner}: in rows, the highest pictures first."""
    area = sum(picture.width * picture.height for picture in pictures.values())
    width = max([512, int(area ** .5)] + [picture.width + 2 * MARGIN for picture in pictures.values()])
    corners, x, y, bottom, right = {}, 0, 0, 0, 0
    for name in sorted(pictures, key=lambda name: (-pictures[name].height, name)):
        wide, high = [side + 2 * MARGIN for side in pictures[name].size]
        if x + wide > width:
            x, y = 0, bottom
        corners[name] = (x + MARGIN, y + MARGIN)
        x, bottom, right = x + wide, max(bottom, y + high), max(right, x + wide)
    sheet = Image.new("RGBA", (right, bottom))
    for name, (x, y) in corners.items():
        padded = numpy.pad(numpy.array(pictures[name].convert("RGBA")), [(MARGIN,) * 2] * 2 + [(0, 0)], "edge")
        sheet.paste(Image.fromarray(padded), (x - MARGIN, y - MARGIN))
    return sheet, corners


def write_atlas(path, pictures, compressed=True):
    """Writes path + ".plist" and ".pvr.ccz" or ".png" from {frame's name without ".png": finished picture}."""
    sheet, corners = pack(pictures)
    texture = path + (".pvr.ccz" if compressed else ".png")
    os.makedirs(os.path.dirname(path), exist_ok=True)
    if compressed:
        write_compressed(sheet, texture)
    else:
        sheet.save(texture, optimize=True)
    frames = {}
    for name, (x, y) in corners.items():
        size = "{%d,%d}" % pictures[name].size
        frames[name + ".png"] = {"frame": "{{%d,%d},%s}" % (x, y, size), "offset": "{0,0}", "rotated": False,
                                 "sourceColorRect": "{{0,0},%s}" % size, "sourceSize": size}
    with open(path + ".plist", "wb") as file:
        plistlib.dump({"frames": frames, "metadata": {"format": 2, "size": "{%d,%d}" % sheet.size,
                                                      "textureFileName": os.path.basename(texture)}}, file)


def write_sizes(path, canvases):
    """The list from which the client knows the sizes before it has the pictures."""
    with open(path, "w") as file:
        for key, image in sorted(canvases.items()):
            file.write(f"{key}.png,{image.width // SCALE},{image.height // SCALE}\n")
