// Filling item records from what the server sends, and from the tables.
#include <cstdlib>

#include "base/player_text.h"
#include "item/package_manager.h"
#include "proto/CommonStruct.pb.h"
#include "proto/Game_Package.pb.h"

namespace {

// Little-endian; bytes beyond the end count as zeros.
int64_t numberAt(const std::string& bytes, size_t offset, size_t size) {
    uint64_t number = 0;
    for (size_t i = 0; i < size && offset + i < bytes.size(); ++i) {
        // The byte goes through uint8_t so that one above 127 isn't spread as a negative number,
        // and is widened before the shift, which may pass 32 bits. Bytes 0x2C and 0x01 give 44 +
        // 256 = 300. The size may be 8 at most.
        number |= uint64_t{static_cast<uint8_t>(bytes[offset + i])} << (8 * i);
    }
    return static_cast<int64_t>(number);
}

// Each entry is the attribute's number in 4 bytes and its value in 8; an entry of zeros is an empty one.
template <size_t count>
void readAttributes(const std::string& bytes, std::array<tagItemAttri, count>& attributes) {
    constexpr size_t entrySize = 12;
    // A text too long for the array changes nothing.
    if (bytes.size() > count * entrySize) return;
    // Whole entries only: 30 bytes hold two, and the last 6 are ignored. Array entries beyond
    // those sent keep what they held, so a caller that wants them gone must clear the array first.
    for (size_t i = 0; i < bytes.size() / entrySize; ++i) {
        // Four bytes come back without a sign; the cast restores it, turning 4294967295 into -1.
        const tagItemAttri entry{static_cast<int32_t>(numberAt(bytes, i * entrySize, 4)),
                                 numberAt(bytes, i * entrySize + 4, 8)};
        attributes[i] = entry.m_nType == 0 && entry.m_n64Value == 0 ? tagItemAttri{} : entry;
    }
}

// What the record of a piece and the message about its change have in common. Gems take 8 bytes each.
template <class Message>
void readProperties(const Message& message, ItemDataInfo& item) {
    readAttributes(message.equipattitionalatt(), item.m_arrEquipAtt);
    item.m_nLuck = message.byluck();
    item.m_nQuality = message.byquality();
    item.m_nRating = message.nrating();
    item.m_nHoleNum = message.byholenum();
    item.m_nConsolidateLevel = message.byconsolidatelevel();

    const std::string& gems = message.dwholegemid();
    // No text means no news about gems, and the old ones stay. Any other text replaces them all;
    // one that is too long leaves the holes empty.
    if (gems.empty()) return;
    item.m_arrHoleGemId.fill(0);
    if (gems.size() > item.m_arrHoleGemId.size() * 8) return;
    for (size_t i = 0; i < item.m_arrHoleGemId.size(); ++i) {
        // Only the lower 4 of a gem's 8 bytes are read. A short text is no trouble, as numberAt
        // gives 0 past its end, which empties the remaining holes.
        item.m_arrHoleGemId[i] = static_cast<int>(numberAt(gems, i * 8, 4));
    }
}

}  // namespace

