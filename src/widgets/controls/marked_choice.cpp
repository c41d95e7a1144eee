/*
 * Gives a mark control its five pictures and a caption, and tells whether a point is on the
 * caption or on a linked node. The pictures should be loaded first, since the caption is placed by
 * their size. The caption is made at the first use of caption(), so a control without text has
 * none.
 */
#include "widgets/controls/marked_choice.h"

#include <cmath>

#include "widgets/cpp_lua.h"

MarkedChoice::MarkedChoice(engine::MarkControl& control)
    : m_control(control),
      m_pictures(control,
                 [&control](const StatePictures::Frames& frames) {
                     // The control is held by reference here and in m_control, so it must outlive
                     // this object.
                     control.setPictures(frames[0], frames[1], frames[2], frames[3], frames[4]);
                 },
                 {10, 10}) {
    control.setPressZoom(0);
}

void MarkedChoice::LoadByPIR(const std::string& back, const std::string& backSelected,
                             const std::string& cross, const std::string& backDisabled,
                             const std::string& crossDisabled) {
    m_pictures.load({back, backSelected, cross, backDisabled, crossDisabled});
}

void MarkedChoice::AddCacheInfo(const std::string& back, const std::string& backSelected,
                                const std::string& cross, const std::string& backDisabled,
                                const std::string& crossDisabled) {
    m_pictures.use({back, backSelected, cross, backDisabled, crossDisabled});
}

QXLabel& MarkedChoice::caption() {
    if (!m_caption) {
        m_caption = QXLabel::create(false);
        m_caption->setAnchorPoint({0, 0.5f});
        // Cuts down to an even whole number: 37.5 becomes 37, then 18 * 2 = 36.
        auto even = [](float value) { return static_cast<float>(static_cast<int>(value) / 2 * 2); };
        m_caption->setPosition(even(m_pictures.getSize().width + 10), even(m_pictures.getSize().height / 2));
        m_control.addChild(m_caption);
    }
    return *m_caption;
}

void MarkedChoice::SetFontSizeAndColor(int fontSize, const engine::Color3& color) {
    caption().setFontSize(fontSize);
    caption().setColor(color);
}

void MarkedChoice::SetStringEx(const std::string& text, int x, int fromTop) {
    // caption() must run first, since on its first use it sets a position of its own, which the
    // next line replaces.
    caption().setString(text);
    caption().setPosition(x, std::trunc(m_pictures.getSize().height - fromTop));
}

bool MarkedChoice::isOnTextOrLink(const engine::Vec2& world) const {
    if (m_caption && m_caption->hitText(world)) return true;
    const CppLua& lua = CppLua::getInstance();
    engine::Node* linked = lua.cast<engine::Node>(m_linked.get());
    if (!linked) return false;
    if (const auto* label = lua.cast<QXLabel>(linked)) return label->hitText(world);
    const engine::Size size = linked->getContentSize();
    // The area is twice the node's height, with half a height added below and above: a node 20
    // high takes points from -10 to 30.
    return engine::Rect(0, -size.height / 2, size.width, size.height * 2).contains(linked->toNode(world));
}
