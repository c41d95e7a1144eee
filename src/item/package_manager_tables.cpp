// The tables about items, and the questions that they answer.
#include <algorithm>
#include <cstdlib>

#include "base/failed_check.h"
#include "base/lookup.h"
#include "config/string_mgr.h"
#include "engine/frame_cache.h"
#include "engine/texture_cache.h"
#include "item/package_manager.h"
#include "resource/sound_mgr.h"

using namespace ConfigTable;

namespace {

// Stands in for an empty table column, so that the icon getters below return a usable name in that
// case.
std::string pictureOrUnknown(const std::string& picture) {
    return picture.empty() ? "6000100041" : picture;
}

// 1 to 3, or 0 for a text that names no class.
int classNamed(const std::string& profession) {
    // The three class names are the texts 10075, 10076 and 10077, which give 1, 2 and 3. A
    // profession equal to the text 10076, for example, gives 2.
    constexpr int firstClassName = 10075;
    for (int index = 0; index < 3; ++index) {
        if (!profession.empty() && profession == config::text(firstClassName + index)) return index + 1;
    }
    return 0;
}

}  // namespace

// Taking them over. Records that were handed out stay where they are.

void PackageManager::InitPackageData() {
    // Both maps point into m_itemTypes, so its records must not move. Loading again appends new
    // records and turns the maps to them, while older pointers go on showing the older records.
    // GetLevelUpGemID has to allow for these leftovers.
    for (const PackageData& row : PackageDataConfig::s_kInstance.rows()) {
        const ItemTypeData& type = m_itemTypes.emplace_back(row);
        m_mapPackage[type.TypeId] = &type;
        m_mapPackageKey[type.KeyName] = &type;
    }
}

void PackageManager::InitEquipLevelUp() {
    const auto& rows = EquipLevelUpConfig::s_kInstance.rows();
    m_vecLevelUp.assign(rows.begin(), rows.end());
}

void PackageManager::InitSculptureData() {
    const auto& rows = SculptureDataConfig::s_kInstance.rows();
    m_vecSculpture.assign(rows.begin(), rows.end());
}

void PackageManager::InitEquipData() {
    // Suits are built anew, but types of equipment are kept, because references to them may have
    // been handed out.
    m_mapSuitData.clear();
    for (const EquipData& row : EquipDataConfig::s_kInstance.rows()) {
        // Assigning into an existing entry lets references from getEquipTypeData see the new row.
        // That also fills in the blank records that it made for types asked for too early.
        const EquipTypeData& type = m_mapEquipType[row.typeId] = EquipTypeData(row);
        if (type.suit_id_1 >= 1) InitMapEquipSuitData(type);
    }
}

// The lists are those of class 1 for men and for women, then those of class 2, and so on.
void PackageManager::InitMapEquipSuitData(const EquipTypeData& type) {
    // List 3, for example, belongs to class 3 / 2 + 1 = 2 and sex 1 - 3 % 2 = 0, and list 2 to
    // class 2 and sex 1. A type without a known class goes into the lists of all classes, and one
    // whose Sex is neither 0 nor 1 into those of both sexes.
    sSuitData& suit = m_mapSuitData[type.suit_id_1];
    const int wantedClass = classNamed(type.Profession);
    const bool isForOneSex = type.Sex == 0 || type.Sex == 1;
    for (int list = 0; list < std::ssize(suit.typeIds); ++list) {
        if (wantedClass != 0 && list / 2 + 1 != wantedClass) continue;
        if (isForOneSex && 1 - list % 2 != type.Sex) continue;
        auto& ids = suit.typeIds[list];
        if (std::find(ids.begin(), ids.end(), type.typeId) != ids.end())
            continue;  // the table was loaded again
        ids.push_back(type.typeId);
        // Names and ids are added together, so the same index in both lists means the same type.
        // Skipping a known id skips its name too.
        suit.names[list].push_back(type.Name);
    }
}

