// The settings of automatic play: switches, protection, shouts and the pick filter.
#include "bindings/binding.h"
#include "bindings/data/data.h"
#include "bindings/data/managers.h"
#include "bindings/data/records.h"
#include "bindings/ui/translate_word.h"
#include "item/ground_item_manager.h"
#include "item/package_manager.h"
#include "skill/auto_game_set_mgr.h"
#include "widgets/controls/qx_edit_box.h"
#include "world/world.h"

namespace {

using bindings::ofManager;

AutoGameSetMgr& settings() {
    return AutoGameSetMgr::getInstance();
}

// The functions named Auto_ count from 1, those named P_Auto from 0.
int indexOf(int position) {
    // Position 1 becomes index 0 and position 5 becomes index 4. Zero and every negative position
    // become -1, so a wrong number from a script can't pass for the first entry. The upper end
    // isn't tested here: that is left to whoever takes the index.
    return position > 0 ? position - 1 : -1;
}

// Protection.

std::optional<lua::Record> getProtection(int position) {
    // A null pointer gives an empty optional rather than a record of zeros, so a missing entry can
    // be told from one whose values are all zero.
    const BaoHuData* entry = settings().getOneBaoHuData(indexOf(position));
    if (!entry) return {};
    // The delay goes out multiplied by 1000 and rounded to a whole number: a stored 1.5 is handed
    // over as 1500. The rounding removes the tiny remainder that such a multiplication can leave.
    return lua::Record{
        {"iStartUp", entry->iStartUp},
        {"iItemTypeID", entry->iItemTypeID},
        {"iValueType", entry->iValueType},
        {"iValueNum", entry->iValueNum},
        {"iDelayTime", std::round(entry->iDelayTime * 1000)},
        {"strSelectiD", entry->strSelectiD},
    };
}

// One body for the setters that take an index and a value. The table below picks the setter at
// compile time, and Value has to be named only where the setter takes something other than an int,
// as SetBaoHuItem does with uint32_t.
template <auto setter, class Value = int>
void setProtection(int position, Value value) {
    (settings().*setter)(indexOf(position), value);
}

lua::List getUsableItems() {
    PackageManager& items = PackageManager::getInstance();
    // Keyed by type, so that three stacks of one type give a single entry: emplace leaves the
    // first one in place. The map also puts the list in ascending order of type id, whatever the
    // order of the slots.
    std::map<uint32_t, std::string> names;
    for (const auto& [slot, item] : lua::orDefault(items.getItemMap(EICT_Bag))) {
        const ItemTypeData& type = items.getItemTypeData(item.m_dwTypeId);
        if (!item.isEquipment() && type.Type == ItemKind::usable) names.emplace(item.m_dwTypeId, type.Name);
    }
    return bindings::listOf(names, [](const auto& type) {
        return lua::Record{{"ID", type.first}, {"Name", type.second}};
    });
}

void reviveInArea() {
    constexpr int inArea = 10;
    World::getInstance().slotReviveOk(inArea);
}

// The skills of a class.

std::optional<lua::List> getFightSkills(int roleType) {
    const std::vector<AutoFightSkillData>* skills = settings().GetAutoFightSkillData(roleType);
    // No data and an empty vector are answered alike, with an empty optional. A script doesn't get
    // an empty list.
    if (!skills || skills->empty()) return {};
    return bindings::listOf(*skills, [](const AutoFightSkillData& skill) {
        return lua::Record{
            {"priority", skill.priority},           {"iSkillType", skill.skillGroupId},
            {"skillStrategy", skill.skillStrategy}, {"runStrategy", skill.runStrategy},
            {"errorPosition", skill.errorPosition}, {"errorCast", skill.errorCast},
            {"notOptimal", skill.notOptimal},       {"wait", skill.wait},
        };
    });
}

// Texts: the shouts, and after them the automatic reply.

constexpr int replySlot = AutoGameSetMgr::shoutLines + 1;

// The text is taken by value because it is translated before it is stored. Shouts are counted from
// 1 here and from 0 in the manager: if shoutLines were 3, slot 3 would be stored at index 2 and
// slot 4 would be the reply. Other slots store nothing.
void setTalk(int slot, std::string text, QXEditBox& box) {
    TranslateWord(text, &box);
    if (slot == replySlot) settings().SetTalk_BackStrInfo(text);
    if (slot > 0 && slot < replySlot) settings().SetTalk_OneInfo(slot - 1, text);
}

// Uses the same slots as setTalk and returns the translated text that was stored, not the one
// typed. A slot outside the range gives an empty string without asking the manager.
std::string getTalk(int slot) {
    if (slot == replySlot) return settings().GetTalk_BackStrInfo();
    return slot > 0 && slot < replySlot ? settings().GetTalk_OneInfo(slot - 1) : "";
}

void setFace(const std::string& picture, const std::string& word) {
    // The word is registered together with its brackets: picture "a" and word "b" make "[b]" stand
    // for "<Image=a>".
    settings().SetSpecialWord("[" + word + "]", "<Image=" + picture + ">");
}

// The pick filter, through a list of some of its types.

void makePickList(int category, const std::string& namePart) {
    // Has to run before countPickList and getPickListEntry. Those two read the list through
    // GetAutoItemListEx, and nothing else here selects its contents.
    settings().GetAutoItemList(category, namePart);
}

int countPickList() {
    return static_cast<int>(settings().GetAutoItemListEx().size());
}

std::optional<lua::Record> getPickListEntry(int position) {
    // The list holds type ids only, so an entry takes two lookups: from position to id, then from
    // id to data. A position outside the list or an id without data ends in the same empty
    // optional.
    const uint32_t* typeId = bindings::elementAt(settings().GetAutoItemListEx(), indexOf(position));
    const AutoItemData* item = typeId ? settings().GetAutoItemData(*typeId) : nullptr;
    if (!item) return {};
    return lua::Record{{"Name", item->strName},
                       {"Id", item->uTypeID},
                       {"Type", item->iType},
                       {"Show", item->iShowName},
                       {"Take", item->iTakeUp}};
}

// The Auto_SetBaoHu functions pass through setProtection, which takes 1 off the position. The
// P_AutoSetBaoHu functions go straight to the manager with the number as the script gave it.
// Swapping the two ways would shift every script's entry by one.
constexpr std::initializer_list<LuaEntry> functions = {
    {"Auto_SetGameFuc", ofManager<&AutoGameSetMgr::SetAutoGameFunEvent>},
    {"Auto_GetGameFuc", ofManager<&AutoGameSetMgr::GetAutoGameFunEvent>},
    {"Auto_RefuseCommand", ofManager<&AutoGameSetMgr::GetRefuseAutoCommand>},
    {"Auto_GetSkillData", lua::native<getFightSkills>},
    {"P_AreaRevive", lua::native<reviveInArea>},
    {"P_SetAutoPlayState", bindings::withoutEffect, "HangUp_Set"},

    {"Auto_GetBaoHuData", lua::native<getProtection>},
    {"Auto_SetBaoHuValue", lua::native<setProtection<&AutoGameSetMgr::SetBaoHuValue>>},
    {"Auto_SetBaoHuStart", lua::native<setProtection<&AutoGameSetMgr::SetBaoHuStartUp>>},
    {"Auto_SetBaoHuItem", lua::native<setProtection<&AutoGameSetMgr::SetBaoHuItem, uint32_t>>},
    {"Auto_SetBaoHuInvate", lua::native<setProtection<&AutoGameSetMgr::SetBaoHuInvate>>},
    {"P_AutoSetBaoHuValueType", ofManager<&AutoGameSetMgr::SetBaoHuValueType>},
    {"P_AutoSetBaoHuTime", ofManager<&AutoGameSetMgr::SetBaoHuDelay>},
    {"P_AutoSetBaoHuData", ofManager<&AutoGameSetMgr::SetOneBaoHuData>},
    {"P_AutoGetUseItemList", lua::native<getUsableItems>},

    {"Auto_SetTalkInfo", lua::native<setTalk>},
    {"Auto_GetTalkInfo", lua::native<getTalk>},
    {"P_AutoSetFaceData", lua::native<setFace>},

    {"Auto_SortPickItem", lua::native<makePickList>},
    {"Auto_GetPickItemNum", lua::native<countPickList>},
    {"Auto_GetPickItemData", lua::native<getPickListEntry>},
    {"Auto_SetPickItemTakeUp", ofManager<&AutoGameSetMgr::SetAutoItemTakeUp>},
    {"Auto_SetPickItemShowName", ofManager<&AutoGameSetMgr::SetAutoItemShowName>},
    {"Auto_SavePickItemData", ofManager<&AutoGameSetMgr::SaveAutoItemData>},
    {"HangUp_UpdateAutoPickItems", ofManager<&GroundItemManager::UpdateMyPickItems>},
};

}  // namespace

void registerAutoPlayFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_SYS", functions);
}
