"""Item slots and the icons of the sandbox's items."""
from art.drawing import BLUE, GOLD, INK, JADE, RED, STEEL, canvas
from art.shapes import item, slot

GREY = (110, 110, 110)
ICONS = {1: ("红", RED), 2: ("蓝", BLUE), 3: ("回", GOLD), 4: ("强", JADE), 5: ("护", GOLD), 6: ("玉", RED), 7: ("铁", STEEL),
         11: ("剑", STEEL), 12: ("杖", JADE), 13: ("剑", GOLD), 14: ("衣", BLUE), 15: ("衣", RED), 16: ("甲", STEEL)}


def pictures():
    return {
        **{f"60001000{number:02}": item(72, *look) for number, look in ICONS.items()},
        "6000100035": slot(72),
        "6000100036": canvas(72, 72, INK + (170,)),
        "6000100040": slot(72, "锁", GREY),
        "6000100041": item(72, "?", GREY),
    }
