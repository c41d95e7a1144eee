// Keeps the layouts that the game's scripts give the screens of the way in and the shared dialogs. A screen
// reads its record when it builds itself.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "login/layout.h"
#include "widgets/dialogs/dialog_layouts.h"
#include "widgets/dialogs/tool_tip.h"

struct lua_State;

std::string LuaLoadGameGetString(lua_State* state, int index);  // empty for what is no text or number

// What scripts may hand in, though no screen shows it.
struct sLoginEffectData {
    std::string strEffect;
    int nArg1 = 0, nArg2 = 0;
};
struct sTouchRoleEffectData {
    std::string strEffect;
    int nArg1 = 0, nArg2 = 0, nArg3 = 0, nArg4 = 0;
};
struct sTouchRoleFlagData {
    bool isSet = false;
    int nArg1 = 0, nArg2 = 0, nArg3 = 0;
    float fArg4 = 0;
    std::array<std::string, 6> texts;
};

class LoadGameToLua {
public:
    static LoadGameToLua& getInstance();

    // Offers the scripts the functions by which they give the layouts; the second also runs the layout
    // script.
    void Init();
    void runLayoutScript();

    // Screens. A record takes the place of the one before, as a whole; null changes nothing.
    void SetLoginUIPicData(const LoginUIPicData* record) { keep(loginUiData, record); }
    void SetRegisterUIPicData(const RegisterPicData* record) { keep(registerData, record); }
    void SetSelectServerUIPicData(const SelectServerUIPicData* record) { keep(selectServerData, record); }
    void SetSelectRolePlayerUIPicData(const sSelectRoleLayerPicData* record) { keep(selectRoleData, record); }
    const LoginUIPicData* GetLoginUIPicData() const { return &loginUiData; }
    const RegisterPicData* GetRegisterUIPicData() const { return &registerData; }
    const SelectServerUIPicData* GetSelectServerUIPicData() const { return &selectServerData; }
    const sSelectRoleLayerPicData* GetSelectRolePlayerUIPicData() const { return &selectRoleData; }

    // Dialogs, by their kind; null for one that no script laid out.
    void SetMessageBoxUIPicData(const sMsgBoxPicData* layout, int type);
    const sMsgBoxPicData* GetMessageBoxUIPicData(int type) const { return widgets::findDialogLayout(type); }

    // Only kept.
    void AddLoginEffectData(const std::string& effect, int a, int b) {
        loginEffects.push_back({effect, a, b});
    }
    void AddSelectRoleEffectData(const std::string& effect, int a, int b) {
        selectRoleEffects.push_back({effect, a, b});
    }
    void AddTouchRoleEffectData(const std::string& effect, int a, int b, int c, int d) {
        touchRoleEffects.push_back({effect, a, b, c, d});
    }
    void SetTouchRoleFlagUIPicData(const sTouchRoleFlagData* record) { keep(touchRoleFlagData, record); }
    void SetToolTipUIPicData(const sToolTipPicData* record) { keep(toolTipData, record); }
    const std::vector<sLoginEffectData>& GetLoginEffectData() const { return loginEffects; }
    const std::vector<sLoginEffectData>& GetSelectRoleEffectData() const { return selectRoleEffects; }
    const std::vector<sTouchRoleEffectData>& GetTouchRoleEffectData() const { return touchRoleEffects; }
    const sTouchRoleFlagData* GetTouchRoleFlagUIPicData() const { return &touchRoleFlagData; }
    const sToolTipPicData* GetToolTipUIPicData() const { return &toolTipData; }

private:
    template <class Record>
    static void keep(Record& kept, const Record* given) {
        if (!given) return;
        kept = *given;
        kept.isSet = true;
    }

    LoginUIPicData loginUiData;
    RegisterPicData registerData;
    SelectServerUIPicData selectServerData;
    sSelectRoleLayerPicData selectRoleData;
    std::vector<sLoginEffectData> loginEffects, selectRoleEffects;
    std::vector<sTouchRoleEffectData> touchRoleEffects;
    sTouchRoleFlagData touchRoleFlagData;
    sToolTipPicData toolTipData;
};
