// Player: the parts that show what it wears, their dyes, costumes and avatars, and what of them is visible.
#include "base/settings.h"
#include "item/package_manager.h"
#include "map/map_manager.h"
#include "render/actor_kinds.h"
#include "role/player.h"
#include "role/player_title_ui.h"
#include "role/role_fabao_node.h"
#include "role/role_head_blood_ui.h"
#include "role/role_manager.h"
#include "skill/auto_game_set_mgr.h"

using namespace ActorPart;

// The sheets of one thing that is worn, for one sex.
struct Player::Look {
    Look() = default;
    // The row holds separate files for women, so a look is built for one sex and has to be fetched
    // again if that changes.
    Look(const RoleManager::DisplayData& row, bool female)
        : name(female ? row.FamelAnimFile : row.AnimFile),
          shadowName(female ? row.FamelShadowAnimFile : row.ShadowAnimFile),
          split(row.issplited != 0) {}

    std::string name, shadowName;
    bool split = false;
};

namespace {

int setting(int number) {
    return AutoGameSetMgr::getInstance().GetAutoGameFunEvent(number);
}

// Decides whether loadPart makes an actor that accepts a hue.
bool takesDye(int part) {
    return part == body || part == weapon || part == extraCloak || part == backPiece;
}

bool isInSingleLook(int part) {
    return part == body || part == weapon || part == head;
}

// The local player is exempt, so the setting cannot make one's own figure vanish.
bool isHiddenBySetting(const Player& player) {
    return !player.isLocalPlayer() && setting(GameSwitch::hidePlayers) != 0;
}

bool isPosition(int position) {
    return position >= 0 && position < DISPLAY_COUNT;
}

}  // namespace

void Player::resetLook() {
    // The fields alone are cleared. Actors that exist keep their pictures until loadAnimate runs
    // with the new values.
    m_displayValues = {};
    m_displayHues = {};
    m_fashion = m_fashionWeapon = noFashion;
    m_wearsFashion = false;
    m_splitParts.reset();
    m_avatars.clear();
    m_attackSound = m_hitSound = bareHandSound;
}

// What it wears.

int Player::switchBodyIndex(int position) {
    // In the order of ePlayerDisplayAttr. Hat and helmet share the head, and both back positions
    // share one part, so loadHead and loadAnimate must choose between them. The treasure has -1
    // because it is a node of its own and not an actor.
    constexpr int parts[DISPLAY_COUNT] = {body,   wing, weapon,    head,       cloak,    head,
                                          shield, -1,   backPiece, extraCloak, backPiece};
    return isPosition(position) ? parts[position] : -1;
}

uint32_t Player::getDisplayAttr(int position) const {
    return isPosition(position) ? m_displayValues[position] : 0;
}

void Player::setDisplayAttr(int position, uint32_t value) {
    if (!isPosition(position)) return;
    m_displayValues[position] = value;
    const PackageManager& package = PackageManager::getInstance();
    if (position == DISPLAY_BODY) {
        const EquipTypeData& type = package.getEquipTypeData(value);
        // Both are overwritten with every new body, so the cloak and back piece of the former one
        // do not stay on.
        m_displayValues[DISPLAY_BODY_CLOAK] = type.ExCloak;
        m_displayValues[DISPLAY_BODY_BACK] = type.ExTergite;
        if (type.PosIndex == EquipPos::costume) setFashionEquip(fashionWithHelmet);
        if (type.PosIndex == EquipPos::secondBody) setFashionEquip(fullFashion);
    } else if (position == DISPLAY_WEAPON) {
        const ItemTypeData* type = package.getPackateForTypeid(value);
        // The sounds follow the weapon's item type; a value without a type falls back to the bare
        // hand.
        m_attackSound = type ? type->SlashSound : bareHandSound;
        m_hitSound = type ? type->HitSound : bareHandSound;
    }
}

bool Player::hasWeapon() const {
    // Judged by the picture that the weapon part has, not by the display value, and true for
    // warriors alone.
    return isWarrior() && !GetActRoleLookKey(weapon).empty();
}

