/*
 * Plays an animation whose frames have consecutive numbers as names, in one of two ways. Usually
 * AtlasPicture fetches the atlas, downloadFinished reports it, and PlayAgain builds a sequence of
 * actions. After setFrameData or SetPlayerView the node instead holds a reference to one atlas,
 * and update picks the frame by elapsed time. loadPIRAnim chooses between the two, so the mode has
 * to be set before it is called.
 */
#include "widgets/pictures/qx_anim_node.h"

#include <cmath>

#include "base/pictures.h"
#include "config/animations.h"
#include "engine/actions.h"
#include "engine/frame_cache.h"
#include "lua/script.h"
#include "resource/textrue_data_mgr.h"
#include "widgets/previews.h"

QXAnimNode::~QXAnimNode() {
    if (m_atlas) m_atlas->subRef(false);
}

void QXAnimNode::loadPIRAnim(const std::string& pictureId, int frameCount, float frameTime, int loops,
                             bool restoreStartingFrame, bool sendAtOnce) {
    if (pictureId.size() < 6) return;
    m_id = pictureId;
    m_firstId = pictureNumber(pictureId);
    // Cleared here, so a play time has to be set after this call.
    m_playTime = 0;
    m_frameCount = frameCount;
    m_frameTime = frameTime;
    m_loops = loops;
    m_restores = restoreStartingFrame;
    m_arrived = false;
    // The row of the table, where there is one, overrules the caller's count and frame time.
    if (const auto* row = config::findAnimation(m_firstId)) {
        m_frameSize = {static_cast<float>(row->width), static_cast<float>(row->height)};
        m_frameCount = row->Count;
        m_frameTime = row->time;
        m_blendSource = row->blenddst;
        m_blendDestination = row->blendsrc;
    }
    // This is the address of the member and no copy: whoever reads it sees later sizes, but must
    // not outlive the node.
    setUserData(&m_frameSize);
    if (m_hasOneAtlas) {
        m_picture.reset();
        if (m_atlas) m_atlas->subRef(false);
        // "12345678" belongs to the atlas "1234567.png".
        m_atlas = CTextrueDataMgr::getInstance().GetTextureData(pictureId.substr(0, 7) + ".png",
                                                                CTextureData::other);
        if (m_atlas) m_atlas->addRef(true);
        if (m_frameSize.width == 1) m_frameSize = {1024, 1024};
        m_sizeUnknown = true;
        // No counter is negative, so update shows its first frame even when the counter stands at
        // 0.
        m_shown = -1;
        startUpdates();
    } else {
        if (!m_picture) m_picture.emplace();
        m_picture->load(pictureId, {this, &QXAnimNode::downloadFinished}, sendAtOnce);
    }
}

void QXAnimNode::downloadFinished(bool late) {
    if (m_hasOneAtlas) return;
    m_arrived = true;
    if (engine::Frame* frame = GetPIRPic(m_id)) {
        m_frameSize = frame->getOriginalSize();
        if (const auto* row = config::findAnimation(m_firstId)) {
            setBlend(m_blendSource, m_blendDestination);
            // The size in the table goes before that of the picture.
            m_frameSize = {static_cast<float>(row->width), static_cast<float>(row->height)};
        }
    }
    // A picture that was there at once is played here; a late one may have to start together with
    // others.
    if (late) {
        DoOtherPlay();
    } else {
        PlayAgain();
    }
}

void QXAnimNode::DoOtherPlay() {
    if (m_together) {
        widgets::Previews::ofSlots().requestStart();
    } else if (m_equipmentArrived) {
        m_equipmentArrived();
    } else if (m_togetherInScripts) {
        widgets::Previews::ofScripts().requestStart();
    } else {
        PlayAgain();
    }
}

engine::Frame* QXAnimNode::GetPIRPic(const std::string& name) const {
    // An atlas is asked for the name as it is, so update adds the ".png" itself, while the frame
    // cache gets it here.
    if (m_hasOneAtlas) return m_atlas ? m_atlas->getFrameByName(name) : nullptr;
    return engine::FrameCache::getInstance().find(name + ".png");
}

void QXAnimNode::setFrame(engine::Frame* frame) {
    m_frame = frame;
    if (frame) {
        ZVSpriteWithHue::setFrame(frame);
    } else {
        setTexture(nullptr);
    }
}

// Playing.