void PackageManager::TranslationItemData(const st_db_Item_Info* message, ItemDataInfo& item) const {
    if (!message) return;
    constexpr uint32_t bound = 2;
    item.m_n64Serial = message->n64_serial();
    item.m_n64CostValue = 0;
    item.m_dwTypeId = message->dw_data_id();
    item.m_nEquip = ERK_Item;
    item.m_n16Index = static_cast<int16_t>(message->n16index());
    item.m_nNum = message->dw_num();
    item.m_bBind = message->bybind() == bound;
    item.m_bLock = message->block();
    item.m_nUseTimes = message->nusetimes();
    // A text without leading digits gives 0.
    item.m_gainTime = static_cast<uint32_t>(std::atoll(message->gain_time().c_str()));
    item.m_eConType = message->econtype();
    item.m_eCreateMode = message->ecreatemode();
    item.m_n64OwnerId = message->dwownerid();
    // Fields that the message may leave out are copied only when present, so a record filled a
    // second time keeps its earlier values.
    if (message->has_dw_monsterid()) item.m_nMonsterId = static_cast<int>(message->dw_monsterid());
    if (message->has_dw_createtime2()) item.m_nDropTime = static_cast<int>(message->dw_createtime2());
    if (message->has_dw_mapid()) item.m_nMapId = static_cast<int>(message->dw_mapid());
    if (message->has_w_rolename()) item.m_strRoleName = base::plainName(message->w_rolename());
    if (const ItemTypeData* type = getPackateForTypeid(item.m_dwTypeId)) {
        item.m_nWeight = type->iWeight;
        // Zero is right for plain items; for equipment, weighEquipment fills one of the two
        // afterwards.
        item.m_nEquipWeight = item.m_nBrawn = 0;
    }
}

void PackageManager::TranslationEquipData(const st_db_Equip_info* message, ItemDataInfo& item) const {
    if (!message) return;
    TranslationItemData(&message->item_info(), item);
    // Must follow TranslationItemData, which marks the record as a plain item and clears the
    // weights. The slot and type that weighEquipment reads come from there too.
    item.m_nEquip = ERK_Equip;
    weighEquipment(item);
    readAttributes(message->equipattitional(), item.m_arrSpecialAtt);
    readProperties(*message, item);
}

// What lies in the weapon's slot asks for brawn; all else weighs on its wearer.
void PackageManager::weighEquipment(ItemDataInfo& item) const {
    // Call it again whenever a piece changes its slot. A type with an equipment weight of 12 and
    // brawn of 20 gets 0 and 20 in the weapon's slot, but 12 and 0 in others. Unknown types and
    // plain items are left alone.
    const ItemTypeData* type = getPackateForTypeid(item.m_dwTypeId);
    if (!type || !item.isEquipment()) return;
    const bool isInHand = item.m_n16Index == EquipPos::weapon;
    item.m_nEquipWeight = isInHand ? 0 : type->iEquipWeight;
    item.m_nBrawn = isInHand ? type->iBrawn : 0;
}

// Makes one piece as the tables describe it, for when there is no server record. The serial is not
// touched, and a type of 0 leaves the whole record as it was.
void PackageManager::TranslationGoodsDataWithTypeID(int typeId, ItemDataInfo& item, int16_t slot) const {
    if (typeId == 0) return;
    item.m_n64CostValue = 0;
    item.m_dwTypeId = typeId;
    item.m_n16Index = slot;
    item.m_nNum = 1;
    item.m_nEquip = getItemTypeData(typeId).Type == ItemKind::equipment ? ERK_Equip : ERK_Item;
    if (!item.isEquipment()) return;

    const EquipTypeData& type = getEquipTypeData(typeId);
    item.m_nLuck = static_cast<int>(type.Luck);
    size_t entry = 0;
    for (size_t i = 0; i < type.baseAttributes.size(); ++i) {
        if (type.baseAttributes[i] < 0) continue;
        // Skipped attributes leave no gap: values 5, -1, 8 fill entries 0 and 1, with the ids of
        // places 0 and 2.
        item.m_arrEquipAtt[entry++] = {EquipTypeData::baseAttributeIds[i], type.baseAttributes[i]};
    }
}

void PackageManager::onEquipAttrChange(const SIS_Package_EquipAttriChange& message) {
    ItemDataInfo* item = getItemWith64(message.n64_serial());
    if (!item) return;
    // readAttributes writes only the entries it gets, so without this a piece going from three
    // attributes to two would keep the third. An empty text means that they haven't changed, and
    // they must not be wiped.
    if (!message.equipattitionalatt().empty()) item->m_arrEquipAtt.fill({});
    readProperties(message, *item);
}
