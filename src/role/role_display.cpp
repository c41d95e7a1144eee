// Role: its place on the map's layers, its parts and their colours, and what hangs over its head.
#include <cstdio>

#include "base/pictures.h"
#include "item/package_manager.h"
#include "map/db_buffer.h"
#include "map/map_manager.h"
#include "render/actor_role.h"
#include "resource/textrue_data_mgr.h"
#include "role/player_title_ui.h"
#include "role/role_fabao_node.h"
#include "role/role_head_blood_ui.h"
#include "role/role_manager.h"
#include "social/team_mgr.h"

using engine::Color3;
using engine::Vec2;

namespace {

constexpr int orderOfNew = 13;        // until it is sorted by its place
constexpr float headHeight = 131;     // above its feet
constexpr uint32_t fireRingType = 2;  // lies under everybody

// The colour that a buff gives its bearer.
struct Tint {
    // The named tints are markers to compare with. A tint left at its defaults equals none, and
    // the negative values of gray and translucent stand for a treatment rather than a colour, so
    // test for them before calling color(), where -1 would turn into 255.
    static const Tint none, gray, translucent;

    static Tint of(const std::string& text) {
        Tint tint;
        // Text such as "{255,0,0}" gives red. Numbers that cannot be read leave their fields at
        // 255, so text of another form comes out equal to none.
        std::sscanf(text.c_str(), "{%d,%d,%d}", &tint.red, &tint.green, &tint.blue);
        return tint;
    }
    Color3 color() const { return {uint8_t(red), uint8_t(green), uint8_t(blue)}; }
    bool operator==(const Tint&) const = default;

    int red = 255, green = 255, blue = 255;
};
const Tint Tint::none, Tint::gray{-1, -1, -1}, Tint::translucent{-2, -2, -2};

}  // namespace

// On the map.

void Role::addToMap() {
    // Only the first call after a removal attaches the node. What follows this block runs on each
    // call, so calling again for a role already on the map merely refreshes its displays.
    if (!m_node->getParent()) {
        MapManager::getInstance().addWorldChild(m_node, orderOfNew);
        InitFootNode();
        if (m_selfEffectId != 0) playKeptEffect();  // it has stopped with the last map
    }
    initBloodUi();
    if (m_headUi) m_headUi->addToWorld();
    if (m_titleUi) m_titleUi->addToWorld();
    if (m_fabao && !m_fabao->getParent()) {
        m_fabao->addToWorld();
        m_fabao->updatePos(getHeadAnchor());
        m_fabao->UpdateTestDir(getRoleDir(), m_act, getPosition());
    }
    placeHeadDisplays();
    // Has to come after initBloodUi, which creates the head display hidden; showNode then reveals
    // it even when the node itself was visible already.
    setVisiable(true);
    if (IsPlayer()) CTextrueDataMgr::getInstance().refreshGrade();
}

void Role::addToScene(engine::Node* parent) {
    if (parent && !m_node->getParent()) parent->addChild(m_node, orderOfNew);
    setVisiable(true);
}

void Role::removeFromMap() {
    // Read before the node is detached, because afterwards the parent is gone. A second removal
    // thus doesn't refresh the grade again.
    const bool wasOnMap = m_node->getParent();
    m_node->removeFromParent();
    if (m_headUi) {
        m_headUi->SetDeathView(false);
        m_headUi->removeFromWorld();
    }
    if (m_fabao) m_fabao->removeFromParent();
    if (m_titleUi) m_titleUi->removeFromWorld();
    if (wasOnMap && IsPlayer()) CTextrueDataMgr::getInstance().refreshGrade();
}

