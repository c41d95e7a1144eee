// The chat: commands, and lines that are typed on a keyboard.
#include <algorithm>
#include <cstdlib>

#include "base/player_text.h"
#include "base/text.h"
#include "config/filter_mgr.h"
#include "map/map_manager.h"
#include "proto/Game_word.pb.h"
#include "render/effect_manager.h"
#include "role/role_manager.h"
#include "social/chat_mgr.h"
#include "widgets/cpp_lua.h"
#include "widgets/dialogs/message_box_ui.h"
#include "widgets/dialogs/tips.h"
#include "widgets/texts/rich_markup.h"
#include "widgets/windows.h"
#include "world/world.h"

// Commands.

static void toggleGrid() {
    // The version display takes the grid's new state and not its own opposite, so one command
    // brings both on or off together.
    const bool shown = !MapManager::getInstance().isShowLine();
    MapManager::getInstance().ShowLine(shown);
    widgets::Windows::getInstance().showVersion(shown);
}

// The whole text must match: "@grid" with a blank behind it isn't one of these and falls to
// is_gmorder. Send_Chat has to ask here first, as is_gmorder takes whatever has a character after
// its '@'.
bool ChatMgr::is_OtherOrder(const std::string& text) {
    if (text == "@uitime") {
        CppLua::getInstance().ChangeShowUITime();
    } else if (text == "@grid") {
        toggleGrid();
    } else if (text == "@auon") {
        showTip("On");
    } else if (text == "@auoff") {
        showTip("Off");
    } else if (text == "@noie") {
        CppLua::getInstance().SetStopNodeEffect(true);
        showTip("OffItemEffect");
    } else {
        return false;
    }
    return true;
}

// A command about somebody names him as the server does.
static std::string withServerNames(const std::string& words) {
    std::string result;
    for (size_t start = 0;;) {
        const size_t end = words.find(' ', start);
        // For the last word end is npos, and npos - start exceeds what is left, so substr takes
        // the rest. Blanks are copied one for one, even several in a row.
        result += base::serverName(words.substr(start, end - start));
        if (end == std::string::npos) return result;
        result += ' ';
        start = end + 1;
    }
}

bool ChatMgr::is_gmorder(const std::string& text) {
    if (text.size() < 2 || text[0] != '@') return false;
    SIC_WORD_GMCommand request;
    request.set_w_info(withServerNames(text.substr(1)));
    net::send(ID_COMMAND_WORD_C_GMCommand, request);
    return true;
}

// The server takes the words from the third on.
bool ChatMgr::is_OtherGMOrder(const std::string& text) const {
    if (!text.starts_with('@')) return false;
    std::vector<std::string> words = base::split(text, " ");
    // Runs of blanks leave empty words, which would shift the count below. words[0] is there in
    // any case, as the text starts with '@'.
    std::erase(words, "");
    const std::string name = words[0].substr(1);
    if (!m_tableCommands.contains(name)) return false;

    std::string parameters;
    // words[1] isn't passed on: "@x a b c" sends the name x and the parameters "b c". With fewer
    // than three words the parameters are empty.
    for (size_t i = 2; i < words.size(); ++i) parameters += (i > 2 ? " " : "") + words[i];
    SIC_WORD_OtherCommand request;
    request.set_w_info(name);
    request.set_w_parm(withServerNames(parameters));
    net::send(ID_COMMAND_WORD_C_OtherCommand, request);
    return true;
}

// Those of the developers. True when the text was one.
static bool runDeveloperCommand(const std::string& text) {
    constexpr std::string_view walk = "/kvz npc ";
    LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    if (text.find("/kvz loadxml") != std::string::npos) {
        CEffectManager::getInstance().reloadXML();
    } else if (text.find(walk) != std::string::npos) {
        // From "/kvz npc 12" the part "12" is read. Without a player nothing happens, but the text
        // still counts as a command and isn't sent as talk.
        if (player) player->GotoNPCForID("", widgets::readNumber(text.substr(walk.size())), 0);
    } else if (text == "/kvz pos") {
        if (player) player->kvzpos({});
    } else if (text == "/kvz reset") {
        if (player) player->kvzreset();
    } else if (text == "/kvz noblock" || text == "/kvz block") {
        MapManager::getInstance().setTestBlock(text == "/kvz block");
    } else {
        return false;
    }
    return true;
}

// Typed lines.

// The first that fits counts.
static constexpr std::pair<ESendChatChannel, std::string_view> prefixes[] = {
    {SEND_CHANNEL_QILI2, "@传 "}, {SEND_CHANNEL_TEAM, "!!"},   {SEND_CHANNEL_GUILD, "!~"},
    {SEND_CHANNEL_MAP, "!"},      {SEND_CHANNEL_PRIVATE, "/"},
};

// A channel that isn't in the table has an empty prefix, so nothing is cut or put back for it.
static std::string_view prefixOf(ESendChatChannel mode) {
    for (const auto& [channel, prefix] : prefixes) {
        if (channel == mode) return prefix;
    }
    return "";
}

