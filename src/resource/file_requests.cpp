/*
 * Moves requests between two lists, m_waiting and m_sending. startWaiting hands their addresses to
 * the downloader, whose reports go to the derived class. That class must drop what has arrived and
 * pass failures to giveUp, which puts back what may still come, with a time in notBefore. pause
 * and dropAll end running transfers by replacing the downloader.
 */
#include "resource/file_requests.h"

#include <algorithm>

#include "base/file_tools.h"
#include "config/game_config.h"
#include "engine/files.h"
#include "engine/main_loop.h"

namespace resource {

FileRequests::FileRequests(int most, int mostTransfers) : m_most(most), m_mostTransfers(mostTransfers) {
    openDownloader();
}

void FileRequests::openDownloader() {
    m_downloader = std::make_unique<engine::Downloader>(m_mostTransfers);
    m_downloader->onProgress = {this, &FileRequests::onProgress};
    m_downloader->onSuccess = [this](const std::string& url, const std::string& path,
                                     const std::string& name) {
        // Noted before the derived class hears of it, since that may use the file at once.
        base::noteFetched(name);
        onSuccess(url, path, name);
    };
    m_downloader->onError = {this, &FileRequests::onError};
}

bool FileRequests::isExistRequestSending(const std::string& url) const {
    return std::any_of(m_sending.begin(), m_sending.end(),
                       [&url](auto& request) { return request->url == url; });
}

FileRequests::List FileRequests::getRequestObject(const std::string& url) const {
    List found;
    for (const List* list : {&m_sending, &m_waiting}) {
        std::copy_if(list->begin(), list->end(), std::back_inserter(found),
                     [&url](auto& request) { return request->url == url; });
    }
    return found;
}

std::string FileRequests::getCorrectUrl(const std::string& name) {
    const auto& addresses = gameConfig::getInstance()->logger.officialurl;
    return (addresses.empty() ? "" : addresses.front()) + name;
}

std::string FileRequests::getSavePath(const std::string& name) {
    return base::updateFolder() + name;
}

engine::Downloader::Terms FileRequests::termsOf(const std::string& name) {
    return {.check = [name](const std::string&) {
        base::noteFetched(name);
        return true;
    }};
}

void FileRequests::pause() {
    m_paused = true;
    // Those interrupted go in front, so that they start before the others after resume.
    m_waiting.insert(m_waiting.begin(), m_sending.begin(), m_sending.end());
    m_sending.clear();
    openDownloader();
}

void FileRequests::resume() {
    m_paused = false;
    // Given-up requests lose their delay too. Nothing starts here, only with the next
    // startWaiting.
    for (const auto& request : m_waiting) request->notBefore = 0;
}

void FileRequests::startWaiting() {
    if (m_paused) return;
    const double now = engine::MainLoop::getInstance().getTime();
    std::erase_if(m_waiting, [this, now](const auto& request) {
        // m_sending grows during the pass, so the limit is checked anew for each request: with
        // m_most 8 and 2 transfers pausing, up to 10 may be listed. A second request for an
        // address being sent stays waiting, and getRequestObject finds it when the file comes. The
        // check for room is last because it can set notBefore.
        if (m_sending.size() >= m_most + m_downloader->countPausing() || request->notBefore > now ||
            isExistRequestSending(request->url) || waitsForRoom(*request))
            return false;
        m_sending.push_back(request);
        m_downloader->start(request->url, getSavePath(request->name), request->name, termsOf(request->name));
        return true;
    });
}

// Whoever asks for it, it would be fetched in vain.
bool FileRequests::waitsForRoom(HttpRequestObject& request) {
    if (!m_withoutRoom.contains(request.url)) return false;
    if (engine::Files::getInstance().hasRoom(getSavePath(request.name), 0)) {
        m_withoutRoom.erase(request.url);
        return false;
    }
    request.notBefore = engine::MainLoop::getInstance().getTime() + secondsUntilAskedAgain;
    return true;
}

void FileRequests::drop(const List& requests) {
    for (List* list : {&m_sending, &m_waiting}) {
        std::erase_if(*list, [&requests](const auto& request) {
            // Compares pointers, not addresses, so another request for the same file stays.
            return std::find(requests.begin(), requests.end(), request) != requests.end();
        });
    }
}

void FileRequests::giveUp(const std::string& url, int code) {
    const List requests = getRequestObject(url);
    drop(requests);
    // Must come before mayComeLater, which is false for notKept and would end the request. After a
    // 404 the requests are gone and nobody is called; after a 503 those that still have a callback
    // wait 30 seconds.
    if (code == engine::Downloader::notKept) {
        m_withoutRoom.insert(url);
    } else if (!mayComeLater(code)) {
        return;
    }
    for (const auto& request : requests) {
        if (!request->callback) continue;
        request->notBefore = engine::MainLoop::getInstance().getTime() + secondsUntilAskedAgain;
        m_waiting.push_back(request);
    }
}

void FileRequests::dropAll() {
    m_sending.clear();
    m_waiting.clear();
    openDownloader();
}

}  // namespace resource
