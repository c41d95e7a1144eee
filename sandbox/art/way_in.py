"""The pictures of the way in: the list of servers, logging in, lost accounts, and the choice of a role."""
from PIL import Image, ImageDraw, ImageOps

from art import people
from art.drawing import CREAM, GOLD, INK, JADE, PAPER, SANS, SCALE, STEEL, box, canvas, mix, save, text
from art.previews import figure
from art.shapes import ball, buttons, frame, series, spaced, tick

AMBER, RUST, SLATE = (190, 124, 48), (150, 84, 70), mix(INK, STEEL, .45)
DEEP, DIM_GOLD, FAINT = mix(INK, (0, 0, 0), .4), mix(GOLD, INK, .5), mix(INK, CREAM, .6)
JOBS = [("战士", people.armour), ("法师", people.mage), ("道士", people.taoist)]


def line(image, points, color, width=1):
    ImageDraw.Draw(image).line([v * SCALE for v in points], color, int(width * SCALE))


def words(width, height, content, size, color=CREAM, **style):
    image = canvas(width, height)
    text(image, (width / 2, height / 2), content, size, color, **style)
    return image


def padded(image, left=0, top=0, right=0, bottom=0):
    return ImageOps.expand(image, tuple(side * SCALE for side in (left, top, right, bottom)), (0, 0, 0, 0))


def flourish(image, x, y, gap, length):
    """A line with a small lozenge on either side of a heading."""
    for side in (-1, 1):
        line(image, (x + side * (gap + 10), y, x + side * (gap + length), y), DIM_GOLD + (255,))
        ImageDraw.Draw(image).regular_polygon(((x + side * gap) * SCALE, y * SCALE, 4 * SCALE), 4, 45, GOLD)


def panel(width, height, heading="", opacity=238):
    image = canvas(width, height)
    box(image, (0, 0, width - 1, height - 1), 16, INK + (opacity,), GOLD, 2)
    box(image, (6, 6, width - 7, height - 7), 11, None, DIM_GOLD, 1)
    if heading:
        text(image, (width / 2, 42), heading, 27, GOLD)
        flourish(image, width / 2, 44, len(heading) * 14 + 22, 70)
    return image


def card(width, height, lit=False):
    image = canvas(width, height)
    box(image, (0, 0, width - 1, height - 1), 12, mix(INK, JADE, .75) if lit else mix(INK, STEEL, .2),
        GOLD if lit else mix(INK, STEEL, .6), 2 if lit else 1)
    return image


def states(first, draw):
    """A button whose pressed picture is lit."""
    return series(first, [draw(False), draw(True), draw(False)])


def link(first, width, content):
    return states(first, lambda lit: words(width, 28, content, 16, CREAM if lit else GOLD, name=SANS))


def medal(first, sign, caption, color=JADE):
    """A round button with a word below it."""
    def draw(lit):
        image = canvas(72, 76)
        image.alpha_composite(ball(52, mix(color, INK, .35 * lit)), (10 * SCALE, 0))
        text(image, (36, 25), sign, 24 if len(sign) == 1 else 19, CREAM)
        text(image, (36, 65), caption, 15, CREAM, name=SANS)
        return image
    return states(first, draw)


# The list of servers. The client fixes the panels' places; their margins even the gaps out.

def server_list():
    def title(content, height):
        image = canvas(320, height)
        text(image, (160, height / 2 - 3), content, 25, GOLD)
        flourish(image, 160, height / 2, len(content) * 12.5 + 22, 110 - len(content) * 12.5)
        return image

    column = padded(panel(350, 586, opacity=165), 20, 14, 20, 10)
    return {
        "6000400021": padded(panel(420, 586, opacity=165), 23, 34, 23, 20), "6000400022": column, "6000400023": column,
        "6000400024": title("最近登录", 48), "6000400025": title("选择大区", 40), "6000400026": title("先点选服务器", 40),
        **states(6000400037, lambda lit: card(370, 60, lit)),
        **states(6000400040, lambda lit: card(304, 70, lit)),
        **states(6000400043, lambda lit: card(304, 70, lit)),
        **buttons(6000400028, 250, 66, "开始游戏", AMBER),
        **medal(6000400075, "16+", "适龄提示"),
        **medal(6000400059, "客", "客服中心"),
        "6000400083": words(560, 26, "适度游戏益脑，沉迷游戏伤身；合理安排时间，享受健康生活", 16, name=SANS),
        # The notice.
        **buttons(6000400053, 110, 44, "确定"),
        **{key: padded(image, left=50, bottom=24) for key, image in buttons(6000400062, 34, 34, "×", RUST).items()},
        "6002900018": spaced(tick(24, 1), 7),
    }


