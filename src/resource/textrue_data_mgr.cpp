/*
 * Atlases are made on first request and stay in the map; only their textures come and go. When an
 * atlas loses its last user it enters m_unused with a countdown, and a new user takes it out
 * again. Each update first gives back what has run out and then starts at most one load from
 * m_queue. The gate m_canLoad closes when a load starts and opens when the receiver calls
 * setCanLoad. Resources made of several atlases are tracked separately by the first five
 * characters of the names.
 */
#include "resource/textrue_data_mgr.h"

#include "engine/log.h"
#include "engine/texture_cache.h"
#include "resource/game.h"

static constexpr float secondsUnused = 60;
static constexpr int releasesAtOnce = 8;

static std::string resourceOfAtlas(const std::string& name) {
    return name.substr(0, 5);
}

CTextrueDataMgr& CTextrueDataMgr::getInstance() {
    static auto* instance = new CTextrueDataMgr;
    return *instance;
}

CTextureData* CTextrueDataMgr::GetTextureData(const std::string& name, int kind, bool big) {
    // The lookup creates an empty entry for a new name, which is filled at once; later calls
    // ignore kind and big.
    auto& atlas = _mapAllTextureData[name];
    if (!atlas) atlas = CTextureData::create(name, kind, big);
    return atlas;
}

CTextureData* CTextrueDataMgr::GetTextureDataByKey(const std::string& name) const {
    auto found = _mapAllTextureData.find(name);
    return found == _mapAllTextureData.end() ? nullptr : found->second;
}

void CTextrueDataMgr::update(float seconds) {
    releaseUnused(seconds);
    loadNext();
}

// Only lifts the block on asking: nothing is fetched until LoadTextrue is called again, and that
// still skips atlases with pixels.
void CTextrueDataMgr::ResetAllTextureSendRequest() {
    for (const auto& [name, atlas] : _mapAllTextureData) atlas->SetSendRequestState(false);
}

// Loading.

void CTextrueDataMgr::addTask(const std::string& file, const Loaded& loaded) {
    // A file already in the queue keeps its first receiver, and the new one is dropped.
    m_queue.try_emplace(file, loaded);
}

void CTextrueDataMgr::LoadFile(const std::string& file, const Loaded& loaded) {
    // Closed before the call, so that a receiver's setCanLoad(true) always comes after it.
    m_canLoad = false;
    engine::TextureCache::getInstance().loadInBackground(file, loaded);
}

void CTextrueDataMgr::loadNext() {
    if (!m_canLoad || m_queue.empty()) return;
    // The task leaves the queue before it starts, so its receiver may add the same file anew.
    auto task = m_queue.extract(m_queue.begin());
    if (!task.key().empty()) LoadFile(task.key(), task.mapped());
}

// Giving back.

void CTextrueDataMgr::addTextureData(CTextureData* atlas) {
    m_unused.erase(atlas->getName());
}

void CTextrueDataMgr::freeTextureData(CTextureData* atlas, bool atOnce) {
    // Overwrites a countdown that is already running. With 0 the texture goes in the next update
    // in which time passes, not within this call.
    if (atlas->getCurRef() == 0) m_unused[atlas->getName()] = atOnce ? 0 : secondsUnused;
}

void CTextrueDataMgr::releaseUnused(float seconds) {
    for (auto entry = m_unused.begin(); entry != m_unused.end();) {
        auto& [name, countdown] = *entry;
        // Also counts down atlases that turn out to be in use below; those get a full 60 seconds
        // more before the next try.
        countdown -= seconds;
        if (countdown >= 0) {
            ++entry;
            continue;
        }
        // Never null: the names in m_unused come from atlases of this map, and the map doesn't
        // lose any.
        CTextureData* atlas = GetTextureDataByKey(name);
        if (atlas->isTexture2DUsed()) {
            engine::log("can not release texture %s!", name.c_str());
            countdown = secondsUnused;
            ++entry;
            continue;
        }
        atlas->releaseTextrue2D();
        entry = m_unused.erase(entry);
        // The count carries over from frame to frame: after 5 releases in one frame, the third in
        // the next ends the pass. Entries behind that point aren't counted down in this frame.
        if (++m_released == releasesAtOnce) {
            m_released = 0;
            return;
        }
    }
}

// Resources of several atlases.

void CTextrueDataMgr::insertBigFile(const std::string& name) {
    const std::string key = resourceOfAtlas(name);
    auto& names = m_bigFiles[key];
    const bool isNew = names.empty();
    names.insert(name);
    // Only the first atlas of a resource changes the grade; more of the same resource just join
    // its set.
    if (!isNew) return;
    m_remain.erase(key);
    refreshGrade();
}

void CTextrueDataMgr::removeBigFileByName(const std::string& name, bool atOnce) {
    const std::string key = resourceOfAtlas(name);
    auto found = m_bigFiles.find(key);
    if (found == m_bigFiles.end()) return;
    found->second.erase(name);
    // While other atlases of the resource are in use, the resource stays.
    if (!found->second.empty()) return;
    m_bigFiles.erase(found);
    if (atOnce) {
        m_remain.insert(key);
    } else {
        m_remain.erase(key);
    }
    refreshGrade();
}

void CTextrueDataMgr::checkHasInRemain(const std::string& keyName) {
    // The map is sorted, so names with the same beginning are neighbours: for "20402" the walk
    // covers "2040201.png" and "2040202.png" and ends at "2040301.png". A single one that still
    // has its texture keeps the resource in m_remain.
    auto atlas = _mapAllTextureData.lower_bound(keyName);
    for (; atlas != _mapAllTextureData.end() && atlas->first.starts_with(keyName); ++atlas) {
        if (atlas->second->getKeyName() == keyName && atlas->second->getPublicTextCount() > 0) return;
    }
    m_remain.erase(keyName);
    refreshGrade();
}

// The grade is always 1: the players' wings and shadows give way to their default looks.
void CTextrueDataMgr::refreshGrade() {
    resource::game().setRoleMemoryStrategy(1);
}
