/*
 * Shows how an update goes and then opens the screen that follows it. init() creates an
 * UpdateManager and the widgets, and onEnter() starts the manager, which reports back through
 * onUpdatePercent() and onUpdateTips(). Those calls change widgets, ask World for the key words or
 * set m_next; the change of screen itself waits for update(), which goes by m_next and the
 * manager's state. Whether the scene is for everybody or for one server decides the layout, the
 * texts and which screen comes next.
 */
#include "app/update_scene.h"

#include "app/start_widgets.h"
#include "config/text_loader.h"
#include "engine/files.h"
#include "engine/log.h"
#include "engine/main_loop.h"
#include "login/load_game_to_lua.h"
#include "login/screens.h"
#include "map/map_manager.h"
#include "resource/resours_load_mgr.h"
#include "resource/sound_mgr.h"
#include "widgets/dialogs/message_box_ui.h"
#include "widgets/scene_order.h"
#include "world/world.h"

using engine::Vec2;

// The percent sign goes in as an argument, since a bare one in the format would begin another
// conversion. 37.5 gives "37.5%".
static std::string percentText(float percent) {
    return engine::format("%0.1f%s", percent, "%");
}

// The manager keeps a bare pointer to this scene and lives on if somebody else holds a reference,
// so the pointer is cleared here. m_manager is empty when FilmScene::init() failed.
UpdateScene::~UpdateScene() {
    if (m_manager) m_manager->setInterface(nullptr);
}

bool UpdateScene::init(const std::optional<std::string>& oemId) {
    if (!FilmScene::init()) return false;
    // A missing id means everybody; an empty one does not. This must be set before
    // initDownloadUi(), which chooses layout and text by it.
    m_isForEverybody = !oemId;
    m_manager = UpdateManager::createWithUrl(oemId.value_or(""), m_isForEverybody);
    m_manager->setInterface(this);
    initDownloadUi();
    return true;
}

const char* UpdateScene::whatIsDone() const {
    return m_isForEverybody ? "正在更新游戏必备资源，请稍等" : "正在根据差异列表下载文件";
}

// Without the frame picture no widget is made and the members stay empty, which is why the
// callbacks test them. The update runs all the same.
void UpdateScene::initDownloadUi() {
    engine::Node* frame = app::addPicture(this, "6002900001", Vec2(getContentSize()) / 2);
    if (!frame) return;
    const engine::Size size = frame->getContentSize();
    const float middle = size.width / 2;

    // Returns the bar with the width of the picture behind it, from which the ends for the texts
    // are worked out. A ground 600 wide in a frame of 800 puts left at 100 and right at 700;
    // without a ground both fall on the middle.
    auto addBarWithGround = [&](float y, const char* picture) {
        engine::Node* ground = app::addPicture(frame, "6002900002", {middle, y});
        engine::ProgressTimer* bar = app::addBar(frame, picture, {middle, y});
        if (ground) bar->setName("bar");
        return std::pair(bar, ground ? ground->getContentSize().width : 0);
    };
    if (m_isForEverybody) {
        auto [bar, width] = addBarWithGround(140, "6002900003");
        const float left = middle - width / 2, right = middle + width / 2;
        m_totalBar = bar;
        m_status = app::addText(frame, whatIsDone(), 24, app::cream, {left, size.height - 145}, 0);
        app::addText(frame, "进度", 22, engine::white, {left, 165}, 0);
        m_totalPercent = app::addText(frame, "0%", 22, engine::white, {right, 165}, 1);
        return;
    }
    auto [bar, width] = addBarWithGround(93, "6002900004");
    const float left = middle - width / 2, right = middle + width / 2;
    m_totalBar = bar;
    m_status = app::addText(frame, whatIsDone(), 24, app::cream, {left, size.height - 90}, 0);
    m_fileName = app::addText(frame, "", 22, engine::white, {left, size.height - 125}, 0);
    m_filePercent = app::addText(frame, "0%", 22, engine::white, {right, size.height - 125}, 1);
    app::addText(frame, "更新阶段:更新代理资料", 24, app::cream, {left, 155}, 0);
    app::addText(frame, "进度", 22, engine::white, {left, 120}, 0);
    m_totalPercent = app::addText(frame, "0%", 22, engine::white, {right, 120}, 1);
    m_fileBar = addBarWithGround(size.height / 2 + 25, "6002900003").first;
}

