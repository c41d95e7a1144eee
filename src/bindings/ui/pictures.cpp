// Pictures: plain ones, and frames of nine pieces.
#include "base/pictures.h"

#include "bindings/binding.h"
#include "bindings/ui/ui.h"
#include "widgets/pictures/qx_lua_scale9_sprite.h"
#include "widgets/pictures/qx_ui_sprite.h"

namespace {

using Picture = lua::OneOf<QXUISprite, QXLuaScale9Sprite>;

// The colour and opacity functions below accept any widget and ask this first: for other kinds the
// setters do nothing and the getters answer a fixed value.
bool isPicture(engine::Node& widget) {
    return Picture(&widget).isThere();
}

template <Origin origin>
int create(engine::Node& parent, const std::string& name, const lua::PictureKey& picture, int x, int y) {
    // The key itself tells which widget is made: a nine-part picture becomes a frame and returns
    // here, anything else becomes a plain sprite. The functions below therefore have to cope with
    // both kinds.
    if (picture.ninePart)
        return bindings::add(*QXLuaScale9Sprite::create(picture.id), parent, name, origin, x, y);
    auto* sprite = QXUISprite::create(picture.id);
    // A sprite without a size can't be placed by its upper left corner yet. It's told its place in
    // the window so that it can take it once the picture is there; setCorner in properties.cpp
    // updates that same place while it waits.
    if (origin == Origin::window && sprite->getContentSize() == engine::Size())
        sprite->SetWindowsPos(true, engine::Vec2(x, y));
    return bindings::add(*sprite, parent, name, origin, x, y);
}

// What it shows.

using Id = std::string;

// The ids are taken by value, and a to i fill the array in the order in which the script passes
// them.
void setPieces(QXLuaScale9Sprite& frame, Id a, Id b, Id c, Id d, Id e, Id f, Id g, Id h, Id i) {
    std::array<Id, 9> pieces{a, b, c, d, e, f, g, h, i};
    for (Id& piece : pieces) {
        // A piece left empty or given as "0" gets this id instead, so loadPIR2 receives nine ids
        // that aren't empty.
        if (piece.empty() || piece == "0") piece = "6000100133";
    }
    frame.loadPIR2(pieces);
    // The size is brought up to date only after the new pieces are loaded.
    frame.updateSize();
}

// The id is returned as a double because it can exceed 32 bits: 6000100133 is already above
// 4294967295. A double holds whole numbers exactly up to 2^53. Text that doesn't begin with a
// number gives 0, as strtoll does.
double getId(Picture picture) {
    const auto* sprite = picture.as<QXUISprite>();
    // Whatever isn't a sprite is taken to be a frame, so the argument must hold one of the two
    // kinds.
    const Id& id = sprite ? sprite->getPicName() : picture.as<QXLuaScale9Sprite>()->getZPKName();
    return static_cast<double>(std::strtoll(id.c_str(), nullptr, 10));
}

// Takes any widget and answers 1 even when it is neither kind and nothing was loaded, so the
// answer is no proof of a change.
int setId(engine::Node& widget, const lua::PictureKey& key) {
    const Picture picture(&widget);
    if (auto* sprite = picture.as<QXUISprite>()) sprite->loadPIR(key.id);
    if (auto* frame = picture.as<QXLuaScale9Sprite>()) {
        frame->loadPIR(key.id);
        // The content size is read after loading and handed back to the frame through its own size
        // setter.
        frame->setSizeEx(frame->getContentSize());
    }
    return 1;
}

// A stretch along one side of a picture, in the same units as the side and not as a share of it.
struct Span {
    float start, length;
};

// The stretch between two parts of a side; never empty, and it starts on the side.
Span spanOf(float side, float from, float to) {
    // Shares become whole units by dropping the fraction. For a side of 200 with 0.25 to 0.75, the
    // start is 50 and the length is 150 - 50 = 100.
    const float start = std::trunc(side * from);
    // A start at or past the far end is moved back to the last unit: a side of 200 from 1.0 gives
    // start 199 and length 1.
    if (start >= side) return {side - 1, 1};
    // Equal shares would give a length of 0, which is raised to 1 so that something remains to be
    // shown.
    return {std::max(start, 0.f), std::max(std::abs(std::trunc(side * to) - start), 1.f)};
}

// The four numbers are shares of the picture's current content size, passed as left, right, top,
// bottom. The clip rectangle is computed once, so a later change of size needs another call.
void setShownPart(QXUISprite& sprite, float left, float right, float top, float bottom) {
    const engine::Size size = sprite.getContentSize();
    const Span across = spanOf(size.width, left, right), down = spanOf(size.height, top, bottom);
    sprite.setClipRect({across.start, down.start, across.length, down.length});
}

// Scales are in ten thousandths; a negative one mirrors.
void setTransform(QXUISprite& sprite, int scaleX, int scaleY, int degrees) {
    // The division is in floats, so 5000 gives 0.5. The sign is left to the flip flags: -5000
    // gives a scale of 0.5 and a mirrored picture. Both flags are set on each call, so a later
    // positive scale undoes the mirroring.
    sprite.setScale(std::abs(scaleX / 10000.f), std::abs(scaleY / 10000.f));
    sprite.setFlippedX(scaleX < 0);
    sprite.setFlippedY(scaleY < 0);
    sprite.setRotation(degrees);
}

// Colours.

void setColor(engine::Node& widget, engine::Color3 color) {
    if (isPicture(widget)) widget.setColor(color);
}

// A widget that isn't a picture answers 0, which a picture's own colour may also give.
int getColor(engine::Node& widget) {
    return isPicture(widget) ? ChangeColorToDWORD(widget.getColor()) : 0;
}

void setOpacity(engine::Node& widget, int opacity) {
    // Values beyond the range are brought to its nearest end: 300 becomes 255 and -5 becomes 0.
    if (isPicture(widget)) widget.setOpacity(std::clamp(opacity, 0, 255));
}

int getOpacity(engine::Node& widget) {
    // 255, the highest value that setOpacity lets through, is also the answer for other widgets.
    return isPicture(widget) ? widget.getOpacity() : 255;
}

// The two kinds spell their setters differently, so each is tried in turn and only the one that
// matches is called.
void setGray(Picture picture, bool gray) {
    if (auto* sprite = picture.as<QXUISprite>()) sprite->setGray(gray);
    if (auto* frame = picture.as<QXLuaScale9Sprite>()) frame->SetGray(gray);
}

bool isGray(Picture picture) {
    const auto* sprite = picture.as<QXUISprite>();
    // As in getId, what isn't a sprite is taken to be a frame.
    return sprite ? sprite->getGray() : picture.as<QXLuaScale9Sprite>()->IsGray();
}

// Switching the mode off runs the sprite's normal initialisation again; there is no separate call
// that merely undoes InitHue.
void setHueMode(QXUISprite& sprite, bool on) {
    if (on) {
        sprite.InitHue();
    } else {
        sprite.InitNormal();
    }
}

// Touches.

constexpr std::initializer_list<LuaEntry> functions = {
    {"Nivra_ImageCreate", lua::native<create<Origin::engine>>},
    {"ImageCreate", lua::native<create<Origin::window>>},
    {"ImageSetAroundImage", lua::native<setPieces>},
    {"ImageGetImageID", lua::native<getId>},
    {"ImageSetImageID", lua::native<setId>},
    {"ImageSetDrawRect", lua::native<setShownPart>},
    {"ImageSetTransfrom", lua::native<setTransform>},
    {"ImageSetColor", lua::native<setColor>},
    {"ImageGetColor", lua::native<getColor>},
    {"ImageSetAlpha", lua::native<setOpacity>},
    {"ImageGetAlpha", lua::native<getOpacity>},
    {"ImageSetGray", lua::native<setGray>},
    {"ImageGetGray", lua::native<isGray>},
    {"ImageSetCanHUE", lua::native<setHueMode>},
    {"ImageSetHUE", lua::method<&QXUISprite::setHue, QXUISprite>},
    {"ImageSetTouchAction", lua::method<&QXUISprite::SetTouchAction>},
    {"ImageSetTouchBeginLua", lua::method<&QXUISprite::SetTouchBeginLua>},
};

}  // namespace

// Scripts find these functions under the names in the table, so renaming a C++ function here
// doesn't affect them, but changing a string does.
void registerPictureFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_UI", functions);
}
