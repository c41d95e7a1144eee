/*
 * Shows three linked lists, of recent servers, groups and the servers of one group, and starts the
 * chosen server. Rows hold pointers and references into the groups of gameConfig, so these must
 * stay in place while the screen lives. A tap moves the highlight between the lists and sets
 * m_pSelectServer, which the start button reads. Starting hands the server to Login, WebPay and
 * the animation cache and saves it in the settings, from which the recent list is filled the next
 * time.
 */
#include "login/scene_server_list.h"

#include <algorithm>
#include <map>

#include "base/pictures.h"
#include "base/settings.h"
#include "config/game_config.h"
#include "engine/color_layer.h"
#include "engine/files.h"
#include "engine/log.h"
#include "engine/main_loop.h"
#include "engine/texture_cache.h"
#include "item/web_pay.h"
#include "login/login.h"
#include "login/notice_frames.h"
#include "login/pieces.h"
#include "login/screens.h"
#include "resource/sound_mgr.h"
#include "resource/zq_animation_cache.h"
#include "widgets/dialogs/age16_tip_ui.h"
#include "widgets/pictures/atlas_picture.h"
#include "world/world.h"

using engine::Size;
using engine::Vec2;

namespace {

constexpr const char* clientVersion = "2.0.5";  // as the login server knows it
// The notice is ordered among the children of the panel, the panel among those of the scene, so
// the two numbers don't compete.
constexpr int noticeOrder = 400, panelOrder = 1000;

// The groups of servers; empty when the server list has no zone for this client's agent id.
const std::vector<groupItem>& serverGroups() {
    // Gives callers something valid to refer to when there is no zone; they can loop over it
    // without a check.
    static const std::vector<groupItem> none;
    const gameConfig& config = *gameConfig::getInstance();
    const ServerZoneItem* zone = config.getZoneItem(config.logger.agentid);
    return zone ? zone->groups : none;
}

std::string serverKey(const ServerItem& server) {
    // Identifies a server in the settings. If its ip, port or id changes in the configuration, the
    // saved key no longer matches and the server drops out of the recent list.
    return engine::format("%s-%d-%s", server.ip.c_str(), server.port, server.id.c_str());
}

std::string recentSetting(size_t index) {
    return "LoginIndex_" + std::to_string(index);
}

}  // namespace

bool SceneServerList::init() {
    if (!Scene::init()) return false;
    setName("SceneServerList");
    addChild(engine::ColorLayer::create({255, 255, 255, 255}));
    if (Node* picture = login::addFile(this, World::getInstance().GetLoginPic(), login::middleOf(this))) {
        const Size size = picture->getContentSize(), window = getContentSize();
        // The larger factor fills the window without distortion. A picture of 1000 x 720 in a
        // window of 1280 x 720 gets 1.28 rather than 1, and its height sticks out.
        picture->setScale(std::max(window.width / size.width, window.height / size.height));
    }
    SelectServerUIEx* panel = SelectServerUIEx::create();
    panel->setEventCallBack(this);
    addChild(panel, panelOrder);
    return true;
}

bool SceneServerList::onSelectServerList(int choice) {
    if (choice == 0) engine::MainLoop::getInstance().end();
    return true;
}

// A list.

QXNormalButton* SelectServerUIEx::List::addRow(const std::string& name,
                                               const engine::Callback<void(QXNormalButton*)>& tapped) {
    auto* item = Node::create();
    item->setContentSize(rowSize);
    QXNormalButton* row = login::addButton(item, "", {rowPicture, login::middleOf(item)}, {});
    // The handler belongs to the row it captures, so the pointer is valid whenever it runs;
    // `tapped` is copied into it.
    login::onPress(row, [row, tapped] { tapped(row); });
    row->setPressZoom(0);
    row->setSizeFollowsPicture(false);
    engine::Label* label = login::addText(row, name, 24, {255, 244, 191}, login::middleOf(row));
    if (engine::Files::getInstance().exists(login::fontFile)) label->setFontFile(login::fontFile);
    view->addItem(item);
    return row;
}

void SelectServerUIEx::List::highlight(QXNormalButton* row) {
    // The former row gets its plain picture back first. This also works when the same row is
    // passed again, as it is then lit once more.
    if (highlighted) highlighted->loadTextureNormal(AtlasPicture::find(rowPicture));
    highlighted = row;
    if (row) row->loadTextureNormal(AtlasPicture::find(getNextImageName(rowPicture, 1)));
}

void SelectServerUIEx::List::clear() {
    // Forgotten before the rows go, or the next highlight() would touch a button that no longer
    // exists.
    highlighted = nullptr;
    view->removeAllItems();
}

// Building.

bool SelectServerUIEx::init() {
    if (!Layer::init()) return false;
    initUiInfo();
    return true;
}

SelectServerUIEx::~SelectServerUIEx() {
    // The children have to go first: textures that they still hold would not count as unused.
    removeAllChildren();
    engine::TextureCache::getInstance().removeUnused();
}

