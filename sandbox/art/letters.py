"""The game's own letters. Their font names a size 1.414 times that of the letters."""
import os

from PIL import Image, ImageDraw, ImageFont

from art.drawing import DATA, SANS


def files():
    size, line, base, gap = 24, 29, 23, 1
    face = ImageFont.truetype(SANS, size, index=2)
    sheet = Image.new("LA", (256, 256), (255, 0))
    x, y, chars = 0, 0, []
    for code in range(32, 127):
        left, top, right, bottom = face.getbbox(chr(code), anchor="ls")
        width, height = right - left, bottom - top
        if x + width + gap > sheet.width:
            x, y = 0, y + line + gap
        if width and height:
            mask = Image.new("L", (width, height))
            ImageDraw.Draw(mask).text((-left, -top), chr(code), 255, face, "ls")
            sheet.paste(Image.merge("LA", [Image.new("L", mask.size, 255), mask]), (x, y))
        chars.append(f"char id={code} x={x} y={y} width={width} height={height} xoffset={left} yoffset={base + top} "
                     f"xadvance={round(face.getlength(chr(code)))} page=0 chnl=15")
        x += width + gap
    sheet = sheet.crop((0, 0, sheet.width, y + line + gap))
    os.makedirs(f"{DATA}/fonts", exist_ok=True)
    sheet.save(f"{DATA}/fonts/itemFont.png", optimize=True)
    with open(f"{DATA}/fonts/itemFont.fnt", "w") as file:
        file.write(f'info face="itemFont" size={round(size * 1.414)}\ncommon lineHeight={line} base={base} '
                   f'scaleW={sheet.width} scaleH={sheet.height} pages=1\npage id=0 file="itemFont.png"\n'
                   f"chars count={len(chars)}\n" + "\n".join(chars) + "\n")
