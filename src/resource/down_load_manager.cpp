/*
 * Asks the web for an atlas as two requests, the picture and its plist. ask answers at once when
 * both files are there; else it goes through fetch, as downloadAgain does in any case, and fetch
 * puts them into m_waiting. The timer or sendNow has the base class start them, and an arrival
 * ends in doCallback, which calls and then drops them. The lists share the request objects, so
 * clearing a callback works in each list that holds the request.
 */
#include "resource/down_load_manager.h"

#include <algorithm>
#include <utility>

#include "base/file_tools.h"
#include "engine/files.h"
#include "engine/frame_cache.h"
#include "engine/log.h"
#include "engine/main_loop.h"
#include "resource/game.h"

using engine::Files;

static constexpr int mostSending = 8, mostTransfers = 32;
static constexpr float secondsBetweenSends = 1;
static constexpr size_t digitsOfAtlas = 5;

// Cuts at the first dot, so "rawImg/60001.pvr.ccz" and "rawImg/60001.plist" both give
// "rawImg/60001". A name without a dot stays whole.
static std::string stemOf(const std::string& name) {
    return name.substr(0, name.find('.'));
}

static std::string pictureOf(const std::string& stem, bool pvr) {
    return stem + (pvr ? ".pvr.ccz" : ".png");
}

static bool isAtlasThere(const std::string& picture) {
    const Files& files = Files::getInstance();
    return files.exists(picture) && files.exists(stemOf(picture) + ".plist");
}

DownLoadManager* DownLoadManager::s_instance = nullptr;

DownLoadManager& DownLoadManager::sharedInstance() {
    if (!s_instance) s_instance = new DownLoadManager;
    return *s_instance;
}

void DownLoadManager::purgeInstance() {
    delete std::exchange(s_instance, nullptr);
}

DownLoadManager::DownLoadManager() : FileRequests(mostSending, mostTransfers) {
    engine::MainLoop::getInstance().getTimers().start(this, {this, &DownLoadManager::update},
                                                      secondsBetweenSends);
}

DownLoadManager::~DownLoadManager() {
    engine::MainLoop::getInstance().getTimers().stopAll(this);
}

// Asking.

void DownLoadManager::initWithUrl(const std::string& pictureId, const DownloadCallback& callback, bool pvr,
                                  bool sendNow) {
    if (pictureId.empty()) return;
    // The first five characters name the atlas: "6000123" gives "rawImg/60001.plist". A shorter id
    // is taken whole.
    const std::string atlas = "rawImg/" + pictureId.substr(0, digitsOfAtlas) + ".plist";
    ask(atlas, callback, pvr, sendNow, true);
}

void DownLoadManager::downloadImage(const std::string& atlas, const DownloadCallback& callback, bool pvr,
                                    bool sendNow) {
    if (!atlas.empty()) ask("rawImg/" + atlas, callback, pvr, sendNow, false);
}

void DownLoadManager::ask(const std::string& atlas, const DownloadCallback& callback, bool pvr, bool sendNow,
                          bool readPicture) {
    const std::string picture = pictureOf(stemOf(atlas), pvr);
    if (isAtlasThere(picture)) {
        const bool isRead = !readPicture || !callback || engine::FrameCache::getInstance().load(atlas);
        // Once only: the host's files may be damaged too.
        if (isRead || !m_replaced.insert(picture).second) return callback(getSavePath(atlas), atlas, true);
        engine::log("The atlas %s is damaged and is fetched anew", atlas.c_str());
        // Both go, as a failed read doesn't tell which one is damaged. m_replaced keeps the
        // picture's name, so if the new files can't be read either, the next ask calls back
        // instead of fetching without end.
        for (const std::string& name : {picture, atlas}) base::removeDamagedFile(name);
    }
    fetch(picture, callback, readPicture);
    // Starts whatever is due, not only these two, and without asking whether the map has loaded.
    if (sendNow) sendRequest();
}

void DownLoadManager::downloadAgain(const std::string& atlas, const DownloadCallback& callback, bool pvr) {
    // The name comes without "rawImg/". Nothing is sent here, so both files wait for the next
    // sendRequest.
    const std::string stem = "rawImg/" + stemOf(atlas), picture = pictureOf(stem, pvr);
    for (const std::string& name : {picture, stem + ".plist"}) base::noteDamagedFile(name);
    fetch(picture, callback, false);
}

