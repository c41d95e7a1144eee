/*
 * Shows the frames of a picture by elapsed time. A load drops the old frames and asks for the
 * file; downloadFinished then starts the updates, which turn the time that has passed into frames
 * and passes. Playing may begin before the file is there: the count runs on and the picture joins
 * in at the frame then due. What runs out goes through end(), which tells the owner.
 */
#include "render/skill_item_node.h"

#include "engine/canvas.h"
#include "engine/frame_cache.h"
#include "engine/log.h"
#include "render/actor_role.h"
#include "render/blend_mode.h"
#include "resource/down_load_manager.h"
#include "role/role_manager.h"

using engine::Vec2;

SkillItemNode::~SkillItemNode() {
    // A download that arrives later would otherwise call a destroyed node.
    DownLoadManager::sharedInstance().clearAllRequestsForTarget(this);
}

void SkillItemNode::setFrameFps(float secondsPerFrame) {
    // update divides by this time, so it must stay above zero.
    m_frameTime = secondsPerFrame > 0.01f ? secondsPerFrame : 0.1f;
}

void SkillItemNode::SetPlayColor(const engine::Color3& color) {
    m_playColor = color;
    setColor(color);
}

// Loading.

void SkillItemNode::loadPIRAnim(const std::string& pictureId, int direction, int frameCount) {
    m_direction = direction;
    m_frameCount = frameCount;
    m_baseName = pictureId;
    m_currentName = frameName(0);
    request(pictureId);
}

void SkillItemNode::loadPIR(const std::string& name) {
    m_frameCount = 1;
    m_baseName = m_currentName = name;
    request(name);
}

void SkillItemNode::request(const std::string& pictureId) {
    m_counter = m_passes = 0;
    setFrameFps(m_frameTime);
    m_frames.clear();
    m_isLoaded = false;
    DownLoadManager::sharedInstance().initWithUrl(pictureId, {this, &SkillItemNode::downloadFinished});
}

void SkillItemNode::downloadFinished(const std::string&, const std::string& file, bool present) {
    if (!DownLoadManager::sharedInstance().addSpriteFramesWithFile(file, present)) return;
    m_isLoaded = true;
    if (engine::Frame* frame = GetPIRPic(m_currentName)) setFrame(frame);
    m_shown = -1;  // the time may have run on meanwhile
    applyLook();
    startUpdates();
    update(0);
}

std::string SkillItemNode::frameName(int frame) const {
    // Direction 3 and frame 7 of "ab" give "ab00307".
    return engine::format("%s%.3d%.2d", m_baseName.c_str(), m_direction, frame);
}

engine::Frame* SkillItemNode::GetPIRPic(const std::string& name) {
    // Before the load nothing is looked up, or the misses would be remembered as frames that don't
    // exist.
    if (!m_isLoaded) return nullptr;
    auto [known, isNew] = m_frames.try_emplace(name + ".png");
    if (isNew) known->second = engine::FrameCache::getInstance().find(known->first);
    return known->second;
}

// Playing.

void SkillItemNode::playRepeat(int passes) {
    m_repeat = passes;
    m_elapsed = 0;
    m_counter = m_passes = 0;
    m_shown = -1;
    stop();
    startUpdates();
    setVisible(true);
    update(0);
}

void SkillItemNode::stop() {
    stopUpdates();
    stopTimer({this, &SkillItemNode::updateBody});
}

void SkillItemNode::end() {
    // Stopped first, so that the callback may start the node again; the callers do nothing more
    // after this.
    stop();
    m_over(this);
}

void SkillItemNode::onExit() {
    stop();
    Sprite::onExit();
}

void SkillItemNode::update(float seconds) {
    if (startDelay > 0) {
        startDelay -= seconds;
        return;
    }
    setVisible(true);
    m_elapsed += seconds;
    if (m_repeat == 0 || m_frameCount < 2) return end();
    if (m_elapsed >= m_frameTime) {
        // With 0.1 seconds a frame, 0.25 seconds are two frames, and 0.05 is kept for the next
        // update.
        const int passed = static_cast<int>(m_elapsed / m_frameTime);
        m_elapsed -= passed * m_frameTime;
        m_counter += passed;
    }
    // Of 8 frames, a count of 10 is one more pass and frame 2.
    m_passes += m_counter / m_frameCount;
    m_counter %= m_frameCount;
    // Endless playing keeps no passes, so their number can't grow until it overflows.
    if (m_repeat < 1) m_passes = 0;
    const bool isOver = m_repeat > 0 && m_passes >= m_repeat;
    if (isOver && !m_remains) return end();
    const int wanted = isOver ? m_frameCount - 1 : m_counter;
    if (std::exchange(m_shown, wanted) == wanted) return;
    if (engine::Frame* frame = GetPIRPic(frameName(m_shown))) setFrame(frame);
    applyLook();
}

void SkillItemNode::applyLook() {
    setColor(m_playColor);
    setBlend(render::specialBlend(m_blendMode).value_or(engine::BlendMode()));
}

void SkillItemNode::playWithBody(int64_t roleId) {
    stop();
    m_bodyOf = roleId;
    m_lastBodyFrame = 0;
    startTimer({this, &SkillItemNode::updateBody});
}

void SkillItemNode::updateBody(float) {
    const Role* role = RoleManager::getInstance().findRoleOny(m_bodyOf);
    const int frame = role && role->isVisible() && !role->isDead() ? role->getBodyFrame() : 0;
    if (frame <= 0 || frame <= m_lastBodyFrame) return end();
    // One less than the frame seen, so that the same frame may be met again: 5 keeps 4, another 5
    // goes on, and a 1 ends it.
    m_lastBodyFrame = frame - 1;
}

// Touches.

bool SkillItemNode::isTouchTest(const Vec2& point) const {
    if (!engine::Rect({}, getContentSize()).contains(point)) return false;
    return !getPolygon() || CActorRole::pointInPolygon(*getPolygon(), point);
}

engine::Color4 SkillItemNode::getPixelColor(const Vec2& point) {
    engine::Ref<engine::Canvas> canvas = engine::Canvas::create(2, 2);
    canvas->clear();
    // The canvas begins at the point's place in the world, so its pixel 0, 0 is the one asked for.
    canvas->begin({toWorld(point), {2, 2}});
    visit(engine::Renderer::getInstance());
    canvas->end();
    return canvas->readPixel(0, 0);
}
