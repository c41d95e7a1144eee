// The small chat panel of the main screen: the last few lines, the newest at the bottom, and one that is
// pinned to the top for a while. The chat takes a line from it, fills that, and has the board laid out.
#pragma once

#include <vector>

#include "widgets/widget.h"

class ChatNode;
struct s_receive_chat_info;

class QXMainChatBoardUI : public Widget<engine::Node, ENT_MAIN_CHAT_BOARD> {
public:
    static QXMainChatBoardUI* create(const engine::Size& size, int lineCount) {
        return engine::make<QXMainChatBoardUI>(size, lineCount);
    }
    bool init(const engine::Size& size, int lineCount);

    // The usual lines.
    ChatNode* GetNormalItem();  // the oldest, which becomes the newest
    void DelItem(int id);
    void UpdateNodeFrame();

    // The pinned line.
    int countRows(const s_receive_chat_info& line) const;  // that it would take
    ChatNode* GetSpecialItem(int milliseconds);
    void UpdateSpecialNodeFrame();
    void SpecialShowOver();

    void ReleaseAllItem();

private:
    ChatNode* addLine(engine::Node& holder, int id);

    engine::Size m_size{600, 100};
    engine::Node* m_holder = nullptr;  // of the usual lines
    std::vector<ChatNode*> m_lines;    // the oldest first
    ChatNode* m_special = nullptr;
    float m_specialSeconds = 0;
};
