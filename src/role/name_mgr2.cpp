/*
 * Answers name lookups from two maps and queues an unknown id until a message from the server
 * brings its name. The handlers registered in the constructor store a name before they raise the
 * signal, so a listener that queries at once already finds it. `update` works off both queues and
 * must be called regularly, or no guild request leaves the client.
 */
#include "role/name_mgr2.h"

#include <algorithm>

#include "base/player_text.h"
#include "proto/Game_Other.pb.h"
#include "proto/Game_guild.pb.h"

NameMgr2& NameMgr2::getInstance() {
    static auto* instance = new NameMgr2;
    return *instance;
}

NameMgr2::NameMgr2() {
    m_handlers.start(this, {{ID_COMMAND_Other_RoleGetSomeName, &NameMgr2::onGetSomeNames},
                            {ID_COMMAND_Other_GetGuildName, &NameMgr2::onGetGuildNames}});
}

static bool lookUp(const std::map<uint32_t, std::string>& names, uint32_t id, std::string& name) {
    auto found = names.find(id);
    if (found != names.end()) name = found->second;
    return found != names.end();
}

static void addOnce(std::deque<uint32_t>& waiting, uint32_t id) {
    if (std::find(waiting.begin(), waiting.end(), id) == waiting.end()) waiting.push_back(id);
}

bool NameMgr2::queryName(uint32_t id, std::string& name) {
    if (lookUp(m_mapRoleName, id, name)) return true;
    // Id 0 is not queued for roles, though a lookup of it still answers false.
    if (id != 0) addOnce(m_listRoleAsk, id);
    return false;
}

bool NameMgr2::queryGuildName(uint32_t id, std::string& name) {
    if (lookUp(m_mapGuildName, id, name)) return true;
    addOnce(m_listGuildAsk, id);
    return false;
}

bool NameMgr2::QueryID(uint32_t& id, const std::string& name) const {
    // The map is ordered by id, so this linear search meets the smallest matching id first. `id`
    // stays untouched when nothing matches.
    auto found = std::find_if(m_mapRoleName.begin(), m_mapRoleName.end(),
                              [&](const auto& role) { return role.second == name; });
    if (found != m_mapRoleName.end()) id = found->first;
    return found != m_mapRoleName.end();
}

void NameMgr2::update(float) {
    constexpr size_t rolesAtOnce = 50;
    // Waiting role ids are dropped, at most 50 a call: 120 shrink to 70, then 20, then 0. The
    // `min` keeps the end iterator inside a shorter queue.
    m_listRoleAsk.erase(m_listRoleAsk.begin(),
                        m_listRoleAsk.begin() + std::min(rolesAtOnce, m_listRoleAsk.size()));
    if (m_listGuildAsk.empty()) return;
    SIC_GUILD_GetName request;
    request.set_dw_guildid(m_listGuildAsk.front());
    m_listGuildAsk.pop_front();
    net::send(ID_COMMAND_GUILD_C_GetName, request);
}

void NameMgr2::onGetSomeNames(const SIS_Other_RoleGetSomeName& message) {
    for (const st_RoleIDName& role : message.s_idname()) {
        const auto id = static_cast<uint32_t>(role.dw_id());
        const std::string name = base::plainName(role.w_name());
        // An empty role name is not stored, so `queryName` keeps answering false for that id.
        if (name.empty()) continue;
        m_mapRoleName[id] = name;
        m_sigRoleName(id, name);
    }
}

void NameMgr2::onGetGuildNames(const SIS_Other_GetGuildName& message) {
    const std::string name = base::plainName(message.w_guildname());
    // An empty guild name is stored too; from then on `queryGuildName` answers true and queues the
    // id no more.
    m_mapGuildName[message.dw_guildid()] = name;
    m_sigGuildName(message.dw_guildid(), name);
}
