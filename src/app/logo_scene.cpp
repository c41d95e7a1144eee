/*
 * Finds out from the web which servers there are, and leads either to a newer client or on to the
 * film. init reads "config.xml" and asks the agent addresses; getHttpResponse accepts an answer,
 * or falls back on the stored one, and hands it to follow. That starts a download if an upgrade is
 * demanded, and else goes to continueWithDocument. A player who has not yet agreed gets the
 * agreement frames there, and leaving them calls continueWithDocument a second time, now with the
 * consent saved.
 */
#include "app/logo_scene.h"

#include <tinyxml2.h>

#include "android/java_bridge.h"
#include "app/new_package.h"
#include "app/play_video.h"
#include "app/start_widgets.h"
#include "app/update_list.h"
#include "base/codecs.h"
#include "base/day_time.h"
#include "base/deployment.h"
#include "base/file_tools.h"
#include "base/md5.h"
#include "base/settings.h"
#include "config/game_config.h"
#include "config/string_mgr.h"
#include "engine/actions.h"
#include "engine/files.h"
#include "engine/frame_cache.h"
#include "engine/log.h"
#include "engine/main_loop.h"
#include "engine/texture_cache.h"
#include "engine/view.h"
#include "login/link_box.h"
#include "login/login_site.h"
#include "login/pieces.h"
#include "login/web_frame_ui.h"

using engine::Files;
using engine::Vec2;
using login::addFile, login::addList, login::addPage;
namespace json = engine::json;

namespace {

constexpr const char* listTag = "Logger";
constexpr const char* configName = "config.xml";
constexpr const char* packageComes = "正在下载版本文件，请耐心等待!";
// Each sign stands in front of an enciphered text and is cut off before deciphering. They differ
// because a reply and the stored copy use different keys. A text without its sign is taken as
// plain JSON.
constexpr std::string_view replySign = "rexo_xxtea_sign", cacheSign = "talvo";

const Vec2 offscreen{-2000, -2000};  // where frames wait that aren't shown
const Vec2 shownHolder{254, 215}, hiddenHolder{-2725, -2718};
const Vec2 titlePlace{254, 425};
constexpr float secondsBeforeFilm = 0.18f;

const std::string userAgreementTitle = "agreement/6015400053.png", privacyTitle = "agreement/6015400054.png";

// The JSON in a text that may have more around it.
std::string cutJson(const std::string& text) {
    size_t first = text.find('{'), last = text.rfind('}');
    return first == std::string::npos || last == std::string::npos || last < first
               ? ""
               : text.substr(first, last - first + 1);
}

std::string cachePath() {
    return Files::getInstance().getWritablePath() + update::lastAnswerName;
}

// With the updated key, or else with the installed one.
std::string decipher(const std::string& text, std::string base::Deployment::*key) {
    // Whether a key fits is judged by the result: the text must hold a JSON object. If neither key
    // gives one, the result is empty, which later fails as JSON like any other bad answer. The
    // member pointer chooses which key of a deployment is tried, for a reply or for the stored
    // copy.
    for (const base::Deployment* keys : {&base::deployment(), &base::installedDeployment()}) {
        const std::string plain = xxtea_decrypt(text, keys->*key).value_or("");
        if (json::parse(cutJson(plain)).IsObject()) return plain;
    }
    return "";
}

std::string readCache() {
    const std::string text = Files::getInstance().readText(update::lastAnswerName);
    return cutJson(text.starts_with(cacheSign)
                       ? decipher(text.substr(cacheSign.size()), &base::Deployment::agentCacheKey)
                       : text);
}

// Each promoter has its own package, in a folder of its name: "host/game.apk" becomes "host/7/game.apk".
std::string packageAddress(std::string address, const std::string& promoter) {
    size_t name = address.rfind('/');
    // The promoter "0" has no folder of its own, and an address without a slash offers no place to
    // insert one; both stay as they are.
    if (promoter == "0" || name == std::string::npos) return address;
    return address.insert(name + 1, promoter + "/");
}

// Those of newer clients, whole or not: the installer is done with them once this client needs none.
void removePackages() {
    const Files& files = Files::getInstance();
    const std::string folder = files.getWritablePath();
    for (const std::string& name : files.list(folder)) {
        // The search finds ".apk" anywhere in the name, so an unfinished file such as
        // "game.apk.tmp" goes too. Names ending in a slash are folders and stay.
        if (name.find(".apk") != std::string::npos && !name.ends_with('/')) files.remove(folder + name);
    }
}

// All three conditions must hold: a version is given, it is newer than this client, and
// needUpgrade is at least 1. A newer version alone does not force the download.
bool demandsUpgrade(const json::Value& config) {
    const std::string version = json::text(config, "version");
    return !version.empty() && isAppNewVersion(version) && json::integer(config, "needUpgrade") >= 1;
}

}  // namespace

