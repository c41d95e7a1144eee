"""People: one skeleton and its poses, and the bodies, clothes, hair and weapons that are put on it."""
import math
from collections import namedtuple

from art.clay import Joint

SKIN, BLUSH, DARK, WHITE = (255, 216, 178), (250, 160, 150), (46, 36, 48), (248, 246, 238)
GOLD, WOOD, STEEL, RED, BONE = (240, 190, 70), (140, 92, 54), (190, 202, 218), (206, 56, 52), (232, 226, 204)
SIZE, SADDLE = 1.12, 27

# Degrees and pixels. An arm is (swing, spread, elbow), a leg (swing, knee); `grip` tilts the weapon.
Pose = namedtuple("Pose", "rise forward lean twist fall nod glance right left right_leg left_leg grip straddle asleep",
                  defaults=(0, 0, 0, 0, 0, 0, 0, (10, 16, 35), (0, 14, 15), (0, 0), (0, 0), 0, 3, False))


def stride(part, swing, **more):
    wave, lift = math.sin(part * 2 * math.pi), math.cos(part * 2 * math.pi)
    elbow = swing * 1.3
    return Pose(rise=abs(lift) * swing / 18 - 1, right=(-wave * swing * .6, 16, elbow), left=(wave * swing, 14, elbow),
                right_leg=(wave * swing, max(lift, 0) * swing * 1.5), left_leg=(-wave * swing, max(-lift, 0) * swing * 1.5),
                grip=-swing * .6, **more)


def hold(poses, *counts):
    return [pose for pose, count in zip(poses, counts) for _ in range(count)]


def mounted(poses):
    return [pose._replace(rise=SADDLE + pose.rise * .6, forward=0, straddle=42, right_leg=(38, 55), left_leg=(38, 55),
                          left=(45, 5, 35) if pose.left == Pose().left else pose.left) for pose in poses]


APART = dict(right_leg=(-18, 8), left_leg=(26, 26), rise=-2)
BREATH = [Pose(), Pose(rise=-1.2, nod=3, right=(10, 19, 35), left=(0, 17, 15))]
READY = Pose(right=(35, 20, 45), left=(25, 20, 60), lean=6, **APART)
FLINCH = [Pose(lean=-18, forward=-4, nod=-12, right=(30, 40, 30), left=(30, 40, 30), asleep=True), Pose(lean=-8, forward=-2)]
BLOW = [Pose(right=(110, 50, 25), grip=-55, twist=-25, lean=-6, **APART), Pose(right=(145, 45, 15), grip=-55, twist=-35, lean=-10, **APART),
        Pose(right=(100, 12, 10), grip=-35, lean=12, forward=5, **APART),
        Pose(right=(50, -5, 5), grip=-65, twist=30, lean=22, forward=9, **APART)]
SPELL = [Pose(right=(45, -10, 70), left=(45, -10, 70), grip=-35, nod=10),
         Pose(right=(140, 35, 10), left=(140, 35, 10), grip=-70, lean=-8, nod=-12),
         Pose(right=(85, 10, 5), left=(90, 0, 0), grip=-45, lean=12, forward=4, **APART)]
THROW = [Pose(left=(60, -30, 100), twist=30), Pose(left=(95, 5, 0), twist=-25, lean=10, forward=3, **APART)]
LIMP = dict(asleep=True, right=(10, 60, 10), left=(10, 50, 20), grip=-90)
SLUMP = [FLINCH[0], Pose(lean=25, nod=20, asleep=True), Pose(lean=55, nod=20, asleep=True, right=(60, 25, 0), grip=-70)]
STOOP = dict(rise=-8, lean=35, right_leg=(65, 100), left_leg=(30, 95), right=(0, 35, 20))
REINS = [Pose(), Pose(rise=2.5, nod=-3)]

