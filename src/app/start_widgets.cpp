/*
 * Creates the nodes of the start scenes, sets them up and adds them to their parents. The returned
 * pointer lets the caller go on changing a node that is already in place.
 */
#include "app/start_widgets.h"

#include "widgets/controls/qx_normal_progress_timer.h"
#include "widgets/texts/qx_label.h"

engine::Sprite* app::addPicture(engine::Node* parent, const std::string& id, const engine::Vec2& position) {
    // Looked up before anything is created, so an unknown id leaves the parent unchanged.
    engine::Frame* frame = AtlasPicture::find(id);
    if (!frame) return nullptr;
    auto* picture = engine::Sprite::create(frame);
    picture->setPosition(position);
    parent->addChild(picture);
    return picture;
}

engine::ProgressTimer* app::addBar(engine::Node* parent, const std::string& id,
                                   const engine::Vec2& position) {
    auto* bar = QXNormalProgressTimer::create(id);
    bar->setFillStyle(1);
    bar->setPosition(position);
    parent->addChild(bar);
    return bar;
}

engine::Label* app::addText(engine::Node* parent, const std::string& text, int size,
                            const engine::Color3& color, const engine::Vec2& position, float anchor) {
    auto* label = QXLabel::create(false);
    label->setFontSize(size);
    label->setString(text);
    label->setColor(color);
    // Only the horizontal anchor is the caller's. With anchor 1 and position {300, 40} the text
    // ends at x = 300 and is centred on y = 40.
    label->setAnchorPoint({anchor, 0.5f});
    label->setPosition(position);
    parent->addChild(label);
    return label;
}
