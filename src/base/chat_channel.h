// Who speaks in a line of the chat. Servers and scripts know the channels by these numbers.
#pragma once

enum ESendChatChannel : int {
    SEND_CHANNEL_ALL = -1,
    SEND_CHANNEL_NEAR = 0,
    SEND_CHANNEL_PRIVATE = 1,
    SEND_CHANNEL_TEAM = 2,
    SEND_CHANNEL_GUILD = 3,
    SEND_CHANNEL_MAP = 4,
    SEND_CHANNEL_QILI = 5,
    SEND_CHANNEL_QILI2 = 6,
    SEND_CHANNEL_DECREE = 7,
    SEND_CHANNEL_SYSTEM = 8,
};