# By the game's action numbers, with as many frames as it plays.
ACTIONS = {
    0: hold(BREATH, 2, 2),
    1: [stride(step / 6, 28) for step in range(6)],
    2: [stride(step / 6, 48, lean=14) for step in range(6)] * 2,
    3: hold(FLINCH, 2, 1),
    4: [FLINCH[0], Pose(fall=35, forward=6, **LIMP), Pose(fall=70, forward=18, rise=3, **LIMP), Pose(fall=84, forward=26, rise=6, **LIMP)],
    5: [READY],
    6: hold(BLOW + [READY], 1, 1, 1, 2, 1),
    7: hold(SPELL, 1, 2, 3),
    8: hold(THROW, 2, 4),
    9: hold([Pose(left=(75, 0, 10), **STOOP), Pose(left=(50, 0, 60), **STOOP)], 2, 2),
    10: hold([stride(part, 50, lean=28, twist=-35) for part in (.25, .75)], 2, 2) * 2,
    11: hold([Pose(), Pose(glance=40), Pose(glance=-40), Pose()], 1, 5, 5, 1),
    12: hold([Pose(**{**STOOP, "lean": 15}), BLOW[1]._replace(rise=22), BLOW[2]._replace(rise=14), BLOW[3]], 1, 2, 1, 3),
    13: hold([Pose(), SPELL[1]._replace(asleep=True), Pose()], 2, 8, 2),
    20: mounted(hold(BREATH, 3, 3)),
    21: mounted(hold(REINS, 2, 2) * 2),
    22: mounted(hold([pose._replace(lean=18) for pose in REINS], 4, 4)),
    23: mounted(FLINCH[:1] * 3),
    24: mounted(hold(SLUMP, 1, 1, 4)),
    25: mounted(hold(BLOW[1:], 2, 1, 3)),
    26: mounted(hold(SPELL[1:], 3, 3)),
}


class Skeleton:
    def __init__(self, pose, size=SIZE):
        self.pose = pose
        self.hips = Joint().scale(size).at(0, pose.forward, pose.rise).turn(x=pose.fall).at(z=26)
        self.waist = self.hips.turn(z=pose.twist).turn(x=-pose.lean)
        self.head = self.waist.at(z=26).turn(x=pose.lean * .5 - pose.nod + 14, z=pose.glance - pose.twist * .6).at(z=13)
        self.arms = [self.arm(1, *pose.right), self.arm(-1, *pose.left)]
        self.legs = [self.leg(1, *pose.right_leg), self.leg(-1, *pose.left_leg)]
        self.weapon = self.arms[0][2].turn(x=pose.grip, z=-22)

    def arm(self, side, swing, spread, bend):
        shoulder = self.waist.at(side * 10, 0, 21).turn(x=swing).turn(y=-side * spread)
        elbow = shoulder.at(z=-10).turn(x=bend)
        return shoulder, elbow, elbow.at(z=-10)

    def leg(self, side, swing, bend):
        hip = self.hips.at(side * 5).turn(y=-side * self.pose.straddle).turn(x=swing)
        knee = hip.at(z=-12).turn(x=-bend)
        return hip, knee, knee.at(z=-11)


# `skirt` is the length of the coat below the belt, `sleeve` the width at the wrist.
Outfit = namedtuple("Outfit", "coat trim legs skirt sleeve skin", defaults=(SKIN,))


def face(bones, woman, skin=SKIN):
    head = bones.head
    shapes = [head.ball(skin, 16, 15, 14.5)]
    for side in (1, -1):
        eye = head.turn(z=side * 24).at(0, 14.2, -1.5)
        if bones.pose.asleep:
            shapes.append(eye.ball(DARK, 2.8, 1.4, .9))
        else:
            shapes += [eye.ball(DARK, 2.1, 1.4, 3.6 if woman else 3), eye.at(-.6, 1, 1.4).ball(WHITE, .9)]
        if woman:
            shapes.append(head.turn(z=side * 40).at(0, 13, -6).ball(BLUSH, 2.8, 1.4, 1.6))
    return shapes


