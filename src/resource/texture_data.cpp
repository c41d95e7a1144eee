/*
 * An atlas passes from request to download, to reading its list on a worker, to the picture queue
 * of CTextrueDataMgr, and ends in onPictureRead with texture and list together. m_requested and
 * m_isLoading keep each stage from starting twice, and they must be reset wherever a load ends
 * early or the texture goes. Frames are made from the list on demand or, for players and monsters,
 * by a timer. The count of users decides when the manager may call releaseTextrue2D, which clears
 * the way for a new load.
 */
#include "resource/texture_data.h"

#include <utility>

#include "engine/files.h"
#include "engine/frame_cache.h"
#include "engine/log.h"
#include "engine/main_loop.h"
#include "engine/task_pool.h"
#include "engine/texture_cache.h"
#include "resource/down_load_manager.h"
#include "resource/textrue_data_mgr.h"

static constexpr int directions = 8;
static constexpr size_t directionPrefix = 8;  // of a frame's name: resource, action and direction

bool CTextureData::init(const std::string& name, int kind, bool big) {
    m_name = name;
    m_keyName = name.substr(0, 5);
    m_kind = kind;
    m_big = big;
    return true;
}

// Users.

void CTextureData::addRef(bool load) {
    if (m_users++ == 0) {
        // A request that was stopped or failed would otherwise leave m_requested set, and
        // LoadTextrue would do nothing for the new user.
        if (!isOnItsWay()) m_requested = false;  // it may have been given up
        CTextrueDataMgr::getInstance().addTextureData(this);
        if (m_big) CTextrueDataMgr::getInstance().insertBigFile(m_name);
    }
    if (load) LoadTextrue();
}

void CTextureData::subRef(bool atOnce) {
    m_releasePending = false;
    // A call without users is ignored, since the unsigned count would wrap around. The count must
    // be 0 before freeTextureData runs, because that checks it.
    if (m_users == 0 || --m_users > 0) return;
    CTextrueDataMgr::getInstance().freeTextureData(this, atOnce);
    if (m_big) CTextrueDataMgr::getInstance().removeBigFileByName(m_name, atOnce);
}

// Stops downloads only; a read that has begun goes on. m_requested is reset so that LoadTextrue
// can ask again if the user stays.
void CTextureData::toRelease() {
    m_releasePending = true;
    stopDownloadTask();
    m_requested = false;
}

void CTextureData::stopDownloadTask() {
    DownLoadManager::sharedInstance().clearAllRequestsForTarget(this);
}

// Loading: the files come to the device, then the list of frames is read, then the picture.

void CTextureData::LoadTextrue() {
    // The flag is set in the same step as it is tested, and stays set after success and failure
    // alike.
    if (isStatusOK() || std::exchange(m_requested, true)) return;
    m_arrived.clear();
    DownLoadManager::sharedInstance().downloadImage(m_name, {this, &CTextureData::downloadFinished}, false);
}

// When the picture or its list was missing, both are fetched. Loading waits for both, since a new one doesn't
// fit an old one.
void CTextureData::downloadFinished(const std::string&, const std::string& name, bool present) {
    const std::string stem = name.substr(0, name.find('.'));
    const std::string picture = stem + ".png", list = stem + ".plist";
    m_arrived.insert(name);
    // A file that was present lets reading start at once. Otherwise the first call, say for
    // "2040201.png", only records it, and the call for "2040201.plist" goes on.
    if (!present && !(m_arrived.contains(picture) && m_arrived.contains(list))) return;
    // The picture and its list may both report; only the first to get here starts the reading.
    if (std::exchange(m_isLoading, true)) return;

    auto read = std::make_shared<engine::PropertyList>();
    engine::TaskPool::getInstance().run(
        engine::TaskPool::Kind::pictures,
        [read, list] {
            *read = engine::PropertyList::load(list);
            engine::FrameCache::enterAliases(*read);
        },
        [atlas = engine::Ref<CTextureData>(this), read, picture] {
            // A list that is missing or unreadable shows up as one without frames.
            if ((*read)["frames"].isEmpty()) return atlas->replaceDamagedFiles();
            CTextrueDataMgr::getInstance().addTask(
                picture, [atlas, read](engine::Texture* texture) { atlas->onPictureRead(texture, *read); });
        });
}