# Logging in and registering.

def account_frame(heading):
    image = panel(560, 330, heading, 255)
    for y, name in ((108, "账号"), (174, "密码")):
        box(image, (36, y - 25, 524, y + 25), 12, DEEP, DIM_GOLD, 1)
        text(image, (82, y - 1), name, 21, GOLD)
        line(image, (126, y - 13, 126, y + 13), DIM_GOLD)
    return image


def eye(closed):
    """The second lies over the first."""
    image = canvas(40, 40)
    draw = ImageDraw.Draw(image)
    draw.ellipse([v * SCALE for v in (6, 12, 34, 28)], DEEP, FAINT if closed else GOLD, 2 * SCALE)
    draw.ellipse([v * SCALE for v in (16, 16, 24, 24)], FAINT if closed else GOLD)
    if closed:
        line(image, (9, 31, 31, 9), FAINT, 2)
    return image


def die(lit):
    image = canvas(44, 44)
    box(image, (3, 3, 40, 40), 9, mix(PAPER, GOLD, .6 * lit), GOLD, 2)
    for x, y in ((13, 13), (30, 13), (21.5, 21.5), (13, 30), (30, 30)):
        ImageDraw.Draw(image).ellipse([v * SCALE for v in (x - 3, y - 3, x + 3, y + 3)], RUST)
    return image


def logging_in():
    strip = canvas(660, 48)
    box(strip, (0, 0, 659, 47), 24, DEEP + (255,), DIM_GOLD, 1)
    empty, pressed, mark = [spaced(tick(28, state), 8) for state in range(3)]
    return {
        "6000500001": account_frame("账号登录"), "6000500020": account_frame("注册账号"),
        **buttons(6000500002, 200, 56, "登 录", AMBER), **buttons(6000500008, 200, 56, "注册账号"),
        **buttons(6000500014, 200, 56, "注 册", AMBER), **buttons(6000500011, 130, 46, "换一个"),
        **buttons(6000500005, 130, 46, "返 回", SLATE), **states(6000500017, die), **link(6000500021, 100, "忘记密码？"),
        **medal(6012900027, "找", "找回账号"),
        "6012900031": eye(False), "6012900034": eye(True),
        **series(6012900113, [empty, pressed, empty, mark]), "6012900117": strip,
        "6000400032": canvas(180, 40),  # lies unseen over a link
    }


# Frames of paper, on which the client writes in black.

def field(width, height):
    image = canvas(width, height)
    box(image, (0, 4, width - 1, height - 5), 10, (255, 255, 255), mix(GOLD, PAPER, .3), 1)
    return image


def real_name():
    def page(*lines):
        image = frame(720, 460, 64)
        text(image, (360, 35), "实名认证", 28, CREAM)
        for number, content in enumerate(lines):
            text(image, (360, 170 + 46 * number), content, 22, INK, name=SANS)
        return image

    form = page()
    for y, name in ((170, "姓名"), (260, "身份证")):
        text(form, (142, y), name, 22, INK, "rm")
    return {
        "6012900001": canvas(760, 490), "6012900035": form, "6012900037": page("", "认证成功，请重新登录。"),
        "6012900036": page("根据防沉迷规定，登录之前需要完成实名认证。", "您的资料只用于核对身份。", "（沙盒接受任何姓名和任何 18 位的号码。）"),
        **{key: padded(image, left=40) for key, image in buttons(6012900042, 180, 52, "确 定").items()},
        **buttons(6012900051, 180, 52, "提 交"), "6012900048": field(400, 46),
        "6012900046": words(400, 26, "请填写真实的姓名", 17, RUST, name=SANS),
        "6012900047": words(400, 26, "请填写正确的身份证号", 17, RUST, name=SANS),
    }


