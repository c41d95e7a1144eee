// One line of the chat on a board or in a list. In the normal style it is a text behind the channel's icon
// and the sender's name; in the face style a bubble beside a portrait.
#pragma once

#include <string>

#include "engine/node.h"
#include "engine/touch.h"
#include "social/chat_line.h"

class QXLabel;
class QXLuaScale9Sprite;
class QxRichText;
class QXUISprite;

class ChatNode : public engine::Node {
public:
    static constexpr int faceStyle = 1;  // a show type; all others are the normal style

    static ChatNode* create(float width, int id) { return engine::make<ChatNode>(width, id); }
    bool init(float width, int id);
    void ResetInit(float width, int id);  // before it shows another line

    // Showing a line.
    void setData(const s_receive_chat_info* line, int showType, bool noIcon);
    void SetNormalStyleData(const s_receive_chat_info* line, int showType, bool noIcon);
    void SetFaceStyleData(const s_receive_chat_info* line, int showType);
    void SetFullBackFrame(bool full) { m_bFullBackFrame = full; }
    void SetOwnerHandle(int64_t handle) { m_nOwnerHandle = handle; }  // told to the script with a tapped name

    // The number of its line; 0 or less while it is free.
    int GetNodeID() const { return m_nNodeID; }
    void SetNodeID(int id) { m_nNodeID = id; }

    // What it shows: all of the mark-up, that without the icon, and the bare words of a near line.
    const std::string& GetInfo() const { return m_strInfo; }
    const std::string& GetTalk() const { return m_strTalk; }
    const std::string& GetSpeak() const { return m_strSpeak; }
    int GetShowType() const { return m_nShowType; }
    int GetChatChannel() const { return m_nChatChannel; }
    bool IsServerData() const { return m_bServerData; }

    engine::Size getContentSize() const override;
    int countRows() const;  // of the text
    virtual bool onClicked(const engine::Touch& touch);

private:
    void begin(int showType);
    void showText(const sTalkNodeColour& colours);

    // The normal style.
    std::string linkName(const s_receive_chat_info& line, const engine::Color3& color) const;
    void writeNormalTexts(const s_receive_chat_info& line, const std::string& name, bool noIcon);

    // The face style.
    void createFace();
    void writeFaceTexts(const s_receive_chat_info& line);
    void layOutFace(bool isSystem);

    int m_nNodeID = 0;
    int m_nShowType = 0;
    int m_nChatChannel = SEND_CHANNEL_ALL;
    std::string m_strInfo, m_strTalk, m_strSpeak;
    float m_fWidth = 0;
    bool m_bServerData = false;
    bool m_bFullBackFrame = false;
    int64_t m_nOwnerHandle = 0;
    QxRichText* m_pRichText = nullptr;

    // Made for the first line in the face style. All the pieces are children of m_face.
    engine::Node* m_face = nullptr;
    QXUISprite *m_pHeadPic = nullptr, *m_pConnectorPic = nullptr, *m_pChannelPic = nullptr;
    QXLuaScale9Sprite* m_pBubble = nullptr;
    QXLabel* m_pNameLabel = nullptr;
};
