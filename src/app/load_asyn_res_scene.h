// Between the choice of a role and the world: loads the atlases that the world shows first, lets the role in
// at the map server, and waits for its answers, which open the world.
#pragma once

#include <string>
#include <vector>

#include "app/film_scene.h"
#include "engine/progress_timer.h"
#include "net/messages.h"

class LoadAsynResScene : public FilmScene {
public:
    static LoadAsynResScene* createCustom() { return engine::make<LoadAsynResScene>(); }
    bool init() override;

    void onEnter() override;
    void onExit() override;
    void update(float seconds) override;

    // The connection is lost: nothing more is loaded, and no answer waited for.
    void StopUpdate();

private:
    struct Atlas {
        std::string name;       // of the files, without what follows the point
        std::string extension;  // of the picture
        std::string list() const { return name + ".plist"; }
    };

    // Loading, one atlas after another.
    void initFileInfo();
    void onPictureRead(engine::Texture* texture);  // null when the picture can't be read
    void loadImageSuccess(engine::Texture& texture);
    void goOn();  // to the next atlas, or after the last one to the map server
    bool checkFinish() const { return m_next >= m_atlases.size(); }
    void updateProgress();

    // The map server.
    void enterMapServer();
    void LoginGameAgain(float);  // no answer came in time: the player may try again or give up
    void TryLoginGameAgain();
    void BackToLoginUI();
    void onServerPlayFull();
    void gotoSelectServer();

    std::vector<Atlas> m_atlases;
    size_t m_next = 0;       // the index of the next atlas
    bool m_loading = false;  // the picture of an atlas is being read
    bool m_stopped = false;
    net::Handlers m_handlers;

    engine::Ref<engine::ProgressTimer> m_bar;
    engine::Ref<engine::Sprite> m_pointer;
    engine::Ref<engine::Label> m_caption;
};