void ChatMgr::ChangeTalkChannel(const std::string& text) {
    // The order of the table matters: "!!hi" also starts with "!", so the longer prefixes stand
    // before it.
    auto found = std::find_if(std::begin(prefixes), std::end(prefixes),
                              [&](const auto& entry) { return text.starts_with(entry.second); });
    m_talkMode = found == std::end(prefixes) ? SEND_CHANNEL_NEAR : found->first;
}

std::string ChatMgr::LuaCutSendInfoText(const std::string& text, std::string& name) const {
    if (text.empty()) return "";
    // The mode may stem from another text than the one given, and substr throws when it starts
    // beyond the end. So the cut is held to the length of the text.
    const std::string rest = text.substr(std::min(prefixOf(m_talkMode).size(), text.size()));
    if (m_talkMode != SEND_CHANNEL_PRIVATE) return rest;
    const size_t blank = rest.find(' ');
    // "/Bob hello" gives the name Bob and the words "hello". Without a blank the whole rest is the
    // name and no words are left.
    name = rest.substr(0, blank);
    return blank == std::string::npos ? "" : rest.substr(blank + 1);
}

void ChatMgr::SendTalk(std::string text) {
    ChangeTalkChannel(text);
    // These commands share the "/" of the private channel, so they are taken out first. Otherwise
    // "/kvz pos" would be a whisper to kvz.
    if (runDeveloperCommand(text)) return;
    if (!text.starts_with('@')) FilterMgr::getInstance().FilterText(text);
    if (text.empty()) return;

    std::string name;
    // The prefix is cut before Send_Chat looks for commands, which keeps "@传 hi" from being taken
    // for one.
    std::string words = LuaCutSendInfoText(text, name);
    // A prefix alone, such as "!!", goes on as one blank, since the channels refuse an empty text.
    if (words.empty()) words.push_back(' ');
    if (m_talkMode == SEND_CHANNEL_PRIVATE) return sendToName(words, name);
    Send_Chat(words, m_talkMode);
}

void ChatMgr::sendToName(const std::string& text, const std::string& name) {
    const int64_t id = GetPlayerIDWithName(name);
    // An unknown name ends the sending without a tip and leaves the earlier target in place.
    if (id <= 0) return;
    SetChatTargetInfo(id, name);
    Send_Chat(text, SEND_CHANNEL_PRIVATE, m_targetId);
}

// Gives the start of a further line on the same channel: "!!" for the team, or "/Bob " out of
// "/Bob hello" while a target is set.
std::string ChatMgr::LuaBackChatInput(std::string text) const {
    if (m_talkMode != SEND_CHANNEL_PRIVATE) return std::string(prefixOf(m_talkMode));
    const size_t blank = trim_left(text).find(' ');
    if (m_targetId <= 0 || !text.starts_with('/') || blank == std::string::npos) return "";
    return text.substr(0, blank + 1);
}

std::string ChatMgr::GetOldInputInfoText(const std::string& text) {
    // Longer prefixes come first, as "!!hi" would otherwise give "!hi". One prefix at most is cut.
    for (std::string_view prefix : {"!!", "!~", "!", "/", "~"}) {
        if (text.starts_with(prefix)) return text.substr(prefix.size());
    }
    return text;
}

void ChatMgr::AddHadTalk(const std::string& text) {
    if (text.empty() || widgets::hasMarkup(text)) return;
    // Two lines are kept, the older one in front, and the very first fills both places: after a, b
    // and c the history was {a, a}, {a, b} and {b, c}.
    m_history = {m_history.empty() ? text : m_history.back(), text};
}

bool ChatMgr::SetAltClickUserToInput() {
    const RoleManager& roles = RoleManager::getInstance();
    const engine::Vec2 pointer = MapManager::getInstance().getMousePointForMap();
    const int64_t id = roles.clickRole(pointer, true, false, false);
    return id != 0 && roles.findRoleOny(id);
}

int ChatMgr::my_strnicmp(const char* a, const char* b, int count) {
    // Taking the letter as unsigned keeps bytes above 127 positive where char is signed. Only A to
    // Z are folded; other letters must match byte for byte.
    auto fold = [](unsigned char letter) {
        return letter >= 'A' && letter <= 'Z' ? letter - 'A' + 'a' : letter;
    };
    for (int i = 0; i < count; ++i) {
        const int difference = fold(a[i]) - fold(b[i]);
        // No difference at a null byte means that both texts end here, so nothing behind it is
        // read.
        if (difference != 0 || a[i] == 0) return difference;
    }
    return 0;
}

// Back to the choice of roles.

void ChatMgr::BackLoginAsk() {
    constexpr int question = 13371;
    MessageBoxUi* box =
        MessageBoxUi::createWithTwoBtn("提示", config::text(question).c_str(), "确定", "取消");
    box->okPressed().connect(this, &ChatMgr::DesideBackLogin);
    widgets::Windows::getInstance().showDialog(box);
}

void ChatMgr::DesideBackLogin() {
    World::getInstance().returnToSelectRole();
}
