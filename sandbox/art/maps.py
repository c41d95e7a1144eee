"""The sandbox's region: a village, the wood east of it, and a cave in the wood's cliff.

MapBaseXML.xml says how large each map is; the wood and the cave stretch to any larger size. People stand where
CreatureInfo.xml has them. For the servers, each lair has a "Count" and each transfer the cell of its "Arrival".
"""
import xml.etree.ElementTree as xml

import numpy

from art import map_things as things
from art.drawing import DATA
from art.map_land import HIGH, STONE_STEPS, Land, blurred, ramp
from art.map_marks import FLAME, GLITTER, ZONE_BORDER

VILLAGE, WOOD, CAVE = "1001", "1002", "1003"
SAFE_AREA, ZONE_EFFECT, FREE_RUN = 2, 9, 18
MUSHROOM, MUSHROOM_KING, WOLF, SKELETON, SLIME, HERB = 3001, 3002, 3003, 3004, 3005, 4001
SQUARE, VILLAGE_EXIT = (20, 15), (37, 14)
WOOD_ENTRY, WOOD_CAVE, CAVE_EXIT = (2, 24), (49, 31), (8, 12)  # as if they had 60 x 40 cells


def rows_of(table):
    return [row.attrib for row in xml.parse(f"{DATA}/xml/{table}.xml").getroot()]


def size_of(key):
    row = next(row for row in rows_of("MapBaseXML") if row["mapid"] == key)
    return int(row["SceneWidth"]), int(row["SceneHeight"])


def stretched(key, x, y):
    columns, rows = size_of(key)
    return int(x * columns / 60), int(y * rows / 40)


def beside(cell, across, up):
    return cell[0] + across, cell[1] + up


def around(cell, across, up):
    return (*beside(cell, -across, -up), *beside(cell, across, up))


def new_land(key):
    land = Land(key, *size_of(key))
    for row in rows_of("CreatureInfo"):
        if row.get("map") == key and row.get("xpos"):  # the table counts rows from the top
            land.unit(row["AnimaterId"], (int(row["xpos"]), land.rows - 1 - int(row["ypos"])) * 2)
    return land


def edge_of(land, sides, bottom, top):
    cells = numpy.ones_like(land.walls)
    cells[sides:-sides, bottom:-top] = False
    return cells


def enliven_water(land, water, lilies):
    deep = ramp(blurred(water, 20), .85, 1)
    for x, y in land.spots(deep, lilies):
        land.lay(things.lily(land.random.random() < .45), x / 60, (land.height - y) / HIGH)
    for x, y in land.spots(deep, .16):
        land.animation(GLITTER, x / 60, (land.height - y) / HIGH)


def grow_reeds(land, rect):
    """Whoever wades through them is seen faintly."""
    for column in range(rect[0], rect[2] + 1):
        for row in range(rect[1], rect[3] + 1):
            if not land.walls[column, row] and land.random.random() < .85:
                land.stand(things.reeds(column * row), column + land.random.uniform(.3, .7), row + land.random.uniform(0, .5))
                land.veiled[column, row] = land.kept[column, row] = True


def light_fire(land, column, row):
    land.stand(things.brazier(), column + .5, row + .2)
    land.animation(FLAME, column + .5, row + 1.6)
    land.light(column + .5, row + .6, 200, (.95, .58, .12))


