// Brings the files of the game up to date before the player logs in: fetches the host's list, then every file
// whose digest is another than here, unpacks archives, and writes the new list.
//
// It runs twice in a start: for everybody's files, into "upd/", and for those of the chosen server, into a
// folder of its own. A file takes its place only when it is whole and has the digest of the list, and the
// list is written last: whatever ends an update half way, the next one goes on from there.
//
// Half an update would mix old files with new ones. So each answer to the question for the list begins a
// whole update, a round, and another one follows as long as anything is late: missing, though the host
// doesn't refuse it. The game starts with what there is when several rounds in a row bring nothing of that
// any further. FileCheck knows what is missing.
#pragma once

#include <atomic>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

#include "app/file_check.h"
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
    US_FAILED,   // no list came yet, or the device is full: it goes on when that is over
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
    // Everybody's files: an empty folder name. A server's: its folder name. The flag says the same once more.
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
    int getDownLoadSize() const { return m_listSize; }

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
    };
    // What becomes of one answer to the question for the list.
    struct Round {
        std::shared_ptr<FileCheck> files;                         // beside the main thread while it looks
        std::vector<std::string> queue;                           // to be started, taken from the end
        std::unordered_map<std::string, downInfoData> downloads;  // running, by path
        double totalSize = 0, received = 0;                       // bytes
        std::set<std::string> left;                               // missing, but not late
        int64_t refused = 0;                                      // the fewest bytes that found no room
    };

    void openDownloader(int most);
    void setStoragePath();
    void setPathAndPriority(const std::string& oemDir);
    bool isForEverybody() const { return m_oemDir.empty(); }
    void enter(UpdateState state);
    void fail(const std::string& tip);

    void askForList(const std::string& url);
    void askLater(const std::string& url);
    bool takeTurn();
    void endTurn();
    engine::Downloader::Terms termsOfList() const;
    void look(void (UpdateManager::*next)());
    void fetch();
    void goOn();
    std::string addressOf(const downLoadItemInfo& file) const;
    engine::Downloader::Terms termsOf(const downLoadItemInfo& file) const;
    void giveUp(const downInfoData& download, int code);
    void leave(const std::string& name);
    void decompressFinished(const std::string& name, bool isRefused);

    void endRound();
    std::vector<downLoadItemInfo> findLate() const;
    bool gotFurther();
    double amountOf(const downLoadItemInfo& file) const;
    void succeed();
    std::string partOf(const downLoadItemInfo& file) const;
    bool removeParts(const std::vector<downLoadItemInfo>& kept) const;

    void noteRefusal(int64_t bytes);
    bool makeRoomFor(const std::string& archive);
    void waitForRoom(int64_t bytes);

    void onError(const std::string& url, int code, const std::string& identifier, const std::string& text);
    void onProgress(double expected, double received, const std::string& url, const std::string& identifier);
    void onSuccess(const std::string& url, const std::string& path, const std::string& identifier);

    UpdateState m_state = US_NONE;
    float m_percentage = 0, m_filePercentage = 0;
    std::string m_tip;
    UpdateInterface* m_interface = nullptr;

    std::string m_oemDir;
    std::string m_updPath, m_storagePath, m_temporaryPath;  // folders
    std::string m_remoteListPath;
    int m_listSizeAtStart = 0, m_listSize = 0;
    int m_turn = -1;  // a locked folder

    std::unique_ptr<engine::Downloader> m_downloader;
    Round m_round;

    // Of all rounds. A version is a path with its digest.
    struct Late {
        downLoadItemInfo file;
        double amount = 0;  // the most that was ever here
    };
    std::map<std::string, Late> m_late;  // by version
    std::set<std::string> m_hopeless;    // versions that the host refuses, or has in a wrong state
    // Whether the list itself failed to come since, perhaps as somebody else answered for the host.
    std::shared_ptr<std::atomic<bool>> m_wasOtherAnswer = std::make_shared<std::atomic<bool>>(false);
    int m_vainRounds = 0;    // in a row
    bool m_isTight = false;  // one found no room: files come one at a time
};
