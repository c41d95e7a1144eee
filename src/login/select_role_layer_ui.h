// The screen on which the player chooses one of his roles, makes, deletes or regains one. The roles and all
// that the server says about them are SelectRole's, which calls back.
#pragma once

#include "engine/scene.h"
#include "login/role_names.h"
#include "login/select_role_layout.h"

class FindBackRoleFrameUI;
class QXRadioButtonGroup;
struct RoleInfo;

class SelectRoleLayerUI : public engine::Scene {
public:
    static SelectRoleLayerUI* create() { return engine::make<SelectRoleLayerUI>(); }
    ~SelectRoleLayerUI() override;
    bool init() override;
    void onEnter() override;
    void onExit() override;

    // Set while there is no connection to the login server: the screen logs in again and waits for the roles.
    void SetReloadTag(bool reloads) { m_bReloadTag = reloads; }

    // The roles have changed.
    void ResetAllRole();
    void AutoSelectOneRole();
    void DelRoleToUI(int64_t roleId);
    void EnterBtnBack();  // allows entering when there is a role, unless one is on its way in
    FindBackRoleFrameUI* GetFindBackRoleFrameLayer() const;  // or null

    // The creation.
    void BackSelectRoleFrame();
    void OnCreateClickCancel() { BackSelectRoleFrame(); }
    void enableOkBtn();

    void SetSelectRoleID(int64_t id) { m_llSelRoleID = id; }
    int64_t GetSelectRoleID() const { return m_llSelRoleID; }
    void ResetAllFramePos();  // shows the choice or the creation
    static void SetNodePicPostion(Node* node, int anchor, const engine::Vec2& offset);

    // Without effect.
    static int CreateEffectNode(const std::string&, const engine::Vec2&) { return 0; }

private:
    struct RoleSlot {
        QXNormalButton *createButton = nullptr, *selectButton = nullptr;
        QXUISprite *portrait = nullptr, *highlight = nullptr;
        QXLabel *name = nullptr, *level = nullptr, *job = nullptr;
        int64_t roleId = 0;  // 0: empty
        int roleType = 0;
        login::Outfit outfit;
    };

    // Building.
    void SetSelectRoleLayePicData(const sSelectRoleLayerPicData* record);
    void InitAllCtrl();
    void buildChoice();
    void buildSlot(Node* frame, int index);
    void RuningTipTime(float seconds);

    // The slots.
    void fillSlot(RoleSlot& slot, const RoleInfo& role);
    void UpdateSelRole(int index);
    void OnClickRole(int index);
    const RoleInfo* selectedRole() const;  // or null
    void ReadLastSelectRoleID();
    void SaveLastSelectRoleID() const;

    // The buttons.
    void OnClickEnter();
    void WaitToEnterTime(float) { EnterBtnBack(); }
    void WaitEnterBtnBack(float);
    void OnClickRemoveRole();
    void DesideDeleteRole();
    void DesideCancle() { EnterBtnBack(); }
    void OnClickRegainRole();
    void OnClickQuit() { gotoSelectServer(); }
    void gotoSelectServer();

    // The creation (select_role_layer_ui_create.cpp).
    void buildCreation();
    void OnClickCreateRole();
    void openCreation();
    void onChangedJob(int index);
    void onChangedSex(int index);
    void ToLoadCreate();
    void OnRandomName() { SetRandName(); }
    void SetRandName();
    void OnCreateClickOK();
    const char* findFault(std::string name) const;  // null when it has none
    void enableOkBtnEX(float) { m_okButton->setEnabled(true); }

    login::SelectRoleLayout m_layout;
    bool m_bReloadTag = false;
    bool m_bCreateMode = false;
    float m_fIdleTime = 0;

    engine::Layer* m_choice = nullptr;
    RolePreview* m_figure = nullptr;
    std::array<RoleSlot, login::mostRoles> m_slots;
    QXNormalButton *m_enterButton = nullptr, *m_deleteButton = nullptr;
    int64_t m_llSelRoleID = 0;
    bool m_bEnterWaiting = false;

    engine::Layer* m_creation = nullptr;
    RolePreview* m_newFigure = nullptr;
    QXRadioButtonGroup *m_jobs = nullptr, *m_sexes = nullptr;
    engine::EditBox* m_nameBox = nullptr;
    QXNormalButton* m_okButton = nullptr;
    RoleNames m_names;
    int m_nJobIndex = 0, m_nSexIndex = 0;
    int m_nCreateType = -1;        // of the figure
    std::string m_strNewRoleName;  // is selected when it arrives
};
