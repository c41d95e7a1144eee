/*
 * Counts how many pictures in use come from each interface atlas, and unloads atlases whose count
 * has fallen to 0. A change of picture moves one use from the old atlas to the new one. An atlas
 * without uses is only noted in m_unused; DeleteUICache goes through these about every 30 seconds
 * and checks again whether they are needed. Time has to be fed to it through its parameter.
 */
#include "resource/ui_sprite_cache_manager.h"

#include <cstdlib>
#include <utility>

#include "config/tables.h"
#include "engine/frame_cache.h"
#include "engine/log.h"
#include "engine/texture_cache.h"
#include "resource/resours_load_mgr.h"

static constexpr float secondsBetweenClearings = 30;
static constexpr size_t digitsOfAtlas = 5;
static const std::set<int> keptAtlases{60001, 60029, 60039};  // of the windows that are always there

UISpriteCacheManager& UISpriteCacheManager::getInstance() {
    static auto* instance = new UISpriteCacheManager;
    return *instance;
}

void UISpriteCacheManager::AddUseCacheWithFileName(const std::string& oldPicture,
                                                   const std::string& newPicture) {
    const int oldAtlas = GetUIFileID(oldPicture), newAtlas = GetUIFileID(newPicture);
    // Two pictures of one atlas leave the count alone, so the atlas doesn't drop to 0 and get
    // noted as unused in between.
    if (oldAtlas == newAtlas) return;
    InitSkillEffectID();
    if (isCounted(oldAtlas)) DelUseCache(oldAtlas);
    if (isCounted(newAtlas)) AddUseCache(newAtlas);
}

void UISpriteCacheManager::DeleteUICache(float seconds) {
    m_elapsed += seconds;
    if (m_elapsed <= secondsBetweenClearings) return;
    m_elapsed = 0;
    // Takes the whole set and leaves an empty one. Atlases skipped below are thus forgotten too,
    // and return only when their count falls to 0 again. The clock is shared: an atlas left 29
    // seconds after the last clearing goes about a second later.
    for (int atlas : std::exchange(m_unused, {})) {
        // An atlas may have found new users since it was noted.
        if (m_uses.contains(atlas) || keptAtlases.contains(atlas)) continue;
        // A preloaded texture stays in memory anyway; forgetting it here would only have it read a second
        // time.
        const std::string picture = engine::format("rawImg/%d.pvr.ccz", atlas);
        if (ResoursLoadMgr::getInstance().keepsTexture(picture)) continue;
        engine::FrameCache::getInstance().unload(engine::format("rawImg/%d.plist", atlas));
        engine::TextureCache::getInstance().remove(picture);
    }
}

void UISpriteCacheManager::AddUseCache(int atlas) {
    ++m_uses[atlas];
}

void UISpriteCacheManager::DelUseCache(int atlas) {
    auto found = m_uses.find(atlas);
    // An atlas that was never counted is ignored, so the count can't go below 0.
    if (found == m_uses.end() || --found->second > 0) return;
    m_uses.erase(found);
    m_unused.insert(atlas);
}

// "6000101.png" gives 60001. Names of five characters or fewer give 0, as do those that don't
// begin with a number.
int UISpriteCacheManager::GetUIFileID(const std::string& picture) {
    return picture.size() > digitsOfAtlas ? std::atoi(picture.substr(0, digitsOfAtlas).c_str()) : 0;
}

void UISpriteCacheManager::InitSkillEffectID() {
    // Filled on the first call and then kept; while the table has no rows, each call looks again.
    if (!m_skillEffects.empty()) return;
    for (const auto& row : ConfigTable::SkillEffectConfig::s_kInstance.rows()) {
        m_skillEffects.insert(std::atoi(row.name.c_str()));
    }
}
