// The registry itself: starting and stopping, its pools, and who is in it.
#include "role/role_manager.h"

#include "base/settings.h"
#include "engine/log.h"
#include "role/creature_info.h"
#include "role/gather.h"
#include "role/monster.h"
#include "role/name_mgr2.h"
#include "role/npc.h"
#include "role/pick_pet.h"
#include "role/role_proxy.h"
#include "skill/auto_game_set_mgr.h"
#include "social/chat_mgr.h"
#include "social/team_mgr.h"

using engine::Ref;

namespace {

template <class Creature>
Ref<Creature> build() {
    return Ref<Creature>::adopt(new Creature);
}

template <class Creature>
Creature* take(std::deque<Ref<Creature>>& pool) {
    // An empty pool builds one more, so the callers always get a creature.
    if (pool.empty()) pool.push_back(build<Creature>());
    Creature* creature = pool.front();
    // The pool's reference may be the only one, so another has to be taken before pop_front()
    // gives it up.
    creature->retain();
    engine::keepForFrame(creature);
    pool.pop_front();
    creature->setRoleActive(true);
    return creature;
}

// The one that came back last is taken first: its memory is still warm.
template <class Creature>
void park(std::deque<Ref<Creature>>& pool, Creature* creature) {
    creature->setRoleActive(false);
    pool.emplace_front(creature);
}

Role* roleIn(const RoleManager::Roles& roles, int64_t id) {
    auto found = roles.find(id);
    return found == roles.end() ? nullptr : found->second.get();
}

bool isSwitchedOn(int number) {
    // Any value other than 1 counts as off.
    return AutoGameSetMgr::getInstance().GetAutoGameFunEvent(number) == 1;
}

}  // namespace

RoleManager::RoleManager() = default;
RoleManager::~RoleManager() = default;

RoleManager& RoleManager::getInstance() {
    // The instance is never deleted, so it can still be used by whatever runs while the program
    // ends.
    static auto* instance = new RoleManager;
    return *instance;
}

// Starting and stopping.

void RoleManager::init(int64_t playerId) {
    // init() may be called repeatedly. This block runs only while the handlers are not started, so
    // a later call keeps the creatures and just adds what is missing below.
    if (!m_handlers.isStarted()) {
        freeAll();
        m_heads = {};
        m_setPassRole.clear();
        m_nSelectRoleID = m_nFindOutRoleID = m_nSavedTargetID = 0;
        m_mapRequested.clear();
        m_backColourIds.clear();
        m_pLocalPickPet = build<LocalPickPet>();
        listen();
        NameMgr2::getInstance().m_sigGuildName.connect(this, &RoleManager::onGetGuildName);
    }
    if (!m_pLocalPlayer) {
        m_pLocalPlayer = build<LocalPlayer>();
        m_pLocalPlayer->SetIsMy(true);
        m_pLocalPlayer->setAttribute(Attribute::sex, ClientCfg::getInstance().getInt("general", "Sex", 1));
    }
    // An id of 0 leaves the player's id as it is.
    if (playerId != 0) m_pLocalPlayer->setID(playerId);
    fillPools();
    readZorderData();
    initGradeInfo();
}

// Tops up each pool instead of adding a fixed number: one with 30 left gets 70 more. Proxies are
// not built ahead; take() makes them when needed.
void RoleManager::fillPools() {
    constexpr size_t readyOfEachKind = 100;
    auto fill = []<class Creature>(Pool<Creature>& pool) {
        while (pool.size() < readyOfEachKind) pool.push_back(build<Creature>());
    };
    fill(m_npcPool);
    fill(m_monsterPool);
    fill(m_pickPetPool);
    fill(m_gatherPool);
    fill(m_playerPool);
}

