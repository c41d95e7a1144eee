"""What the client's start shows: logos, the agreement, the update's screen, with its film and music."""
import os
import subprocess
import tempfile

from PIL import Image, ImageDraw, ImageFilter

from art.drawing import CREAM, DATA, GOLD, INK, JADE, SANS, SCALE, WEB, canvas, save, save_background, shrink, text
from art.shapes import bar, button, dark_panel, frame, groove, landscape


def title(image, x, y, size):
    shadow = Image.new("RGBA", image.size, (0, 0, 0, 0))
    text(shadow, (x, y + 4), "澄屿", size, (0, 0, 0, 170))
    image.alpha_composite(shadow.filter(ImageFilter.GaussianBlur(8)))
    text(image, (x, y), "澄屿", size, CREAM)


def page(width, lines, size=19, heading=None):
    image = canvas(width, len(lines) * size * 1.6 + (70 if heading else 20))
    if heading:
        text(image, (width / 2, 30), heading, 25)
    for number, line in enumerate(lines):
        y = number * size * 1.6 + (60 if heading else 10) + size * .8
        text(image, (10, y), line, size, INK, "lm", SANS)
    return image


def start_pictures():
    logo = landscape(1280, 720, ((38, 66, 98), (236, 190, 140)), INK, 5, (930, 250, 52))
    title(logo, 640, 300, 170)
    text(logo, (640, 430), "一 海 一 屿 一 江 湖", 30, CREAM)
    save_background(logo, "Logo.png")
    skies = [((30, 52, 84), (240, 186, 140)), ((24, 74, 84), (214, 226, 190)), ((44, 32, 66), (226, 140, 130))]
    for number, sky in enumerate(skies, 1):
        image = landscape(1280, 720, sky, INK, 10 + number, (80 + 330 * number, 230, 44))
        save_background(image, f"logo{number}.png")

    save(canvas(900, 80, (0, 0, 0, 1)), "logoText.png")
    for number, (words, width) in enumerate(
            [("抵制不良游戏，拒绝盗版游戏", 420), ("注意自我保护，谨防受骗上当", 420),
             ("适度游戏益脑，沉迷游戏伤身；合理安排时间，享受健康生活", 860)], 1):
        image = canvas(width, 26)
        text(image, (width / 2, 13), words, 18, CREAM, name=SANS)
        save(image, f"LOText_{number}.png", 16)
    save(groove(660, 26), "bk.png")
    save(bar(650, 16, GOLD), "progress.png")
    pointer = canvas(26, 26)
    ImageDraw.Draw(pointer).ellipse([4, 4, 47, 47], CREAM, GOLD, 6)
    save(pointer, "poing.png")


def agreement_pictures():
    save(frame(620, 390), "agreement/agreement_frame.png")
    for name, words in (("title", "欢迎来到澄屿"), ("power_title", "设备权限")):
        image = canvas(400, 40)
        text(image, (200, 20), words, 28)
        save(image, f"agreement/agreement_{name}.png", 32)
    image = page(560, ["感谢您来到澄屿。游戏需要保存您的账号、角色和设备标识，", "以便您再次登录时找回它们。",
                       "我们不会把这些资料交给别人。", "", "", "", ""])
    # Three links lie over the green words, of which the last ones are broken over two lines.
    bottom = image.height / SCALE
    for x, above, words, color in ((10, 75, "请在开始之前仔细阅读我们的", INK), (258, 75, "《隐私政策》", JADE),
                                   (374, 75, "以及完整的", INK), (474, 75, "《用户", JADE),
                                   (10, 50, "协议》", JADE), (68, 50, "。", INK)):
        text(image, (x, bottom - above), words, 19, color, "lm", SANS)
    save(image, "agreement/agreement_leader_info.png", 32)
    save(page(560, ["为了保存截图和下载的资源，游戏希望使用存储权限。", "", "同意后，系统会再次询问您。",
                    "拒绝也可以继续游戏。"]), "agreement/agreement_power_info.png", 32)
    for state in range(3):
        save(button(170, 50, "拒绝", state, (150, 84, 70)), f"agreement/agreement_refuse_btn_{state + 1}.png", 64)
        save(button(170, 50, "同意", state), f"agreement/agreement_agree_btn_{state + 1}.png", 64)
        save(button(44, 44, "×", state, (150, 84, 70)), f"agreement/agreement_close_bigbtn_{state + 1}.png", 64)
    save(frame(508, 450), "agreement/6015400052.png")
    for number, words in ((53, "用户协议"), (54, "隐私政策")):
        image = canvas(300, 36)
        text(image, (150, 18), words, 26)
        save(image, f"agreement/60154000{number}.png", 32)
    chapters = [("一、账号", ["您的账号只属于您自己。", "请不要把密码告诉别人，", "也不要把账号借给别人使用。"]),
                ("二、言行", ["请尊重其他玩家。", "辱骂、欺诈和外挂会使您", "失去在澄屿的角色。"]),
                ("三、服务", ["服务器会定期维护，", "维护时间提前公告。", "数据每天备份。"])]
    for number, (heading, lines) in enumerate(chapters, 1):
        save(page(440, lines + [""], heading=heading), f"agreement/60154{number:05}.png", 32)


def servers_own():
    """A server's own words for the foot of the screen."""
    image = canvas(860, 26)
    text(image, (430, 13), "东海一区欢迎您", 18, CREAM, name=SANS)
    save(image, f"{WEB}/servers/donghai/LOText_3.png", 16)


def film_and_music():
    """Four seconds of a rising sun, and a tune of five notes over a drone."""
    with tempfile.TemporaryDirectory() as folder:
        back = shrink(landscape(960, 486, ((30, 52, 84), (240, 186, 140)), INK, 21, (480, 250, 40)))
        back.convert("RGB").save(f"{folder}/back.png")
        run = ["ffmpeg", "-y", "-loglevel", "error"]
        os.makedirs(f"{DATA}/Video", exist_ok=True)
        subprocess.run(run + ["-loop", "1", "-i", f"{folder}/back.png", "-t", "4", "-r", "12", "-vf",
                              "zoompan=z='1.06+0.05*sin(2*PI*on/48)':x='iw/2-iw/zoom/2':y='ih/2-ih/zoom/2'"
                              ":d=1:s=960x486:fps=12", "-pix_fmt", "yuv420p", "-c:v", "libx264", "-crf", "30",
                              "-movflags", "+faststart", f"{DATA}/Video/loop.mp4"], check=True)
        notes = [262, 294, 330, 392, 440, 392, 330, 294]
        tune = "+".join(f"between(t,{i},{i + 2})*exp(-2*(t-{i}))*sin(2*PI*{note}*t)" for i, note in enumerate(notes))
        os.makedirs(f"{DATA}/Audio/Background", exist_ok=True)
        subprocess.run(run + ["-f", "lavfi", "-i", f"aevalsrc='0.25*({tune})+0.05*sin(2*PI*131*t)':s=22050:d=9",
                              "-b:a", "32k", f"{DATA}/Audio/Background/C_BJ_KaiChang.mp3"], check=True)


def pictures():
    return {
        "6002900001": dark_panel(760, 400, "资源更新"),
        "6002900002": groove(640, 22),
        "6002900003": bar(632, 14, GOLD),
        "6002900004": bar(632, 14, (96, 180, 160)),
        "6002900005": dark_panel(760, 400, "客户端更新"),
    }


def files():
    start_pictures()
    agreement_pictures()
    servers_own()
    film_and_music()
