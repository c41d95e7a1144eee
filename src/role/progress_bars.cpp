#include "role/progress_bars.h"

#include "engine/actions.h"
#include "engine/label.h"
#include "engine/view.h"
#include "resource/c_downloader.h"
#include "resource/down_load_manager.h"
#include "role/role_manager.h"
#include "widgets/controls/qx_normal_progress_timer.h"
#include "widgets/cpp_lua.h"
#include "widgets/pictures/qx_ui_sprite.h"
#include "widgets/scene_order.h"

constexpr float lingerTime = 0.25f;  // seconds that a bar stays after its last news

void WorldProgressBar::build(float y) {
    setPosition(engine::View::getInstance().getWindowSize().width / 2, y);
    setVisible(false);
    m_frame = QXUISprite::create("6000700339");
    addChild(m_frame);
    m_bar = QXNormalProgressTimer::create("6000700340");
    m_bar->setType(engine::ProgressTimer::Type::bar);
    m_bar->setMidpoint({0, 0});
    m_bar->setBarChangeRate({1, 0});
    m_bar->setPosition(19, 1);
    addChild(m_bar);
}

float WorldProgressBar::getPercentage() const {
    return m_bar->getPercentage();
}

// Downloads.

bool DownloadProgressUI::init() {
    build(250);
    return true;
}

void DownloadProgressUI::update(float seconds) {
    DownLoadManager& downloads = DownLoadManager::sharedInstance();
    DownloaderMsg& reports = DownloaderMsg::getInstance();
    if (const stuDownData& latest = downloads.getDownData(); latest.total > 0) {
        reports.setProgress(latest.url, static_cast<int>(latest.received), static_cast<int>(latest.total));
        downloads.freeDownData();
    }
    if (const auto [received, total] = reports.getCurProgress(); total > 0) {
        reports.doFinish();
        m_sinceReport = 0;
        m_bar->setPercentage(received * 100.f / total);
        setVisible(true);
    }
    if (isVisible() && (m_sinceReport += seconds) >= lingerTime) setVisible(false);
}

// Mounting.

bool RideIngProgressUI::init() {
    build(250);
    return true;
}

void RideIngProgressUI::startRideTimeOut(bool show) {
    m_running = true;
    m_done = false;
    m_percent = m_sinceDone = 0;
    if (!show) return;
    m_frame->stopAllActions();
    m_frame->setOpacity(255);
    setVisible(true);
}

// It fills by frames, not by time.
void RideIngProgressUI::update(float seconds) {
    if (!m_running) return;
    if (m_done) {
        if ((m_sinceDone += seconds) < lingerTime) return;
        m_running = false;
        m_bar->setPercentage(0);
        return setVisible(false);
    }
    RoleManager& roles = RoleManager::getInstance();
    // When the player no longer mounts, it runs on unseen: others may wait for it.
    if (const Player* own = roles.getLocalPlayer(); !own || !own->isRiding()) setVisible(false);
    m_percent += roles.isLoadFinish() ? 10 : 0.5f;
    m_done = m_percent > 100;
    m_bar->setPercentage(std::min(m_percent, 100.f));
    if (!m_done) return;
    roles.reSetProgress();
    if (isVisible()) m_frame->runAction(engine::FadeTo::out(lingerTime));
}

// Using an item.

bool UseItemProgressUI::init() {
    build(300);
    m_title = engine::Label::create("", 18, "Arial");
    m_title->setColor({0, 255, 0});
    m_title->setPosition(0, -20);
    addChild(m_title);
    return true;
}

void UseItemProgressUI::RunUseItemProgress(int64_t roleId, float seconds, const std::string& title,
                                           const std::string& completionFunction,
                                           const std::string& breakFunction, const std::string& parameter) {
    StopIt();
    m_roleId = roleId;
    m_duration = seconds;
    m_elapsed = 0;
    m_completionFunction = completionFunction;
    m_breakFunction = breakFunction;
    m_parameter = parameter;
    m_running = true;
    m_title->setString(title);
    m_bar->setPercentage(0);
    setVisible(true);
}

void UseItemProgressUI::StopIt() {
    if (m_running) finish(m_breakFunction);
}

void UseItemProgressUI::update(float seconds) {
    if (!m_running) return;
    m_elapsed += seconds;
    if (!(m_elapsed < m_duration)) return finish(m_completionFunction);
    m_bar->setPercentage(std::trunc(m_elapsed * 100 / m_duration));
    const Role* player = RoleManager::getInstance().getLocalPlayer();
    if (player && player->isMoving()) StopIt();
}

void UseItemProgressUI::finish(const std::string& function) {
    m_running = false;
    setVisible(false);
    if (!function.empty())
        CppLua::getInstance().SndLuaMessage(m_roleId, "", function, false, false, m_parameter, "");
}

// All three.

ProgressBars& ProgressBars::getInstance() {
    static auto* instance = new ProgressBars;
    return *instance;
}

void ProgressBars::init(engine::Node* scene) {
    destroy();
    m_download = DownloadProgressUI::create();
    m_ride = RideIngProgressUI::create();
    m_useItem = UseItemProgressUI::create();
    for (engine::Node* bar : getAll()) scene->addChild(bar, SceneOrder::progressBar, SceneOrder::progressBar);
}

void ProgressBars::destroy() {
    if (!m_download) return;
    for (engine::Node* bar : getAll()) bar->removeFromParent();
    *this = {};
}

void ProgressBars::update(float seconds) {
    if (!m_download) return;
    for (engine::Node* bar : getAll()) bar->update(seconds);
}

void ProgressBars::startRideProgress(bool show) {
    if (m_ride) m_ride->startRideTimeOut(show);
}

void ProgressBars::StopUseItemProgress() {
    if (m_useItem) m_useItem->StopIt();
}
