/*
 * Loads picture atlases one at a time, moving the bar along, and then logs the role in at the map
 * server. Entering the scene builds the list of atlases. From then on update takes the atlas at
 * m_next, and goOn moves that index once the atlas is dealt with, whether it was loaded, found
 * loaded already or skipped. When the index reaches the end, updates stop, the login is sent, and
 * a timer offers a retry or the way back if it runs out first.
 */
#include "app/load_asyn_res_scene.h"

#include "app/server_entry.h"
#include "base/settings.h"
#include "engine/files.h"
#include "engine/frame_cache.h"
#include "engine/log.h"
#include "engine/texture_cache.h"
#include "login/link_box.h"
#include "login/pieces.h"
#include "login/screens.h"
#include "login/select_role.h"
#include "net/client_state.h"
#include "net/tcp_client.h"
#include "resource/resours_load_mgr.h"
#include "widgets/scene_order.h"

static constexpr float answerTime = 20;  // seconds for the map server to let the role in
static constexpr const char* captionText = "正在加载配置文件，此过程不消耗流量";

bool LoadAsynResScene::init() {
    ClientState::getInstance().m_nGameState = GameState::loading;
    m_handlers.start(this, {{ID_COMMAND_SERVER_PLAY_FULL, &LoadAsynResScene::onServerPlayFull}});
    if (!FilmScene::init()) return false;
    setName("LoadAsynResScene");

    const engine::Vec2 place{getContentSize().width / 2, 130};
    login::addFile(this, "bk.png", place);
    m_bar = engine::ProgressTimer::create(engine::Sprite::create("progress.png"));
    m_bar->setPosition(place);
    m_bar->setType(engine::ProgressTimer::Type::bar);
    m_bar->setMidpoint({0, 0});
    m_bar->setBarChangeRate({1, 0});
    addChild(m_bar);
    m_caption = engine::Label::create(captionText, 24);
    m_caption->setPosition(place + engine::Vec2(0, 30));
    addChild(m_caption);
    m_pointer = login::addFile(this, "poing.png", place + engine::Vec2(0, 2));
    return true;
}

void LoadAsynResScene::onEnter() {
    ClientCfg::getInstance().setInt("general", "EnterGameSteps", 7);
    ClientCfg::getInstance().flush();
    initFileInfo();
    startUpdates();
    FilmScene::onEnter();
    SelectRole::getInstance().open();
}

void LoadAsynResScene::onExit() {
    stopTimer({this, &LoadAsynResScene::LoginGameAgain});
    SelectRole::getInstance().close();
    FilmScene::onExit();
}

void LoadAsynResScene::StopUpdate() {
    m_stopped = true;
    stopUpdates();
    stopTimer({this, &LoadAsynResScene::LoginGameAgain});
}

// Lists only pictures that exist, so missing ones neither cost a step nor count in the percentage.
// A plain item gives at most one atlas. An item of a role gives up to ten, one for each action:
// "rawImg/12" becomes "rawImg/1200.png" to "rawImg/1208.png" and "rawImg/1210.png", with no action
// 9.
void LoadAsynResScene::initFileInfo() {
    m_atlases.clear();
    auto add = [this](const std::string& name, const char* extension) {
        if (engine::Files::getInstance().exists(name + extension)) m_atlases.push_back({name, extension});
    };
    for (const loadItem& item : ResoursLoadMgr::getInstance().getPreloadList()) {
        if (item.id.empty()) continue;
        const std::string name = "rawImg/" + item.id;
        if (item.picType != loadItem::roleFamily) {
            add(name, item.picType == loadItem::compressed ? ".pvr.ccz" : ".png");
            continue;
        }
        if (item.rolePart == 0 && item.roleType == 1) continue;
        for (int action : {0, 1, 2, 3, 4, 5, 6, 7, 8, 10}) {
            add(engine::format("%s%02d", name.c_str(), action), ".png");
        }
    }
}

