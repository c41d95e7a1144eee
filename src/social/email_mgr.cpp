/*
 * Keeps the player's mailbox as a list that follows the server's messages. Requests only go out;
 * the handlers registered in Init change m_mails when the answers come, and tellWindow passes the
 * news to the scripts. A mail comes in parts, its description, content and items in separate
 * messages that are matched by id, and a new list replaces everything. Two requests leave
 * something behind for their answers: m_deletions the ids to remove, and m_takeAllCount the number
 * of mails to compare with the next list.
 */
#include "social/email_mgr.h"

#include <algorithm>
#include <cstdlib>

#include "base/player_text.h"
#include "base/text.h"
#include "config/code_texts.h"
#include "engine/log.h"
#include "item/package_manager.h"
#include "proto/Game_Email.pb.h"
#include "widgets/dialogs/tips.h"
#include "widgets/red_point.h"

namespace {

// By the scripts' numbers: why a request for all mails isn't sent, and what came of taking from all.
enum Refusal { emptyMailbox = 1001, noSuchMail = 1002 };
// The scripts receive these as 0, 1 and 2, so the order mustn't change.
enum Taken { allTaken, noneTaken, someTaken };

// The value travels as a signed number, as %i demands, so an id above INT32_MAX reaches the script
// as a negative one.
void tellWindow(const char* what, uint32_t value = 0) {
    raiseLuaEvent(LuaEvent::UPDATE_EmailUI_updateUI, "%s%i%i", what, static_cast<int>(value), 0);
}

// True when it was an error.
bool showIfError(uint32_t error) {
    if (error != 0) EmailMgr::ShowEmailError(error);
    return error != 0;
}

// Each command brings the type of its request as Sent, so this serves all requests that need
// nothing but a mail id.
template <class Command>
void askAbout(uint32_t mailId, Command command) {
    typename Command::Sent request;
    request.set_dw_mailid(mailId);
    net::send(command, request);
}

// The items arrive only when the mail is opened, and every new list drops them.
bool holdsItems(const EmailData& mail) {
    return mail.type != 0 || !mail.attachments.empty();
}

bool holdsMoney(const EmailData& mail) {
    return std::any_of(mail.amounts.begin(), mail.amounts.end(), [](int64_t amount) { return amount > 0; });
}

// The sum of the type and all amounts. It stops at the largest number, so that a fortune doesn't look like
// nothing.
int attachmentMarkOf(const EmailData& mail) {
    // Each amount is limited before it is added, so the 64-bit sum can't overflow, and the sum is
    // limited once more at the end. An amount of 3000000000 gives 2147483647; a bare cast would
    // make it -1294967296, and finishTakingAll, which counts marks above 0, would take the mail
    // for empty.
    auto limited = [](int64_t value) { return std::clamp<int64_t>(value, INT32_MIN, INT32_MAX); };
    int64_t sum = mail.type;
    for (int64_t amount : mail.amounts) sum += limited(amount);
    return static_cast<int>(limited(sum));
}

std::string withItemNames(std::string text) {
    // The text is passed twice on purpose: the first parameter is a copy that is searched, the
    // second the string that changes.
    EmailMgr::TranslateEmailTitle(text, text);
    return text;
}

// That of a player's letter may name him, so it shows what the name hides.
std::string shownTitle(const EmailData& mail, const std::string& text) {
    constexpr size_t longestTitle = 1000;
    const std::string title = withItemNames(text);
    return mail.isFromGame ? title : base::plainTitle(title, longestTitle);
}

// Serves both the entries of a list and a single announced mail. Content, attachments and
// partsCount stay as they are, as they come with other messages.
void describe(EmailData& mail, const st_MailInfo& info) {
    const st_ClientMailInfo& details = info.s_mailinfo();
    const tagDWORDTime sent = info.send_time();
    // The braces around the amounts below don't allow an unsigned 64-bit value to be narrowed
    // silently, hence the cast.
    auto amount = [](uint64_t value) { return static_cast<int64_t>(value); };
    mail.id = details.dw_id();
    mail.senderId = details.dw_sendroleid();
    // This has to stand before the title, because shownTitle decides by isFromGame.
    mail.isFromGame = mail.senderId <= 0 || mail.senderId == UINT32_MAX;  // nobody, in 64 or in 32 bits
    mail.title = shownTitle(mail, info.w_name());
    mail.isRead = details.b_read();
    mail.timeLeft = info.dw_freetime();
    // %2d pads with a blank and not with a zero, so five past nine becomes " 9: 5: 0".
    mail.sendTimeText = engine::format("%d-%d-%d %2d:%2d:%2d", sent.year, sent.month, sent.day, sent.hour,
                                       sent.minute, sent.second);
    mail.type = static_cast<int>(info.dw_type());
    // The order must be that of EmailData::Amount, whose values are the indices.
    mail.amounts = {amount(details.dw_givemoney()),     amount(details.dw_giveyuanbao()),
                    amount(details.dw_givebindmoney()), amount(details.dw_givebindyuanbao()),
                    amount(details.dw_givediamond()),   amount(details.dw_givelongjiebi())};
    mail.moneyKind = details.by_type();
    mail.yuanbaoKind = details.by_yuanbaotype();
    mail.version = details.n_newversion();
    // A mark that came with the announcement is kept; only a mail without one gets it from its
    // type and amounts.
    if (mail.attachmentMark == 0) mail.attachmentMark = attachmentMarkOf(mail);
}

void attach(EmailData& mail, const SIS_Email_GetMailItem& message) {
    const PackageManager& items = PackageManager::getInstance();
    // Assigning {} makes the entry or empties the one already there, and the translation then
    // fills it. So a serial that arrives again replaces its item instead of doubling it.
    for (const st_db_Equip_info& record : message.s_equipdata())
        items.TranslationEquipData(&record, mail.attachments[record.item_info().n64_serial()] = {});
    for (const st_db_Item_Info& record : message.s_itemdata())
        items.TranslationItemData(&record, mail.attachments[record.n64_serial()] = {});
    ++mail.partsCount;
}

// The exchange empties the mail's map before the first tip is closed, and the loop runs over what
// was taken out. Whatever the closing sets off no longer finds these items in the mail.
void dropAttachments(EmailData& mail) {
    for (const auto& [serial, item] : std::exchange(mail.attachments, {}))
        PackageManager::getInstance().closeTipOf(serial);
}

}  // namespace

