/*
 * Makes a treasure float beside its owner and follow the owner's turns and steps. Three nested
 * nodes split the work: the outer one turns around the owner, the middle one carries the height,
 * and the inner one turns back so that the idle and attack pictures stay upright. The steering
 * methods mostly just set up two glides, a swing and a rise, which update() then advances. A turn
 * also sets a lock that makes UpdateTestDir ignore further calls until the rise has ended. init()
 * must come first, since it creates the nodes that everything else uses.
 */
#include "role/role_fabao_node.h"

#include <numbers>

#include "config/animations.h"
#include "config/tables.h"
#include "map/map_manager.h"
#include "widgets/pictures/qx_anim_node.h"

namespace {

// Where the treasure floats while its owner looks one way, and how fast it gets there. The orbit is
// flattened, so the diagonals are no multiples of 45 degrees.
struct Stance {
    float angle;
    int height;
    // Height units per second: the steering methods divide a distance by them to get the length of
    // a glide.
    float settleSpeed, walkSinkSpeed, rideSinkSpeed, gallopSinkSpeed;
    // Halved before use, so -250 means sinking to -125.
    int sinkDepth;
    int order;  // before or behind the owner
};

// A direction out of range is treated as DIR_DOWN, so callers needn't check.
const Stance& stanceOf(int dir) {
    static constexpr Stance stances[octDirCount] = {
        {0, -90, 40, 4, 80, 160, -250, 1},    {57, -52, 70, 7, 140, 280, -490, 1},
        {90, -60, 60, 6, 120, 240, -400, 0},  {123, -52, 70, 7, 140, 250, -490, -1},
        {180, -30, 40, 4, 80, 160, -250, -1}, {237, -52, 70, 7, 140, 280, -490, -1},
        {270, -60, 60, 6, 120, 240, -400, 0}, {303, -72, 70, 7, 140, 280, -490, 1}};
    return stances[dir >= 0 && dir < octDirCount ? dir : DIR_DOWN];
}

bool isMoveOrRide(eRoleAct action) {
    return action == ACT_WALK || action == ACT_RUN || action == ACT_RIDE_WALK || action == ACT_RIDE_RUN;
}

void load(QXAnimNode& node, int64_t id, int loops) {
    // An unknown id leaves the node with whatever it had loaded before.
    if (const AniTimeData* animation = config::findAnimation(id))
        node.loadPIRAnim(animation->name, animation->Count, animation->time, loops);
}

}  // namespace

// The name must be stored before the nodes are built, as building them loads the animations, and
// InitAction needs the nodes.
bool RoleFabaoNode::init(const std::string& name, int dir) {
    m_dir = dir;
    m_animationName = name;
    initFabaoNode();
    InitAction(dir);
    startUpdates();
    return true;
}

void RoleFabaoNode::initFabaoNode() {
    m_orbit = Node::create();
    m_orbit->setPositionY(-100);
    addChild(m_orbit, 10);
    m_float = Node::create();
    m_orbit->addChild(m_float);
    m_upright = Node::create();
    m_float->addChild(m_upright);
    for (QXAnimNode** animation : {&m_idle, &m_attack}) {
        *animation = QXAnimNode::create();
        (*animation)->setPositionY(50);
        m_upright->addChild(*animation);
    }
    m_attack->setVisible(false);
    m_attack->addEventPlayOver({this, &RoleFabaoNode::onAttackOver});
    loadAnimations();
}

void RoleFabaoNode::loadAnimate(const std::string& name) {
    if (std::exchange(m_animationName, name) != name) loadAnimations();
}

void RoleFabaoNode::loadAnimations() {
    constexpr int64_t usualIdle = 2800100000, idleToAttack = 50000000;
    // Five zeros are appended to the name: "28001" becomes 2800100000, and its attack animation is
    // 2850100000.
    const int64_t idle =
        m_animationName.empty() ? usualIdle : std::atoll((m_animationName + "00000").c_str());
    load(*m_idle, idle, -1);
    load(*m_attack, idle + idleToAttack, 1);
}

void RoleFabaoNode::addToWorld() {
    if (!getParent()) MapManager::getInstance().addWorldChild(this, 15, 0);
    startUpdates();
    onAttackOver(m_attack);  // leaving the last map has stopped an attack before its end
    // Restarts the idle animation only if it has stopped, so a running one doesn't jump back to
    // its start.
    if (m_idle->getRunningActionsCount() == 0) m_idle->PlayAgain();
}

// Gliding.

float RoleFabaoNode::Glide::advance(float seconds) {
    elapsed += seconds;
    // A duration of zero or less ends the glide on its first step, before the division below is
    // reached.
    running = elapsed < duration;
    if (!running) return to;
    // Elapsed time may start below zero, which works as a delay: the value stays at its start
    // until the time turns positive.
    float progress = elapsed > 0 ? elapsed / duration : 0;
    if (curve == Curve::sineOut) progress = std::sin(progress * std::numbers::pi_v<float> / 2);
    // This curve only gets to about 0.999 of the way; the exact end value comes from the early
    // return above.
    if (curve == Curve::exponentialOut) progress = 1 - std::exp2(-10 * progress);
    return from + (to - from) * progress;
}

void RoleFabaoNode::update(float seconds) {
    if (m_swing.running) setOrbitAngle(m_swing.advance(seconds));
    if (!m_rise.running) return;
    m_float->setPositionY(m_rise.advance(seconds));
    // Runs once, in the step that ends the rise. The method called may set up a new rise itself.
    if (!m_rise.running && m_rise.then) (this->*m_rise.then)();
}

void RoleFabaoNode::setOrbitAngle(float degrees) {
    m_orbit->setRotation(degrees);
    m_upright->setRotation(-degrees);
}