// Takes the role back to a bare state for another use: actors, title and treasure are given up,
// while the layers and the head display are kept and only reset.
void Role::resetDisplay() {
    for (int part = 0; part < ActorPart::count; ++part) {
        dropActor(part);
        if (m_layers[part]) m_layers[part]->setVisible(true);
    }
    if (m_headUi) m_headUi->reset();
    // The member is already null while the title is being removed, so nothing called from there
    // can reach it through the role.
    if (auto title = std::exchange(m_titleUi, nullptr)) title->removeFromWorld();
    if (auto fabao = std::exchange(m_fabao, nullptr)) fabao->removeFromParent();
    resetRoleBound();
    m_lookReady = m_hasTextures = false;
    m_mode = fullMode;
    m_singleMode = m_alwaysTranslucent = m_gray = m_deadView = m_appears = false;
    m_translucent = true;
    m_tintTime = 0;
}

// Parts.

engine::Node* Role::makeLayer(int part, int order) {
    // The order counts only when the layer is made. Later calls return the existing layer where it
    // is, whatever order they pass.
    if (!m_layers[part]) {
        m_layers[part] = engine::Node::create();
        m_node->addChild(m_layers[part], order);
    }
    return m_layers[part];
}

CActorRole* Role::adoptActor(int part, CActorRole* actor, engine::Node* layer, int order) {
    // Without an actor or a layer the slot stays as it was. An actor already in the slot is not
    // stopped or detached here; dropActor does that.
    if (!actor || !layer) return nullptr;
    m_actors[part] = actor;
    layer->addChild(actor, order);
    // An actor that joins a gray or dead role must turn gray at once, since setRoleGray reached
    // only the actors present at the time.
    if (m_gray || m_deadView) actor->setGray(true);
    return actor;
}

void Role::dropActor(int part) {
    if (auto actor = std::exchange(m_actors[part], nullptr)) {
        actor->stop();
        actor->removeFromParent();
    }
}

CActorRole* Role::getActor(int part) const {
    // Checks the range, so callers such as GetActRoleLookKey may pass a part number that doesn't
    // exist and get an empty answer.
    return part >= 0 && part < ActorPart::count ? m_actors[part].get() : nullptr;
}

void Role::playOnParts(Play play, float seconds) {
    if (m_active) forEachActor([&](CActorRole& actor, int) { (actor.*play)(getRoleDir(), seconds); });
}

bool Role::arePartsLoaded() const {
    // Empty slots count as loaded, so a role without any actors is loaded too.
    return std::all_of(m_actors.begin(), m_actors.end(),
                       [](const auto& actor) { return !actor || actor->isStatusOK(); });
}

// An actor without a look stays hidden: it still holds the last picture of what was taken off.
void Role::showActor(CActorRole& actor, bool shown) {
    actor.SetFartherVisible(shown, true);
    actor.setVisible(shown && !actor.GetLookKey().empty());
}

int Role::getBodyFrame() const {
    const CActorRole* body = m_actors[ActorPart::body];
    // Gives -1 without a body and in every act but ACT_ATTACK, so also during ACT_RIDE_ATTACK.
    return body && m_act == ACT_ATTACK ? body->getFrameIndex() : -1;
}

engine::Size Role::GetBodySize() const {
    const CActorRole* body = m_actors[ActorPart::body];
    return body ? body->getContentSize() : engine::Size{512, 512};
}

std::string Role::GetActRoleLookKey(int part) const {
    return getActor(part) ? getActor(part)->GetLookKey() : "";
}

int Role::GetActRoleLookFrameCount(int part) const {
    return getActor(part) ? getActor(part)->GetFrameMaxCount() : 0;
}

void Role::setMode(int mode, bool keep) {
    // With keep set, a repeated mode costs nothing. SetSingleMode passes false to have the same
    // mode applied to the parts again.
    if (keep && mode == m_mode) return;
    m_mode = mode;
    // The cutter is 1 in full mode, 60 in low mode and 2 in any other. Actors know only the middle
    // and low modes, so the remaining ones reach them as full mode, though with a cutter of 2.
    const int cutter = mode == fullMode ? 1 : mode == lowMode ? 60 : 2;
    forEachActor([&](CActorRole& actor, int) {
        actor.setMode(mode == midMode || mode == lowMode ? mode : fullMode);
        if (actor.isVisible()) actor.setFrameCutter(cutter);
    });
}

