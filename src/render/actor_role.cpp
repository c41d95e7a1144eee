/*
 * Plays an actor's current action as a frame animation and tests points against outlines. Starting
 * an action stores its frames, pass time and loops and sets the clock to zero; a row of
 * ModelAction, where one counts, replaces the values given. From then on update turns the elapsed
 * time into a frame index, and showFrame fetches that picture from the look's sheet or the
 * engine's frame cache.
 */
#include "render/actor_role.h"

#include <algorithm>

#include "engine/frame_cache.h"
#include "render/blend_mode.h"
#include "render/effect_manager.h"
#include "resource/textrue_data_mgr.h"
#include "role/role_manager.h"

using engine::Vec2;

static constexpr double shortestPass = 0.01;  // seconds
static constexpr float slowest = 0.01f;
static constexpr float secondsPerDay = 86400;

float CActorRole::_sRoleStandTime = 0;

CActorRole::~CActorRole() {
    if (m_graded && isBigResourse()) CTextrueDataMgr::getInstance().checkHasInRemain(m_ownLook);
    releaseSheets([](const Sheet&) { return true; });
}

void CActorRole::onRoleStandUpdata(float seconds) {
    _sRoleStandTime += seconds;
    if (_sRoleStandTime > secondsPerDay) _sRoleStandTime -= secondsPerDay;
}

// Starting an action.

void CActorRole::playActor(int action, int dir, int frames, float time, int loops, bool reverse) {
    const bool asMonster = m_roleType == playerType && m_avatar && m_monsterForm;
    bool hasRow = false;
    if (asMonster) {
        // A disguise without a row for running uses its walking row, and m_action is then
        // ACT_WALK.
        hasRow = playRow(m_look, action, dir, loops, reverse) ||
                 (action == ACT_RUN && playRow(m_look, ACT_WALK, dir, loops, reverse));
    } else if (m_roleType != playerType) {
        hasRow = playRow(m_modelKey.empty() ? m_look : m_modelKey, action, dir, loops, reverse);
    }
    if (!hasRow) playActorDefault(action, dir, frames, time, loops, reverse);
    if (asMonster && !hasRow && m_look == m_avatarLook) return;  // the disguise has no sheet for it

    if (m_ownLook.empty() && !m_avatar) return stop();
    // Asks for the action's sheet if it wasn't loaded ahead; update(0) then shows the first frame
    // without waiting for the next tick.
    load(m_look, true);
    update(0);
}

bool CActorRole::playRow(const std::string& model, int action, int dir, int loops, bool reverse) {
    const stuActConfigItem* row = CEffectManager::getInstance().getActionConfigItem(model, action);
    if (!row) return false;
    // With a factor of 2, a row of 0.6 seconds plays in 0.3. The factor is used up by one row; an
    // action without a row leaves it waiting.
    const float speed = m_roleType == monsterType ? 1 : m_speedUp;
    playActorDefault(action, dir, row->count, row->duration / speed, loops, reverse);
    setBlendFun(row->blendfun);
    m_speedUp = 1;
    return true;
}

void CActorRole::playActorDefault(int action, int dir, int frames, float time, int loops, bool reverse) {
    setCurDir(dir, action);
    m_frameCount = frames;
    m_duration = time;
    m_loops = loops;
    m_reverse = reverse;
    m_frameIndex = 0;
    m_elapsed = 0;
    m_running = true;
}

// A new look starts the action anew, with the frames that it has for it.
void CActorRole::UpdateActorFrame() {
    const stuActConfigItem* row = nullptr;
    if (m_roleType != playerType) {
        row = CEffectManager::getInstance().getActionConfigItem(m_modelKey.empty() ? m_look : m_modelKey,
                                                                m_action);
    }
    playActorDefault(m_action, m_direction, row ? row->count : m_frameCount, row ? row->duration : m_duration,
                     m_loops, m_reverse);
    if (row) setBlendFun(row->blendfun);
}

void CActorRole::setCurDir(int dir, int action) {
    m_direction = dir;
    m_action = action;
}

void CActorRole::SetNextFrameSpeedUp(float factor) {
    // The floor keeps playRow from dividing by zero.
    m_speedUp = std::max(factor, slowest);
}

// Frames.

void CActorRole::update(float seconds) {
    // Both checks may change the look, and one that becomes ready restarts the action, so they
    // come before the clock moves. A hidden actor still loads, but its clock stands still.
    m_frameIndex = 0;
    checkNeedGrade();
    checkLoadFinish();
    if (m_look.empty() || m_frameCount < 1) return;
    if (!m_fartherVisible) return setVisible(false);

    m_elapsed += seconds;
    m_frameIndex = frameAt(m_elapsed);
    showFrame();
    m_lastFrame = m_loops < 0 && m_frameIndex == m_frameCount - 1 ? -1 : m_frameIndex;
}

// With 4 frames in 1 second, 0.6 seconds give frame 2, or 1 in reverse. At 1.1 seconds an endless
// action is back at frame 0, while a single loop stays on 3. m_frameCount must be at least 1,
// which update checks.
int CActorRole::frameAt(double seconds) const {
    const double perFrame = std::max(shortestPass, static_cast<double>(m_duration)) / m_frameCount;
    const bool isOver = m_loops > 0 && seconds >= static_cast<double>(m_duration) * m_loops;
    const int index =
        isOver ? m_frameCount - 1 : static_cast<int>(static_cast<int64_t>(seconds / perFrame) % m_frameCount);
    return m_reverse ? m_frameCount - 1 - index : index;
}

