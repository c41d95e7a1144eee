#include "login/load_game_to_lua.h"

#include <cstdlib>
#include <vector>

#include "base/pictures.h"
#include "base/text.h"
#include "lua/native.h"

namespace {

// The pieces of one text of the script's table, read from the first to the last.
class Pieces {
public:
    explicit Pieces(const std::string& text) { SplitString(text, m_pieces, ","); }
    size_t count() const { return m_pieces.size(); }
    bool atEnd() const { return m_next >= m_pieces.size(); }

    std::string text() { return atEnd() ? "" : m_pieces[m_next++]; }
    int number() { return atoi(text().c_str()); }
    engine::Color3 color() { return ChangeDwordToColor(ChangeColorFormat(text())); }
    engine::Vec2 point() {
        float x = number();
        return {x, static_cast<float>(number())};
    }

private:
    std::vector<std::string> m_pieces;
    size_t m_next = 0;
};

void read(sMsgBoxPicData::Button& button, Pieces pieces) {
    if (pieces.count() < 5) return;
    button.picture = pieces.text();
    button.fontSize = pieces.number();
    button.color = pieces.color();
    button.position = pieces.point();
    button.text = pieces.text();
}

void read(sMsgBoxPicData::Title& title, Pieces pieces) {
    if (pieces.count() < 5) return;
    title.fontSize = pieces.number();
    title.anchor = pieces.number();
    title.color = pieces.color();
    title.position = pieces.point();
    title.text = pieces.text();
}

void read(sMsgBoxPicData::Message& message, Pieces pieces) {
    if (pieces.count() < 6) return;
    message.width = pieces.number();
    message.horizontal = pieces.number();
    message.vertical = pieces.number();
    message.position = pieces.point();
    message.fontSize = pieces.number();
    message.text = pieces.text();
    if (!pieces.atEnd()) message.color = pieces.color();
}

// (kind of dialog, table of texts)
int setMessageBoxInfo(lua_State* state) {
    if (!lua_istable(state, 2)) return 0;
    LoadGameToLua::getInstance().SetMessageBoxInfo(
        static_cast<int>(lua::toInteger(lua_tonumber(state, 1))), [state](const char* key) {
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
    read(layout.ok, Pieces(text("OKPicData")));
    read(layout.cancel, Pieces(text("CancelPicData")));
    if (Pieces check(text("CheckPicData")); check.count() == 5) read(layout.check, check);
    if (Pieces close(text("ClosePicData")); close.count() == 3) {
        layout.closePicture = close.text();
        layout.closePosition = close.point();
    }
    read(layout.title, Pieces(text("TitleData")));
    read(layout.message, Pieces(text("InfoData")));
    m_messageBoxes[type] = layout;
}

const sMsgBoxPicData* LoadGameToLua::GetMessageBoxUIPicData(int type) const {
    auto found = m_messageBoxes.find(type);
    return found == m_messageBoxes.end() ? nullptr : &found->second;
}
