#include "widgets/notices/queued_msg_board.h"

#include <algorithm>

#include "widgets/pictures/qx_ui_sprite.h"
#include "widgets/texts/qx_rich_text.h"

static constexpr int fontSize = 24;

QueuedMsgBoard::QueuedMsgBoard() = default;

QueuedMsgBoard::~QueuedMsgBoard() = default;

void QueuedMsgBoard::createParts(const std::string& backPicture, int lineWidth) {
    m_back = QXUISprite::create(backPicture.empty() ? "6000100125" : backPicture);
    addChild(m_back, 0, 0);
    m_text = QxRichText::create(engine::white, fontSize, lineWidth);
    m_text->SetLimitLenth(false);
    m_text->SetLineDis(0);
    setVisible(false);
}

void QueuedMsgBoard::runMsg(const std::string& text, eMsgType type, int repeats, float step, bool append) {
    constexpr size_t mostWaiting = 1024;
    for (auto& queue : m_queues) {
        if (queue.size() > mostWaiting) queue.clear();
    }
    auto& queue = m_queues[type == MSG_QUEUE_FIRST || type == MSG_QUEUE_SECOND ? type : MSG_QUEUE_THIRD];
    queue.insert(append ? queue.end() : queue.begin(), {text, repeats, std::max(1.f, step)});
    setVisible(true);
    PlayMsgStart();
}

void QueuedMsgBoard::PlayMsgStart() {
    // While a notice is shown, only one from an earlier (more urgent) queue may replace it.
    const auto end = m_queues.begin() + m_shownQueue.value_or(m_queues.size());
    const auto queue =
        std::find_if(m_queues.begin(), end, [](const auto& notices) { return !notices.empty(); });
    if (queue == end) {
        if (m_shownQueue) return;
        stopUpdates();
        onIdle();
        return setVisible(false);
    }
    m_shownQueue = queue - m_queues.begin();
    m_notice = std::move(queue->front());
    queue->pop_front();
    m_passes = 0;
    // The text's look is reset, or the mark-up of the last notice would apply to this one too.
    m_text->LuaChangeWordSet(engine::white, fontSize);
    m_text->SetBackFrame(false);
    m_text->SetFullBackFrame(false);
    m_text->setString(m_notice.text);
    PlayFlash();
    startUpdates();
}

void QueuedMsgBoard::PlayEnd() {
    if (++m_passes < m_notice.repeats) return PlayFlash();
    m_shownQueue.reset();
    PlayMsgStart();
}
