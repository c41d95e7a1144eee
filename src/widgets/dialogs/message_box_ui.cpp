/*
 * Builds a message box from a script's layout or the usual look, and lets the player answer it
 * once. The factories create the box first and then fill in its texts. Both buttons lead to press,
 * which picks the script, callback or listeners of that button and then removes the box. SetWaitOK
 * locks OK behind a countdown, which a timer drives through RuningTime and showWait.
 */
#include "widgets/dialogs/message_box_ui.h"

#include "base/pictures.h"
#include "engine/log.h"
#include "lua/script.h"
#include "widgets/cpp_lua.h"
#include "widgets/texts/qx_rich_text.h"

using engine::Vec2;

// Of a box that no script laid out. Places count from the frame's upper left corner.
static sMsgBoxPicData usualLook(int layout) {
    // A single OK button stands at x 180, halfway between the places 80 and 280 that OK and cancel
    // have as a pair.
    const bool isSingle = layout == DialogKind::oneButton;
    sMsgBoxPicData look;
    look.framePicture = "6002900021";
    look.ok = {"6002900022", 24, engine::white, isSingle ? Vec2(180, 210) : Vec2(80, 210)};
    look.cancel = {"6002900022", 24, engine::white, {280, 210}};
    look.check = {"6002900017", 24, engine::white, {20, 240}};
    look.title = {24, 0, engine::white, {220, 6}, ""};
    look.message = {380, 1, 1, {240, 135}, 24, "", engine::white};
    return look;
}

MessageBoxUi::MessageBoxUi() {
    CppLua::getInstance().SetNodeType(this, ENT_MESSAGE_BOX);
}

MessageBoxUi::~MessageBoxUi() {
    // Takes back what the constructor recorded for this address, which a later node may be given
    // again.
    CppLua::getInstance().ClearNodeValueType(this);
}

MessageBoxUi* MessageBoxUi::createWithOneBtn(const char* title, const char* message, const char* okCaption) {
    MessageBoxUi* box = create(DialogKind::oneButton);
    box->setTexts(title, message, okCaption, "");
    return box;
}

MessageBoxUi* MessageBoxUi::createWithTwoBtn(const char* title, const char* message, const char* okCaption,
                                             const char* cancelCaption) {
    MessageBoxUi* box = create(DialogKind::twoButtons);
    box->setTexts(title, message, okCaption, cancelCaption);
    return box;
}

MessageBoxUi* MessageBoxUi::createWithTwoBtnWithCheck(const char* title, const char* message,
                                                      const char* okCaption, const char* cancelCaption,
                                                      bool selected, const std::string& checkCaption) {
    MessageBoxUi* box = create(DialogKind::twoButtonsWithCheck);
    box->setTexts(title, message, okCaption, cancelCaption);
    // No script or listener can be attached to the box yet, so the starting state is not reported
    // to anyone.
    box->m_check->setSelected(selected);
    box->m_check->SetString(checkCaption);
    return box;
}

// All pieces are made here and not through buildLater, because the factories use the title,
// message, buttons and tick box as soon as create returns.
bool MessageBoxUi::init(int layout) {
    if (!Popup::init()) return false;
    m_look = layoutOf(layout, usualLook(layout));
    addFrame(m_look.framePicture);

    m_title = QXLabel::create(false);
    // Anchor, font and a sample text come before place, which works from the label's anchor and
    // size.
    m_title->setAnchorPoint(anchorOf(m_look.title.anchor));
    m_title->setFontSize(m_look.title.fontSize);
    m_title->setColor(m_look.title.color);
    m_title->setString("AAA");  // a title has no size yet, but its place depends on one
    place(m_title, m_look.title.position);
    m_title->setString("");
    m_frame->addChild(m_title, 3);

    m_message = QxRichText::create(engine::white, m_look.message.fontSize, m_look.message.width);
    m_message->SetDir(m_look.message.horizontal, m_look.message.vertical);
    const Vec2& message = m_look.message.position;
    // Turns y round, as the layout counts downwards and the frame upwards: 135 on a frame 300 high
    // becomes 165. Unlike the other pieces the message does not go through place, so this is where
    // its own anchor lies, not its upper left corner.
    m_message->setPosition(message.x, m_frame->getContentSize().height - message.y);
    m_frame->addChild(m_message, 10);

    addButton(m_ok, m_look.ok);
    addButton(m_cancel, m_look.cancel);
    // Cancel is made for every kind and only hidden for one button, so setTexts and press can use
    // it without asking whether it exists.
    m_cancel.button->setVisible(layout != DialogKind::oneButton);

    const std::string& box = m_look.check.picture;
    const std::string disabled = getZPKImageName(box, 3);
    m_check = QXNormalCheckBox::create();
    m_check->LoadByPIR(box, getZPKImageName(box, 2), disabled, disabled, disabled);
    m_check->SetText("", m_look.check.fontSize, m_look.check.color);
    m_check->setSelectCallback([this](engine::CheckBox*, engine::CheckBox::Event event) {
        CheckEvent(event == engine::CheckBox::Event::selected);
    });
    place(m_check, m_look.check.position);
    m_check->setVisible(layout != DialogKind::oneButton && layout != DialogKind::twoButtons);
    m_frame->addChild(m_check);
    return true;
}

