/*
 * Ties the game's folders together at run time, so that one can call another through a function it
 * was given instead of naming its classes. app::introduce first fills the hooks, which answer
 * questions or start actions elsewhere, and then gives TextLoader one receiver for each table.
 * Nearly all of them are lambdas without captures that fetch their manager when they run, so they
 * hold no state and no pointer that could go stale.
 */
#include "app/introductions.h"

#include "app/update_scene.h"
#include "base/item_checks.h"
#include "config/text_loader.h"
#include "engine/main_loop.h"
#include "guild/guild_mgr.h"
#include "item/exchange_mgr.h"
#include "item/item_knowledge.h"
#include "item/package_manager.h"
#include "item/shop_mgr.h"
#include "login/load_game_to_lua.h"
#include "login/screens.h"
#include "login/select_role.h"
#include "lua/script.h"
#include "map/instance_mgr.h"
#include "map/map_manager.h"
#include "net/client_state.h"
#include "play/map_input.h"
#include "play/widget_answers.h"
#include "render/effect_manager.h"
#include "resource/game.h"
#include "resource/sound_mgr.h"
#include "resource/zq_animation_cache.h"
#include "role/role_manager.h"
#include "skill/skill_manager.h"
#include "social/email_mgr.h"
#include "social/title_mgr.h"
#include "widgets/dialogs/tips.h"
#include "widgets/windows.h"
#include "world/scene_world.h"

// One line for each TableReceiver, grouped by the manager's folder.
static void handTablesOver() {
    using enum TableReceiver;
    // resource
    TextLoader::handTo(InitSoundEffect, [] { CSoundMgr::getHinstance().InitSoundEffect(); });
    // The first argument is the enumerator that "using enum" brings in, while the call inside the
    // lambda is the manager's method of the same name. The compiler doesn't check that the two
    // match: a line with the wrong method still builds and hands the table to the wrong reader. A
    // new table needs an enumerator in TableReceiver as well as a line here.
    TextLoader::handTo(InitAnimation, [] { ZQAnimationCache::getInstance().InitAnimation(); });

    // map
    TextLoader::handTo(InitBaseMapXML, [] { MapManager::getInstance().InitBaseMapXML(); });
    TextLoader::handTo(InitMapInfo, [] { MapManager::getInstance().InitMapInfo(); });
    TextLoader::handTo(InitBuffer, [] { MapManager::getInstance().InitBuffer(); });
    TextLoader::handTo(InitInstanceInfo, [] { InstanceMgr::getInstance().InitInstanceInfo(); });

    // render
    TextLoader::handTo(InitSkillEffect, [] { CEffectManager::getInstance().InitSkillEffect(); });
    TextLoader::handTo(InitBufferEffect, [] { CEffectManager::getInstance().InitBufferEffect(); });
    TextLoader::handTo(InitRoleEffect, [] { CEffectManager::getInstance().InitRoleEffect(); });
    TextLoader::handTo(InitModelAction, [] { CEffectManager::getInstance().InitModelAction(); });

    // skill
    TextLoader::handTo(InitSkillRange, [] { SkillManager::getInstance().InitSkillRange(); });
    TextLoader::handTo(InitSkillData, [] { SkillManager::getInstance().InitSkillData(); });

    // role
    TextLoader::handTo(InitRideEffect, [] { RoleManager::getInstance().InitRideEffect(); });
    TextLoader::handTo(InitRideMode, [] { RoleManager::getInstance().InitRideMode(); });
    TextLoader::handTo(InitDisplayData, [] { RoleManager::getInstance().InitDisplayData(); });
    TextLoader::handTo(InitGlobleVariable, [] { RoleManager::getInstance().InitGlobleVariable(); });
    TextLoader::handTo(InitMiscellaneous, [] { RoleManager::getInstance().InitMiscellaneous(); });

    // item
    TextLoader::handTo(InitPackageData, [] { PackageManager::getInstance().InitPackageData(); });
    TextLoader::handTo(InitEquipLevelUp, [] { PackageManager::getInstance().InitEquipLevelUp(); });
    TextLoader::handTo(InitSculptureData, [] { PackageManager::getInstance().InitSculptureData(); });
    TextLoader::handTo(InitEquipData, [] { PackageManager::getInstance().InitEquipData(); });
    TextLoader::handTo(InitEquipSuitAttriData,
                       [] { PackageManager::getInstance().InitEquipSuitAttriData(); });
    TextLoader::handTo(InitAniTime, [] { PackageManager::getInstance().InitAniTime(); });
    TextLoader::handTo(InitGoldIcon, [] { PackageManager::getInstance().InitGoldIcon(); });
    TextLoader::handTo(InitHair, [] { PackageManager::getInstance().InitHair(); });
    TextLoader::handTo(InitShop, [] { ShopMgr::getInstance().InitShop(); });
    TextLoader::handTo(InitShopItem, [] { ShopMgr::getInstance().InitShopItem(); });
    TextLoader::handTo(InitForgingFormula, [] { ExchangeMgr::getInstance().InitForgingFormula(); });

    // social
    TextLoader::handTo(InitTitleData, [] { TitleMgr::getInstance().InitTitleData(); });

    // guild
    TextLoader::handTo(InitGuild, [] { GuildMgr::getInstance().InitGuild(); });
    TextLoader::handTo(InitAttackMap, [] { GuildMgr::getInstance().InitAttackMap(); });
}

static void fillHooks() {
    // The widgets get a reference, so the object has to outlive them. It is made on the first call
    // and never deleted here, and a second call would hand over the same one again.
    static auto* answers = new WidgetAnswers;
    widgets::setGame(*answers);
    // Asks the manager on every call, so the answer is the current one and not the one from
    // start-up.
    resource::game().isMapLoadFinish = [] { return MapManager::getInstance().isMapLoadFinish(); };
    setJoystickPictures(
        [] { return LoadGameToLua::getInstance().GetLoginUIPicData()->text("strJoyStickPicData"); });
    resource::game().setRoleMemoryStrategy = [](int grade) {
        RoleManager::getInstance().SetRoleMemoryStrategy(grade);
    };
    // The function itself is passed, not its result: no world scene is made here.
    widgets::Windows::getInstance().setSceneMaker(SceneWorld::createScene);
    // Unlike the lambdas around it, this hands over an address, so what item::knowledge() refers
    // to must stay alive as long as items are checked.
    base::setItemKnowledge(&item::knowledge());
    PackageManager::getInstance().setMailItemFinder(
        [](int64_t serial) { return EmailMgr::getInstance().GetEmailItemData(serial); });
    script_luac::setFailureReport([](const std::string& error) { showTip(error); });
    ClientState::getInstance().setWayBackToLogin([] { SelectRole::getInstance().onBackToLogin(); });
    // The server's id is used up within the call and nothing keeps the reference, so the caller's
    // string may be a temporary one. The running scene is replaced by one made for that server.
    login::setServerUpdate([](const std::string& oemId) {
        engine::MainLoop::getInstance().replaceScene(UpdateScene::createForServer(oemId));
    });
}

void app::introduce() {
    // The hooks come before the tables, so that an Init method that reaches into another folder
    // finds them filled, however early TextLoader calls it.
    fillHooks();
    handTablesOver();
}
