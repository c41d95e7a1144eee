// The real-name check: the player gives his name and the number of his identity card to the login site, and
// may log in afterwards.
#pragma once

#include "engine/edit_box.h"
#include "engine/http_client.h"
#include "widgets/dialogs/popup.h"

class AttestationUI : public Popup {
public:
    static AttestationUI* create() { return engine::make<AttestationUI>(); }
    ~AttestationUI() override;
    bool init() override;

    // Whether a number can be that of an identity card. The frame leaves this to the site.
    enum CardCheck {
        rightCard = 0,
        foreignCharacter = -1,
        wrongCheckCharacter = -3,
        impossibleBirthday = -4,
        tooShort = -5,
    };
    static int IsRightCard(const std::string& number);
    static bool BirthdayIsRight(const std::string& number);
    static int GetDay(int year, int month);  // how many the month has; -1 when it is none

private:
    void buildInputPage();
    void showPage(const Node* page);
    void OnAcceptCallBack() { showPage(m_inputPage); }
    void OnOpenWebCallBack();
    void responseAttestationInfo(const engine::HttpResponse& response);
    void OnCloseFrameCallBack() { removeFromParent(); }

    Node *m_introduction = nullptr, *m_inputPage = nullptr, *m_donePage = nullptr;
    engine::EditBox *m_nameBox = nullptr, *m_cardBox = nullptr;
    Node *m_nameHint = nullptr, *m_cardHint = nullptr;
    QXNormalButton* m_submit = nullptr;
    QXNormalButton* m_giveUp = nullptr;  // shown once the site has failed to answer
};