// The position is that of the piece's upper left corner.
void MessageBoxUi::place(engine::Node* piece, const Vec2& position) const {
    // Moves from the corner to the piece's anchor and turns y round. On a frame 300 high, a piece
    // of 100 by 40 with its anchor in the middle and its place at (80, 210) goes to x 80 + 50 =
    // 130 and y 300 - 210 - 20 = 70. Fractions are cut off so that pieces stand on whole
    // coordinates.
    const engine::Size size = piece->getContentSize();
    const Vec2 anchor = piece->getAnchorPoint();
    const float height = m_frame->getContentSize().height;
    piece->setPosition(std::trunc(anchor.x * size.width + std::trunc(position.x)),
                       std::trunc(height - std::trunc(position.y) - (1 - anchor.y) * size.height));
}

void MessageBoxUi::addButton(Answer& answer, const sMsgBoxPicData::Button& look) {
    // The function keeps a reference to the answer, which must therefore be a member of this box,
    // as m_ok and m_cancel are, and never a local.
    answer.button = Popup::addButton(look, [this, &answer] { press(answer); });
    answer.button->SetBtnText("");
    // Popup::addButton has set the same place as if it counted from the lower left corner; this
    // puts it right for a layout that counts from the upper left.
    place(answer.button, look.position);
}

void MessageBoxUi::setTexts(const char* title, const char* message, const char* okCaption,
                            const char* cancelCaption) {
    m_title->setString(title);
    m_message->setString(message);
    // Kept apart from the button, whose text showWait overwrites with the seconds.
    m_okCaption = okCaption;
    m_ok.button->SetBtnText(okCaption);
    m_cancel.button->SetBtnText(cancelCaption);
}

void MessageBoxUi::SetLuaOKEvent(const std::string& function, const std::string& argument) {
    m_ok.lua = function;
    m_ok.luaArgument = argument;
}

void MessageBoxUi::SetLuaCancelEvent(const std::string& function, const std::string& argument) {
    m_cancel.lua = function;
    m_cancel.luaArgument = argument;
}

void MessageBoxUi::press(Answer& answer) {
    // The handler may itself close the box, for instance with CloseMessageBox. This reference
    // keeps the box and its answer alive until the last line here.
    engine::Ref<MessageBoxUi> held(this);
    // Both go off before the handler runs, so that neither button can be pressed for a second
    // answer meanwhile.
    m_ok.button->setEnabled(false);
    m_cancel.button->setEnabled(false);
    if (!answer.lua.empty()) {
        LuaControl::GetInstance()->CallFunc(answer.lua, "%s", answer.luaArgument);
    } else if (answer.callback) {
        answer.callback(this);
    } else {
        answer.pressed();
    }
    removeFromParent();
}

void MessageBoxUi::CheckEvent(bool selected) {
    if (m_checkLua.empty()) return m_checkChanged(selected);
    LuaControl::GetInstance()->CallFunc(m_checkLua, "%i", selected ? 1 : 0);
}

void MessageBoxUi::SetWaitOK(int seconds) {
    // A countdown under way is stopped first, so that a new one does not run beside it.
    stopTimer({this, &MessageBoxUi::RuningTime});
    m_wait = seconds;
    if (seconds < 1) return;
    startTimer({this, &MessageBoxUi::RuningTime}, 1);
    // Shows the full number at once instead of after the first tick.
    showWait();
}

void MessageBoxUi::RuningTime(float) {
    // From 3 the ticks give 2, 1 and 0. At 0 the timer ends, and showWait turns OK on and drops
    // the number from its caption.
    if (--m_wait == 0) stopTimer({this, &MessageBoxUi::RuningTime});
    showWait();
}

void MessageBoxUi::showWait() {
    m_ok.button->setEnabled(m_wait == 0);
    m_ok.button->SetBtnText(m_wait == 0 ? m_okCaption
                                        : engine::format("%s(%d)", m_okCaption.c_str(), m_wait));
}

void MessageBoxUi::SetMsgDir(int horizontal, int vertical) {
    m_message->SetDir(horizontal, vertical);
}

void MessageBoxUi::SetMsgPos(int x, int y) {
    // Taken as it is, without the turn that init gives the layout's place: y counts up from the
    // frame's lower edge.
    m_message->setPosition(x, y);
}

// The look.

void MessageBoxUi::SetFrameInfo(const std::string& picture, const engine::Size& size) {
    m_look.framePicture = picture;
    m_look.frameSize = size;
}

void MessageBoxUi::SetBtnInfo(int which, const std::string& picture, const Vec2& position, int fontSize,
                              const engine::Color3& color) {
    (which == 0 ? m_look.ok : m_look.cancel) = {picture, fontSize, color, position};
}

void MessageBoxUi::SetCheckInfo(const std::string& picture, const Vec2& position, int fontSize,
                                const engine::Color3& color) {
    m_look.check = {picture, fontSize, color, position};
}

void MessageBoxUi::SetTitleInfo(const Vec2& position, int fontSize, int anchorMode,
                                const engine::Color3& color) {
    m_look.title = {fontSize, anchorMode, color, position, ""};
}

void MessageBoxUi::SetMessageInfo(const Vec2& position, int lineWidth, const Vec2& alignment) {
    m_look.message.position = position;
    m_look.message.width = lineWidth;
    // Fractions are cut off, as the layout keeps whole numbers for SetDir.
    m_look.message.horizontal = static_cast<int>(alignment.x);
    m_look.message.vertical = static_cast<int>(alignment.y);
}
