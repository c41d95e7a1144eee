// Gets the atlases of widgets, slots and roles onto the device. Ask, and the callback comes at once when both
// files of the atlas are there, else once for each file that arrives:
//
//     DownLoadManager::sharedInstance().initWithUrl(pictureId, {this, &Picture::downloadFinished});
//
//     void Picture::downloadFinished(const std::string&, const std::string& name, bool present) {
//         if (DownLoadManager::sharedInstance().addSpriteFramesWithFile(name, present)) show();
//     }
//
// Who asked withdraws with clearAllRequestsForTarget in its destructor; nobody is held.
#pragma once

#include <set>

#include "engine/http_client.h"
#include "resource/file_requests.h"

// The latest report of a transfer, for the progress display.
struct stuDownData {
    double total = 0, received = 0;  // bytes; 100 of 100 when a file is complete
    std::string name;
    std::string url;
};

class DownLoadManager final : public resource::FileRequests {
public:
    static DownLoadManager& sharedInstance();
    static void purgeInstance();  // the next use makes a new one

    // The atlas of a picture, read when the callback comes, or one by its file name, unread. The picture file
    // ends in ".pvr.ccz" or else in ".png". What isn't sent at once waits until the map has loaded.
    void initWithUrl(const std::string& pictureId, const DownloadCallback& callback, bool pvr = true,
                     bool sendNow = false);
    void downloadImage(const std::string& atlas, const DownloadCallback& callback, bool pvr = true,
                       bool sendNow = false);
    // Both files, although they are on the device: one of them is damaged.
    void downloadAgain(const std::string& atlas, const DownloadCallback& callback, bool pvr);

    // Loads the frames of an atlas as a callback names it. False while one of its files is missing.
    bool addSpriteFramesWithFile(const std::string& name, bool present, bool pvr = true);

    // The target gets no more calls. Files on their way still arrive.
    void clearAllRequestsForTarget(const engine::Object* target);
    void clearAllRequests();

    // Sending.
    void update(float seconds);
    void sendRequest() { startWaiting(); }
    void setConcurrentCount(int count);
    int getConcurrentCount() const { return m_most; }
    bool isExistRequest(const std::string& url) const { return !getRequestObject(url).empty(); }
    bool hasRequestForTarget(const engine::Object* target) const;  // and hasn't given it up
    void removeRequest(const List& requests) { drop(requests); }
    void handleRequestFail(const std::string& url) { drop(getRequestObject(url)); }  // nobody is called
    // For files that come as the answer to an ordinary request whose tag is their name.
    void onHttpRequestCompleted(const engine::HttpResponse& response);

    const stuDownData& getDownData() const { return m_progress; }
    void freeDownData() { m_progress.total = m_progress.received = 0; }

private:
    DownLoadManager();
    ~DownLoadManager() override;

    void ask(const std::string& atlas, const DownloadCallback& callback, bool pvr, bool sendNow,
             bool readPicture);
    void fetch(const std::string& picture, const DownloadCallback& callback, bool readPicture);
    void doCallback(const std::string& url, const std::string& path);

    void onProgress(double total, double received, const std::string& url, const std::string& name) override;
    void onSuccess(const std::string& url, const std::string& path, const std::string& name) override;
    void onError(const std::string& url, int code, const std::string& name, const std::string& text) override;

    static DownLoadManager* s_instance;
    stuDownData m_progress;
    std::set<std::string> m_replaced;  // pictures of atlases that were damaged
};