// Starting and stopping.

EmailMgr& EmailMgr::getInstance() {
    // Made at the first call and never deleted, so it outlasts all other static objects.
    static auto* instance = new EmailMgr;
    return *instance;
}

void EmailMgr::Init() {
    m_handlers.start(this, {{ID_COMMAND_Email_GetMailList, &EmailMgr::OnInitEmailList},
                            {ID_COMMAND_Email_SendMail, &EmailMgr::SendEmailResult},
                            {ID_COMMAND_Email_InformNewMail, &EmailMgr::OnInformNewMail},
                            {ID_COMMAND_Email_GetOneMailSimpleInfo, &EmailMgr::OnGetOneMailSimpleInfo},
                            {ID_COMMAND_Email_InformDeleteMail, &EmailMgr::OnInformDeleteMail},
                            {ID_COMMAND_Email_DeleteMail, &EmailMgr::OnDelEmailResult},
                            {ID_COMMAND_Email_ReadMail, &EmailMgr::OnReadMail},
                            {ID_COMMAND_Email_GetMailContent, &EmailMgr::GetEmailInfo},
                            {ID_COMMAND_Email_GetMailItem, &EmailMgr::GetEmailItem},
                            {ID_COMMAND_Email_Accept, &EmailMgr::OnAcceptEmailItem},
                            {ID_COMMAND_Email_GetCount, &EmailMgr::GetServerEmailCountResult},
                            {ID_COMMAND_Email_GetAllResult, &EmailMgr::GetAllEmailItemResult},
                            {ID_COMMAND_Email_DelAllResult, &EmailMgr::DelAllReadEmailResult}});
}

// The list that follows a lost connection tells what came of taking from all mails, and whether the red dot
// is still due.
void EmailMgr::Reset() {
    m_mails.clear();
    // Answers to requests of the old connection won't come any more. An id left here would be
    // taken for the answer to a later deletion.
    m_deletions.clear();
}

