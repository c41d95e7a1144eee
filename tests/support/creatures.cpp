/*
 * Sets up creatures by calling the client's managers directly, with no server in between. A test
 * may first add table rows; open then loads the tables, writes and opens the map and places the
 * own player. The add methods share fill, load the look and hand the creature to RoleManager. Time
 * passes only through tick, on which play, playUntil and settle are built.
 */
#include "support/creatures.h"

#include <gtest/gtest.h>

#include <thread>

#include "map/map_manager.h"
#include "render/effect_manager.h"
#include "resource/resours_load_mgr.h"
#include "resource/sound_mgr.h"
#include "resource/textrue_data_mgr.h"
#include "resource/zq_animation_cache.h"
#include "role/progress_bars.h"
#include "support/maps.h"
#include "support/threads.h"
#include "widgets/windows.h"

// This body runs before the members stage and data are destroyed, so the managers let go of their
// things while the scene and the files still exist. RoleManager is called twice, before and after
// the map goes.
CreatureMap::~CreatureMap() {
    ProgressBars::getInstance().destroy();
    RoleManager::getInstance().destory();
    MapManager::getInstance().destroy(false);
    RoleManager::getInstance().freeAll();
    ZQAnimationCache::getInstance().SetThreadEnd();
}

// Puts the rows before the last closing root tag and writes the result to the test's folder, which
// is searched first. A second call for the same table therefore adds to the first one's rows. A
// table without that tag makes insert throw.
void CreatureMap::addRows(const std::string& table, const std::string& rows) {
    std::string text = engine::Files::getInstance().readText("xml/" + table + ".xml");
    data.write("xml/" + table + ".xml", text.insert(text.rfind("</root>"), rows));
}

void CreatureMap::open(const std::vector<std::string>& rows) {
    // GameData has loaded the tables once already; loading them again brings in what addRows wrote
    // since.
    ASSERT_TRUE(TextLoader::LoadAllTable());
    engine::View::getInstance().setDesignSize({1280, 720});
    // The file must be there before openMap, and its name must match the number given to it.
    writeMap(data, "1001", rows.empty() ? emptyMapFile(100, 60) : mapFile(rows));
    RoleManager::getInstance().init(ownId);
    openMap(1001);
    ProgressBars::getInstance().init(widgets::Windows::getInstance().getWorldScene());
    fill(player(), ownId, {0, 0}, 0);
    player().setRoleBaseSpeed(60);
    player().setRoleRunBaseSpeed(60);
    player().setName("阿青");
    player().loadAnimate(0, {});
    settle();
}

// An offset of {3, -2} means the cell {23, 13}, as home is {20, 15}.
engine::Vec2 CreatureMap::at(const ZVMapPoint& offset) {
    return MapManager::getInstance().getMapForTitle(home + offset);
}

// Stops short of loadAnimate, so that callers can still set a name, an owner or clothes before the
// look is loaded.
void CreatureMap::fill(Role& role, int64_t id, const ZVMapPoint& offset, uint32_t type) {
    role.setID(id);
    role.setTypeID(type);
    role.initBloodUi();
    role.initFsm();
    role.addToMap();
    for (int attribute : {Attribute::maxHp, Attribute::hp, Attribute::weightLimit})
        role.setAttribute(attribute, 50);
    role.setAttribute(Attribute::moveSpeed, 60);
    role.setAttribute(Attribute::attackSpeed, 1000);
    role.setAttribute(Attribute::sex, 1);
    role.setPosition(at(offset));
}

// The dress function runs after the default name is set and before the look is loaded, so it can
// replace the first and decide the second.
Player* CreatureMap::addPlayer(int64_t id, const ZVMapPoint& offset,
                               const std::function<void(Player&)>& dress) {
    Player* added = RoleManager::getInstance().newPlayer();
    fill(*added, id, offset, 0);
    added->setName("侠客" + std::to_string(id));
    if (dress) dress(*added);
    added->loadAnimate(0, {});
    RoleManager::getInstance().AddRole(added);
    return added;
}

Monster* CreatureMap::addMonster(int64_t id, const ZVMapPoint& offset, uint32_t type, int64_t owner) {
    Monster* added = RoleManager::getInstance().newMonster();
    fill(*added, id, offset, type);
    added->setOwnerID(owner);
    added->loadAnimate(type, {});
    added->playStandAni();
    RoleManager::getInstance().AddRole(added);
    return added;
}

NPC* CreatureMap::addNpc(int64_t id, const ZVMapPoint& offset, uint32_t type) {
    NPC* added = RoleManager::getInstance().newNPC();
    fill(*added, id, offset, type);
    added->loadAnimate(type, {});
    RoleManager::getInstance().AddRole(added);
    return added;
}

// The managers move on before the stage runs its frame, so that frame has this tick's state.
// Waiting for the threads at the end keeps their work from spilling into a later tick.
void CreatureMap::tick(float seconds) {
    CEffectManager::getInstance().update(seconds);
    ResoursLoadMgr::getInstance().update(seconds);
    CTextrueDataMgr::getInstance().update(seconds);
    RoleManager::getInstance().update(seconds);
    MapManager::getInstance().update(seconds);
    ProgressBars::getInstance().update(seconds);
    CSoundMgr::getHinstance().endRound();
    stage.frame(seconds);
    waitForThreads();
}

// Rounds to whole ticks of 1/20 s: 0.33 s gives 7 of them, and 0.02 s gives none.
void CreatureMap::play(float seconds) {
    for (int frames = std::lround(seconds * 20); frames > 0; --frames) tick();
}

// Gives up after 3000 ticks, which are 150 s of the game's time. The condition is asked once more
// at the end, so it must bear being called again after it has held.
bool CreatureMap::playUntil(const std::function<bool()>& condition) {
    for (int frames = 0; frames < 3000 && !condition(); ++frames) {
        tick();
    }
    return condition();
}

void CreatureMap::settle() {
    // NPCs and creatures for gathering count as ready without a current state; waiting for one
    // could be in vain.
    auto stands = [](Role& role) {
        return role.isNPC() || role.getCreatureType() == eCreatureType::gather ||
               role.getStateMachine()->current();
    };
    const auto& roles = RoleManager::getInstance().getRoles();
    for (size_t shown = 0; shown <= roles.size(); ++shown) RoleManager::getInstance().BackShowRole();
    ASSERT_TRUE(playUntil([&] {
        return stands(player()) && std::all_of(roles.begin(), roles.end(),
                                               [&](const auto& entry) { return stands(*entry.second); });
    }));
    tick();
}
