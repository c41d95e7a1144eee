// The reward centre: the daily sign-in, the reward for time online, gifts and activities. Their windows are
// run by the server's scripts now, so the client asks for the rewards but keeps nothing of the answers.
#pragma once

#include <string>

#include "net/messages.h"

// Where a reward comes from, 0 to 7.
enum E_REWARDFROM : int {};

class RewardMgr {
public:
    static RewardMgr& getInstance();

    // The world calls this whenever it opens.
    void init() { sendRewardItems(); }

    // Requests.
    void sendRewardItems();
    void sendSignReward();

    // The reward for time online.
    void update(float seconds);
    bool hasOnlineReward() const { return sendOnlineReward() && m_nOnlineRewardTime <= 0; }
    bool sendOnlineReward() const;  // sends nothing: answers whether there is such a reward

    // Without effect.
    // The server's scripts hand out these rewards.
    int getRewardCount(E_REWARDFROM) const { return 0; }
    void getSubReward(E_REWARDFROM) {}
    void getNewbeeReward() {}
    void sendSerialReward(const std::string&) {}
    void sendServerActivityNotice() {}
    void getServerActivityReward(int) {}

private:
    RewardMgr();
    void ignoreMessage() {}  // without effect

    net::Handlers m_handlers;
    uint32_t m_nOnlineRewardItem = 0;         // its type; no message names one
    int m_nOnlineRewardTime = 1'000'000'000;  // milliseconds until it is due
};
