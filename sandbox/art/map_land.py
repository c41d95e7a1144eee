"""A map in the making: its ground is painted, things are stood on it, and then all its files are written.

Places are given in cells, with fractions, from the lower left corner; (3.5, 2.5) is the middle of cell 3, 2.
"""
import os
import plistlib
import random
import shutil

import numpy
from PIL import Image, ImageDraw, ImageFilter

from art.drawing import DATA, mix

WIDE, HIGH = 60, 40  # a cell
PIECE = 1023
MINI_SCALE = 10
GRASS_STEPS, STONE_STEPS = 1, 2  # rows of WalkSound.xml


def blurred(field, radius):
    picture = Image.fromarray((numpy.clip(field, 0, 1) * 255).astype(numpy.uint8))
    return numpy.asarray(picture.filter(ImageFilter.GaussianBlur(radius)), numpy.float32) / 255


def ramp(field, low, high):
    part = numpy.clip((field - low) / (high - low), 0, 1)
    return part * part * (3 - 2 * part)


def blend(a, b, part):
    part = part[..., None]
    return numpy.asarray(a, numpy.float32) * (1 - part) + numpy.asarray(b, numpy.float32) * part


def curve(points):
    """The corners of a line, rounded off."""
    for _ in range(3):
        cut = [(a[0] + (b[0] - a[0]) * t, a[1] + (b[1] - a[1]) * t) for a, b in zip(points, points[1:]) for t in (.25, .75)]
        points = [points[0], *cut, points[-1]]
    return points


