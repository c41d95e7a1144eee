// 100 players of five parts each, all moving, with names and bars, cost 4 ms a frame without drawing, in at
// most 60 draw calls; 50 effects and 100 numbers at once cost 1 ms.
#include <benchmark/benchmark.h>

#include "measure.h"
#include "on_a_map.h"
#include "render/effect_font.h"
#include "render/effect_item.h"
#include "render/effect_manager.h"

namespace {

constexpr int players = 100, columns = 10, effects = 50, numbers = 100;

engine::Vec2 placeOf(int index, int step = 0) {
    const ZVMapPoint offset(index % columns * 2 - columns + step, index / columns % columns - columns / 2);
    return MapManager::getInstance().getMapForTitle(centre + offset);
}

// Clothes of every class on both sexes, and hair. Weapons serve as shields and back pieces too.
void addPlayers() {
    for (int index = 0; index < players; ++index) {
        Player* player = roles.newPlayer();
        player->setAttribute(Attribute::sex, index % 2);
        player->setAttribute(Attribute::hair, 2 - index % 2);
        player->setDisplayAttr(DISPLAY_BODY, 3006 + index % 3);
        player->setDisplayAttr(DISPLAY_WEAPON, 3001 + index % 3);
        player->setDisplayAttr(DISPLAY_SHIELD, 3001);
        player->setDisplayAttr(DISPLAY_BACK, 3003);
        place(*player, index + 1, MapManager::getInstance().getTitleForMap(placeOf(index)));
        roles.AddRole(player);
    }
}

void walk() {
    for (const auto& [id, role] : roles.getRoles()) {
        if (role->isMoving()) continue;
        const int index = static_cast<int>(id - 1);
        role->setRoleWalk(true);
        role->tell(eMessage::moveTo, placeOf(index, role->getPosition() == placeOf(index) ? 1 : 0));
    }
}

// Keeps the number of effects and floating numbers up: as soon as one has ended another begins.
void fight() {
    static int turn = 0;
    constexpr std::pair<const char*, int> rows[] = {
        {"fireball", 3}, {"lightning", 3}, {"heal", 3}, {"sweep", 1}};
    CEffectManager& manager = CEffectManager::getInstance();
    manager.update(frameTime);
    while (manager.getItemCount() < effects) {
        const auto& [group, key] = rows[++turn % std::size(rows)];
        CEffectItem* item = CEffectItem::create(manager.getSkillEffectItem(group, key));
        item->setDestPos(placeOf(turn));
        item->toLoad(false, nullptr);
        item->playSkillTarget();
    }
    EffectFontManager& fonts = EffectFontManager::getInstance();
    fonts.UpdateHP(frameTime);
    for (int started = 0; started < 3 && EffectFontCache::getInstance().getUsedFonts().size() < numbers;
         ++started) {
        ++turn;
        fonts.hpChangeEffectEx(-1000 - turn, turn % 2, placeOf(turn), 0, turn % 8, false, false, true);
    }
}

// Milliseconds, once all pictures are loaded.
double measureFrames(void (*work)()) {
    for (int i = 0; i < 1500; ++i) {
        work();
        frame();
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    Stopwatch watch;
    for (int i = 0; i < 600; ++i) {
        watch.measure([work] {
            work();
            frame();
        });
    }
    return watch.median() * 1000;
}

void crowdedScreen(benchmark::State& state) {
    TemporaryFolder writable;
    enterWorld(writable);
    engine::Renderer& renderer = engine::Renderer::getInstance();
    renderer.setTexturesInBatch(16);
    for (auto _ : state) {
        const double empty = measureFrames([] {});
        state.counters["ms for effects and numbers"] = measureFrames(fight) - empty;
        addPlayers();
        state.counters["ms for 100 players"] = measureFrames(walk);
        renderer.setDrawing(true);
        frame();
        state.counters["draw calls"] = static_cast<double>(renderer.getDrawCalls());
    }
    leaveWorld();
}
BENCHMARK(crowdedScreen)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