void Role::SetSingleMode(bool single) {
    m_singleMode = single;
    setMode(m_mode, false);
}

void Role::setCurrentScale(float scale) {
    forEachActor([&](CActorRole& actor, int) { actor.setScale(scale); });
}

// Every frame.

void Role::updateActor(int part, float seconds) {
    if (m_actors[part]) m_actors[part]->update(seconds);
}

// Out of view, idle parts only have to look for a new memory grade or look. They do
// so a few times a second, and not for all creatures in the same frame.
void Role::updateAllActors(float seconds) {
    constexpr unsigned leastIdleFrames = 12;
    // The pause ends early as soon as the act changes, the look is no longer ready or the role
    // becomes visible.
    if (m_idleFrames > 0 && m_act == m_idleAct && m_lookReady && !isVisible()) {
        --m_idleFrames;
        return;
    }
    bool idle = !isVisible();
    forEachActor([&](CActorRole& actor, int) {
        actor.update(seconds);
        // Asked after the update, which may have given the actor work. The update stands apart
        // from this condition so that one busy actor doesn't keep the later ones from being
        // updated.
        idle = idle && actor.isIdle();
    });
    m_idleAct = m_act;
    // Gives 12 to 23 frames of pause, spread by id: id 30 waits 12 + 30 % 12 = 18 frames. The cast
    // to unsigned keeps the remainder from being negative.
    m_idleFrames = idle ? leastIdleFrames + static_cast<uint64_t>(m_id) % leastIdleFrames : 0;
}

void Role::prefetchFields() const {
    constexpr size_t cacheLine = 64;
    const char* start = reinterpret_cast<const char*>(this);
    constexpr size_t bytes = sizeof(Role) + 2 * cacheLine;  // with the first fields of its kind
    // A prefetch is only a hint and doesn't fault, so reaching past the end of the object does no
    // harm.
    for (size_t at = 0; at < bytes; at += cacheLine) __builtin_prefetch(start + at);
}

// Reads fields of the role to find the addresses, so it pays off only once prefetchFields has had
// time to bring those in.
void Role::prefetchParts() const {
    __builtin_prefetch(m_node.get());
    __builtin_prefetch(m_attributes.data());
}

void Role::updateNormal(float seconds) {
    updateAllActors(seconds);
    // Zero means that no timer runs. With 0.5 left and a frame of 0.6 the time falls to -0.1, and
    // updateRolleColor works out the colour anew from the buffs that remain and sets the timer
    // again.
    if (m_tintTime > 0 && (m_tintTime -= seconds) <= 0) updateRolleColor();
    updateBuffEffectsForMount();
    updateEffectPos();
}

// Updates the named parts directly, without the idle pause of updateAllActors and without counting
// down the tint.
void Role::updateMid(float seconds) {
    if (m_offlineRobot) return;
    for (int part : {ActorPart::body, ActorPart::head, ActorPart::weapon}) updateActor(part, seconds);
    if (isRider()) {
        updateActor(ActorPart::mountHead, seconds);
        updateActor(ActorPart::mount, seconds);
    }
    updateEffectPos();
}

void Role::updateHigh(float seconds) {
    if (m_offlineRobot) return;
    updateActor(ActorPart::body, seconds);
    // Head and weapon move on only during an attack here; in other acts they keep their picture to
    // save work.
    if (m_act == ACT_ATTACK || m_act == ACT_RIDE_ATTACK) {
        updateActor(ActorPart::head, seconds);
        updateActor(ActorPart::weapon, seconds);
    }
    if (isRider()) updateActor(ActorPart::mount, seconds);
    updateEffectPos();
}

void Role::updateSimple(float seconds) {
    UpdateTitlePos();
    if (!m_offlineRobot) updateActor(ActorPart::whole, seconds);
}

