// The screen on which the player chooses a server: one of those he played on, or one of a group.
#pragma once

#include <string>
#include <vector>

#include "engine/scene.h"
#include "engine/scroll_view.h"

class QXNormalButton;
struct groupItem;
struct ServerItem;

class ISelectServerListCallBack {
public:
    virtual bool onSelectServerList(int choice) = 0;

protected:
    ~ISelectServerListCallBack() = default;
};

class SceneServerList : public engine::Scene, public ISelectServerListCallBack {
public:
    static SceneServerList* create() { return engine::make<SceneServerList>(); }
    bool init() override;
    bool onSelectServerList(int choice) override;  // 0 leaves it, and with it the game
};

// The three lists and the buttons below them. The servers belong to gameConfig.
class SelectServerUIEx : public engine::Layer {
public:
    static SelectServerUIEx* create() { return engine::make<SelectServerUIEx>(); }
    ~SelectServerUIEx() override;
    bool init() override;
    void setEventCallBack(ISelectServerListCallBack* listener) { m_pEventCallBack = listener; }

private:
    // Rows with a name each, of which one may be highlighted.
    struct List {
        engine::Size rowSize;
        std::string rowPicture;
        engine::ListView* view = nullptr;
        QXNormalButton* highlighted = nullptr;

        QXNormalButton* addRow(const std::string& name,
                               const engine::Callback<void(QXNormalButton*)>& tapped);
        void highlight(QXNormalButton* row);  // null: none
        void clear();
    };

    // Building.
    void initUiInfo();
    void addPanels();
    void addButtons();
    void addCovers();
    void initAllAgentListView();
    void initGroupListView();
    void initServerListView(const groupItem& group, bool choosesFirst);
    void CheckOpenNoticeFrame();

    // Choosing.
    void OnSelectLastServerItemCallBack(QXNormalButton* row, const ServerItem& server);
    void OnSelectGroupItemCallBack(QXNormalButton* row, const groupItem& group);
    void OnSelectServerItemCallBack(QXNormalButton* row, const ServerItem& server);
    void cancelSelectOther();
    void selectedItemEvent() {}  // without effect: the rows' buttons take the taps, not the lists
    void OnSelectStartGameCallBack();
    void OnOpen16AgeBoxCallBack();
    void OnOpenAgreeFrameCallBack_3();

    // The servers that this device has started.
    void readLastZoneInfo();
    void saveLastZoneInfo(const ServerItem& server);

    ISelectServerListCallBack* m_pEventCallBack = nullptr;
    List m_recent{{420, 110}, "6000400037"}, m_groups{{390, 90}, "6000400040"};
    List m_servers{{390, 90}, "6000400043"};
    const ServerItem* m_pSelectServer = nullptr;  // that of the highlighted row, else the tapped one
    const ServerItem* m_tappedServer = nullptr;
    std::vector<std::string> m_vecLastZone;  // their keys, the latest first
};