def recovery():
    def tabs(first, content):
        def draw(fill, color):
            image = canvas(160, 44)
            box(image, (0, 0, 159, 60), 12, fill)
            text(image, (80, 22), content, 21, color)
            return padded(image, left=14)
        usual = draw(mix(JADE, INK, .35), CREAM)
        return series(first, [usual, draw(mix(JADE, INK, .55), CREAM), usual, draw(PAPER, INK)])

    sheet = frame(720, 440, 60)
    return {
        "6012900055": sheet, "6012900056": canvas(690, 1, mix(GOLD, PAPER, .5) + (255,)), "6012900057": field(600, 66),
        "6012900071": canvas(1, 20, GOLD + (255,)),
        "6012900070": words(400, 24, "选一个账号，为它设置新密码", 16, SLATE, name=SANS),
        **tabs(6012900100, "修改密码"), **tabs(6012900104, "找回账号"), **buttons(6012900109, 34, 34, "×", RUST),
        **buttons(6012900076, 126, 44, "获取验证码"), **buttons(6012900092, 180, 52, "提 交"),
        **buttons(6012900072, 100, 32, "联系客服", SLATE), **buttons(6012900096, 96, 32, "修改密码"),
        **buttons(6012900084, 80, 28, "上一页", SLATE), **buttons(6012900088, 80, 28, "下一页", SLATE),
    }


# The roles.

def portrait(person, size, lit):
    edge = size * SCALE
    image = canvas(size, size, (mix(JADE, CREAM, .35) if lit else SLATE) + (255,))
    image.alpha_composite(person.crop([v * SCALE for v in (40, 20, 240, 220)]).resize((edge, edge), Image.LANCZOS))
    if not lit:
        image = Image.blend(image, canvas(size, size, INK + (255,)), .3)
    mask = Image.new("L", image.size)
    ImageDraw.Draw(mask).ellipse([2, 2, edge - 3, edge - 3], 255)
    image.putalpha(mask)
    ImageDraw.Draw(image).ellipse([1, 1, edge - 2, edge - 2], None, GOLD if lit else STEEL, 2 * SCALE)
    return image


def choices(first, draw):
    """A radio button: the fourth picture lies over the first while it is chosen."""
    return series(first, [draw(False)] * 3 + [draw(True)])


def labelled(image, content, size, y, lit):
    text(image, (image.width / SCALE / 2, y), content, size, CREAM if lit else FAINT)
    return image


def choice_of_roles(persons):
    return {
        "6000100124": canvas(2, 2),  # holds the figure
        "6001600124": panel(400, 480, "选择角色"),
        **states(6001600001, lambda lit: labelled(card(360, 110, lit), "＋ 创建角色", 24, 54, lit)),
        **states(6001600004, lambda lit: card(360, 110, lit)), "6001600007": card(360, 110, True),
        **series(6001600010, [portrait(person, 88, False) for person in persons]),
        **series(6001600020, [portrait(person, 88, True) for person in persons]),
        **buttons(6001600030, 280, 72, "进入游戏", AMBER), **buttons(6001600033, 140, 46, "返回登录", SLATE),
        **buttons(6001600036, 140, 46, "删除角色", RUST), **buttons(6001600039, 140, 46, "恢复角色"),
    }


def creation(persons):
    def job(number, lit):
        image = labelled(card(110, 150, lit), JOBS[number][0], 23, 123, lit)
        image.alpha_composite(portrait(persons[2 * number], 90, lit), (10 * SCALE, 10 * SCALE))
        return image

    sheet = panel(400, 610, "创建角色")
    for y, name in ((90, "职业"), (292, "性别"), (400, "名字")):
        text(sheet, (27, y), name, 18, GOLD, "lm")
    box(sheet, (25, 421, 322, 469), 12, DEEP, DIM_GOLD, 1)
    pictures = {"6000900037": sheet, **buttons(6000900001, 260, 64, "创 建", AMBER)}
    for number in range(3):
        pictures.update(choices(6000900018 + 4 * number, lambda lit: job(number, lit)))
    for first, name in ((6000900030, "男"), (6000900040, "女")):
        pictures.update(choices(first, lambda lit: labelled(card(136, 52, lit), name, 23, 25, lit)))
    return pictures


def regaining():
    heads = canvas(474, 30)
    for x, name in ((95, "名字"), (270, "等级")):
        text(heads, (x, 15), name, 18, GOLD)
    return {"6016100132": panel(550, 574, "恢复角色", 255), "6016100133": heads, "6016100134": card(356, 44),
            **buttons(6016100136, 100, 40, "恢复"), **buttons(6000400084, 34, 34, "×", RUST)}


def pictures():
    persons = [figure(outfit, woman) for _, outfit in JOBS for woman in (False, True)]
    return {**server_list(), **logging_in(), **real_name(), **recovery(), **choice_of_roles(persons),
            **creation(persons), **regaining()}


def files():
    hint = canvas(420, 64)
    box(hint, (0, 0, 419, 63), 14, RUST, GOLD, 2)
    text(hint, (210, 31), "请先勾选下方的协议", 24, CREAM)
    save(padded(hint, right=20, top=20), "agreement/mustagreement.png", 64)
