// What the tables and the scripts say about creatures.
#include <tinyxml2.h>

#include "base/lookup.h"
#include "base/text.h"
#include "engine/files.h"
#include "engine/log.h"
#include "role/creature_info.h"
#include "role/role_manager.h"

namespace {

// Both 0 and UINT32_MAX, which is what -1 becomes in an unsigned field, stand for "no id", so
// neither is looked up.
bool isId(uint32_t id) {
    return id != 0 && id != UINT32_MAX;
}

template <class Array>
bool isIndexOf(const Array& array, int index) {
    // The size is cast to int so that the comparison stays signed; a negative index is refused
    // before that.
    return index >= 0 && index < static_cast<int>(array.size());
}

// Takes one row at a time: a key that isn't listed changes nothing, and a setting whose key is
// absent from the table keeps the value it had.
void takeOver(const ConfigTable::GlobalVariable& row) {
    const std::string& key = row.key;
    if (key == "run_speed") Role::gRoleRunBaseSpeed = row.value;
    if (key == "portal_point") Role::gPortalPoint = row.value;
    if (key == "animoffsety") Role::gAnimOffsetY = row.value;
    if (key == "name_title") Role::nameTitleY = row.value;
    // Stored negated, so 50 becomes -50. The lower bound is there because INT32_MIN has no
    // positive counterpart and negating it would overflow.
    if (key == "attacked_action_damage") Role::attackedActionDamage = -std::max(row.value, -INT32_MAX);
    if (key == "attacked_action_damage_pct") Role::attackedActionDamagePct = row.value / 100;
    if (key == "basemonster") Role::gStrMonsterSimple = "13003";
    if (key == "basemalerole") Role::gStrRoleSimpleM = "20402";
    if (key == "basefemalerole") Role::gStrRoleSimpleW = "20702";
    if (key == "basemaleroleluoti") Role::gStrRoleLuotiM = row.des;
    if (key == "basefemaleroleluoti") Role::gStrRoleLuotiW = row.des;
}

// An id is one digit, then two for the action. Some actions keep the usual order.
bool hasOwnOrder(const std::string& id) {
    // For "2051" this reads "05", action 5. The id must not be empty, since substr(1, 2) throws on
    // an empty string; an id of one character gives action 0.
    const int action = atoi(id.substr(1, 2).c_str());
    return action <= ACT_JUMP_ATTACK && action != ACT_COLLECT && action != ACT_REST;
}

}  // namespace

// Types of creatures.

const RoleManager::CreatureInfo& RoleManager::getCreatureInfo(uint32_t typeId) {
    // Never deleted, so references to the default record stay good even while other statics are
    // being destroyed at exit.
    static const auto* unknown = new CreatureInfo;
    if (const auto* known = base::findIn(m_mapCreatureInfo, typeId)) return **known;
    const auto* row = isId(typeId) ? ConfigTable::CreatureInfoConfig::s_kInstance.Get(typeId) : nullptr;
    // Records are made on first demand and held by pointer, so a rehash of the map doesn't move
    // them. An unknown id is not stored and gets the shared default.
    return row ? *(m_mapCreatureInfo[typeId] = std::make_unique<CreatureInfo>(*row)) : *unknown;
}

bool RoleManager::isPet(uint32_t typeId) {
    constexpr uint32_t firstSkeleton = 2203019, firstBeast = 2211003, levels = 9;
    // The subtraction is unsigned, so an id below the first wraps to a huge number and one
    // comparison checks both ends: 2203019 to 2203027 pass, while 2203018 gives 4294967295 and
    // fails.
    return typeId - firstSkeleton < levels || typeId - firstBeast < levels;
}

int RoleManager::GetRoleType(bool first, int profession) {
    // Professions 1 and 2 give the pairs 0/1 and 2/3, and any other value gives 4/5. Within a pair
    // `first` picks the even number: profession 2 without `first` is 3.
    const int pair = profession == 1 || profession == 2 ? profession - 1 : 2;
    return 2 * pair + (first ? 0 : 1);
}

// What players wear.

void RoleManager::InitDisplayData() {
    // This ends the life of every record handed out by getDisplayData, so such references must not
    // be kept across a reload.
    m_mapDisplayData.clear();
    for (const ConfigTable::DisplayData& row : ConfigTable::DisplayDataConfig::s_kInstance.rows()) {
        const engine::Color3 color{static_cast<uint8_t>(row.red), static_cast<uint8_t>(row.green),
                                   static_cast<uint8_t>(row.blue)};
        // The values are matched by position and must follow the field order of DisplayData. If an
        // id occurs twice, the later row wins.
        m_mapDisplayData[row.Id] = {
            row.AnimFile, row.FamelAnimFile,   row.ShadowAnimFile, row.FamelShadowAnimFile,
            color,        row.specialEffectId, row.issplited,      row.hue};
    }
}