def village():
    land = new_land(VILLAGE)
    land.grass((78, 132, 70), (136, 176, 88), [(255, 250, 236), (252, 220, 96), (240, 160, 190)])
    land.dirt(land.shape([(2.6, [(24, 14.5), (33, 14.5), (42, 14.5)]), (2.2, [(16, 14), (11, 14), (7.5, 15.5), (7, 19)]),
                          (2, [(20, 11), (20.5, 7), (19, 3.6), (15.5, 3.4)]), (1.8, [(20.5, 7), (22, 8.5), (26, 8.5)])]))
    land.paving(land.shape([(3, [(20.5, 16), (20.5, 25)])], [(20.5, 14.8, 7.6, 5), (20.5, 17.5, 7.4, 2.2)], .08))
    stream = land.shape([(2.7, [(34, 32), (31, 24), (32.6, 18), (32.4, 11), (34.5, 6), (32, -2)])])
    pond = land.shape(ovals=[(7, 8, 3.6, 2.6), (9, 9.2, 2.2, 1.8)])
    land.water(numpy.maximum(stream, pond))
    enliven_water(land, pond, .9)
    land.lay(things.bridge(5, 3), 32.5, 14.6)
    land.walls[30:35, 13:16] = False
    land.lay(things.vegetables(6, 3), 26, 5.5)
    land.keep(23, 4, 28, 7)

    for thing, x, y in [
        (things.house(5, "杂货铺"), 15.5, 19), (things.house(5, "铁匠铺", (112, 92, 84)), 25.5, 19),
        (things.house(6, "悦来客栈", (150, 88, 62)), 7, 19), (things.house(4, depth=2), 15, 5),
        (things.gate("青石镇"), 20.5, 23), (things.well(), 24.5, 11.2), (things.barrels(), 12.4, 19), (things.barrels(), 10.6, 19.1),
        (things.anvil(), 27.5, 17.3), (things.barrels(), 17.6, 5.1),
        *[(things.lamp_post(), x, y) for x, y in ((13.5, 16.2), (29.5, 16.2), (29.5, 12.2), (18.5, 9.2))],
        *[(things.fence(), x + .5, 3.2) for x in range(23, 29)],
        *[(things.tree(things.BLOSSOM, x), x, y) for x, y in ((13.5, 10.3), (3.5, 12.3), (35.5, 18.3), (29.5, 8.3))],
    ]:
        land.stand(thing, x, y)
    land.walls[[18, 22], 23] = True  # the gate's posts
    light_fire(land, 28, 19)
    grow_reeds(land, (10, 5, 11, 7))

    land.transfer(*VILLAGE_EXIT, "落叶林", WOOD, beside(stretched(WOOD, *WOOD_ENTRY), 3, 0))
    land.add("area", (1, 1, 30, land.rows - 2), type=SAFE_AREA, name="青石镇")
    land.add("area", around(SQUARE, 6, 4), type=FREE_RUN, name="广场")
    trees = [things.tree(colors, seed) for seed, colors in enumerate([things.GREEN] * 3 + [things.LIME] * 2)] + [things.pine(1)]
    bushes = [things.bush(things.GREEN, 1), things.bush(things.LIME, 2), things.bush(things.BLOSSOM, 3)]
    land.kept |= land.cells(blurred(stream, 20) * 3)
    land.thicket(edge_of(land, 2, 0, 4), trees)
    land.thicket(edge_of(land, 1, 1, 1), bushes)
    land.scatter(bushes + [things.boulder(1), things.boulder(2)], .09)
    land.write(SQUARE)


def wood():
    land = new_land(WOOD)
    at = lambda x, y: stretched(WOOD, x, y)
    entry, cave = at(*WOOD_ENTRY), at(*WOOD_CAVE)
    land.grass((104, 122, 58), (172, 168, 82), [(255, 244, 214), (250, 206, 84)])
    glades = [(MUSHROOM, at(15, 28), 6), (MUSHROOM, at(14, 13), 6), (SLIME, at(43, 9), 5), (WOLF, at(35, 28), 4), (WOLF, at(52, 18), 3)]
    land.fill(blurred(land.shape(ovals=[(*cell, 5, 4) for _, cell, _ in glades]), 50) * .4, (196, 192, 104))
    land.dirt(land.shape([(2.6, [beside(entry, -4, .5), beside(entry, 5, .5), at(14, 21), at(24, 23), at(33, 20), at(44, 22),
                                 beside(cave, .5, -5), beside(cave, .5, 2)]),
                          (1.8, [at(16, 21), at(20, 17), at(17, 14)]), (1.8, [at(40, 21), at(42, 16), at(43, 12)])]))
    land.litter(ramp(land.noise(260), -.2, .7), [(226, 142, 50), (198, 84, 44), (240, 196, 84), (160, 100, 48)], 22, 4)
    lake = land.shape(ovals=[(*at(30, 11), 6, 3.8), (*at(34, 8), 4, 2.8), (*at(26, 9), 3, 2.2)])
    land.water(lake)
    enliven_water(land, lake, .25)
    grow_reeds(land, around(at(36, 13), 2, 1))
    grow_reeds(land, around(at(22, 8), 1, 1))

    cliff = land.shape(ovals=[(cave[0] + .5, cave[1] + 8, 11, 6.2), (cave[0] + 9, cave[1] + 5, 7, 6), (cave[0] - 11, cave[1] + 10, 9, 5.5),
                              (cave[0] + .5, land.rows, 9, land.rows - cave[1] - 4)])
    land.rock(cliff, land.mottled((92, 108, 56), (150, 150, 76), 150), (168, 152, 130), 140)
    land.stand(things.cave_mouth((8, 8, 14)), cave[0] + .5, cave[1] + 1.6)
    for side in -3, 3:
        light_fire(land, cave[0] + side, cave[1] + 1)

    land.transfer(*entry, "青石镇", VILLAGE, beside(VILLAGE_EXIT, -3, 0))
    land.transfer(*cave, "林下石窟", CAVE, beside(stretched(CAVE, *CAVE_EXIT), 0, -3))
    for monster, cell, count in glades:
        land.lair(monster, around(cell, 4, 3), count)
    for cell in at(9, 19), at(25, 17), at(26, 28):
        land.lair(HERB, cell * 2)
    trees = [things.tree(colors, seed) for seed, colors in enumerate([things.AMBER, things.MAPLE] * 3 + [things.LIME])] + [things.pine(2)]
    bushes = [things.bush(colors, 4) for colors in (things.AMBER, things.MAPLE, things.LIME)]
    land.kept |= land.cells(cliff) & ~edge_of(land, 1, 0, 3)
    land.thicket(edge_of(land, 2, 0, 4), trees)
    land.thicket(edge_of(land, 1, 1, 1), bushes)
    land.scatter(trees, .075, 2)
    land.scatter(bushes + [things.boulder(seed) for seed in range(3)], .03)
    land.scatter([things.toadstools((206, 64, 48), 1), things.toadstools((226, 168, 84), 2)], .04)
    land.write(entry)


