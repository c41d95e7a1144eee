// The boards on which the game shows notices and chat. They are made at their parent's origin; the script
// places them, and says which serves for what.
#include "widgets/boards.h"

#include "bindings/binding.h"
#include "bindings/ui/ui.h"
#include "social/qx_main_chat_board_ui.h"
#include "widgets/notices/qx_hori_flash_msg_board_ui.h"
#include "widgets/notices/qx_horizontal_msg_board_ui.h"
#include "widgets/notices/qx_vertical_msg_board_ui.h"

namespace {

using widgets::Boards;

// Sizes below 40 by 10 are raised to that, so a script that passes 0 still gets a board with an
// area.
int createHorizontal(engine::Node& parent, const std::string& name, lua::Length width, lua::Length height,
                     lua::PictureKey back, lua::Or<255> opacity) {
    auto* board =
        QXHorizontalMsgBoardUI::create(std::max<int>(width, 40), std::max<int>(height, 10), back.id, opacity);
    // Hidden at first, since it has no message yet and its back picture would otherwise show.
    board->setVisible(false);
    return board->joinWindow(parent, name);
}

int createVertical(engine::Node& parent, const std::string& name, lua::Length width, lua::Length height,
                   int alignment, int lineCount, lua::FontSize fontSize) {
    auto* board = QXVerticalMsgBoardUI::create(width, height, alignment, lineCount, fontSize);
    // Calls the same binder as BoardUI_BindWarnVerMsg, so each new vertical board is bound in this
    // role at once. A script that makes further ones for waiting or IEC lines should therefore
    // bind the intended warning board after creating them all.
    Boards::getInstance().BindVerticalZoetrope(board);
    return board->joinWindow(parent, name);
}

int createFlashing(engine::Node& parent, const std::string& name, lua::PictureKey back, float startScale,
                   float scaleTime, float holdTime, float fadeTime) {
    // One lower limit serves the scale and the three times alike: a 0 becomes 0.1, so no phase is
    // without length and the board never starts at no size.
    constexpr float least = 0.1f;
    auto* board = QXHoriFlashMsgBoardUI::create(back.id);
    board->SetPlayData(std::max(least, startScale), std::max(least, scaleTime), std::max(least, holdTime),
                       std::max(least, fadeTime));
    board->setVisible(false);
    return board->joinWindow(parent, name);
}

int createChat(engine::Node& parent, const std::string& name, lua::Length width, lua::Length height,
               int lineCount) {
    // A request for 30 by 10 gives 50 by 20. Unlike the horizontal and flashing boards, this one
    // isn't hidden after it is made.
    const engine::Size size(std::max<int>(width, 50), std::max<int>(height, 20));
    return QXMainChatBoardUI::create(size, lineCount)->joinWindow(parent, name);
}

// Sets all three values on every call, so a script that wants to change one must repeat the other
// two.
void setMovement(QXVerticalMsgBoardUI& board, int style, float waitTime, int speed) {
    board.SetShowStyle(style);
    board.SetWaitTime(waitTime);
    board.SetMoveUpSpeed(speed);
}

// The binder is a template argument, so that every role becomes a native function of its own. Kind
// decides which boards a script may pass: three of the roles below take the same vertical class
// and differ in the binder alone.
template <class Kind, auto binder>
void bindAs(Kind& board) {
    (Boards::getInstance().*binder)(&board);
}

// Takes no board, because Boards decides where the line goes; the script has to bind one
// beforehand.
void addVerticalLine(const std::string& text) {
    Boards::getInstance().PlayVerticalMsg(text);
}

void addIecLine(const std::string& text) {
    Boards::getInstance().AddIECBoardInfo(text);
}

// A new role needs a binder in Boards and a row here that names it with the class of its board.
constexpr std::initializer_list<LuaEntry> functions = {
    {"BoardUI_CreateHoriMsg", lua::native<createHorizontal>},
    {"BoardUI_CreateVerMsg", lua::native<createVertical>},
    {"BoardUI_CreateFlashMsg", lua::native<createFlashing>},
    {"BoardUI_CreateMainChat", lua::native<createChat>},
    {"BoardUI_SetVerMsgData", lua::native<setMovement>},
    {"BoardUI_BindHoriMsg", lua::native<bindAs<QXHorizontalMsgBoardUI, &Boards::BindHorizontalZoetrope>>},
    {"BoardUI_BindWarnVerMsg", lua::native<bindAs<QXVerticalMsgBoardUI, &Boards::BindVerticalZoetrope>>},
    {"BoardUI_BindWaitVerMsg", lua::native<bindAs<QXVerticalMsgBoardUI, &Boards::BindWaitVerticalBoardUI>>},
    {"BoardUI_BindIEC", lua::native<bindAs<QXVerticalMsgBoardUI, &Boards::BindIECBoardUI>>},
    {"BoardUI_BindFlashMsg", lua::native<bindAs<QXHoriFlashMsgBoardUI, &Boards::BindHoriFlashZoetrope>>},
    {"BoardUI_AddVerMsgInfo", lua::native<addVerticalLine>},
    {"BoardUI_AddIECInfo", lua::native<addIecLine>},
};

}  // namespace

void registerBoardFunctions() {
    // Adds to the QX_UI functions that the other widget files register too.
    LuaControl::GetInstance()->RegFuncs("QX_UI", functions);
}
