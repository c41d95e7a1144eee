/*
 * Two queues feed each other here: downloads wait in order of priority, and once a picture and its
 * list are both on the device, the picture joins the queue of loads. update takes one name a
 * second from that queue, and m_canLoad holds back the next until onPictureRead has run. The
 * texture is then kept in m_textures and its frames are read. m_wanted spans the time from the
 * request to a successful load, so a picture that failed stays in it. The preload rows are a
 * separate table, searched from the front, where the first match wins.
 */
#include "resource/resours_load_mgr.h"

#include <tinyxml2.h>

#include <algorithm>

#include "engine/files.h"
#include "engine/frame_cache.h"
#include "engine/log.h"
#include "engine/texture_cache.h"
#include "resource/game.h"

static constexpr float secondsBetweenLoads = 1;
static constexpr int mostDownloads = 10;
static constexpr int partWithSingleDefault = 5;

// Cuts at the first dot, so "60001.pvr.ccz" gives "60001"; a name without a dot comes back whole.
static std::string stemOf(const std::string& name) {
    return name.substr(0, name.find('.'));
}

// "rawImg/60001.plist" gives "60001". Without a slash, find returns npos, which plus 1 wraps to 0,
// so the first five characters are taken.
static std::string resourceOfPath(const std::string& name) {
    return name.substr(name.find('/') + 1, 5);
}

ResoursLoadMgr& ResoursLoadMgr::getInstance() {
    static auto* instance = new ResoursLoadMgr;
    return *instance;
}

ResoursLoadMgr::ResoursLoadMgr() : FileRequests(mostDownloads, mostDownloads) {}

void ResoursLoadMgr::update(float seconds) {
    m_elapsed += seconds;
    if (m_elapsed < secondsBetweenLoads) return;
    // Starts again from zero instead of keeping the remainder, so a long frame never leads to
    // several loads in a row.
    m_elapsed = 0;
    if (m_canLoad && !m_queue.empty()) {
        const std::string name = m_queue.front();
        m_queue.pop_front();
        // An empty name is dropped, but it uses up this second's turn.
        if (!name.empty()) LoadFile(name);
    }
    if (resource::game().isMapLoadFinish()) checkDownRes();
}

// Loading.

void ResoursLoadMgr::addTask(const std::string& name) {
    if (std::find(m_queue.begin(), m_queue.end(), name) == m_queue.end()) m_queue.push_back(name);
}

// Closes the gate for update and notes the name, since the callback receives the texture alone and
// finds the name in m_loading.
void ResoursLoadMgr::LoadFile(const std::string& name) {
    engine::log("ResoursLoadMgr::LoadFile file name is %s", name.c_str());
    m_canLoad = false;
    m_loading = name;
    engine::TextureCache::getInstance().loadInBackground(name, {this, &ResoursLoadMgr::onPictureRead});
}

void ResoursLoadMgr::onPictureRead(engine::Texture* texture) {
    // Opened on failure too; otherwise one unreadable picture would stop the queue for good.
    m_canLoad = true;
    if (!texture || m_loading.empty()) return;  // stays among the wanted ones, so that nobody tries it again
    removeFileItem(m_loading);
    saveTextureCache(m_loading, texture);
    // The frames refer to the texture, so their list is read after the picture has come.
    engine::FrameCache::getInstance().loadInBackground(stemOf(m_loading) + ".plist", texture, nullptr);
}

void ResoursLoadMgr::saveTextureCache(const std::string& name, engine::Texture* texture) {
    if (texture) m_textures.try_emplace(name, texture);
}

bool ResoursLoadMgr::checkFileHasLoading(const std::string& name) const {
    return std::find(m_wanted.begin(), m_wanted.end(), name) != m_wanted.end();
}

// Takes out one entry only. addFileItem doesn't look for duplicates, so a name added twice needs
// two removals.
void ResoursLoadMgr::removeFileItem(const std::string& name) {
    auto found = std::find(m_wanted.begin(), m_wanted.end(), name);
    if (found != m_wanted.end()) m_wanted.erase(found);
}

// Downloads.

