#include "sandbox/gallery/gallery.h"

#include "base/clock.h"
#include "base/pictures.h"
#include "engine/color_layer.h"
#include "engine/log.h"
#include "engine/main_loop.h"
#include "item/qx_item_node.h"
#include "login/exit_game_ask_ui.h"
#include "login/login_link_ui.h"
#include "login/message_box_relink.h"
#include "lua/native.h"
#include "sandbox/gallery/rich_text_page.h"
#include "widgets/controls/qx_edit_box.h"
#include "widgets/controls/qx_lua_progress.h"
#include "widgets/controls/qx_menu.h"
#include "widgets/controls/qx_multi_hp_progress.h"
#include "widgets/controls/qx_normal_slider.h"
#include "widgets/dialogs/age16_tip_ui.h"
#include "widgets/dialogs/message_box_input_ui.h"
#include "widgets/dialogs/message_box_ui.h"
#include "widgets/dialogs/tool_tip.h"
#include "widgets/pictures/qx_anim_node.h"
#include "widgets/pictures/qx_lua_scale9_sprite.h"
#include "widgets/pictures/qx_pic_number.h"
#include "widgets/pictures/qx_slot_machine.h"
#include "widgets/pictures/qx_stretch_scale9_sprite.h"

using engine::Vec2;

constexpr engine::Color3 cream{255, 244, 191}, gray{170, 176, 190};
constexpr const char *emblem = "6005000001", *redBar = "6005000003", *blueBar = "6005000004",
                     *groove = "6005000002";

// What the widgets call, as they call a window's script.
static void tapped(unsigned handle) {
    Gallery::tell(engine::format("点击了控件 %u", handle));
}
static void valueChanged(unsigned handle, std::string value) {
    Gallery::tell(engine::format("控件 %u 变为 %s", handle, value.c_str()));
}

void Gallery::tell(const std::string& text) {
    if (auto* gallery = dynamic_cast<Gallery*>(engine::MainLoop::getInstance().getRunningScene()))
        gallery->m_told->setString(text);
}

bool Gallery::init() {
    if (!Scene::init()) return false;
    LuaControl::GetInstance()->RegFuncs(
        "Gallery", {{"tapped", lua::native<tapped>}, {"changed", lua::native<valueChanged>}});
    addChild(engine::ColorLayer::create({34, 40, 56, 255}), -1);
    addPictures();
    addBars();
    addTexts();
    addFrames();
    addControls();
    addSlots();
    addDialogs();
    addMoving();
    m_told = QXLabel::create(false);
    m_told->setFontSize(20);
    m_told->setColor(cream);
    m_told->setAnchorPoint({0, 0.5f});
    m_told->setPosition(30, 24);
    m_told->setString("请点击任意控件");
    addChild(m_told);
    return true;
}

void Gallery::heading(const std::string& text, float x, float y) {
    auto* label = engine::Label::create(text, 20);
    label->setAnchorPoint({0, 0.5f});
    label->setColor(cream);
    label->setPosition(x, y);
    addChild(label);
}

// The widget with its middle at a place, and a line below it.
void Gallery::show(engine::Node* widget, const std::string& caption, float x, float y) {
    widget->setPosition(x, y);
    addChild(widget);
    const float height = widget->getContentSize().height * widget->getScaleY();
    auto* label = engine::Label::create(caption, 14);
    label->setColor(gray);
    label->setPosition(x, y - height / 2 - 14);
    addChild(label);
}

void Gallery::addPictures() {
    heading("图片", 30, 696);
    struct Case {
        const char* caption;
        std::function<void(QXUISprite&)> change;
    };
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
    float x = 84;
    for (const Case& each : cases) {
        auto* picture = QXUISprite::create(emblem);
        each.change(*picture);
        picture->RegisterHandle();
        picture->setTouchLua("Gallery.tapped");
        show(picture, each.caption, x, 624);
        x += 124;
    }
}

void Gallery::addBars() {
    heading("进度条", 30, 536);
    struct Case {
        const char* caption;
        int style, share;
    };
    int column = 0;
    for (const Case& each :
         {Case{"从左 30%", 1, 30}, Case{"从右 60%", 3, 60}, Case{"空", 1, 0}, Case{"满", 1, 100}}) {
        auto* bar = QXNormalLuaProgress::create(redBar, groove, 230, 22, each.style);
        bar->SetProgressPercent(each.share, 100);
        show(bar, each.caption, 150 + column % 2 * 260, 500 - column / 2 * 52);
        ++column;
    }
    column = 0;
    for (const Case& each : {Case{"扫过 70%", 0, 70}, Case{"从下 50%", 2, 50}}) {
        auto* bar = QXNormalLuaProgress::create(emblem, "0", 72, 72, each.style);
        bar->SetProgressPercent(each.share, 100);
        show(bar, each.caption, 600 + column++ * 96, 486);
    }
    auto* shining = QXAdvLuaProgress::create(blueBar, "6005000011", 230, 22, 1);
    shining->SetProgressPercent(80, 100);
    show(shining, "带光效 80%", 870, 486);
}