bool LogoScene::init() {
    if (!Scene::init()) return false;
    update::followNewPackage();  // before anything reads the game's files
    for (const char* atlas : {"60001", "60004", "60029"}) {
        engine::FrameCache::getInstance().load(std::string("rawImg/") + atlas + ".plist");
    }
    engine::Size visible = engine::View::getInstance().getVisibleSize();
    centerPoint = engine::View::getInstance().getVisibleOrigin() + Vec2(visible) / 2;
    logoSprite = addFile(this, "Logo.png", centerPoint);
    if (logoSprite) {
        engine::Size size = logoSprite->getContentSize();
        // The larger ratio makes the logo cover the whole view, at the cost of its edges. A
        // picture of 1024 x 768 in a view of 1280 x 720 has the ratios 1.25 and 0.94; scaled by
        // 1.25 it is 1280 x 960 and overlaps above and below.
        logoSprite->setScale(std::max(visible.width / size.width, visible.height / size.height));
    }
    initUpdateVersionUI();
    // This must come before the request, which uses the address read here. The promoter is needed
    // later too, when the address of a package is put together.
    readConfigInfo();
    requestAgentInfo();
    // A player who agreed at an earlier start sees the logo while the request runs. For a new one
    // it is hidden until leaveAgreements shows it again through GotoNextLoading.
    if (ClientCfg::getInstance().getInt("general", "AllowAgreement_1", 0) != 0) {
        GotoNextLoading();
    } else if (logoSprite) {
        logoSprite->setVisible(false);
    }
    return true;
}

LogoScene::~LogoScene() {
    engine::TextureCache::getInstance().removeUnused();
}

// The agent configuration.

static std::string& givenAgentAddress() {
    // The string is made at first use and never destroyed, so it can be set before any scene
    // exists and stays valid while the process ends.
    static auto* address = new std::string;
    return *address;
}

void LogoScene::setAgentAddress(const std::string& address) {
    givenAgentAddress() = address;
}

using ConfigInfo = std::map<std::string, std::string>;  // texts by the names of their elements

// Reads only the direct children of the root element. An element without text gives an empty
// string, and of two with the same name the later one counts. A file that is missing or broken
// gives an empty map, so callers that look up a name get an empty text instead of an error.
static ConfigInfo readConfig(const std::string& path) {
    ConfigInfo info;
    const std::string text = Files::getInstance().readText(path);
    tinyxml2::XMLDocument document;
    if (document.Parse(text.c_str(), text.size()) != tinyxml2::XML_SUCCESS || !document.RootElement())
        return info;
    for (auto* element = document.RootElement()->FirstChildElement(); element;
         element = element->NextSiblingElement()) {
        info[element->Name()] = element->GetText() ? element->GetText() : "";
    }
    return info;
}

void LogoScene::readConfigInfo() {
    ConfigInfo info = readConfig(configName);
    agentUrl = info["url"];
    promoter = info["promoter"];
    gameConfig::getInstance()->setStrInfo(gameConfig::promoterName, info["promoterName"]);
    gameConfig::getInstance()->setStrInfo(gameConfig::promoter, promoter);
}

void LogoScene::requestAgentInfo() {
    m_addresses = {givenAgentAddress()};
    if (givenAgentAddress().empty()) {
        // Addresses are taken from the end, so the one from the current "config.xml" is asked
        // first and the packaged one after it. The current one is dropped if it is empty or the
        // same as the packaged one, so no address is asked twice in a round. One entry remains in
        // each case, which askNextAddress needs.
        m_addresses = {readConfig(Files::getInstance().getPackagedPath() + configName)["url"], agentUrl};
        if (agentUrl.empty() || m_addresses.front() == agentUrl) m_addresses.pop_back();
    }
    askNextAddress();
}

// Needs at least one address in the list, since it takes the last without checking. Each address
// is removed as it is asked, so the list holds just those still untried. The tick changes the
// query, which keeps a cache on the way from answering with an older configuration.
void LogoScene::askNextAddress() {
    const std::string address = std::move(m_addresses.back());
    m_addresses.pop_back();
    engine::HttpClient::getInstance().get(
        engine::format("%s?tick=%lld", address.c_str(), static_cast<long long>(DayTime::tick())), listTag,
        {this, &LogoScene::getHttpResponse});
}

