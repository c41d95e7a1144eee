// A map with the own player on it, and other creatures that a test adds the way the world does. The window is
// small, but the view is that of the game, 1280 x 720.
#pragma once

#include "role/monster.h"
#include "role/npc.h"
#include "role/role_manager.h"
#include "support/game_data.h"
#include "support/stage.h"

class CreatureMap {
public:
    static constexpr int64_t ownId = 500001;
    static constexpr ZVMapPoint home{20, 15};

    explicit CreatureMap(int windowWidth = 128) : stage(windowWidth, windowWidth * 9 / 16) {}
    ~CreatureMap();

    // Rows for one of the sandbox's tables, before `open`.
    void addRows(const std::string& table, const std::string& rows);
    // An empty map, unless its rows are given as for mapFile. The player stands at home when it returns.
    void open(const std::vector<std::string>& rows = {});

    // So many cells from home, with 50 of life and 60 steps a minute. They stand after `settle`.
    Player* addPlayer(int64_t id, const ZVMapPoint& offset,
                      const std::function<void(Player&)>& dress = nullptr);
    Monster* addMonster(int64_t id, const ZVMapPoint& offset, uint32_t type = 3001, int64_t owner = 0);
    NPC* addNpc(int64_t id, const ZVMapPoint& offset, uint32_t type = 2001);
    void fill(Role& role, int64_t id, const ZVMapPoint& offset, uint32_t type);  // up to its look

    static LocalPlayer& player() { return *RoleManager::getInstance().getLocalPlayer(); }
    static engine::Vec2 at(const ZVMapPoint& offset);  // the middle of a cell, counted from home

    // Time passes in frames of 1/20 s.
    void tick(float seconds = 0.05f);
    void play(float seconds);
    bool playUntil(const std::function<bool()>& condition);  // waits for other threads; false when in vain
    void settle();  // until all have their look and their first state

    GameData data;
    Stage stage;
};