Player::Look Player::getLook(uint32_t displayValue) const {
    return {RoleManager::getInstance().getDisplayData(displayValue), getSex() == 0};
}

Player::Look Player::getBodyLook() const {
    Look look = getLook(m_displayValues[DISPLAY_BODY]);
    // A body must have a picture, so an empty name is replaced by the naked model of the same sex.
    // Its split goes with it, since the flag describes that sheet; shadowName stays as the body's
    // row had it.
    if (look.name.empty()) {
        const Look naked(RoleManager::getInstance().getNakedModel(), getSex() == 0);
        look.name = naked.name;
        look.split = naked.split;
    }
    return look;
}

// Building the parts.

bool Player::loadAnimate(unsigned int, Vec2) {
    const bool own = isLocalPlayer();
    // The local player is drawn in full whatever the setting says.
    const bool simplified = !own && setting(GameSwitch::simplePlayers) == 1;
    // The name is handed back for SaveRole at the end.
    auto load = [&](int position) {
        Look look = getLook(m_displayValues[position]);
        loadPart(switchBodyIndex(position), look.name, look.split, simplified);
        return look.name;
    };

    const Look bodyLook = getBodyLook();
    loadShadow(bodyLook, simplified);
    loadPart(body, bodyLook.name, bodyLook.split, simplified);
    const std::string wingName = load(DISPLAY_WING), weaponName = load(DISPLAY_WEAPON);
    for (int position : {DISPLAY_CLOAK, DISPLAY_SHIELD, DISPLAY_BODY_CLOAK}) load(position);
    // Both positions lead to the same part, so exactly one is loaded: the back piece that is worn,
    // or else the one that comes with the body. Loading both would let the second replace the
    // first.
    load(getLook(m_displayValues[DISPLAY_BACK]).name.empty() ? DISPLAY_BODY_BACK : DISPLAY_BACK);
    loadFabao(getLook(m_displayValues[DISPLAY_FABAO]).name);
    // Needs the body and weapon actors made above, as the hue is set on them. The head and the
    // mount loaded afterwards take no dye from here.
    attachHue();
    loadHead(simplified);
    loadMount();

    setWing(setting(GameSwitch::hideWings) != 1);
    if (simplified) {
        // The flag has to be set before the call, because SingleModePro passes m_singleMode on to
        // the actors.
        m_singleMode = true;
        SingleModePro(true);
    }
    // loadPart shows parts again once the look is ready, so a player hidden by the setting must be
    // hidden anew. Before that, the parts are still invisible.
    if (m_lookReady && setting(GameSwitch::hidePlayers) == 1) setRoleHide(false);
    if (own) ClientCfg::getInstance().SaveRole(bodyLook.name, weaponName, wingName);
    return true;
}

CActorRole* Player::makeActor(int part, bool dyed) {
    // An existing actor is returned as it is: dyed counts just when the part is first made.
    if (m_actors[part]) return m_actors[part];
    engine::Node* layer = makeLayer(part, 7);
    layer->setPositionY(gAnimOffsetY);
    CActorRole* actor = adoptActor(part, CActorPlayer::create(), layer);
    if (!actor) return nullptr;
    actor->SetForbidenHue(!dyed);
    // Invisible until showLoadedParts, or loadPart on a look that is ready, so that a half-loaded
    // figure does not appear.
    actor->setVisible(false);
    return actor;
}