const RoleManager::DisplayData& RoleManager::getDisplayData(uint32_t id) const {
    static const auto* unknown = new DisplayData;
    const DisplayData* data = isId(id) ? base::findIn(m_mapDisplayData, id) : nullptr;
    return data ? *data : *unknown;
}

void RoleManager::InitGlobleVariable() {
    for (const ConfigTable::GlobalVariable& row : ConfigTable::GlobalVariableConfig::s_kInstance.rows())
        takeOver(row);
}

void RoleManager::InitMiscellaneous() {
    constexpr int nakedModelEntry = 23;  // "of men#of women#split"
    const auto* row = ConfigTable::MiscellaneousConfig::s_kInstance.Get(nakedModelEntry);
    // Without the row, or with a wrong number of pieces, the naked model stays as it was.
    if (!row) return;
    const std::vector<std::string> pieces = base::split(row->data, "#");
    if (pieces.size() != 3) return;
    m_nakedModel.AnimFile = pieces[0];
    m_nakedModel.FamelAnimFile = pieces[1];
    m_nakedModel.issplited = pieces[2] == "1";
}

// The parts of figures.

void RoleManager::readZorderData() {
    // Emptied before reading, so after a failure getZorderString returns an empty string for every
    // id.
    m_mapZorder.clear();
    const std::string text = engine::Files::getInstance().readText("zorderData.xml");
    tinyxml2::XMLDocument document;
    if (document.Parse(text.data(), text.size()) != tinyxml2::XML_SUCCESS || !document.RootElement()) {
        return engine::log("zorderData.xml can't be read: the parts of figures keep their usual order");
    }
    for (const auto* element = document.RootElement()->FirstChildElement("draw_order"); element;
         element = element->NextSiblingElement("draw_order")) {
        const char *id = element->Attribute("id"), *orders = element->Attribute("orders");
        // The test for an empty id must come before hasOwnOrder, which can't take one. Ids left
        // out here yield an empty string later, which means the usual order.
        if (id && *id && orders && hasOwnOrder(id)) m_mapZorder[id] = orders;
    }
}

const std::string& RoleManager::getZorderString(const std::string& id) const {
    static const auto* none = new std::string;
    const std::string* orders = base::findIn(m_mapZorder, id);
    return orders ? *orders : *none;
}

void RoleManager::initGradeInfo() {
    using namespace ActorPart;
    // Each grade is a bit of its own; parts that aren't listed have grade 0.
    m_mapGradeByPart = {{wing, 1}, {backPiece, 2}, {extraCloak, 4}, {head, 8}, {shield, 16}, {body, 32}};
}

int RoleManager::getGradeByPart(int part) const {
    const int* grade = base::findIn(m_mapGradeByPart, part);
    return grade ? *grade : 0;
}

// The layout over heads.

void RoleManager::SetPlayerNameDataPos(int row, int offset) {
    if (isIndexOf(m_heads.rowOffsets, row)) m_heads.rowOffsets[row] = offset;
}

int RoleManager::GetPlayerNameDataPos(int row) const {
    return isIndexOf(m_heads.rowOffsets, row) ? m_heads.rowOffsets[row] : 0;
}

void RoleManager::SetRoleHPShow(int kind, bool s0, bool s1, bool s2, bool s3, bool s4) {
    // Kinds count from 1 and the array from 0, so kind 3 uses entry 2. Testing `kind > 0` first
    // also keeps `kind - 1` from overflowing; other kinds are ignored.
    if (kind > 0 && isIndexOf(m_heads.lifeSwitches, kind - 1))
        m_heads.lifeSwitches[kind - 1] = {s0, s1, s2, s3, s4};
}

bool RoleManager::GetRoleHPShow(int kind, int index) const {
    // The usual switches only lend their size here, to check `index`. The array is read last, once
    // both numbers are known to fit; otherwise the answer is false.
    return kind > 0 && isIndexOf(m_heads.lifeSwitches, kind - 1) &&
           isIndexOf(HeadLayout::usualSwitches, index) && m_heads.lifeSwitches[kind - 1][index];
}

void RoleManager::SetVipData(int level, const std::string& picture, int x, int y) {
    m_heads.vipBadges[level] = {picture, x, y};
}

// Null if the level has no badge. A later SetVipData for the same level overwrites the record in
// place, so a kept pointer sees the new values.
const VipPicData* RoleManager::GetVipData(int level) const {
    return base::findIn(m_heads.vipBadges, level);
}

int64_t RoleManager::GetFootPrintData(int level) const {
    const int64_t* animation = base::findIn(m_heads.footPrints, level);
    return animation ? *animation : 0;
}
