// Role: starting and stopping, who it is, and its attributes.
#include "role/role.h"

#include "base/utf16.h"
#include "item/package_manager.h"
#include "net/points.h"
#include "proto/Game_Other.pb.h"
#include "render/actor_role.h"
#include "render/effect_skill.h"
#include "render/effect_skill_buffer.h"
#include "role/player_title_ui.h"
#include "role/role_fabao_node.h"
#include "role/role_head_blood_ui.h"
#include "role/role_manager.h"
#include "role/role_motion.h"
#include "skill/svr_config_msg.h"
#include "widgets/pictures/qx_anim_node.h"

namespace {

constexpr engine::Color3 petColors[] = {{255, 255, 255}, {255, 255, 0},  {0, 255, 0}, {0, 0, 255},
                                        {160, 32, 240},  {255, 20, 147}, {255, 0, 0}};  // from level 1

template <class Attributes>
auto placeOf(Attributes& attributes, int id) {
    return std::lower_bound(attributes.begin(), attributes.end(), id,
                            [](const auto& entry, int wanted) { return entry.first < wanted; });
}

}  // namespace

Role::Role(eCreatureType kind)
    : m_kind(kind),
      m_speeds{gRoleBaseSpeed, gRoleRunBaseSpeed, gRoleBaseSpeed, gRoleRunBaseSpeed},
      m_node(engine::Node::create()),
      m_motion(RoleMotion::create(this)) {}

Role::~Role() {
    m_active = false;
    m_node->stopAllActions();
    stopBuffEffects();
    if (m_selfEffect) m_selfEffect->addEventPlayOver(nullptr);
    for (QXAnimNode* footprint : m_footprints) {
        if (footprint) footprint->removeFromParent();
    }
    Role::removeFromMap();
}

void Role::RemoveFromCache() {
    resetMovement();
    resetEffects();
    resetDisplay();
    removeFromMap();
    resetIdentity();
}

void Role::resetIdentity() {
    m_info = nullptr;
    m_name.clear();
    m_guildName.clear();
    m_level = 0;
    m_ownerId = 0;
    m_guildId = m_summonedPet = m_mapId = m_subMapId = 0;
    m_nTeamID = noTeam;
    m_bTeamLeader = false;
    m_isNew = m_dynamic = m_offlineRobot = false;
    m_dead = m_deadByCollide = m_canRemove = false;
    m_corpseTime = 0;
    m_attributes.clear();
    m_battleStates = 0;
    m_speeds = {gRoleBaseSpeed, gRoleRunBaseSpeed, gRoleBaseSpeed, gRoleRunBaseSpeed};
    m_attackSpeed = 0;
}

bool Role::isPet() const {
    const uint32_t block = m_typeId / 1000;
    return IsMonster() && (block == 2203 || block == 2211);
}

bool Role::isLocalPlayer() const {
    return this == RoleManager::getInstance().getLocalPlayer();
}

// Name, level and guild.

void Role::setName(const std::string& name) {
    m_name = name;
    if (!m_headUi) return;
    colorPetName();
    m_headUi->setName(m_name);
}

void Role::setName(const unsigned short* name) {
    constexpr size_t fieldLength = 32;
    std::array<unsigned short, fieldLength + 1> units{};
    for (size_t i = 0; name && i < fieldLength && name[i]; ++i) units[i] = name[i];
    std::string text(4 * fieldLength, '\0');
    Utf16ToUtf8(units.data(), text.data(), text.size());
    setName(text.c_str());
}

const std::string& Role::getNameUtf8() const {
    return m_headUi ? m_headUi->getName() : m_name;
}

void Role::setLevel(int level, bool) {
    m_level = level;
    colorPetName();
}

void Role::colorPetName() {
    if (isPet()) setNameColor(petColors[m_level >= 1 && m_level <= std::ssize(petColors) ? m_level - 1 : 0]);
}

void Role::setGuild(uint32_t id) {
    m_guildId = id;
    if (id == 0) setGuildName("");
}

void Role::setGuildName(const std::string& name) {
    m_guildName = name;
    if (m_headUi) m_headUi->setGuildName(name);
}

// Attributes.

int64_t Role::getAttribute(int id) const {
    auto place = placeOf(m_attributes, id);
    return place != m_attributes.end() && place->first == id ? place->second : 0;
}

void Role::setAttribute(int id, int64_t value) {
    if (auto place = placeOf(m_attributes, id); place != m_attributes.end() && place->first == id)
        place->second = value;
    else
        m_attributes.emplace(place, id, value);

    switch (id) {
        case Attribute::maxHp:
        case Attribute::hp:
            if (!m_headUi || getRoleHPMax() <= 0) break;
            m_headUi->setBlood(getRoleHP(), getRoleHPMax());
            if (IsMonster() && getRoleHP() == 0) m_headUi->showName(false);
            break;
        case Attribute::pkValue:
            if (m_headUi) setNameColor(SvrConfigMsg::getInstance().getNameColor(value));
            break;
        case Attribute::positionX:
        case Attribute::positionY: {
            const Vec2 place =
                net::checkedPoint(getAttribute(Attribute::positionX), getAttribute(Attribute::positionY),
                                  "the place among the attributes", m_id);
            setPosition(place.x, place.y);
            break;
        }
        case Attribute::dead:
            m_dead = value != 0;
            if (!m_dead) m_deadByCollide = false;
            break;
    }
}

int Role::getRoleType() const {
    const int64_t profession = getAttribute(Attribute::profession);
    return profession >= 1 && profession <= 3 ? static_cast<int>(profession) : 1;
}

int Role::getRoleTypeWithSex() const {
    return (getRoleType() - 1) * 2 + (getSex() == 0);
}

float Role::getAttactTime(float seconds) const {
    constexpr float shortest = 0.01f;
    const float time = seconds / (std::max<int64_t>(getAttribute(Attribute::attackSpeed), 10) / 1000.f);
    return time - 1 / 60.f < shortest ? shortest : time;
}

bool Role::getRoleWeightFull() const {
    return static_cast<int>(getAttribute(Attribute::weightLimit)) <
           PackageManager::getInstance().GetAllItemBagWeight();
}

bool Role::CheckWeightFull(int itemType) const {
    const PackageManager& package = PackageManager::getInstance();
    const ItemTypeData* type = package.getPackateForTypeid(itemType);
    return getAttribute(Attribute::weightLimit) < package.GetAllItemBagWeight() + (type ? type->iWeight : 0);
}
