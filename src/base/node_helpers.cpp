#include "base/node_helpers.h"

#include "engine/frame_cache.h"
#include "engine/view.h"

using engine::Node;
using engine::Rect;
using engine::Vec2;

void GetWinDirPos(int& x, int& y, int point) {
    auto size = engine::View::getInstance().getWindowSize();
    int place = point >= 0 && point <= 7 ? point : 8;
    x = static_cast<int>(size.width * (place % 3) / 2);
    y = static_cast<int>(size.height * (2 - place / 3) / 2);
}

engine::Frame* GetPIRPicA(const std::string& id) {
    auto& cache = engine::FrameCache::getInstance();
    std::string atlas = "rawImg/" + id.substr(0, 5) + ".plist";
    if (cache.isLoaded(atlas)) return nullptr;
    cache.load(atlas);
    return cache.find(id + ".png");
}

engine::EditBox* createInputWithContent(const Node* node, float fontSize, bool useNodeSize) {
    if (!node) return nullptr;
    auto* input = engine::EditBox::create(node->getContentSize());
    input->setFontSize(fontSize);
    input->setInputMode(useNodeSize ? engine::EditBox::InputMode::any
                                    : engine::EditBox::InputMode::singleLine);
    input->setPosition(node->getPosition());
    input->setAnchorPoint(node->getAnchorPoint());
    return input;
}

static engine::ProgressTimer* makeBar(engine::Sprite* picture, bool forward, const Vec2& changeRate) {
    if (!picture) return nullptr;
    Vec2 position = picture->getPosition(), anchor = picture->getAnchorPoint();  // the timer changes them
    auto* bar = engine::ProgressTimer::create(picture);
    bar->setType(engine::ProgressTimer::Type::bar);
    bar->setMidpoint({0, 0});
    bar->setBarChangeRate(changeRate);
    bar->setPosition(position);
    bar->setAnchorPoint(anchor);
    bar->setReverseDirection(!forward);
    bar->setPercentage(50);
    return bar;
}

engine::ProgressTimer* initHProgressBarWithSprite(engine::Sprite* picture, bool forward) {
    return makeBar(picture, forward, {1, 0});
}

engine::ProgressTimer* initVProgressBarWithSprite(engine::Sprite* picture, bool forward) {
    return makeBar(picture, forward, {0, 1});
}

engine::Sprite* addGray(engine::Sprite* picture) {
    return picture;
}

engine::Sprite* removeGray(engine::Sprite* picture) {
    return picture;
}

engine::Action* createMoveTo(const Vec2& from, const Vec2& to, int mode) {
    float seconds = from.distance(to) / 1000;
    auto* move = engine::MoveTo::create(seconds, to);
    if (mode != 1 && mode != 2) return move;
    return engine::Together::create({move, engine::FadeTo::out(seconds)});
}

bool isTouchOnNodeContent(const Node* node, const engine::Touch* touch, bool fromAnchor) {
    if (!node || !touch) return false;
    Vec2 place = fromAnchor ? node->toNodeFromAnchor(touch->location) : node->toNode(touch->location);
    return Rect({}, node->getContentSize()).contains(place);
}

bool isTouchOnNodeCustom(const engine::Control* control, const engine::Touch* touch, bool fromAnchor) {
    return isTouchOnNodeContent(control, touch, fromAnchor);
}

bool IsInFrame(const engine::Touch& touch, const Node* sprite, Vec2& point) {
    if (!sprite) return false;
    auto size = sprite->getContentSize();
    Vec2 anchor = sprite->getAnchorPoint();
    point = sprite->toNodeFromAnchor(touch.location);
    return Rect({-anchor.x * size.width, -anchor.y * size.height}, size).contains(point);
}

static bool isInTriangle(const Vec2& a, const Vec2& b, const Vec2& c, const Vec2& point) {
    if ((b - a).cross(c - a) == 0) return false;
    float ab = (b - a).cross(point - a), bc = (c - b).cross(point - b), ca = (a - c).cross(point - c);
    return (ab >= 0 && bc >= 0 && ca >= 0) || (ab <= 0 && bc <= 0 && ca <= 0);
}

bool PointInThisPolygon(const engine::Polygon& polygon, const Vec2& point) {
    const auto& corners = polygon.triangles;
    for (size_t i = 0; i + 2 < corners.size(); i += 3) {
        const auto& at = polygon.vertices;
        if (std::max({corners[i], corners[i + 1], corners[i + 2]}) >= at.size()) continue;
        if (isInTriangle(at[corners[i]], at[corners[i + 1]], at[corners[i + 2]], point)) return true;
    }
    return false;
}

static std::function<Node*()>& windowScene() {
    static auto* find = new std::function<Node*()>([] { return nullptr; });
    return *find;
}

void base::setWindowScene(std::function<Node*()> find) {
    windowScene() = std::move(find);
}

Node* getUiNode(int tag) {
    Node* scene = windowScene()();
    return scene ? scene->getChildByTag(tag) : nullptr;
}

bool isUiOpen(int tag) {
    return tag != -1 && getUiNode(tag) != nullptr;
}