void SelectServerUIEx::initUiInfo() {
    addPanels();
    addButtons();
    // The panels must exist by now, as they create the lists' views. The recent servers come
    // before the groups, because initServerListView() looks at whether a recent one is
    // highlighted.
    initAllAgentListView();
    initGroupListView();
    login::addPicture(this, {"6000400083", {login::middleOf(this).x + 20, 30}});
    addCovers();
    CheckOpenNoticeFrame();
}

void SelectServerUIEx::addPanels() {
    // A panel stands so many of its widths and so many points from the middle of the window.
    auto addPanel = [this](const char* picture, int widths, const Vec2& offset, const char* title,
                           float margin) {
        Node* panel = login::addPicture(this, {picture, {}}, 1);
        const Size size = panel->getContentSize();
        // The size is known only once the picture is there, so the panel is placed afterwards.
        // With a width of 400, -1 widths and an offset of 60, it stands 340 left of the middle.
        panel->setPosition(login::middleOf(this) + Vec2(widths * size.width, 0) + offset);
        Node* heading = login::addPicture(panel, {title, {}});
        heading->setPosition(size.width / 2, size.height - heading->getContentSize().height - margin);
        return panel;
    };
    Node* recent = addPanel("6000400021", -1, {60, 40}, "6000400024", 24);
    Node* groups = addPanel("6000400022", 0, {35, 35}, "6000400025", 12);
    Node* servers = addPanel("6000400023", 1, {50, 35}, "6000400026", 12);
    m_recent.view = login::addList(recent, {420, 510}, {login::middleOf(recent).x, 305});
    m_groups.view = login::addList(groups, {390, 510}, {195, 280});
    m_servers.view = login::addList(servers, {390, 510}, {195, 280});
    m_recent.view->setName("recentServers");
    m_servers.view->setName("servers");
}

void SelectServerUIEx::addButtons() {
    using login::addButton;
    const float middle = login::middleOf(this).x;
    addButton(this, "start", {"6000400028", {middle + 440, 50}},
              {this, &SelectServerUIEx::OnSelectStartGameCallBack})
        ->setPressZoom(0);
    addButton(this, "age", {"6000400075", {middle - 600, 55}},
              {this, &SelectServerUIEx::OnOpen16AgeBoxCallBack})
        ->setPressZoom(0);
    addButton(this, "service", {"6000400059", {middle - 500, 54}},
              {this, &SelectServerUIEx::OnOpenAgreeFrameCallBack_3})
        ->setAnchorPoint({0, 0.5f});
}

// Covers both sides of a window that is wider than 1280, so that only its middle shows.
void SelectServerUIEx::addCovers() {
    constexpr float halfWidth = 640;
    const Vec2 middle = login::middleOf(this);
    for (float side : {-1, 1}) {
        // Each cover is half a window wide and begins 640 from the middle. In a window of 1600 the
        // right one is centred at 800 + 640 + 400 = 1840 and so reaches from 1440 past the edge at
        // 1600. At a width of 1280 or less both lie outside.
        const Vec2 place = middle + Vec2(side * (halfWidth + middle.x / 2), 0);
        login::addPicture(this, {login::shadePicture, place}, 5)->setSize({middle.x, 2 * middle.y});
    }
}

void SelectServerUIEx::initAllAgentListView() {
    m_recent.clear();
    readLastZoneInfo();
    std::map<std::string, const ServerItem*> servers;
    for (const groupItem& group : serverGroups()) {
        for (const ServerItem& server : group.servers) servers[serverKey(server)] = &server;
    }
    for (const std::string& key : m_vecLastZone) {
        // For a key that the configuration no longer has, operator[] inserts a null, which the
        // next line skips. The key itself stays in m_vecLastZone.
        const ServerItem* server = servers[key];
        if (!server) continue;
        QXNormalButton* added = m_recent.addRow(server->name, [this, server](QXNormalButton* row) {
            OnSelectLastServerItemCallBack(row, *server);
        });
        // The latest server that still exists becomes the default choice. m_tappedServer stays
        // untouched, which tells this default from a tap.
        if (m_recent.highlighted) continue;
        m_recent.highlight(added);
        m_pSelectServer = server;
    }
}

void SelectServerUIEx::initGroupListView() {
    m_groups.clear();
    for (const groupItem& group : serverGroups()) {
        // Shows the first group that has servers: while the list is empty, the next group is
        // tried. Nothing in it is chosen, so the recent default stands.
        if (m_servers.view->getItemCount() == 0) initServerListView(group, false);
        m_groups.addRow(group.name,
                        [this, &group](QXNormalButton* row) { OnSelectGroupItemCallBack(row, group); });
    }
}

