/*
 * Shows one tappable piece of text and carries out what its link stands for. A code or the
 * separate setters fill m_link, and layOut turns that into the label, the touch area and the
 * underline. A touch that begins and ends on the text reaches onPointClicked, which flashes the
 * colour and then picks one action: a script function, a message to the server, or one chosen by
 * the link's type. Hovering and flashing change only the label's colour; m_link.color keeps the
 * usual one to return to.
 */
#include "widgets/texts/touch_text.h"

#include "base/text.h"
#include "engine/actions.h"
#include "engine/control.h"
#include "engine/log.h"
#include "lua/event_manage.h"
#include "resource/sound_mgr.h"
#include "widgets/cpp_lua.h"
#include "widgets/qx_layer.h"
#include "widgets/touch_finger.h"

using engine::Vec2;

// Creates the label that the other methods use without a check, so it must run before them.
bool TouchText::init() {
    setOpacityReachesChildren(true);
    setContentSize({10, 10});
    m_label = QXLabel::create(false);
    m_label->setAnchorPoint({0, 0});
    m_label->setOpacityReachesChildren(true);
    m_label->setColorReachesChildren(true);
    addChild(m_label, 1);

    engine::TouchListener* listener = engine::TouchListener::create();
    listener->began = {this, &TouchText::onTouchBegan};
    listener->ended = {this, &TouchText::onTouchEnded};
    listener->swallows = true;
    addTouchListener(listener);
    return true;
}

// Look.

void TouchText::InitWithCode(const std::string& code, int usualLook) {
    // After a failed read layOut is skipped, so the content size stays as it was.
    if (!m_link.read(code, usualLook)) return CreateErrorText();
    m_label->setFontSize(m_link.fontSize);
    m_label->setColor(m_link.color);
    layOut();
}

void TouchText::CreateErrorText() {
    m_label->setFontSize(m_link.fontSize);
    m_label->setString("ErrorText");
}

// Line height and underline follow only in layOut, so the size has to be set before
// SetLineShowWord.
void TouchText::CreateLineFont(int size) {
    m_link.fontSize = size;
    m_label->setFontSize(size);
    setContentSize(m_label->getContentSize());
}

void TouchText::SetLineFontColor(const engine::Color3& color, const engine::Color3& hoverColor) {
    m_link.color = color;
    m_link.hoverColor = hoverColor;
    m_label->setColor(color);
}

void TouchText::SetLineShowWord(const std::string& text, int look) {
    m_link.word = text;
    m_link.look = look;
    layOut();
}

void TouchText::SetLineLuaEvent(const std::string& function, const std::string& value) {
    m_link.luaEvent = function;
    m_link.luaValue = value;
}

void TouchText::layOut() {
    const bool isBracketed = m_link.look == LinkCode::bracketed;
    // The line height must be set before the label is measured; a font size of 20 gives 24.
    m_label->setLineHeight(m_link.fontSize * 1.2f);
    m_label->setString(isBracketed ? "[" + m_link.word + "]" : m_link.word);
    const engine::Size size = m_label->getContentSize();
    setContentSize(size);

    // Clearing comes before the look is checked, so that a link which is no longer underlined
    // loses its old line.
    if (m_underline) m_underline->clear();
    if (m_link.look != LinkCode::underlined) return;
    if (!m_underline) {
        m_underline = engine::ShapeNode::create();
        m_label->addChild(m_underline, 2);
    }
    // The line is 1 thick around y. Inside a rich text it spans -2.5 to -1.5; elsewhere half the
    // height is taken off too, so a label 24 high has it at -14.5 to -13.5.
    const float y = m_insideRichText ? -2 : -2 - size.height / 2;
    m_underline->addPolygon({{0, y - 0.5f}, {size.width, y - 0.5f}, {size.width, y + 0.5f}, {0, y + 0.5f}},
                            {});
}

engine::Size TouchText::getTextDimensionWith(const std::string& text) const {
    return engine::Label::create(text, m_link.fontSize, "NSimSun")->getContentSize();
}

// Touches.

bool TouchText::isOnText(const Vec2& world) const {
    constexpr float margin = 8;
    const engine::Size size = getContentSize();
    // The margin makes small text easier to hit: 60 by 24 answers on 76 by 40. The point is
    // converted to the label's own coordinates, where the text begins at 0,0.
    return engine::Rect(-margin, -margin, size.width + 2 * margin, size.height + 2 * margin)
        .contains(m_label->toNode(world));
}

bool TouchText::hitText(const Vec2& world) const {
    return isVisible() && isOnText(world);
}

