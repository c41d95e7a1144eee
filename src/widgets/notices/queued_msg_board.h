// A board that shows one notice at a time out of three queues, each notice as often as it asks for. The first
// queue has the highest priority: a notice breaks off one of a lower priority that is being shown. The board
// hides when it has shown them all.
#pragma once

#include <array>
#include <deque>
#include <optional>
#include <string>

#include "widgets/widget.h"

class QXUISprite;
class QxRichText;

// The queue of a notice. Other numbers mean the third.
enum eMsgType : int { MSG_QUEUE_FIRST, MSG_QUEUE_SECOND, MSG_QUEUE_THIRD };

struct MsgBoardInfo {
    std::string text;  // rich text
    int repeats = 1;
    float step = 1;  // pixels a frame, where the text moves
};

class QueuedMsgBoard : public engine::Node {
public:
    ~QueuedMsgBoard() override;

    // Without `append` the notice goes before those that wait in its queue.
    void runMsg(const std::string& text, eMsgType type, int repeats, float step, bool append);

    // PlayMsgStart takes the next notice and PlayFlash starts one pass of it. UpdateMove runs every frame.
    // PlayEnd ends the pass, and repeats the notice or goes on to the next.
    void PlayMsgStart();
    virtual void PlayFlash() = 0;
    virtual void UpdateMove(float seconds) = 0;
    void PlayEnd();

protected:
    QueuedMsgBoard();
    void createParts(const std::string& backPicture, int lineWidth);
    virtual void onIdle() {}

    engine::Ref<QXUISprite> m_back;
    engine::Ref<QxRichText> m_text;
    MsgBoardInfo m_notice;  // the one being shown

private:
    void update(float seconds) override { UpdateMove(seconds); }

    std::array<std::deque<MsgBoardInfo>, 3> m_queues;
    std::optional<size_t> m_shownQueue;
    int m_passes = 0;  // how often m_notice has been shown
};