void RoleManager::destory() {
    // The pointers are cleared before the objects end, as a creature that goes may still ask for the own
    // role.
    std::exchange(m_pLocalPickPet, nullptr);
    // exchange() hands out the old reference as a temporary, which ends with the statement, when
    // the member is already null.
    std::exchange(m_pLocalPlayer, nullptr);
    // The same flag guards the connecting in init(), so the signal is disconnected only after it
    // was connected.
    if (m_handlers.isStarted()) {
        m_handlers.stop();
        NameMgr2::getInstance().m_sigGuildName.disconnect(this, &RoleManager::onGetGuildName);
    }
    m_mapGuildNameWait.clear();
    m_showQueue.clear();
    m_roleEffects.clear();
    m_nearPlayers.clear();
    m_heads.shortNumbers = false;
    m_nRideLoadMax = m_nRideLoaded = 0;
    m_knowsRideLevel = false;

    m_playerPool.clear();
    m_npcPool.clear();
    m_monsterPool.clear();
    m_pickPetPool.clear();
    m_gatherPool.clear();
    m_proxyPool.clear();
}

void RoleManager::freeAll() {
    clearAllRemote(true);
    std::exchange(m_pLocalPlayer, nullptr);
}

// Sends every creature that isWanted accepts back through recycle(), and takes its team buff away
// first.
template <class Wanted>
void RoleManager::recycleAll(Roles& roles, Wanted isWanted) {
    for (auto place = roles.begin(); place != roles.end();) {
        const int64_t id = place->first;
        if (isWanted(id, *place->second)) {
            TeamMgr::getInstance().RemoveRoleBuff(id);
            recycle(roles, place);
        }
        // No iterator is kept across recycle(), since it erases the entry and runs the creature's
        // own clean-up. The next one is found by id instead: after 5 in 3, 5, 9 comes 9, whether 5
        // is still there or not.
        place = roles.upper_bound(id);
    }
}

void RoleManager::clearAllRemote(bool all) {
    // Without "all", the dynamic creatures stay, and so do the waiting requests.
    auto goes = [all](int64_t, const Role& role) { return all || !role.isDynamic(); };
    recycleAll(m_mapProxy, goes);
    if (all) m_setPendingRequest.clear();
    recycleAll(m_mapRole, goes);
}

void RoleManager::clearAllRemotePlayer() {
    // Ids from 1 upwards are treated as players here. As the requests are sorted, one cut at 1
    // removes the same range from them.
    auto isPlayerId = [](int64_t id, const Role&) { return id >= 1; };
    recycleAll(m_mapProxy, isPlayerId);
    m_setPendingRequest.erase(m_setPendingRequest.lower_bound(1), m_setPendingRequest.end());
    recycleAll(m_mapRole, isPlayerId);
}

// Pools.

Player* RoleManager::newPlayer() {
    return take(m_playerPool);
}

NPC* RoleManager::newNPC() {
    return take(m_npcPool);
}

Monster* RoleManager::newMonster() {
    return take(m_monsterPool);
}

PickPet* RoleManager::newPickPet() {
    return take(m_pickPetPool);
}

Gather* RoleManager::newGather() {
    return take(m_gatherPool);
}

RoleProxy* RoleManager::newRoleProxy() {
    return take(m_proxyPool);
}

void RoleManager::removePlayer(Player* player) {
    // The own role belongs to m_pLocalPlayer and must not be handed out again as somebody else.
    if (player != m_pLocalPlayer) park(m_playerPool, player);
}

void RoleManager::removeNPC(NPC* npc) {
    park(m_npcPool, npc);
}

void RoleManager::removeMonster(Monster* monster) {
    park(m_monsterPool, monster);
}

void RoleManager::removePickPet(PickPet* pet) {
    if (pet != m_pLocalPickPet) park(m_pickPetPool, pet);
}

void RoleManager::removeGather(Gather* gather) {
    park(m_gatherPool, gather);
}

void RoleManager::removeRoleProxy(RoleProxy* proxy) {
    // Unlike the other kinds, proxies return to the back of their pool, so the one that has waited
    // longest is reused first.
    proxy->setRoleActive(false);
    m_proxyPool.emplace_back(proxy);
}

// Coming and going.

