// Short notifications from the server's scripts: a text for the player, or a change in how the map and its
// creatures look. The parameters of a change are one text, with "#" between them.
#pragma once

#include <string>

#include "net/messages.h"

class ExternMgr {
public:
    static ExternMgr& getInstance();

    // Starting and stopping, by the world, which also resets it after a lost connection.
    void Init();
    void initData() { SetBuyUseItemID(0); }
    void Destroy();

    // The type of item that is used as soon as it reaches the bag, or 0.
    void SetBuyUseItemID(int typeId);
    int GetBuyUseItemID() const;

    void DoFootMsg(const std::string& parameters);   // role, level
    void DoEquipMsg(const std::string& parameters);  // role, part, hue
    // Monster, effect, x, y, scale, whether it hides the body, delay.
    void DoMonsterDeadMsg(const std::string& parameters);
    void DoLightingMsg(const std::string& parameters);  // from, to, effect, length in cells
    // Map, animation, x, y; when adding also duration and role.
    void DoMapEffectMsg(const std::string& parameters, bool add);
    // Role, animation, whether only that role sees it, x, y, loops.
    void DoPlayerEffectAdd(const std::string& parameters);
    void DoPlayerEffectDel(const std::string& parameters);  // role, animation

private:
    void on_common_error_string(const SIS_Other_error_string& message);
    void on_Ohter_LuaNotify(const SI_Other_LuaNotify& message);

    net::Handlers m_handlers;
};