void PackageManager::InitEquipSuitAttriData() {
    m_mapSuitAttri.clear();
    // The first row of a suit wins here, since emplace doesn't replace an entry. In InitHair the
    // last row of an id wins.
    for (const auto& row : EquipSuitDataConfig::s_kInstance.rows()) m_mapSuitAttri.emplace(row.SuitID, row);
}

void PackageManager::InitGoldIcon() {
    m_mapGoldIcon.clear();
    for (const GoldIcon& row : GoldIconConfig::s_kInstance.rows()) {
        // The key is the number at the start of the icon's id, cut to 32 bits. A text without one
        // gives 0, and rows with equal keys replace each other.
        const auto key = static_cast<uint32_t>(std::atoll(row.iconid.c_str()));
        m_mapGoldIcon[key] = {row.sectionstart, row.sectionend, row.iconid};
    }
}

void PackageManager::InitHair() {
    m_mapHair.clear();
    for (const Hair& row : HairConfig::s_kInstance.rows()) m_mapHair[row.id] = row;
}

// Types of items.

const ItemTypeData& PackageManager::getItemTypeData(uint32_t typeId) const {
    // Never fails: an unknown id yields the shared invalid record, so callers can read fields
    // without a test. Use getPackateForTypeid where unknown types must be told apart.
    const ItemTypeData* type = getPackateForTypeid(typeId);
    return type ? *type : ItemTypeData::INVALID_TYPE_DATA;
}

const ItemTypeData* PackageManager::getPackateForTypeid(uint32_t typeId) const {
    auto* found = base::findIn(m_mapPackage, typeId);
    // The map holds pointers, so findIn gives a pointer to a pointer, which is null only if the id
    // is missing.
    return found ? *found : nullptr;
}

const ItemTypeData* PackageManager::getPackateForKey(const std::string& keyName) const {
    auto* found = base::findIn(m_mapPackageKey, keyName);
    return found ? *found : nullptr;
}

std::string PackageManager::getIconFrameName(uint32_t typeId) const {
    return pictureOrUnknown(getItemTypeData(typeId).Icon);
}

std::string PackageManager::getDropIconForID(uint32_t typeId) const {
    return pictureOrUnknown(getItemTypeData(typeId).DropIcon);
}

std::string PackageManager::getTipIconForID(uint32_t typeId) const {
    return pictureOrUnknown(getItemTypeData(typeId).TipIcon);
}

// Both ends of a range count. If ranges overlap, the first in the map's order is taken; an amount
// outside all of them gives an empty name, which callers have to handle.
std::string PackageManager::getGoldIconByNum(int64_t amount) const {
    for (const auto& [key, icon] : m_mapGoldIcon) {
        if (icon.sectionstart <= amount && amount <= icon.sectionend) return icon.iconid;
    }
    return "";
}

void PackageManager::playSoundEffect(int typeId, ItemSound sound) const {
    playSoundEffect(getPackateForTypeid(typeId), sound);
}

void PackageManager::playSoundEffect(const ItemTypeData* type, ItemSound sound) const {
    if (!type) return;
    // The order must match the values of ItemSound, which serve as the index. A value outside the
    // array, including a negative one that the cast makes huge, plays sound 0.
    const int sounds[] = {type->GetSound,   type->PickupSound, type->PutdownSound, type->UseSound,
                          type->SlashSound, type->HitSound,    type->DropSound};
    const auto index = static_cast<size_t>(sound);
    CSoundMgr::getHinstance().playSoundEffect(index < std::size(sounds) ? sounds[index] : 0);
}

// Types of equipment.

const EquipTypeData& PackageManager::getEquipTypeData(uint32_t typeId) const {
    // An unknown type gets a blank record that carries its id, so the reference stays good and
    // InitEquipData can fill the same record later. Asking can therefore add to the map, even
    // though the method is const.
    auto [place, isNew] = m_mapEquipType.try_emplace(typeId);
    if (isNew) place->second.typeId = typeId;
    return place->second;
}