// Unlike Reset, this also forgets the new mail and the request to take all, so nothing of them
// passes to the next Init.
void EmailMgr::Destroy() {
    Reset();
    m_hasNewMail = false;
    m_takeAllCount = 0;
    m_handlers.stop();
}

// The mails.

EmailData* EmailMgr::getOneEmailData(uint32_t id) {
    const auto found =
        std::find_if(m_mails.begin(), m_mails.end(), [id](const EmailData& mail) { return mail.id == id; });
    return found == m_mails.end() ? nullptr : &*found;
}

// Searches the attachments of all mails and returns the first match. The pointer is good only
// until that mail's attachments are dropped.
ItemDataInfo* EmailMgr::GetEmailItemData(int64_t serial) {
    for (EmailData& mail : m_mails) {
        if (auto found = mail.attachments.find(serial); found != mail.attachments.end())
            return &found->second;
    }
    return nullptr;
}

void EmailMgr::ChangeIDName(int64_t roleId, const std::string& name) {
    const std::string plain = base::plainName(name);
    for (EmailData& mail : m_mails) {
        for (auto& [serial, item] : mail.attachments) {
            // Only the owner's name on items changes; titles and contents that mention the role
            // keep the old one.
            if (item.m_n64OwnerId == roleId) item.m_strOwnerName = plain;
        }
    }
}

void EmailMgr::GetServerAllEmail() {
    net::send(ID_COMMAND_Email_C_GetMailList);
}

void EmailMgr::OnInitEmailList(const SIS_Email_GetMailList& message) {
    // Contents and items go even for mails that the new list has again; they return when such a
    // mail is opened. The tips of the items are closed before the items vanish.
    for (EmailData& mail : m_mails) dropAttachments(mail);
    m_mails.clear();
    for (const st_MailInfo& info : message.s_mail()) {
        // Entries with the id 0 are left out.
        if (info.s_mailinfo().dw_id() != 0) describe(m_mails.emplace_back(), info);
    }
    // Both this and endNewMail judge by the new list, so they must come after it is filled.
    finishTakingAll();
    tellWindow("NewEmailList");
    endNewMail();
}

// New mail.

void EmailMgr::OnInformNewMail(const SIS_Email_InformNewMail& message) {
    const uint32_t id = message.dw_mailid();
    // A mail announced twice gets one entry, but its description and content are asked for again.
    // Until the description comes, the entry has only its id and the server's mark, and the window
    // isn't told of it.
    if (!getOneEmailData(id)) {
        EmailData& mail = m_mails.emplace_back();
        mail.id = id;
        mail.attachmentMark = static_cast<int>(message.dw_flag());
    }
    askAbout(id, ID_COMMAND_Email_C_GetOneMailSimpleInfo);
    askAbout(id, ID_COMMAND_Email_C_GetMailContent);
    m_hasNewMail = true;
    showRedPoint(RedPoint::mail, true);
}

void EmailMgr::OnGetOneMailSimpleInfo(const SIS_Email_GetOneMailSimpleInfo& message) {
    // The mail may have been deleted, or the list replaced, since the request; the late
    // description is then dropped.
    EmailData* mail = getOneEmailData(message.stmailinfo().s_mailinfo().dw_id());
    if (!mail) return;
    describe(*mail, message.stmailinfo());
    tellWindow("AddNewEmail", mail->id);
}

// Reading. The items come unasked, with the content.

void EmailMgr::OpenEmail(uint32_t id) {
    if (id == noMail) return;
    // The content is asked for before the read mark, because the arrival of content and items
    // tells the window nothing. It hears UpdateOneEmail only with the answer to the second
    // request.
    askAbout(id, ID_COMMAND_Email_C_GetMailContent);
    askAbout(id, ID_COMMAND_Email_C_ReadMail);
}

void EmailMgr::GetEmailInfo(const SIS_Email_GetMailContent& message) {
    EmailData* mail = getOneEmailData(message.dw_mailid());
    if (!mail) return;
    const std::string content = withItemNames(message.w_content());
    // Item names are put in first. A text from the game then keeps its mark-up, while a player's
    // goes through plainText.
    mail->content = mail->isFromGame ? content : base::plainText(content);
    ++mail->partsCount;
}