// An empty name takes the part off.
CActorRole* Player::loadPart(int part, const std::string& name, bool split, bool simplified) {
    CActorRole* actor = makeActor(part, takesDye(part));
    if (!actor) return nullptr;
    if (!name.empty()) {
        // Remembered apart from the actor, which may be wearing an avatar with another kind of
        // sheet. changeToAvatar restores the actor from here when the avatar ends.
        m_splitParts[part] = split;
        // While an avatar is on, the actor's setting belongs to the avatar's sheet and is left
        // alone.
        if (!actor->isAvatar()) actor->setPerAction(split);
        actor->setRestOnly(m_offlineRobot);
        // A part that is changed during an action takes up the direction and action of the others,
        // in the riding form for a rider.
        if (!m_needsFirstState) actor->setCurDir(getRoleDir(), changeActor(isRider(), m_act));
    }
    actor->setBodyPart(name, part);
    actor->loadActor(name, isLocalPlayer(), isRider(), m_needsFirstState, false, simplified);
    // On a first load this is left to showLoadedParts, which shows the parts together.
    if (m_lookReady && !name.empty()) showActor(*actor, fashionShows(part));
    return actor;
}

// A body without a shadow gets the actor too, as an avatar may bring one.
void Player::loadShadow(const Look& bodyLook, bool simplified) {
    // The shadow is told the body's look before its own is loaded, even when the latter is empty.
    if (CActorRole* actor = makeActor(shadow, false)) actor->setFollowAnimate(bodyLook.name);
    loadPart(shadow, bodyLook.shadowName, bodyLook.split, simplified);
}

// A hat, else a helmet, else the hair.
void Player::loadHead(bool simplified) {
    Look look = getLook(m_displayValues[DISPLAY_HAT]);
    if (look.name.empty()) look = getLook(m_displayValues[DISPLAY_HELMET]);
    const int hair = static_cast<int>(getAttribute(Attribute::hair));
    // Hair is used when neither hat nor helmet has a picture; 0 or less means no hair, and the
    // head part is then taken off. Hair has no display row to say so, hence split is set by hand.
    if (look.name.empty() && hair > 0) {
        look.name = PackageManager::getInstance().getHair(hair).View;
        look.split = true;
    }
    loadPart(head, look.name, look.split, simplified);
}

void Player::loadMount() {
    const EquipTypeData& type = PackageManager::getInstance().getEquipTypeData(m_rideId);
    // The mount's head is kept as text in the mount's row. Text that does not start with a number
    // gives 0.
    const uint32_t headValue = std::strtoul(type.ExHouseHeadId.c_str(), nullptr, 10);
    for (int part : {mount, mountHead}) {
        CActorRole* actor = makeActor(part, false);
        const Look look(RoleManager::getInstance().getDisplayData(part == mount ? type.typeId : headValue),
                        getSex() != 1);
        if (isRider() && !look.name.empty())
            loadPart(part, look.name, look.split, false);
        else if (actor)
            actor->stop();
    }
}

void Player::loadFabao(const std::string& name) {
    if (name.empty() || m_offlineRobot) {
        // The member is emptied before the node is removed, so nothing can reach the old treasure
        // through m_fabao meanwhile.
        if (auto fabao = std::exchange(m_fabao, nullptr)) fabao->removeFromParent();
        return;
    }
    // A treasure that is already out changes its picture and keeps its place.
    if (m_fabao) return m_fabao->loadAnimate(name);
    m_fabao = RoleFabaoNode::create(name, getRoleDir());
    m_fabao->updatePos(getHeadAnchor());
    FabaoShowMagicInstrument(m_avatarId);
    if (!m_node->getParent()) return;  // addToMap brings it along
    m_fabao->addToWorld();
    m_fabao->setOrder(static_cast<int>(MapManager::getInstance().getZOrderAtPoint(getPosition())));
}

void Player::creatActorRoleByTag(const std::string& look, int part) {
    if (part < 0 || part >= ActorPart::count) return;
    if (CActorRole* actor =
            makeActor(part, part == mount || part == body || part == backPiece || part == whole))
        actor->loadActor(look, false, false, false, false, false);
}

void Player::checkAllPartReady() {
    // Comes before the early return, since a player may mount long after its look became ready.
    if (m_mounting) updateMounting();
    if (m_lookReady || !m_actors[body]) return;
    // Relies on the numbering of the parts: a rider also waits for those from the mount up to the
    // body. Parts numbered after the weapon are not waited for, and a part without an actor holds
    // nothing up.
    for (int part = isRider() ? mount : body; part <= weapon; ++part) {
        if (m_actors[part] && !m_actors[part]->isStatusOK()) return;
    }
    showLoadedParts();
}

