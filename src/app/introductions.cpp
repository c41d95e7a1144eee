#include "app/introductions.h"

#include "app/update_scene.h"
#include "base/item_checks.h"
#include "config/animations.h"
#include "config/text_loader.h"
#include "engine/main_loop.h"
#include "item/item_knowledge.h"
#include "login/screens.h"
#include "login/select_role.h"
#include "lua/script.h"
#include "net/client_state.h"
#include "play/widget_answers.h"
#include "resource/sound_mgr.h"
#include "resource/zq_animation_cache.h"
#include "widgets/dialogs/tool_tip.h"

// One line for each TableReceiver, grouped by the manager's folder.
static void handTablesOver() {
    using enum TableReceiver;
    // resource
    TextLoader::handTo(InitSoundEffect, [] { CSoundMgr::getHinstance().InitSoundEffect(); });
    TextLoader::handTo(InitAnimation, [] { ZQAnimationCache::getInstance().InitAnimation(); });

    // map

    // render

    // skill

    // role

    // item
    TextLoader::handTo(InitAniTime, config::readAnimations);

    // social

    // guild
}

static void fillHooks() {
    static auto* answers = new WidgetAnswers;
    widgets::setGame(*answers);
    base::setItemKnowledge(&item::knowledge());
    script_luac::setFailureReport([](const std::string& error) { ToolTip::push(error, 2); });
    ClientState::getInstance().setWayBackToLogin([] { SelectRole::getInstance().onBackToLogin(); });
    login::setServerUpdate([](const std::string& oemId) {
        engine::MainLoop::getInstance().replaceScene(UpdateScene::create(oemId, false));
    });
}

void app::introduce() {
    fillHooks();
    handTablesOver();
}