void QXAnimNode::PlayAgain() {
    constexpr int playTag = 1;
    // While an animation runs, m_frame is one of its own pictures, so the frame to restore is
    // noted only when none is running.
    if (!getActionByTag(playTag)) m_frameBefore = m_frame;
    stopAllActions();
    std::vector<engine::Action*> steps;
    if (m_wait > 0) steps.push_back(engine::Delay::create(m_wait));
    // 7 frames are split into 0 to 2 and 3 to 6, and each part is repeated m_loops times by
    // itself.
    const int half = m_tellsHalf ? m_frameCount / 2 : 0;
    if (m_tellsHalf) {
        addAnimation(steps, 0, half);
        steps.push_back(engine::Call::create({this, &QXAnimNode::doPlayHalfEvent}));
    }
    addAnimation(steps, half, m_frameCount);
    steps.push_back(engine::Call::create({this, &QXAnimNode::doPlayOverEvent}));
    engine::Action* whole = engine::Sequence::create(steps);
    whole->setTag(playTag);
    runAction(whole);
}

void QXAnimNode::addAnimation(std::vector<engine::Action*>& steps, int from, int to) {
    std::vector<engine::Ref<engine::Frame>> frames;
    for (int i = from; i < to; ++i) {
        // Missing frames are left out, which makes the animation shorter. Without a single one the
        // caller's next step follows directly.
        if (engine::Frame* frame = GetPIRPic(std::to_string(m_firstId + i))) frames.emplace_back(frame);
    }
    if (frames.empty()) return;
    // Without any time, all loops would be played within one frame.
    const float frameTime = m_playTime > 0 ? m_playTime / 1000.f : m_frameTime > 0 ? m_frameTime : 1 / 60.f;
    auto* once = engine::FrameAnimation::create(frames, frameTime);
    if (m_loops < 0) {
        // This never finishes, so the steps that PlayAgain adds after it aren't reached, and
        // restoring a frame would be pointless.
        steps.push_back(engine::Repeat::endless(once));
        return;
    }
    steps.push_back(engine::Repeat::create(once, m_loops));
    if (m_restores) steps.push_back(engine::Call::create([this] { setFrame(m_frameBefore); }));
}

void QXAnimNode::doPlayHalfEvent() {
    m_half(this);
}

void QXAnimNode::doPlayOverEvent() {
    // PlayAgain can run through without frames before the picture has arrived, and that is no end
    // to report.
    if (!m_arrived) return;
    m_over(this);
    if (!m_endLua.empty()) LuaControl::GetInstance()->CallFunc(m_endLua, "%ui", getThisHandleID());
}

void QXAnimNode::onExit() {
    stopAllActions();
    ZVSpriteWithHue::onExit();
}

// One atlas.

void QXAnimNode::setFrameData(float width, float height) {
    m_hasOneAtlas = true;
    m_frameSize = {width, height};
}

void QXAnimNode::SetPlayerView(const engine::Size& size) {
    setFrameData(size.width, size.height);
    // Two zeros make setBlend leave the sprite's blending alone, unless loadPIRAnim finds other
    // values in the table.
    m_blendSource = m_blendDestination = 0;
}

void QXAnimNode::update(float seconds) {
    if (!m_hasOneAtlas || !m_atlas || !m_atlas->isStatusOK()) return;
    m_elapsed += seconds;
    if (m_frameTime > 0 && m_elapsed >= m_frameTime) {
        // With a frame time of 0.1, an elapsed 0.25 passes two frames and keeps 0.05. From frame 6
        // of 7 the counter becomes 8, and then 1.
        const int passed = static_cast<int>(m_elapsed / m_frameTime);
        m_elapsed -= passed * m_frameTime;
        m_counter += passed;
    }
    m_counter = m_frameCount < 1 ? 0 : m_counter % m_frameCount;
    // Nothing is done while the frame stays the same. m_shown advances even if the new frame isn't
    // found, so that one isn't looked for again until the counter changes.
    if (std::exchange(m_shown, m_counter) == m_counter) return;
    if (engine::Frame* frame = GetPIRPic(std::to_string(m_firstId + m_shown) + ".png")) {
        setFrame(frame);
        // The first frame found gives the real size, once for each load, and the node is moved to
        // whole coordinates.
        if (std::exchange(m_sizeUnknown, false)) {
            m_frameSize = frame->getOriginalSize();
            setPosition(std::trunc(getPositionX()), std::trunc(getPositionY()));
        }
    }
    setBlend(m_blendSource, m_blendDestination);
}

// Look.

void QXAnimNode::setBlend(int source, int destination) {
    // The arguments are numbers for getGLDefine, not GL constants.
    if (source != 0 || destination != 0) Sprite::setBlend({getGLDefine(source), getGLDefine(destination)});
}

void QXAnimNode::turnLight() {
    setBlend(7, 4);
}

void QXAnimNode::setGray(bool gray) {
    // Only a change gets through, so neither call is made twice in a row from here.
    if (gray != getGray()) {
        if (gray) {
            InitGray();
        } else {
            BackGray();
        }
    }
}
