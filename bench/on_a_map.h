// For benchmarks: the local player on the first map of the sandbox, in a window that isn't drawn.
#pragma once

#include <filesystem>
#include <thread>

#include "app/introductions.h"
#include "config/text_loader.h"
#include "engine/files.h"
#include "engine/main_loop.h"
#include "engine/renderer.h"
#include "engine/view.h"
#include "map/map_manager.h"
#include "render/actor_role.h"
#include "resource/resours_load_mgr.h"
#include "resource/textrue_data_mgr.h"
#include "resource/zq_animation_cache.h"
#include "role/role_manager.h"
#include "support/temporary_folder.h"
#include "widgets/windows.h"

// Brings up a world without a visible window, puts the local player in its middle and steps the
// parts of the game by a fixed sixtieth of a second. enterWorld has to run first, since place asks
// the map manager to turn a cell into a position. frame then updates the role, loading and map
// managers before the main loop, and leaveWorld lets go of the roles before it closes that loop.
constexpr float frameTime = 1 / 60.f;
constexpr ZVMapPoint centre{14, 14};

inline RoleManager& roles = RoleManager::getInstance();

inline void frame() {
    CActorRole::onRoleStandUpdata(frameTime);
    ResoursLoadMgr::getInstance().update(frameTime);
    CTextrueDataMgr::getInstance().update(frameTime);
    roles.update(frameTime);
    MapManager::getInstance().update(frameTime);
    engine::MainLoop::getInstance().frame(frameTime);
}

// The type must be set beforehand, as loadAnimate picks the animation by it. The role isn't
// entered in the role manager here: callers pass a new one to AddRole themselves.
inline void place(Role& role, int64_t id, const ZVMapPoint& cell) {
    const engine::Vec2 position = MapManager::getInstance().getMapForTitle(cell);
    role.setID(id);
    role.initBloodUi();
    role.initFsm();
    role.setName("路人" + std::to_string(id));
    role.setAttribute(Attribute::maxHp, 50);
    role.setAttribute(Attribute::hp, 40);
    role.setAttribute(Attribute::moveSpeed, 100);
    role.setPosition(position);
    role.loadAnimate(role.getTypeID(), position);
    role.addToMap();
}

inline void enterWorld(const TemporaryFolder& writable) {
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    engine::Files::getInstance().setWritablePath(writable.path());
    engine::Files::getInstance().setPackagedPath(std::filesystem::absolute("sandbox/data"));
    engine::View::getInstance().open("benchmark", 1280, 720);
    engine::Renderer::getInstance().setDrawing(false);
    app::introduce();
    TextLoader::LoadAllTable();
    ZQAnimationCache::getInstance().init();
    engine::MainLoop::getInstance().replaceScene(widgets::Windows::getInstance().getWorldScene());

    MapManager& maps = MapManager::getInstance();
    roles.init();
    maps.changeMap(1001);
    maps.openMap();
    // The limit keeps a map that never loads from hanging the benchmark: 5000 turns sleep for at
    // least 5 seconds.
    for (int i = 0; i < 5000 && !maps.isMapLoaded(); ++i) {
        frame();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    // An id far above those of the crowds, which count from 1.
    place(*roles.getLocalPlayer(), 1000000, centre);
}

inline void leaveWorld() {
    roles.freeAll();
    roles.destory();
    ZQAnimationCache::getInstance().SetThreadEnd();
    engine::MainLoop::getInstance().close();
}