void Gallery::addTexts() {
    heading("文字", 1030, 696);
    struct Case {
        const char* text;
        bool system, stroke;
        int size;
    };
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
        addChild(label);
        y -= 34;
    }
    for (int format : {0, 1, 2}) {
        auto* countdown = QXLabel::create(false);
        countdown->setFontSize(20);
        countdown->setAnchorPoint({0, 0.5f});
        countdown->RegisterHandle();
        countdown->ShowType(format);
        countdown->SetTime(format == 0 ? 93784 : 59, "Gallery.tapped");
        countdown->setPosition(1030 + (format == 0 ? 0 : 40 + format * 60), format == 0 ? y : y - 30);
        addChild(countdown);
    }
    heading("倒计时", 1030, y - 30);
}

void Gallery::addFrames() {
    heading("边框", 30, 386);
    const engine::Size sizes[] = {{72, 72}, {190, 104}, {150, 104}};
    const char* captions[] = {"最小", "平铺", "灰色"};
    float x = 40;
    for (int i = 0; i < 3; ++i) {
        auto* frame = QXLuaScale9Sprite::create();
        frame->loadPIR("6000100064");
        frame->setSizeEx(sizes[i]);
        frame->SetGray(i == 2);
        frame->RegisterHandle();
        frame->setTouchLua("Gallery.tapped");
        frame->setPosition(x, 262);
        addChild(frame);
        auto* caption = engine::Label::create(captions[i], 14);
        caption->setPosition(x + sizes[i].width / 2, 248);
        caption->setColor(gray);
        addChild(caption);
        x += sizes[i].width + 20;
    }
    auto* page = QXStretchScale9Sprite::create();
    page->loadPIR("6002900021");
    page->setContentSize({200, 110});
    page->RegisterHandle();
    page->setTouchLua("Gallery.tapped");
    show(page, "拉伸", 610, 317);
}

void Gallery::addControls() {
    heading("按钮、选择框、输入框", 740, 386);
    auto* button = QXNormalButton::CreateByPIR("6002900022");
    button->RegisterHandle();
    button->SetBtnText("按钮");
    button->SetLuaClickEvent("Gallery.tapped");
    show(button, "可点击", 810, 340);
    button = QXNormalButton::CreateByPIR("6002900022");
    button->SetBtnText("按钮");
    button->setEnabled(false);
    show(button, "停用", 960, 340);
    float x = 766;
    for (int i = 0; i < 3; ++i) {
        auto* box = QXNormalCheckBox::create();
        box->LoadByPIR("6002900017", "6002900019", "6002900020", "6005000005", "6005000006");
        box->SetText(i == 0 ? "未选" : i == 1 ? "已选" : "停用", 20, {255, 255, 255});
        box->setSelected(i > 0);
        box->setEnabled(i < 2);
        box->RegisterHandle();
        box->SetLuaClickEvent("Gallery.changed");
        box->setPosition(x, 276);
        addChild(box);
        x += 110;
    }
    auto* back = QXUISprite::create("6001200070");
    back->setPosition(1150, 340);
    back->setSize({220, 44});
    addChild(back);
    auto* edit = QXEditBox::create({190, 36}, nullptr);
    edit->setFontSize(20);
    edit->setInputMode(engine::EditBox::InputMode::singleLine);
    edit->setTextColor({255, 255, 255});
    edit->setPlaceholder("请输入 1 到 99");
    edit->RegisterHandle();
    edit->SetCheckNum(true, 1, 99);
    edit->SetLuaTextChangeEvent("Gallery.changed");
    show(edit, "输入框", 1150, 340);
}

void Gallery::addSlots() {
    heading("物品格", 30, 84);
    float x = 150;
    auto add = [&](const ItemDataInfo& item) {
        auto* slot = QXItemNode::create();
        if (item.m_dwTypeId) slot->initWithItem(&item);
        slot->RegisterHandle();
        slot->SetSingleClickLua("Gallery.tapped");
        slot->setPosition(x, 84);
        addChild(slot);
        x += 80;
        return slot;
    };
    ItemDataInfo item;
    add(item);
    add(item)->setBlock();
    item.m_dwTypeId = 1001;
    item.m_nNum = 25;
    add(item);
    item.m_dwTypeId = 1003;
    item.m_nNum = 1;
    constexpr int length = 60'000;
    add(item)->RunItemCD(length, static_cast<int>(getCurSysTime()) + length * 2 / 3);
}

