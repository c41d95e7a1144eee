/*
 * Plays the frames of an animation, or shows one atlas picture, on a sprite that can be tapped.
 * load fills m_frames and the timing; after that either update advances by elapsed time, or
 * updateBody copies the frame number of a creature. Both draw through showFrame and finish through
 * end, which tells the listener. Atlas pictures take another way, through m_picture and
 * showPicture, and don't use m_frames.
 */
#include "widgets/pictures/c_lua_node.h"

#include <cmath>

#include "engine/log.h"
#include "lua/script.h"
#include "resource/zpk_data.h"
#include "resource/zq_animation_cache.h"
#include "widgets/cpp_lua.h"
#include "widgets/game.h"

// The distance is cut to a whole number before it is compared, so 49.9 is still a tap and 50
// isn't.
static constexpr int farthestTap = 49;
static constexpr engine::BlendMode mixed{1, 0x0303}, addedLight{1, 1}, softLight{1, 0x0301};

bool CLuaNode::init() {
    if (!QXSprite::init()) return false;
    // A second init must not add a second listener.
    if (m_listener) return true;
    m_listener = engine::TouchListener::create();
    m_listener->swallows = true;
    m_listener->began = {this, &CLuaNode::onTouchBegan};
    m_listener->ended = {this, &CLuaNode::onTouchEnded};
    addTouchListener(m_listener);
    return true;
}

// Loading.

void CLuaNode::loadZPK(const std::string& name, int loops, float frameMilliseconds) {
    m_name = name;
    if (!load(name, loops, frameMilliseconds, loops == 0)) return;
    start();
}

void CLuaNode::LoadAnimationZPK(const std::string& name, int loops, float frameMilliseconds) {
    // The table gives the frame time and the blending, but the caller's loops replace its endless
    // ones.
    if (load(name, loops, frameMilliseconds, true)) m_loops = loops;
}

bool CLuaNode::load(const std::string& name, int loops, float frameMilliseconds, bool followsTable) {
    stop();
    m_frames.clear();
    m_loops = loops;
    m_addsLight = false;
    m_frameTime = frameMilliseconds / 1000;
    m_elapsed = 0;
    m_shown = 0;
    m_passes = 0;
    CZPKDataElement* element = ZQAnimationCache::getInstance().searchZPKDataElement(name);
    setVisible(element);
    if (!element) return false;

    const auto* times = ZQAnimationCache::getInstance().GetAnimationTime(element->getFolderINT64());
    if (followsTable && times) {
        m_addsLight = times->kindadd == 1;
        if (times->time > 0) m_frameTime = times->time / 1000.f;
        m_loops = -1;
    }
    setSpriteFrame(element->getSpriteFrame());
    m_frameSize = element->getSpriteFrame()->getOriginalSize();
    // Without a size of its own the node reports that of the first frame.
    if (!m_hasCustomSize) m_customSize = m_frameSize;
    updateSize();
    for (; element; element = element->nextElement()) m_frames.push_back(element);
    return true;
}

// Playing.

void CLuaNode::play(float frameMilliseconds, int loops) {
    m_frameTime = frameMilliseconds / 1000;
    playRepeat(loops);
}

void CLuaNode::playRepeat(int loops) {
    m_loops = loops;
    play();
}

void CLuaNode::play() {
    m_elapsed = 0;
    m_passes = 0;
    if (!m_frames.empty()) showFrame(0);
    start();
}

void CLuaNode::start() {
    stop();
    setVisible(true);
    startUpdates();
    // An animation with fewer than two frames, or with no loops, ends in this call, so the
    // listener can be told before loadZPK or play returns.
    update(0);
}

void CLuaNode::stop() {
    stopUpdates();
    stopTimer({this, &CLuaNode::updateBody});
}

void CLuaNode::end() {
    // Stopped before the listener is told, so that an animation it starts in the callback keeps
    // running.
    stop();
    doPlayOverEvent();
}

void CLuaNode::update(float seconds) {
    if (m_loops == 0 || m_frames.size() < 2 || m_frameTime <= 0) return end();
    m_elapsed += seconds;
    // Slow frames skip pictures: with a frame time of 0.1 and 0.23 elapsed, two steps are taken
    // and 0.03 is kept. From picture 3 of 4 frames that gives 5, which is one more pass and
    // picture 1.
    const float steps = std::floor(m_elapsed / m_frameTime);
    m_elapsed -= steps * m_frameTime;
    const size_t next = m_shown + static_cast<size_t>(steps);
    m_passes += static_cast<int>(next / m_frames.size());
    // The last pass ends before showFrame, so the picture doesn't jump back to the start.
    if (m_loops > 0 && m_passes >= m_loops) return end();
    if (steps > 0) showFrame(next % m_frames.size());
}

