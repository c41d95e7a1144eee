// The chat: sends what the player types, queues what arrives and what the client has to say, and prints the
// lines on the boards and lists that scripts have bound. Also knows the name of every role heard of.
#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "net/messages.h"
#include "social/chat_line.h"

class ChatNode;
class QXLayer;
class QXMainChatBoardUI;
class QXScrollFrame;
namespace engine {
class Node;
}

// Who may speak on a channel, and how often.
struct ChatCondition {
    int minLevel = 0;
    int interval = 0;       // milliseconds
    uint32_t lastSent = 0;  // whole seconds, in milliseconds that wrap around
    std::string levelRefusal, intervalRefusal;
};

// A further list that shows a channel's lines.
struct ChatListFrameData {
    int windowId = 0;
    uint32_t frame = 0;  // a handle
};
using vecOtherChatFrame = std::vector<ChatListFrameData>;

class ChatMgr {
public:
    static ChatMgr& getInstance();

    // Starting and stopping, by the world, which also calls PrintChat in every frame.
    void Init();
    void Destroy();
    void PrintChat(float seconds);

    // Lines of the client, on the system channel.
    void addSystemLine(const std::string& text);  // in the channel's colours
    void addTipLine(const std::string& text);     // sand on red, as every tip in the world
    void addAlertLine(const std::string& text);   // red on white
    void addRedLine(const std::string& text);     // red
    void addWhiteLine(const std::string& text);   // white
    // The long forms. A text may begin with "TopTime=5000[|]"; `useBack` counts when it is above 0.
    void DoLuaAddTempMsg(const std::string& text, const engine::Color3& color,
                         const engine::Color3& backColor, int useBack, int channel);
    void ShowInfoByChatChannel(s_receive_chat_info line, bool dropsSystemLine);

    // Lines that arrive, wait and were shown. The oldest come first.
    void pushReceiveInfo2Channel(const SIS_WORD_RoleChar* message);
    const std::deque<s_receive_chat_info>& getWaitingLines() const { return m_waiting; }
    const s_receive_chat_info* GetReceiveData(uint32_t seq) const;  // or null
    void DoLuaDeleteMsg(const s_receive_chat_info& line);
    static bool LuaIsChatInfoEqual(const s_receive_chat_info* a, const s_receive_chat_info* b);

    // Sending. Commands are run instead; refusals are told by a tip. The target counts for private talk.
    void Send_Chat(std::string text, ESendChatChannel channel, int64_t targetId = 0);
    bool CheckChatCondition(ESendChatChannel channel) const;
    void UpdateChatConditionTime(ESendChatChannel channel);
    static void DoError(uint32_t code);

    // Commands: of the client, of game masters, and of the table. True when the text was one.
    static bool is_OtherOrder(const std::string& text);
    static bool is_gmorder(const std::string& text);
    bool is_OtherGMOrder(const std::string& text) const;

    // A line from a keyboard, whose beginning chooses the channel: "/name ", "!!", "!~", "!" or "@传 ".
    void SendTalk(std::string text);
    void ChangeTalkChannel(const std::string& text);
    void SetChannel(int mode) { m_talkMode = static_cast<ESendChatChannel>(mode); }
    std::string LuaCutSendInfoText(const std::string& text, std::string& name) const;
    std::string LuaBackChatInput(std::string text) const;  // the beginning, to be typed for the next line
    static std::string GetOldInputInfoText(const std::string& text);
    void GetChatTargetInfo(int64_t& id, std::string& name) const { id = m_targetId, name = m_targetName; }
    void SetChatTargetInfo(int64_t id, const std::string& name) { m_targetId = id, m_targetName = name; }
    static bool SetAltClickUserToInput();  // whether a role stands under the map's pointer
    static int my_strnicmp(const char* a, const char* b, int count);

    // The last two texts typed that had no mark-up.
    void AddHadTalk(const std::string& text);
    const std::vector<std::string>& GetHadTalk() const { return m_history; }

    // Asks whether to go back to the choice of roles, and goes there when the player agrees.
    void BackLoginAsk();
    void DesideBackLogin();

    // Where lines are shown. Nothing is printed without both the board and the window.
    void SetRecordFrame(QXMainChatBoardUI* board);
    void SetChatWndFrame(QXLayer* window);
    void SetWndRecordFrame(int channel, QXScrollFrame* frame);  // SEND_CHANNEL_ALL too
    void DelWndRecordFrame(QXLayer* window);
    void BindOtherChatList(int channel, QXLayer* window, QXScrollFrame* frame);
    void DeleteOtherChatList(QXScrollFrame* frame);

    // How they are shown. Show type 1 has portraits and bubbles.
    void SetWordShowType(int channel, int type);
    void setShowChatIcon(bool hidden) { m_hidesIcons = hidden; }  // true HIDES the channels' icons
    void SetTalkNodeColour(int channel, const engine::Color3& text, int hasBack, const engine::Color3& back);
    const sTalkNodeColour* GetTalkNodeColour(int channel) const;  // or null
    void ChangeChannelShow(int channel) { m_shownChannel = channel; }
    int getShownChannel() const { return m_shownChannel; }
    void SetForbiddenChatChannel(int channel, bool forbidden);
    bool LuaCheckShield(int channel) const;

