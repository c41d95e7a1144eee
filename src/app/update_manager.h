// Brings the files of the game up to date before the player logs in: fetches the host's list, then every file
// whose digest is another than here, unpacks archives, and writes the new list.
//
// It runs twice in a start: for everybody's files, into "upd/", and for those of the chosen server, into a
// folder of its own. A file takes its place only when it is whole and has the digest of the list, and the
// list is written last: whatever ends an update half way, the next one goes on from there.
#pragma once

#include <memory>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

#include "app/update_list.h"
#include "config/game_config.h"
#include "engine/downloader.h"
#include "engine/object.h"

enum UpdateState {
    US_NONE,
    US_DOWN_VERSION,
    US_CHECK_VERSION,
    US_DOWN_SERVER_LIST,
    US_DOWN_UPDATE_LIST,
    US_CHECK_UPDATE,
    US_DOWNLOADING,
    US_UNZIP,
    US_FAILED,   // no list came yet, which is asked for again, or the new one couldn't be written
    US_SUCCEED,  // up to date
    US_DOWN_PRIVATE_MD5,
    US_CHECK_PRIVATE_MD5,
    US_DOWN_PRIVATE_RES,
    US_UNZIP_PRIVATE_RES,
    US_FINISH,
};

class UpdateInterface {
public:
    virtual ~UpdateInterface() = default;
    // Percentages from 0 to 100: of the whole step, and of the file that the tip names.
    virtual void onUpdatePercent(UpdateState state, float percent, std::string tip, float filePercent) = 0;
    virtual void onUpdateTips(UpdateState /*state*/, const std::string& /*text*/) {}
};

class UpdateManager : public engine::Object {
public:
    // Everybody's files: an empty folder name and the flag set. A server's: its folder name and the flag
    // clear.
    static UpdateManager* createWithUrl(const std::string& oemDir, bool flag);
    static UpdateManager* create();
    UpdateManager();
    ~UpdateManager() override;
    bool init(const std::string& oemDir, bool flag);

    void setInterface(UpdateInterface* receiver) { m_interface = receiver; }

    // Starts the update; once it is up to date, a second call finishes it.
    void update();
    UpdateState getState() const { return m_state; }
    int getDownLoadMax() const { return m_listSizeAtStart; }
    int getDownLoadSize() const { return static_cast<int>(m_localList.size()); }

    // The version that the list found first gives; empty without one.
    static std::string GetVersion();

    // The steps, each of which leads to the next.
    void downloadVersion();
    void checkVersion();
    void checkUpdate();
    void batchDownload();
    void downloadFinished();
    void decompressZip();
    bool saveUpdateList();

    // Other ways in, for lists and private files that lie at the update address of the deployment.
    void downloadServerList();
    void downloadUpdateList();
    void downloadPrivateMD5();
    void downloadCheckMD5();
    void downloadPrivateRes();
    void decompressRes();

    void changState(UpdateState state);
    void updateUIInterface();
    void updateTips(const std::string& text);

private:
    struct downInfoData {
        downLoadItemInfo file;
        double received = 0;
        bool isPreload() const { return file.md5 == "preload"; }
    };

    void openDownloader(int most);
    void setStoragePath();
    void setPathAndPriority(const std::string& oemDir);
    bool isForEverybody() const { return m_flag && m_oemDir.empty(); }
    void enter(UpdateState state);
    void fail(const std::string& tip);

    void readLists();
    void fetch(std::vector<downLoadItemInfo> missing);
    std::string placeOf(const downInfoData& download) const;
    void removeOwnCopy(const downInfoData& download) const;
    std::string addressOf(const downInfoData& download) const;
    void noteArrival(const std::string& path);
    void leave(const std::string& path);
    void decompressFinished(const std::string& archive, bool unpacked);
    bool lacksOlderArchive(const std::string& archive) const;
    std::string nameOf(const std::string& archive) const;  // in the list
    void complete();

    void onError(const std::string& url, int code, const std::string& identifier, const std::string& text);
    void onProgress(double expected, double received, const std::string& url, const std::string& identifier);
    void onSuccess(const std::string& url, const std::string& path, const std::string& identifier);

    UpdateState m_state = US_NONE;
    float m_percentage = 0, m_filePercentage = 0;
    std::string m_tip;
    UpdateInterface* m_interface = nullptr;

    std::string m_oemDir;
    bool m_flag = false;
    std::string m_updPath, m_storagePath, m_temporaryPath;  // folders
    std::string m_localListPath, m_remoteListPath;
    UpdateList m_localList, m_remoteList;
    bool m_listChanged = false;  // the local one
    std::string m_newPackage;    // the digest of its list; empty: the last start saw this package too

    std::unique_ptr<engine::Downloader> m_downloader;
    std::vector<std::string> m_queue;                           // to be started, taken from the end
    std::unordered_map<std::string, downInfoData> m_downloads;  // queued and running, by path
    std::set<std::string> m_archives;                           // to be unpacked, the first one first
    std::vector<std::string> m_arrived;                         // the other files of this update
    bool m_lostLine = false;                                    // a file was given up without any answer
    bool m_hasProgress = true;                                  // since the list was asked for again
    double m_totalSize = 0, m_received = 0;                     // bytes
    int m_listSizeAtStart = 0;
};
