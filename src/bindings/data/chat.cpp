// The chat: typed lines and ready-made links, partners and names, and the boards that show the lines.
#include "base/player_text.h"
#include "bindings/binding.h"
#include "bindings/data/data.h"
#include "bindings/data/managers.h"
#include "bindings/data/records.h"
#include "bindings/ui/reload.h"
#include "bindings/ui/translate_word.h"
#include "guild/guild_mgr.h"
#include "item/package_manager.h"
#include "map/map_manager.h"
#include "role/role_manager.h"
#include "social/chat_markup.h"
#include "social/chat_mgr.h"
#include "social/qx_main_chat_board_ui.h"
#include "social/team_mgr.h"
#include "widgets/dialogs/tips.h"
#include "widgets/lists/qx_scroll_frame.h"
#include "widgets/qx_layer.h"

using namespace bindings;

namespace {

ChatMgr& chat() {
    return ChatMgr::getInstance();
}

// Sending.

void sendOn(ESendChatChannel channel, const std::string& text) {
    // Id 0 means that there is no team, and for the guild below that there is no guild. In both
    // cases the player gets a tip and the line isn't sent. Places, teams and items shown on a
    // channel pass through here too, so they meet the same tests.
    if (channel == SEND_CHANNEL_TEAM && TeamMgr::getInstance().getTeamId() == 0)
        return showTip("组队后才能使用该频道");
    if (channel == SEND_CHANNEL_GUILD && GuildMgr::getInstance().getGuildDesc().id == 0)
        return showTip("拥有行会后才能使用该频道");
    chat().Send_Chat(text, channel);
}

void sendTo(int64_t roleId, const std::string& text) {
    chat().Send_Chat(text, SEND_CHANNEL_PRIVATE, roleId);
}

// Answers 1 when the line was the command that reloads a window.
int say(ESendChatChannel channel, std::string text) {
    // The line is remembered as it was typed, before any translation, so that recalling it gives
    // back the player's own words. Reload commands and lines refused later by sendOn are
    // remembered as well.
    chat().AddHadTalk(text);
    // Must see the line before TranslateWord changes it, or a command might no longer be
    // recognised. A command ends here and isn't sent to anyone.
    if (DoNewLua(text)) return 1;
    if (text.empty()) return 0;
    TranslateWord(text);
    sendOn(channel, text);
    return 0;
}

// The private counterpart of say. No line is taken as a command here, so the answer is always 0.
// The text is again remembered before it is translated.
int whisper(int64_t roleId, std::string text) {
    chat().AddHadTalk(text);
    TranslateWord(text);
    sendTo(roleId, text);
    return 0;
}

// Links. What goes into one can't end it or add an entry to it.

std::string linkPlace(const LocalPlayer& player, const std::string& color, int size) {
    const int mapId = static_cast<int>(MapManager::getInstance().getMapId());
    const ZVMapPoint cell = player.getMapTitlePoint();
    // The row is turned over on its way into the link, while the column goes in unchanged.
    // Whatever reads the link has to turn the row back.
    return chat::placeLink(color, size, mapId, cell.x, flipRow(cell.y));
}

std::string linkTeam(const LocalPlayer& player, const std::string& color, int size) {
    const TeamMgr& team = TeamMgr::getInstance();
    // A player who leads the team is named from the role itself, and any other leader from what
    // the team manager knows.
    const std::string& leader =
        team.getLeaderId() == player.getID() ? player.getNameUtf8() : team.GetLeaderName();
    // The leader's name is always green, while the colour and size given by the script apply to
    // the link alone. The link carries the leader's id, not the team's.
    return "<WordColour=#00ff00>[" + base::plainName(leader) + "的队伍] " +
           chat::teamLink(color, size, team.getLeaderId());
}

// Empty for what isn't in the bag.
std::string linkItem(int64_t serial) {
    PackageManager& items = PackageManager::getInstance();
    // Only the bag is searched, so the serial of an item that is worn or stored gives an empty
    // text.
    const ItemDataInfo* item = items.getItemWithCon64(EICT_Bag, serial);
    // EquipToString needs somewhere to put the name. Only the text it returns is used here.
    std::string name;
    return item ? items.EquipToString(item, name) : "";
}

// Shows the tip itself, so callers have only to stop when it answers false.
bool checkTeam() {
    const bool hasTeam = TeamMgr::getInstance().getTeamId() != 0;
    if (!hasTeam) showTip("有队伍后才能使用该指令");
    return hasTeam;
}

void sayPlace(ESendChatChannel channel, const std::string& color, int size) {
    if (localPlayer()) sendOn(channel, linkPlace(*localPlayer(), color, size));
}

void whisperPlace(int64_t roleId, const std::string& color, int size) {
    if (localPlayer()) sendTo(roleId, linkPlace(*localPlayer(), color, size));
}

void sayTeam(ESendChatChannel channel, const std::string& color, int size) {
    // The player is tested first, so that no tip about a missing team appears when there is no
    // player. sendOn then applies the test of the chosen channel: a team link sent to the guild
    // still needs a guild.
    if (localPlayer() && checkTeam()) sendOn(channel, linkTeam(*localPlayer(), color, size));
}

// Answers 0 without a team, otherwise nothing.
std::optional<int> whisperTeam(int64_t roleId, const std::string& color, int size) {
    // The team is tested before the player, so 0 tells only of a missing team. When the team
    // exists but the player doesn't, nothing is sent and the answer is empty, just as after a
    // successful sending.
    if (!checkTeam()) return 0;
    if (localPlayer()) sendTo(roleId, linkTeam(*localPlayer(), color, size));
    return {};
}

void sayItem(ESendChatChannel channel, int64_t serial) {
    sendOn(channel, linkItem(serial));
}

void whisperItem(int64_t roleId, int64_t serial) {
    sendTo(roleId, linkItem(serial));
}

// What the input offers.

lua::Record getHistory() {
    const std::vector<std::string>& lines = chat().GetHadTalk();
    // Both keys are present even when fewer than two lines have been typed: a missing line is
    // replaced by an empty text.
    return {{"TalkInfo_1", lua::orDefault(elementAt(lines, 0))},
            {"TalkInfo_2", lua::orDefault(elementAt(lines, 1))}};
}

lua::Record getFaces() {
    return {{"FaceID", listOf(chat().GetFaceData(), std::identity())}};
}

// Partners and names.

std::optional<lua::List> listPlayers(const std::map<int64_t, std::string>& names) {
    // No names gives an empty optional, not an empty list. Otherwise the map's order puts the
    // players in ascending order of id.
    if (names.empty()) return {};
    return listOf(names, [](const auto& player) {
        return lua::Record{{"PlayerID", player.first}, {"PlayerName", player.second}};
    });
}

std::optional<lua::List> listPartners() {
    return listPlayers(chat().GetHadSecretPlayerNameAndID());
}

// What a script remembers may be older than what the server has said since.
void rememberName(const std::string& name, int64_t roleId) {
    // A name is added only for an id that has none yet. If id 7 is known as "Ann", a call with
    // "Bob" and 7 changes nothing.
    if (chat().GetPlayerNameWithID(roleId).empty()) chat().AddPlayerNameAndID(roleId, name);
}

// Asking for the list also has a lasting effect: each player found is remembered by name, so that
// the lookups between name and id can find them afterwards.
std::optional<lua::List> listPlayersAround() {
    std::map<int64_t, std::string> names;
    for (const auto& [id, role] : RoleManager::getInstance().getRoles()) {
        if (!role->CanSelect() || !role->IsPlayer()) continue;
        // The cleaned name is both listed and remembered, so a script gets the same spelling from
        // either.
        names[id] = base::plainName(role->getNameUtf8());
        rememberName(names[id], id);
    }
    return listPlayers(names);
}

void addPartner(const std::string& name, int64_t roleId) {
    rememberName(name, roleId);
    // The name is read back instead of being taken from the argument, so the partner is listed
    // under the name already known for the id. This works only after rememberName, which makes
    // sure that a new id has a name to read.
    chat().AddSecretTalkPlayer(roleId, chat().GetPlayerNameWithID(roleId));
}

// Boards and lists.

void bindBoard(QXMainChatBoardUI& board) {
    chat().SetRecordFrame(&board);
}

void bindWindow(QXLayer& window) {
    chat().SetChatWndFrame(&window);
}

void bindList(int channel, QXScrollFrame& list) {
    chat().SetWndRecordFrame(channel, &list);
}

void bindFurtherList(int channel, QXScrollFrame& list) {
    // A further list is bound together with its window. If the list doesn't lie in one, nothing is
    // bound.
    if (QXLayer* window = CppLua::getInstance().getWindow(&list))
        chat().BindOtherChatList(channel, window, &list);
}

void unbindFurtherList(QXScrollFrame& list) {
    chat().DeleteOtherChatList(&list);
}

void showChannel(int channel) {
    // The channel comes from a script as a plain number. Both ends of the range are included, and
    // anything outside it is ignored.
    if (channel >= SEND_CHANNEL_NEAR && channel <= SEND_CHANNEL_SYSTEM) chat().ChangeChannelShow(channel);
}

// The components of a colour are bytes: larger numbers wrap around.
void setColors(int channel, int red, int green, int blue, int hasBack, int backRed, int backGreen,
               int backBlue) {
    // The conversion happens at the lambda's parameters: 300 becomes 44 and -1 becomes 255.
    // Putting the ints straight into the braces wouldn't compile, since that would be a narrowing
    // conversion.
    auto color = [](uint8_t r, uint8_t g, uint8_t b) { return engine::Color3{r, g, b}; };
    chat().SetTalkNodeColour(channel, color(red, green, blue), hasBack, color(backRed, backGreen, backBlue));
}

// The four functions that speak on a channel each have a counterpart for a single player, with
// SiLiao in its name, which takes a role id in place of the channel. A change to the arguments of
// one usually concerns the other.
constexpr std::initializer_list<LuaEntry> functions = {
    {"Chat_SendChatInfo", lua::native<say>},
    {"Chat_SendMyPosInfo", lua::native<sayPlace>},
    {"Chat_SendJoinTeamInfo", lua::native<sayTeam>},
    {"Chat_SendShowItem", lua::native<sayItem>},
    {"Chat_SendChatSiLiao", lua::native<whisper>},
    {"Chat_SendChatMyPosSiLiao", lua::native<whisperPlace>},
    {"Chat_SendJoinTeamSiLiao", lua::native<whisperTeam>},
    {"Chat_SendShowSiLiaoItem", lua::native<whisperItem>},
    {"Chat_GetPriChatInfo", lua::native<getHistory>},
    {"Chat_GetFaceData", lua::native<getFaces>},

    {"Chat_GetSecretPlayerNameAndID", lua::native<listPartners>},
    {"Chat_AddSecretPlayerNameAndID", lua::native<addPartner>},
    {"Chat_GetAroundPlayerNameAndID", lua::native<listPlayersAround>, "P_GetAroundPlayerNameAndID"},
    {"Chat_AddAroundPlayerNameAndID", lua::native<rememberName>},
    {"Chat_GetPlayerIDWithName", ofManager<&ChatMgr::GetPlayerIDWithName>, "P_GetPlayerIDWithName"},
    {"Chat_GetPlayerNameWithID", ofManager<&ChatMgr::GetPlayerNameWithID>, "P_GetPlayerNameWithID"},
    {"Chat_SetCurSecretPlayerID", ofManager<&ChatMgr::SetCurSecretChatID>, "P_SetCurSecretPlayerID"},
    {"Chat_GetCurSecretPlayerID", ofManager<&ChatMgr::GetCurSecretChatID>, "P_GetCurSecretPlayerID"},

    {"Chat_BindMainChat", lua::native<bindBoard>},
    {"Chat_BindChatWnd", lua::native<bindWindow>},
    {"Chat_BindTotalWndMainChat", lua::native<bindList>},
    {"Chat_BindOtherChat", lua::native<bindFurtherList>},
    {"Chat_UnBindOtherChat", lua::native<unbindFurtherList>},
    {"Chat_UpdateTypeWndMainChat", lua::native<showChannel>},
    {"Chat_SetWndMainChatShowType", ofManager<&ChatMgr::SetWordShowType>},
    {"Chat_SetTalkColour", lua::native<setColors>},

    {"Chat_SetShowIcon", withoutEffect},
    {"Chat_ResetTotalWndMainChat", withoutEffect},
    {"Chat_UpdateTotalWndMainChat", withoutEffect},
    {"Chat_BindTypeWndMainChat", withoutEffect},
    {"Chat_ResetTypeWndMainChat", withoutEffect},
    {"P_SetChangeFingerMode", withoutEffect},
};

}  // namespace

void registerChatFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_SYS", functions);
}