void CLuaNode::showFrame(size_t index) {
    m_shown = index;
    setDisplayFrame(m_frames[index]->getSpriteFrame());
    setBlend(m_addsLight ? addedLight : mixed);
}

void CLuaNode::playWithBody(int64_t roleId) {
    m_roleId = roleId;
    m_bodyFrame = 0;
    setVisible(true);
    startTimer({this, &CLuaNode::updateBody});
    updateBody(0);
}

// The creature counts its frames from 1. When it falls back, its attack is over.
void CLuaNode::updateBody(float) {
    const int frame = widgets::game().getBodyFrame(m_roleId);
    // m_bodyFrame is one less than the last count, so a repeated count goes on: after 5 it holds
    // 4, another 5 passes, and 4 or less ends it.
    if (frame <= m_bodyFrame) return end();
    m_bodyFrame = frame - 1;
    const size_t index = m_bodyFrame;
    // A body with more frames than the animation, or a picture still loading, leaves the last
    // picture standing.
    if (index >= m_frames.size() || !m_frames[index]->getSpriteFrame()->isLoadOK()) return;
    showFrame(index);
    // Has to follow showFrame, which sets the blending itself.
    if (m_addsLight) setBlend(softLight);
    setColor(m_playColor);
}

void CLuaNode::onExit() {
    QXSprite::onExit();
    // stop and not end: leaving the scene isn't reported as the end of the animation.
    stop();
}

// A picture of an atlas.

void CLuaNode::loadPIR(const std::string& picture) {
    m_name = picture;
    m_picture.load(picture, {this, &CLuaNode::showPicture});
}

void CLuaNode::showPicture(bool) {
    engine::Frame* frame = m_picture.getFrame();
    if (!frame) {
        engine::log("CLuaNode::loadPIR spFrame %s is nil", m_name.c_str());
        return;
    }
    m_frameSize = frame->getOriginalSize();
    setFrame(frame);
}

void CLuaNode::setClipRect(const engine::Rect& rect) {
    engine::Frame* frame = m_picture.getFrame();
    if (!frame) return;
    // The frame in the cache is shared with others, so only a copy is cut.
    engine::Frame* part = frame->clone();
    part->setRect(rect);
    part->clearPolygon();
    setFrame(part);
}

// Looks.

void CLuaNode::setSizeEx(const engine::Size& size) {
    m_customSize = size;
    m_hasCustomSize = true;
    updateSize();
}

void CLuaNode::updateSize() {
    // Also keeps the scale from being divided by zero before a picture is known. A size of 200 x
    // 50 for a frame of 100 x 100 gives the scales 2 and 0.5.
    if (!m_hasCustomSize || m_frameSize.width <= 0 || m_frameSize.height <= 0) return;
    setScale(m_customSize.width / m_frameSize.width, m_customSize.height / m_frameSize.height);
}

void CLuaNode::SetPlayColor(const engine::Color3& color) {
    m_playColor = color;
    setColor(color);
}

engine::Color4 CLuaNode::getPixelColor(const engine::Vec2& point) {
    if (!m_pixel) m_pixel = engine::Canvas::create(2, 2);
    const engine::Vec2 position = getPosition(), anchor = getAnchorPoint();
    setAnchorPoint({0, 0});
    // Moves the wanted point to the canvas's origin: for (30, 12) the node is drawn at (-30, -12),
    // and pixel (0, 0) is the answer. Place and anchor are put back afterwards.
    setPosition({-point.x, -point.y});
    m_pixel->clear();
    m_pixel->draw(*this);
    setAnchorPoint(anchor);
    setPosition(position);
    return m_pixel->readPixel(0, 0);
}

bool CLuaNode::isTouchTest(const engine::Vec2& point) const {
    return engine::Rect({}, getContentSize()).contains(point) &&
           (!getPolygon() || QXSprite::isTouchTest(point));
}

// Taps.

bool CLuaNode::onTouchBegan(const engine::Touch& touch) {
    if (m_touchLua.empty()) return false;
    // A node can be visible itself and still be unseen because a parent is hidden.
    for (const engine::Node* node = this; node; node = node->getParent()) {
        if (!node->isVisible()) return false;
    }
    return containsWorldPoint(touch.location);
}

void CLuaNode::onTouchEnded(const engine::Touch& touch) {
    // The function is looked at again, as it may have been removed while the finger was down.
    if (m_touchLua.empty() || static_cast<int>((touch.location - touch.start).length()) > farthestTap) return;
    LuaControl::GetInstance()->CallFunc(m_touchLua, "%ll", CppLua::keyOf(this));
}
