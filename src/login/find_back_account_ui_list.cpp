// The page on which the player finds the accounts of a phone.
#include <algorithm>

#include "base/player_text.h"
#include "base/text.h"
#include "engine/json.h"
#include "engine/log.h"
#include "login/find_back_account_ui.h"
#include "login/login_site.h"
#include "widgets/lists/qx_tab_frame_ui.h"

namespace {

namespace json = engine::json;

constexpr size_t phoneLength = 11;
constexpr float tipTime = 2;
constexpr float timeColumn = 120, serverColumn = 300, accountColumn = 480, buttonColumn = 620;

bool isRefusal(const json::Value& answer) {
    return json::integer(answer, "Code") == 500;
}

BackAccountData readAccount(const json::Value& element) {
    const std::string server = json::text(element, "ServerName");
    return {.nId = static_cast<int>(json::integer(element, "id")),
            .strTime = json::text(element, "time"),
            .strServerName = server,
            .strShortServerName = GetWordsCut(server, 8),
            .strName = json::text(element, "name"),
            .nServerID = static_cast<int>(json::integer(element, "ServerID"))};
}

engine::Label* addCell(engine::Node* parent, const char* text, float x, float y) {
    return login::addText(parent, text, 18, login::black, {x, y});
}

engine::Node* addPart(engine::Node* parent) {
    auto* part = engine::Node::create();
    parent->addChild(part);
    return part;
}

}  // namespace

void FindBackAccountUI::InitFindAcountPage(Node* page) {
    m_phonePart = addPart(page);
    m_phoneBox = addBar(m_phonePart, 310, "phone", "请输入手机号", phoneLength);
    m_phoneBox->setInputMode(engine::EditBox::InputMode::phone);
    m_phoneCode.create(m_phonePart, 180, {this, &FindBackAccountUI::OnGetPhoneCallBack_3});
    login::addButton(m_phonePart, "submit", {"6012900092", {360, 80}},
                     {this, &FindBackAccountUI::OnGetPassWordBack_3});
    m_listPart = addPart(page);
    m_listPart->setVisible(false);
    initList();
}

void FindBackAccountUI::initList() {
    constexpr float headings = 354;
    addCell(m_listPart, "最近登录", timeColumn, headings);
    addCell(m_listPart, "登录分区", serverColumn, headings);
    addCell(m_listPart, "账号", accountColumn, headings);
    addCell(m_listPart, "操作", buttonColumn, headings);
    for (float x : {210, 400, 550}) login::addPicture(m_listPart, {"6012900071", {x, headings}});

    for (int index = 0; index < rowsOnPage; ++index) {
        const float y = 316 - 40 * index;
        Node* row = addPart(m_listPart);
        m_rows[index] = {row, addCell(row, "", timeColumn, y), addCell(row, "", serverColumn, y),
                         addCell(row, "", accountColumn, y)};
        login::addButton(row, "choose" + std::to_string(index), {"6012900096", {buttonColumn, y}},
                         [this, index] { OnGetPassWordBack_4(index); });
    }
    login::addPicture(m_listPart, {"6012900056", {360, 50}});
    login::addPicture(m_listPart, {"6012900070", {220, 25}});
    m_previous = login::addButton(m_listPart, "previous", {"6012900084", {500, 25}},
                                  {this, &FindBackAccountUI::OnPriPageBack});
    m_pageLabel = addCell(m_listPart, "1/1", 570, 25);
    m_next = login::addButton(m_listPart, "next", {"6012900088", {640, 25}},
                              {this, &FindBackAccountUI::OnNextPageBack});
}

// Asking the login site.

void FindBackAccountUI::OnGetPhoneCallBack_3() {
    const std::string phone = m_phoneBox->getText();
    if (phone.size() != phoneLength)
        return login::showError(phone.empty() ? "手机号不能为空" : "手机号码为11位");
    login::site::sendPhoneCode(phone, {this, &FindBackAccountUI::PhoneCodeBack2});
    m_tip.showFor(tipTime, "请求验证码发送成功，请耐心等待。");
    m_phoneCode.startCountdown();
}

void FindBackAccountUI::PhoneCodeBack2(const engine::HttpResponse& response) {
    if (!isEntered() || !response.success) return;
    const json::Document answer = json::parse(response.body);
    const std::string message = base::plainText(json::text(answer, "Msg"));
    if (isRefusal(answer) && !message.empty()) login::showError(message);
}

void FindBackAccountUI::OnGetPassWordBack_3() {
    const std::string phone = m_phoneBox->getText(), code = m_phoneCode.getCode();
    if (phone.empty() || code.empty()) return login::showError("手机号和验证码不能为空");
    login::site::listAccounts(phone, code, {this, &FindBackAccountUI::GetAcountListBack});
    m_tip.showFor(tipTime, "请求发送成功，请耐心等待。");
}

void FindBackAccountUI::GetAcountListBack(const engine::HttpResponse& response) {
    if (!isEntered()) return;
    CloseTip();
    if (!response.success) return login::showNotice("验证码或账号错误");
    const json::Document answer = json::parse(response.body);
    if (isRefusal(answer)) return login::showNotice("未绑定手机号码或验证码错误");
    if (!answer.IsArray()) return;

    m_vAccounts.clear();
    for (const json::Value& element : answer.GetArray()) m_vAccounts.push_back(readAccount(element));
    m_phonePart->setVisible(false);
    m_listPart->setVisible(true);
    updateAcountPage();
    updateAcountInfo();
}

// The list.

void FindBackAccountUI::updateAcountPage() {
    m_nPageCount = std::max(1, (static_cast<int>(m_vAccounts.size()) + rowsOnPage - 1) / rowsOnPage);
    m_nCurPage = std::min(m_nCurPage, m_nPageCount);
}

const BackAccountData* FindBackAccountUI::accountIn(int row) const {
    const size_t index = (m_nCurPage - 1) * rowsOnPage + row;
    return index < m_vAccounts.size() ? &m_vAccounts[index] : nullptr;
}

void FindBackAccountUI::updateAcountInfo() {
    for (int index = 0; index < rowsOnPage; ++index) {
        const Row& row = m_rows[index];
        const BackAccountData* account = accountIn(index);
        row.node->setVisible(account != nullptr);
        if (!account) continue;
        row.time->setString(account->strTime);
        row.server->setString(account->strShortServerName);
        row.account->setString(account->strName);
    }
    m_previous->setEnabled(m_nCurPage != 1);
    m_next->setEnabled(m_nCurPage != m_nPageCount);
    m_pageLabel->setString(engine::format("%d/%d", m_nCurPage, m_nPageCount));
}

void FindBackAccountUI::turnTo(int page) {
    m_nCurPage = std::clamp(page, 1, m_nPageCount);
    updateAcountInfo();
}

void FindBackAccountUI::OnGetPassWordBack_4(int row) {
    const BackAccountData* account = accountIn(row);
    if (!account) return;
    m_tabs->TurnToPage(passwordPage);
    m_accountBox->setText(account->strName);
}
