// Friends, black list and enemies: what the player asks for and is asked, and why the server refuses.
#include <algorithm>

#include "base/player_text.h"
#include "engine/log.h"
#include "proto/Game_Friend.pb.h"
#include "role/role_manager.h"
#include "social/chat_mgr.h"
#include "social/social_mgr.h"
#include "widgets/dialogs/message_box_ui.h"
#include "widgets/dialogs/tips.h"
#include "widgets/red_point.h"
#include "widgets/windows.h"

namespace {

enum RequestText {
    alreadyFriend = 102,
    isOnBlackList = 103,
    alreadyOnBlackList = 105,
    stopPractising = 117,
    needsBride = 2176,
    needsGroom = 2177,
    someoneAgreed = 13108,
    someoneDeclined = 13109,
    someoneIsOffline = 13118,
    someoneIsHidden = 13119,
};

// A numbered text with the name in the place of its "%s".
std::string textWith(RequestText id, const std::string& name) {
    // Only the first "%s" gives way to the name. A text without one comes back unchanged, so a
    // missing placeholder loses the name but does no other harm.
    std::string text = config::text(id);
    if (const size_t at = text.find("%s"); at != std::string::npos) text.replace(at, 2, name);
    return text;
}

// The other player who is meant, or 0.
int64_t findOther(int64_t id, const std::string& name) {
    // Only an id of 0 is looked up by name; -1 stays as it is and ends as 0 below. The player's
    // own id becomes 0 too, so callers need a single check to refuse both an unknown player and
    // the player himself.
    if (id == 0) id = ChatMgr::getInstance().GetPlayerIDWithName(name);
    return id > 0 && id != RoleManager::getInstance().getLocalPlayerID() ? id : 0;
}

// The command's type names the message that belongs to it as Sent, so this works for commands
// whose message has a dw_id field. MakeFriend and MakeAnswer carry more than an id and fill their
// messages themselves.
template <class Command>
void sendAbout(Command command, int64_t id) {
    typename Command::Sent request;
    request.set_dw_id(id);
    net::send(command, request);
}

}  // namespace

// Requests.

void SocialMgr::onAddFriend(int64_t id, const std::string& name) {
    id = findOther(id, name);
    if (id == 0) return;
    // The friend list is asked first, so somebody who is on both lists is reported as a friend.
    // Both checks answer locally and send nothing.
    if (has_friend(id)) return showTip(alreadyFriend);
    if (has_black(id)) return showTip(isOnBlackList);
    SIC_Friend_MakeFriend request;
    request.set_dw_destroleid(id);
    request.set_w_name(base::serverName(name));
    net::send(ID_COMMAND_FRIEND_C_MakeFriend, request);
}

// Here id 0 also means "look up the name". Being a friend does not stop the request; only an entry
// that already exists on the black list does.
void SocialMgr::onAddBlack(int64_t id, const std::string& name) {
    id = findOther(id, name);
    if (id == 0) return;
    if (has_black(id)) return showTip(alreadyOnBlackList);
    sendAbout(ID_COMMAND_FRIEND_C_AddToBlack, id);
}

// The removals are silent when the id is not on the list in question: no message goes out and no
// tip appears. The local list is not changed here either.
void SocialMgr::onDelFriend(int64_t id) {
    if (id != -1 && has_friend(id)) sendAbout(ID_COMMAND_FRIEND_C_Deletefriend, id);
}

void SocialMgr::onDelBlack(int64_t id) {
    if (id > 0 && has_black(id)) sendAbout(ID_COMMAND_FRIEND_C_DeleteBlack, id);
}

void SocialMgr::onDelFoe(int64_t id) {
    if (id > 0 && m_foes.find(id)) sendAbout(ID_COMMAND_FRIEND_C_DeleteEnemy, id);
}

void SocialMgr::FindFoePos(int64_t id) {
    sendAbout(ID_COMMAND_FRIEND_C_GetEnemyPos, id);
}

void SocialMgr::UpdateFriendsState() {
    net::send(ID_COMMAND_FRIEND_C_UpdateFriendState);
}

// Becoming friends.