void Player::showLoadedParts() {
    // Set first because changeToAvatar ignores calls while m_lookReady is false, and avatars are
    // attached below.
    m_lookReady = m_hasTextures = true;
    m_rideChanged = isRider();  // one that comes riding has its name higher, too
    if (m_headUi) m_headUi->showUI(isVisible());
    forEachActor([this](CActorRole& actor, int part) {
        // In the simple look, the parts after the weapon stay invisible except for the head.
        if (!m_singleMode || part <= weapon || part == head) showActor(actor, fashionShows(part));
    });
    attachAvatar();
    attachHue();
}

void Player::updateWeaponZOrder() {
    forEachActor([this](CActorRole& actor, int part) {
        // The order is asked of the actor after each change of animation, as doPlayAnimal ends
        // with this call. Layers beyond the back piece keep the order they have.
        if (part <= backPiece) m_layers[part]->setOrder(actor.getCurrentZorder(part));
    });
}

// Dyes.

void Player::setDisplayHue(int position, int hue, bool) {
    constexpr int fullTurn = 628;
    if (!isPosition(position)) return;
    // Brought into 0 to 627: 700 becomes 72, 628 becomes 0, and a negative hue counts as undyed.
    m_displayHues[position] = hue < 0 ? 0 : hue % fullTurn;
    setPartHue(switchBodyIndex(position), m_displayHues[position]);
}

void Player::setPartHue(int part, int hue) {
    CActorRole* actor = getActor(part);
    // An equal hue ends here, which lets attachHue be called freely after each load. The dye mode
    // is applied before the hue is set.
    if (!actor || actor->GetHueEx() == hue) return;
    applyDyeMode(*actor);
    actor->setHue(hue);
}

void Player::attachHue() {
    UpdateActorBodyHue(DISPLAY_BODY);
    UpdateActorBodyHue(DISPLAY_WEAPON);
    // Has to be last, because the extra cloak and the back piece copy the hue that the body has
    // just received.
    UpdateActorCloakAndTergiteHue();
}

void Player::UpdateActorBodyHue(int position) {
    if (position != DISPLAY_BODY && position != DISPLAY_WEAPON) return;
    const int part = switchBodyIndex(position);
    const CActorRole* actor = m_actors[part];
    if (!actor || actor->isMemoryGrade()) return;
    // For the local player the worn item is asked; for others, the hue given through setDisplayHue
    // counts.
    setPartHue(part, isLocalPlayer() ? getOwnDye(position, actor->GetHueEx()) : getOthersDye(position));
}

// The own player's dye is that of the item in its equipment.
int Player::getOwnDye(int position, int currentHue) const {
    PackageManager& package = PackageManager::getInstance();
    const EquipTypeData& type = package.getEquipTypeData(m_displayValues[position]);
    const ItemDataInfo* item = type.PosIndex >= 0 ? package.getWornAtPosIndex(type.PosIndex) : nullptr;
    // If nothing is worn in that place, the display row decides, and a negative hue there becomes
    // 0.
    if (!item) return std::max(RoleManager::getInstance().getDisplayData(m_displayValues[position]).hue, 0);
    // The item's own dye wins over that of its type. With 0 on the item and 120 on the type the
    // result is 120; with 0 on both, the current hue stays, so setPartHue changes nothing.
    return item->m_nHue > 0 ? item->m_nHue : type.hue > 0 ? type.hue : currentHue;
}

int Player::getOthersDye(int position) const {
    // A hue of 0 means that none was given, so the type's own dye is used, with negatives taken as
    // 0.
    if (m_displayHues[position] != 0) return m_displayHues[position];
    return std::max(PackageManager::getInstance().getEquipTypeData(m_displayValues[position]).hue, 0);
}