void DownLoadManager::fetch(const std::string& picture, const DownloadCallback& callback, bool readPicture) {
    for (const std::string& name : {picture, stemOf(picture) + ".plist"}) {
        auto request = std::make_shared<HttpRequestObject>();
        request->url = getCorrectUrl(name);
        request->name = name;
        request->callback = callback;
        if (readPicture && callback) request->picture = picture;
        // The new request takes the place of the same one waiting out its delay, or the callback
        // would come twice for one file. An earlier one with notBefore 0 stays beside it.
        std::erase_if(m_waiting, [&request](const auto& earlier) {  // that was given up
            return earlier->notBefore > 0 && earlier->url == request->url &&
                   earlier->callback == request->callback;
        });
        m_waiting.push_back(std::move(request));
    }
}

bool DownLoadManager::addSpriteFramesWithFile(const std::string& name, bool present, bool pvr) {
    if (name.find('.') == std::string::npos) return false;
    const std::string stem = stemOf(name);
    if (!present && !isAtlasThere(pictureOf(stem, pvr))) return false;
    // The result of the read isn't passed on, so true doesn't tell whether the frames could be
    // read.
    engine::FrameCache::getInstance().load(stem + ".plist");
    return true;
}

// Withdrawing. A list that is being called back sees it too.

void DownLoadManager::clearAllRequestsForTarget(const engine::Object* target) {
    auto withdraw = [target](const auto& request) {
        if (!target || request->callback.getObject() != target) return false;
        request->callback = nullptr;
        return true;
    };
    // Those being sent lose only their callback and stay listed until the transfer ends. If it
    // fails, giveUp doesn't ask for them again.
    for (const auto& request : m_sending) withdraw(request);
    std::erase_if(m_waiting, withdraw);
}

void DownLoadManager::clearAllRequests() {
    for (List* list : {&m_sending, &m_waiting}) {
        // The callbacks are cleared first because doCallback may be walking its own copy of the
        // list, which dropAll doesn't reach.
        for (const auto& request : *list) request->callback = nullptr;
    }
    dropAll();
}

// Sending.

void DownLoadManager::update(float) {
    if (resource::game().isMapLoadFinish()) sendRequest();
}

bool DownLoadManager::hasRequestForTarget(const engine::Object* target) const {
    auto isItsOwn = [target](const auto& request) {
        // A given-up request keeps its notBefore even when it is sent again, so it doesn't count
        // here until resume has set that to 0.
        return request->notBefore == 0 && request->callback.getObject() == target;
    };
    return std::ranges::any_of(m_sending, isItsOwn) || std::ranges::any_of(m_waiting, isItsOwn);
}

void DownLoadManager::setConcurrentCount(int count) {
    if (count > 0) m_most = count;
}

void DownLoadManager::onHttpRequestCompleted(const engine::HttpResponse& response) {
    const std::string path = getSavePath(response.tag);
    if (response.success && !response.body.empty() && Files::getInstance().write(path, response.body)) {
        doCallback(response.url, path);
    } else {
        handleRequestFail(response.url);
    }
}

void DownLoadManager::onProgress(double total, double received, const std::string& url,
                                 const std::string& name) {
    m_progress = {total, received, name, url};
}

void DownLoadManager::onSuccess(const std::string& url, const std::string& path, const std::string& name) {
    m_progress = {100, 100, name, url};
    // A widget loads the frames in its callback. They are read before, off the main thread.
    for (const auto& request : getRequestObject(url)) {
        if (request->picture.empty() || !isAtlasThere(request->picture)) continue;
        // One read serves all requests for the address, which stay listed until doCallback drops
        // them. The instance is looked up again because this one may have been purged by then.
        engine::FrameCache::getInstance().loadInBackground(
            stemOf(request->picture) + ".plist", nullptr,
            [url, path](bool) { sharedInstance().doCallback(url, path); });
        return;
    }
    doCallback(url, path);
}

void DownLoadManager::onError(const std::string& url, int code, const std::string&, const std::string&) {
    giveUp(url, code);
}

void DownLoadManager::doCallback(const std::string& url, const std::string& path) {
    // A copy, as a callback may ask or withdraw and so change the lists. Only what the copy holds
    // is dropped, so a request made meanwhile for the same address stays.
    const List requests = getRequestObject(url);
    for (const auto& request : requests) request->callback(path, request->name, false);
    drop(requests);
}
