#include "app/start_widgets.h"

#include "engine/frame_cache.h"

using engine::FrameCache;

void app::loadAtlas(const std::string& list) {
    if (!FrameCache::getInstance().isLoaded(list)) FrameCache::getInstance().load(list);
}

// The first five digits name the atlas.
static engine::Sprite* createPicture(const std::string& id) {
    app::loadAtlas("rawImg/" + id.substr(0, 5) + ".plist");
    engine::Frame* frame = FrameCache::getInstance().find(id + ".png");
    return frame ? engine::Sprite::create(frame) : nullptr;
}

engine::Sprite* app::addPicture(engine::Node* parent, const std::string& id, const engine::Vec2& position) {
    engine::Sprite* picture = createPicture(id);
    if (!picture) return nullptr;
    picture->setPosition(position);
    parent->addChild(picture);
    return picture;
}

engine::ProgressTimer* app::addBar(engine::Node* parent, const std::string& id,
                                   const engine::Vec2& position) {
    auto* bar = engine::ProgressTimer::create();
    bar->setPicture(createPicture(id));
    bar->setType(engine::ProgressTimer::Type::bar);
    bar->setMidpoint({0, 0});
    bar->setBarChangeRate({1, 0});
    bar->setPosition(position);
    parent->addChild(bar);
    return bar;
}

engine::Label* app::addText(engine::Node* parent, const std::string& text, float size,
                            const engine::Color3& color, const engine::Vec2& position, float anchor) {
    auto* label = engine::Label::create(text, size);
    label->setColor(color);
    label->setAnchorPoint({anchor, 0.5f});
    label->setPosition(position);
    parent->addChild(label);
    return label;
}
