// What is shown over and under the creatures, as the scripts lay it out: names, bars, badges, footprints and
// the numbers that jump out of them.
#include "bindings/data/data.h"
#include "bindings/data/managers.h"
#include "bindings/data/records.h"
#include "item/package_manager.h"
#include "render/effect_font_manager.h"
#include "role/role_manager.h"

using namespace bindings;

namespace {

// Holds the layout that applies to creatures in general. The setters below store a value here
// first and then have the player's own display take it over.
RoleManager& roles() {
    return RoleManager::getInstance();
}

// Names and bars. The player's own follow at once.

void placeRow(int row, lua::Length offset) {
    // Has to be stored before the next line, because the player is given only the row and not the
    // offset. Without a player the setting is still stored.
    roles().SetPlayerNameDataPos(row, offset);
    if (LocalPlayer* player = localPlayer()) player->ResetBoodDataPos(row);
}

void setNameLook(lua::FontSize size, lua::Flag stroked) {
    // Size and stroke are both set before the single reset below, so that it finds the two new
    // values together.
    roles().SetPlayerNameSize(size);
    roles().SetPlayerNameStroke(stroked);
    if (LocalPlayer* player = localPlayer()) player->ResetBloodNameSize();
}

// The kind and the five switches are passed on in the same order; here nothing depends on which of
// them are set.
void setLifeSwitches(int kind, lua::Flag s0, lua::Flag s1, lua::Flag s2, lua::Flag s3, lua::Flag s4) {
    roles().SetRoleHPShow(kind, s0, s1, s2, s3, s4);
    if (LocalPlayer* player = localPlayer()) player->ResetBloodHpShow();
}

// Stores nothing; it only makes the player's display place all its rows again.
void placeAllRows() {
    if (LocalPlayer* player = localPlayer()) player->UpdateBloodAllPos();
}

// Scripts count y downwards.
void addVipBadge(int level, const std::string& picture, int x, lua::Whole y) {
    // The sign of y is turned for the engine: 12 from a script, which means downwards, is stored
    // as -12, while x stays as it is.
    roles().SetVipData(level, picture, x, static_cast<int>(-y));
}

// The player's frames and footprints.

int getHeadFrame() {
    // 1 is the answer when there is no player, so it doesn't prove that frame 1 is chosen.
    return localPlayer() ? localPlayer()->GetPlayerHeadID() : 1;
}

int getFootprint() {
    return localPlayer() ? localPlayer()->GetFootPrintLevel() : 1;
}

// A single 0 stands for none.
lua::List listOwned(const std::vector<int>& (LocalPlayer::*getIds)() const) {
    const LocalPlayer* player = localPlayer();
    // A missing player and a player who owns nothing look the same to a script: a list with a
    // single 0. The null check must come first, as the second part calls a method of the player.
    if (!player || (player->*getIds)().empty()) return {lua::Value(0)};
    // The ids go into the list unchanged.
    return listOf((player->*getIds)(), std::identity());
}

// The list is wrapped in a record, so a script reads it under HeadID; the footprints come the same
// way under FootID.
lua::Record getOwnedHeadFrames() {
    return {{"HeadID", listOwned(&LocalPlayer::GetPlayerHadHeadID)}};
}

lua::Record getOwnedFootprints() {
    return {{"FootID", listOwned(&LocalPlayer::GetPlayerHadFootID)}};
}

// Effects.

void allowEquipmentEffect(int position) {
    PackageManager::getInstance().AddAllowEffectEquipPos(position, 1);
}

// The looks of hits, critical hits and healing are built in.
void setNumberLook(int kind, int64_t firstDigit, int spacing, int offsetX, int offsetY, int moveX, int moveY,
                   const std::string& word, int wordX, int wordY, const std::string& name,
                   const std::string& point, const std::string& tenThousand,
                   const std::string& hundredMillion) {
    // The kind is stored as an int8_t, so numbers above 127 must be dropped before the cast: 200
    // would become -56 and set the look of another kind. Kinds up to heal are ignored without
    // notice.
    if (kind <= HpChangeKind::heal || kind > INT8_MAX) return;
    // Scripts give the pictures without an extension: the word "hit" becomes "hit.png". The name
    // and the number of the first digit's picture are passed on as they are.
    EffectFontManager::getInstance().SetCustomHPChange(static_cast<int8_t>(kind),
                                                       {.picBaseId = firstDigit,
                                                        .spacing = spacing,
                                                        .offset = engine::Vec2(offsetX, offsetY),
                                                        .moveBy = engine::Vec2(moveX, moveY),
                                                        .wordPic = word + ".png",
                                                        .wordShift = engine::Vec2(wordX, wordY),
                                                        .name = name,
                                                        .pointPic = point + ".png",
                                                        .tenThousandPic = tenThousand + ".png",
                                                        .hundredMillionPic = hundredMillion + ".png"});
}

// Several of these change settings although they are in QX_DATA, and scripts must call them there.
// The entries with withoutEffect keep their names callable but change nothing.
constexpr std::initializer_list<LuaEntry> facts = {
    {"Player_SetNamePos", lua::native<placeRow>},
    {"Player_SetNameSizeAndStroke", lua::native<setNameLook>},
    {"Player_SetHPShow", lua::native<setLifeSwitches>},
    {"Player_UpdateNamePos", lua::native<placeAllRows>},
    {"Player_AddVIPData", lua::native<addVipBadge>},
    {"Player_AddFootPrintData", ofManager<&RoleManager::SetFootPrintData>},
    {"Player_GetUsePointView", ofManager<&RoleManager::getUseRolePointView>},
    {"Player_GetCurHeadID", lua::native<getHeadFrame>},
    {"Player_GetHadHeadID", lua::native<getOwnedHeadFrames>},
    {"Player_GetCurFootPrintID", lua::native<getFootprint>},
    {"Player_GetHadFootPrintID", lua::native<getOwnedFootprints>},
    {"Player_SetUsePointView", withoutEffect},
    {"Player_SetCyclePlayLevelUp", withoutEffect},
};

constexpr std::initializer_list<LuaEntry> functions = {
    {"P_AddAllowEffectEquipPos", lua::native<allowEquipmentEffect>},
    {"P_SetCustomHPChange", lua::native<setNumberLook>},
    {"P_UseHPPointView", withoutEffect},
};

}  // namespace

// Two functions are needed for this subject because its entries go to two tables, filled from
// RegistLuaLumethLogic and RegistLuaData.
void registerHeadFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_SYS", functions);
}

void registerHeadFacts() {
    LuaControl::GetInstance()->RegFuncs("QX_DATA", facts);
}
