// Buttons that open each of the dialogs.
#include "login/exit_game_ask_ui.h"
#include "login/login_link_ui.h"
#include "login/message_box_relink.h"
#include "sandbox/gallery/page.h"
#include "widgets/cpp_lua.h"
#include "widgets/dialogs/age16_tip_ui.h"
#include "widgets/dialogs/message_box_input_ui.h"
#include "widgets/dialogs/message_box_ui.h"
#include "widgets/dialogs/qx_flash_man_layer.h"
#include "widgets/dialogs/tool_tip.h"
#include "widgets/pictures/qx_lua_scale9_sprite.h"
#include "widgets/qx_layer.h"
#include "widgets/scene_order.h"

namespace {

// Puts nine openers on one line, from 90 to 1130 across. A dialog is created only when its button
// is tapped, so each tap shows a new one in its first state.
void addDialogs(Page& page) {
    page.heading("对话框", 30, 696);
    // A pointer to a literal, which outlives this function, so the lambdas may copy it and use it
    // much later.
    constexpr const char* message = "这是一条比较长的消息，用来看文字怎样换行，以及是否都在边框之内。";
    struct Case {
        const char* name;
        // Not a plain function pointer, since some of the cases capture `message`.
        std::function<void()> open;
    };
    const Case cases[] = {
        {"一个按钮", [=] { MessageBoxUi::createWithOneBtn("提示", message, "确定")->show("box"); }},
        {"两个按钮",
         [=] {
             auto* box = MessageBoxUi::createWithTwoBtn("提示", message, "同意", "拒绝");
             box->SetWaitOK(5);
             // Both answers are connected before the box is shown, so neither can be missed.
             box->okPressed().connect([] { Page::tell("同意了"); });
             box->cancelPressed().connect([] { Page::tell("拒绝了"); });
             box->show("box");
         }},
        {"带选择框",
         [] {
             auto* box = MessageBoxUi::createWithTwoBtnWithCheck("提示", "是否花费 100 元宝？", "确定",
                                                                 "取消", true, "今天不再提示");
             box->checkChanged().connect([](bool on) { Page::tell(on ? "不再提示" : "继续提示"); });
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
    };
    float x = 90;
    for (const Case& each : cases) {
        page.addOpener(each.name, x, 640, each.open);
        x += 130;
    }
}

// As a server lays it out.
void openNpcDialog() {
    QXLayer* window = openScriptWindow("box");
    auto* frame = QXLuaScale9Sprite::create();
    frame->loadPIR("6000100064");
    // The size appears again in FramePosSize below; the two have to agree.
    frame->setSize({560, 300});
    frame->joinWindow(*window, "frame");
    window->setMainFrame(frame);
    // One string, joined from literals: each bracket holds a name and its values, separated by
    // commas. The link at the end names `richLink`, a script function that Gallery::init defines
    // and that passes its arguments on to Gallery.changed.
    window->SetNpcUISet(
        "[FramePosSize=0,0,560,300][NPCImage=6005000001,24,30][ListFrame=140,30,396,240,40,120]"
        "[RichText=22,#FFF4BF,380,0,0,8,6,王掌柜：]"
        "[RichText=18,#FFFFFF,380,0,0,8,44,"
        "客官远道而来，小店的药材都是今早才到的。海上风浪大，出门之前多带几瓶总没有错。"
        "</n></n><TouchText;Colour2=#66FF66;Size=18;Name=看看货物;LuaEvent=richLink;LuaValue=货物;>]");
    // Builds the contents from the description, so it has to follow SetNpcUISet.
    window->CreateNPCUI();
    // The effect is switched on before it is asked to play.
    window->SetOpenFlash(true);
    window->FlashOpen();
}

void addWindows(Page& page) {
    page.heading("窗口与新手引导", 30, 560);
    // Kept because the guide below points at this button.
    engine::Node* target = page.addOpener("人物对话", 90, 504, openNpcDialog);
    page.addOpener("引导", 220, 504, [&page, target] {
        // The guide becomes a child of the gallery, not of the page, so that its order counts
        // against the page as a whole. The parent is looked up at the tap, when the page has long
        // been added.
        page.getParent()->addChild(QXFlashManLayer::create(target, 200, 0.8f, "Gallery.tapped"),
                                   SceneOrder::spotlight, "box");
    });
}

// Both functions run anew whenever the tab is opened.
const Page::Entry entry(80, "对话框", {addDialogs, addWindows});

}  // namespace
