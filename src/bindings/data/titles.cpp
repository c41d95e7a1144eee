// What a player shows off with: titles, horses and fashion.
#include "base/clock.h"
#include "bindings/data/data.h"
#include "bindings/data/managers.h"
#include "bindings/data/records.h"
#include "item/package_manager.h"
#include "role/role_manager.h"
#include "social/title_mgr.h"
#include "widgets/dialogs/message_box_ui.h"

using namespace bindings;

namespace {

TitleMgr& titles() {
    return TitleMgr::getInstance();
}

// Titles.

std::optional<lua::List> getListedTitles() {
    // No titles at all gives an empty result, not an empty list. If titles exist but the filter
    // below drops each one, the script gets a list without entries, so it has to be ready for
    // both.
    if (titles().getAllTitle().empty()) return {};
    lua::List ids;
    for (const auto& [id, title] : titles().getAllTitle()) {
        // A title the player has is listed in any case; one the player lacks only if its
        // ListShowType is 1. Just the id is given, and scripts fetch the rest with
        // Title_GetTitleInfoWithID.
        if (title.Had || title.ListShowType == 1) ids.emplace_back(lua::Record{{"TitleID", id}});
    }
    return ids;
}

// The key of the pair is const because a map's entries are of that type. With a plain int, each
// entry would first be converted into a temporary copy.
lua::Record describeTitleAttribute(const std::pair<const int, AttriShowData>& entry) {
    const AttriShowData& attribute = entry.second;
    return {{"AttriType", attribute.attriType}, {"iShowType", attribute.showType},
            {"iValueMin", attribute.valueMin},  {"iValueMax", attribute.valueMax},
            {"AttriName", attribute.name},      {"AttriValue", attribute.text}};
}

// Horses show just the finished text, without the type and the range of values that titles give.
lua::Record describeHorseAttribute(const std::pair<const int, AttriShowData>& entry) {
    return {{"AttriName", entry.second.name}, {"AttriValue", entry.second.text}};
}

// What titles and horses have alike.
lua::Record describe(const tagTitleProto& title, lua::List attributes) {
    // AttriCount is taken from the title and not from the list, so moving the list in the last
    // entry can't disturb it. The cast is there because size() is unsigned and wider than int on
    // 64-bit platforms.
    return {{"ID", title.id},
            {"Name", title.TitleName},
            {"KeyName", title.KeyName},
            {"ListEnablePic", title.ListEnable},
            {"ListUnablePic", title.ListUnable},
            {"ActionPic", title.InAnimation},
            {"stDesc", title.TitleInfo},
            {"Had", yesNo(title.Had)},
            {"EquipUp", yesNo(title.EquipUp)},
            {"AttriCount", static_cast<int>(title.attributes.size())},
            {"AttriData", std::move(attributes)}};
}

std::optional<lua::Record> getTitle(unsigned id) {
    // Tested first because at() throws for an id that isn't in the map.
    if (!titles().getAllTitle().contains(id)) return {};
    const tagTitleProto& title = titles().getAllTitle().at(id);
    // Never below 0: with an end at 1000 and the clock at 940 it gives 60, and with the clock at
    // 1200 the -200 becomes 0. A title whose endTime is 0 gives 0 too, so this value alone doesn't
    // tell the two apart.
    const int64_t secondsLeft = std::max<int64_t>(title.endTime - timeout_gettime(), 0);
    lua::Record record = describe(title, listOf(title.attributes, describeTitleAttribute));
    // These keys belong to titles only, so they are appended here and not in describe, which
    // horses share.
    record.insert(record.end(), {{"TitleType", title.TitleType},
                                 {"OutAnimationPic", title.OutAnimation},
                                 {"OutAnimationHead", title.OutAnimationHead},
                                 {"OutAnimationFemale", title.OutAnimationFemale},
                                 {"OutAnimationHeadFemale", title.OutAnimationHeadFemale},
                                 {"LeftItme", asNumber(secondsLeft)},
                                 {"Show", yesNo(title.Show)}});
    return record;
}

// Takes a plain number: any value but 0 shows the title.
void showTitle(unsigned id, int shown) {
    titles().SetThisTitleVisible(id, shown != 0);
}

// Horses.

std::optional<lua::List> getOwnHorses() {
    const ItemMap* horses = PackageManager::getInstance().getItemMap(EICT_Horse);
    // Having no map and having an empty one count alike and give an empty result. A map with
    // nothing but blank slots gets past this test and gives an empty list.
    if (!horses || horses->empty()) return {};
    lua::List list;
    for (const auto& [slot, horse] : *horses) {
        // A slot without a horse has no positive serial and is left out.
        if (horse.m_n64Serial > 0)
            list.emplace_back(lua::Record{{"HorseID", horse.m_n64Serial}, {"TypeID", horse.m_dwTypeId}});
    }
    return list;
}

// The id is a key of getAllHorse. It is not the 64-bit serial that useAsMount takes and
// getOwnHorses gives as HorseID.
std::optional<lua::Record> getHorse(unsigned id) {
    if (!titles().getAllHorse().contains(id)) return {};
    const tagTitleProto& horse = titles().getAllHorse().at(id);
    return describe(horse, listOf(horse.attributes, describeHorseAttribute));
}

void useAsMount(int64_t serial, lua::Flag uses) {
    PackageManager& items = PackageManager::getInstance();
    if (uses) {
        items.equipRide(serial);
    } else {
        items.unEquipRide(serial);
    }
}

// Only sends a request and changes nothing on the player here, so a second call made before
// isRider() changes sends the same command again.
void mountOrDismount() {
    if (!localPlayer()) return;
    // Riding is tested before the worn mount, so a rider can get off even when no mount is found
    // in its place. Someone on foot without a mount sends nothing.
    if (localPlayer()->isRider()) {
        net::send(ID_COMMAND_WORD_C_CancelRide);
    } else if (findWornItem(EquipPos::mount)) {
        net::send(ID_COMMAND_WORD_C_BeginRide);
    }
}

// Fashion.

int getCostumeMode() {
    // Without a local player the result is 0, which a script can't tell from a mode that is 0.
    // getWeaponMode does the same.
    return localPlayer() ? localPlayer()->getFashionEquip() : 0;
}

int getWeaponMode() {
    return localPlayer() ? localPlayer()->getFashionWeapon() : 0;
}

void showCostume(lua::Flag shown) {
    RoleManager::getInstance().SendShowFashionClothse(yesNo(shown));
}

void showWeapon(lua::Flag shown) {
    RoleManager::getInstance().SendShowFashionWeapon(yesNo(shown));
}

// Sets both modes with one request, the weapon first. The check for a transformed player is made
// here and not in showCostume or showWeapon.
void setBothModes(int weaponMode, int costumeMode) {
    // An avatar of 1 or more means that the player is transformed: a box with one button says that
    // switching isn't possible, and nothing is sent. With avatar 0 the request goes out.
    if (localPlayer() && localPlayer()->GetAvatar() >= 1) {
        MessageBoxUi::createWithOneBtn("提示", "变身中不能进行切换", "确定")->show("XJ_MESSAGEBOX");
    } else {
        RoleManager::getInstance().SendShowFashionWeaponAndClothes(weaponMode, costumeMode);
    }
}

// The two getters for fashion return a mode as a number, while the setters for a single part take
// a flag and those for both parts take numbers again.
constexpr std::initializer_list<LuaEntry> functions = {
    {"Title_GetAllTitleID", lua::native<getListedTitles>},
    {"Title_GetTitleInfoWithID", lua::native<getTitle>},
    {"Title_SendSetTitle", ofManager<&TitleMgr::UseThisTitle>},
    {"Title_SendStopTitle", ofManager<&TitleMgr::RemoveThisTitle>},
    {"Title_SendShowTitle", lua::native<showTitle>},
    {"Title_SendBuyTitle", ofManager<&TitleMgr::BuyTitle>},
    {"Title_GetAllHorseID", lua::native<getOwnHorses>},
    {"Title_GetHorseInfoWithID", lua::native<getHorse>},
    {"Title_SendEquipHorce", lua::native<useAsMount>},
    {"Title_OnRideHorce", lua::native<mountOrDismount>},
    {"Equip_IsShowFashionClothes", lua::native<getCostumeMode>},
    {"Equip_IsShowFashionWeapon", lua::native<getWeaponMode>},
    {"Equip_SetShowFashionClothes", lua::native<showCostume>},
    {"Equip_SetShowFashionWeapon", lua::native<showWeapon>},
    {"Equip_SetShowFashionWeaponAndClothes", lua::native<setBothModes>},
};

}  // namespace

void registerTitleFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_SYS", functions);
}
