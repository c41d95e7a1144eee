// Pages with tabs.
#include "bindings/binding.h"
#include "bindings/ui/ui.h"
#include "widgets/controls/qx_radio_button.h"
#include "widgets/lists/qx_tab_frame_ui.h"

namespace {

template <Origin origin>
int createTabs(engine::Node& parent, const std::string& name, lua::PictureKey back, lua::FineLength width,
               lua::FineLength height, int side, const std::string& changeFunction, int x, int y) {
    const engine::Size size{std::max<float>(10.f, width), std::max<float>(10.f, height)};
    return bindings::add(*QXTabFrameUI::create(back.id, size, side, changeFunction), parent, name, origin, x,
                         y);
}

int addPage(QXTabFrameUI& tabs, const std::string& name, lua::PictureKey picture, const std::string& text,
            lua::FontSize fontSize, engine::Color3 color) {
    unsigned buttonHandle = 0;
    QXListNode* page = tabs.AddOnePage(picture.id, picture.plus(2), picture.plus(3), picture.plus(2),
                                       picture.plus(3), text, fontSize, color, buttonHandle);
    CppLua::getInstance().find<QXRadioButton>(buttonHandle)->joinWindow(tabs, name + "(Btn)");
    return page->joinWindow(tabs, name);
}

void turnToPage(QXTabFrameUI& tabs, int index) {
    tabs.StopPlaySoundOnce();
    tabs.TurnToPage(index);
}

int getPage(QXTabFrameUI& tabs, int index) {
    return bindings::handleOf(tabs.GetListNode(index));
}

int getButton(QXTabFrameUI& tabs, int index) {
    return bindings::handleOf(tabs.GetPageBtn(index));
}

constexpr std::initializer_list<LuaEntry> functions = {
    {"Nivra_TabCreate", lua::native<createTabs<Origin::engine>>, "Nivra_P_QXTabCreate"},
    {"TabCreate", lua::native<createTabs<Origin::window>>, "P_QXTabCreate"},
    {"TabAddOnePage", lua::native<addPage>, "P_QXTabAddOnePage"},
    {"TabChangePage", lua::native<turnToPage>, "P_QXTabChangePage"},
    {"TabGetPage", lua::native<getPage>, "P_QXTabGetPage"},
    {"TabGetBtn", lua::native<getButton>},
    {"TabSetBtnDistance", lua::method<&QXTabFrameUI::SetBtnOffset>, "P_QXTabSetBtnDistance"},
    {"TabSetBacksetOpacity", lua::method<&QXTabFrameUI::SetBacksetOpacity>, "P_QXTabSetBacksetOpacity"},
    {"TabSetBtnEnable", lua::method<&QXTabFrameUI::SetBtnEnable>, "P_QXTabSetBtnEnable"},
    {"TabSetTextPos", lua::method<&QXTabFrameUI::SetBtnTextPos>},
};

}  // namespace

void registerTabFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_UI", functions);
}