// A creature that is announced twice would stay on the screen for ever: the first goes back to its pool.
static auto placeOf(std::vector<std::pair<int64_t, Role*>>& roles, int64_t id) {
    // A binary search, which needs the list sorted by id. It gives the first entry not below the
    // id, possibly the end or another creature's, so callers have to compare unless they know the
    // id is in it.
    return std::partition_point(roles.begin(), roles.end(),
                                [id](const auto& entry) { return entry.first < id; });
}

void RoleManager::enter(Roles& roles, Role* role) {
    auto known = roles.find(role->getID());
    if (known != roles.end()) {
        engine::log("RoleManager: creature %lld is added twice", static_cast<long long>(role->getID()));
        // If the same object is added again it must stay, as recycling it would reset a creature
        // that is about to be entered.
        if (known->second != role) recycle(roles, known);
    }
    // Written by key, because recycle() has made the iterator "known" invalid.
    roles[role->getID()] = role;
    // Only m_mapRole has an update order. Each of its ids has exactly one entry there, which
    // recycle() relies on; the comparison below prevents a second one when the same object comes
    // again.
    if (&roles != &m_mapRole) return;
    const auto place = placeOf(m_updateOrder, role->getID());
    if (place == m_updateOrder.end() || place->first != role->getID())
        m_updateOrder.emplace(place, role->getID(), role);
}

void RoleManager::AddRole(Role* role) {
    enter(m_mapRole, role);
    if (role->IsPlayer()) {
        ChatMgr::getInstance().AddPlayerNameAndID(role->getID(), role->getName());
        role->SetSingleModeView(eCreatureType::player, isSwitchedOn(GameSwitch::simplePlayers));
    } else if (role->IsMonster()) {
        role->SetSingleModeView(eCreatureType::monster, isSwitchedOn(GameSwitch::simpleMonsters));
    }
    if (role->IsPlayer() || role->IsMonster()) {
        role->SetIsNewCreate(true);
        // Players and monsters start out hidden, and their ids wait in m_showQueue.
        role->setVisiable(false);
        m_showQueue.push_back(role->getID());
    }
    // While the own role is dead, a creature that is visible on arrival takes on the dead view at
    // once; one that already has it is passed over.
    if (isOwnRoleDead() && role->isVisible() && !role->IsPlayerDeadView()) {
        role->SetPlayerDeadView(true);
        AddBackColourRoleID(role->getID());
    }
}

bool RoleManager::isOwnRoleDead() const {
    // Without an own role the answer is no.
    return m_pLocalPlayer && m_pLocalPlayer->getAttribute(Attribute::dead) != 0;
}

void RoleManager::addProxy(Role* proxy) {
    enter(m_mapProxy, proxy);
}

void RoleManager::freeRole(int64_t id) {
    // The own role can't be freed this way, even if its id is passed.
    if (m_pLocalPlayer && id == m_pLocalPlayer->getID()) return;
    dropTarget(id);
    releaseProxy(id);
    // The request is dropped only for a creature that is in the map, so this has to be asked
    // before DelRoleForRomote() removes the entry.
    if (m_mapRole.contains(id)) m_setPendingRequest.erase(id);
    DelRoleForRomote(id);
}

void RoleManager::DelRoleForRomote(int64_t id) {
    // The buff goes even when the creature itself is unknown here.
    TeamMgr::getInstance().RemoveRoleBuff(id);
    auto found = m_mapRole.find(id);
    if (found == m_mapRole.end()) return;
    found->second->stopAni();
    recycle(m_mapRole, found);
}

void RoleManager::releaseProxy(int64_t id) {
    auto found = m_mapProxy.find(id);
    if (found != m_mapProxy.end()) recycle(m_mapProxy, found);
}

// The entry goes first, so that nobody finds the creature while it is being reset.
void RoleManager::recycle(Roles& roles, Roles::iterator place) {
    // This reference keeps the creature alive after its entry is erased, until RemoveFromCache()
    // is done. The update order has to be cleaned before roles.erase(), as it reads the id through
    // the iterator.
    const Ref<Role> role = std::move(place->second);
    if (&roles == &m_mapRole) m_updateOrder.erase(placeOf(m_updateOrder, place->first));
    roles.erase(place);
    role->RemoveFromCache();
}

