// The mailbox: reading mails, taking what they hold, deleting and writing them.
#include <algorithm>

#include "base/player_text.h"
#include "base/text.h"
#include "bindings/data/data.h"
#include "bindings/data/managers.h"
#include "bindings/data/records.h"
#include "proto/Game_Email.pb.h"
#include "role/role_manager.h"
#include "social/chat_mgr.h"
#include "social/email_mgr.h"
#include "widgets/dialogs/tips.h"

using namespace bindings;

namespace {

EmailMgr& mailbox() {
    return EmailMgr::getInstance();
}

// Reading.

lua::Record describe(const EmailData& mail) {
    // The sender's name isn't part of the mail but is looked up by id on each call. The currencies
    // share one array, indexed by the constants of EmailData. ItemID lists just the first half of
    // each attachment pair, in the order of the attachments, and ItemCount is its length.
    return {{"id", mail.id},
            {"type", mail.type},
            {"sendId", mail.senderId},
            {"typeMoney", mail.moneyKind},
            {"money", mail.amounts[EmailData::money]},
            {"typeYuanBao", mail.yuanbaoKind},
            {"YuanBao", mail.amounts[EmailData::yuanbao]},
            {"iNewVersion", mail.version},
            {"dwBindMoney", mail.amounts[EmailData::boundMoney]},
            {"dwBindYuanBao", mail.amounts[EmailData::boundYuanbao]},
            {"dwDiamonds", mail.amounts[EmailData::diamonds]},
            {"dwChengYuCoin", mail.amounts[EmailData::chengYuCoins]},
            {"HadGetInfo", mail.partsCount},
            {"name", ChatMgr::getInstance().GetPlayerNameWithID(mail.senderId)},
            {"SendTime", mail.sendTimeText},
            {"title", mail.title},
            {"info", mail.content},
            {"read", yesNo(mail.isRead)},
            {"leftTime", mail.timeLeft},
            {"ItemCount", static_cast<int>(mail.attachments.size())},
            {"HadTip", mail.attachmentMark},
            {"ItemID", listOf(mail.attachments, [](const auto& attachment) { return attachment.first; })}};
}

unsigned count() {
    return mailbox().getMails().size();
}

// Counted afresh on each call, so it follows the isRead flags without a counter to keep in step.
// Subtracting it from count gives the unread mails.
unsigned countRead() {
    const std::vector<EmailData>& mails = mailbox().getMails();
    return std::count_if(mails.begin(), mails.end(), std::mem_fn(&EmailData::isRead));
}

lua::List getIdsNewestFirst() {
    lua::List ids = listOf(mailbox().getMails(), [](const EmailData& mail) {
        return lua::Record{{"EmailID", mail.id}};
    });
    // Only the positions are turned round, no times are compared: ids stored as 3, 5, 9 come out
    // as 9, 5, 3. The result is newest first only as long as the manager keeps its mails oldest
    // first.
    std::reverse(ids.begin(), ids.end());
    return ids;
}

std::optional<lua::Record> getOne(unsigned id) {
    const EmailData* mail = mailbox().getOneEmailData(id);
    if (!mail) return {};
    return describe(*mail);
}

// An empty mailbox gives nothing instead of an empty list, so scripts must test the result before
// looping. The mails come in stored order, the reverse of getIdsNewestFirst.
std::optional<lua::List> getAll() {
    if (mailbox().getMails().empty()) return {};
    return listOf(mailbox().getMails(), describe);
}

// Requests. The first two read their id with its sign, so that -1 means no mail.

void openMail(int id) {
    mailbox().OpenEmail(id);
}

void deleteMail(int id) {
    mailbox().OnDelEmail(id);
}

void takeFrom(unsigned id) {
    const EmailData* mail = mailbox().getOneEmailData(id);
    // An unknown id sends no request. A mail with id 0 is taken from only if it holds money, while
    // for other ids the manager is asked whatever the mail holds.
    if (mail && (id != 0 || mail->amounts[EmailData::money] > 0)) mailbox().AcceptEmailItem(id);
}

// Writing.

// What every mail of a player says alike.
void fillUsualFields(SIC_Email_C_SendMail& request) {
    // Without a local player the sender id stays 0 instead of stopping the mail.
    const LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    // Taken once and used for both the send and the receive time, so that the two texts are the
    // same.
    const std::string now = std::to_string(static_cast<uint32_t>(GetCurrentDWORDTime()));
    request.set_dw_npcid(0);
    request.set_dw_recvcrcid(0);
    request.set_dw_safe(0);
    st_MailBase& mail = *request.mutable_s_mail();
    mail.set_dw_id(0);
    mail.set_dw_sendroleid(player ? player->getID() : 0);
    mail.set_b_atonce(true);
    mail.set_b_send(true);
    mail.set_b_read(false);
    mail.set_b_withdrawal(false);
    mail.set_dw_solve(0);
    mail.set_n_yuanbaotype(0);
    mail.set_dw_sendtime(now);
    mail.set_dw_recvtime(now);
}

// The unused parameter holds its place in the argument list that scripts pass, and removing it
// would shift the ones after it. True means that the request was handed to the network, not that
// the mail arrived.
bool sendMail(int64_t receiverId, std::string_view /*unused*/, std::string receiverName,
              const std::string& content, int type, lua::Whole money, uint64_t itemSerial) {
    if (trim_left_right(receiverName).empty()) {
        showTip("名字不能为空");
        return false;
    }
    // Refused without a tip, unlike the empty name above, so the script has to tell the player.
    if (receiverId == -1) return false;
    SIC_Email_C_SendMail request;
    fillUsualFields(request);
    request.set_w_name(base::serverName(receiverName));
    request.set_w_content(content);
    // This is the same nested message that fillUsualFields has already filled, since
    // mutable_s_mail creates it only once. The lines below add to those fields.
    st_MailBase& mail = *request.mutable_s_mail();
    mail.set_dw_recvroleid(receiverId);
    mail.set_by_type(type);
    // A negative sum is sent as 0: -50 gives 0, 50 stays 50.
    mail.set_dw_givemoney(std::max<int64_t>(money, 0));
    // One serial is added in every case, also when itemSerial is 0, so the list in the request has
    // exactly one element.
    mail.add_n64_itemserial()->set_value(itemSerial);
    net::send(ID_COMMAND_Email_C_SendMail, request);
    return true;
}

// Rows with ofManager call EmailMgr directly, so a change to the signature of such a method
// changes what scripts must pass. The others go through the functions above.
constexpr std::initializer_list<LuaEntry> functions = {
    {"Email_GetServerInfo", ofManager<&EmailMgr::GetServerAllEmail>, "DT_GetServerEmailInfo"},
    {"Email_GetNumber", lua::native<count>, "DT_GetEmailNumber"},
    {"Email_GetHadReadNumber", lua::native<countRead>},
    {"Email_GetAllID", lua::native<getIdsNewestFirst>, "DT_GetEmailAllID"},
    {"Email_GetOneInfo", lua::native<getOne>, "DT_GetOneEmailInfo"},
    {"DT_GetEmailInfo", lua::native<getAll>},
    {"Email_Open", lua::native<openMail>, "DT_OpenEmail"},
    {"Email_Delete", lua::native<deleteMail>, "DT_RemoveEmail"},
    {"Email_ReceiveItem", lua::native<takeFrom>, "DT_ReceiveEmail"},
    {"Email_GetAll", ofManager<&EmailMgr::GetAllEmailItem>},
    {"Email_DelAll", ofManager<&EmailMgr::DelAllReadEmail>},
    {"Email_Send", lua::native<sendMail>},
};

}  // namespace

void registerMailFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_SYS", functions);
}