static char digit(int number) {
    return static_cast<char>('0' + number % 10);
}

// Action 12, direction 3 and frame 7 append "12307". Digits above the tens are dropped.
static void appendFrameKey(std::string& text, int action, int dir, int frame) {
    text += {digit(action / 10), digit(action), digit(dir), digit(frame / 10), digit(frame)};
}

engine::Frame* CActorRole::findFrame(int action, int dir, int frame) const {
    CTextureData* sheet = m_preloaded ? nullptr : findSheet(m_look, action);
    if (!m_preloaded && !(sheet && sheet->isStatusOK())) return nullptr;
    std::string name = m_look;
    appendFrameKey(name, action, dir, frame);
    name += ".png";
    return sheet ? sheet->getFrameByName(name) : engine::FrameCache::getInstance().find(name);
}

// When a frame is missing, the previous one stays. If nothing was shown yet, the standing frame is used.
void CActorRole::showFrame() {
    const std::array wanted{m_action, m_direction, m_frameIndex};
    // m_shown is set only for a frame that was found, so a missing one is looked for at each
    // update until its sheet is ready.
    if (m_shown != wanted) {
        engine::Frame* frame = findFrame(m_action, m_direction, m_frameIndex);
        if (frame) m_shown = wanted;
        if (!frame && !getTexture()) frame = findFrame(ACT_STAND, m_direction, 0);
        if (frame) setFrame(frame);
    }
    if (!isVisible() && isEntered() && getTexture()) setVisible(true);
}

void CActorRole::stayDeadBody(int action, int frames, int dir) {
    engine::Frame* frame = findFrame(action, dir, frames - 1);
    if (!frame) return;
    setFrame(frame);
    // Makes the next showFrame fetch its frame again, since m_shown doesn't describe this picture.
    m_shown.reset();
}

void CActorRole::clearPicture() {
    setVisible(false);
    setTexture(nullptr);
}

std::string CActorRole::getZOrderKey() const {
    std::string key = "0";
    appendFrameKey(key, m_action, m_direction, m_frameIndex);
    return key;
}

int CActorRole::getCurrentZorder(int slot) const {
    const std::string& orders = RoleManager::getInstance().getZorderString(getZOrderKey());
    // In "3142" slot 2 gives 4. A negative slot becomes a huge size_t and gives 0, like one past
    // the end.
    return static_cast<size_t>(slot) < orders.size() ? orders[slot] - '0' : 0;
}

// Showing and colour.

void CActorRole::setVisible(bool visible) {
    if (!visible || m_fartherVisible) QXBaseSprite::setVisible(visible);
}

void CActorRole::setBlendFun(int mode) {
    setBlend(render::specialBlend(mode).value_or(engine::BlendMode()));
}

void CActorRole::setHue(int hundredths) {
    if (!m_graded) QXBaseSprite::setHue(hundredths);
}

void CActorRole::InitHue() {
    if (!m_graded) QXBaseSprite::InitHue();
}

void CActorRole::InitNormal() {
    if (!m_graded) QXBaseSprite::InitNormal();
}

// Geometry.

bool CActorRole::pointInPolygon(const engine::Polygon& polygon, const Vec2& point) {
    return polygon.contains(point);
}

bool CActorRole::pointInPolygon(const std::vector<Vec2>& outline, const Vec2& point) {
    // Counts the edges to the right of the point; an odd number means inside. An edge includes its
    // larger y but not its smaller one, so a corner between two rising edges counts once, and
    // level edges are skipped before they could divide by zero. Point (1, 2) in a square from 0 to
    // 4 meets only the edge at x = 4.
    bool inside = false;
    for (size_t index = 0; index < outline.size(); ++index) {
        const Vec2 &start = outline[index], &end = outline[(index + 1) % outline.size()];
        if (onLine(start, point, end)) return true;
        if (point.y <= std::min(start.y, end.y) || point.y > std::max(start.y, end.y)) continue;
        if (point.x <= start.x + (point.y - start.y) * (end.x - start.x) / (end.y - start.y))
            inside = !inside;
    }
    return inside;
}

bool CActorRole::pointInPolygon(const std::vector<engine::Vertex>& line, const Vec2& point) {
    const Vec2 farLeft(-1024, point.y);
    bool inside = false;
    for (size_t index = 1; index < line.size(); ++index) {
        const Vec2 start(line[index - 1].x, line[index - 1].y), end(line[index].x, line[index].y);
        if (onLine(start, point, end)) return true;
        if (engine::segmentsIntersect(start, end, farLeft, point)) inside = !inside;
    }
    return inside;
}

bool CActorRole::onLine(const Vec2& start, const Vec2& point, const Vec2& end) {
    const auto between = [](float a, float value, float b) {
        return std::min(a, b) <= value && value <= std::max(a, b);
    };
    // The cross product is near zero along the whole endless line, so the box limits it to the
    // edge. It grows with the edge's length: at 10 units the tolerance is a distance of 0.000001.
    return between(start.x, point.x, end.x) && between(start.y, point.y, end.y) &&
           std::abs((point - start).cross(end - start)) <= 1e-5f;
}
