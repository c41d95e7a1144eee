// What the server has to tell or ask the player.
#include <algorithm>

#include "base/text.h"
#include "engine/log.h"
#include "proto/Game_Other.pb.h"
#include "proto/Game_word.pb.h"
#include "proto/game.pb.h"
#include "widgets/dialogs/message_box_input_ui.h"
#include "widgets/scene_order.h"
#include "world/common.h"
#include "world/world.h"

using namespace world;

void World::onPaomadengVertical(const SIS_WORD_PaomadengVertical& message) {
    PlayVerticalMsg(message.info());
}

// Broadcasts number their places in a way of their own.
void World::onPlayMsgBoard(const game::SIS_broadcast_message& message) {
    enum Place { chat = 2, scrollingBoard = 3, flashingBoard = 5 };
    constexpr int mostChatLines = 1000;
    const st_broadcast_message& broadcast = message.message_();
    // The colour is joined to the front of the content, and the queue and speed get their starting
    // values, before readTail works on the notice.
    Notice notice{.text = broadcast.colour_() + broadcast.content_(), .queue = 0, .speed = 4};
    notice.readTail();
    // The test follows readTail, so it judges the text as it would be shown and not as it was
    // sent.
    if (notice.text.empty()) return;
    // A count of zero or less still shows the broadcast once.
    const int count = std::max(broadcast.times_(), 1);
    switch (broadcast.pos_()) {
        case chat:
            // Chat gets one line for each repetition, so the count is limited there: 1000 passes,
            // while 1001 drops the whole broadcast and leaves a log entry. The boards have no such
            // limit.
            if (count > mostChatLines) return engine::log("A broadcast of %d lines", count);
            return notice.show(NoticePlace::chat, count);
        case scrollingBoard:
            return notice.show(NoticePlace::scrollingBoard, count);
        case flashingBoard:
            return notice.show(NoticePlace::flashingBoard, count);
    }
}

void World::onOtherServerNotice(const SIS_Other_ServerNotice& message) {
    for (const st_server_notice& notice : message.notice()) {
        if (notice.str_info().empty()) continue;
        // The colour mark is always written, white if none was sent, while the background mark
        // appears only with a colour. A red notice on black starts with
        // "<WordColour=#FF0000><BackColor=#000000>".
        std::string text =
            "<WordColour=" + (notice.str_txtcolor().empty() ? "#FFFFFF" : notice.str_txtcolor()) + ">";
        if (!notice.str_bgcolor().empty()) text += "<BackColor=" + notice.str_bgcolor() + ">";
        // The place is cast as it comes, so here the server's numbers are those of NoticePlace
        // itself, unlike in onPlayMsgBoard. A negative interval counts as zero.
        m_visit.notices.add(
            {.notice = {text + notice.str_info(), notice.n_level(), static_cast<float>(notice.n_speed())},
             .place = static_cast<NoticePlace>(notice.n_showpos()),
             .remaining = notice.n_turntimes(),
             .interval = std::max(notice.n_interval(), 0)});
    }
}

// A script of the server asks the player for a text. The answer goes to the callback "file#function".
void World::onOpenSysInputDlg(const game::SIS_system_input_wnd& message) {
    std::vector<std::string> script = base::split(message.callback_(), "#");
    // Exactly two parts are needed below. A callback without "#" gets an empty function name, and
    // parts after the second are dropped: "a#b#c" leaves "a" and "b".
    script.resize(2);
    auto* box = MessageBoxInputUI::create({script[0], script[1], message.times_(), message.param_(),
                                           message.title_(), message.type_(), message.length_()});
    getScene()->addChild(box, SceneOrder::dialog);
}

void World::onBindPhoneResult(const game::SIS_bind_phone_code_ret& message) {
    // The names count up from 0 and stand for the server's codes, so their order must not change.
    // A code outside them shows nothing.
    enum Result { bound, codeExpired, codeWrong, alreadyBound };
    switch (message.error_()) {
        case bound:
            // The reply does not repeat the number, so it is taken from what was remembered. If
            // that is empty, m_strBindPhone becomes empty as well and no success is announced.
            m_strBindPhone = m_visit.bindingPhone;
            if (!m_strBindPhone.empty()) showNoticeBox("您已经成功绑定手机号");
            return;
        case codeExpired:
            return showNoticeBox("您输入的验证码过期");
        case codeWrong:
            return showNoticeBox("您输入的验证码错误");
        case alreadyBound:
            return showNoticeBox("该账号已经绑定手机");
    }
}