void Player::UpdateActorCloakAndTergiteHue() {
    // Without a body the two parts are set back to 0.
    const int hue = m_actors[body] ? m_actors[body]->GetHueEx() : 0;
    setPartHue(extraCloak, hue);
    setPartHue(backPiece, hue);
}

// Costumes.

// A costume hides other things that are worn, but never the mount.
bool Player::fashionShows(int part) const {
    if (part == mount || part == mountHead) return true;
    // A full costume leaves body and weapon; fashionWithHelmet leaves the head as well. With
    // noFashion, every part passes the last line.
    if (m_fashion == fullFashion) return part == body || part == weapon;
    return m_fashion != fashionWithHelmet || part == body || part == weapon || part == head;
}

void Player::setFashionEquip(int mode) {
    // The new mode is stored before FashionEquipPro runs, as fashionShows reads it. Setting the
    // same mode again does nothing.
    if (std::exchange(m_fashion, mode) != mode) FashionEquipPro();
}

void Player::FashionEquipPro() {
    // Otherwise a change of costume would bring back parts of a player whom the setting hides.
    if (isHiddenBySetting(*this)) return;
    forEachActor([this](CActorRole& actor, int part) {
        if (part != whole && actor.isRunning()) actor.SetFartherVisible(fashionShows(part), true);
    });
}

// Avatars.

void Player::changeToAvatar(bool on, int avatarId) {
    if (!m_lookReady || !ConfigTable::AvatarConfig::s_kInstance.Get(avatarId)) return;
    // An avatar that ends beneath the newest is just dropped from the list. With 7 and then 9 on,
    // ending 7 changes nothing on screen; ending 9 instead takes 9 off and puts 7 back on.
    const bool changesShown = on || (!m_avatars.empty() && m_avatars.back() == avatarId);
    // The shown avatar is taken off before another is put on, so the parts pass through their own
    // look in between.
    if (changesShown && !m_avatars.empty()) applyAvatar(false, m_avatars.back());
    // Also done when switching on, so an id that comes twice moves to the end and does not stand
    // in the list twice.
    std::erase(m_avatars, avatarId);
    if (on) m_avatars.push_back(avatarId);
    if (changesShown && !m_avatars.empty()) applyAvatar(true, m_avatars.back());
}

void Player::applyAvatar(bool on, int avatarId) {
    if (const auto* avatar = ConfigTable::AvatarConfig::s_kInstance.Get(avatarId))
        changeToAvatar(on, *avatar);
}

void Player::changeToAvatar(bool on, const ConfigTable::Avatar& avatar) {
    constexpr size_t lookLength = 5;
    const bool monsterForm = avatar.IsMonsterModel >= 1;
    forEachActor([&](CActorRole& actor, int part) {
        if (part == whole || part == held) return;
        bool shown = false;
        // The first five characters of the configured name are the look; a shorter name is taken
        // whole.
        const std::string name = getAvatarRes(avatar, part, shown).substr(0, lookLength);
        // Once the avatar ends, its columns no longer count: the costume and the hiding setting
        // decide again.
        if (!on) shown = fashionShows(part) && !isHiddenBySetting(*this);
        // A part with an avatar picture uses a sheet for each action. All others go back to what
        // loadPart remembered for their own look.
        actor.setPerAction((on && !name.empty()) || m_splitParts[part]);
        if (name.empty())
            actor.avatarProEx(on, monsterForm, shown);
        else
            actor.changeToAvatarMode(on, name, monsterForm, shown);
        if (!on)
            actor.setScale(1);
        else if (!name.empty())
            scaleForAvatar(actor, avatar.Size);
    });
}

