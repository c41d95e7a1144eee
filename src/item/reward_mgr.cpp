/*
 * Asks the server for rewards and tells whether the one for time online is due. The handlers are
 * registered once, when the single instance is made, and all lead to an empty method, so answers
 * change nothing here. The online reward rests on two members: an item type, which must be valid,
 * and a countdown, which update lowers.
 */
#include "item/reward_mgr.h"

#include "item/package_manager.h"
#include "proto/Game_Reward.pb.h"
#include "role/role_manager.h"
#include "widgets/dialogs/tips.h"

RewardMgr& RewardMgr::getInstance() {
    static auto* instance = new RewardMgr;
    return *instance;
}

RewardMgr::RewardMgr() {
    constexpr auto ignore = &RewardMgr::ignoreMessage;
    m_handlers.start(this, {{ID_COMMAND_REWARD_UPDATE_REWARD, ignore},
                            {ID_COMMAND_REWARD_RECEIVE_REWARD, ignore},
                            {ID_COMMAND_REWARD_GET_REWARD, ignore},
                            {ID_COMMAND_REWARD_GET_SIGN, ignore},
                            {ID_COMMAND_REWARD_NEW_ROLE_GIFT, ignore},
                            {ID_COMMAND_REWARD_GET_NEW_ROLE_GIFT, ignore},
                            {ID_COMMAND_REWARD_GET_SERIAL, ignore},
                            {ID_COMMAND_REWARD_ROLE_ACTIVITY, ignore},
                            {ID_COMMAND_REWARD_UPDATE_SIGN_LEVEL, ignore},
                            {ID_COMMAND_REWARD_GET_SERVER_ACTIVITY, ignore},
                            {ID_COMMAND_REWARD_RECEIVE_SERVER_ACTIVITY, ignore}});
}

void RewardMgr::sendRewardItems() {
    SIC_Reward_C_GetRewardData request;
    // The request carries one entry with nothing filled in.
    request.add_st_reward();
    net::send(ID_COMMAND_REWARD_GET_REWARD, request);
}

void RewardMgr::sendSignReward() {
    constexpr int dailyFlag = 0, signedInAlready = 2052;
    const LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    if (!player) return;
    // A day flag other than 0 means the player has signed in today; the tip then replaces the
    // request.
    if (player->getRoleDayClearInfo(dailyFlag) != 0) return showTip(signedInAlready);
    net::send(ID_COMMAND_REWARD_GET_SIGN);
}

void RewardMgr::update(float seconds) {
    // Seconds become whole milliseconds and the rest is dropped: 0.25 takes off 250. The last step
    // may go below 0, where counting stops; hasOnlineReward accepts 0 and less alike.
    if (m_nOnlineRewardTime > 0) m_nOnlineRewardTime -= static_cast<int>(seconds * 1000);
}

bool RewardMgr::sendOnlineReward() const {
    return PackageManager::getInstance().isValidItem(m_nOnlineRewardItem);
}