def body(bones, outfit, woman=False):
    waist, width = bones.waist, 9 if woman else 10.5
    shapes = face(bones, woman, outfit.skin) + [
        waist.at(z=13).ball(outfit.coat, width, 8, 13.5),
        waist.at(z=23).ball(outfit.trim, 8, 7, 3),
        waist.at(z=6).ball(outfit.trim, width + .6, 8.6, 3),
        bones.hips.at(z=6 - outfit.skirt).ball(outfit.coat, 10 + outfit.skirt * .2, 8.5 + outfit.skirt * .2, outfit.skirt + 3, [(0, 0, -1, 0)]),
        bones.hips.at(z=6 - outfit.skirt).ball(outfit.trim, 10.4 + outfit.skirt * .2, 8.9 + outfit.skirt * .2, 2),
    ]
    for shoulder, elbow, hand in bones.arms:
        shapes += [shoulder.limb(elbow, outfit.coat, 4), elbow.limb(elbow.at(z=-5), outfit.coat, 3.8, outfit.sleeve), hand.ball(outfit.skin, 3.4)]
    for hip, knee, ankle in bones.legs:
        shapes += [hip.limb(knee, outfit.legs, 4.6, 4), knee.limb(ankle, outfit.legs, 4, 3.4), ankle.at(0, 2, 0).ball(DARK, 4, 6, 3.4)]
    return shapes


def plain(bones, woman):
    outfit = Outfit((236, 150, 160), WHITE, (150, 96, 110), 15, 4) if woman else Outfit((200, 170, 120), (110, 78, 52), (92, 100, 118), 9, 3.6)
    return body(bones, outfit, woman)


def armour(bones, woman):
    shapes = body(bones, Outfit(RED, GOLD, (78, 70, 86), 12, 3.8), woman) + [bones.waist.at(0, 2, 15).ball(STEEL, 9.6, 7.6, 8), bones.waist.at(0, 9, 15).ball(GOLD, 3, 1.6, 3)]
    for shoulder, elbow, _ in bones.arms:
        shapes += [shoulder.ball(STEEL, 6.4, 6, 5), elbow.at(z=-5).ball(STEEL, 4.4)]
    return shapes + [knee.at(0, 1.5, -4).ball(STEEL, 4.2, 4, 6) for _, knee, _ in bones.legs]


def mage(bones, woman):
    coat = (146, 88, 200) if woman else (70, 88, 190)
    return body(bones, Outfit(coat, GOLD, DARK, 22, 5.4), woman) + [
        bones.waist.at(0, -1, 19).ball((44, 44, 104), 14, 10, 7, [(0, 0, -1, .2)]), bones.waist.at(0, 9, 19).ball((255, 120, 60), 2.6)]


def taoist(bones, woman):
    jade = (96, 184, 170) if woman else (52, 132, 112)
    gourd = bones.hips.at(-11, -4, 0)
    return body(bones, Outfit(WHITE, jade, jade, 19, 6), woman) + [
        bones.waist.at(5, 6, 22).limb(bones.waist.at(-4, 7.4, 8), jade, 1.8), bones.waist.at(0, -7.4, 15).ball(jade, 4.4, 1.4, 4.4),
        gourd.ball((226, 150, 60), 4.4), gourd.at(z=5).ball((226, 150, 60), 3)]


def hair(bones, woman, color=None):
    head, color = bones.head, color or ((104, 58, 48) if woman else (58, 52, 70))
    shapes = [head.at(0, -.8, 1.2).ball(color, 17.4, 16.4, 15.4, [(0, .72, -.7, .26)])]
    shapes += [head.turn(z=turn).at(0, 12.4, 8).turn(x=25).ball(color, 5.4, 3, 4.8) for turn in (-38, -4, 32)]
    if not woman:
        return shapes + [head.at(0, -4, 16).ball(RED, 4.6, 4.6, 2), head.at(0, -5, 20).ball(color, 5.2)]
    for side in (1, -1):
        shapes += [head.at(side * 12, -3, 11).ball(RED, 5.2), head.at(side * 14.5, -3, 13.5).ball(color, 6),
                   head.at(side * 15, 3, 2).limb(head.at(side * 14, 4, -13), color, 3.2, 1.6)]
    return shapes + [head.at(0, -11, -4).limb(head.at(0, -13, -22), color, 7, 3)]


