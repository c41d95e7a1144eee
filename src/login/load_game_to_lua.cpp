#include "login/load_game_to_lua.h"

#include <cstdlib>
#include <vector>

#include "base/fields.h"
#include "lua/native.h"

namespace {

using base::Fields;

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

// (kind of dialog, table of texts)
int setMessageBoxInfo(lua_State* state) {
    if (!lua_istable(state, 2)) return 0;
    LoadGameToLua::getInstance().SetMessageBoxInfo(static_cast<int>(lua::toInteger(lua_tonumber(state, 1))),
                                                   [state](const char* key) {
                                                       lua_getfield(state, 2, key);
                                                       const char* text = lua_tostring(state, -1);
                                                       std::string copy = text ? text : "";
                                                       lua_pop(state, 1);
                                                       return copy;
                                                   });
    return 0;
}

}  // namespace

LoadGameToLua& LoadGameToLua::getInstance() {
    static auto* instance = new LoadGameToLua;
    return *instance;
}

void LoadGameToLua::Init() {
    LuaControl::GetInstance()->RegFunc("Login_SetMessageBoxInfo", setMessageBoxInfo);
}

void LoadGameToLua::SetMessageBoxInfo(int type, const std::function<std::string(const char* key)>& text) {
    sMsgBoxPicData layout;
    if (std::string picture = text("FramePicData"); !picture.empty()) layout.framePicture = picture;
    read(layout.ok, Fields(text("OKPicData"), ","));
    read(layout.cancel, Fields(text("CancelPicData"), ","));
    if (Fields check(text("CheckPicData"), ","); check.count() == 5) read(layout.check, check);
    if (Fields close(text("ClosePicData"), ","); close.count() == 3) {
        layout.closePicture = close.text();
        layout.closePosition = close.point();
    }
    read(layout.title, Fields(text("TitleData"), ","));
    read(layout.message, Fields(text("InfoData"), ","));
    widgets::setDialogLayout(type, layout);
}

const sMsgBoxPicData* LoadGameToLua::GetMessageBoxUIPicData(int type) const {
    return widgets::findDialogLayout(type);
}