void SocialMgr::onMakeFriendRequest(const CIS_Friend_MakeFriendRequest& message) {
    const int64_t id = message.dw_scrid();
    // One ask is kept per role. If the same role asks again, the first entry keeps its place in
    // the queue and its name, but the red point is still switched on.
    if (std::none_of(m_asks.begin(), m_asks.end(), [&](const auto& ask) { return ask.roleId == id; })) {
        m_asks.push_back({id, base::plainName(message.w_name())});
    }
    showRedPoint(RedPoint::friendRequest, true);
}

void SocialMgr::onMakeFriendAnswerResult(const SIC_Friend_MakeFriendAnswerResult& message) {
    showTip(textWith(message.b_agreed() ? someoneAgreed : someoneDeclined,
                     base::plainName(message.w_targetname())));
}

// Answering does not take the ask out of m_asks; GetAskFiendData(true) does that. An id that is
// already a friend gets no answer at all.
void SocialMgr::onAllowFriend(int64_t id, bool agree) {
    if (id == 0 || has_friend(id)) return;
    CIS_Friend_MakeAnswer answer;
    answer.set_dw_scrid(id);
    answer.set_b_agreed(agree);
    net::send(ID_COMMAND_FRIEND_C_MakeAnswer, answer);
    if (!m_asks.empty()) showRedPoint(RedPoint::friendRequest, true);
}

// With dropFirst the oldest ask is removed first and the one after it is returned, so asks A, B
// give B. The pointer leads into m_asks and is no longer valid once that ask is dropped. The red
// point goes out only in a dropping call that leaves the queue empty; merely looking never changes
// it.
const AddFriendAsk* SocialMgr::GetAskFiendData(bool dropFirst) {
    if (dropFirst && !m_asks.empty()) m_asks.pop_front();
    if (dropFirst && m_asks.empty()) showRedPoint(RedPoint::friendRequest, false);
    return m_asks.empty() ? nullptr : &m_asks.front();
}

// Practising together.

void SocialMgr::CancelCompractice() {
    LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    // The flag keeps a second box from opening while it is set. It is set only after the player
    // and his state have been checked, so a refused call does not block later ones.
    if (m_asksAboutPractice || !player || !player->isInRoleStateAny(Attribute::coPractice)) return;
    m_asksAboutPractice = true;
    auto* box = MessageBoxUi::createWithTwoBtn("提示", config::text(stopPractising).c_str(), "确定", "取消");
    box->okPressed().connect(this, &SocialMgr::ComfirmCancelCompractice);
    box->cancelPressed().connect(this, &SocialMgr::UnComfirmCancelCompractice);
    widgets::Windows::getInstance().showDialog(box);
}

// Refusals.

void SocialMgr::ShowError(int code, int64_t roleId) {
    // These three codes are absent from the table because their text depends on more than the
    // code: the first two need the name behind roleId, the last the player's sex. For other codes
    // roleId is not used.
    enum Code { enemyOffline = 24, enemyHidden = 25, sameSex = 54 };
    // Maps the server's code to a text number. Code 4, for example, gives 102, the same text that
    // onAddFriend shows as alreadyFriend without asking the server.
    static const std::map<int, int> texts = {
        {1, 13149}, {2, 13150},  {3, 103},    {4, 102},    {5, 101},    {6, 13153}, {7, 13154},
        {8, 13151}, {9, 13152},  {10, 13155}, {20, 13156}, {21, 104},   {22, 105},  {23, 13157},
        {30, 110},  {31, 13158}, {32, 2219},  {33, 2220},  {34, 13159}, {35, 180},  {36, 181},
        {37, 182},  {38, 183},   {39, 184},   {40, 185},   {41, 113},   {42, 126},  {43, 127},
        {44, 129},  {45, 124},   {46, 125},   {47, 2031},  {48, 120},   {49, 128},  {50, 112},
        {51, 111},  {52, 2039},  {53, 2144},  {55, 2176},  {56, 2174},  {57, 2073},
    };
    ChatMgr& chat = ChatMgr::getInstance();
    if (code == enemyOffline || code == enemyHidden) {
        const RequestText text = code == enemyOffline ? someoneIsOffline : someoneIsHidden;
        chat.addTipLine(textWith(text, chat.GetPlayerNameWithID(roleId)));
    } else if (code == sameSex) {
        const LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
        if (player) showTip(player->getAttribute(Attribute::sex) != 0 ? needsGroom : needsBride);
    } else if (texts.contains(code)) {
        showTip(texts.at(code));
    } else {
        showTip(engine::format("UnknowError: SocialMgr_%d", code));
    }
}