void Role::updateRoleOrderOnMap() {
    const MapManager& maps = MapManager::getInstance();
    if (m_node->getParent()) {
        // The dead go 10 lower than the living at the same place: at 200 a corpse gets 190, so
        // that those who stand on it are drawn over it.
        const float order = maps.getZOrderAtPoint(getPosition()) - (isDead() ? 10 : 0);
        m_node->setOrder(m_typeId == fireRingType ? 1 : static_cast<int>(order));
    }
    if (!m_offlineRobot && !m_isMy) setAlpha(maps.isAlpha(getPosition()));
}

// Most creatures of a map are hidden, and sorting those would be in vain.
void Role::updateOrderAndView() {
    // Visibility is settled first, so a role that comes into view here is also placed in the same
    // call.
    if (m_active) updateDistanceLocal();
    if (isVisible()) updateRealPosition();
}

// Visibility.

void Role::updateDistanceLocal() {
    const Role* player = RoleManager::getInstance().getLocalPlayer();
    if (m_isNew || !player || player == this) return;
    const bool near = !isOutsideView(player->getPosition(), getPosition(), false);
    // Acts only on a change, so crossing the edge of the view runs the effects once. A role that
    // staysHidden remains invisible and is therefore asked again each time.
    if (near != isVisible()) {
        if (near) {
            comeIntoView();
        } else {
            leaveView();
        }
    }
}

void Role::comeIntoView() {
    if (staysHidden()) return;
    setVisiable(true);
    // Setting the colour again on entry picks up buffs that came or went while the role was out of
    // view.
    updateRolleColor();
    if (!IsMonster()) return;
    if (m_headUi && !isDead()) m_headUi->UPdateHPShow();
    m_appears = true;
}

void Role::leaveView() {
    setVisiable(false);
    if (!IsMonster()) return;
    if (m_headUi) m_headUi->outViewHide();
    m_appears = false;
}

void Role::showNode(bool visible) {
    if (visible != isVisible()) {
        m_node->setVisible(visible);
        SetTitleOutSideView(visible);
    }
    // The head display and the treasure are told on every call, not just on a change, because they
    // may have been created since the node was last switched.
    if (m_headUi) m_headUi->showUI(visible);
    updateCompanionInView(visible);
}

void Role::setVisiable(bool visible) {
    showNode(visible);
    forEachActor([&](CActorRole& actor, int part) {
        if (part != ActorPart::held) actor.SetFartherVisible(visible, true);
    });
}

// Colours.

void Role::setShading(CActorRole& actor, bool dyed) {
    if (dyed) {
        actor.InitHue();
    } else {
        actor.InitNormal();
    }
    // Comes last so that gray wins over whichever shading was just set up.
    if (actor.getGray()) actor.InitGray();
}

// The shader that dyes takes no tint.
void Role::setRoleColor(const Color3& color) {
    if (m_deadView) return;
    // A dyed role gives up its dye while a buff colours it: red switches it to normal shading, and
    // white brings the dye back.
    const bool dyed = m_showsDye && !m_singleMode && color == engine::white;
    forEachActor([&](CActorRole& actor, int) {
        setShading(actor, dyed);
        actor.setColor(color);
    });
}

void Role::setRoleColor(int rgb) {
    setRoleColor(ChangeDwordToColor(rgb));
}

// Of several buffs that colour it the last one counts.
void Role::updateRolleColor() {
    if (m_offlineRobot) return;
    const sVecBuffData* buffs = TeamMgr::getInstance().GetBuffData(m_id);
    Tint tint;
    m_tintTime = 0;
    for (size_t i = 0; buffs && i < buffs->size(); ++i) {
        const BufferData& buff = (*buffs)[i];
        const Tint own = Tint::of(MapManager::getInstance().getBufferForDB(buff.nBuffID)->RoleColor);
        // A buff without a tint must not wipe out an earlier one. Given red with 10 left, gray
        // with 5 and an untinted buff with 60, the role is gray and the timer is 5.
        if (own == Tint::none) continue;
        tint = own;
        m_tintTime = buff.nTimeLeft;
    }
    m_gray = tint == Tint::gray;
    // The death view keeps the role gray even when no buff asks for it.
    setRoleGray(m_gray || m_deadView);
    m_alwaysTranslucent = tint == Tint::translucent || getRoleState(EState::translucent);
    if (!m_gray && tint != Tint::translucent) setRoleColor(tint.color());
}