// The answer goes through getHttpResponse like that of an agent, so a good one is also stored as
// the last answer and followed.
void LogoScene::requestOtherUrl() {
    engine::HttpClient::getInstance().get(
        engine::format("%s/rtst/CliOServerList.json?tick=%lld", base::deployment().testListAddress.c_str(),
                       static_cast<long long>(DayTime::tick())),
        listTag, {this, &LogoScene::getHttpResponse});
}

// An answer counts if the request succeeded with status 200 and the text, deciphered where signed,
// holds a config or a zone list. Otherwise the stored answer is tried first, and only if that is
// unusable the next address. The box with the retry comes last, and only while the scene is shown.
void LogoScene::getHttpResponse(const engine::HttpResponse& response) {
    engine::log("szStatus: HTTP Status Code:%d, tag=%s", response.status, response.tag.c_str());
    if (response.success && response.status == 200) {
        bool enciphered = response.body.starts_with(replySign);
        std::string text = response.body;
        if (enciphered) text = decipher(text.substr(replySign.size()), &base::Deployment::agentReplyKey);
        // An error page in its place is no answer, and the last good one stays.
        if (const json::Document document = parseJsonStr(cutJson(text)); document.IsObject()) {
            // An enciphered answer is stored enciphered again, under the key and sign of the
            // cache, so readCache can tell it from a plain one. A plain answer is stored as its
            // JSON alone.
            Files::getInstance().write(
                cachePath(),
                enciphered ? std::string(cacheSign) + xxtea_encrypt(text, base::deployment().agentCacheKey)
                           : cutJson(text));
            return follow(document);
        }
    } else {
        engine::log("Error buffer:%s", response.error.c_str());
    }
    if (Files::getInstance().exists(update::lastAnswerName)) {
        if (const json::Document kept = parseJsonStr(readCache()); kept.IsObject()) return follow(kept);
    }
    if (!m_addresses.empty()) return askNextAddress();
    if (!isEntered()) return;
    widgets::showLinkBox("错误", "无法获取服务器列表，请检查网络。", "重试",
                         {this, &LogoScene::requestAgentInfo});
}

void LogoScene::responseIntranetInfo(const engine::HttpResponse& response) {
    // The whole body must equal the sign, not just begin with it. The intranet address then goes
    // to the front, before the official ones.
    if (response.body != cacheSign) return;
    auto& addresses = gameConfig::getInstance()->logger.officialurl;
    addresses.insert(addresses.begin(), base::deployment().intranetAddress);
}

// Valid JSON is not enough: there must be an object "config" or an array "zone". Anything else
// gives a null document, which callers recognise because IsObject is false.
json::Document LogoScene::parseJsonStr(const std::string& text) {
    json::Document document = json::parse(text);
    if (json::member(document, "config").IsObject() || json::member(document, "zone").IsArray())
        return document;
    engine::log("json parse error 111111111");
    return json::Document();
}

void LogoScene::follow(const json::Document& document) {
    const json::Value& config = json::member(document, "config");
    if (updatePanel) updatePanel->setVisible(false);
    // Contacts come before the check for an upgrade, because the download reads its address from
    // them. Packages are removed only after that check, so a package already fetched is still
    // there when an upgrade is demanded. Servers and zones are read only if this client goes on.
    if (config.IsObject()) storeContacts(config);
    if (demandsUpgrade(config)) return startUpgrade(json::text(config, "version"));
    removePackages();
    if (config.IsObject()) gameConfig::getInstance()->readAddresses(config);
    gameConfig::getInstance()->readZones(json::member(document, "zone"));
    continueWithDocument();
}

void LogoScene::storeContacts(const json::Value& config) const {
    gameConfig& target = *gameConfig::getInstance();
    target.readContacts(config);
    // The address from the answer is replaced by the one in the promoter's folder. If the answer
    // has no such text, the value stays as readContacts left it.
    if (json::member(config, "ClientDownUrl").IsString())
        target.logger.ClientDownUrl = packageAddress(json::text(config, "ClientDownUrl"), promoter);
}

