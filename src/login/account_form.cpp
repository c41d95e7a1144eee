#include "login/account_form.h"

#include <cmath>

#include "base/pictures.h"
#include "engine/actions.h"
#include "widgets/controls/qx_normal_check_box.h"

namespace login {

using engine::Vec2;

void AccountFormLayout::read(const LayoutRecord& record, const char* frameKey, const char* accountKey,
                             const char* passwordKey) {
    record.readAtLeast(frameKey, frame);
    record.readAtLeast(accountKey, account.size, account.position, Unused());
    record.readAtLeast(passwordKey, password.size, password.position, Unused());
    record.readAtLeast("strEditWordColour", account.textColor, account.placeholderColor, password.textColor,
                       password.placeholderColor);
    record.readAtLeast("strAgreeOffsetData", agreementOffset, tickOffset);
}

Placed AccountFormLayout::placeFrame() const {
    Placed placed = frame.inWindow();
    placed.position.y += 20;
    return placed;
}

void AgreementRow::create(engine::Node* parent, int order, engine::Node* frame,
                          const AccountFormLayout& layout, const Callbacks& callbacks) {
    m_strip =
        addPicture(parent, {layout.agreementStrip, Vec2(windowSize()) / 2 + layout.agreementOffset}, order);
    addTickBox(layout.tickOffset, callbacks.ticked);
    addWords(callbacks);
    m_hint = addFile(frame, "agreement/mustagreement.png", middleOf(frame) + Vec2(10, 10), 120);
    if (!m_hint) return;
    m_hint->setName("mustAgree");
    m_hint->setVisible(false);
}

void AgreementRow::addTickBox(const Vec2& offset, const engine::Callback<void(bool)>& ticked) {
    m_tick = QXNormalCheckBox::create();
    const std::string first = IsPicListExist("6012900113") ? "6012900113" : "6000100001";
    auto next = [&](int count) { return getNextImageName(first, count); };
    m_tick->LoadByPIR(first, next(1), next(3), next(2), next(3));
    m_tick->setPosition(std::trunc(middleOf(m_strip).x + offset.x), offset.y);
    m_tick->setSelectCallback([ticked](engine::CheckBox*, engine::CheckBox::Event event) {
        ticked(event == engine::CheckBox::Event::selected);
    });
    m_strip->addChild(m_tick, 1, "agree");
}

void AgreementRow::addWords(const Callbacks& callbacks) {
    constexpr engine::Color3 green{0, 255, 0}, gold{255, 214, 0};
    const std::pair<const char*, Pressed> words[] = {{"已阅读并同意", {}},
                                                     {"《用户注册协议》", callbacks.userAgreement},
                                                     {"和", {}},
                                                     {"《用户隐私协议》", callbacks.privacyPolicy}};
    float x = m_tick->getPositionX() + middleOf(m_tick).x;
    for (const auto& [text, link] : words) {
        const Vec2 position(std::trunc(x), m_tick->getPositionY());
        engine::Label* label = addText(m_strip, text, 24, link ? gold : green, position, 0, 2);
        x = position.x + label->getContentSize().width;
        if (!link) continue;
        QXNormalButton* button = QXNormalButton::CreateByPIR("6000400032", "6000400032", "6000400032");
        button->setPosition(middleOf(label));
        button->setOpacity(0);
        onPress(button, link);
        label->addChild(button, 1);
    }
}

void AgreementRow::setTicked(bool ticked) {
    m_tick->setSelected(ticked);
}

bool AgreementRow::demandTick() {
    using namespace engine;
    if (m_tick->isSelected()) return true;
    if (!m_hint) return false;
    m_hint->stopAllActions();
    m_hint->setOpacity(255);
    m_hint->runAction(Sequence::create({Show::create(), Delay::create(2), FadeTo::out(1), Hide::create()}));
    return false;
}

}  // namespace login
