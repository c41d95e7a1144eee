"""The looks of the game's creatures: a sheet for each look and action, in eight directions, and their faces.

The parts of a player are drawn apart, each without what the others hide of it, so that the order mount, body,
weapon, hair is right for every frame.
"""
import functools
import multiprocessing
from collections import namedtuple

from PIL import Image, ImageDraw

from art import beasts, people
from art.clay import SIDE, render
from art.drawing import GOLD, JADE, SCALE, box, canvas
from art.people import Skeleton
from art.sheets import write_sheet

# `draw` turns a moment of an action into the arguments of `render`. A look that isn't split has one sheet.
Look = namedtuple("Look", "actions draw split", defaults=(True,))


def only(actions, *numbers):
    return {number: actions[number] for number in numbers}


def horse_under(pose):
    return beasts.horse(beasts.Moment()) if pose.rise >= people.SADDLE - 2 else []


def person(shapes, actions=people.ACTIONS):
    def draw(pose):
        horse = horse_under(pose)
        return dict(shapes=shapes(Skeleton(pose)), hidden_by=horse, shadow=None if horse else (17, 17))
    return Look(actions, draw)


def worn(shapes, actions=people.ACTIONS):
    def draw(pose):
        bones = Skeleton(pose)
        cover = people.plain(bones, False)
        return dict(shapes=shapes(bones), hidden_by=cover + horse_under(pose))
    return Look(actions, draw)


def beast(shapes, shadow, actions=beasts.MONSTER_ACTIONS):
    return Look(actions, lambda moment: dict(shapes=shapes(moment), shadow=shadow))


STAND_IN = only(people.ACTIONS, 0, 1, 2, 4, 6, 7)
STANDING = only(people.ACTIONS, 0)
LOOKS = {
    **{str(first + 10 * number): person(functools.partial(outfit, woman=woman))
       for first, woman in ((20402, False), (20702, True))
       for number, outfit in enumerate((people.plain, people.armour, people.mage, people.taoist))},
    "30501": worn(people.sword),
    "30201": worn(people.staff),
    "30301": worn(functools.partial(people.sword, blade=(206, 122, 96), guard=people.GOLD)),
    "50101": worn(functools.partial(people.hair, woman=False)),
    "50201": worn(functools.partial(people.hair, woman=True)),
    "40101": beast(beasts.horse, (19, 38), beasts.HORSE_ACTIONS),
    "12001": person(people.grocer, STANDING),
    "12002": person(people.smith, STANDING),
    "12003": person(people.elder, STANDING),
    "12004": person(people.keeper, STANDING),
    "12101": Look(only(beasts.MONSTER_ACTIONS, 0), lambda moment: dict(shapes=beasts.herb(moment), shadow=(14, 14), feet=0), False),
    "13003": beast(beasts.mushroom, (20, 20)),
    "13004": beast(beasts.wolf, (15, 28)),
    "13005": person(people.skeleton_monster, {**only(people.ACTIONS, 0, 1, 4, 6), 2: people.ACTIONS[2][:6], 3: people.FLINCH}),
    "13006": beast(beasts.slime, (24, 24)),
    "14001": beast(beasts.fox, (10, 17), only(beasts.MONSTER_ACTIONS, 0, 1, 2)),
    # Those of preloadlist.xml.
    "20001": person(people.stranger, STAND_IN),
    "30901": worn(people.stick, STAND_IN),
    "13001": beast(beasts.shade, (24, 24), only(beasts.MONSTER_ACTIONS, 0, 1, 4, 6)),
}


def write_look(name):
    look = LOOKS[name]
    posed = functools.cache(look.draw)
    drawn = functools.cache(lambda moment, direction: render(direction=direction, **posed(moment)))
    sheets = {}
    for action, moments in look.actions.items():
        frames = sheets.setdefault(f"{name}{action:02}" if look.split else name, {})
        for direction in range(8):
            for number, moment in enumerate(moments):
                frames[f"{name}{action:02}{direction}{number:02}"] = drawn(moment, direction)
    for sheet, frames in sheets.items():
        write_sheet(sheet, frames, (SIDE, SIDE))


def files():
    with multiprocessing.Pool() as workers:
        workers.map(write_look, LOOKS, 1)


def portrait(name, side=64):
    """The top of a figure in a round frame."""
    look = LOOKS[name]
    figure, _ = render(direction=3, **look.draw(next(iter(look.actions.values()))[0]))
    grow = min(1.25, (side - 6) / figure.width) * SCALE
    figure = figure.resize((round(figure.width * grow), round(figure.height * grow)), Image.LANCZOS)
    image, mask = canvas(side, side, JADE + (255,)), Image.new("L", (side * SCALE, side * SCALE))
    image.paste(figure, ((image.width - figure.width) // 2, max((image.height - figure.height) // 2, 4 * SCALE)), figure)
    ImageDraw.Draw(mask).ellipse((0, 0, mask.width - 1, mask.height - 1), 255)
    image.putalpha(mask)
    box(image, (0, 0, side - .5, side - .5), side / 2, None, GOLD, 2)
    return image


def pictures():
    faces = ["12001", "12002", "13003", "13003", "40101", "12003", "12004", "13004", "13005", "13006", "14001"]
    return {str(6000300001 + number): portrait(name) for number, name in enumerate(faces)}
