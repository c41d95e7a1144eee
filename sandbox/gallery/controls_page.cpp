// Buttons, boxes and what moves.
#include "base/pictures.h"
#include "engine/log.h"
#include "sandbox/gallery/page.h"
#include "widgets/controls/qx_button_ex.h"
#include "widgets/controls/qx_edit_box.h"
#include "widgets/controls/qx_menu.h"
#include "widgets/controls/qx_multi_hp_progress.h"
#include "widgets/controls/qx_normal_check_box.h"
#include "widgets/controls/qx_normal_slider.h"
#include "widgets/controls/qx_radio_button.h"
#include "widgets/pictures/qx_anim_node.h"
#include "widgets/pictures/qx_pic_number.h"
#include "widgets/pictures/qx_slot_machine.h"

namespace {

// Shows one kind of button in seven states. Each row of the table holds a caption and the one
// change that sets its button apart; the first changes nothing and serves for comparison.
void addButtons(Page& page) {
    page.heading("按钮", 30, 696);
    // Plain function pointers are enough, as none of the lambdas captures anything.
    const std::pair<const char*, void (*)(QXNormalButton&)> cases[] = {
        {"可点击", [](QXNormalButton&) {}},
        {"按下", [](QXNormalButton& button) { button.setHighlighted(true); }},
        {"停用", [](QXNormalButton& button) { button.setEnabled(false); }},
        {"闪烁", [](QXNormalButton& button) { button.PlayFlashBtn(true); }},
        {"带标记",
         [](QXNormalButton& button) {
             // What the mark looks like and where it sits is set before it is shown.
             button.SetTipInfo("6005200030", 114, 26, false), button.ShowTip(true);
         }},
        {"带动画", [](QXNormalButton& button) { button.SetTipInfo("6005000011", 114, 26, true); }},
        {"按住可拖动", [](QXNormalButton& button) { button.SetCanCarry(true); }},
    };
    float x = 90;
    for (const auto& [caption, change] : cases) {
        auto* button = QXNormalButton::CreateByPIR("6002900022");
        button->RegisterHandle();
        button->SetBtnText("按钮");
        button->setTitleColorP({255, 214, 0});
        // The name under which Gallery::init registers the function; a handler named here has to
        // be registered there.
        button->SetLuaClickEvent("Gallery.tapped");
        // After the common settings, so that a case may override them.
        change(*button);
        page.show(button, caption, x, 640);
        x += 150;
    }
}

// The same scheme for the other class of button: five cases, from 80 to 576 across.
void addPictureButtons(Page& page) {
    page.heading("图片按钮", 30, 450);
    const std::pair<const char*, void (*)(QXButtonEx&)> cases[] = {
        {"可点击", [](QXButtonEx&) {}},
        {"按下", [](QXButtonEx& button) { button.setHighlighted(true); }},
        {"停用", [](QXButtonEx& button) { button.setEnabled(false); }},
        {"冷却", [](QXButtonEx& button) { button.setCDTimeMask("6005200031"), button.setCDTime(20, 13); }},
        {"可拖动", [](QXButtonEx& button) { button.setTouchMove(true); }},
    };
    float x = 80;
    for (const auto& [caption, change] : cases) {
        auto* button = QXButtonEx::create("6005200032");
        button->setLuaClickEvent("Gallery.changed");
        change(*button);
        page.show(button, caption, x, 380);
        x += 124;
    }
}

// Three groups share one line and the running `x`: the boxes stand at 50, 160 and 270, the radio
// buttons at 440, 560 and 680, and the input field has its own place at 1000.
void addChoices(Page& page) {
    page.heading("选择框、单选、输入框", 30, 560);
    float x = 50;
    for (int i = 0; i < 3; ++i) {
        auto* box = QXNormalCheckBox::create();
        box->LoadByPIR("6002900017", "6002900019", "6002900020", "6005000005", "6005000006");
        box->SetText(i == 0 ? "未选" : i == 1 ? "已选" : "停用", 20, {255, 255, 255});
        // Box 0 is off, box 1 is on, and box 2 is on but disabled, so both conditions together
        // give the three captions.
        box->setSelected(i > 0);
        box->setEnabled(i < 2);
        box->RegisterHandle();
        box->SetLuaClickEvent("Gallery.changed");
        box->setPosition(x, 510);
        page.addChild(box);
        x += 110;
    }
    // The group creates the radio buttons and ties them together, but the page still has to add
    // each of them, and the group itself, as its children.
    auto* group = QXRadioButtonGroup::create();
    group->RegisterHandle();
    group->SetLua("Gallery.changed");
    page.addChild(group);
    for (const char* text : {"战士", "法师", "停用"}) {
        x += 120;
        QXRadioButton* radio = group->AddOneRadio("6005200000", "6005200001", "6005200003", "6005200002",
                                                  "6005200003", x - 60, 510, true);
        radio->SetFontSizeAndColor(20, {255, 255, 255});
        radio->SetString(text);
        page.addChild(radio);
    }
    // Counted from 0: the third button, whose caption says that it is disabled.
    group->getButton(2)->setEnabled(false);
    // The background of the input field, added first so that it lies beneath. At 220 by 44 around
    // 190 by 36 it leaves 15 at the sides and 4 above and below.
    auto* back = QXUISprite::create("6001200070");
    back->setPosition(1000, 510);
    back->setSize({220, 44});
    page.addChild(back);
    auto* edit = QXEditBox::create({190, 36}, nullptr);
    edit->setFontSize(20);
    edit->setInputMode(engine::EditBox::InputMode::singleLine);
    edit->setTextColor({255, 255, 255});
    edit->setPlaceholder("请输入 1 到 99");
    edit->RegisterHandle();
    // The same limits as in the placeholder; change both together.
    edit->SetCheckNum(true, 1, 99);
    edit->SetLuaTextChangeEvent("Gallery.changed");
    page.show(edit, "输入框", 1000, 510);
}

// What counts, plays, rolls and drains. The slider sets the life of the bar, the menu rolls the wheel.
void addMoving(Page& page) {
    page.heading("动态", 30, 280);
    auto* sun = QXAnimNode::create();
    sun->loadPIRAnim("6005100030", 8, 0.08f);
    page.show(sun, "动画", 70, 200);

    std::vector<std::string> digits;
    // Nineteen names, for the images 0 to 18 of one picture.
    for (int i = 0; i < 19; ++i) digits.push_back(getZPKImageName("6005100000", i));
    auto* number = QXPicNumber::create(digits);
    number->SetTime(3725, 0, "");
    page.show(number, "", 220, 190);
    page.caption("图片数字", 220, 158);

    auto* life = QXMultiHpProgress::create("6005000003", 1, 2500, 0, 1, "6005000003,6005000004");
    // 4500 of 5000 is 90 percent, the value at which the slider below starts.
    life->SetProgressPercent(4500, 5000);
    page.show(life, "多层血条", 480, 224);
    auto* slider = QXNormalSlider::create();
    slider->LoadByPIR("6005100020", "6005100021", "6005100022", "6005100023", "6005100024");
    slider->setPercent(90);
    // Set after the slider's first value, with which the bar already agrees. A percent is worth 50
    // points of life, so 90 gives 4500 and 100 the full 5000. The bar is captured as a bare
    // pointer and has to live as long as the slider.
    slider->setSliderCallback([life](engine::Slider* moved, engine::Slider::Event) {
        life->SetProgressPercent(moved->getPercent() * 50, 5000);
    });
    page.show(slider, "滑块", 480, 164);

    auto* wheel = QXSlotMachine::create("6005100000", 10, 0);
    wheel->SetSpeed(400);
    page.show(wheel, "", 700, 200);
    page.caption("转轮", 700, 158);
    auto* menu = QXMenu::create("6000100064", 1, "Gallery.changed");
    menu->SetDistance(10, 10, 10, 10, 0, 6);
    for (int value : {3, 7}) {
        auto* button = menu->AddMenuBtn("6002900022", "6002900023", "6002900024",
                                        engine::format("转到 %d", value), {255, 255, 255}, value);
        // Captures copies: `value` belongs to one turn of the loop, and the local pointers are
        // gone when the function returns, long before a tap.
        button->setTouchCallback([=](engine::Control*, engine::TouchEvent event) {
            // Only the lifting of the finger counts; otherwise a single tap would start the wheel
            // at the touch already.
            if (event != engine::TouchEvent::ended) return;
            menu->setVisible(false);
            // The wheel has to know where to stop before it starts.
            wheel->SetEndValue(value);
            wheel->DoRun();
        });
    }
    // Hidden until the button below shows it; choosing an entry hides it again.
    menu->setVisible(false);
    menu->setPosition(900, 160);
    // Order 1 keeps the open menu above its neighbours, which it overlaps.
    page.addChild(menu, 1);
    auto* open = QXNormalButton::CreateByPIR("6002900022");
    open->SetBtnText("菜单");
    open->setTouchCallback([menu](engine::Control*, engine::TouchEvent event) {
        if (event == engine::TouchEvent::ended) menu->setVisible(true);
    });
    page.show(open, "弹出菜单", 830, 200);
}

// The gallery finds the page through Page::Entry::all() and calls these functions in this order,
// each time on a new page.
const Page::Entry entry(20, "控件", {addButtons, addChoices, addPictureButtons, addMoving});

}  // namespace
