/*
 * Fetches a file with libcurl on the calling thread. DownLoadOnce writes beside the target and
 * renames only a complete file into place; it leaves its result in m_code and m_status, from which
 * engine::Retries tells DownFile how long to wait, or to give up. During a transfer curl calls
 * reportProgress, which passes the sizes to DownloaderMsg and breaks off when the application
 * ends. DownloaderMsg holds one pair of numbers behind a mutex, so with several downloads the
 * latest report is what shows.
 */
#include "resource/c_downloader.h"

#include <curl/curl.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <memory>
#include <thread>

#include "engine/certificates.h"
#include "engine/files.h"
#include "engine/log.h"
#include "engine/main_loop.h"
#include "engine/retries.h"
#include "resource/zq_animation_cache.h"

using engine::Files;

static constexpr long secondsForAll = 300, secondsOfSilence = 20;

static int reportProgress(void* name, curl_off_t total, curl_off_t received, curl_off_t, curl_off_t) {
    constexpr curl_off_t most = INT32_MAX;
    // curl gives 0 while the size is unknown; the last numbers then stay.
    if (total > 0) {
        DownloaderMsg::getInstance().setProgress(*static_cast<std::string*>(name),
                                                 static_cast<int>(std::min(received, most)),
                                                 static_cast<int>(std::min(total, most)));
    }
    // Anything but 0 makes curl abort the transfer; rest then says false too, so DownFile makes no
    // further attempt.
    return ZQAnimationCache::getInstance().EndThread();  // the application doesn't wait for it
}

// False when the application ends meanwhile.
static bool rest(double seconds) {
    const auto& loop = engine::MainLoop::getInstance();
    const double end = loop.getTime() + seconds;
    engine::Rest step;
    // Sleeps in steps instead of once, so that the end of the application is noticed in between.
    while (loop.getTime() < end && !ZQAnimationCache::getInstance().EndThread())
        std::this_thread::sleep_for(std::chrono::milliseconds(step.next()));
    return !ZQAnimationCache::getInstance().EndThread();
}

bool CDownloader::DownFile(const std::string& url, const std::string& path) {
    engine::Retries retries;
    engine::Line line;  // its own, so that only a lost line ends it
    while (!DownLoadOnce(url, path)) {
        const std::optional<double> pause = retries.next(m_code, m_status, line);
        if (!pause || !rest(*pause)) return false;
    }
    return true;
}

bool CDownloader::DownLoadOnce(const std::string& url, const std::string& path) {
    // Two jobs may fetch the same picture, when a map is left and soon entered again.
    std::string temporary = Files::nameBeside(path);
    std::replace(temporary.begin(), temporary.end(), '\\', '/');
    m_code = CURLE_URL_MALFORMAT;  // nothing will change before anything is asked
    m_status = 0;
    if (url.empty()) {
        engine::log("#### the url invalid");
        return false;
    }
    // A static is initialised once even when several threads arrive together, which suits curl's
    // global setup.
    static const CURLcode ready = curl_global_init(CURL_GLOBAL_ALL);
    std::unique_ptr<CURL, void (*)(CURL*)> transfer(ready == CURLE_OK ? curl_easy_init() : nullptr,
                                                    curl_easy_cleanup);
    if (!transfer) {
        engine::log("#### failed to init curl!");
        return false;
    }
    Files::getInstance().makeDirectories(temporary.substr(0, temporary.rfind('/') + 1));
    FILE* file = std::fopen(temporary.c_str(), "wb");
    if (!file) {
        engine::log("#### failed to fopen!");
        return false;
    }
    CURL* curl = transfer.get();
    engine::applyTrustedCertificates(curl);
    curl_easy_setopt(curl, CURLOPT_URL, url.c_str());
    curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, 1L);
    // 300 seconds bound the whole transfer; less than 1 byte a second for 20 seconds ends it
    // sooner.
    curl_easy_setopt(curl, CURLOPT_TIMEOUT, secondsForAll);
    curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT, engine::secondsToConnect);
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_TIME, secondsOfSilence);
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_LIMIT, 1L);
    // Without this curl may use signals for its timeouts, which is unfit for a program with
    // several threads.
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, file);
    curl_easy_setopt(curl, CURLOPT_XFERINFOFUNCTION, reportProgress);
    curl_easy_setopt(curl, CURLOPT_XFERINFODATA, &temporary);
    curl_easy_setopt(curl, CURLOPT_NOPROGRESS, 0L);
    m_code = curl_easy_perform(curl);
    curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &m_status);
    // Closing writes out what is still buffered, so a full disk may show only here; it must also
    // come before the rename.
    const bool written = std::fclose(file) == 0;
    // An error page arrives with CURLE_OK, so the status counts too; 0 comes from addresses
    // without HTTP, such as file ones.
    if (m_code == CURLE_OK && (m_status == 200 || m_status == 0) && written &&
        Files::getInstance().rename(temporary, path)) {
        return true;
    }
    engine::log("#### failed to get code[%d][%s]", m_code, url.c_str());
    Files::getInstance().remove(temporary);
    return false;
}

DownloaderMsg& DownloaderMsg::getInstance() {
    static auto* instance = new DownloaderMsg;
    return *instance;
}

void DownloaderMsg::setProgress(const std::string&, int current, int total) {
    std::lock_guard lock(m_mutex);
    m_progress = {current, total};
}

std::pair<int, int> DownloaderMsg::getCurProgress() const {
    std::lock_guard lock(m_mutex);
    return m_progress;
}

bool DownloaderMsg::doFinish() {
    setProgress("", 0, 0);
    return true;
}

int DownloaderMsg::getResType(const std::string& name) {
    // "map" anywhere in the name comes first. Otherwise the part after the last backslash decides:
    // "a\N2.x" gives 1, "a\N5.x" gives 4, "a\i1.x" gives 5 and "a\i7.x" gives 6.
    if (name.find("map") != std::string::npos) return 0;
    const size_t slash = name.rfind('\\');
    const std::string base =
        slash == std::string::npos ? name.substr(0, name.size() - !name.empty()) : name.substr(slash + 1);
    auto secondIsFrom = [&base](char first, char last) {
        return base.size() > 1 && base[1] >= first && base[1] <= last;
    };
    switch (base.empty() ? '\0' : base[0]) {
        case 'C':
        case 'D':
        case 'P':
        case 'T':
        case 'W':
            return 4;
        case 'G':
            return 2;
        case 'R':
            return 3;
        case 'N':
            return secondIsFrom('1', '3') ? 1 : 4;
        case 'i':
            return secondIsFrom('0', '2') ? 5 : 6;
    }
    for (const char* beginning : {"ch_", "Zs_", "Fs_", "Ms_"}) {
        if (base.starts_with(beginning)) return 6;
    }
    return base.starts_with("UI0") ? 7 : 8;
}
