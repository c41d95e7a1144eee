// Shown while the game's files are brought up to date: first those of everybody, then, once the player has
// chosen a server, those of that server. After the first comes the server list, after the second the login
// screen.
#pragma once

#include "app/film_scene.h"
#include "app/update_manager.h"
#include "engine/progress_timer.h"

class UpdateScene : public FilmScene, public UpdateInterface {
public:
    // Everybody's files: no folder name and the flag set. A server's: its `oemid` and the flag clear.
    static UpdateScene* create(const std::string& oemDir, bool flag) {
        return engine::make<UpdateScene>(oemDir, flag);
    }
    ~UpdateScene() override;
    bool init(const std::string& oemDir, bool flag);
    void onEnter() override;
    void update(float seconds) override;

    void onUpdatePercent(UpdateState state, float percent, std::string tip, float filePercent) override;

private:
    enum class Next { waits, loadsTables, done };

    bool isForEverybody() const { return m_flag && m_oemDir.empty(); }
    void initDownloadUi();
    void showDownloading(float percent, const std::string& file, float filePercent);
    void openServerList();
    void loadTables();

    std::string m_oemDir;
    bool m_flag = false;
    engine::Ref<UpdateManager> m_manager;
    Next m_next = Next::waits;

    engine::Ref<engine::Label> m_status, m_totalPercent;
    engine::Ref<engine::ProgressTimer> m_totalBar;
    // Of the file that loads; a server's files only.
    engine::Ref<engine::Label> m_fileName, m_filePercent;
    engine::Ref<engine::ProgressTimer> m_fileBar;
};
