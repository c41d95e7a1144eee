// Pictures, bars, frames and texts.
#include "sandbox/gallery/page.h"
#include "widgets/controls/qx_lua_progress.h"
#include "widgets/pictures/qx_clipping_node.h"
#include "widgets/pictures/qx_lua_scale9_sprite.h"
#include "widgets/pictures/qx_stretch_scale9_sprite.h"
#include "widgets/texts/qx_label.h"

namespace {

constexpr const char *emblem = "6005000001", *redBar = "6005000003", *blueBar = "6005000004",
                     *groove = "6005000002";

void addPictures(Page& page) {
    page.heading("图片", 30, 696);
    struct Case {
        const char* caption;
        std::function<void(QXUISprite&)> change;
    };
    // Each change is made to a new sprite, so that no effect mixes with another.
    const Case cases[] = {
        {"原样", [](QXUISprite&) {}},
        {"指定大小",
         [](QXUISprite& picture) {
             picture.setSize({120, 60});
         }},
        {"灰色", [](QXUISprite& picture) { picture.setGray(true); }},
        {"换色", [](QXUISprite& picture) { picture.InitHue(), picture.setHue(200); }},
        {"着色",
         [](QXUISprite& picture) {
             picture.setColor({255, 150, 150});
         }},
        {"半透明", [](QXUISprite& picture) { picture.setOpacity(110); }},
        {"只显示一部分",
         [](QXUISprite& picture) {
             picture.setClipRect({0, 0, 96, 48});
         }},
        {"按下变大", [](QXUISprite& picture) { picture.SetTouchAction(true); }},
    };
    // Eight pictures, 124 apart, reach from 84 to 952 and stay left of the texts at 1030.
    float x = 84;
    for (const Case& each : cases) {
        auto* picture = QXUISprite::create(emblem);
        // Has to come before show, which reads the size and scale to place the caption.
        each.change(*picture);
        picture->RegisterHandle();
        picture->setTouchLua("Gallery.tapped");
        page.show(picture, each.caption, x, 624);
        x += 124;
    }
}

void addBars(Page& page) {
    page.heading("进度条", 30, 536);
    struct Case {
        const char* caption;
        // Style is the direction of filling: 0 sweeps round, 1 fills from the left, 2 from below,
        // 3 from the right. Share is out of 100.
        int style, share;
    };
    int column = 0;
    for (const Case& each :
         {Case{"从左 30%", 1, 30}, Case{"从右 60%", 3, 60}, Case{"空", 1, 0}, Case{"满", 1, 100}}) {
        auto* bar = QXNormalLuaProgress::create(redBar, groove, 230, 22, each.style);
        bar->SetProgressPercent(each.share, 100);
        // Two columns and two rows by whole-number division: the fourth bar, column 3, lies at 150
        // + 1 * 260 = 410 and 500 - 1 * 52 = 448.
        page.show(bar, each.caption, 150 + column % 2 * 260, 500 - column / 2 * 52);
        ++column;
    }
    // Counts anew for the square bars, which stand side by side at 600 and 696.
    column = 0;
    for (const Case& each : {Case{"扫过 70%", 0, 70}, Case{"从下 50%", 2, 50}}) {
        auto* bar = QXNormalLuaProgress::create(emblem, "0", 72, 72, each.style);
        bar->SetProgressPercent(each.share, 100);
        page.show(bar, each.caption, 600 + column++ * 96, 486);
    }
    auto* shining = QXAdvLuaProgress::create(blueBar, "6005000011", 230, 22, 1);
    shining->SetProgressPercent(80, 100);
    page.show(shining, "带光效 80%", 870, 486);
}

void addTexts(Page& page) {
    page.heading("文字", 1030, 696);
    struct Case {
        const char* text;
        bool system, stroke;
        int size;
    };
    // Four lines, 34 apart, bring y from 664 down to 528, where the first countdown goes. A
    // further case above moves the countdowns and their heading down too.
    float y = 664;
    for (const Case& each :
         {Case{"游戏字体 Level 99", false, false, 24}, Case{"系统字体 Level 99", true, false, 24},
          Case{"描边文字 Gold 1,024", false, true, 22}, Case{"小字 16 号 abc", false, false, 16}}) {
        auto* label = QXLabel::create(each.system);
        label->setFontSize(each.size);
        label->setAnchorPoint({0, 0.5f});
        label->setColorEx({255, 255, 255}, {200, 60, 40});
        label->SetStroke(each.stroke);
        label->setString(each.text);
        label->setPosition(1030, y);
        page.addChild(label);
        y -= 34;
    }
    for (int format : {0, 1, 2}) {
        auto* countdown = QXLabel::create(false);
        countdown->setFontSize(20);
        countdown->setAnchorPoint({0, 0.5f});
        countdown->RegisterHandle();
        countdown->ShowType(format);
        // 93784 seconds are 1 day, 2 hours, 3 minutes and 4 seconds, so each unit has a different
        // number. The other two start at 59 and run out within a minute, which lets the event at
        // the end be seen.
        countdown->SetTime(format == 0 ? 93784 : 59, "Gallery.tapped");
        // Format 0 has the upper line to itself. Formats 1 and 2 go 30 lower at 1130 and 1190, to
        // the right of the heading that is added after the loop.
        countdown->setPosition(1030 + (format == 0 ? 0 : 40 + format * 60), format == 0 ? y : y - 30);
        page.addChild(countdown);
    }
    page.heading("倒计时", 1030, y - 30);
}

void addFrames(Page& page) {
    page.heading("边框", 30, 370);
    // Goes with the captions by index; the loop's limit of 3 has to change with both.
    const engine::Size sizes[] = {{72, 72}, {190, 104}, {150, 104}};
    const char* captions[] = {"最小", "平铺", "灰色"};
    float x = 40;
    for (int i = 0; i < 3; ++i) {
        auto* frame = QXLuaScale9Sprite::create();
        frame->loadPIR("6000100064");
        // Set before show, as the caption is placed from the size.
        frame->setSizeEx(sizes[i]);
        frame->SetGray(i == 2);
        frame->RegisterHandle();
        frame->setTouchLua("Gallery.tapped");
        page.show(frame, captions[i], x, 240);
        // Frames are placed by their left edge, so the next starts a width and a gap of 20
        // further: 40, 132, 342.
        x += sizes[i].width + 20;
    }
    auto* stretched = QXStretchScale9Sprite::create();
    stretched->loadPIR("6002900021");
    stretched->setContentSize({200, 110});
    stretched->RegisterHandle();
    stretched->setTouchLua("Gallery.tapped");
    // 292 is 240 plus half of 104, the middle of the taller frames in the row.
    page.show(stretched, "拉伸", 610, 292);
}

void addClipped(Page& page) {
    page.heading("裁剪", 740, 370);
    // Puts the same emblem into each clip, with its middle at (48, 48), the middle of a clip of 96
    // by 96, so only the shapes differ.
    auto fill = [](engine::Node& clip) {
        auto* picture = QXUISprite::create(emblem);
        picture->setPosition(48, 48);
        clip.addChild(picture);
    };
    for (bool inverted : {false, true}) {
        auto* clip = QXClippingNode::create();
        clip->setContentSize({96, 96});
        // The shape is made of two parts, an area of 96 by 24 and a circle of radius 28 around
        // (48, 60).
        clip->setHoldSize({96, 24});
        clip->addHoldRadius({48, 60}, 28);
        // Both clips have the same shape, so the second shows just what the first hides.
        clip->setInverted(inverted);
        fill(*clip);
        page.show(clip, inverted ? "形状之外" : "形状之内", inverted ? 920 : 790, 292);
    }
    auto* clip = QXPicClippingNode::create("6005200032", false);
    fill(*clip);
    // Placed by its corner: 48 further each way is (1050, 292), which carries on the row of 790
    // and 920 in steps of 130.
    page.show(clip, "图片之内", 1002, 244);
}

const Page::Entry entry(10, "图片", {addPictures, addBars, addTexts, addFrames, addClipped});

}  // namespace
