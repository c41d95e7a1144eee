#include "app/app_delegate.h"

#include <ctime>

#include "android/java_bridge.h"
#include "app/client_update.h"
#include "app/introductions.h"
#include "app/logo_scene.h"
#include "base/device_id.h"
#include "base/file_tools.h"
#include "base/settings.h"
#include "base/text.h"
#include "config/string_mgr.h"
#include "engine/files.h"
#include "engine/log.h"
#include "engine/main_loop.h"
#include "engine/notices.h"
#include "engine/task_pool.h"
#include "engine/texture.h"
#include "engine/view.h"
#include "item/item_cool_downs.h"
#include "lua/script.h"
#include "net/tcp_client.h"
#include "resource/audio_player.h"
#include "resource/zq_animation_cache.h"
#include "skill/skill_manager.h"

using engine::Files;

static constexpr engine::Size designSize{1280, 720};

// When it was built, as "2021-08-18 10:26:00".
static std::string buildStamp() {
    tm time{};
    strptime(__DATE__ " " __TIME__, "%b %d %Y %H:%M:%S", &time);
    char text[32];
    return std::string(text, std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", &time));
}

static void PrintTypeSize() {
    static constexpr std::pair<const char*, size_t> types[] = {
        {"bool", sizeof(bool)},           {"char", sizeof(char)},   {"wchar_t", sizeof(wchar_t)},
        {"short", sizeof(short)},         {"int", sizeof(int)},     {"long", sizeof(long)},
        {"long long", sizeof(long long)}, {"float", sizeof(float)}, {"double", sizeof(double)},
        {"void *", sizeof(void*)}};
    for (auto [name, size] : types) engine::log("%s: %zu", name, size);
}

// What the hot update brought wins over what was installed; what it put into folders is found by its bare
// name when nothing else has it.
static void setSearchPaths() {
    Files& files = Files::getInstance();
    const std::string writable = files.getWritablePath(), updated = base::updateFolder();
    LuaControl::GetInstance()->SetPath(updated);
    LuaControl::GetInstance()->SetPathPre(updated);
    files.addSearchPath(updated, true);
    for (const std::string& root : {updated, writable}) {
        if (root != updated) files.addSearchPath(root);
        for (const char* folder : {"map/", "DB/", "rawImg/", "Audio/", "Script/"}) {
            files.addSearchPath(root + folder);
        }
    }
    LuaControl::GetInstance()->SetPath(updated);
    LuaControl::GetInstance()->SetPathPre(updated);
}

AppDelegate::AppDelegate() {
    base::setDeviceId(android_getUUID);
    base::setClipboard(android_copyToClipboard);
    app::introduce();
    c_tcp_client::getSingleton()->initialize();
    ZQAnimationCache::getInstance().init();
    ClientUpdate::getInstance().init();
    engine::Texture::setDefaultFormat(engine::PixelFormat::rgba4444);
}

void AppDelegate::initGLContextAttrs() {
    engine::View::getInstance().setContextAttributes({8, 8, 8, 8, 24, 8, 0});
}

bool AppDelegate::applicationDidFinishLaunching() {
    engine::log("QXGame Ver: %s", buildStamp().c_str());
    PrintTypeSize();
    engine::View& view = engine::View::getInstance();
    const engine::Size frame = view.getFrameSize();
    if (!view.open("TalvoGame", frame.width, frame.height)) return false;
    view.setDesignSize(designSize);

    setSearchPaths();
    engine::TaskPool::getInstance().run(
        engine::TaskPool::Kind::other,
        [folder = Files::getInstance().getWritablePath()] {
            Files::getInstance().removeLeftovers(folder, {".new", ".unzip"});
        },
        [] {});
    engine::MainLoop::getInstance().setFramesPerSecond(
        ClientCfg::getInstance().getInt("Game_Data_Set", "Fps", 60));
    view.settleDesignSize();
    AudioPlayer::getSigletonPtr();  // the first film is as loud as the player has set it
    showFirstScene();
    return true;
}

void AppDelegate::showFirstScene() {
    engine::MainLoop::getInstance().replaceScene(LogoScene::createScene());
}

void AppDelegate::backKeyPressed() {
    StringMgr::getInstance().ExitGameAskEx();
}

// By the one clock that can't be set and goes on while the device sleeps.
static double secondsSinceStart() {
    timespec time{};
    clock_gettime(CLOCK_BOOTTIME, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
}

// The system may end the process from now on without a word.
void AppDelegate::applicationDidEnterBackground() {
    m_leftAt = secondsSinceStart();
    ClientUpdate::getInstance().SaveTime(ClientUpdate::Moment::enterBackground);
    engine::Notices::getInstance().send("EnterBackground");
    base::SettingsFile::flushChanged();
}

// The time away counts for nothing but the cool-downs, which went on at the server.
void AppDelegate::applicationWillEnterForeground() {
    ClientUpdate::getInstance().SaveTime(ClientUpdate::Moment::enterForeground);
    engine::Notices::getInstance().send("EnterForeground");
    const auto secondsAway = static_cast<float>(secondsSinceStart() - m_leftAt);
    SkillManager::getInstance().shortenCoolDowns(secondsAway);
    item::shortenCoolDowns(secondsAway);
}

bool isFileExist(const char* name) {
    return name && base::readFile(Files::getInstance().getWritablePath() + name).has_value();
}

// Copies a data file into the writable folder. When the file is missing, an earlier copy stays.
void copyData(const char* folder, const char* name) {
    const Files& files = Files::getInstance();
    const auto content = base::readFile(files.fullPath(name));
    if (content) files.write(files.getWritablePath() + folder + name, *content);
}