// Once only: the host's files may be damaged too.
void CTextureData::replaceDamagedFiles() {
    engine::log("CTextureData %s is not exsist!", m_name.c_str());
    // Reset before fetching again, or downloadFinished would turn the new files away.
    m_isLoading = false;
    if (std::exchange(m_replaced, true)) return;
    // Forgets the old arrivals, so that both new files are waited for.
    m_arrived.clear();
    DownLoadManager::sharedInstance().downloadAgain(m_name, {this, &CTextureData::downloadFinished}, false);
}

void CTextureData::onPictureRead(engine::Texture* texture, engine::PropertyList& list) {
    m_isLoading = false;
    // Comes before the check for failure, since the manager loads no other picture until it is
    // called.
    CTextrueDataMgr::getInstance().setCanLoad(true);
    if (!texture) return replaceDamagedFiles();
    // Frames of an earlier texture must go before the new one takes its place; this also sets the
    // count of directions back to 0.
    clearSpriteFrame();
    m_texture = texture;
    m_list = std::move(list);
    engine::TextureCache::getInstance().remove(texture);  // so that this atlas alone decides when it goes
    // The countdown may have run out while nothing was loaded, so it is started again; otherwise
    // the texture would stay without users.
    if (m_users == 0) CTextrueDataMgr::getInstance().freeTextureData(this, false);  // all left meanwhile
    if (m_kind == player || m_kind == monster) {
        engine::MainLoop::getInstance().getTimers().start(this, {this, &CTextureData::updateFrame}, 1 / 60.f);
    }
}

bool CTextureData::isStatusOK() const {
    return m_texture && m_texture->hasPixels();
}

bool CTextureData::isCanPaint() const {
    return m_texture && ((m_kind != player && m_kind != monster) || m_frameStep == directions);
}

bool CTextureData::isOnItsWay() const {
    return !isStatusOK() && (m_isLoading || DownLoadManager::sharedInstance().hasRequestForTarget(this));
}

// Frames.

void CTextureData::updateFrame(float) {
    const std::string prefix = m_name.substr(0, m_name.rfind('.')) + std::to_string(m_frameStep);
    const auto& entries = m_list["frames"].getDictionary();
    for (auto entry = entries.lower_bound(prefix);
         entry != entries.end() && entry->first.compare(0, directionPrefix, prefix) == 0; ++entry) {
        getFrameByName(entry->first);
    }
    if (++m_frameStep == directions) engine::MainLoop::getInstance().getTimers().stopAll(this);
}

engine::Frame* CTextureData::getFrameByName(const std::string& name) {
    auto known = m_frames.find(name);
    if (known != m_frames.end()) return known->second;
    const engine::PropertyList& entry = m_list["frames"][name];
    // A failed lookup isn't remembered, so the same name can succeed once the atlas is loaded.
    if (!m_texture || entry.isEmpty()) return nullptr;
    engine::Frame* frame = engine::Frame::create(m_texture, entry, m_list["metadata"]["format"].getInt());
    if (frame) m_frames[name] = frame;
    return frame;
}

void CTextureData::clearSpriteFrame() {
    engine::MainLoop::getInstance().getTimers().stopAll(this);
    m_frames.clear();
    m_frameStep = 0;
}

// Giving back.

bool CTextureData::isTexture2DUsed() const {
    // The atlas holds one reference and each of its frames another: with 20 frames, 21 are its own
    // and a 22nd means that somebody else uses the texture. This relies on onPictureRead having
    // taken it out of the texture cache.
    const size_t own = 1 + m_frames.size();
    return m_texture && static_cast<size_t>(m_texture->getReferenceCount()) > own;
}

void CTextureData::releaseTextrue2D() {
    if (isTexture2DUsed()) return;
    stopDownloadTask();  // it may not have come yet
    clearSpriteFrame();
    m_texture = nullptr;
    // Lets the next LoadTextrue start from the beginning.
    m_requested = false;
    // Thousands of small texts, which would take too long on the main thread.
    engine::TaskPool::getInstance().run(
        engine::TaskPool::Kind::pictures,
        [list = std::make_shared<engine::PropertyList>(std::exchange(m_list, {}))] { *list = {}; });
}