void ResoursLoadMgr::addDownLoadTask(const std::string& name, int priority) {
    if (isExistRequest(name)) return;
    auto request = std::make_shared<HttpRequestObject>();
    request->url = getCorrectUrl(name);
    request->name = name;
    request->priority = priority;
    // Keeps m_waiting sorted from high to low. A new request goes before those of equal priority:
    // with 5, 3, 3 waiting, another 3 lands right behind the 5, so the latest of equals is sent
    // first.
    auto place = std::find_if(m_waiting.begin(), m_waiting.end(),
                              [priority](const auto& other) { return other->priority <= priority; });
    m_waiting.insert(place, std::move(request));
}

bool ResoursLoadMgr::getDownLoadStatus(const std::string& key) const {
    auto belongs = [&key](const auto& request) { return resourceOfPath(request->name) == key; };
    return std::any_of(m_sending.begin(), m_sending.end(), belongs) ||
           std::any_of(m_waiting.begin(), m_waiting.end(), belongs);
}

// Either file of a pair may arrive first. The first finds its partner missing and stops at the
// check of both; the second queues the picture. Files with other extensions are only recorded as
// downloaded.
void ResoursLoadMgr::onSuccess(const std::string& url, const std::string&, const std::string& name) {
    drop(getRequestObject(url));
    m_downloaded.insert(name);
    const std::string stem = stemOf(name), extension = name.substr(stem.size()), picture = stem + ".png";
    if (extension != ".plist" && extension != ".png") return;
    const engine::Files& files = engine::Files::getInstance();
    // A picture still among the wanted ones is queued or has failed already, so it isn't queued
    // again.
    if (!files.exists(picture) || !files.exists(stem + ".plist") || checkFileHasLoading(picture)) return;
    addFileItem(picture);
    addTask(picture);
}

void ResoursLoadMgr::onError(const std::string& url, int, const std::string& name, const std::string&) {
    drop(getRequestObject(url));
    // One failed file marks the whole resource, and a later success of another file doesn't take
    // the mark away.
    m_failed.insert(resourceOfPath(name));
}

// The list of what is loaded first.

void ResoursLoadMgr::readpreLoadInfo() {
    // Emptied before parsing, so after an unreadable file the list is empty, not the previous one.
    m_preloadList.clear();
    tinyxml2::XMLDocument document;
    document.Parse(engine::Files::getInstance().readText("preloadlist.xml").c_str());
    const tinyxml2::XMLElement* root = document.RootElement();
    if (document.Error() || !root) {
        engine::log("preloadlist.xml: %s", document.ErrorStr());
        return;
    }
    for (auto* row = root->FirstChildElement("preload"); row; row = row->NextSiblingElement("preload")) {
        const char* id = row->Attribute("id");
        // A missing number counts as 0 and a missing id as an empty text; the row is kept in both
        // cases.
        m_preloadList.push_back({id ? id : "", row->IntAttribute("picType"), row->IntAttribute("isMale"),
                                 row->IntAttribute("rolePart"), row->IntAttribute("roleType"),
                                 row->IntAttribute("isSingle")});
    }
}

// The result points into the vector itself, so it ends with the next change of the list.
template <class Condition>
static const loadItem* findRow(const std::vector<loadItem>& rows, Condition condition) {
    auto found = std::find_if(rows.begin(), rows.end(), condition);
    return found == rows.end() ? nullptr : &*found;
}

bool ResoursLoadMgr::isInPreLoad(const std::string& id) const {
    return findRow(m_preloadList, [&id](const loadItem& row) { return row.id == id; });
}

// Rows marked as single are passed over, except for the part partWithSingleDefault, where the
// first row of the right type is taken, single or not.
const loadItem* ResoursLoadMgr::GetDefaultConfig(int rolePart, int roleType) const {
    return findRow(m_preloadList, [=](const loadItem& row) {
        return row.rolePart == rolePart && row.roleType == roleType &&
               (!row.isSingle || rolePart == partWithSingleDefault);
    });
}

const loadItem* ResoursLoadMgr::GetSingleConfig(int rolePart, int roleType) const {
    return findRow(m_preloadList, [=](const loadItem& row) {
        return row.rolePart == rolePart && row.roleType == roleType && row.isSingle;
    });
}
