"""Figures of balls and limbs, posed in space and seen from the game's camera, with flat shades and an outline.

Lengths are pixels. A figure stands on the origin and looks along y, with x to its right and z up.
"""
import math
from collections import namedtuple

import numpy
from PIL import Image

FINE = 2  # samples for each pixel, in both directions
SIDE = 200  # of a frame; the game puts its middle 20 pixels above the feet
LIGHT = numpy.array([-.4, .48, .78])
OUTLINE = numpy.array([44, 30, 44])

# How figures are seen: the side of the frame, the degrees from above, the step in depth that gets a line, and the
# light below which there is shade.
Lens = namedtuple("Lens", "side pitch step shade", defaults=(SIDE, 33, 7, .38))
Limb = namedtuple("Limb", "start end start_radius end_radius color")
Ball = namedtuple("Ball", "matrix color cuts")  # the unit ball through a matrix, less what lies beyond its cuts


class Joint:
    """A place and a bearing, from which the next ones are measured."""

    def __init__(self, matrix=None):
        self.matrix = numpy.identity(4) if matrix is None else matrix

    def at(self, x=0, y=0, z=0):
        step = numpy.identity(4)
        step[:3, 3] = x, y, z
        return Joint(self.matrix @ step)

    def turn(self, x=0, y=0, z=0):
        """By degrees. About x, what hangs down swings forward."""
        matrix = self.matrix
        for degrees, (a, b) in ((z, (0, 1)), (y, (2, 0)), (x, (1, 2))):
            step, angle = numpy.identity(4), math.radians(degrees)
            step[a, a] = step[b, b] = math.cos(angle)
            step[b, a], step[a, b] = math.sin(angle), -math.sin(angle)
            matrix = matrix @ step
        return Joint(matrix)

    def scale(self, x, y=None, z=None):
        return Joint(self.matrix @ numpy.diag([x, y or x, z or x, 1]))

    def ball(self, color, x, y=None, z=None, cuts=()):
        """A cut (x, y, z, most) keeps the points of the unit ball whose product with (x, y, z) is at most `most`."""
        return Ball(self.scale(x, y, z).matrix, color, cuts)

    def limb(self, to, color, radius, end_radius=None):
        size = numpy.linalg.norm(self.matrix[:3, 0])
        return Limb(self.matrix[:, 3], to.matrix[:, 3], radius * size, (end_radius or radius) * size, color)


def camera(direction, feet, lens):
    """From the figure to samples: right, up, and towards the viewer."""
    sin, cos = math.sin(math.radians(lens.pitch)), math.cos(math.radians(lens.pitch))
    view = numpy.array([[1, 0, 0, lens.side / 2], [0, sin, cos, lens.side / 2 - feet], [0, -cos, sin, 0], [0, 0, 0, 1 / FINE]])
    return FINE * view @ Joint().turn(z=-45 * direction).matrix


def window(low, high, side):
    left, bottom = [min(max(int(value) - 1, 0), side - 1) for value in low]
    right, top = [min(max(int(value) + 2, 1), side) for value in high]
    return (slice(bottom, top), slice(left, right)), numpy.arange(left, right)[None] + .5, numpy.arange(bottom, top)[:, None] + .5


def trace_limb(limb, view, side):
    start, end = (view @ limb.start)[:3], (view @ limb.end)[:3]
    reach = max(limb.start_radius, limb.end_radius) * FINE
    area, x, y = window(numpy.minimum(start, end)[:2] - reach, numpy.maximum(start, end)[:2] + reach, side)
    way = end - start
    part = numpy.clip(((x - start[0]) * way[0] + (y - start[1]) * way[1]) / (way[0] ** 2 + way[1] ** 2 + 1e-3), 0, 1)
    radius = (limb.start_radius + (limb.end_radius - limb.start_radius) * part) * FINE
    nx, ny = (x - start[0] - way[0] * part) / radius, (y - start[1] - way[1] * part) / radius
    rest = 1 - nx * nx - ny * ny
    nz = numpy.sqrt(numpy.maximum(rest, 0))
    return area, rest > 0, start[2] + way[2] * part + nz * radius, nx * LIGHT[0] + ny * LIGHT[1] + nz * LIGHT[2]


