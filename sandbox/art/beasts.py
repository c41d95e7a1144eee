"""The horse, the monsters, the pet and the herb. Each is drawn from what it does at one moment."""
import math
from collections import namedtuple

from art.clay import Joint
from art.people import BLUSH, DARK, GOLD, RED, WHITE, hold

# `step` runs from 0 to 1 through a stride of the `pace`; `lunge` is 1 at the height of a bite, `down` when dead.
Moment = namedtuple("Moment", "breath step pace lunge down hurt", defaults=(0, 0, 0, 0, 0, False))
STILL = [Moment(), Moment(breath=1)]
HURT = Moment(lunge=-.5, hurt=True)


def strides(count, pace):
    return [Moment(step=step / count, pace=pace) for step in range(count)]


# As ModelAction lists them.
MONSTER_ACTIONS = {
    0: hold(STILL, 2, 2),
    1: strides(6, 1),
    2: strides(6, 1.5),
    3: [HURT, HURT._replace(lunge=-.2)],
    4: [Moment(down=down, hurt=True) for down in (.1, .4, .8, 1)],
    6: [Moment(lunge=lunge) for lunge in (-.2, -.5, .5, 1, .5, 0)],
}
HORSE_ACTIONS = {
    20: hold(STILL, 3, 3),
    21: strides(8, .8),
    22: strides(8, 1.7),
    23: [Moment(hurt=True)] * 3,
    24: [Moment(breath=4, hurt=True)] * 6,
    25: hold(STILL, 3, 3),
    26: hold(STILL, 3, 3),
}


def eyes(head, moment, radius, apart, size, color=DARK):
    shapes = []
    for side in (1, -1):
        eye = head.turn(z=side * apart).at(y=radius)
        if moment.hurt:
            shapes.append(eye.ball(DARK, size * 1.3, 1.4, .9))
        else:
            shapes += [eye.ball(color, size, 1.5, size * 1.4), eye.at(-size * .3, 1, size * .5).ball(WHITE, size * .42)]
    return shapes


def four_legs(back, moment, color, foot, half_length, half_width, length, radius):
    shapes = []
    for side, end, phase in ((1, 1, 0), (-1, 1, .5), (1, -1, .6), (-1, -1, .1)):
        angle = (moment.step + phase) * 2 * math.pi
        top = back.at(side * half_width, end * half_length).turn(x=math.sin(angle) * 24 * moment.pace + end * moment.lunge * 30)
        knee = top.at(z=-length / 2).turn(x=-max(math.cos(angle), 0) * 35 * moment.pace)
        ankle = knee.at(z=-length / 2)
        shapes += [top.limb(knee, color, radius * 1.4, radius), knee.limb(ankle, color, radius), ankle.at(y=1).ball(foot, radius * 1.25, radius * 1.45, radius)]
    return shapes


def horse(moment):
    coat, mane = (176, 88, 52), (64, 42, 42)
    back = Joint().at(z=40 + abs(math.sin(moment.step * 2 * math.pi)) * moment.pace)
    head = back.at(0, 36 + moment.pace * 2, 29 - moment.breath * 1.5 - moment.pace * 2).turn(x=-28)
    sway = math.sin(moment.step * 2 * math.pi) * 3 + moment.breath * 2
    shapes = [back.ball(coat, 14, 30, 14), back.at(0, 19, 2).limb(head, coat, 11, 7.4), head.ball(coat, 9, 11, 9), head.limb(head.at(y=16), coat, 7.6, 6),
              head.at(0, 18, -.5).ball((236, 196, 166), 6, 5.4, 5.6), back.at(0, 14, 13).limb(head.at(0, -5, 7), mane, 4, 4.4),
              back.at(0, -29, 7).limb(back.at(sway, -38 - moment.pace * 5, -14 + moment.pace * 8), mane, 3, 5),
              back.at(0, -2, 1).ball((54, 84, 150), 15.4, 16, 15, [(0, 0, -1, .25)]), back.at(0, -2, 14).ball(GOLD, 8, 11, 3.4)]
    shapes += [head.at(side * 5, -3, 7).limb(head.at(side * 6, -5, 15), coat, 2.8, 1) for side in (1, -1)]
    return shapes + eyes(head.at(0, 2, 2), moment, 8.4, 62, 1.8) + four_legs(back.at(z=-6), moment, coat, DARK, 19, 8, 31, 3.6)


