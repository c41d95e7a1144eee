// Shown while the game's files are brought up to date: first those of everybody, then, once the player has
// chosen a server, those of that server. After the first comes the server list, after the second the login
// screen.
#pragma once

#include <optional>

#include "app/film_scene.h"
#include "app/update_manager.h"
#include "engine/progress_timer.h"

class UpdateScene : public FilmScene, public UpdateInterface {
public:
    static UpdateScene* createForEverybody() { return engine::make<UpdateScene>(std::nullopt); }
    static UpdateScene* createForServer(const std::string& oemId) { return engine::make<UpdateScene>(oemId); }
    ~UpdateScene() override;
    bool init(const std::optional<std::string>& oemId);
    void onEnter() override;
    void update(float seconds) override;

    void onUpdatePercent(UpdateState state, float percent, std::string tip, float filePercent) override;
    void onUpdateTips(UpdateState state, const std::string& text) override;

private:
    enum class Next { waits, loadsTables, done };

    void initDownloadUi();
    const char* whatIsDone() const;
    void showDownloading(float percent, const std::string& file, float filePercent);
    void openServerList();
    void loadTables();

    bool m_isForEverybody = false;
    engine::Ref<UpdateManager> m_manager;
    Next m_next = Next::waits;

    engine::Ref<engine::Label> m_status, m_totalPercent;
    engine::Ref<engine::ProgressTimer> m_totalBar;
    // Of the file that loads; a server's files only.
    engine::Ref<engine::Label> m_fileName, m_filePercent;
    engine::Ref<engine::ProgressTimer> m_fileBar;
};