def trace_ball(ball, view, side):
    matrix = view @ ball.matrix
    middle, back = matrix[:3, 3], numpy.linalg.inv(matrix[:3, :3])
    reach = numpy.linalg.norm(matrix[:2, :3], axis=1)
    area, x, y = window(middle[:2] - reach, middle[:2] + reach, side)
    origin = (x - middle[0])[..., None] * back[:, 0] + (y - middle[1])[..., None] * back[:, 1]
    ray = back[:, 2]
    half, square = origin @ ray, ray @ ray
    rest = half * half - square * ((origin * origin).sum(-1) - 1)
    root = numpy.sqrt(numpy.maximum(rest, 0))

    def surface(sign):
        depth = (sign * root - half) / square
        point = origin + depth[..., None] * ray
        hit = rest > 0
        for cut in ball.cuts:
            hit = hit & (point @ cut[:3] <= cut[3])
        return hit, depth + middle[2], point

    hit, depth, point = surface(1)
    normal = point @ back
    light = normal @ LIGHT / (numpy.linalg.norm(normal, axis=-1) + 1e-9)
    if ball.cuts:  # through a cut the inside shows, in shadow
        inside, inner_depth, _ = surface(-1)
        depth, light, hit = numpy.where(hit, depth, inner_depth), numpy.where(hit, light, -1), hit | inside
    return area, hit, depth, light


def render(shapes, direction, hidden_by=(), shadow=None, feet=20, lens=Lens()):
    """A frame: (picture, its upper left corner in the untrimmed frame). `hidden_by` covers without showing;
    `shadow` is the half width and half length of a shadow on the ground."""
    view, side = camera(direction, feet, lens), lens.side * FINE
    depths = numpy.full((side, side), -1e3, numpy.float32)
    colors = numpy.zeros((side, side, 4), numpy.uint8)
    if shadow:
        area, hit, _, _ = trace_ball(Joint().ball(None, shadow[0], shadow[1], .1), view, side)
        colors[area][hit] = 20, 20, 30, 70
    for index, shape in enumerate([*hidden_by, *shapes]):
        area, hit, depth, light = (trace_limb if isinstance(shape, Limb) else trace_ball)(shape, view, side)
        hit = hit & (depth > depths[area])
        depths[area][hit] = depth[hit]
        if index >= len(hidden_by):
            color = numpy.array(shape.color, float)
            shades = [[*color * (.7, .68, .8), 255], [*color, 255], [*color + (255 - color) * .25, 255]]
            colors[area][hit] = numpy.array(shades, numpy.uint8)[numpy.digitize(light[hit], (lens.shade, .94))]
    return finish(colors, depths, lens)


def finish(colors, depths, lens):
    rows, columns = [numpy.flatnonzero(colors[..., 3].any(axis)) for axis in (1, 0)]
    if not len(rows):
        return Image.new("RGBA", (1, 1)), (lens.side // 2, lens.side // 2)
    bottom, left = [max(found[0] // FINE - 1, 0) for found in (rows, columns)]
    top, right = [min(found[-1] // FINE + 2, lens.side) for found in (rows, columns)]
    area = slice(bottom * FINE, top * FINE), slice(left * FINE, right * FINE)
    colors, depths = colors[area], depths[area]
    solid = numpy.where(colors[..., 3] == 255, depths, -1e3)
    nearest = numpy.max([numpy.roll(solid, step, (0, 1)) for step in ((0, 2), (0, -2), (2, 0), (-2, 0), (1, 1), (-1, 1), (1, -1), (-1, -1))], 0)
    colors[nearest > depths + lens.step * FINE] = *OUTLINE, 255
    return Image.fromarray(colors[::-1]).convert("RGBa").reduce(FINE).convert("RGBA"), (left, lens.side - top)
