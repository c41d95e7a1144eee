#include "login/load_game_to_lua.h"

#include <algorithm>
#include <cstdio>

#include "lua/native.h"
#include "widgets/cpp_lua.h"
#include "widgets/dialogs/message_box_ui.h"

namespace {

using base::Fields;
using engine::Vec2;

// The keys of the scripts' tables, with commas between them.
constexpr const char* loginKeys =
    "strMainPicAndTime,strHealthPicData,strBoxPicData,strBoxAnimData,strAccountPicData,strPassWordPicData,"
    "strSeePassWordData,strLoginBtnPicData,strLoginBtnAnimData,strRegisterPicData,strRegisterAnimData,"
    "strFindAccountPicData,strJoyStickPicData,strEditWordColour,strFindAccountPic2Data,strAgreeOffsetData,"
    "strBtnOpenAccountData,strAccountListFrameData,strAccountListNameData";
constexpr const char* registerKeys =
    "strFrameInfo,strEditAcountInfo,strEditPassWordInfo,strBtnRegistInfo,strBtnCloseInfo,strBtnRandInfo,"
    "strRandAnimData,strEditWordColour,strAgreeOffsetData";
constexpr const char* serverKeys =
    "strMainPic,strBtnOKPicData,strBtnBackPicData,strGameListData,strGameItemData,strServerListData,"
    "strServerItemData,strServerState_1_Data,strServerState_2_Data";
constexpr const char* roleKeys =
    "strMainFramePicData,strManBodyPic,strWomanBodyPic,strRolePos,strRoleFramePic,strRoleFrameName,"
    "strRoleFrameLevel,strRoleFrameJob,strRoleFrameSelect,EquipHatPos,EquipWeaponPos,EquipShellPos,"
    "EquipBodyPos,EquipWingPos,EquipBeiShiPos,EquipCapePos,EquipFaBaoPos,BtnEnterGame,BtnDeleteRole,"
    "BtnRegainRole,BtnCreateRole,BtnSelectRole,BtnJobPic,BtnSelectJobPic,BtnQuitGame,CreateHatID,"
    "CreateHatPos,CreateWeaponID,CreateWeaponPos,CreateShieldID,CreateShieldPos,CreateBodyID,CreateBodyPos,"
    "CreateWingID,CreateWingPos,CreateBeiShiID,CreateBeiShiPos,CreateCloakID,CreateCloakPos,CreateFaBaoID,"
    "CreateFaBaoPos,CreateUIFrame,CreateJobData,CreateSexData,strEditNameSizeData,strEditNameColour,"
    "strRandomNamePicData,strCreateOKPicData,strCreateCancelPicData,strSaveBackFrameInfo,"
    "strSaveBackCloseBtnInfo,strSaveBackTitleInfo,strSaveBackListInfo,strSaveBackItemPicInfo,"
    "strSaveBackItemNameInfo,strSaveBackItemLevelInfo,strSaveBackItemBtnInfo";

LoadGameToLua& store() {
    return LoadGameToLua::getInstance();
}

// The table is the last argument.
bool hasTable(lua_State* state) {
    return lua_gettop(state) > 0 && lua_istable(state, -1);
}

std::string tableText(lua_State* state, const char* key) {
    lua_getfield(state, -1, key);
    std::string text = LuaLoadGameGetString(state, lua_gettop(state));
    lua_pop(state, 1);
    return text;
}

// Screens.

template <class Record>
int setScreen(lua_State* state, const char* keys, void (LoadGameToLua::*set)(const Record*)) {
    if (!hasTable(state)) return 0;
    Record record;
    for (Fields names(keys, ","); !names.atEnd();) {
        const std::string key = names.text();
        record.texts[key] = tableText(state, key.c_str());
    }
    (store().*set)(&record);
    return 0;
}

int cc_LuaSetLoginUiInfo(lua_State* state) {
    return setScreen(state, loginKeys, &LoadGameToLua::SetLoginUIPicData);
}

int cc_LuaSetRegisterInfo(lua_State* state) {
    return setScreen(state, registerKeys, &LoadGameToLua::SetRegisterUIPicData);
}

int cc_LuaSetSelectServerUIInfo(lua_State* state) {
    return setScreen(state, serverKeys, &LoadGameToLua::SetSelectServerUIPicData);
}

int cc_LuaSetSelectRoleUiInfo(lua_State* state) {
    return setScreen(state, roleKeys, &LoadGameToLua::SetSelectRolePlayerUIPicData);
}

// What is only kept. The first argument of the four effects has no meaning.

void cc_LuaLoginCreateEffect(bool, const std::string& effect, int a, int b) {
    store().AddLoginEffectData(effect, a, b);
}

void cc_LuaSelectRoleCreateEffect(bool, const std::string& effect, int a, int b) {
    store().AddSelectRoleEffectData(effect, a, b);
}

void cc_LuaSelectRoleCreateClickEffect(bool, const std::string& effect, int a, int b, int c, int d) {
    store().AddTouchRoleEffectData(effect, a, b, c, d);
}

using Text = const std::string&;
void cc_LuaSelectRoleCreateJobTag(bool, int a, int b, int c, float d, Text first, Text second, Text third,
                                  Text fourth, Text fifth, Text sixth) {
    const sTouchRoleFlagData record{true, a, b, c, d, {first, second, third, fourth, fifth, sixth}};
    store().SetTouchRoleFlagUIPicData(&record);
}

int cc_LuaSetToolTipUiInfo(lua_State* state) {
    if (!hasTable(state)) return 0;
    const sToolTipPicData record{tableText(state, "strPicData")};
    store().SetToolTipUIPicData(&record);
    return 0;
}

void cc_LuaSetGameLoadingUiInfo() {}
void cc_LuaSetGameBarUiInfo() {}

// The kinds of dialogs.

void read(sMsgBoxPicData::Button& button, Fields fields) {
    if (fields.count() < 5) return;
    button.picture = fields.text();
    button.fontSize = fields.number();
    button.color = fields.color();
    button.position = fields.point();
    button.text = fields.text();
}

void read(sMsgBoxPicData::Title& title, Fields fields) {
    if (fields.count() < 5) return;
    title.fontSize = fields.number();
    title.anchor = fields.number();
    title.color = fields.color();
    title.position = fields.point();
    title.text = fields.text();
}

void read(sMsgBoxPicData::Message& message, Fields fields) {
    if (fields.count() < 6) return;
    message.width = fields.number();
    message.horizontal = fields.number();
    message.vertical = fields.number();
    message.position = fields.point();
    message.fontSize = fields.number();
    message.text = fields.text();
    if (!fields.atEnd()) message.color = fields.color();
}

// (kind of dialog, table)
int cc_LuaSetMessageBoxInfo(lua_State* state) {
    if (!hasTable(state)) return 0;
    auto list = [state](const char* key) { return Fields(tableText(state, key), ","); };
    sMsgBoxPicData layout;
    if (std::string picture = tableText(state, "FramePicData"); !picture.empty())
        layout.framePicture = picture;
    read(layout.ok, list("OKPicData"));
    read(layout.cancel, list("CancelPicData"));
    if (Fields close = list("ClosePicData"); close.count() == 3) {
        layout.closePicture = close.text();
        layout.closePosition = close.point();
    }
    if (Fields check = list("CheckPicData"); check.count() == 5) read(layout.check, check);
    read(layout.title, list("TitleData"));
    read(layout.message, list("InfoData"));
    store().SetMessageBoxUIPicData(&layout, lua::read<int>(state, 1));
    return 0;
}

// One box that exists. Scripts name it by its key, which is used only when a box is known to lie there.

MessageBoxUi* findBox(int64_t key) {
    engine::Object* node = CppLua::getInstance().findByKey(key);
    return CppLua::getInstance().IsTrueNodeType(node, ENT_MESSAGE_BOX) ? static_cast<MessageBoxUi*>(node)
                                                                       : nullptr;
}

engine::Color3 readColor(const std::string& text) {
    int red = 255, green = 255, blue = 255;
    std::sscanf(text.c_str(), "(%d,%d,%d)", &red, &green, &blue);
    return {static_cast<uint8_t>(red), static_cast<uint8_t>(green), static_cast<uint8_t>(blue)};
}

int legible(int fontSize) {
    return std::max(fontSize, 10);
}

int alignment(int number) {
    return number >= 0 && number <= 2 ? number : 0;
}

void cc_LuaSetMessageBoxFrameInfo(int64_t key, Text picture, int width, int height) {
    if (MessageBoxUi* box = findBox(key))
        box->SetFrameInfo(picture, {std::max<float>(width, 100), std::max<float>(height, 100)});
}

void cc_LuaSetMessageBoxBtnInfo(int64_t key, int button, Text picture, int fontSize, Text color, int x,
                                int y) {
    if (MessageBoxUi* box = findBox(key))
        box->SetBtnInfo(button, picture, Vec2(x, y), legible(fontSize), readColor(color));
}

void cc_LuaSetMessageBoxCheckInfo(int64_t key, Text picture, int fontSize, Text color, int x, int y) {
    if (MessageBoxUi* box = findBox(key))
        box->SetCheckInfo(picture, Vec2(x, y), legible(fontSize), readColor(color));
}

void cc_LuaSetMessageBoxTitleInfo(int64_t key, int fontSize, int anchor, Text color, int x, int y) {
    if (MessageBoxUi* box = findBox(key))
        box->SetTitleInfo(Vec2(x, y), legible(fontSize), alignment(anchor), readColor(color));
}

void cc_LuaSetMessageBoxTextInfo(int64_t key, int width, int horizontal, int vertical, int x, int y) {
    if (MessageBoxUi* box = findBox(key))
        box->SetMessageInfo(Vec2(x, y), std::max(width, 50),
                            Vec2(alignment(horizontal), alignment(vertical)));
}

}  // namespace