bool TouchText::onTouchBegan(const engine::Touch& touch) {
    if (!m_touchEnabled || !isShown() || !isOnText(touch.location)) return false;
    // Text scrolled out of a clipping container still has its place, so a touch there must be
    // refused before the finger and the sound.
    if (engine::Control::isCutOff(this, touch.location)) return false;
    widgets::showTouchFinger(true);
    CSoundMgr::getHinstance().playSoundEffect(m_link.soundId);
    return true;
}

void TouchText::onTouchEnded(const engine::Touch& touch) {
    // Sliding off the text before lifting the finger cancels the tap.
    if (hitText(touch.location)) onPointClicked();
}

void TouchText::onMouseFloat(const Vec2& world) {
    if (!isOnText(world)) return BackNorColor();
    // The colour is set only on entering, so that repeated moves over the text don't undo a
    // running flash.
    if (m_isHovered) return;
    m_isHovered = true;
    m_label->setColor(m_link.hoverColor);
}

void TouchText::BackNorColor() {
    if (m_isHovered) m_label->setColor(m_link.color);
    m_isHovered = false;
}

void TouchText::WorldFlashStart() {
    // Starts from the link's colour, not the label's, so a second tap during a flash doesn't
    // invert twice. 255,200,0 becomes 0,55,255.
    const engine::Color3 color = m_link.color;
    auto inverse = [](uint8_t part) { return static_cast<uint8_t>(255 - part); };
    m_label->setColor({inverse(color.r), inverse(color.g), inverse(color.b)});
}

// What a tap does. A script may change or remove the link meanwhile.

bool TouchText::onPointClicked() {
    using namespace engine;
    // Stops an earlier flash, whose end would otherwise cut the new one short.
    stopAllActions();
    runAction(Sequence::create({Call::create({this, &TouchText::WorldFlashStart}), Delay::create(0.125f),
                                Call::create({this, &TouchText::WorldFlashOver})}));
    // A script function goes before a server file, and both before the link's type, so a link that
    // has several does only the first.
    if (!m_link.luaEvent.empty()) {
        callLua();
        return true;
    }
    if (!m_link.npcFile.empty()) {
        callServer();
        return true;
    }
    return followLink();
}

void TouchText::callLua() {
    // These are copies, so they stay valid when the called function replaces the link's texts.
    const std::string function = m_link.luaEvent, value = m_link.luaValue;
    if (function != LuaEvent::CHATFRAME_OTHERINFO) {
        // Rich texts also show what other players write: that mustn't reach what scripts can do to the game.
        script_luac& script = *LuaControl::GetInstance();
        if (m_insideRichText && !script.IsScriptFunction(function)) return;
        script.CallFunc(function, "%ui%s", getThisHandleID(), value);
        return;
    }
    std::vector<std::string> parts =
        base::split(value, "_");  // a role's id, and the chat frame that shows the line
    if (parts.size() < 2) return;
    // "12_345" sends the role as the text "12" and the frame as the number 345.
    raiseLuaEvent(function, "%s%s%ll", "TouchChat", parts[0], std::strtoll(parts[1].c_str(), nullptr, 10));
}

void TouchText::callServer() {
    // The file is named without its ending, which is added before the conversion to GBK. The NPC
    // goes as one text: type 5 and id 1001 give "5#1001".
    CppLua::getInstance().SndLuaMessage(0, UTF8ToGBK(m_link.npcFile + ".lua"), m_link.npcFunction, m_usesNpc,
                                        false, m_link.npcParameter,
                                        engine::format("%u#%u", m_npcTypeId, m_npcId));
}

// Answers whether the link took the tap. The idle types take it without doing anything; type 0 and
// unknown types leave it.
bool TouchText::followLink() {
    if (m_link.type == 0) return false;
    if (m_taskId != 0) return true;
    switch (m_link.type) {
        case LinkCode::goToPlace:
            GoToTargetPos();
            return true;
        case LinkCode::goToNpc:
            GoToNPCPos();
            return true;
        case LinkCode::showItem:
            OpenItemShow();
            return true;
        case LinkCode::joinTeam:
            DoJoinToTeam();
            return true;
        case LinkCode::idle3:
        case LinkCode::idle5:
            return true;
        default:
            return false;
    }
}

void TouchText::GoToTargetPos() {
    widgets::game().goToPlace(m_link.mapId, m_link.cell);
}

void TouchText::GoToNPCPos() {
    // targetId holds an NPC or a team, depending on the link's type.
    widgets::game().goToNpc(static_cast<int>(m_link.targetId), m_taskId);
}

void TouchText::OpenItemShow() {
    // Without item data nothing opens, yet followLink still counts the tap as taken.
    if (m_link.item.data) widgets::game().describeItem(m_link.item, *this);
}

void TouchText::DoJoinToTeam() {
    widgets::game().joinTeam(m_link.targetId);
}
