/*
 * Connects the options of one NPC script, 1218001, with the marriage requests of SocialMgr, which
 * are without effect there. doTransScript notes whether that script is open, and onSelect ignores
 * picks otherwise.
 */
#include "social/marry_mgr.h"

#include "social/social_mgr.h"

MarryMgr& MarryMgr::getInstance() {
    static auto* instance = new MarryMgr;
    return *instance;
}

void MarryMgr::doTransScript(uint32_t scriptId, uint32_t) {
    constexpr uint32_t marriageScript = 1218001;
    m_isOpen = scriptId == marriageScript;
}

void MarryMgr::onSelect(uint32_t option) {
    enum Option { propose, divorce, takeReward };
    if (!m_isOpen) return;
    SocialMgr& social = SocialMgr::getInstance();
    if (option == propose) social.MalePropose();
    if (option == divorce) social.PlayerDivorce();
    if (option == takeReward) social.GetQbjjReward();
}
