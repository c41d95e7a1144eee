// Mail, with money and items. A new role finds a letter of welcome.
#include "base/date_time.h"
#include "proto/Game_Email.pb.h"
#include "proto/Game_Other.pb.h"
#include "sandbox/servers/rules.h"

namespace sandbox {

namespace {

enum MailError { done, failed, noReceiver, toOneself, noSilver = 5, noItem = 7, bound, noRoom, noMail };

bool holdsSomething(const Mail& mail) {
    return mail.silver > 0 || mail.yuanbao > 0 || !mail.items.empty();
}

Mail* findMail(Player& player, uint32_t id) {
    const auto found = std::ranges::find(player.mails, id, &Mail::id);
    return found == player.mails.end() ? nullptr : &*found;
}

void describe(const Mail& mail, st_MailInfo* info) {
    constexpr int week = 7 * 24 * 3600;
    info->set_w_name(mail.title);
    info->set_dw_type(!mail.items.empty());
    info->set_dw_freetime(week);
    info->set_send_time(mail.sentAt);
    st_ClientMailInfo* details = info->mutable_s_mailinfo();
    details->set_dw_id(mail.id);
    details->set_dw_sendroleid(mail.senderId);
    details->set_b_read(mail.isRead);
    details->set_dw_givemoney(mail.silver);
    details->set_dw_giveyuanbao(mail.yuanbao);
}

// Reading.

void list(Player& player) {
    player.send(ID_COMMAND_Email_GetMailList, [&](auto& list) {
        for (const Mail& mail : player.mails) describe(mail, list.add_s_mail());
    });
}

void sendHead(Player& player, const SIC_Email_C_GetOneMailSimpleInfo& request) {
    const Mail* mail = findMail(player, request.dw_mailid());
    if (mail)
        player.send(ID_COMMAND_Email_GetOneMailSimpleInfo,
                    [&](auto& head) { describe(*mail, head.mutable_stmailinfo()); });
}

void sendContent(Player& player, const SIC_Email_C_GetMailContent& request) {
    const Mail* mail = findMail(player, request.dw_mailid());
    if (!mail) return;
    player.send(ID_COMMAND_Email_GetMailContent, [&](auto& content) {
        content.set_dw_mailid(mail->id);
        content.set_w_content(mail->text);
    });
    if (mail->items.empty()) return;
    player.send(ID_COMMAND_Email_GetMailItem, [&](auto& attached) {
        attached.set_dw_mailid(mail->id);
        attached.set_dw_givemoney(mail->silver);
        for (const Item& item : mail->items) addItemTo(attached, player.realm, item);
    });
}

void markRead(Player& player, const SIC_Email_C_ReadMail& request) {
    Mail* mail = findMail(player, request.dw_mailid());
    if (mail) mail->isRead = true;
    player.send(ID_COMMAND_Email_ReadMail, [&](auto& result) {
        result.set_dw_mailid(request.dw_mailid());
        result.set_dw_error(mail ? done : noMail);
    });
}

// Taking and deleting.

bool empty(Player& player, Mail& mail) {
    if (static_cast<int>(mail.items.size()) > freeSlots(player)) return false;
    for (const Item& item : std::exchange(mail.items, {})) give(player, item);
    earn(player, Coin::silver, std::exchange(mail.silver, 0));
    earn(player, Coin::yuanbao, std::exchange(mail.yuanbao, 0));
    mail.isRead = true;
    return true;
}

void accept(Player& player, const SIC_Email_C_Accept& request) {
    Mail* mail = findMail(player, request.dw_mailid());
    const bool isTaken = mail && empty(player, *mail);
    player.send(ID_COMMAND_Email_Accept, [&](auto& result) {
        result.set_dw_mailid(request.dw_mailid());
        result.set_dw_error(isTaken ? done : mail ? noRoom : noMail);
    });
}

void acceptAll(Player& player) {
    bool areTaken = true;
    for (Mail& mail : player.mails) areTaken = (!holdsSomething(mail) || empty(player, mail)) && areTaken;
    player.send(ID_COMMAND_Email_GetAllResult,
                [&](auto& result) { result.set_dw_error(areTaken ? done : failed); });
}

void remove(Player& player, const SIC_Email_C_DeleteMail& request) {
    const bool wasThere =
        std::erase_if(player.mails, [&](const Mail& mail) { return mail.id == request.dw_mailid(); });
    player.send(ID_COMMAND_Email_DeleteMail,
                [&](auto& result) { result.set_dw_error(wasThere ? done : noMail); });
}

void removeRead(Player& player) {
    std::erase_if(player.mails, [](const Mail& mail) { return mail.isRead && !holdsSomething(mail); });
    player.send(ID_COMMAND_Email_DelAllResult);
}

// Writing.

// Of a letter without items the client names item 0.
MailError errorOfAttaching(Player& player, const SIC_Email_C_SendMail& request) {
    constexpr uint32_t boundForGood = 2;
    for (const auto& serial : request.s_mail().n64_itemserial()) {
        if (serial.value() == 0) continue;
        const Item* item = findItem(player, serial.value(), bag);
        if (!item) return noItem;
        if (item->item_info().bybind() == boundForGood) return bound;
    }
    return done;
}

void write(Player& player, const SIC_Email_C_SendMail& request) {
    Player* receiver = player.realm.findPlayer(request.s_mail().dw_recvroleid());
    if (!receiver) receiver = player.realm.findPlayer(request.w_name());
    Mail mail{.senderId = player.id, .title = "来自" + player.name, .text = request.w_content()};
    mail.silver = request.s_mail().dw_givemoney();
    MailError error = !receiver             ? noReceiver
                      : receiver == &player ? toOneself
                                            : errorOfAttaching(player, request);
    if (!error && !pay(player, Coin::silver, mail.silver)) error = noSilver;
    player.send(ID_COMMAND_Email_SendMail, [&](auto& result) { result.set_dw_error(error); });
    if (error) return;
    for (const auto& serial : request.s_mail().n64_itemserial()) {
        if (Item* item = findItem(player, serial.value(), bag)) mail.items.push_back(takeAway(player, *item));
    }
    post(*receiver, mail);
    player.send(ID_COMMAND_Other_C_LuaMessage, [](auto& call) { call.set_str_funname("QXLetter.leave"); });
}

void welcome(Player& player) {
    constexpr double delay = 5;
    if (player.arrivals != 1) return;
    player.realm.after(delay, [&player] {
        Realm& realm = player.realm;
        post(player, {.title = "初来乍到",
                      .text = "镇外的蘑菇怪近来不太安分。带上这点盘缠，去林子里看看吧。",
                      .silver = 500,
                      .items = {makeItem(realm, realm.lore.itemNamed("hp_small"), 10)}});
    });
}

}  // namespace

void post(Player& receiver, Mail mail) {
    mail.id = ++receiver.realm.lastMailId;
    mail.sentAt = GetCurrentDWORDTime();
    receiver.mails.push_back(mail);
    receiver.send(ID_COMMAND_Email_InformNewMail, [&](auto& news) {
        news.set_dw_mailid(mail.id);
        news.set_dw_flag(holdsSomething(mail));
    });
}

void addMailRules(Realm& realm) {
    realm.on(ID_COMMAND_Email_C_GetMailList, list);
    realm.on(ID_COMMAND_Email_C_GetOneMailSimpleInfo, sendHead);
    realm.on(ID_COMMAND_Email_C_GetMailContent, sendContent);
    realm.on(ID_COMMAND_Email_C_ReadMail, markRead);
    realm.on(ID_COMMAND_Email_C_Accept, accept);
    realm.on(ID_COMMAND_Email_C_GetAll, acceptAll);
    realm.on(ID_COMMAND_Email_C_DeleteMail, remove);
    realm.on(ID_COMMAND_Email_C_DelAll, removeRead);
    realm.on(ID_COMMAND_Email_C_SendMail, write);
    realm.loaded.connect(welcome);
}

}  // namespace sandbox
