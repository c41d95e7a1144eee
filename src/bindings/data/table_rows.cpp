// Rows of the configuration tables. Where a key differs from its column, the scripts know it by that name.
#include "bindings/data/data.h"
#include "bindings/data/managers.h"
#include "config/string_mgr.h"
#include "engine/log.h"
#include "item/package_manager.h"
#include "map/db_buffer.h"
#include "map/map_manager.h"
#include "role/creature_info.h"
#include "role/role_manager.h"
#include "skill/skill_manager.h"

namespace {

// A type of item, given by its id or by its key name.
struct ItemType {
    // Holds 0 when a key name matches no row, so 0 stands both for that case and for a 0 that a
    // script passes itself.
    uint32_t id = 0;
};

}  // namespace

// Lets a function take an ItemType as its argument, so getEquipmentType and getItemType accept an
// id or a key name without any code of their own for it. A specialization of lua::read can't stand
// inside the unnamed namespace, which is why that one closes above and opens again below. It also
// has to come before `facts`, where the wrappers that need it are instantiated.
template <>
ItemType lua::read<ItemType>(lua_State* state, int index) {
    // lua_isnumber also accepts a string that reads as a number, so "1001" is taken as the id 1001
    // and isn't looked up as a key name. The cast wraps a negative number round to a large id: -1
    // becomes 4294967295.
    if (lua_isnumber(state, index)) return {static_cast<uint32_t>(read<int>(state, index))};
    const ItemTypeData* type = PackageManager::getInstance().getPackateForKey(textOf(state, index));
    // An unknown key name raises no error here: the caller goes on with the id 0.
    return {type ? static_cast<uint32_t>(type->TypeId) : 0};
}

