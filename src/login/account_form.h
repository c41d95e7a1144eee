// What the login screen and the registration form have in common: the look of a frame with the boxes for an
// account and its password, and the row in which the player accepts the agreements.
#pragma once

#include "login/pieces.h"

class QXNormalCheckBox;

namespace login {

struct AccountFormLayout {
    Anchored frame{"6000500001", 4, {1, -20}};
    BoxLook account{{450, 50}, {400, 268}, {193, 167, 145}, {90, 73, 63}};
    BoxLook password{{450, 50}, {400, 195}, {193, 167, 145}, {90, 73, 63}};
    std::string agreementStrip = "6012900117";  // the picture under the row
    engine::Vec2 agreementOffset{0, -250};      // of the row, from the middle of the window
    engine::Vec2 tickOffset{-250, 20};          // of its box, from the middle of the row's lower edge

    void read(const LayoutRecord& record, const char* frameKey, const char* accountKey,
              const char* passwordKey);
    Placed placeFrame() const;
};

constexpr int longestAccountText = 32;  // that can be typed

class AgreementRow {
public:
    struct Callbacks {
        engine::Callback<void(bool)> ticked;
        Pressed userAgreement, privacyPolicy;
    };
    // The hint that asks for the tick lies on the frame.
    void create(engine::Node* parent, int order, engine::Node* frame, const AccountFormLayout& layout,
                const Callbacks& callbacks);

    void setTicked(bool ticked);
    bool demandTick();  // false, and the hint shows for a moment, unless it is ticked
    void hide() { m_strip->setVisible(false); }

private:
    void addTickBox(const engine::Vec2& offset, const engine::Callback<void(bool)>& ticked);
    void addWords(const Callbacks& callbacks);

    QXUISprite* m_strip = nullptr;
    QXNormalCheckBox* m_tick = nullptr;
    engine::Sprite* m_hint = nullptr;  // null without its file
};

}  // namespace login
