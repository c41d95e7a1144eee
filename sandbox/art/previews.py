"""The large figures that show what a role wears, in a slot and on the screen of the roles.

All pictures have one size, so that they lie over each other: the bare body, clothes, hair or a hat, the weapon.
"""
from PIL import Image

from art import people
from art.clay import Joint, Lens, render
from art.drawing import SCALE, canvas
from art.people import Outfit, Pose, Skeleton
from art.shapes import series

WIDTH, HEIGHT, ZOOM = 280, 380, 3.5
STRAW = (222, 190, 112)
STANCE = Pose(right=(8, 36, 42), left=(0, 17, 18), straddle=5, nod=12)
BREATH = [STANCE, STANCE._replace(rise=-.5, nod=14, right=(8, 37.5, 42), left=(0, 19, 18))]


def bare(bones, woman):
    return people.body(bones, Outfit(people.WHITE, people.BONE, people.BONE, 4, 3), woman)


def helmet(bones):
    head = bones.head
    return [head.at(0, -.8, 1.6).ball(people.STEEL, 17.8, 17, 16, [(0, .6, -.8, .1)]), head.at(0, -1, 17).ball(people.GOLD, 3),
            head.at(0, -2, 21).ball(people.RED, 3, 5, 4)]


def straw_hat(bones):
    crown = bones.head.at(0, -1, 9).turn(x=8)
    return people.hair(bones, False)[:4] + [crown.at(z=level * 1.8).ball(STRAW, 26 - level * 4, 26 - level * 4, 2.2) for level in range(7)]


def upright_staff(bones):
    bones.weapon = bones.weapon.turn(x=-34)
    return people.staff(bones)


def clothes(outfit, woman):
    """Full at the hips, where a long robe is narrower than the bare body."""
    def shapes(bones):
        worn = outfit(bones, woman)
        coat = worn[len(people.face(bones, woman))].color
        return worn + [bones.hips.at(z=1).ball(coat, 11.8, 10.2, 6)]
    return shapes


def layer(shapes, pose=STANCE, behind_body=False):
    """A canvas. What the body hides of hair and weapons is left out."""
    bones, lens = Skeleton(pose, ZOOM * SCALE), Lens(HEIGHT * SCALE, 14, 4 * ZOOM * SCALE, .1)
    bones.weapon = Joint().at(*bones.arms[0][2].matrix[:3, 3]).scale(ZOOM * SCALE).turn(y=24).turn(x=80).turn(y=60)  # clear of the face
    picture, (left, top) = render(shapes(bones), 3.62, bare(bones, False) if behind_body else (),
                                  feet=(HEIGHT // 2 - 30) * SCALE, lens=lens)
    image = canvas(WIDTH, HEIGHT)
    image.paste(picture, (left - (HEIGHT - WIDTH) * SCALE // 2, top))
    return image


def figure(outfit, woman):
    """A whole person, for portraits."""
    return Image.alpha_composite(layer(lambda bones: outfit(bones, woman)),
                                 layer(lambda bones: people.hair(bones, woman), behind_body=True))


def pictures():
    def of(shapes, woman):
        return lambda bones: shapes(bones, woman)

    bodies = {3040100000: of(bare, False), 3070100000: of(bare, True),
              6001130040: clothes(people.plain, False), 6001130050: clothes(people.plain, True),
              **{first + 5 * woman: clothes(outfit, woman) for woman in (False, True)
                 for first, outfit in ((6001130060, people.armour), (6001130070, people.mage), (6001130080, people.taoist))}}
    worn = {3000100000: of(people.hair, False), 3010100000: of(people.hair, True), 6001130100: helmet, 6001130150: straw_hat,
            6001130010: people.sword, 6001130020: upright_staff,
            6001130030: lambda bones: people.sword(bones, (206, 122, 96), people.GOLD)}
    frames = {}
    for first, shapes in {**bodies, **worn}.items():
        frames.update(series(first, [layer(shapes, pose, first in worn) for pose in BREATH]))
    return {**frames, "1990400003": frames["3000100000"], "1990400004": frames["3010100000"]}