void Role::setRoleGray(bool gray) {
    if (!m_active) return;
    forEachActor([&](CActorRole& actor, int part) {
        if (part != ActorPart::held) actor.setGray(gray);
    });
}

void Role::SetPlayerDeadView(bool on) {
    if (m_headUi) m_headUi->SetDeathView(on);
    // The flag must change before updateRolleColor runs below, as setRoleColor does nothing while
    // it is set. The old value makes a repeated switching off leave the parts alone.
    const bool wasOn = std::exchange(m_deadView, on);
    if (on) return setRoleGray(true);
    // A buff that grays the role outlasts the death view, so the parts then stay gray.
    if (!wasOn || m_gray) return;
    setRoleGray(false);
    updateRolleColor();
}

void Role::setAlpha(bool translucent) {
    // Compares with the last value applied, so the parts are touched only when the role walks into
    // or out of a translucent place.
    if (!isVisible() || m_offlineRobot || translucent == m_translucent) return;
    m_translucent = translucent;
    const uint8_t opacity = translucent ? 128 : 255;
    forEachActor([&](CActorRole& actor, int) { actor.setOpacity(opacity); });
    if (m_headUi) m_headUi->setOpacity(opacity);
}

void Role::setSelect(bool selected) {
    if (!m_active) return;
    forEachActor([&](CActorRole& actor, int part) {
        // Relies on the order of the ActorPart numbers: those after whole get no selection mark,
        // so a new part's place in that list decides whether it is marked.
        if (part <= ActorPart::whole) actor.setSelect(selected);
    });
}

// Touches.

bool Role::isInTouchZone(const Vec2& offset) {
    // Offsets are from the feet: 30 to either side, from 20 below to 60 above. A touch at (0, 50)
    // counts, one at (0, 70) doesn't.
    return engine::Rect(-30, -20, 60, 80).contains(offset);
}

const engine::Rect* Role::getTouchRect() const {
    const engine::Rect& rect = m_touchRects[getRoleDir() % octDirCount];
    // A rectangle less than 1 in both width and height means that none was given for this
    // direction. The pointer leads into the role's own array.
    return rect.size.width >= 1 || rect.size.height >= 1 ? &rect : nullptr;
}

bool Role::isTouchedOnBody(const Vec2& point) const {
    const Vec2 offset = point - getPosition();
    if (isInTouchZone(offset)) return true;
    // Where a rectangle exists, its answer is final; the body's own touch test serves only roles
    // without one.
    if (const engine::Rect* rect = getTouchRect()) return rect->contains(offset);
    const CActorRole* body = m_actors[ActorPart::body];
    // The body's layer may be raised above the node. With the layer at 20, an offset of (40, 90)
    // is tested as (40, 70). The layer must exist whenever there is a body.
    return body && body->isTouchTest(offset - Vec2(0, m_layers[ActorPart::body]->getPositionY()));
}

bool Role::isTouched(const Vec2& point) const {
    return isVisible() && isTouchedOnBody(point);
}

bool Role::isInBody(const Vec2& point) const {
    const engine::Rect* rect = getTouchRect();
    const CActorRole* body = m_actors[ActorPart::body];
    // Falls back to 1 to avoid dividing by zero. At scale 2 a point 80 above the feet is looked up
    // at 40, since the rectangle is given for the unscaled body.
    const float scale = body && body->getScale() > 0 ? body->getScale() : 1;
    return isVisible() && rect && rect->contains((point - getPosition()) / scale);
}

// Over its head.

