/*
 * Gives dialogs their common behaviour and pieces. init makes the layer take touches; a dialog
 * then calls addFrame before addText or addButton, which put their pieces on m_frame. Dialogs may
 * put that work off with buildLater, and until it has run m_frame is null.
 */
#include "widgets/dialogs/popup.h"

#include "engine/actions.h"
#include "engine/main_loop.h"

using engine::Vec2;

bool Popup::init() {
    if (!Layer::init()) return false;
    setTouchEnabled(true);
    setSwallowsTouches(true);
    return true;
}

sMsgBoxPicData Popup::layoutOf(int type, const sMsgBoxPicData& usual) {
    // A script's layout is taken whole: fields it left alone keep the struct's defaults, not the
    // values in usual.
    const sMsgBoxPicData* given = widgets::findDialogLayout(type);
    return given ? *given : usual;
}

QXUISprite* Popup::addFrame(const std::string& picture) {
    constexpr engine::Size usualSize{480, 300};  // as long as nothing is known about the picture
    m_frame = QXUISprite::create(picture);
    // Pieces are placed by the frame's size, so it must not stay zero.
    if (m_frame->getContentSize() == engine::Size()) m_frame->setContentSize(usualSize);
    m_frame->setPosition(Vec2(getContentSize()) / 2);
    addChild(m_frame, 0, 0);
    return m_frame;
}

Vec2 Popup::anchorOf(int mode) {
    return {mode == 0 ? 0 : mode == 1 ? 0.5f : 1, 0.5f};
}

engine::Label* Popup::addText(const sMsgBoxPicData::Title& title) {
    auto* label = engine::Label::create(title.text, title.fontSize);
    label->setAlignment(engine::Label::Horizontal::center, engine::Label::Vertical::center);
    label->setAnchorPoint(anchorOf(title.anchor));
    label->setColor(title.color);
    label->setPosition(title.position);
    m_frame->addChild(label, 1);
    return label;
}

QXNormalButton* Popup::addButton(const sMsgBoxPicData::Button& look,
                                 const engine::Callback<void()>& pressed) {
    QXNormalButton* button = QXNormalButton::CreateByPIR(look.picture);
    button->SetQxBtnFontSize(look.fontSize);
    button->setTitleColorN(look.color);
    button->SetBtnText(look.text);
    button->setPosition(look.position);
    // Holds its own copy of the function, since the caller's may be gone by the time of the press.
    button->setTouchCallback([pressed](engine::Control*, engine::TouchEvent event) {
        if (event == engine::TouchEvent::ended) pressed();
    });
    m_frame->addChild(button, 1);
    return button;
}

void Popup::buildLater(const engine::Callback<void()>& build) {
    // The wait of 0.1 seconds is an action of the dialog itself.
    runAction(engine::Sequence::create({engine::Delay::create(0.1f), engine::Call::create(build)}));
}

bool Popup::show(const std::string& name, int order) {
    engine::Scene* scene = engine::MainLoop::getInstance().getRunningScene();
    // Also false when no scene is running; in either case the dialog is not added.
    if (!scene || scene->getChildByName(name)) return false;
    scene->addChild(this, order, name);
    return true;
}