// What counts, plays, rolls and drains. The slider sets the life of the bar, the menu rolls the wheel.
void Gallery::addMoving() {
    heading("动态", 600, 84);
    auto* sun = QXAnimNode::create();
    sun->loadPIRAnim("6005100030", 8, 0.08f);
    show(sun, "动画", 690, 90);

    std::vector<std::string> digits;
    for (int i = 0; i < 19; ++i) digits.push_back(getZPKImageName("6005100000", i));
    auto* number = QXPicNumber::create(digits);
    number->SetTime(3725, 0, "");
    show(number, "图片数字", 796, 84);

    auto* life = QXMultiHpProgress::create(redBar, 1, 2500, 0, 1, "6005000003,6005000004");
    life->SetProgressPercent(4500, 5000);
    show(life, "多层血条", 1000, 112);
    auto* slider = QXNormalSlider::create();
    slider->LoadByPIR("6005100020", "6005100021", "6005100022", "6005100023", "6005100024");
    slider->setPercent(90);
    slider->setSliderCallback([life](engine::Slider* moved, engine::Slider::Event) {
        life->SetProgressPercent(moved->getPercent() * 50, 5000);
    });
    show(slider, "滑块", 1000, 56);

    auto* wheel = QXSlotMachine::create("6005100000", 10, 0);
    wheel->SetSpeed(400);
    show(wheel, "转轮", 1156, 108);
    auto* menu = QXMenu::create("6000100064", 1, "Gallery.changed");
    menu->SetDistance(10, 10, 10, 10, 0, 6);
    for (int value : {3, 7}) {
        auto* button = menu->AddMenuBtn("6002900022", "6002900023", "6002900024",
                                        engine::format("转到 %d", value), {255, 255, 255}, value);
        button->setTouchCallback([=](engine::Control*, engine::TouchEvent event) {
            if (event != engine::TouchEvent::ended) return;
            menu->setVisible(false);
            wheel->SetEndValue(value);
            wheel->DoRun();
        });
    }
    menu->setVisible(false);
    menu->setPosition(1130, 130);
    addChild(menu, 1);
    auto* open = QXNormalButton::CreateByPIR("6002900022");
    open->SetBtnText("菜单");
    open->setTouchCallback([menu](engine::Control*, engine::TouchEvent event) {
        if (event == engine::TouchEvent::ended) menu->setVisible(true);
    });
    show(open, "弹出菜单", 1212, 46);
}

void Gallery::addDialogs() {
    heading("对话框", 30, 206);
    constexpr const char* message = "这是一条比较长的消息，用来看文字怎样换行，以及是否都在边框之内。";
    struct Case {
        const char* name;
        std::function<void()> open;
    };
    const Case cases[] = {
        {"一个按钮", [=] { MessageBoxUi::createWithOneBtn("提示", message, "确定")->show("box"); }},
        {"两个按钮",
         [=] {
             auto* box = MessageBoxUi::createWithTwoBtn("提示", message, "同意", "拒绝");
             box->SetWaitOK(5);
             box->okPressed().connect([] { tell("同意了"); });
             box->cancelPressed().connect([] { tell("拒绝了"); });
             box->show("box");
         }},
        {"带选择框",
         [] {
             auto* box = MessageBoxUi::createWithTwoBtnWithCheck("提示", "是否花费 100 元宝？", "确定",
                                                                 "取消", true, "今天不再提示");
             box->checkChanged().connect([](bool on) { tell(on ? "不再提示" : "继续提示"); });
             box->show("box");
         }},
        {"退出游戏", [] { ExitGameAskUI::create()->show("box"); }},
        {"连接进度", [] { LoginLinkUI::create(1, 0)->show("box"); }},
        {"重新连接", [] { MessageBoxReLink::create()->show("box"); }},
        {"适龄提示", [] { Age16TipUI::create()->show("box"); }},
        {"输入内容",
         [] {
             MessageBoxInputUI::create({"a.lua", "f", 0, "", "请输入名字", 0, 12})->show("box");
         }},
        {"浮动提示", [] { ToolTip::push("背包已满，请先整理", 2); }},
        {"富文本", [] { RichTextPage::create()->show("box"); }},
    };
    int i = 0;
    for (const Case& each : cases) {
        auto* button = QXNormalButton::CreateByPIR("6002900022");
        button->SetBtnText(each.name);
        button->SetQxBtnFontSize(18);
        button->setName(each.name);
        button->setTouchCallback([open = each.open](engine::Control*, engine::TouchEvent event) {
            if (event == engine::TouchEvent::ended) open();
        });
        button->setPosition(78 + i * 125, 160);
        addChild(button);
        ++i;
    }
}
