// The files of the game that are wanted from the web: which wait, which are on their way, and what happens to
// one that fails. Unless its host says that there is none, it is asked for again, seldom, for as long as
// somebody waits for it; one that found no room, only when there is some. They land below "upd/" in the
// writable folder, where they are found before the installed ones.
#pragma once

#include <memory>
#include <set>
#include <string>
#include <vector>

#include "engine/callback.h"
#include "engine/downloader.h"

// Where the file lies; its name, such as "rawImg/60001.plist"; whether all was there already.
using DownloadCallback =
    engine::Callback<void(const std::string& path, const std::string& name, bool present)>;

struct HttpRequestObject {
    std::string url;
    std::string name;  // below "upd/"
    int priority = 0;
    DownloadCallback callback = nullptr;
    std::string picture;   // of the atlas, to be read before the callback; empty: the callback sees to it
    double notBefore = 0;  // by the frames' time; 0 unless it was given up
};

namespace resource {

class FileRequests {
public:
    using List = std::vector<std::shared_ptr<HttpRequestObject>>;

    bool isExistRequestSending(const std::string& url) const;
    // All requests for an address, those on their way first.
    List getRequestObject(const std::string& url) const;

    // While the connection to the game is lost, requests wait instead of being given up. Those on their way
    // start again afterwards.
    void pause();
    void resume();

    // What failed with the code may come later, and is then asked for again. On a full device that would only
    // fetch it in vain.
    static bool mayComeLater(int code) {
        return code != engine::Downloader::notKept && (code < 400 || code >= 500);
    }
    static constexpr float secondsUntilAskedAgain = 30;

    // The first address of the game's files, followed by the name.
    static std::string getCorrectUrl(const std::string& name);
    static std::string getSavePath(const std::string& name);
    // A file that has come whole is noted before it takes its place, as the game may end then. It is noted
    // once more when it lies there: another client's update may have looked in between.
    static engine::Downloader::Terms termsOf(const std::string& name);

protected:
    // The most requests sending at once, and the most transfers.
    FileRequests(int most, int mostTransfers);
    virtual ~FileRequests() = default;

    // From the transfers.
    virtual void onProgress(double, double, const std::string& /*url*/, const std::string& /*name*/) {}
    virtual void onSuccess(const std::string& url, const std::string& path, const std::string& name) = 0;
    virtual void onError(const std::string& url, int code, const std::string& name,
                         const std::string& text) = 0;

    // Starts as many of the waiting ones as may run. An address on its way serves all its requests.
    void startWaiting();
    void drop(const List& requests);
    void giveUp(const std::string& url, int code);
    void dropAll();  // with their transfers

    List m_sending, m_waiting;
    int m_most;

private:
    void openDownloader();
    bool waitsForRoom(HttpRequestObject& request);

    const int m_mostTransfers;
    bool m_paused = false;
    std::set<std::string> m_withoutRoom;  // addresses of files that the device couldn't take

    std::unique_ptr<engine::Downloader> m_downloader;
};

}  // namespace resource
