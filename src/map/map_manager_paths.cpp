// Ways on the current map, and the travel to a place on any map.
#include "map/map_manager_state.h"
#include "play/auto_action_mgr.h"
#include "resource/zq_animation_cache.h"
#include "role/role_manager.h"

// One walker's searches.

static void search(PathFinder& finder, const PathFinder::Blocks& blocks, stuFinderAStar& job) {
    // A cell whose number lies outside the map stands for the map's last cell.
    const ZMPAreaZone& zone = finder.getZone();
    // Only the cell's number is tested, not its column: with 10 columns and 50 cells, (3, 7) has
    // number 73 and becomes 49, cell (9, 4), while (12, 1) has number 22 and becomes (2, 2).
    const auto onMap = [&](const ZVMapPoint& cell) {
        int64_t number = cell.x + int64_t(cell.y) * zone.columns;
        if (number < 0 || number >= zone.cellCount()) number = zone.cellCount() - 1;
        return ZVMapPoint(static_cast<int>(number % zone.columns), static_cast<int>(number / zone.columns));
    };
    const bool found = finder.route(onMap(job.start), onMap(job.end), job.path, blocks);
    job.result = found ? stuFinderAStar::succeeded : stuFinderAStar::failed;
    if (!found) job.path.clear();
}

// Leaves m_state alone, as a worker may still be on the job. That job runs to its end, and isBusy
// then drops its result.
void PathSearch::forget() {
    m_answer.result = stuFinderAStar::none;
    m_wantsWorkersAnswer = false;
}

// Also collects the worker's result, so call it before answerFor. The state is read once: a second
// read could find a job just done and set it idle without taking its answer.
bool PathSearch::isBusy() {
    const State state = m_state;
    m_isAnswerNew = state == State::done && m_wantsWorkersAnswer;
    if (m_isAnswerNew) m_answer = std::move(m_job);
    if (state == State::done) m_state = State::idle;
    return state == State::queued;
}

stuFinderAStar* PathSearch::answerFor(const ZVMapPoint& start, const ZVMapPoint& end) {
    const bool fits =
        m_answer.result != stuFinderAStar::none && m_answer.start == start && m_answer.end == end;
    return fits ? &m_answer : nullptr;
}

// Call it only after isBusy has returned false, as the worker uses m_finder, m_blocks and m_job
// while a job is queued.
void PathSearch::queue(std::shared_ptr<PathFinder> finder, const ZVMapPoint& start, const ZVMapPoint& end,
                       PathFinder::Blocks blocks) {
    forget();
    m_wantsWorkersAnswer = true;
    m_finder = std::move(finder);
    m_blocks = std::move(blocks);
    m_job = {start, end, {}, stuFinderAStar::none};
    // Set after the job is filled in, because doThreadWork starts on seeing this state.
    m_state = State::queued;
    ZQAnimationCache::getInstance().addThreadInstance(m_key, this);
}

// Works on m_answer and not on m_job, so a queued job can go on beside it. Without a finder the
// result stays none, which answerFor never hands out.
stuFinderAStar& PathSearch::searchNow(PathFinder* finder, const ZVMapPoint& start, const ZVMapPoint& end,
                                      const PathFinder::Blocks& blocks) {
    forget();
    m_answer = {start, end, {}, stuFinderAStar::none};
    if (finder) search(*finder, blocks, m_answer);
    return m_answer;
}

bool PathSearch::doThreadWork(const std::string& key) {
    if (key != m_key || m_state != State::queued) return false;
    // The exchange holds the finder until the search is over, then lets go of it, so no finished
    // job keeps one alive.
    search(*std::exchange(m_finder, nullptr), m_blocks, m_job);
    m_state = State::done;
    return true;
}

// The player's and the pet's.

// A route must avoid all that refuses a step, or the player would stand before it and find the same route
// again.
static bool standsInTheWay(const MapManager& map, const Role& role, bool throughCreatures) {
    const bool isFixture = role.isRock() || !(role.IsPlayer() || role.IsMonster());
    // Where both kinds can be crossed, an NPC blocks even when dead, and another fixture only on a
    // cell the map calls blocked.
    if (map.canCrossPlayers() && map.canCrossMonsters())
        return role.isNPC() || (isFixture && !throughCreatures && map.isBlock(role.getRoleRealMapPoint()));
    if (role.isDead() || !role.isBlock()) return false;
    if (isFixture) return true;
    const bool crossed = role.IsPlayer() ? map.canCrossPlayers() : map.canCrossMonsters();
    // Where players can be crossed but monsters can't, a living, blocking monster is avoided,
    // unless the caller goes through creatures or it stands on a free-run cell.
    return !crossed && !throughCreatures && !map.isFreeRun(role.getRoleRealMapPoint());
}