namespace {

// Two uppercase hex digits for each channel, in the order red, green, blue: 255, 128 and 0 give
// #FF8000. Without the zero padding the last channel would shrink to one digit and the text would
// lose its fixed length of seven.
std::string describeColor(const engine::Color3& color) {
    return engine::format("#%02X%02X%02X", color.r, color.g, color.b);
}

// There is no separate result for a missing row, unlike in getSkill: the row comes as a reference,
// and the record has the same keys for each id.
lua::Record getEquipmentType(ItemType type) {
    const EquipTypeData& row = PackageManager::getInstance().getEquipTypeData(type.id);
    // SuitID reads suit_id_1, and Weight, EquipWeight and Brawn read iWeight, iEquipWeight and
    // iBrawn. Luck and AttackSpeed are turned into int, so a fraction would be cut off: 1.9 would
    // reach the script as 1.
    return {{"Name", row.Name},
            {"Profession", row.Profession},
            {"Level", row.Level},
            {"Durability", row.Durability},
            {"Pos", row.Pos},
            {"PosIndex", row.PosIndex},
            {"Sex", row.Sex},
            {"levelUpId", row.levelUpId},
            {"stuff1Id", row.stuff1Id},
            {"stuff2Id", row.stuff2Id},
            {"stuff3Id", row.stuff3Id},
            {"stuff1Num", row.stuff1Num},
            {"stuff2Num", row.stuff2Num},
            {"stuff3Num", row.stuff3Num},
            {"Luck", static_cast<int>(row.Luck)},
            {"AttackSpeedType", row.AttackSpeedType},
            {"AttackSpeed", static_cast<int>(row.AttackSpeed)},
            {"MaleEquipView", row.MaleEquipView},
            {"FemaleEquipView", row.FemaleEquipView},
            {"SuitID", row.suit_id_1},
            {"RankIndex", row.RankIndex},
            {"NewnessUseTimes", row.NewnessUseTimes},
            {"ExCloak", row.ExCloak},
            {"ExTergite", row.ExTergite},
            {"iPhyLimit", row.iPhyLimit},
            {"iMagLimit", row.iMagLimit},
            {"iTaoLimit", row.iTaoLimit},
            {"Weight", row.iWeight},
            {"EquipWeight", row.iEquipWeight},
            {"Brawn", row.iBrawn},
            {"FrontViewEffect", row.FrontViewEffect},
            {"LoopViewEffect", row.LoopViewEffect},
            {"BackViewEffect", row.BackViewEffect},
            {"ComeViewEffect", row.ComeViewEffect},
            {"ViewComeTime", row.ViewComeTime}};
}

// Some columns go out under two keys with the same value: uselv also as ItemLevel, level also as
// iItemQuality, and iWeight also as Weight. Whoever changes what one of these keys reads has to
// change its twin too. The key spcialType reads Species, and the two colors go out as text made by
// describeColor.
lua::Record getItemType(ItemType type) {
    const ItemTypeData& row = PackageManager::getInstance().getItemTypeData(type.id);
    return {{"KeyName", row.KeyName},
            {"TypeId", row.TypeId},
            {"Name", row.Name},
            {"vocation", row.vocation},
            {"Type", row.Type},
            {"CD", row.CD},
            {"TipIcon", row.TipIcon},
            {"Icon", row.Icon},
            {"DropIcon", row.DropIcon},
            {"Desc", row.Desc},
            {"spcialType", row.Species},
            {"autoSell", row.autoSell},
            {"UseTime", row.UseTime},
            {"StackNumber", row.StackNumber},
            {"cansell", row.cansell},
            {"uselv", row.uselv},
            {"ItemLevel", row.uselv},
            {"use_level_min", row.use_level_min},
            {"use_level_max", row.use_level_max},
            {"period", row.period},
            {"special_value_1", row.special_value_1},
            {"CDGroup", row.CDGroup},
            {"sdesc", row.sdesc},
            {"price", row.price},
            {"special_value_2", row.special_value_2},
            {"level", row.level},
            {"iItemQuality", row.level},
            {"iQuickUse", row.RightclickUse},
            {"RightclickUse", row.IsInterruptFinding},
            {"IsInterruptAttack", row.IsInterruptAttack},
            {"QuikPut", row.QuikPut},
            {"bTransaction", row.bTransaction},
            {"iWeight", row.iWeight},
            {"Weight", row.iWeight},
            {"EquipWeight", row.iEquipWeight},
            {"Brawn", row.iBrawn},
            {"color", describeColor(row.color)},
            {"strokecolor", describeColor(row.strokecolor)},
            {"frameeffect", row.frameeffect},
            {"iconeffect", row.iconeffect}};
}

// KeyName and ShowSmallIcon read the members keyname and isShowSmallIcon. Renaming a key here
// breaks scripts quietly, since reading an absent key of a Lua table gives nil and no error.
lua::Record getBuff(int id) {
    const stuDBBuffer& row = *MapManager::getInstance().getBufferForDB(id);
    return {{"name", row.name},       {"KeyName", row.keyname}, {"detail", row.detail},
            {"icon", row.icon},       {"iconmin", row.iconmin}, {"id", row.id},
            {"SkillId", row.SkillId}, {"Show", row.Show},       {"ShowSmallIcon", row.isShowSmallIcon}};
}

// Needs a row that exists; getSkill tests for that before it calls. ICON, which reads CircleICON,
// is the one key here that isn't spelled like its column.
lua::Record describeSkill(const SkillTypeData& row) {
    return {{"ID", row.ID},
            {"SkillType", row.SkillType},
            {"passive", row.passive},
            {"EffectFile", row.EffectFile},
            {"RideEffectFile", row.RideEffectFile},
            {"ICON", row.CircleICON},
            {"CD", row.CD},
            {"MP", row.MP},
            {"AttackRange", row.AttackRange},
            {"Priority", row.Priority},
            {"EffectType", row.EffectType},
            {"DirType", row.DirType},
            {"Desc", row.Desc},
            {"skillName", row.skillName},
            {"SkillTarget", row.SkillTarget},
            {"replace", row.replace},
            {"proficiency", row.proficiency},
            {"MusicEffect", row.MusicEffect},
            {"lv", row.lv},
            {"modeltype", row.modeltype},
            {"ReadyTime", row.ReadyTime},
            {"shake", row.shake},
            {"EffectTime", row.EffectTime},
            {"StartSound", row.StartSound},
            {"ProcessSound", row.ProcessSound},
            {"HitSound", row.HitSound},
            {"ShowIndex", row.ShowIndex},
            {"shakex", row.shakex},
            {"shakey", row.shakey},
            {"StiffTime", row.StiffTime},
            {"groupAttack", row.groupAttack}};
}

// The result is a lua::Value and not a Record because it can be of two kinds, a table or a number.
lua::Value getSkill(int id) {
    const SkillTypeData* row = SkillManager::getInstance().GetSkillTypeData(id);
    // A skill without a row gives the number 0, not nil. Lua counts 0 as true, so a script has to
    // compare the result with 0 before it reads a key from it.
    if (!row) return 0;
    return describeSkill(*row);
}

// ID is the row's own funid, not a copy of the id that was passed in.
lua::Record getCreatureType(int id) {
    const CreatureInfo& row = RoleManager::getInstance().getCreatureInfo(id);
    return {{"ID", row.funid}, {"KeyName", row.KeyName}, {"creatureName", row.CreatureName}};
}

// The list stands at namespace scope, so its array lasts as long as the program and stays valid
// after RegFuncs returns. getString is bound straight to its manager, as it needs no record built
// from a row.
constexpr std::initializer_list<LuaEntry> facts = {
    {"XML_GetEquipDataWithTypeID", lua::native<getEquipmentType>, "DB_GetEquipDataWithID"},
    {"XML_GetPackageDataWithID", lua::native<getItemType>, "DB_GetPackageDataWithID"},
    {"XML_GetBufferDataWithID", lua::native<getBuff>, "DB_GetBufferDataWithID"},
    {"XML_GetSkillDataWithID", lua::native<getSkill, 0>, "DB_GetSkillDataWithID"},
    {"XML_GetCreatureDataWithTypeID", lua::native<getCreatureType>},
    {"XML_GetString", bindings::ofManager<&StringMgr::getString>, "DB_GET_STR"},
};

}  // namespace

void registerTableRowFacts() {
    LuaControl::GetInstance()->RegFuncs("QX_DATA", facts);
}