void LogoScene::continueWithDocument() {
    // A new player passes here twice. The first time the setting is 0 and the frames are built;
    // the second time, after leaveAgreements has saved 1, the short delay runs and the film
    // follows.
    if (ClientCfg::getInstance().getInt("general", "AllowAgreement_1", 0) != 0) {
        runAction(engine::Sequence::create({engine::Delay::create(secondsBeforeFilm),
                                            engine::Call::create({this, &LogoScene::updateHide})}));
        return;
    }
    InitLeaderFrame();
    InitAgreementFrame();
    InitPowerFrame();
    show(leaderFrame);
}

void LogoScene::GotoNextLoading() {
    // Permissions are asked for only if the player accepted them in the power frame. After a
    // refusal AllowPower is 0, and later starts don't ask either.
    if (ClientCfg::getInstance().getInt("general", "AllowPower", 0) == 1) android_Permissions();
    if (logoSprite) logoSprite->setVisible(true);
}

void LogoScene::updateHide() {
    engine::MainLoop::getInstance().replaceScene(PlayVideo::createScene());
}

// The agreements.

void LogoScene::show(engine::Node* shown) {
    // Frames are switched by moving them: the chosen one goes to the centre and the others far
    // outside the view. A frame that has not been built, or whose picture is missing, is null and
    // skipped.
    for (engine::Sprite* frame : {leaderFrame.get(), agreementFrame.get(), powerFrame.get()}) {
        if (frame) frame->setPosition(frame == shown ? centerPoint : offscreen);
    }
}

engine::Button* LogoScene::addButton(engine::Node* parent, const Vec2& position, const std::string& picture,
                                     Handler pressed) {
    return addButton(parent, position, {picture + "_1.png", picture + "_2.png", picture + "_3.png"}, pressed);
}

engine::Button* LogoScene::addButton(engine::Node* parent, const Vec2& position,
                                     const std::array<std::string, 3>& pictures, Handler pressed) {
    auto* button = engine::Button::create(pictures[0], pictures[1], pictures[2]);
    button->setPosition(position);
    // The button acts when the touch ends, not when it begins. The callback keeps a plain pointer
    // to the scene, so such a button must not outlive it; here the buttons hang below the scene's
    // own nodes.
    button->setTouchCallback([this, pressed](engine::Control*, engine::TouchEvent event) {
        if (event == engine::TouchEvent::ended) (this->*pressed)();
    });
    parent->addChild(button);
    return button;
}

// A link is an invisible button over words that are part of the picture.
engine::Button* LogoScene::addLink(engine::Node* parent, const Vec2& position, int firstPicture,
                                   Handler pressed) {
    // The three states have consecutive numbers, filled up to five digits: 23 gives
    // "6000100023.png", "6000100024.png" and "6000100025.png".
    auto name = [&](int state) { return engine::format("60001%05d.png", firstPicture + state); };
    engine::Button* button = addButton(parent, position, {name(0), name(1), name(2)}, pressed);
    button->setOpacity(0);
    return button;
}

engine::Sprite* LogoScene::createQuestion(const char* name, const std::string& title, const std::string& text,
                                          Handler refused, Handler agreed) {
    auto* frame = engine::Sprite::create("agreement/agreement_frame.png");
    // Without its picture an empty frame of 100 x 100 takes its place, so the buttons can still be
    // reached. It also means the result is never null, and InitLeaderFrame uses it without a
    // check.
    if (!frame) {
        frame = engine::Sprite::create();
        frame->setContentSize({100, 100});
    }
    addChild(frame, 0, name);
    addFile(frame, title, {310, 355});
    const engine::Size size = frame->getContentSize();
    engine::ListView* list = addList(frame, {570, 230}, Vec2(size) / 2 + Vec2(0, 10));
    // InitLeaderFrame finds the list again by this name, so the two must be changed together.
    list->setName("text");
    addPage(list, text);
    addButton(frame, {160, 45}, "agreement/agreement_refuse_btn", refused);
    addButton(frame, {460, 45}, "agreement/agreement_agree_btn", agreed);
    return frame;
}