// The finder never counts the end as blocked, whoever stands there.
static PathFinder::Blocks gatherBlocks(const MapManager& map, bool throughCreatures) {
    PathFinder::Blocks blocks;
    for (const auto& [id, role] : RoleManager::getInstance().getRoles()) {
        if (standsInTheWay(map, *role, throughCreatures))
            blocks.insert(PathFinder::keyOf(role->getRoleRealMapPoint()));
    }
    constexpr size_t mostAvoidedCells = 4;  // then automatic fighting starts afresh
    AutoActionMgr& automatic = AutoActionMgr::getInstance();
    for (const ZVMapPoint& cell : automatic.GetTempBlock()) blocks.insert(PathFinder::keyOf(cell));
    // Cleared after its cells were copied: the search that finds four still avoids them, and the
    // next starts with none.
    if (automatic.GetTempBlock().size() >= mostAvoidedCells) automatic.ClearTempBlock();
    return blocks;
}

// The answer "no way" is handed out once; after that the way is searched again, as the creatures that blocked
// it may have moved on.
static stuFinderAStar* usableAnswer(PathSearch& search, const ZVMapPoint& start, const ZVMapPoint& end) {
    stuFinderAStar* answer = search.answerFor(start, end);
    return answer && (start == end || !answer->path.empty() || search.isAnswerNew()) ? answer : nullptr;
}

// Null means no answer yet. The first call queues the search, and a later call with the same cells
// collects the result; other cells start a new search. Force only the first call, as each forced
// one disowns the job queued before it.
stuFinderAStar* MapManager::findPathThread(const ZVMapPoint& start, const ZVMapPoint& end, bool force,
                                           bool throughCreatures) {
    PathSearch& search = m_state->playerSearch;
    if (force) search.forget();
    if (search.isBusy()) return nullptr;
    if (stuFinderAStar* answer = usableAnswer(search, start, end)) return answer;
    if (isMapLoaded())
        search.queue(m_map->getPlayerFinder(), start, end, gatherBlocks(*this, throughCreatures));
    return nullptr;
}

stuFinderAStar* MapManager::findPathDirect(const ZVMapPoint& start, const ZVMapPoint& end, bool force,
                                           bool throughCreatures) {
    PathSearch& search = m_state->playerSearch;
    if (force) search.forget();
    const bool busy = search.isBusy();
    if (stuFinderAStar* answer = usableAnswer(search, start, end)) return answer;
    if (!isMapLoaded()) return &search.searchNow(nullptr, start, end, {});
    // A queued job may be using the player's finder on the worker thread, so this search then
    // takes another one.
    PathFinder* finder = busy ? m_map->getWindowFinder() : m_map->getPlayerFinder().get();
    return &search.searchNow(finder, start, end, gatherBlocks(*this, throughCreatures));
}

stuFinderAStar* MapManager::PickPetFindPathThread(const ZVMapPoint& start, const ZVMapPoint& end,
                                                  bool force) {
    PathSearch& search = m_state->pickPetSearch;
    if (force) search.forget();
    if (search.isBusy()) return nullptr;
    // Unlike the player's, a failed answer is handed out again for the same two cells until it is
    // forgotten or replaced.
    if (stuFinderAStar* answer = search.answerFor(start, end)) return answer;
    if (isMapLoaded()) search.queue(m_map->getPickPetFinder(), start, end, {});
    return nullptr;
}

void MapManager::reloadAstarFinder() {
    m_state->playerSearch.forget();
}

void MapManager::reloadPickPetAstarFinder() {
    m_state->pickPetSearch.forget();
}

void MapManager::removeBegin(std::vector<ZVMapPoint>& path, const ZVMapPoint& cell) {
    if (!path.empty() && path.front() == cell) path.erase(path.begin());
}

void MapManager::removeEnd(std::vector<ZVMapPoint>& path, const ZVMapPoint& cell) {
    if (!path.empty() && path.back() == cell) path.pop_back();
}

// Travel.

bool MapManager::AutoFindMap(const std::string& mapKey, const ZVMapPoint& cell, TravelEnded ended) {
    return AutoFindMap(mapKey, cell, std::move(ended), m_state->travel.value);
}

bool MapManager::AutoFindMap(const std::string& mapKey, const ZVMapPoint&, TravelEnded ended, int value) {
    m_state->travel = {true, mapKey, std::move(ended), value};
    return false;
}

void MapManager::StopMove(int reason) {
    if (reason == 0 && isMapName(m_state->travel.mapKey)) AutoStop(reason);
}

// The function may start the next travel.
void MapManager::AutoStop(int reason) {
    if (!m_state->travel.active) return;
    // The record is emptied before the call; emptied afterwards, it would wipe out a travel the
    // function had just begun.
    const State::Travel travel = std::exchange(m_state->travel, {});
    if (travel.ended) travel.ended(reason, travel.value);
}

void MapManager::SetAutoFindMap(bool on) {
    // Only the flag changes: switched off, the travel keeps its key and function, but AutoStop no
    // longer calls that function.
    m_state->travel.active = on;
}

void MapManager::onOpenNewMapCallback() {
    if (LocalPlayer* player = RoleManager::getInstance().getLocalPlayer()) player->initGreyShader();
}