void EmailMgr::GetEmailItem(const SIS_Email_GetMailItem& message) {
    for (EmailData& mail : m_mails) {
        if (mail.id == message.dw_mailid()) attach(mail, message);
    }
}

void EmailMgr::OnReadMail(const SIS_Email_ReadMail& answer) {
    if (showIfError(answer.dw_error())) return;
    for (size_t i = 0; i < m_mails.size(); ++i) {  // by index, as scripts run in between
        if (m_mails[i].id != answer.dw_mailid()) continue;
        // The mail is brought up to date before the window is told, so a script that looks at it
        // finds the new state.
        m_mails[i].isRead = true;
        ++m_mails[i].partsCount;
        tellWindow("UpdateOneEmail", answer.dw_mailid());
    }
    endNewMail();
}

// The red dot goes out once nothing is left to read.
void EmailMgr::endNewMail() {
    const bool allAreRead = std::all_of(m_mails.begin(), m_mails.end(), std::mem_fn(&EmailData::isRead));
    // The flag is cleared only when all mails are read, as && leaves the exchange out otherwise.
    // With one of two mails unread the dot stays. An empty mailbox counts as read, so deleting the
    // last unread mail and loading the list puts it out too.
    if (allAreRead && std::exchange(m_hasNewMail, false)) showRedPoint(RedPoint::mail, false);
}

// Taking what mails hold.

void EmailMgr::AcceptEmailItem(uint32_t id) {
    if (id == noMail) return;
    // askAbout fills in just the id, and this request has a second field.
    SIC_Email_C_Accept request;
    request.set_dw_mailid(id);
    request.set_dw_safe(0);
    net::send(ID_COMMAND_Email_C_Accept, request);
}

void EmailMgr::OnAcceptEmailItem(const SIS_Email_Accept& answer) {
    if (showIfError(answer.dw_error())) return;
    if (EmailData* mail = getOneEmailData(answer.dw_mailid())) {
        // Type, mark, amounts and items must be emptied together. With the type or an amount left
        // over, OnDelEmail would still refuse to delete the mail.
        mail->type = mail->attachmentMark = 0;
        mail->amounts = {};
        dropAttachments(*mail);
    }
    tellWindow("UpdateOneEmail", answer.dw_mailid());
}

void EmailMgr::GetAllEmailItem() {
    // The count is kept until the next list, which finishTakingAll compares with it. At 0 nothing
    // is sent, and the window learns whether there are no mails at all (1001) or none that holds
    // something (1002).
    m_takeAllCount =
        static_cast<int>(std::count_if(m_mails.begin(), m_mails.end(), [](const EmailData& mail) {
            return holdsItems(mail) || holdsMoney(mail);
        }));
    if (m_takeAllCount > 0) return net::send(ID_COMMAND_Email_C_GetAll);
    tellWindow("GetAllEmailItemError", m_mails.empty() ? emptyMailbox : noSuchMail);
}

void EmailMgr::GetAllEmailItemResult(const SIS_Email_GetAllResult& answer) {
    if (answer.dw_error() != 0) tellWindow("GetAllEmailItemError", answer.dw_error());
    // The list is asked for after an error as well, since some mails may have been emptied before
    // it.
    GetServerAllEmail();
}

// Only the new list shows how much was taken.
void EmailMgr::finishTakingAll() {
    // The exchange makes a request count for one list only; lists that come without one report
    // nothing. If 5 mails held something, 0 left means allTaken, 5 left noneTaken, and 2 left
    // someTaken.
    const int before = std::exchange(m_takeAllCount, 0);
    if (before == 0) return;
    const auto left = std::count_if(m_mails.begin(), m_mails.end(),
                                    [](const EmailData& mail) { return mail.attachmentMark > 0; });
    tellWindow("GetAllEmailResult", left == 0 ? allTaken : left == before ? noneTaken : someTaken);
}

// Deleting.

void EmailMgr::OnDelEmail(uint32_t id) {
    if (id == noMail) return;
    // A mail that still holds something is refused here without asking the server, and items are
    // named before money when it has both. An id that isn't in the list is sent all the same.
    for (const EmailData& mail : m_mails) {
        if (mail.id != id) continue;
        if (holdsItems(mail)) return tellWindow("HadItem");
        if (holdsMoney(mail)) return tellWindow("HadMoney");
    }
    // The id is noted because the handler of the answer takes it from here and not from the
    // message.
    m_deletions.add(id);
    askAbout(id, ID_COMMAND_Email_C_DeleteMail);
}

