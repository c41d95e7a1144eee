// The account's deleted roles, each with a button that asks the login server to give it back.
#pragma once

#include <deque>
#include <vector>

#include "login/pieces.h"
#include "widgets/dialogs/popup.h"

struct RegainRoleData {
    int64_t roleId = 0;
    std::string strName;
    int nLevel = 0;
};

class FindBackRoleFrameUI : public Popup {
public:
    static FindBackRoleFrameUI* create() { return engine::make<FindBackRoleFrameUI>(); }
    bool init() override;  // asks for the list

    // The list.
    void ClearAllReaginPlayerData() { m_roles.clear(); }
    void AddRegainPlayerData(int64_t roleId, const std::string& name, int level) {
        m_roles.push_back({roleId, name, level});
    }
    void UpdateRoleList();
    void DeleteRoleList(int64_t roleId);

    // The answer to the oldest request; it doesn't name the role.
    void SaveSucess() { DeleteRoleList(takePending()); }
    void SaveFailed() { takePending(); }

private:
    struct Label {
        int fontSize = 20;
        engine::Vec2 position;
        engine::Color3 color = engine::white;
    };
    struct Layout {
        login::Anchored frame{"6016100132", 4, {}};
        login::Placed closeButton{"6000400084", {510, 540}}, title{"6016100133", {275, 488}};
        engine::Size listSize{474, 410}, itemSize{474, 50};
        engine::Vec2 listPosition{275, 260};
        login::Placed itemGround{"6016100134", {180, 25}}, itemButton{"6016100136", {420, 25}};
        Label name{20, {85, 25}, {255, 255, 191}}, level{20, {250, 25}, {255, 255, 64}};
    };

    void InitLuaSet();
    void OnCloseCallBack() { removeFromParent(); }
    void OnSaveRoleCallBack(int64_t roleId);
    int64_t takePending();  // 0 when there is none

    Layout m_layout;
    engine::ListView* m_list = nullptr;
    std::vector<RegainRoleData> m_roles;
    std::deque<int64_t> m_pending;  // the roles that were asked for
};