// Finding.

Role* RoleManager::findRole(int64_t id, bool request, bool force) {
    // The own role is asked first, then the real creatures, then the proxies. A request is queued
    // only if no real creature was found, and with a proxy at hand only if forced.
    if (m_pLocalPlayer && m_pLocalPlayer->getID() == id) return m_pLocalPlayer;
    if (Role* role = roleIn(m_mapRole, id)) return role;
    Role* proxy = findProxy(id);
    if (request && (force || !proxy)) addRoleRequest(id);
    return proxy;
}

Role* RoleManager::findRoleOny(int64_t id) const {
    // Stricter than findRole(): 0 is nobody, a proxy doesn't count, and nothing is requested.
    if (id == 0) return nullptr;
    return id == getLocalPlayerID() ? m_pLocalPlayer.get() : roleIn(m_mapRole, id);
}

Role* RoleManager::findProxy(int64_t id) const {
    return roleIn(m_mapProxy, id);
}

std::map<int64_t, Role*> RoleManager::getAllRemoteRole() const {
    // The copy lets callers loop while creatures come and go, but its plain pointers keep none of
    // them alive.
    return {m_mapRole.begin(), m_mapRole.end()};
}

std::map<int64_t, Role*> RoleManager::getAllRemotePlayer() const {
    std::map<int64_t, Role*> players = getAllRemoteRole();
    std::erase_if(players, [](const auto& entry) { return !entry.second->IsPlayer(); });
    return players;
}

int RoleManager::getPlayerCount() const {
    auto isPlayer = [](const auto& entry) { return entry.second->IsPlayer(); };
    return static_cast<int>(std::count_if(m_mapRole.begin(), m_mapRole.end(), isPlayer));
}

// Requests.

void RoleManager::addRoleRequest(int64_t id) {
    // An id already in m_mapRequested is not queued a second time, even after its waiting entry
    // was taken, until cancelRoleRequest() forgets it.
    if (id != getLocalPlayerID() && m_mapRequested.emplace(id, 0.f).second) m_setPendingRequest.insert(id);
}

void RoleManager::cancelRoleRequest(int64_t id) {
    m_mapRequested.erase(id);
    m_setPendingRequest.erase(id);
}

// Nothing is sent: the server announces creatures unasked.
void RoleManager::sendRoleRequest() {
    // Limits the work of one call: 450 waiting ids are gone after three calls, the lowest first.
    constexpr int mostInAFrame = 200;
    for (int taken = 0; taken < mostInAFrame && !m_setPendingRequest.empty(); ++taken) {
        m_setPendingRequest.erase(m_setPendingRequest.begin());
    }
}

// Guild names.

std::string RoleManager::getGuildName(int64_t roleId, uint32_t guildId) {
    std::string name;
    if (NameMgr2::getInstance().queryGuildName(guildId, name)) return name;
    // The caller gets an empty name for now; onGetGuildName() comes back to this role when the
    // name arrives.
    m_mapGuildNameWait[guildId].insert(roleId);
    return {};
}

void RoleManager::onGetGuildName(uint32_t guildId, const std::string&) {
    // The waiting list is taken out of the map before the loop, so a getGuildName() call made
    // meanwhile can add to the map without disturbing it. Roles that have left by then are
    // skipped.
    auto waiting = m_mapGuildNameWait.extract(guildId);
    if (!waiting) return;
    for (int64_t id : waiting.mapped()) {
        if (Role* role = findRole(id)) role->setGuild(guildId);
    }
}

void RoleManager::updateRoleGuildName() {
    // This loops over the live map, so setGuild() must not add or remove creatures. Setting the id
    // a player already has is the same step that onGetGuildName() takes for a new name.
    for (const auto& [id, role] : m_mapRole) {
        if (role->IsPlayer()) role->setGuild(role->getGuildID());
    }
    if (m_pLocalPlayer) m_pLocalPlayer->setGuild(m_pLocalPlayer->getGuildID());
}