def cave():
    land = new_land(CAVE)
    at = lambda x, y: stretched(CAVE, x, y)
    way_out, hall, pool, gallery, lair = at(*CAVE_EXIT), at(27, 11), at(46, 10), at(20, 27), at(45, 27)
    land.ground = land.mottled((104, 98, 100), (150, 138, 124), 180)
    land.shade(1 - ramp(abs(land.noise(150, octaves=3)), 0, .022), .22)
    land.litter(None, [(168, 160, 150), (96, 92, 96), (134, 126, 120)], 2.5, 5)
    land.paving(land.shape(ovals=[(lair[0] + .5, lair[1] + .5, 4.6, 3.8)]))
    land.steps[:] = STONE_STEPS
    water = land.shape(ovals=[(pool[0] + 2, pool[1] - 1, 3.4, 2.4)])
    land.water(water, (84, 190, 196), (26, 92, 150))
    enliven_water(land, water, 0)
    land.light(pool[0] + 2, pool[1] - 1, 300, (.15, .5, .7))
    tunnels = [(4.4, [beside(way_out, 0, -3), at(17, 7), hall, at(36, 13), pool]), (4.4, [hall, at(27, 19), gallery]),
               (4.2, [gallery, at(31, 30), lair]), (4, [pool, at(49, 18), lair])]
    rooms = [(way_out[0] + .5, way_out[1] - 2, 4.4, 4.2), (*hall, 6, 5.5), (*pool, 7.5, 5.5), (*gallery, 7.5, 5), (*lair, 7.5, 6.5)]
    land.rock(1 - land.shape(tunnels, rooms, .3), land.mottled((26, 26, 36), (52, 50, 62), 70), (150, 136, 128))
    land.kept |= land.cells(land.shape([(2.4, points) for _, points in tunnels]))

    land.ambient = (.36, .38, .52)
    land.stand(things.cave_mouth((255, 246, 206)), way_out[0] + .5, way_out[1] + 1.7)
    land.light(way_out[0] + .5, way_out[1] + 1, 300, (.85, .8, .55))
    land.transfer(*way_out, "落叶林", WOOD, beside(stretched(WOOD, *WOOD_CAVE), 0, -3))
    fires = [beside(hall, -3, 3), beside(hall, 4, -3), beside(gallery, -4, 2), beside(gallery, 3, 3), beside(pool, -4, -3)]
    for x, y in fires + [beside(lair, across, up) for across in (-4, 4) for up in (-3, 3)]:
        light_fire(land, x, y)
    land.lair(SKELETON, around(hall, 3, 2), 4)
    land.lair(SKELETON, around(gallery, 3, 2), 4)
    land.lair(SLIME, around(beside(pool, -3, 1), 1, 1), 3)
    land.lair(MUSHROOM_KING, lair * 2)
    land.add("area", around(lair, 3, 2), type=ZONE_EFFECT, TPname=ZONE_BORDER, name="蘑菇王的巢穴")

    first_glowing = len(land.things)
    land.scatter([things.spikes((110, 210, 240), 1, 76), things.spikes((180, 140, 244), 2, 66)], .06)
    land.scatter([things.toadstools((110, 230, 200), 3)], .06, 0)
    for y, x, thing in land.things[first_glowing:]:
        land.light(x, y + .5, 110 if thing.takes[0] else 60, (.35, .55, .65))
    land.scatter([things.spikes((140, 130, 126), 3), things.boulder(4, (132, 126, 128))], .09)
    land.write(way_out)


def files():
    village()
    wood()
    cave()