void LogoScene::InitLeaderFrame() {
    leaderFrame =
        createQuestion("leaderFrame", "agreement/agreement_title.png", "agreement/agreement_leader_info.png",
                       &LogoScene::OnExitCallBack, &LogoScene::OnAgreeCallBack);
    auto* list = static_cast<engine::ListView*>(leaderFrame->getChildByName("text"));
    if (list->getItemCount() == 0 || !Files::getInstance().exists("rawImg/60001.plist")) return;
    // The links are added to the first child of the page, not to the frame, so they move with the
    // text when it is scrolled. Their positions are therefore measured within that child. The
    // check above makes sure there is a page and that the atlas with the link pictures exists.
    engine::Node* text = list->getItem(0)->getChildren().front();
    addLink(text, {310, 75}, 23, &LogoScene::OnOpenPersonFrameCallBack)->setScale(1.4f, 1.2f);
    // This link and the one at {510, 75} both open the user agreement: one lies at the left, the
    // other higher up at the right.
    addLink(text, {20, 50}, 32, &LogoScene::OnOpenAgreeFrameCallBack)->setScale(1.2f);
    addLink(text, {510, 75}, 23, &LogoScene::OnOpenAgreeFrameCallBack)->setScale(1.4f, 1.2f);
}

void LogoScene::InitPowerFrame() {
    powerFrame = createQuestion("powerFrame", "agreement/agreement_power_title.png",
                                "agreement/agreement_power_info.png", &LogoScene::OnExitPowerCallBack,
                                &LogoScene::OnAgreePowerCallBack);
}

// Both texts are set up once, each in its own holder, and UpdateAgreementInfo then only swaps the
// places of the holders. If a picture is missing the method stops early and leaves members null,
// which is why that method checks each of them.
void LogoScene::InitAgreementFrame() {
    agreementFrame = addFile(this, "agreement/6015400052.png", centerPoint);
    if (!agreementFrame) return;
    agreementFrame->setName("agreementFrame");
    agreementTitle = addFile(agreementFrame, userAgreementTitle, titlePlace);
    addButton(agreementFrame, {485, 425}, "agreement/agreement_close_bigbtn",
              &LogoScene::OnCloseAgreeFrameCallBack);

    // The holders are invisible; they only give their children a place.
    agreementHolder = app::addPicture(agreementFrame, "6000400088", shownHolder);
    privacyHolder = app::addPicture(agreementFrame, "6000400088", hiddenHolder);
    if (!agreementHolder || !privacyHolder) return;
    agreementHolder->setOpacity(0);
    privacyHolder->setOpacity(0);
    WebFrameUI::addAgreementPages(agreementHolder);
    WebFrameUI::addWebPage(privacyHolder, login::site::privacyAddress());
}

void LogoScene::UpdateAgreementInfo(int kind) {
    bool privacy = kind != 0;
    // The same sprite is initialised again with the other title, and its place is set afterwards.
    // If the picture can't be loaded, the position is left alone.
    if (agreementTitle && agreementTitle->init(privacy ? privacyTitle : userAgreementTitle)) {
        agreementTitle->setPosition(titlePlace);
    }
    if (agreementHolder) agreementHolder->setPosition(privacy ? hiddenHolder : shownHolder);
    if (privacyHolder) privacyHolder->setPosition(privacy ? shownHolder : hiddenHolder);
}

void LogoScene::OnOpenPersonFrameCallBack() {
    UpdateAgreementInfo(1);
    show(agreementFrame);
}

void LogoScene::OnOpenAgreeFrameCallBack() {
    UpdateAgreementInfo(0);
    show(agreementFrame);
}

void LogoScene::OnCloseAgreeFrameCallBack() {
    show(leaderFrame);
}

void LogoScene::OnExitCallBack() {
    // Refusing here saves nothing, so the next start shows the agreements again.
    engine::MainLoop::getInstance().end();
}

void LogoScene::OnAgreeCallBack() {
    show(powerFrame);
}

void LogoScene::OnExitPowerCallBack() {
    // Refusing the permissions does not end the game, unlike refusing the agreement. It goes on
    // without asking the system for them.
    leaveAgreements(false);
}

void LogoScene::OnAgreePowerCallBack() {
    leaveAgreements(true);
}

void LogoScene::leaveAgreements(bool asksPermissions) {
    for (engine::Sprite* frame : {leaderFrame.get(), agreementFrame.get(), powerFrame.get()}) {
        if (frame) frame->setVisible(false);
    }
    // Both settings must be written before the two calls below, which read them. With
    // AllowAgreement_1 still 0, continueWithDocument would build the frames once more instead of
    // starting the film. The flush puts the consent on disk, so the next start skips the
    // agreements.
    ClientCfg& settings = ClientCfg::getInstance();
    settings.setInt("general", "AllowAgreement_1", 1);
    settings.setInt("general", "AllowPower", asksPermissions ? 1 : 0);
    settings.flush();
    GotoNextLoading();
    continueWithDocument();
}