void SelectServerUIEx::initServerListView(const groupItem& group, bool choosesFirst) {
    m_servers.clear();
    // The highlighted server row is gone with the list, so the choice falls back to the last
    // tapped server, or to none. If a recent server is highlighted, it remains chosen.
    if (!m_recent.highlighted) m_pSelectServer = m_tappedServer;
    for (const ServerItem& server : group.servers) {
        QXNormalButton* added = m_servers.addRow(
            server.name, [this, &server](QXNormalButton* row) { OnSelectServerItemCallBack(row, server); });
        // Only the first row is chosen, and only after a tap on a group. An empty group never gets
        // here, so the highlight of a recent server survives it.
        if (!choosesFirst || m_servers.highlighted) continue;
        m_recent.highlight(nullptr);
        m_servers.highlight(added);
        m_pSelectServer = &server;
    }
}

void SelectServerUIEx::CheckOpenNoticeFrame() {
    if (NoticeFrameUI::takeTurn()) addChild(NoticeFrameUI::create(), noticeOrder);
}

// Choosing.

void SelectServerUIEx::OnSelectLastServerItemCallBack(QXNormalButton* row, const ServerItem& server) {
    cancelSelectOther();
    m_recent.highlight(row);
    m_pSelectServer = m_tappedServer = &server;
}

void SelectServerUIEx::cancelSelectOther() {
    // Without a highlighted group, the next tap on that same group is not ignored and chooses its
    // first server again.
    m_servers.highlight(nullptr);
    m_groups.highlight(nullptr);
}

void SelectServerUIEx::OnSelectGroupItemCallBack(QXNormalButton* row, const groupItem& group) {
    // A second tap would rebuild the list and replace the player's choice by the first server.
    if (row == m_groups.highlighted) return;
    m_groups.highlight(row);
    initServerListView(group, true);
}

void SelectServerUIEx::OnSelectServerItemCallBack(QXNormalButton* row, const ServerItem& server) {
    m_recent.highlight(nullptr);
    m_servers.highlight(row);
    m_pSelectServer = m_tappedServer = &server;
}

void SelectServerUIEx::OnSelectStartGameCallBack() {
    // There is no choice when no recent server is known and nothing has been chosen yet.
    if (!m_pSelectServer) return;
    const ServerItem& server = *m_pSelectServer;
    // Set only by a tap on a server's row. With the default of the recent list, or the first
    // server of a group, and no such tap before, the music plays on.
    if (m_tappedServer) CSoundMgr::getHinstance().stopBackGround(false);
    Login::getInstance().setSeverInfo(
        {server.ip, std::to_string(server.port), clientVersion, server.serverid, server.landId, server.name});
    saveLastZoneInfo(server);
    ZQAnimationCache::getInstance().setServerID(server.id);
    WebPay::GetInstance().SetServerIp(server.ip);
    WebPay::GetInstance().SetServerID(server.serverid);
    // Comes last, because it can lead on to the login screen, which replaces this one. `server`
    // outlives that, as it belongs to gameConfig.
    login::updateServerFiles(server.oemid);
}

void SelectServerUIEx::OnOpen16AgeBoxCallBack() {
    addChild(Age16TipUI::create(), login::popupOrder);
}

void SelectServerUIEx::OnOpenAgreeFrameCallBack_3() {
    addChild(ServiceFrameUI::create(), login::popupOrder);
}

// The servers that this device has started.

void SelectServerUIEx::readLastZoneInfo() {
    constexpr int mostBelieved = 10000;  // of a count that a damaged file may name
    const ClientCfg& settings = ClientCfg::getInstance();
    m_vecLastZone.clear();
    // A negative count is harmless too, since the loop then doesn't run.
    const int count = std::min(settings.getInt("general", "LoginServerCount", 0), mostBelieved);
    for (int index = 0; index < count; ++index) {
        std::string key = settings.getString("general", recentSetting(index), "");
        if (!key.empty()) m_vecLastZone.push_back(std::move(key));
    }
}

void SelectServerUIEx::saveLastZoneInfo(const ServerItem& server) {
    ClientCfg& settings = ClientCfg::getInstance();
    // SelectRole::DoReload() reads the address, port, version and server id back under these same
    // names, so both places have to change together.
    settings.setString("general", "_Name", server.name);
    settings.setString("general", "_IP", server.ip);
    settings.setInt("general", "_Port", server.port);
    settings.setString("general", "_Version", clientVersion);
    settings.setInt("general", "iServeriD", server.serverid);
    settings.setInt("general", "iLand_ID", server.landId);
    gameConfig::getInstance()->curServer = &server;

    // Removing the key before putting it in front avoids duplicates: from A, B, C a start of C
    // makes C, A, B, and a start of a new D makes D, A, B, C.
    std::erase(m_vecLastZone, serverKey(server));
    m_vecLastZone.insert(m_vecLastZone.begin(), serverKey(server));
    settings.setInt("general", "LoginServerCount", static_cast<int>(m_vecLastZone.size()));
    for (size_t index = 0; index < m_vecLastZone.size(); ++index)
        settings.setString("general", recentSetting(index), m_vecLastZone[index]);
    settings.flush();
}