def sword(bones, blade=(226, 184, 104), guard=WOOD):
    grip = bones.weapon
    return [grip.at(y=-6).limb(grip.at(y=5), DARK, 1.5), grip.at(y=-6).ball(RED, 2.2),
            grip.at(0, 5, -5).limb(grip.at(0, 5, 5), guard, 1.9), grip.at(y=17).ball(blade, 1.7, 25, 3.4, [(0, -1, 0, .46)])]


def staff(bones):
    grip = bones.weapon.turn(x=25)
    return [grip.at(y=-20).limb(grip.at(y=32), WOOD, 1.5, 2), grip.at(y=32).ball(GOLD, 4, 2.4, 4), grip.at(y=38).ball((255, 112, 64), 5)]


def stick(bones):
    return [bones.weapon.at(y=-5).limb(bones.weapon.at(y=30), (150, 146, 150), 1.6)]


def stranger(bones):
    """Stands in for whoever's look isn't there yet."""
    grey = (150, 156, 172)
    return body(bones, Outfit(grey, (110, 116, 134), DARK, 20, 4.6)) + [bones.head.at(0, -1.5, 1).ball(grey, 19, 18, 17.5, [(0, .94, -.34, .52)])]


def skeleton_monster(bones):
    head, waist = bones.head, bones.waist
    shapes = [head.ball(BONE, 13.5, 13, 12), head.at(0, 5, -10).ball(BONE, 7.4, 6, 4.4), bones.hips.limb(waist.at(z=28), BONE, 2), bones.hips.ball(BONE, 7, 4.4, 3.4)]
    shapes += [waist.at(z=z).ball(BONE, width, 6, 1.7) for z, width in ((10, 6.4), (15, 8.2), (20, 9))]
    for side in (1, -1):
        eye = head.turn(z=side * 25).at(0, 11.6, -1)
        shapes += [eye.ball(DARK, 3.8, 2, 4.2)] + ([] if bones.pose.asleep else [eye.at(y=1.4).ball((110, 240, 220), 1.4)])
    for first, second, third in bones.arms + bones.legs:
        shapes += [first.limb(second, BONE, 1.9), second.ball(BONE, 2.7), second.limb(third, BONE, 1.7), third.at(y=1).ball(BONE, 3, 4, 2.6)]
    return shapes + sword(bones, (160, 150, 146), DARK)


def beard(bones, color, length):
    return [bones.head.at(0, 11, -9).limb(bones.head.at(0, 14, -9 - length), color, 5, 1.6)]


def grocer(bones):
    return body(bones, Outfit((70, 120, 150), GOLD, DARK, 21, 5)) + beard(bones, DARK, 5) + [
        bones.waist.at(0, 3, 8).ball((70, 120, 150), 12, 10, 10), bones.head.at(0, -1, 3).ball(DARK, 16.6, 16, 14, [(0, .4, -.9, -.12)]), bones.head.at(0, -1, 18).ball(RED, 3)]


def smith(bones):
    grip = bones.weapon
    return body(bones, Outfit((112, 76, 56), DARK, (80, 80, 92), 14, 3.6, (226, 170, 126))) + beard(bones, (70, 50, 40), 3) + [
        bones.head.at(z=7).ball(RED, 15.4, 14.6, 3), grip.at(y=-4).limb(grip.at(y=18), WOOD, 1.6), grip.at(0, 19, -4).limb(grip.at(0, 19, 4), (120, 126, 140), 4.6)]


def elder(bones):
    return body(bones, Outfit((170, 130, 80), WHITE, DARK, 23, 6)) + hair(bones, False, (226, 226, 232)) + beard(bones, WHITE, 14) + staff(bones)[:2]


def keeper(bones):
    return body(bones, Outfit((120, 190, 130), (250, 226, 130), DARK, 22, 5.6), True) + hair(bones, True, (50, 46, 64))
