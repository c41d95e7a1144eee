// The first scene. It shows the logo while the client learns from the web which servers there are, walks a
// new player through the agreements, and installs a newer client when there must be one.
#pragma once

#include <array>
#include <string>

#include "engine/button.h"
#include "engine/http_client.h"
#include "engine/json.h"
#include "engine/label.h"
#include "engine/progress_timer.h"
#include "engine/scene.h"
#include "engine/scroll_view.h"
#include "engine/sprite.h"
#include "resource/curl_down.h"

class LogoScene : public engine::Scene, public CurlDown {
public:
    static LogoScene* createScene() { return create(); }
    static LogoScene* create() { return engine::make<LogoScene>(); }
    ~LogoScene() override;
    bool init() override;

    // The agent configuration: "config.xml" says where it is, unless this names another address for every
    // start. Without an answer the last one counts. Where there is none either, the installed "config.xml" is
    // followed, which an updated one may hide.
    static void setAgentAddress(const std::string& address);
    void readConfigInfo();
    void requestAgentInfo();
    void requestOtherUrl();  // the list for testers
    void getHttpResponse(const engine::HttpResponse& response);
    void responseIntranetInfo(const engine::HttpResponse& response);
    static engine::json::Document parseJsonStr(const std::string& text);  // null when it is no such document

    // Onwards: the permissions and the logo, then the film.
    void GotoNextLoading();
    void updateHide();

    // The agreements, in three frames.
    void InitLeaderFrame();
    void InitAgreementFrame();
    void InitPowerFrame();
    void UpdateAgreementInfo(int kind);  // 0 the user agreement, else the privacy policy
    void OnOpenPersonFrameCallBack();
    void OnOpenAgreeFrameCallBack();
    void OnCloseAgreeFrameCallBack();
    void OnExitCallBack();
    void OnAgreeCallBack();
    void OnExitPowerCallBack();
    void OnAgreePowerCallBack();

    // The newer client.
    void initUpdateVersionUI();
    void onProgress(double percent, std::string totalText, std::string doneText,
                    std::string speedText) override;
    void onSuccess(bool ok, std::string path) override;
    void onStorageFull() override;
    void OnSelectUpdate();
    void OnSelectCancel();
    void updatePesent(float percent);
    static void createDownLoadFile();  // writes the list of what lies in the update folder

private:
    using Handler = void (LogoScene::*)();

    void askNextAddress();
    void follow(const engine::json::Document& document);  // to a newer client, or on with this one
    void storeContacts(const engine::json::Value& config) const;
    void continueWithDocument();
    void startUpgrade(const std::string& version);
    void leaveAgreements(bool asksPermissions);
    void show(engine::Node* frame);
    engine::Sprite* createQuestion(const char* name, const std::string& title, const std::string& text,
                                   Handler refused, Handler agreed);
    engine::Button* addButton(engine::Node* parent, const engine::Vec2& position, const std::string& picture,
                              Handler pressed);
    engine::Button* addButton(engine::Node* parent, const engine::Vec2& position,
                              const std::array<std::string, 3>& pictures, Handler pressed);
    engine::Button* addLink(engine::Node* parent, const engine::Vec2& position, int firstPicture,
                            Handler pressed);

    std::string promoter, agentUrl;
    std::vector<std::string> m_addresses;  // to be asked for the agent configuration, from the end
    engine::Vec2 centerPoint;
    engine::Ref<engine::Sprite> logoSprite;

    engine::Ref<engine::Sprite> leaderFrame, agreementFrame, powerFrame;
    engine::Ref<engine::Sprite> agreementTitle, agreementHolder, privacyHolder;

    engine::Ref<engine::Sprite> updatePanel, progressFrame;
    engine::Ref<engine::Label> percentLabel, curVersionLabel, newVersionLabel, m_upgradeState;
    engine::Ref<engine::ProgressTimer> progressTimer;
};