Vec2 Role::getHeadAnchor() const {
    return getPosition() + Vec2(0, headHeight + nameTitleY);
}

void Role::placeHeadDisplays() {
    const Vec2 anchor = getHeadAnchor();
    if (m_headUi) m_headUi->updatePosition(anchor.x, anchor.y);
    if (m_fabao) m_fabao->setPosition(anchor);
    if (m_titleUi) m_titleUi->updatePosition(anchor);
}

void Role::UpdateTitlePos() {
    if (m_titleUi) m_titleUi->updatePosition(getHeadAnchor());
}

void Role::initBloodUi() {
    initBloodUiEx(RoleHeadBloodUi::otherKind);
}

void Role::initBloodUiEx(int kind) {
    // The kind matters only when the display is first made; a later call with another kind keeps
    // the existing one.
    if (!m_headUi) {
        m_headUi = RoleHeadBloodUi::create(kind);
        m_headUi->showUI(false);
        // The name may have been set before there was a display to show it.
        if (!m_name.empty()) m_headUi->setName(m_name);
    }
    // Set on every call, because either state may have changed since the display was made.
    m_headUi->SetOutLineRobotTip(m_offlineRobot);
    m_headUi->SetDeathView(m_deadView);
    placeHeadDisplays();
}

// Without a head display the request is dropped, as in the setters that follow; nothing is stored
// here to be applied later.
void Role::showNameLight(bool on) {
    if (m_headUi) m_headUi->showNameLight(on);
}

void Role::showRoleHeadHpUi(bool show) {
    if (m_headUi) m_headUi->setHpVisiable(false, show);
}

void Role::ShowTalkPaoPao(const std::string& text) {
    if (m_headUi) m_headUi->SetTalkString(text);
}

void Role::setCityName(const std::string& name) {
    if (m_headUi) m_headUi->setCityName(name);
}

void Role::setNameColor(const Color3& color) {
    if (m_headUi) m_headUi->setNameColor(color);
}

void Role::setNameColor(int rgb) {
    setNameColor(ChangeDwordToColor(rgb));
}

Color3 Role::getNameColor() const {
    return m_headUi ? m_headUi->getNameColor() : engine::white;
}

void Role::setNameOpacity(int opacity) {
    if (m_headUi) m_headUi->setNameOpacity(opacity);
}

void Role::setGuildNameColor(const Color3& color) {
    if (m_headUi) m_headUi->setGuildNameColor(color);
}

void Role::setSBKNameColor(const Color3& color) {
    if (m_headUi) m_headUi->setSBKNameColor(color);
}

void Role::BackSBKNameColor() {
    if (m_headUi) m_headUi->BackSBKNameColor();
}

void Role::setGuildWarColour(const Color3& color) {
    if (m_headUi) m_headUi->setGuildWarColour(color);
}

void Role::BackGuildWarColor() {
    if (m_headUi) m_headUi->BackGuildWarColor();
}

void Role::SetPKGrayView(bool on) {
    if (m_headUi) m_headUi->SetPKView(on);
}

// The magic treasure.

void Role::updateCompanionInView(bool visible) {
    if (!m_fabao) return;
    const bool isWorn =
        !m_isMy || PackageManager::getInstance().getItemWithConIndex(EICT_Equip, EquipPos::fabao);
    // Only the player's own role is checked against the equipment. For others a treasure that
    // exists counts as worn.
    m_fabao->OutsidePro(visible && isWorn);
}

void Role::changeFabaoEffect(bool attacks) {
    if (m_fabao) m_fabao->playFabaoAttact(attacks);
}

void Role::FabaoBack() {
    if (m_fabao) m_fabao->movEndToStand();
}

void Role::FabaoShowMagicInstrument(int avatarId) {
    if (!m_fabao) return;
    m_fabao->ShowAvantaID(avatarId);
    // Applied again after the avatar changes, so that a role out of view or a treasure not worn
    // stays hidden.
    updateCompanionInView(isVisible());
}