// The treasure swings the short way round: the start angle is shifted by a whole circle where needed.
void RoleFabaoNode::swingTo(int dir, float seconds) {
    const float target = stanceOf(dir).angle;
    // From 303 to 0 degrees the remainder is 57, so the start becomes -57 and the treasure turns
    // on by 57 degrees, not back by 303.
    const float start = target - std::remainder(target - m_orbit->getRotation(), 360.f);
    setOrbitAngle(start);
    m_swing = {.from = start, .to = target, .duration = seconds};
}

// Replaces the whole glide, including its follow-up, so callers set m_rise.then and a delay only
// after this call.
void RoleFabaoNode::riseTo(float height, float seconds, Glide::Curve curve) {
    m_rise = {.from = m_float->getPositionY(), .to = height, .duration = seconds, .curve = curve};
}

// Steering.

void RoleFabaoNode::updatePos(const engine::Vec2& position, int) {
    setPosition(position);
    InitAction(m_dir);
}

// Places the treasure almost at once. The height comes from m_dir, so m_dir must already equal
// dir, as it does in init and updatePos.
void RoleFabaoNode::InitAction(int dir) {
    swingTo(dir, 0.01f);
    resetPos();
}

void RoleFabaoNode::resetPos() {
    m_rise.running = false;
    m_float->setPositionY(stanceOf(m_dir).height);
}

void RoleFabaoNode::UpdateTestDir(int dir, eRoleAct action, const engine::Vec2& position) {
    if (m_turnLock) return;
    if (dir != m_dir) return turnTo(dir, position);
    if (!isMoveOrRide(action)) action = ACT_STAND;
    // Acts only when the action changes. turnTo clears m_dippedFor, so the first call after a turn
    // acts even if the action is the same.
    if (std::exchange(m_dippedFor, action) == action) return;
    const Stance& stance = stanceOf(m_dir);
    if (isMoveOrRide(action)) {
        m_rise.running = false;
        m_float->setPositionY(stance.height - 5);
    } else {
        // For direction 0, rising from -95 to -90 gives 5 / 80, about 0.06 seconds. If the
        // treasure is above its resting height the time is negative, and it snaps there on the
        // next update.
        const float way = std::trunc(stance.height - m_float->getPositionY());
        riseTo(stance.height, way / (2 * stance.settleSpeed), Glide::Curve::exponentialOut);
    }
}

void RoleFabaoNode::turnTo(int dir, const engine::Vec2& position) {
    setOrder(static_cast<int>(MapManager::getInstance().getZOrderAtPoint(position)) + stanceOf(dir).order);
    swingTo(dir, 0.25f);
    m_dir = dir;
    m_dippedFor.reset();
    m_turnLock = true;
    riseTo(stanceOf(dir).height - 10, 0.15f, Glide::Curve::exponentialOut);
    // A delay of 0.1 seconds plus the rise of 0.15 makes the lock last as long as the swing of
    // 0.25.
    m_rise.elapsed = -0.1f;
    m_rise.then = &RoleFabaoNode::UpdateTestUnLock;
}

void RoleFabaoNode::movEndToStand() {
    // Whole division: a height of -90 gives one second, but -52 gives 0, so the treasure is in
    // place on the next update.
    const int height = stanceOf(m_dir).height, wholeSeconds = -height / 60;
    // Keeps a standing call to UpdateTestDir from replacing this rise with its own.
    m_dippedFor = ACT_STAND;
    riseTo(height, wholeSeconds, Glide::Curve::exponentialOut);
}

void RoleFabaoNode::UpdateTestBack() {
    const Stance& stance = stanceOf(m_dir);
    float speed = 60;
    if (m_dippedFor == ACT_WALK) speed = stance.walkSinkSpeed;
    if (m_dippedFor == ACT_RUN) speed = stance.settleSpeed;
    if (m_dippedFor == ACT_RIDE_WALK) speed = stance.rideSinkSpeed;
    if (m_dippedFor == ACT_RIDE_RUN) speed = stance.gallopSinkSpeed;
    const int bottom = stance.sinkDepth / 2;
    resetPos();
    // Walking in direction 0 it sinks from -90 to -125 at speed 4, which takes 8.75 seconds.
    riseTo(bottom, (stance.height - bottom) / speed,
           m_dippedFor == ACT_WALK ? Glide::Curve::even : Glide::Curve::sineOut);
    // Names itself as the follow-up, so the treasure jumps back to its resting height and sinks
    // again until another glide takes over.
    m_rise.then = &RoleFabaoNode::UpdateTestBack;
}

// Look.

void RoleFabaoNode::playFabaoAttact(bool play) {
    if (!m_attack->IsDownLoadFinish()) return;  // its end would never come
    m_idle->setVisible(!play);
    m_attack->setVisible(play);
    if (play) {
        m_attack->PlayAgain();
    } else {
        m_attack->Stop();
    }
}

void RoleFabaoNode::onAttackOver(Node*) {
    m_idle->setVisible(true);
    m_attack->setVisible(false);
}

// The avatar has the last word: a request to show the treasure fails while m_avatarAllows is
// false.
void RoleFabaoNode::OutsidePro(bool visible) {
    setVisible(visible && m_avatarAllows);
}

void RoleFabaoNode::ShowAvantaID(int avatarId) {
    const auto* avatar = avatarId > 0 ? ConfigTable::AvatarConfig::s_kInstance.Get(avatarId) : nullptr;
    // No avatar, or one without a table entry, allows the treasure.
    m_avatarAllows = !avatar || avatar->IsShowMagicInstrument != 0;
    setVisible(m_avatarAllows);
}
