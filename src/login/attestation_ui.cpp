#include "login/attestation_ui.h"

#include <cstdlib>

#include "base/date_time.h"
#include "base/settings.h"
#include "engine/log.h"
#include "login/login_site.h"
#include "login/pieces.h"
#include "widgets/dialogs/tool_tip.h"

namespace {

enum Result {
    verified = 200,
    noSuchAccount = 500,
    tooOften,
    verifiedBefore,
    refused,
    wrongCard,
    badSignature
};

// Empty for a result that has no text.
std::string textOf(int result, int count) {
    switch (result) {
        case noSuchAccount:
            return "账号不存在";
        case tooOften:
            return engine::format("%s(%d)", "操作次数过于频繁", count);
        case verifiedBefore:
            return "已经实名认证过了";
        case refused:
            return "实名认证失败";
        case wrongCard:
            return engine::format("%s(%d)", "身份证信息有误", count);
        case badSignature:
            return "签名失败";
        default:
            return "";
    }
}

std::string savedAccount() {
    return ClientCfg::getInstance().getString("general", "user", "");
}

}  // namespace

bool AttestationUI::init() {
    if (!Popup::init()) return false;
    login::addShade(this, 125, 0);
    Node* holder = login::addHolder(this, {"6012900001", login::middleOf(this)}, 1);
    auto addPage = [&](const char* picture) { return login::addPicture(holder, {picture, {380, 245}}, 1); };
    m_introduction = addPage("6012900036");
    login::addButton(m_introduction, "accept", {"6012900042", {340, 70}},
                     {this, &AttestationUI::OnAcceptCallBack});
    m_inputPage = addPage("6012900035");
    buildInputPage();
    m_donePage = addPage("6012900037");
    login::addButton(m_donePage, "close", {"6012900042", {340, 80}},
                     {this, &AttestationUI::OnCloseFrameCallBack});
    showPage(m_introduction);
    return true;
}

AttestationUI::~AttestationUI() {
    ToolTip::getInstance().SetWebNode(nullptr);
}

void AttestationUI::buildInputPage() {
    auto addBox = [this](float y, const char* name, const char* placeholder, int maxLength) {
        Node* bar = login::addPicture(m_inputPage, {"6012900048", {360, y}});
        return login::addEditBox(bar, name, {{390, 50}, {200, 23}}, placeholder, maxLength);
    };
    m_nameBox = addBox(290, "realName", "请输入真实姓名", 10);
    m_cardBox = addBox(200, "identityCard", "请输入身份证号", 18);
    m_nameHint = login::addPicture(m_inputPage, {"6012900046", {360, 245}});
    m_nameHint->setName("nameHint");
    m_cardHint = login::addPicture(m_inputPage, {"6012900047", {360, 155}});
    for (Node* hint : {m_nameHint, m_cardHint}) hint->setVisible(false);
    m_submit = login::addButton(m_inputPage, "submit", {"6012900051", {360, 80}},
                                {this, &AttestationUI::OnOpenWebCallBack});
    m_giveUp = login::addButton(m_inputPage, "giveUp", {"6012900109", {686, 425}},
                                {this, &AttestationUI::OnCloseFrameCallBack});
    m_giveUp->setVisible(false);
}

void AttestationUI::showPage(const Node* shown) {
    for (Node* page : {m_introduction, m_inputPage, m_donePage}) page->setVisible(page == shown);
}

void AttestationUI::OnOpenWebCallBack() {
    const std::string name = m_nameBox->getText();
    m_nameHint->setVisible(name.empty());
    if (name.empty()) return;
    m_cardHint->setVisible(false);
    m_submit->setEnabled(false);
    login::site::checkRealName(savedAccount(), name, m_cardBox->getText(),
                               {this, &AttestationUI::responseAttestationInfo});
}

// The answer is "RESULT" or "RESULT,COUNT".
void AttestationUI::responseAttestationInfo(const engine::HttpResponse& response) {
    constexpr int usualCount = 3;
    m_submit->setEnabled(true);
    if (!isEntered() || response.tag != savedAccount()) return;
    const std::string& body = response.body;
    const int result = atoi(body.c_str());
    if (result == verified) return showPage(m_donePage);

    m_nameHint->setVisible(true);
    m_cardHint->setVisible(result == wrongCard);
    const size_t comma = body.find(',');
    const std::string text = textOf(result, comma == std::string::npos ? usualCount : atoi(&body[comma + 1]));
    if (text.empty()) return m_giveUp->setVisible(true);
    login::showError(text);
    removeFromParent();
}

// Identity cards. Those of 18 characters end with a check character, after GB 11643-1999.

int AttestationUI::IsRightCard(const std::string& number) {
    constexpr int weights[] = {7, 9, 10, 5, 8, 4, 2, 1, 6, 3, 7, 9, 10, 5, 8, 4, 2};
    if (number.size() < 10) return tooShort;
    if (number.find_first_not_of("0123456789xX") != std::string::npos) return foreignCharacter;
    if (!BirthdayIsRight(number)) return impossibleBirthday;
    if (number.size() != 18) return rightCard;
    int sum = 0;
    for (size_t i = 0; i < std::size(weights); ++i) sum += (number[i] - '0') * weights[i];
    return std::toupper(number.back()) == "10X98765432"[sum % 11] ? rightCard : wrongCheckCharacter;
}

bool AttestationUI::BirthdayIsRight(const std::string& number) {
    constexpr size_t start = 6;
    if (number.size() < start) return false;
    std::string date = (number.size() == 18 ? "" : "19") + number.substr(start);
    date.resize(8, ' ');
    auto part = [&](size_t from, size_t length) { return atoi(date.substr(from, length).c_str()); };
    const int year = part(0, 4), month = part(4, 2), day = part(6, 2);
    return year != 0 && day != 0 && day <= GetDay(year, month);
}

int AttestationUI::GetDay(int year, int month) {
    constexpr int days[] = {31, 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31};
    if (month < 1 || month > 12) return -1;
    return days[month - 1] + (month == 2 && IsLeapYear(year));
}