void LoadAsynResScene::update(float) {
    if (m_loading) return;
    // This is reached with nothing left when the list is empty from the start. goOn then goes
    // straight to the map server, and m_atlases is never indexed.
    if (checkFinish()) return goOn();
    const Atlas& atlas = m_atlases[m_next];
    if (engine::FrameCache::getInstance().isLoaded(atlas.list())) {
        // An earlier screen has loaded this atlas; keep its texture in memory like those loaded here.
        const std::string picture = atlas.name + atlas.extension;
        ResoursLoadMgr::getInstance().saveTextureCache(picture,
                                                       engine::TextureCache::getInstance().find(picture));
        return goOn();
    }
    // The flag is set before the request, so the callback that clears it can't come first. Until
    // then update returns at once, which keeps a single picture under way and m_next on its atlas.
    // The Ref in the callback holds the scene while the picture is read, even if another scene has
    // replaced it.
    m_loading = true;
    engine::TextureCache::getInstance().loadInBackground(
        atlas.name + atlas.extension,
        [scene = engine::Ref(this)](engine::Texture* texture) { scene->onPictureRead(texture); });
}

// A picture that can't be read is skipped, and loading goes on with the next atlas.
void LoadAsynResScene::onPictureRead(engine::Texture* texture) {
    m_loading = false;
    if (texture) loadImageSuccess(*texture);
    // After the scene is left or stopped, a late picture is still stored, but the index stays.
    // Going on could otherwise send the login from a scene that is no longer shown.
    if (isEntered() && !m_stopped) goOn();
}

void LoadAsynResScene::loadImageSuccess(engine::Texture& texture) {
    const Atlas& atlas = m_atlases[m_next];
    engine::FrameCache::getInstance().load(atlas.list(), &texture);
    ResoursLoadMgr::getInstance().saveTextureCache(atlas.name + atlas.extension, &texture);
}

void LoadAsynResScene::goOn() {
    ++m_next;
    updateProgress();
    if (!checkFinish()) return;
    stopUpdates();
    enterMapServer();
}

void LoadAsynResScene::updateProgress() {
    // The division is of whole numbers: 3 of 8 atlases give 37, shown as "37.0%". An empty list
    // counts as 0, which avoids a division by zero.
    const size_t percent = m_atlases.empty() ? 0 : m_next * 100 / m_atlases.size();
    m_caption->setString(engine::format("%s...%0.1f%s", captionText, static_cast<float>(percent), "%"));
    m_bar->setPercentage(percent);
    if (!m_pointer) return;
    const float width = m_bar->getContentSize().width;
    // The bar's position is taken as its middle, so half the width is subtracted to find the left
    // end. With the middle at 500, a width of 400 and 37 percent, the pointer stands at 500 - 200
    // + 148 = 448.
    m_pointer->setPositionX(m_bar->getPositionX() - width / 2 + width * m_bar->getPercentage() / 100);
}

void LoadAsynResScene::enterMapServer() {
    startTimer({this, &LoadAsynResScene::LoginGameAgain}, answerTime, 1);
    app::sendDevice(SelectRole::getInstance().GetAccountID());
    app::sendMapServerLogin();
}

void LoadAsynResScene::LoginGameAgain(float) {
    auto* box =
        MessageBoxUi::createWithTwoBtn("提示", "服务器繁忙，请耐心等待或者重新连接。", "重连", "返回登录");
    box->okPressed().connect(this, &LoadAsynResScene::TryLoginGameAgain);
    box->cancelPressed().connect(this, &LoadAsynResScene::BackToLoginUI);
    addChild(box, SceneOrder::dialog);
}

// Only the connection is made anew here; no login is sent from this method. The link state is set
// before connecting, so it already tells of a repeated attempt when the connection reports back.
// The timer is started again, so a second silence brings the same question.
void LoadAsynResScene::TryLoginGameAgain() {
    ClientState& state = ClientState::getInstance();
    state.setLinkState(LinkState::mapServerAgain);
    startTimer({this, &LoadAsynResScene::LoginGameAgain}, answerTime, 1);
    c_tcp_client::getSingleton()->connect(state.getMapServerAddress().c_str(), state.getMapServerPort());
}

void LoadAsynResScene::BackToLoginUI() {
    stopTimer({this, &LoadAsynResScene::LoginGameAgain});
    c_tcp_client::getSingleton()->close();
    ClientState::getInstance().m_bLinkNotice = false;
    login::openLoginScreen();
}

void LoadAsynResScene::onServerPlayFull() {
    // Without this the question about a busy server would still come up over this notice when the
    // time runs out.
    stopTimer({this, &LoadAsynResScene::LoginGameAgain});
    widgets::showLinkBox("提示", "服务器玩家已满请稍后再试..", "确定",
                         {this, &LoadAsynResScene::gotoSelectServer});
}

void LoadAsynResScene::gotoSelectServer() {
    c_tcp_client::getSingleton()->close();
    SelectRole::getInstance().onBackToLogin();
}
