/*
 * Builds a scene with a tab for each page entry and shows one page at a time. A tap on a tab leads
 * to open(), which removes the old page and lets the entry's parts fill a new one. The script
 * functions are registered before the first page opens, since its widgets call them by name; they
 * report through Page::tell.
 */
#include "sandbox/gallery/gallery.h"

#include "engine/color_layer.h"
#include "engine/log.h"
#include "lua/native.h"
#include "widgets/controls/qx_normal_button.h"

// What the widgets call, as they call a window's script.
static void tapped(unsigned handle) {
    Page::tell(engine::format("点击了控件 %u", handle));
}
static void valueChanged(unsigned handle, std::string value) {
    Page::tell(engine::format("控件 %u 变为 %s", handle, value.c_str()));
}

bool Gallery::init() {
    if (!Scene::init()) return false;
    script_luac& script = *LuaControl::GetInstance();
    script.RegFuncs("Gallery", {{"tapped", lua::native<tapped>}, {"changed", lua::native<valueChanged>}});
    script.DoLuaDataInfo("function richLink(...) Gallery.changed(...) end");
    addChild(engine::ColorLayer::create({34, 40, 56, 255}), -1);

    const auto& entries = Page::Entry::all();
    // Tabs share 1220 units but are at most 130 wide: nine get 130, ten get 122. At least one
    // entry has to exist, as the first is opened below.
    const float width = std::min(130.f, std::floor(1220.f / entries.size()));
    for (size_t i = 0; i < entries.size(); ++i) {
        auto* tab = QXNormalButton::CreateByPIR("6005200010");
        tab->setBtnContentSize({width - 6, 34});
        tab->SetQxBtnFontSize(18);
        tab->SetBtnText(entries[i]->title);
        tab->setPosition(27 + width * (i + 0.5f), 56);
        // The pointer to the entry is copied, because `i` is gone by the time of the tap.
        tab->setTouchCallback([this, entry = entries[i]](engine::Control*, engine::TouchEvent event) {
            if (event == engine::TouchEvent::ended) open(*entry);
        });
        addChild(tab);
    }
    m_told = engine::Label::create("", 18);
    m_told->setColor({255, 244, 191});
    m_told->setAnchorPoint({0, 0.5f});
    m_told->setPosition(30, 20);
    addChild(m_told);
    open(*entries.front());
    return true;
}

const Page& Gallery::open(const Page::Entry& entry) {
    removeChild(m_page);
    addChild(m_page = engine::make<Page>());
    for (auto part : entry.parts) part(*m_page);
    tell("请点击任意控件");
    return *m_page;
}