void UpdateScene::onEnter() {
    CSoundMgr::getHinstance().playSoundBackGround("C_BJ_KaiChang.mp3");
    FilmScene::onEnter();
    startUpdates();
    // The receiver was set in init(), so even a report made within this call reaches the scene.
    m_manager->update();
}

void UpdateScene::onUpdatePercent(UpdateState state, float percent, std::string tip, float filePercent) {
    switch (state) {
        case US_CHECK_VERSION:  // the list may have failed to come before
            if (m_status) m_status->setString(whatIsDone());
            break;
        case US_CHECK_UPDATE:
        case US_DOWN_PRIVATE_RES:
            if (m_totalBar) m_totalBar->setPercentage(percent);
            break;
        case US_DOWNLOADING:
            if (m_status) m_status->setString(whatIsDone());  // archives may have been unpacked before
            showDownloading(percent, tip, filePercent);
            break;
        case US_UNZIP:
            if (m_status) m_status->setString("解压基础文件，请稍候...");
            break;
        case US_FAILED:
            // The tip may be a path: "upd/a/b.zip" is shown as "b.zip". Without a slash rfind()
            // gives npos, and adding 1 wraps to 0, so the whole tip stands. m_next is left alone,
            // as a failed update can still go on.
            if (m_status) m_status->setString(tip.substr(tip.rfind('/') + 1) + "文件下载失败！");
            break;
        case US_SUCCEED:
            if (!m_isForEverybody) {
                m_next = Next::loadsTables;
                break;
            }
            // For everybody m_next stays at waits: update() opens the server list only when World
            // has also finished reading these key words.
            World::getInstance().doReadKeyWords();
            if (m_totalBar) m_totalBar->setPercentage(100);
            if (m_totalPercent) m_totalPercent->setString("100%");
            break;
        case US_FINISH:
            m_next = Next::loadsTables;
            break;
        case US_DOWN_PRIVATE_MD5:
        case US_CHECK_PRIVATE_MD5:
        case US_UNZIP_PRIVATE_RES:
            if (m_totalBar) m_totalBar->setPercentage(100);
            break;
        default:
            break;
    }
}

void UpdateScene::onUpdateTips(UpdateState, const std::string& text) {
    if (m_status) m_status->setString(text);
}

// For everybody the bar never moves back here: at 60, a report of 45 changes nothing and 61 moves
// bar and number. The bar's own value is the memory for this, so what another state has set there
// counts too. A server's bar follows each report.
void UpdateScene::showDownloading(float percent, const std::string& file, float filePercent) {
    if (!m_totalBar) return;
    if (m_isForEverybody && percent <= m_totalBar->getPercentage()) return;
    m_totalBar->setPercentage(percent);
    m_totalPercent->setString(percentText(percent));
    // Made last in the server's layout, so when it is there, the two texts of the file are as
    // well.
    if (!m_fileBar) return;
    m_fileName->setString(file);
    m_fileBar->setPercentage(filePercent);
    m_filePercent->setString(percentText(filePercent));
}

void UpdateScene::update(float) {
    if (m_next == Next::loadsTables) {
        // Set before the call, so that a further update() of this scene doesn't load the tables
        // again.
        m_next = Next::done;
        loadTables();
    } else if (m_next == Next::waits && m_isForEverybody && m_manager->getState() == US_SUCCEED &&
               World::getInstance().isReadKeyWords()) {
        m_next = Next::done;
        openServerList();
    }
}

// Runs only after everybody's update has succeeded, because until then the file in "upd/" could
// still be replaced.
void UpdateScene::openServerList() {
    ResoursLoadMgr::getInstance().readpreLoadInfo();
    const char* updated = "upd/picinfo.txt";  // else it is the installed one, when that is the right one
    World::getInstance().ParsePngInfo(engine::Files::getInstance().exists(updated) ? updated : "picinfo.txt");
    login::openServerList();
}

// If the tables fail to load, neither the maps nor the script nor the login screen is touched.
// m_next is already done, so there is no second try and the scene stays behind the dialog.
void UpdateScene::loadTables() {
    if (!TextLoader::LoadAllTable()) {
        addChild(MessageBoxUi::createWithOneBtn("错误", "XML加载失败!", "确定"), SceneOrder::dialog);
        return;
    }
    MapManager::getInstance().init();
    LoadGameToLua::getInstance().runLayoutScript();
    login::openLoginScreen();
}