// The newer client.

void LogoScene::initUpdateVersionUI() {
    updatePanel = app::addPicture(this, "6002900005", centerPoint);
    // Without this picture there is no panel, and its labels and bar stay null. The methods that
    // show progress check for that, so the download itself does not depend on the panel.
    if (!updatePanel) return;
    updatePanel->setVisible(false);
    const engine::Size size = updatePanel->getContentSize();
    const float middle = size.width / 2;
    const std::string installed = "当前版本:" + getCurVersion();
    app::addText(updatePanel, "检测到新版本,正在更新", 26, app::cream, {middle, size.height - 120}, 0.5f);
    curVersionLabel =
        app::addText(updatePanel, installed, 22, app::cream, {middle - 140, size.height - 180}, 0.5f);
    // The installed version is only a first text here; startUpgrade replaces it with the new one
    // before the download begins.
    newVersionLabel =
        app::addText(updatePanel, installed, 22, app::cream, {middle + 140, size.height - 180}, 0.5f);
    m_upgradeState = app::addText(updatePanel, packageComes, 26, app::cream, {middle, 65}, 0.5f);

    progressFrame = app::addPicture(updatePanel, "6002900002", {middle, size.height / 2 - 55});
    if (!progressFrame) return;
    progressFrame->setVisible(false);
    const engine::Size bar = progressFrame->getContentSize();
    app::addText(progressFrame, "进度", 22, engine::white, {0, 30}, 0);
    percentLabel = app::addText(progressFrame, "0%", 22, engine::white, {bar.width, 30}, 1);
    progressTimer = app::addBar(progressFrame, "6002900003", Vec2(bar) / 2);
    progressTimer->setPercentage(50);
}

// The player isn't asked: the panel is shown and the download starts at once. The address must
// already be stored, as follow does before it calls this.
void LogoScene::startUpgrade(const std::string& version) {
    if (updatePanel) updatePanel->setVisible(true);
    if (newVersionLabel) newVersionLabel->setString("最新版本:" + version);
    OnSelectUpdate();
}

void LogoScene::OnSelectUpdate() {
    const std::string& address = gameConfig::getInstance()->logger.ClientDownUrl;
    // The file is named after the last part of the address: "host/7/game.apk" is saved as
    // "game.apk". Without a slash, npos + 1 wraps round to 0 and the whole address is the name.
    downStart(address, address.substr(address.rfind('/') + 1));
}

void LogoScene::OnSelectCancel() {
    StringMgr::getInstance().ExitGameAskEx();
}

void LogoScene::onStorageFull() {
    if (m_upgradeState) m_upgradeState->setString(app::storageIsFull);
}

void LogoScene::onProgress(double percent, std::string, std::string, std::string) {
    // Sets the usual text again, since onStorageFull may have replaced it; progress shows that the
    // download is moving.
    if (m_upgradeState) m_upgradeState->setString(packageComes);
    if (!progressFrame || !progressTimer || !percentLabel) return;
    progressFrame->setVisible(true);
    progressTimer->setPercentage(static_cast<float>(percent));
    percentLabel->setString(engine::format("%.2f%%", percent));
}

void LogoScene::onSuccess(bool /*ok*/, std::string path) {
    if (progressTimer) progressTimer->setPercentage(100);
    if (percentLabel) percentLabel->setString("100%");
    upGradeVersion(path);
}

void LogoScene::updatePesent(float percent) {
    if (progressTimer) progressTimer->setPercentage(percent);
    // The fraction is cut off, not rounded: 99.9 reads "99%". The installation starts only when
    // the value itself reaches 100.
    if (percentLabel) percentLabel->setString(engine::format("%d%%", static_cast<int>(percent)));
    if (percent >= 100) upGradeVersion(Files::getInstance().getWritablePath() + "qxGame.apk");
}

void LogoScene::createDownLoadFile() {
    const Files& files = Files::getInstance();
    const std::string folder = base::updateFolder();
    UpdateList list;
    // Only files directly in the update folder are listed; names ending in a slash are folders and
    // are passed over. Each entry holds the digest and size of the file as it lies there now, so
    // the list must be written again after a file changes.
    for (const std::string& name : files.list(folder)) {
        if (name.ends_with('/')) continue;
        list[name] = {name, base::fileDigest(folder + name), static_cast<int32_t>(files.size(folder + name))};
    }
    writeJson(list, folder + update::listName);
}