const EquipTypeData::BaseAttributes& PackageManager::getEquipBaseAttrDB(uint32_t typeId) const {
    return getEquipTypeData(typeId).baseAttributes;
}

// Returns the position itself as the yes, and 0 as the no: PosIndex 38 gives 38, while 39 gives 0.
// Type 0 is turned away first, so that no blank record is made for it.
int PackageManager::IsColoutEquip(int typeId) const {
    if (typeId == 0) return 0;
    constexpr int lastFashion = 38;
    const int position = getEquipTypeData(typeId).PosIndex;
    return position >= EquipPos::costume && position <= lastFashion ? position : 0;
}

const sSuitData* PackageManager::FindOutSuitData(int suitId) const {
    return base::findIn(m_mapSuitData, suitId);
}

const sEquipSuitAttriData* PackageManager::GetSuitAttri(int suitId) const {
    return base::findIn(m_mapSuitAttri, suitId);
}

// Strengthening and gems.

const EquipLevelUp* PackageManager::GetNextEquipLevelData(int index) const {
    // Counts from 0, unlike GetNextSculptureData. Outside the table it gives null, which
    // GetLevelDataIncrease turns into 0.
    return index >= 0 && index < GetLevelDataCount() ? &m_vecLevelUp[index] : nullptr;
}

int PackageManager::GetLevelDataIncrease(int index) const {
    const EquipLevelUp* row = GetNextEquipLevelData(index);
    return row ? row->zengfu : 0;
}

std::vector<int> PackageManager::GetLevelUpGemID(int level) const {
    std::vector<int> gems;
    for (const ItemTypeData& type : m_itemTypes) {
        // Both ends of the level range count: a gem with 3 and 5 suits levels 3, 4 and 5.
        if (type.Type != ItemKind::gem || level < type.special_value_1 || level > type.special_value_2)
            continue;
        // After a second loading m_itemTypes also holds superseded records. Only the one that the
        // map points to counts, or a gem would be listed twice.
        if (getPackateForTypeid(type.TypeId) == &type) gems.push_back(type.TypeId);
    }
    return gems;
}

const SculptureData* PackageManager::GetNextSculptureData(int number) const {
    // Numbers start at 1, so number 1 is the row at index 0, and 0 gives null.
    return number >= 1 && number <= GetSculptureCount() ? &m_vecSculpture[number - 1] : nullptr;
}

// Other tables.

const stuHair& PackageManager::getHair(int id) const {
    // Made once and never deleted, so the reference stays good even while the program shuts down.
    static const auto* unknown = new stuHair{};
    const stuHair* hair = base::findIn(m_mapHair, id);
    return hair ? *hair : *unknown;
}

std::string PackageManager::getMSG(int id) const {
    const RoleError* row = RoleErrorConfig::s_kInstance.Get(id);
    return row ? row->msg : "";
}

engine::Frame* PackageManager::getIconFrameByName(const std::string& file) const {
    engine::FrameCache& frames = engine::FrameCache::getInstance();
    // The file name is the key of the cache, so a picture is loaded only when no frame has that
    // name. After a failed load nothing is added, and the next call tries again.
    if (engine::Frame* known = frames.find(file)) return known;
    engine::Texture* texture = engine::TextureCache::getInstance().load(file);
    if (!texture) {
        base::logFailedCheck();
        return nullptr;
    }
    frames.add(file, engine::Frame::create(texture, {{0, 0}, texture->getSize()}));
    return frames.find(file);
}

engine::Color3 PackageManager::GetQualityColor(int quality) {
    const engine::Color3 colors[] = {{255, 255, 255}, {0, 253, 22},   {65, 119, 255},
                                     {255, 228, 0},   {236, 44, 228}, {234, 107, 61}};
    // Quality 2 gives {65, 119, 255}. Negative values and those from 6 on fall back to white, the
    // entry for 0.
    return colors[quality > 0 && quality < std::ssize(colors) ? quality : 0];
}
