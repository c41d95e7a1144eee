/*
 * Asks for a line of text and sends it, with the script's file, function and parameter, through
 * CppLua. init keeps the question and InitItem builds the field and buttons a moment later. OK,
 * cancel and the optional timer all end by removing the dialog, but only OK sends anything.
 */
#include "widgets/dialogs/message_box_input_ui.h"

#include "widgets/cpp_lua.h"

bool MessageBoxInputUI::init(const Question& question) {
    if (!Popup::init()) return false;
    m_question = question;
    if (m_question.title.empty()) m_question.title = "请输入内容";
    buildLater({this, &MessageBoxInputUI::InitItem});
    return true;
}

void MessageBoxInputUI::InitItem() {
    sMsgBoxPicData usual;
    usual.framePicture = "6002900021";
    // These places go to setPosition unchanged, so y counts up from the frame's lower edge: the
    // title at 210 stands above the buttons at 60.
    usual.title = {24, 1, engine::white, {240, 210}, ""};
    usual.closePicture = "6001200070";  // the field
    usual.closePosition = {240, 145};
    usual.ok = {"6002900022", 24, engine::white, {340, 60}, "确 定"};
    usual.cancel = {"6002900022", 24, engine::white, {140, 60}, "取 消"};
    sMsgBoxPicData look = layoutOf(DialogKind::input, usual);
    // Set after layoutOf, because a script's layout replaces the usual one whole, title text
    // included.
    look.title.text = m_question.title;
    addFrame(look.framePicture);
    addText(look.title);

    auto* field = QXUISprite::create(look.closePicture);
    // The edit box takes its size from the field, so a picture without a size must get one first.
    if (field->getContentSize() == engine::Size()) field->setContentSize({360, 44});
    field->setPosition(look.closePosition);
    m_frame->addChild(field, 1);
    m_edit = engine::EditBox::create(field->getContentSize());
    m_edit->setFontName("fonts/SourceHanSansCN-Normal.ttf");
    m_edit->setFontSize(20);
    m_edit->setMaxLength(m_question.maxLength);
    m_edit->setInputMode(m_question.inputType == 0 ? engine::EditBox::InputMode::singleLine
                                                   : engine::EditBox::InputMode::numbers);
    m_edit->setInputFlag(engine::EditBox::InputFlag::capitals);
    m_edit->setPosition(engine::Vec2(field->getContentSize()) / 2);
    field->addChild(m_edit, 10);

    addButton(look.ok, {this, &MessageBoxInputUI::OnOkCallBack});
    addButton(look.cancel, [this] { removeFromParent(); });
    if (m_question.seconds > 0) startTimer({this, &MessageBoxInputUI::UpdateWaitClose}, 1);
}

void MessageBoxInputUI::UpdateWaitClose(float) {
    // The count is tested before it is lowered: from 2, the ticks see 2, 1 and 0, and the third
    // removes the dialog.
    if (m_question.seconds-- <= 0) removeFromParent();
}

void MessageBoxInputUI::OnOkCallBack() {
    const std::string text = m_edit->getText();
    // An empty answer is not sent, and OK then acts like cancel.
    if (!text.empty()) {
        CppLua::getInstance().SndLuaMessage(0, m_question.file, m_question.function, false, true, text,
                                            m_question.parameter);
    }
    removeFromParent();
}