std::string LuaLoadGameGetString(lua_State* state, int index) {
    return LuaGetString(state, index);
}

LoadGameToLua& LoadGameToLua::getInstance() {
    static auto* instance = new LoadGameToLua;
    return *instance;
}

void LoadGameToLua::Init() {
    using lua::native;
    constexpr std::pair<const char*, LuaFunction> globals[] = {
        {"Login_SetMessageBoxInfo", native<cc_LuaSetMessageBoxInfo>},
        {"UI_SetMessageBoxFrameInfo", native<cc_LuaSetMessageBoxFrameInfo>},
        {"UI_SetMessageBoxBtnInfo", native<cc_LuaSetMessageBoxBtnInfo>},
        {"UI_SetMessageBoxCheckInfo", native<cc_LuaSetMessageBoxCheckInfo>},
        {"UI_SetMessageBoxTitleInfo", native<cc_LuaSetMessageBoxTitleInfo>},
        {"UI_SetMessageBoxTextInfo", native<cc_LuaSetMessageBoxTextInfo>},
        {"Login_SetRegisterInfo", native<cc_LuaSetRegisterInfo>},
        {"Login_SetLoginUiInfo", native<cc_LuaSetLoginUiInfo>},
        {"Login_LoginCreateEffect", native<cc_LuaLoginCreateEffect>},
        {"Login_SetSelectRoleUiInfo", native<cc_LuaSetSelectRoleUiInfo>},
        {"Login_SelectRoleCreateEffect", native<cc_LuaSelectRoleCreateEffect>},
        {"Login_SelectRoleCreateClickEffect", native<cc_LuaSelectRoleCreateClickEffect>},
        {"Login_SelectRoleCreateJobTag", native<cc_LuaSelectRoleCreateJobTag>},
        {"Login_SetGameLoadingUiInfo", native<cc_LuaSetGameLoadingUiInfo>},
        {"Login_SetGameBarUiInfo", native<cc_LuaSetGameBarUiInfo>},
        {"Login_SetSelectServerUIInfo", native<cc_LuaSetSelectServerUIInfo>},
        {"Login_SetToolTipUiInfo", native<cc_LuaSetToolTipUiInfo>},
    };
    for (const auto& [name, function] : globals) LuaControl::GetInstance()->RegFunc(name, function);
}

void LoadGameToLua::runLayoutScript() {
    Init();
    LuaControl::GetInstance()->ToExeFile("Script/LoginGamePicSet.lua");
    LuaControl::GetInstance()->CallFunc("LoginGamePicSet.LoadMain", "");
}

void LoadGameToLua::SetMessageBoxUIPicData(const sMsgBoxPicData* layout, int type) {
    if (layout) widgets::setDialogLayout(type, *layout);
}
