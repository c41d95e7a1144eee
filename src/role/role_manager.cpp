#include "role/role_manager.h"

RoleManager& RoleManager::getInstance() {
    static auto* instance = new RoleManager;
    return *instance;
}

void RoleManager::init(int64_t playerId) {
    m_localPlayer = engine::make<LocalPlayer>(playerId);
}

void RoleManager::destory() {
    m_roles.clear();
    m_localPlayer = nullptr;
}

void RoleManager::AddRole(Role* role) {
    m_roles[role->getID()] = role;
}

Role* RoleManager::findRoleOny(int64_t id) const {
    if (m_localPlayer && m_localPlayer->getID() == id) return m_localPlayer;
    auto found = m_roles.find(id);
    return found == m_roles.end() ? nullptr : found->second.get();
}

void RoleManager::SetMonsterDeadEffect(int64_t id, const Monster::DeathEffect& effect) {
    Role* role = findRoleOny(id);
    if (role && role->IsMonster())
        static_cast<Monster*>(role)->SetOtherDeadInfo(effect.name, effect.offset, effect.scale,
                                                      effect.hidesBody, effect.delay);
}

const ConfigTable::CreatureInfo& RoleManager::getCreatureInfo(unsigned int typeId) const {
    static const auto* unknown = new ConfigTable::CreatureInfo{};
    const ConfigTable::CreatureInfo* row = ConfigTable::CreatureInfoConfig::s_kInstance.Get(typeId);
    return row ? *row : *unknown;
}
