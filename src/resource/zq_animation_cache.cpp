/*
 * Passes jobs to three groups of threads and back. A job's doThreadWork() or doThreadDownLoad()
 * runs on a worker, and its doThreadPaint() is posted to the main loop. init() starts the threads
 * and has the main loop end them at closing; jobs added earlier wait in their queue. The lookups
 * beside this find map pictures, frame times and package frames by name or number.
 */
#include "resource/zq_animation_cache.h"

#include <cstdlib>

#include "base/lookup.h"
#include "config/tables.h"
#include "engine/log.h"
#include "engine/main_loop.h"
#include "resource/mini_map_asyn.h"
#include "resource/zpk_data.h"

static constexpr int decodeThreads = 1, downloadThreads = 4;

ZQAnimationCache& ZQAnimationCache::getInstance() {
    static auto* instance = new ZQAnimationCache;
    return *instance;
}

static void download(const stThreadWork& work) {
    work.instance->doThreadDownLoad();
}

ZQAnimationCache::ZQAnimationCache()
    : m_decoding(decodeThreads, [](const stThreadWork& work) { work.instance->doThreadWork(work.key); }),
      m_downloads(downloadThreads, download),
      m_mapDownloads(downloadThreads, download) {}

bool ZQAnimationCache::init() {
    m_ended = false;
    m_decoding.start();
    m_downloads.start();
    m_mapDownloads.start();
    engine::MainLoop::getInstance().atClose([this] { SetThreadEnd(); });
    return true;
}

void ZQAnimationCache::SetThreadEnd() {
    // Set first, so that a job still running can see it through EndThread() while end() waits for
    // that job.
    m_ended = true;
    m_decoding.end();
    m_downloads.end();
    m_mapDownloads.end();
}

void ZQAnimationCache::addThreadInstance(const std::string& key, CThreadInstance* job) {
    m_decoding.add({job, key});
}

void ZQAnimationCache::addThreadDownLoadZPK(const std::string& key, CThreadInstance* job) {
    m_downloads.add({job, key});
}

void ZQAnimationCache::addMapDownload(const std::string& key, CThreadInstance* job) {
    m_mapDownloads.add({job, key});
}

void ZQAnimationCache::addThreadPaintInstance(CThreadInstance* job) {
    // Only the pointer is captured, so the job must live until the main loop has run this.
    engine::MainLoop::getInstance().post([job] { job->doThreadPaint(); });
}

CMiniMapAsyn* ZQAnimationCache::getMiniMap(const std::string& mapName, int scale) {
    if (mapName.empty()) return nullptr;
    // The map "world" has the key "world" at scale 1 and "map/worldx4" at scale 4.
    auto& map = m_miniMaps[scale < 2 ? mapName : engine::format("map/%sx%d", mapName.c_str(), scale)];
    if (!map) map = std::make_unique<CMiniMapAsyn>(mapName, scale);
    map->tryAgain();
    return map.get();
}

void ZQAnimationCache::freeMinimap(const std::string& key) {
    auto found = m_miniMaps.find(key);
    // The entry stays, so pointers that getMiniMap() gave out remain valid.
    if (found != m_miniMaps.end()) found->second->free();
}

void ZQAnimationCache::freeUnusedMinimaps() {
    for (const auto& [key, map] : m_miniMaps) {
        if (!map->isShown()) map->free();
    }
}

void ZQAnimationCache::setServerID(const std::string& id) {
    // It becomes part of a file's name.
    bool isNumber = id.find_first_not_of("0123456789") == std::string::npos;
    // The second search refuses the empty text and one of zeros only, which both pass the first.
    // "007" is taken as it stands.
    if (isNumber && id.find_first_not_of('0') != std::string::npos) m_serverId = id;
}

// A text that doesn't begin with a number gives 0.
static int64_t numberOf(const std::string& text) {
    return std::strtoll(text.c_str(), nullptr, 10);
}

void ZQAnimationCache::InitAnimation() {
    // A second call replaces the table, and pointers from GetAnimationTime() end with the old
    // entries.
    m_animations.clear();
    for (const auto& row : ConfigTable::AnimationConfig::s_kInstance.rows()) {
        m_animations[numberOf(row.name)] = {row.name, row.time, row.kindadd};
    }
}

const stuCustomAnimation* ZQAnimationCache::GetAnimationTime(int64_t id) const {
    return base::findIn(m_animations, id);
}

const stuCustomAnimation* ZQAnimationCache::GetAnimationTime(const std::string& id) const {
    return GetAnimationTime(numberOf(id));
}

CZPKDataElement* ZQAnimationCache::searchZPKDataElement(const std::string& name) const {
    return CZPKDataMgr::hInstance().searchElementForName(numberOf(name));
}

QXSpriteFrame* ZQAnimationCache::createSpriteFrameZPK(const std::string& name) const {
    CZPKDataElement* element = searchZPKDataElement(name);
    return element ? element->getSpriteFrame() : nullptr;
}

void ZQAnimationCache::removeImageMemory(QXTexture2D* texture) {
    if (texture && texture->isStatusOK()) texture->clearMemory();
}
