// One line of the chat, as it is queued, kept and shown.
#pragma once

#include <cstdint>
#include <string>

#include "base/chat_channel.h"
#include "engine/geometry.h"

struct s_receive_chat_info {
    int64_t src_role_id = 0;   // 0: written by the client
    int64_t dest_role_id = 0;  // of a private line
    ESendChatChannel channel = SEND_CHANNEL_ALL;
    std::string src_name;
    std::string dest_name;  // the partner, in the player's own private lines
    std::string text;       // may hold mark-up
    bool auto_reply = false;
    uint32_t post_time = UINT32_MAX;  // when a decree arrived, in milliseconds that wrap around
    int tag = -1;                     // the sender's class and sex, which choose the portrait
    bool use_text_colour = false;     // the line's own colours count, not those of its channel
    engine::Color3 text_colour{255, 0, 0};
    bool use_back_colour = false;
    engine::Color3 back_colour{255, 255, 255};
    uint32_t seq = 0;       // given when the line is queued; its id in every board and list
    std::string level_tag;  // "(Lv:12)"
    int top_time = 0;       // above 0: pinned on the main board for so many milliseconds

    void Copy(const s_receive_chat_info& other) { *this = other; }
};

// How the lines of a channel are drawn.
struct sTalkNodeColour {
    engine::Color3 text = engine::white;
    bool hasBack = false;
    engine::Color3 back = engine::white;
};

// Stands for private talk in the limits, and for the private lines of other players in the colours.
inline constexpr auto SEND_CHANNEL_PRIVATE2 = static_cast<ESendChatChannel>(100);
