// The player's mailbox: the mails that the server announces and describes, with their money and items. The
// window hears of changes through the event UPDATE_EmailUI_updateUI.
#pragma once

#include <array>
#include <map>
#include <string>
#include <vector>

#include "item/awaited.h"
#include "item/item_data_info.h"
#include "net/messages.h"

struct EmailData {
    enum Amount { money, yuanbao, boundMoney, boundYuanbao, diamonds, chengYuCoins, amountCount };

    // Announced.
    uint32_t id = 0;
    int attachmentMark = 0;  // not 0: there is something to take

    // Described.
    bool isFromGame = false;  // not written by a player, so its texts may have mark-up
    int64_t senderId = -1;
    std::string title;
    bool isRead = false;
    uint32_t timeLeft = 0;
    std::string sendTimeText;
    int type = 0;  // not 0: it has items, though they may not have arrived
    std::array<int64_t, amountCount> amounts{};
    int moneyKind = 0, yuanbaoKind = 0;
    int version = 0;

    // Opened.
    std::string content;
    std::map<int64_t, ItemDataInfo> attachments;  // by serial
    int partsCount = 0;                           // arrivals of the content, the items and the read mark
};

class EmailMgr {
public:
    static constexpr uint32_t noMail = UINT32_MAX;

    static EmailMgr& getInstance();

    // Starting, resetting and stopping, by the world.
    void Init();
    void Reset();
    void Destroy();

    // The mails, the oldest first; null for what none of them is or holds.
    const std::vector<EmailData>& getMails() const { return m_mails; }
    EmailData* getOneEmailData(uint32_t id);
    ItemDataInfo* GetEmailItemData(int64_t serial);
    void ChangeIDName(int64_t roleId, const std::string& name);

    // Requests. The last three tell the window at once when they make no sense.
    void GetServerAllEmail();
    void OpenEmail(uint32_t id);
    void AcceptEmailItem(uint32_t id);
    void OnDelEmail(uint32_t id);
    void GetAllEmailItem();
    void DelAllReadEmail();

    // For each token of the text, such as "<1001>", puts the item's name in square brackets into the target.
    static void TranslateEmailTitle(std::string text, std::string& target);
    static void ShowEmailError(uint32_t code);

private:
    void OnInitEmailList(const SIS_Email_GetMailList& message);
    void OnInformNewMail(const SIS_Email_InformNewMail& message);
    void OnGetOneMailSimpleInfo(const SIS_Email_GetOneMailSimpleInfo& message);
    void GetEmailInfo(const SIS_Email_GetMailContent& message);
    void GetEmailItem(const SIS_Email_GetMailItem& message);
    void OnReadMail(const SIS_Email_ReadMail& answer);
    void OnAcceptEmailItem(const SIS_Email_Accept& answer);
    void GetAllEmailItemResult(const SIS_Email_GetAllResult& answer);
    void OnDelEmailResult(const SIS_Email_DeleteMail& answer);
    void OnInformDeleteMail(const SIS_Email_InformDeleteMail& message);
    void DelAllReadEmailResult(const SIS_Email_DelAllResult& answer);
    void SendEmailResult(const SIS_Email_SendMail& answer);
    void GetServerEmailCountResult() {}  // without effect

    void endNewMail();
    void finishTakingAll();
    void remove(uint32_t id);

    net::Handlers m_handlers;
    std::vector<EmailData> m_mails;
    bool m_hasNewMail = false;            // one has come, and not all have been read since
    item::Awaited<uint32_t> m_deletions;  // ids
    int m_takeAllCount = 0;  // the mails that held something when all were asked for; 0: they weren't
};