def hound(moment, coat, belly, eye, size, head_size):
    rise = abs(math.sin(moment.step * 2 * math.pi)) * moment.pace * 2 - moment.breath * .8
    back = Joint().scale(size).at(0, moment.lunge * 14, 23 - moment.down * 14 + rise).turn(y=moment.down * 85)
    head = back.at(0, 21, 9 - moment.lunge * 4).scale(head_size)
    tail = back.at(math.sin(moment.step * 2 * math.pi) * 4 + moment.breath * 4, -30, 11)
    shapes = [back.ball(coat, 9.5, 19, 9.5), back.at(0, 11, 1).ball(coat, 11, 11, 11.5), back.at(0, 15, -2).ball(belly, 8, 8, 9), head.ball(coat, 10.5, 10, 9.5),
              head.at(0, 7, -2.5).limb(head.at(0, 15, -3), belly, 4.8, 3.2), head.at(0, 17.6, -1.6).ball(DARK, 2),
              head.at(0, 5, -5).limb(head.at(0, 13, -5 - max(moment.lunge, 0) * 7), BLUSH, 3, 2),
              back.at(0, -17, 3).limb(tail, coat, 2.6, 5), tail.at(0, -3, 2).ball(belly, 4.2)]
    shapes += [head.at(side * 6, -1, 6).limb(head.at(side * 8, -1, 16), coat, 4, .9) for side in (1, -1)]
    return shapes + eyes(head.at(z=2.4), moment, 9.4, 32, 1.8, eye) + four_legs(back.at(z=-4), moment, coat, belly, 12, 6, 17, 2.7)


def wolf(moment):
    return hound(moment, (116, 124, 146), (222, 224, 230), (226, 60, 40), 1.15, 1)


def fox(moment):
    return hound(moment, (244, 150, 62), WHITE, DARK, .68, 1.45)


def bounce(moment):
    """For who has no legs to speak of: hops, and is squashed on landing."""
    hop = abs(math.sin(moment.step * math.pi)) * moment.pace
    squash = 1 - moment.breath * .06 + (hop - .5 * moment.pace) * .2 + moment.lunge * .15
    return Joint().at(0, moment.lunge * 14, hop * 8).turn(x=-moment.lunge * 22).scale(1 / squash ** .5, 1 / squash ** .5, squash)


def mushroom(moment):
    root, stem = bounce(moment).at(0, moment.down * 16, moment.down * 9).turn(x=moment.down * 75), (250, 232, 196)
    cap = root.at(0, -2, 31).turn(x=20)
    shapes = [root.at(z=18).ball(stem, 15, 14, 17), cap.ball(RED, 25, 24, 19, [(0, 0, -1, .05)]), cap.at(z=-1).ball((226, 190, 150), 24, 23, 3)]
    for turn, tilt in ((0, 50), (75, 62), (140, 45), (205, 64), (280, 52), (40, 8)):
        shapes.append(cap.scale(25, 24, 19).turn(z=turn).turn(x=-tilt).at(z=.96).ball(WHITE, .21, .21, .08))
    shapes += [root.at(side * 8, 4, 3).ball((190, 140, 96), 5, 7, 3.6) for side in (1, -1)]
    return shapes + eyes(root.at(z=18), moment, 13.6, 24, 2.1) + [root.at(0, 13, 12).ball((150, 60, 60), 2.4, 1.2, 1 + max(moment.lunge, 0) * 2.4)]


def slime(moment, color=(104, 204, 120)):
    root = bounce(moment).scale(1 + moment.down * .35, 1 + moment.down * .35, 1 - moment.down * .75)
    return [root.at(z=11).ball(color, 22, 21, 20, [(0, 0, -1, .55)]), root.at(0, -2, 29).ball(color, 7, 7, 8), root.at(0, -4, 37).ball(color, 3, 3, 4),
            root.at(0, 20.4, 10).ball(DARK, 3, 1.2, 1 + max(moment.lunge, 0) * 3)] + eyes(root.at(z=17), moment, 19.8, 21, 2.5)


def shade(moment):
    """Stands in for a monster whose look isn't there yet."""
    return slime(moment, (150, 156, 172))


def herb(moment):
    """As tall as a person: the client puts its name where it puts a player's, whatever the table says."""
    root, leaf, stalk = Joint().turn(y=moment.breath * 2), (76, 164, 84), (60, 130, 70)
    shapes = [root.turn(z=turn).turn(x=35).at(y=14).ball(leaf, 5.4, 15, 1.6) for turn in range(0, 360, 60)]
    shapes += [root.at(z=z).turn(z=z * 9).turn(x=35).at(y=9).ball(leaf, 3.6, 10, 1.4) for z in range(18, 70, 13)]
    for x, z in ((0, 92), (-15, 74), (15, 60)):
        bloom = root.at(x=x, z=z).turn(x=20)
        shapes += [bloom.turn(z=turn).at(y=7).ball((150, 170, 255), 4.6, 6, 1.8) for turn in range(0, 360, 72)]
        shapes += [root.at(z=z - 30 if x else 0).limb(bloom, stalk, 1.5), bloom.at(z=1).ball(GOLD, 3.4)]
    return shapes
