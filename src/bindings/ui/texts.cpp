// Texts: labels, links, and rich texts.
#include "base/text.h"
#include "bindings/binding.h"
#include "bindings/ui/ui.h"
#include "item/item_data_info.h"
#include "widgets/texts/qx_rich_text.h"

namespace {

using engine::Color3;
using Horizontal = engine::Label::Horizontal;
using Vertical = engine::Label::Vertical;
using AnyLabel = lua::OneOf<QXLabel, QXBMLabel>;

constexpr int leastFontSize = 10;

// Labels.

void setBox(QXLabel& label, const engine::Size& size) {
    label.setHorizontalAlignment(Horizontal::left);
    label.setDimensions(size);
}

template <Origin origin>
int createLabel(engine::Node& parent, const std::string& name, int, int x, int y, lua::Length width,
                lua::Length height, int, lua::Flag systemFont) {
    auto* label = QXLabel::create(systemFont);
    label->setFontSize(20);
    label->setAnchorPoint({0, 0.5f});
    if (width >= 1 && height >= 1) setBox(*label, engine::Size(width, height));
    if (origin == Origin::window) label->setString("AAA");  // placed by the height of a line
    const int handle = bindings::add(*label, parent, name, origin, x, y);
    label->setString("");
    return handle;
}

int createBitmapLabel(engine::Node& parent, const std::string& name, const std::string& font, int x, int y) {
    auto* label = font.empty() ? nullptr : QXBMLabel::create(font);
    if (!label) return 0;
    label->setAnchorPoint({0, 0.5f});
    label->setString("888");  // placed by the height of a line
    bindings::place(*label, parent, Origin::window, x, y);
    label->setString("");
    return label->joinWindow(parent, name);
}

int setText(AnyLabel label, std::string text) {
    replace_str(text, "\\n", "\n");
    label.visit([&](engine::Label& found) { found.setString(text); });
    return 1;
}

std::string getText(AnyLabel label) {
    std::string text;
    label.visit([&](const engine::Label& found) { text = found.getString(); });
    return text;
}

void setSize(QXLabel& label, lua::Length width, lua::Length height) {
    constexpr int leastSide = 5;
    setBox(label, engine::Size(std::max<int>(width, leastSide), std::max<int>(height, leastSide)));
}

// A box grows to hold a line of the game's font.
void setFontSize(QXLabel& label, lua::FontSize size) {
    label.setFontSize(std::max<int>(size, leastFontSize));
    const engine::Size box = label.getBox();
    const float line = label.Label::getFontSize();
    if (!label.hasSystemFont() && box.height > 0 && box.height < line) label.setDimensions({box.width, line});
}

void setLineHeight(QXLabel& label, lua::Length height) {
    const float least = label.hasSystemFont() ? label.Label::getFontSize() : QXLabel::defaultFontSize;
    label.setLineHeight(std::max<float>(height, least));
}

void center(QXLabel& label) {
    label.setAlignment(Horizontal::center, Vertical::center);
}

void setAlignment(QXLabel& label, int side) {
    label.setAlignment(side == 0   ? Horizontal::left
                       : side == 1 ? Horizontal::center
                                   : Horizontal::right,
                       Vertical::center);
}

void countDown(QXLabel& label, int seconds, int format, const std::string& endFunction) {
    label.ShowType(format);
    label.SetTime(seconds, endFunction);
}

// Links.

int createLink(engine::Node& parent, const std::string& name, lua::FontSize fontSize, Color3 color,
               Color3 hoverColor, const std::string& text, int look, const std::string& function,
               const std::string& value) {
    auto* link = TouchText::create();
    link->SetUseNPC(false);
    link->CreateLineFont(std::max<int>(fontSize, leastFontSize));
    link->SetLineFontColor(color, hoverColor);
    link->SetLineShowWord(text, look);
    link->SetLineLuaEvent(function, value);
    return link->joinWindow(parent, name);
}

lua::Record getLinkedItem(TouchText* link) {
    const ItemDataInfo& item = lua::orDefault(link ? link->GetTipData() : nullptr);
    return {{"ItemID", item.m_n64Serial}, {"ItemTypeID", item.m_dwTypeId}, {"Type", item.m_nEquip}};
}

// Rich texts.

int createRich(engine::Node& parent, const std::string& name, lua::FontSize fontSize, Color3 color,
               lua::Length width, int horizontal, int vertical) {
    constexpr int leastWidth = 10;
    const auto checked = [](int side) { return side >= 0 && side <= 2 ? side : 0; };
    auto* text =
        QxRichText::create(color, std::max<int>(fontSize, leastFontSize), std::max<int>(width, leastWidth));
    if (!text) return 0;
    text->SetUseNPC(false);
    text->SetDir(checked(horizontal), checked(vertical));
    return text->joinWindow(parent, name);
}

void setLineDistance(QxRichText& text, lua::FineLength distance) {
    text.SetLineDis(std::max<float>(0.f, distance));
}

constexpr std::initializer_list<LuaEntry> functions = {
    {"Nivra_CreateStatic", lua::native<createLabel<Origin::engine>>},
    {"CreateStatic", lua::native<createLabel<Origin::window>>},
    {"CreateBMStatic", lua::native<createBitmapLabel>},
    {"StaticSetText", lua::native<setText>},
    {"StaticGetText", lua::native<getText>, "P_StaticGetText"},
    {"StaticSetColor", lua::method<&QXLabel::setColor, QXLabel>, "P_StaticSetColor"},
    {"StaticSetColorEX", lua::method<&QXLabel::setColorEx>, "P_StaticSetColorEX"},
    {"StaticSetStroke", lua::method<&QXLabel::SetStroke>},
    {"StaticSetSize", lua::native<setSize>, "P_StaticSetSize"},
    {"StaticSetFontSize", lua::native<setFontSize>, "P_StaticSetFontSize"},
    {"StaticSetLineHight", lua::native<setLineHeight>},
    {"StaticSetFontCenter", lua::native<center>},
    {"StaticSetHAlignment", lua::native<setAlignment>},
    {"StaticSetTime", lua::native<countDown>, "P_StaticSetTime"},
    {"StaticResetTime", lua::method<&QXLabel::setRunTime>, "P_StaticResetTime"},
    {"StaticStopTime", lua::method<&QXLabel::StopTime>},
    {"StaticPlayAgainTime", lua::method<&QXLabel::PlayAgain>},
    {"StaticSetShowType", lua::method<&QXLabel::ShowType>, "P_StaticSetShowType"},
    {"StaticSetTimeEvent", lua::method<&QXLabel::SetEvent>, "P_StaticSetTimeEvent"},
    {"LineWordCreate", lua::native<createLink>, "P_LineWordCreate"},
    {"LineWordChangeInfo", lua::method<&TouchText::SetLineShowWord>, "P_LineWordChangeInfo"},
    {"LineWordChangeLua", lua::method<&TouchText::SetLineLuaEvent>, "P_LineWordChangeLua"},
    {"LineWordSetItemData", lua::method<&TouchText::InitWithCode>},
    {"LineWordGetItemData", lua::native<getLinkedItem>, "P_LineWordGetItemData"},
    {"RichStaticCreate", lua::native<createRich>, "P_RichStaticCreate"},
    {"RichStaticChageLineDis", lua::native<setLineDistance>, "P_RichStaticChageLineDis"},
    {"RichStaticDrawBack", lua::method<&QxRichText::SetAutoDrawBack>, "P_RichStaticDrawBack"},
    {"RichStaticLimitLenth", lua::method<&QxRichText::SetLimitLenth>, "P_RichStaticLimitLenth"},
    {"RichStaticSetString", lua::method<&QxRichText::setString>, "P_RichStaticSetString"},
    {"RichStaticAddString", lua::method<&QxRichText::AddString>, "P_RichStaticAddString"},
    {"RichStaticGetString", lua::method<&QxRichText::getString>, "P_RichStaticGetString"},
};

}  // namespace

void registerTextFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_UI", functions);
}