class Land:
    def __init__(self, key, columns, rows):
        self.key, self.columns, self.rows = key, columns, rows
        self.width, self.height = columns * WIDE, rows * HIGH
        self.random = random.Random(key)
        self.numbers = numpy.random.default_rng(int(key))
        self.ground = numpy.zeros((self.height, self.width, 3), numpy.float32)
        # By column and row. `kept` cells stay clear of whatever is scattered.
        self.walls, self.high_walls, self.veiled, self.kept = (numpy.zeros((columns, rows), bool) for _ in range(4))
        self.steps = numpy.full((columns, rows), GRASS_STEPS)
        self.things, self.lights, self.objects = [], [], {}
        self.ambient = None

    # Places and shapes. A shape is an array over the pixels, 1 inside and 0 outside.

    def pixel(self, x, y):
        return x * WIDE, self.height - y * HIGH

    def noise(self, wide, high=None, octaves=3):
        """Clouds about so many pixels across, mostly between -1 and 1."""
        total = 0
        for octave in range(octaves):
            size = [int(side * 2 ** octave / step) + 2 for side, step in ((self.height, high or wide * .7), (self.width, wide))]
            layer = Image.fromarray(self.numbers.normal(0, .5, size).astype(numpy.float32))
            total = total + numpy.asarray(layer.resize((self.width, self.height), Image.BICUBIC)) / 1.8 ** octave
        return total

    def shape(self, lines=(), ovals=(), rough=.16):
        """Lines are (width in rows, points), ovals (x, y, half the width, half the height)."""
        picture = Image.new("L", (self.width, self.height))
        pen = ImageDraw.Draw(picture)
        ovals = list(ovals)
        for width, points in lines:
            points = curve(points)
            for a, b in zip(points, points[1:]):
                count = int(4 * max(abs(b[0] - a[0]), abs(b[1] - a[1]))) + 1
                ovals += [(a[0] + (b[0] - a[0]) * i / count, a[1] + (b[1] - a[1]) * i / count, width * .45, width / 2)
                          for i in range(count + 1)]
        for x, y, across, up in ovals:
            pen.ellipse([self.pixel(x - across, y + up), self.pixel(x + across, y - up)], 255)
        soft = blurred(numpy.asarray(picture) / 255, 22)
        return ramp(soft + self.noise(70, octaves=4) * rough * ramp(soft, 0, .2), .46, .54)

    def cells(self, shape):
        return shape[HIGH // 2::HIGH, WIDE // 2::WIDE][::-1].T > .5

    def spots(self, shape, per_cell):
        """Pixels scattered over a shape."""
        for _ in range(int(self.columns * self.rows * per_cell)):
            x, y = self.random.randrange(self.width), self.random.randrange(self.height)
            if shape is None or shape[y, x] > self.random.uniform(.2, .9):
                yield x, y

    # Painting.

    def fill(self, shape, colors):
        self.ground = blend(self.ground, colors, shape)

    def shade(self, shape, strength):
        self.ground *= 1 - shape[..., None] * numpy.array([strength, strength * .92, strength * .75], numpy.float32)

    def sketch(self, draw):
        """Lets a function draw on the ground with a pen whose colours may be translucent."""
        picture = Image.fromarray(numpy.clip(self.ground, 0, 255).astype(numpy.uint8))
        draw(ImageDraw.Draw(picture, "RGBA"))
        self.ground = numpy.asarray(picture, numpy.float32)

    def mottled(self, dark, light, size):
        return blend(dark, light, ramp(self.noise(size, octaves=5), -.9, .9)) + self.noise(5, octaves=1)[..., None] * 4

    def grass(self, dark, light, flowers):
        self.ground = self.mottled(dark, light, 340)
        vary = self.random.uniform

        def draw(pen):
            for x, y in self.spots(None, 7):
                color = (*mix(dark, (10, 40, 30), .35), 90) if vary(0, 1) < .55 else (*mix(light, (255, 255, 190), .3), 110)
                for lean in (-3, 0, 3):
                    pen.line([x + lean / 2, y, x + lean * 1.4 + vary(-1, 1), y - vary(4, 9)], color)
            for x, y in self.spots(ramp(self.noise(160), .5, .8), 7):
                pen.ellipse([x - 2, y, x + 3, y + 3], (20, 50, 30, 70))
                pen.ellipse([x - 2, y - 2, x + 2, y + 1], self.random.choice(flowers))
        self.sketch(draw)

    def litter(self, shape, colors, per_cell, size=3):
        """Pebbles or fallen leaves."""
        def draw(pen):
            for x, y in self.spots(shape, per_cell):
                r = self.random.uniform(size / 2, size)
                pen.ellipse([x - r, y - r / 2 + 1, x + r + 1, y + r / 2 + 2], (30, 24, 16, 60))
                pen.ellipse([x - r, y - r / 2, x + r, y + r / 2], self.random.choice(colors))
        self.sketch(draw)

    def dirt(self, shape):
        self.fill(blurred(shape, 16) * .55, (158, 150, 88))
        self.fill(blurred(shape, 2), self.mottled((164, 132, 90), (200, 172, 124), 120))
        self.shade(shape * (1 - blurred(shape, 7)), .35)
        self.litter(shape, [(214, 196, 160), (150, 128, 98), (176, 168, 150)], 5)
        self.kept |= self.cells(blurred(shape, 25) * 3)

    def paving(self, shape):
        self.fill(blurred(shape, 8), (112, 118, 100))
        vary = self.random.uniform

        def draw(pen):
            for y in range(0, self.height - 26, 26):
                x = vary(0, 40)
                while x < self.width - 70:
                    wide = vary(36, 66)
                    if shape[y + 13, int(x + wide / 2)] > .5:
                        tone = mix(mix((136, 150, 154), (178, 186, 180), vary(0, 1)), (186, 172, 146), vary(0, .3))
                        pen.rounded_rectangle([x, y + 2, x + wide - 2, y + 26], 5, mix(tone, (40, 50, 56), .5))
                        pen.rounded_rectangle([x, y, x + wide - 3, y + 22], 5, mix(tone, (255, 255, 245), .22))
                        pen.rounded_rectangle([x + 1, y + 2, x + wide - 3, y + 23], 5, tone)
                    x += wide
        self.sketch(draw)
        self.fill(shape * ramp(self.noise(90, octaves=5), .35, 1.1) * .5, (98, 130, 84))
        self.ground += (shape * self.noise(9, octaves=2) * 5)[..., None]
        self.steps[self.cells(shape)] = STONE_STEPS
        self.kept |= self.cells(blurred(shape, 25) * 3)

    def water(self, shape, shallow=(104, 178, 170), deep=(38, 104, 140)):
        bank = ramp(blurred(shape, 11) + self.noise(20) * .04, .1, .2)
        self.fill(bank, self.mottled((128, 112, 80), (176, 158, 116), 40))
        self.litter(bank * (1 - shape), [(170, 170, 160), (130, 134, 130), (200, 194, 176)], 26, 6)
        self.fill(shape, blend(shallow, deep, ramp(blurred(shape, 34) + self.noise(90) * .06, .45, 1)))
        self.shade(shape * (1 - blurred(numpy.roll(shape, 12, 0), 4)), .45)
        self.fill(shape * (1 - ramp(blurred(shape, 3), .6, .95)) * .5, (226, 244, 236))
        self.fill(shape * ramp(self.noise(46, 6, 2), .62, .95) * .3, (226, 248, 250))
        self.walls |= self.cells(blurred(shape, 14) * 1.7)

    def rock(self, shape, top, face, height=95):
        """Rock that rises from the ground, and shows its face to the south."""
        above_foot = numpy.zeros_like(shape)
        above_foot[-1] = (shape[-1] > .5) * 9999
        for y in range(self.height - 2, -1, -1):
            above_foot[y] = (above_foot[y + 1] + 1) * (shape[y] > .5)
        part = above_foot / (height + self.noise(60, 400, 2) * 18)
        self.shade(blurred(numpy.roll(shape, 16, 0), 18), .6)
        cracks = self.noise(26, 90, 3)
        light = .5 + .5 * numpy.clip(part, 0, 1) + numpy.round(cracks * 3) * .075 + self.noise(90, 9, 2) * .06
        light -= .3 * (1 - ramp(abs(cracks), 0, .07))
        is_top = ramp(part, .97, 1.03)
        self.fill(shape, blend(light[..., None] * numpy.array(face, numpy.float32), top, is_top))
        self.fill(is_top * shape * (1 - ramp(blurred(is_top * shape, 6), .55, .95)) * .6, mix(face, (255, 255, 240), .12))
        self.walls |= self.cells(blurred(shape, 12) * 1.6)
        self.high_walls |= self.cells(shape)

    # Things. Each stands with its foot on a place, and takes so many cells from there on, sideways and upwards.

    def stand(self, thing, x, y):
        self.things.append((y, x, thing))
        across, up = thing.takes
        if across:
            taken = numpy.s_[max(0, int(x - across / 2 + .5)):max(0, int(x + across / 2 + .5)), max(0, int(y)):max(0, int(y) + up)]
            self.walls[taken] = True
            self.high_walls[taken] |= thing.hides

    def lay(self, picture, x, y):
        """Something flat, by its middle."""
        left, top = self.pixel(x, y)
        sheet = Image.fromarray(numpy.clip(self.ground, 0, 255).astype(numpy.uint8))
        sheet.paste(picture, (int(left - picture.width / 2), int(top - picture.height / 2)), picture)
        self.ground = numpy.asarray(sheet, numpy.float32)

    def is_clear(self, column, row, room):
        around = numpy.s_[max(0, column - room):column + room + 1, max(0, row - room):row + room + 1]
        return not self.walls[around].any() and not self.kept[column, row]

    def scatter(self, things, per_cell, room=1):
        for _ in range(int(self.columns * self.rows * per_cell)):
            column, row = self.random.randrange(self.columns), self.random.randrange(self.rows)
            if self.is_clear(column, row, room):
                self.stand(self.random.choice(things), column + self.random.uniform(.35, .65), row + .3)

    def thicket(self, cells, things):
        """Closes these cells with a dense wood."""
        cells = cells & ~self.kept
        self.shade(blurred(numpy.kron(cells.T[::-1], numpy.ones((HIGH, WIDE))), 30), .45)
        for column, row in zip(*numpy.nonzero(cells)):
            if (column + row // 2) % 2 == 0 and row % 2 == 0:
                self.things.append((row + self.random.uniform(0, .9), column + self.random.uniform(0, 1), self.random.choice(things)))
        self.walls |= cells
        self.high_walls |= cells

    def light(self, x, y, radius, color):
        self.lights.append((*self.pixel(x, y), radius, color))

    # The objects of the map's file. Rectangles are whole cells, both corners included.

    def add(self, kind, rect, custom=None, **fields):
        entry = {"rect": "{%d,%d,%d,%d}" % tuple(rect), **{key: str(value) for key, value in fields.items()}}
        for number, (name, value) in enumerate((custom or {}).items()):
            entry.update({f"Custom-{number}": {"name": name, "value": str(value)}, "CustomSize": str(number + 1)})
        self.objects.setdefault("sme_tag_" + kind, []).append(entry)

    def keep(self, x1, y1, x2, y2):
        self.kept[max(0, x1):x2 + 1, max(0, y1):y2 + 1] = True

    def unit(self, creature, rect):
        """Where somebody stands. The client lists every unit among the map's people."""
        self.add("unit", rect, name=creature)
        self.keep(*rect)

    def lair(self, creature, rect, count=1):
        """Where so many monsters live or herbs grow: a waypoint, which only the servers read."""
        self.add("waypoing", rect, {"Count": count}, name=creature)
        self.keep(*rect)

    def transfer(self, column, row, label, target, arrival):
        """Three by three cells around one. The client counts a trigger without its lowest row and last column."""
        self.add("trigger", (column - 1, row - 2, column + 2, row + 1),
                 {"MapName": target, "Arrival": "{%d,%d}" % arrival}, TPname=label)
        self.keep(column - 4, row - 5, column + 4, row + 1)  # no crown of a tree hides it

    def animation(self, picture, x, y):
        self.add("underenv", (int(x), int(y)) * 2, TPname=picture, offsetx=round(x % 1 * WIDE), offsety=round(y % 1 * HIGH))

    # Files.

    def wall_in(self, start):
        """Makes a wall of every cell that can't be walked to."""
        self.walls[[0, -1], :] = self.walls[:, [0, -1]] = True
        reached, next_cells = numpy.zeros_like(self.walls), [start]
        while next_cells:
            x, y = next_cells.pop()
            if not self.walls[x, y] and not reached[x, y]:
                reached[x, y] = True
                next_cells += [(x + 1, y), (x - 1, y), (x, y + 1), (x, y - 1)]
        self.walls = ~reached
        for entry in (entry for kind in ("unit", "waypoing", "trigger") for entry in self.objects.get("sme_tag_" + kind, [])):
            x1, y1, x2, y2 = map(int, entry["rect"][1:-1].split(","))
            assert reached[(x1 + x2) // 2, (y1 + y2 + 1) // 2], f"No way on map {self.key} leads to {entry}"

    def compose(self):
        """The finished picture, and the upper left corner of each thing in it."""
        shadows = Image.new("L", (self.width, self.height))
        for y, x, thing in self.things:
            (left, top), (across, up) = self.pixel(x, y), thing.shadow
            ImageDraw.Draw(shadows).rounded_rectangle([left - across * .8, top - up * 1.5, left + across * 1.25, top + min(up, 14)], 40, 255)
        self.shade(blurred(numpy.asarray(shadows) / 255, 7), .38)
        picture, placed = Image.fromarray(numpy.clip(self.ground, 0, 255).astype(numpy.uint8)), []
        for y, x, thing in sorted(self.things, key=lambda entry: -entry[0]):
            left, top = self.pixel(x, y)
            corner = int(left - thing.picture.width / 2), int(top - thing.picture.height + 6)
            picture.paste(thing.picture, corner, thing.picture)
            placed.append((corner, thing))
        if self.ambient:
            y, x = numpy.ogrid[:self.height, :self.width]
            light = numpy.full_like(self.ground, self.ambient)
            for left, top, radius, color in self.lights:
                glow = numpy.exp(-((x - left) ** 2 + ((y - top) * 1.35) ** 2) / radius ** 2).astype(numpy.float32)
                light += glow[..., None] * numpy.array(color, numpy.float32)
            picture = Image.fromarray(numpy.clip(numpy.asarray(picture) * light, 0, 255).astype(numpy.uint8))
        return picture, placed

    def write_masks(self, folder, picture, placed):
        """Of the things that somebody can stand behind. Their colours are those of the finished picture.
        They are translucent, as the client lets too little of him through."""
        free = numpy.kron(~self.walls.T[::-1], numpy.ones((HIGH, WIDE), bool))
        rects = {}
        for (left, top), thing in placed:
            box = max(left, 0), max(top, 0), min(left + thing.picture.width, self.width), min(top + thing.picture.height, self.height)
            if not thing.hides or box[2] <= box[0] or box[3] <= box[1]:
                continue
            outline = thing.picture.getchannel("A").crop((box[0] - left, box[1] - top, box[2] - left, box[3] - top))
            if (free[box[1]:box[3], box[0]:box[2]] & (numpy.asarray(outline) > 128))[:-HIGH].sum() < 900:
                continue
            mask = Image.new("RGBA", outline.size)
            mask.paste(picture.crop(box), (0, 0), outline.point(lambda alpha: 255 * (alpha > 128)))
            mask.putalpha(mask.getchannel("A").point(lambda alpha: alpha * 2 // 3))
            corner = box[0], self.height - box[3]
            mask.quantize(128, method=Image.Quantize.FASTOCTREE).save("%s/data/%d_%d.png" % (folder, *corner), optimize=True)
            rects[corner] = "{%d,%d,%d,%d}" % (*corner, *mask.size)
        return "|".join(rects.values())

    def write(self, start):
        self.wall_in(start)
        folder = f"{DATA}/map/{self.key}"
        shutil.rmtree(folder, ignore_errors=True)
        os.makedirs(folder + "/data")
        picture, placed = self.compose()
        for left in range(0, self.width, PIECE):
            for bottom in range(0, self.height, PIECE):
                box = left, max(0, self.height - bottom - PIECE), min(left + PIECE, self.width), self.height - bottom
                picture.crop(box).save(f"{folder}/{left // PIECE}_{bottom // PIECE}.jpg", quality=80, optimize=True)
        for name, scale in ("mini", MINI_SCALE), ("minix2", MINI_SCALE // 2):
            picture.resize((self.width // scale, self.height // scale), Image.LANCZOS).save(f"{folder}/{name}.jpg", quality=80)

        content = {"MapTitleSize": "{%d,%d}" % (WIDE, HIGH), "MapSize": "{%d,%d}" % (self.columns, self.rows),
                   "MapMakeVersion": "1.0.0", "HideMonster": "0", "sme_Mask": {"date": self.write_masks(folder, picture, placed)}}
        for key, cells in ("sme_Block", self.walls), ("sme_Alpha", self.veiled), ("sme_Flying", self.high_walls):
            content[key] = {"date": "|".join("{%d,%d}" % cell for cell in zip(*numpy.nonzero(cells)))}
        for key, entries in self.objects.items():
            content[key] = {"datesize": str(len(entries)), "frames": {f"frame-{n}": entry for n, entry in enumerate(entries)}}
        with open(f"{folder}/{self.key}.map", "wb") as file:
            plistlib.dump(content, file)
        with open(f"{folder}/{self.key}.md", "w") as file:
            file.write(f"{self.key}|{self.columns}|{self.rows}|{WIDE}|{HIGH}|0|" + ",".join(map(str, self.steps.T.flat)))