std::string Player::getAvatarRes(const ConfigTable::Avatar& avatar, int part, bool& shown) {
    using Row = ConfigTable::Avatar;
    // Pairs each part with its name column and its visibility column in the avatar's row, so a new
    // part needs one more line here.
    constexpr struct {
        int part;
        std::string Row::*name;
        int32_t Row::*shows;
    } columns[] = {
        {body, &Row::ModolId, &Row::IsShowModol},
        {weapon, &Row::WeaponId, &Row::IsShowWeapon},
        {wing, &Row::WingId, &Row::IsShowWing},
        {head, &Row::HelmetId, &Row::IsShowHelmet},
        {cloak, &Row::CloakId, &Row::IsShowCloak},
        {shield, &Row::shieldId, &Row::IsShowshield},
        {backPiece, &Row::TergiteId, &Row::IsShowTergite},
        {shadow, &Row::ShadowId, &Row::IsShowShadow},
    };
    for (const auto& column : columns) {
        if (column.part != part) continue;
        shown = avatar.*column.shows > 0;
        return avatar.*column.name;
    }
    // A part without columns, such as the mount, gives an empty name and leaves shown as the
    // caller set it. changeToAvatar starts with false, so an avatar hides such parts.
    return "";
}

// The simple look, in which only body, weapon and head are drawn.

void Player::SetSingleModeView(eCreatureType kind, bool single) {
    // The local player keeps the full look. A repeated value is dropped here, so the actors are
    // not switched twice.
    if (kind != eCreatureType::player || isLocalPlayer() || single == m_singleMode) return;
    m_singleMode = single;
    SingleModePro(single);
}

void Player::SingleModePro(bool single) {
    // In these two modes, leaving the simple look must not bring back the parts that the mode does
    // not draw.
    const bool drawsFewParts = m_mode == midMode || m_mode == lowMode;
    forEachActor([&](CActorRole& actor, int part) {
        if (part == whole) return;
        if (single) {
            // Parts that are not running are left alone, and so is the mount of a rider, which
            // stays in sight under the simple figure.
            if (!actor.isRunning() || (isRider() && part <= mountHead)) return;
            if (!isInSingleLook(part)) actor.setVisible(false);
            actor.changeToSingleMode(m_singleMode, isInSingleLook(part));
        } else if (actor.isRunning() && (!drawsFewParts || isInSingleLook(part))) {
            actor.changeToSingleMode(m_singleMode, false);
        } else {
            actor.setVisible(false);
        }
    });
}

// Visibility and touches.

void Player::setVisiable(bool visible) {
    showNode(visible);
    // The node is shown, but the parts of a player hidden by the setting stay hidden. Hiding
    // passes this line and reaches the parts in any case.
    if (visible && isHiddenBySetting(*this)) return;
    forEachActor([&](CActorRole& actor, int part) {
        if (part != held) actor.SetFartherVisible(visible && fashionShows(part), true);
    });
}

void Player::setRoleHide(bool visible) {
    // Despite the method's name, true shows the parts and false hides them, and the local player
    // is not affected. A part that its costume covers stays hidden with true as well.
    if (isLocalPlayer()) return;
    forEachActor([&](CActorRole& actor, int part) {
        if (part != whole) showActor(actor, visible && fashionShows(part));
    });
}

void Player::setWing(bool show) {
    const CActorRole* actor = m_actors[wing];
    if (!actor || actor->isAvatar()) return;
    // Switches the layer and not the actor, so this setting and the costume's visibility do not
    // overwrite each other. An avatar's wing is left alone above.
    m_layers[wing]->setVisible(show || isLocalPlayer());
}

void Player::SetPlayerDeadView(bool on) {
    // The title and the stall are displays of their own beside the parts, so they turn grey here
    // before the base deals with the role.
    if (m_titleUi) m_titleUi->SetTitleGray(on);
    if (m_stallUi) m_stallUi->setGray(on);
    Role::SetPlayerDeadView(on);
}

void Player::onMouseTest(bool light) {
    // Pointing at a player shows its name and guild even if the settings hide them; just the light
    // is switched both ways.
    if (light) {
        ShowName(true);
        ShowClass(true);
    }
    forEachActor([&](CActorRole& actor, int) { actor.setLight(light); });
}

bool Player::isTouched(const Vec2& point) const {
    return isTouchedOnBody(point);
}