    // The pictures that players can put into a line.
    const std::vector<std::string>& GetFaceData() const { return m_faces; }
    std::string GetFacePic(int index) const;  // empty when there is none

    // Names, kept until the process ends. What was heard last counts, for an id as for a name.
    void AddPlayerNameAndID(int64_t id, const std::string& name);
    void ChangeIDName(int64_t id, const std::string& name) { AddPlayerNameAndID(id, name); }
    std::string GetPlayerNameWithID(int64_t id) const;           // or empty
    int64_t GetPlayerIDWithName(const std::string& name) const;  // or 0
    const std::map<int64_t, std::string>& GetPlayerNameAndID1() const { return m_names; }
    const std::map<std::string, int64_t>& GetPlayerNameAndID2() const { return m_ids; }

    // The partners of private talk.
    void AddSecretTalkPlayer(int64_t id, const std::string& name);
    const std::map<int64_t, std::string>& GetHadSecretPlayerNameAndID() const { return m_partners; }
    void SetCurSecretChatID(int64_t id) { m_partnerId = id; }
    int64_t GetCurSecretChatID() const { return m_partnerId; }

    // Without effect.
    void ChangeToNextChannel() {}
    void OpenMall() {}
    void RightChatClick(engine::Node*) {}
    void LeftChatClick(engine::Node*) {}
    void SetChatClickToInput(ChatNode*) {}

private:
    static constexpr int channelCount = SEND_CHANNEL_SYSTEM + 1;

    // The newest lines of one channel or of all, and the frame that shows them.
    struct LineList {
        std::deque<s_receive_chat_info> lines;
        uint32_t frame = 0;  // a handle
        int showType = 0;
    };

    // Starting and stopping.
    void clearLines();
    void restartNumbers();
    void forgetWindow();
    void readLimits();
    void readFaces();

    // The channels' own conditions. All answer whether the line went out.
    static bool Send_Near_Chat(const std::string& text, ESendChatChannel channel);
    static bool Send_Private_Chat(const std::string& text, ESendChatChannel channel, int64_t targetId);
    static bool Send_Team_Chat(const std::string& text, ESendChatChannel channel);
    static bool Send_Guild_Chat(const std::string& text, ESendChatChannel channel);
    static bool Send_Map_Chat(const std::string& text, ESendChatChannel channel);
    static bool Send_Qili_Chat(const std::string& text, ESendChatChannel channel);
    static bool Send_Decree_Chat(const std::string& text, ESendChatChannel channel);
    static bool Send_ChatMsg2Server(const std::string& text, ESendChatChannel channel, int64_t targetId = 0,
                                    bool autoReply = false);
    static bool sendOnChannel(const std::string& text, ESendChatChannel channel, int64_t targetId);
    void sendToName(const std::string& text, const std::string& name);
    static uint32_t getStamp();

    // Receiving.
    void onServer_Receive_Chat_Info(const SIS_WORD_RoleChar& message);
    void queue(s_receive_chat_info line);
    void dropOneLine();

    // Printing: on the board, in the list of all channels, in that of the line's, and in its further ones.
    static bool isChannel(int channel) { return channel >= 0 && channel < channelCount; }
    static int listChannelOf(int channel);  // both thousand-mile channels share their lists
    bool isBeingScrolled() const;
    static bool isWanted(const s_receive_chat_info& line);
    s_receive_chat_info takeNextLine();
    bool mayBePinned(const s_receive_chat_info& line);
    void answerAutomatically(const s_receive_chat_info& line);
    void DoLuaAppendMsg(const s_receive_chat_info& line);
    void DoLuaAppendWndMsg(const s_receive_chat_info& line);
    void DoLuaAppendWndSingleMsg(const s_receive_chat_info& line);
    void DoLuaOtherAppendWndSingleMsg(const s_receive_chat_info& line);
    void append(LineList& list, size_t mostLines, const s_receive_chat_info& line);
    void show(QXScrollFrame& frame, const s_receive_chat_info& line, int showType, uint32_t droppedSeq = 0);

    net::Handlers m_handlers;
    std::deque<s_receive_chat_info> m_waiting;
    uint32_t m_nextSeq = 1;
    int m_framesToWait = 0;
    int m_turn = 0;  // of the lines that were printed

    uint32_t m_board = 0;  // a handle
    int m_windowId = 0;
    LineList m_allChannels;
    std::array<LineList, channelCount> m_channels;
    std::array<vecOtherChatFrame, channelCount> m_otherFrames;
    std::array<bool, channelCount> m_forbidden{};
    std::map<int, sTalkNodeColour> m_colours;
    int m_shownChannel = SEND_CHANNEL_NEAR;
    bool m_hidesIcons = false;
    std::vector<std::string> m_faces;

    std::map<int, ChatCondition> m_conditions;  // a channel without one is closed
    std::set<std::string> m_tableCommands;
    ESendChatChannel m_talkMode = SEND_CHANNEL_NEAR;
    int64_t m_targetId = 0;  // whom the last "/name " line went to
    std::string m_targetName;
    std::string m_account;  // whose player typed these
    std::vector<std::string> m_history;

    std::map<int64_t, std::string> m_names;
    std::map<std::string, int64_t> m_ids;  // former names too, until another player is heard to bear them
    std::map<int64_t, std::string> m_partners;
    int64_t m_partnerId = 0;
};
