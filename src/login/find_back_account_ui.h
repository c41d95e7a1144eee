// The frame for a lost account. On its first page the player sets a new password with a code that comes to
// his phone; on the second he finds the accounts that are bound to a phone.
#pragma once

#include <vector>

#include "engine/http_client.h"
#include "login/account.h"
#include "login/pieces.h"
#include "widgets/dialogs/popup.h"

class LoginUi;
class QXTabFrameUI;

struct BackAccountData {
    int nId = 0;
    std::string strTime;  // of the last login
    std::string strServerName, strShortServerName;
    std::string strName;
    int nServerID = 0;
};

class FindBackAccountUI : public Popup {
public:
    static FindBackAccountUI* create() { return engine::make<FindBackAccountUI>(); }
    ~FindBackAccountUI() override;
    bool init() override;
    void SetLoginUI(LoginUi* screen) { m_screen = screen; }
    void onTouchEnded(const engine::Touch& touch) override;  // beside the frame: closes it

    void CloseTip() { m_tip.hide(); }
    static bool isCheckWordRight(const std::string& text) { return login::hasOnlyDigitsAndLetters(text); }

    // For requests to the login site that this frame doesn't make.
    void ChangePassWordBack(const engine::HttpResponse& response);

    // Without effect.
    void PhoneCodeBack(const engine::HttpResponse&) {}

private:
    enum Page { passwordPage, accountPage };
    static constexpr int rowsOnPage = 7;

    // A box for the code, and the button that asks for one; it gives way to a countdown.
    class CodeBar {
    public:
        void create(Node* parent, float y, const login::Pressed& ask);
        std::string getCode() const { return m_box->getText(); }
        void startCountdown();

    private:
        void tick(float);
        void showCountdown(bool shown);

        engine::EditBox* m_box = nullptr;
        QXNormalButton* m_button = nullptr;
        engine::Label *m_number = nullptr, *m_words = nullptr;
        int m_secondsLeft = 0;
    };

    struct Row {
        Node* node = nullptr;
        engine::Label *time = nullptr, *server = nullptr, *account = nullptr;
    };

    Node* addPage(Page index, const std::string& tabPicture, const char* tabName);
    static engine::EditBox* addBar(Node* parent, float y, const char* name, const char* placeholder,
                                   int maxLength);
    void OnCloseFrameCallBack() { removeFromParent(); }

    // A new password.
    void initPasswordPage(Node* page);
    void OnGetPhoneCallBack_2();
    void OnGetPassWordBack_2();
    void WaitSendAgain(float) { m_submit->setEnabled(true); }
    void OnOpenWebCallBack();

    // The accounts of a phone (find_back_account_ui_list.cpp).
    void InitFindAcountPage(Node* page);
    void initList();
    void OnGetPhoneCallBack_3();
    void PhoneCodeBack2(const engine::HttpResponse& response);
    void OnGetPassWordBack_3();
    void GetAcountListBack(const engine::HttpResponse& response);
    void updateAcountPage();
    void updateAcountInfo();
    void OnPriPageBack() { turnTo(m_nCurPage - 1); }
    void OnNextPageBack() { turnTo(m_nCurPage + 1); }
    void turnTo(int page);
    const BackAccountData* accountIn(int row) const;  // null for an empty one
    void OnGetPassWordBack_4(int row);

    LoginUi* m_screen = nullptr;
    QXTabFrameUI* m_tabs = nullptr;
    login::Tip m_tip;

    engine::EditBox *m_accountBox = nullptr, *m_passwordBox = nullptr;
    CodeBar m_passwordCode;
    QXNormalButton* m_submit = nullptr;
    login::Account m_submitted;

    Node *m_phonePart = nullptr, *m_listPart = nullptr;
    engine::EditBox* m_phoneBox = nullptr;
    CodeBar m_phoneCode;
    std::array<Row, rowsOnPage> m_rows;
    QXNormalButton *m_previous = nullptr, *m_next = nullptr;
    engine::Label* m_pageLabel = nullptr;
    std::vector<BackAccountData> m_vAccounts;
    int m_nCurPage = 1, m_nPageCount = 1;
};
