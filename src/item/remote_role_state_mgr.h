// The other player who was looked at last: level, attributes, looks and equipment.
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>

#include "item/item_data_info.h"
#include "net/messages.h"

struct RemoteRoleData {
    int64_t roleId = 0;
    std::string name;
    uint32_t level = 1;
    std::array<int, 125> attributes{};  // by attribute
    std::string guildName;
    uint32_t power = 0;
    int16_t hairModel = 0, hairTexture = 0, faceModel = 0, faceDetailTexture = 0, dressModel = 0;
    uint8_t sex = 0, classType = 0, visualize = 0;
    std::map<int16_t, ItemDataInfo> equipment;  // by slot; those of the second set count from 100
};

class RemoteRoleStateMgr {
public:
    static RemoteRoleStateMgr& getInstance();

    // Starting and stopping, by the world.
    void init();
    void Destroy();

    // Forgets the last player and asks for this one. The scripts hear when the answer is there.
    void RefreshRemoteRoleAllInfo(int64_t roleId, const std::string& name);
    RemoteRoleData& GetRemoteRoleData() { return m_role; }

private:
    void onServerGetRemoteRoleEquipInfo(const SIC_Role_GetRoleEquipInfo& message);
    void onServerGetRoleInfoFale();
    void readEquipment(const SIC_Role_GetRoleEquipInfo& message);

    net::Handlers m_handlers;
    RemoteRoleData m_role;
};