void EmailMgr::OnDelEmailResult(const SIS_Email_DeleteMail& answer) {
    // The id is taken before the error is looked at, so that a failed deletion uses up its entry
    // too. Otherwise, after 7 had failed, the good answer for 8 could remove 7.
    const std::optional<uint32_t> id = m_deletions.take();
    if (!showIfError(answer.dw_error()) && id) remove(*id);
}

void EmailMgr::OnInformDeleteMail(const SIS_Email_InformDeleteMail& message) {
    remove(message.dw_mailid());
}

void EmailMgr::remove(uint32_t id) {
    // The server's notice and the answer to a deletion may both name the same mail. The second
    // finds nothing, and the window hears of it once.
    EmailData* mail = getOneEmailData(id);
    if (!mail) return;
    dropAttachments(*mail);
    // The distance from the start of the data is the index: for the third mail it is 2. After the
    // erasure the pointer is no longer valid, so the window gets the id.
    m_mails.erase(m_mails.begin() + (mail - m_mails.data()));
    tellWindow("DeleteEmail", id);
}

// The server chooses the mails.
void EmailMgr::DelAllReadEmail() {
    auto isDoneWith = [](const EmailData& mail) {
        return mail.isRead && mail.attachments.empty() && !holdsMoney(mail);
    };
    // One such mail is enough to send the request. Otherwise the window gets 1001 for an empty
    // mailbox and 1002 for one without a match.
    if (std::any_of(m_mails.begin(), m_mails.end(), isDoneWith)) return net::send(ID_COMMAND_Email_C_DelAll);
    tellWindow("DelAllEmailItemError", m_mails.empty() ? emptyMailbox : noSuchMail);
}

void EmailMgr::DelAllReadEmailResult(const SIS_Email_DelAllResult& answer) {
    // The window is told in either case, and 0 stands for success. The mails themselves disappear
    // only with the new list.
    tellWindow("DelAllEmailItemError", answer.dw_error());
    GetServerAllEmail();
}

// Writing is a function of the scripts; only its answer comes to the mailbox.

void EmailMgr::SendEmailResult(const SIS_Email_SendMail& answer) {
    // Success passes without a message; the result of the test isn't needed.
    showIfError(answer.dw_error());
}

// Texts.

void EmailMgr::TranslateEmailTitle(std::string text, std::string& target) {
    for (size_t end = 0;;) {
        // Each search goes on from the last closing bracket, so the loop always moves forward.
        // When no opening bracket is left, start is npos, the search for the closing one fails
        // too, and the loop ends.
        const size_t start = text.find('<', end);
        end = text.find('>', start);
        if (end == std::string::npos) return;
        // Only digits may stand between the brackets: the first character that isn't one must be
        // the closing bracket itself. "<1001>" passes, while "<>" and "<12a>" stay as they are.
        if (end == start + 1 || text.find_first_not_of("0123456789", start + 1) != end) continue;
        const uint64_t number = std::strtoull(&text[start + 1], nullptr, 10);
        // Too large a number is held at the limit instead of being cut to 32 bits, where
        // 4294968297 would turn into item 1001.
        const auto typeId = static_cast<uint32_t>(std::min<uint64_t>(number, UINT32_MAX));
        // The token is looked up in the target by its text and not by its position, as names put
        // in earlier have shifted what follows.
        replace_str(target, text.substr(start, end - start + 1),
                    "[" + PackageManager::getInstance().getItemTypeData(typeId).Name + "]");
    }
}

void EmailMgr::ShowEmailError(uint32_t code) {
    constexpr CodeTexts texts[] = {{1, 14, 13125}};
    // A result of 0 means that there is no text for the code, and the tip then shows the bare
    // number. It is written as signed, so 4294967295 appears as -1.
    if (const int text = findTextId(texts, static_cast<int>(code))) return showTip(text);
    showTip("UnkownError_Email_ID:" + std::to_string(static_cast<int>(code)));
}
