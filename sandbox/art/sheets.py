"""Atlases of animations: trimmed frames, of which equal ones are kept once."""
import os

from PIL import Image

from art.atlas import pack, write_compressed
from art.drawing import DATA

COLORS = 48


def write_sheet(name, frames, size, compressed=False):
    """Writes rawImg/NAME from {frame's name: (picture, its upper left corner in the untrimmed size)}."""
    def content(picture):
        return picture.size, picture.tobytes()

    first = {}
    for frame, (picture, _) in frames.items():
        first.setdefault(content(picture), frame)
    sheet, corners = pack({frame: frames[frame][0] for frame in first.values()})
    texture = name + (".pvr.ccz" if compressed else ".png")
    os.makedirs(f"{DATA}/rawImg", exist_ok=True)
    if compressed:
        write_compressed(sheet, f"{DATA}/rawImg/{texture}")
    else:
        sheet.quantize(COLORS, method=Image.Quantize.FASTOCTREE).save(f"{DATA}/rawImg/{texture}", optimize=True)

    def entries(**values):
        return "".join(f"<key>{key}</key><string>{value}</string>" for key, value in values.items())

    with open(f"{DATA}/rawImg/{name}.plist", "w") as file:
        file.write('<?xml version="1.0" encoding="UTF-8"?>\n<plist version="1.0"><dict><key>frames</key><dict>\n')
        for frame, (picture, (left, top)) in sorted(frames.items()):
            offset = left + (picture.width - size[0]) / 2, (size[1] - picture.height) / 2 - top
            place = entries(frame="{{%d,%d},{%d,%d}}" % (*corners[first[content(picture)]], *picture.size),
                            offset="{%g,%g}" % offset, sourceSize="{%d,%d}" % size)
            file.write(f"<key>{frame}.png</key><dict>{place}</dict>\n")
        file.write("</dict><key>metadata</key><dict><key>format</key><integer>2</integer>"
                   f"{entries(textureFileName=texture)}</dict></dict></plist>\n")
