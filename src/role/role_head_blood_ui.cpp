/*
 * Keeps what is drawn above a creature in two separate trees: this node carries the bar, bubble
 * and plate, while m_names carries the text rows, VIP mark and number in another map layer.
 * Whatever places, hides or removes one tree has to treat the other as well. Setters store plain
 * state, the Update methods derive text, visibility and colour from it, and arrange() turns
 * heights and offsets into positions. init() has to come before everything else, since rows and
 * bar are used without a check. Between two creatures, reset() brings the stored state back to
 * neutral.
 */
#include "role/role_head_blood_ui.h"

#include "base/text.h"
#include "base/utf16.h"
#include "config/tables.h"
#include "engine/actions.h"
#include "map/map_manager.h"
#include "role/npc.h"
#include "role/role_manager.h"
#include "widgets/controls/qx_normal_button.h"
#include "widgets/pictures/qx_clipping_node.h"
#include "widgets/pictures/qx_sprite.h"
#include "widgets/pictures/qx_stretch_scale9_sprite.h"
#include "widgets/pictures/qx_ui_sprite.h"
#include "widgets/texts/qx_rich_text.h"

using engine::Color3;
using engine::Vec2;

namespace {

// Black also stands for "no colour" in the siege and guild war settings while these are not in
// force.
constexpr Color3 black{0, 0, 0}, deadColor{125, 125, 125}, killerColor{124, 124, 124}, litColor{0, 255, 0};
constexpr engine::Size plateWindow{110, 30};
constexpr int talkFontSize = 18;
constexpr int callNameWidth = 200;

// RoleManager's numbers for the heights.
enum HeightIndex { nameHeight = 0, barHeight = 2, numberHeight = 3, bubbleHeight = 4 };

}  // namespace

QXSprite* createSpriteVUZ(const std::string&) {
    return QXSprite::create();
}

RoleHeadBloodUi::RoleHeadBloodUi() = default;

RoleHeadBloodUi::~RoleHeadBloodUi() {
    // m_names hangs in the map's name layer and is no child of this node, so it would stay on the
    // screen if it were not taken out here.
    if (m_names) m_names->removeFromParent();
}

// Its pieces.

bool RoleHeadBloodUi::init(int kind) {
    // The order counts: the kind picks the HP settings, the number needs m_names, and arrange()
    // comes last because it needs the heights, the pieces and the font size that sets the line
    // step.
    m_kind = kind;
    m_names = Node::create();
    for (int row : {nameHeight, barHeight, numberHeight, bubbleHeight}) ResetTextPos(row);
    createRows();
    createBar();
    if (kind == npcKind) createPlate();
    ResetNameSizeAndStroke();
    ResetHPShow();
    arrange();
    return true;
}

QXLabel* RoleHeadBloodUi::createRow(Row row, const Vec2& anchor) {
    m_rows[row] = QXLabel::create(false);
    m_rows[row]->setAnchorPoint(anchor);
    m_names->addChild(m_rows[row]);
    return m_rows[row];
}

void RoleHeadBloodUi::createRows() {
    createRow(nameRow, {0.5f, 1})->setAlignment(QXLabel::Horizontal::center, QXLabel::Vertical::center);
    createRow(guildRow, {0.5f, 1});
    // The city row is anchored at its left edge, unlike the centred rows, because arrangeRows()
    // sets it directly to the right of the guild.
    createRow(cityRow, {0, 1});
    createRow(callNameRow, {0.5f, 1})->setHorizontalAlignment(QXLabel::Horizontal::center);
    m_vipMark = QXUISprite::create("6000700479");
    m_vipMark->setVisible(false);
    m_names->addChild(m_vipMark);
}

void RoleHeadBloodUi::createBar() {
    m_fill = QXUISprite::create("6000100130");
    // With the anchor at the left edge, setScaleX() shortens the bar from the right while its left
    // end stays at -20.
    m_fill->setAnchorPoint({0, 0.5f});
    m_fill->setPositionX(-20);
    addChild(m_fill);
    m_frame = QXUISprite::create("6000100127");
    addChild(m_frame);
    m_number = QXBMLabel::create("fonts/itemFont.fnt");
    // The font label may be null, and then the display works without a number; every later use of
    // m_number has to check it.
    if (m_number) {
        m_number->setScale(0.6f);
        m_names->addChild(m_number);
    }
    showHp(false, false);
}

void RoleHeadBloodUi::createPlate() {
    m_plate = QXNormalButton::CreateByPIR("6000700277", "6000700278", "6000700279");
    m_plate->setPosition(40, 10);
    m_plate->setTouchEnabled(true);
    m_plate->setTouchCallback({this, &RoleHeadBloodUi::onClickNpc});
    m_plate->setVisible(false);
    addChild(m_plate, 100);

    // The window cuts the plate's text to 110 by 30, so that a longer text can scroll through it.
    QXClippingNode* window = QXClippingNode::create();
    window->setAlphaThreshold(0);
    window->setHoldSize(plateWindow);
    window->setPosition(20, 10);
    m_plate->addChild(window);

    m_plateText = QxRichText::create(engine::white, talkFontSize, 500);
    m_plateText->SetDir(1, 1);
    m_plateText->SetLineDis(0);
    m_plateText->setPosition(Vec2(plateWindow) / 2);
    window->addChild(m_plateText);
}

void RoleHeadBloodUi::createBubble() {
    m_bubble = QXStretchScale9Sprite::create();
    m_bubble->loadPIR("6000100132");
    m_bubble->setAnchorPoint({0.5f, 0});
    m_bubble->setOpacity(0);
    m_bubble->setVisible(false);
    addChild(m_bubble, 0, 0);

    m_bubbleText = QxRichText::create(engine::white, talkFontSize, 150);
    m_bubbleText->SetDir(1, 2);
    m_bubbleText->SetStroke(true);
    m_bubbleText->setLinkStroke(true);  // the speaker could give a link the ground's colour
    m_bubble->addChild(m_bubbleText);
    // arrange() skips a bubble that doesn't exist yet, so the new one gets its height only through
    // this call.
    arrange();
}

void RoleHeadBloodUi::reset() {
    CloseTalk();
    clear();
    // This clears the killer mark too, which ResetAllColour() would keep. The rows are repainted
    // by SetDeathView() further down, so the colours have to be cleared before it.
    m_colors = {};
    m_showsName = m_showsGuild = true;
    m_avatarId = m_vipLevel = 0;
    m_nameOffset = m_barOffset = 0;
    m_npcNameOffset = {};
    m_raised = m_offlineRobot = false;
    m_roleName.clear();
    for (QXLabel* row : m_rows) {
        row->setString("");
        row->setVisible(true);
    }
    m_vipMark->setVisible(false);
    m_hp = m_maxHp = 1;
    ResetHPPointShow();
    // Brings back the settings for this kind, which undoes an earlier HideHP().
    ResetHPShow();
    setOpacity(255);
    SetDeathView(false);
    UpdateAllPos();
}

// Place.

void RoleHeadBloodUi::addToWorld() {
    // Each tree is added only if it has no parent and its layer exists, so the call may be
    // repeated, and one made too early does nothing.
    const MapManager& maps = MapManager::getInstance();
    if (!getParent() && maps.getHeadLayer()) maps.getHeadLayer()->addChild(this);
    if (!m_names->getParent() && maps.getNameLayer()) maps.getNameLayer()->addChild(m_names);
}

void RoleHeadBloodUi::removeFromWorld() {
    ResetAllColour();
    m_npcNameOffset = {};
    // The reference in m_names keeps the texts alive outside their layer, so addToWorld() can put
    // them back.
    m_names->removeFromParent();
    removeFromParent();
}

void RoleHeadBloodUi::updatePosition(float x, float y) {
    // The position is ignored while the texts are outside the map. Otherwise both trees get the
    // same place and the same drawing order, as neither follows the other.
    if (!m_names->getParent()) return;
    const Vec2 place(x, y);
    const int order = static_cast<int>(MapManager::getInstance().getZOrderAtPoint(place));
    for (Node* node : {static_cast<Node*>(this), m_names.get()}) {
        node->setPosition(place);
        node->setOrder(order);
    }
}

void RoleHeadBloodUi::UpdateAllPos() {
    arrange();
    UPdateHPShow();
}

void RoleHeadBloodUi::arrange() {
    const float lift = m_raised ? 30 : 0;
    arrangeRows(lift);
    m_fill->setPositionY(lift + m_heights.bar + m_barOffset);
    m_frame->setPositionY(m_fill->getPositionY());
    if (m_number) m_number->setPositionY(lift + m_heights.number + m_barOffset);
    if (m_bubble) m_bubble->setPositionY(lift + m_heights.bubble);
}

// The rows hang below the name, those without a text left out.
void RoleHeadBloodUi::arrangeRows(float lift) {
    // The name's y is cut to a whole number, and every row below is counted from it. A vertical
    // offset for an NPC's name therefore moves all rows, a horizontal one the name alone.
    int y = static_cast<int>(lift + m_heights.name + m_nameOffset + m_npcNameOffset.y);
    m_rows[nameRow]->setPosition(m_npcNameOffset.x, y);
    const engine::Size name = m_rows[nameRow]->getContentSize();
    m_vipMark->setPosition(m_vipOffset.x - name.width / 2 - m_vipMark->getContentSize().width / 2,
                           m_heights.name + m_vipOffset.y - name.height / 2);
    // A line step is 1.2 times the font size, cut to a whole number: size 18 gives 21.
    y -= getLineStep();
    if (m_rows[guildRow]->isVisible() && !m_rows[guildRow]->getString().empty()) {
        // Centres guild and city as a pair. With widths 60 and 40 the guild's middle lies at -20,
        // so it reaches from -50 to 10, and the city starts at 13, which leaves a gap of 3.
        const float guildWidth = m_rows[guildRow]->getContentSize().width;
        const int width = static_cast<int>(guildWidth + m_rows[cityRow]->getContentSize().width);
        m_rows[guildRow]->setPosition(std::trunc((guildWidth - width) / 2), y);
        m_rows[cityRow]->setPosition(std::trunc(guildWidth - width / 2 + 3), y);
        y -= getLineStep();
    } else {
        // y is not lowered here, so the call name moves up into the unused guild line.
        m_rows[cityRow]->setPosition(4, y);
    }
    m_rows[callNameRow]->setPositionY(y);
}

void RoleHeadBloodUi::offetBlood(int nameOffset, int barOffset) {
    m_nameOffset = nameOffset;
    m_barOffset = barOffset;
    UpdateAllPos();
}

void RoleHeadBloodUi::SetNPCNameOffset(int x, int y) {
    m_npcNameOffset = Vec2(x, y);
    UpdateAllPos();
}

void RoleHeadBloodUi::updateBloodPos(bool raised) {
    // Only a real change is worth a new layout.
    if (std::exchange(m_raised, raised) != raised) UpdateAllPos();
}

void RoleHeadBloodUi::ResetTextPos(int row) {
    // The sign is turned, so a stored -100 becomes a height of 100. Row numbers other than the
    // four in HeightIndex change nothing.
    const float height = -RoleManager::getInstance().GetPlayerNameDataPos(row);
    if (row == nameHeight) m_heights.name = height;
    if (row == barHeight) m_heights.bar = height;
    if (row == numberHeight) m_heights.number = height;
    if (row == bubbleHeight) m_heights.bubble = height;
}

void RoleHeadBloodUi::ResetNameSizeAndStroke() {
    const RoleManager& roles = RoleManager::getInstance();
    // A new font size changes the widths and the line step, but nothing is moved here; the caller
    // has to arrange afterwards, as init() does.
    m_fontSize = roles.GetPlayerNameSize();
    for (QXLabel* row : m_rows) {
        row->SetStroke(roles.GetPlayerNameStroke());
        row->setFontSize(m_fontSize);
    }
    m_rows[callNameRow]->setLineHeight(getLineStep() + 2);
}

// Visibility.

void RoleHeadBloodUi::showUI(bool show) {
    // Hiding this node doesn't reach the texts, so they are switched separately.
    setVisible(show);
    OutsidePro(show);
}

void RoleHeadBloodUi::OutsidePro(bool visible) {
    m_names->setVisible(visible);
}

void RoleHeadBloodUi::showName(bool show) {
    m_showsName = show;
    UpdateName();
    UpdateAllPos();
}

void RoleHeadBloodUi::showGuildName(bool show) {
    m_showsGuild = show;
    UpdateGuildName();
    UpdateAllPos();
}

const ConfigTable::Avatar* RoleHeadBloodUi::getAvatar() const {
    return m_avatarId > 0 ? ConfigTable::AvatarConfig::s_kInstance.Get(m_avatarId) : nullptr;
}

// An avatar with a name of its own hides all that would tell who it is.
bool RoleHeadBloodUi::avatarShows(int32_t ConfigTable::Avatar::*column) const {
    // The column is passed as a member pointer, so that guild, call name and VIP mark share one
    // rule. Without an avatar the answer is yes.
    const ConfigTable::Avatar* avatar = getAvatar();
    return !avatar || (!avatar->IsShowAvatarName && avatar->*column);
}

void RoleHeadBloodUi::SetCurAvatarID(int id, bool refresh) {
    m_avatarId = id;
    // Without a refresh the rows keep their look until their next update, though UPdateHPShow()
    // already goes by the new avatar.
    if (!refresh) return;
    UpdateName();
    UpdateGuildName();
    UpdateVIP();
    UpdateCallName();
    UpdateAllPos();
}

void RoleHeadBloodUi::UpdateName() {
    const ConfigTable::Avatar* avatar = getAvatar();
    // m_roleName stays untouched under an avatar's name, so the real name returns once the avatar
    // is gone.
    m_rows[nameRow]->setString(avatar && avatar->IsShowAvatarName ? avatar->Name : m_roleName);
    m_rows[nameRow]->setVisible(m_showsName && (!avatar || avatar->IsShowName));
}

void RoleHeadBloodUi::UpdateGuildName() {
    for (Row row : {guildRow, cityRow})
        m_rows[row]->setVisible(m_showsGuild && avatarShows(&ConfigTable::Avatar::IsShowGuildName));
}

void RoleHeadBloodUi::UpdateCallName() {
    m_rows[callNameRow]->setVisible(avatarShows(&ConfigTable::Avatar::IsShowExName));
}

void RoleHeadBloodUi::UpdateVIP() {
    if (m_vipLevel <= 0) return m_vipMark->setVisible(false);
    const VipPicData* badge = RoleManager::getInstance().GetVipData(m_vipLevel);
    // A level without a badge leaves the mark as it was.
    if (!badge) return;
    m_vipMark->loadPIR(badge->picture);
    m_vipMark->setVisible(avatarShows(&ConfigTable::Avatar::IsShowVIP));
    // The offset takes effect only in arrangeRows(), so callers follow up with UpdateAllPos().
    m_vipOffset = Vec2(badge->x, badge->y);
}

// Texts.

void RoleHeadBloodUi::setName(const std::string& name) {
    m_roleName = name;
    UpdateName();
    // The plate gets the creature's own name even when an avatar's name covers the row.
    if (m_plateText) m_plateText->setString(name);
    UpdateAllPos();
}

void RoleHeadBloodUi::setName(const unsigned short* name) {
    std::string text(128, '\0');
    Utf16ToUtf8(name, text.data(), text.size());
    // c_str() ends the text at the first zero byte; passing the buffer itself would carry its
    // unused zeros into the name.
    setName(text.c_str());
}

const std::string& RoleHeadBloodUi::getName() const {
    // This is the text on the row, so under an avatar with a name of its own it is the avatar's.
    return m_rows[nameRow]->getString();
}

void RoleHeadBloodUi::setGuildName(const std::string& name) {
    m_rows[guildRow]->setString(name);
    // A city never stands without a guild being set first: an empty guild name wipes it, so the
    // guild has to be set before the city.
    if (name.empty()) m_rows[cityRow]->setString("");
    UpdateAllPos();
}

void RoleHeadBloodUi::setCityName(const std::string& name) {
    m_rows[cityRow]->setString(name);
    UpdateAllPos();
}

void RoleHeadBloodUi::setCallName(const std::string& name) {
    m_rows[callNameRow]->setString(strMakeCallName(name, callNameWidth));
    UpdateCallName();
    UpdateAllPos();
}

std::string RoleHeadBloodUi::strMakeCallName(const std::string& text, int widthLimit) const {
    std::vector<std::string> lines;
    // The separator is a backslash followed by the letter n, as typed in a text, not a line break.
    // The parts are joined with real line breaks, each shortened on its own. A limit below 1
    // returns the text unchanged, separators included.
    SplitString(text, lines, "\\n");
    if (widthLimit < 1 || lines.empty()) return text;
    std::string joined = shorten(lines.front(), widthLimit);
    for (size_t i = 1; i < lines.size(); ++i) joined += "\n" + shorten(lines[i], widthLimit);
    return joined;
}

std::string RoleHeadBloodUi::shorten(const std::string& line, int widthLimit) const {
    auto widthOf = [this](const std::string& text) {
        return static_cast<int>(getTextDimensionWith(text).width);
    };
    // Example with a limit of 200 and 15 characters 18 wide each: eleven make 198, the twelfth
    // would make 216, so eleven remain and the dots follow. The dots themselves are not counted in
    // the limit.
    if (widthOf(line) <= widthLimit) return line;
    std::vector<std::string> characters;
    SplitStringInVector(line, characters);
    std::string shown;
    int width = 0;
    for (const std::string& character : characters) {
        width += widthOf(character);
        if (width > widthLimit) return shown + "...";
        shown += character;
    }
    // Reached when the single widths, each cut to a whole number, add up to no more than the limit
    // although the whole line measured wider.
    return shown;
}

engine::Size RoleHeadBloodUi::getTextDimensionWith(const std::string& text) const {
    return m_rows[callNameRow]->measure(text);
}

void RoleHeadBloodUi::setVip(int level) {
    m_vipLevel = level;
    UpdateVIP();
    UpdateAllPos();
}

void RoleHeadBloodUi::SetTalkString(const std::string& text) {
    constexpr float margin = 10, shownFor = 7, tallest = 320;
    if (!m_bubble) createBubble();
    // The text has to be set first, as the bubble is sized from its layout: a text of 150 by 40
    // gives a bubble of 170 by 60.
    m_bubbleText->setString(text);
    const engine::Size size = m_bubbleText->getContentSize();
    if (size.height > tallest) return CloseTalk();  // it would hide the map; the chat has the line
    m_bubble->setContentSize({size.width + 2 * margin, size.height + 2 * margin});
    m_bubbleText->setPosition(size.width / 2 + margin, margin);
    // Without this, the timer of an earlier talk would hide the new one too soon.
    m_bubble->stopAllActions();
    m_bubble->setVisible(true);
    m_bubble->runAction(engine::Sequence::create({engine::Delay::create(shownFor), engine::Hide::create()}));
}

void RoleHeadBloodUi::CloseTalk() {
    if (!m_bubble) return;
    m_bubble->stopAllActions();
    m_bubble->setVisible(false);
}

// A person's plate.

void RoleHeadBloodUi::showPaoPao(bool show, const std::string& text) {
    if (!m_plate) return;
    m_plate->setVisible(show);
    // Stops a running scroll, which would otherwise go on moving the text or compete with the one
    // started below. An empty text keeps the old one, so clear() merely hides the plate.
    m_plateText->stopAllActions();
    // Every person is told of every step of the player, and laying out a text takes time.
    if (!text.empty() && text != m_plateText->getString()) m_plateText->setString(text);
    if (show) scrollPlateText();
}

void RoleHeadBloodUi::scrollPlateText() {
    using namespace engine;
    constexpr float speed = 60, pause = 1;
    const int length = static_cast<int>(m_plateText->GetTruthLenth());
    if (length <= plateWindow.width) return m_plateText->setPosition(Vec2(plateWindow) / 2);
    // Positions are those of the text's middle. A length of 230 starts at 115, with its left edge
    // at 0, and ends at -5, with its right edge at 110; the way of 120 takes 2 seconds at speed
    // 60. The move of 0.001 seconds is the jump back.
    const Vec2 start(length / 2, plateWindow.height / 2), end(plateWindow.width - length / 2, start.y);
    m_plateText->setPosition(start);
    m_plateText->runAction(Repeat::endless(
        Sequence::create({MoveTo::create((length - plateWindow.width) / speed, end), Delay::create(pause),
                          MoveTo::create(0.001f, start), Delay::create(pause)})));
}

void RoleHeadBloodUi::onClickNpc(engine::Control*, engine::TouchEvent event) {
    // A tap counts when the finger is lifted, and goes nowhere once the owner is set to null.
    if (event == engine::TouchEvent::ended && m_owner) m_owner->onHitTest();
}

// Colours.

void RoleHeadBloodUi::UpdateAllColour() {
    // Each later line overrules the ones before it, so their order is the order of rank. The light
    // works only on a white name; one with a colour of its own keeps it.
    Color3 color = m_colors.isLit && m_colors.name == engine::white ? litColor : m_colors.name;
    if (m_colors.isKiller) color = killerColor;
    if (m_colors.inGuildWar) color = m_colors.guildWar;
    if (m_colors.inSiege) color = m_colors.siege;
    if (m_dead) color = deadColor;
    for (QXLabel* row : m_rows) row->setColor(color);
}

// Compares the new value with the old one while storing it, so that repeated calls with the same
// value don't repaint the rows.
template <class Value>
void RoleHeadBloodUi::recolor(Value& setting, const Value& value) {
    if (std::exchange(setting, value) != value) UpdateAllColour();
}

void RoleHeadBloodUi::ResetAllColour() {
    // Everything but the killer mark falls back to its default. The rows are painted white
    // directly, past the ranking in UpdateAllColour().
    m_colors = {.isKiller = m_colors.isKiller};
    for (QXLabel* row : m_rows) row->setColor(engine::white);
    setNameOpacity(255);
}

void RoleHeadBloodUi::setNameColor(const Color3& color) {
    recolor(m_colors.name, color);
}

void RoleHeadBloodUi::setNameColor(int red, int green, int blue) {
    setNameColor({uint8_t(red), uint8_t(green), uint8_t(blue)});
}

void RoleHeadBloodUi::setSBKNameColor(const Color3& color) {
    m_colors.inSiege = true;
    recolor(m_colors.siege, color);
}

void RoleHeadBloodUi::BackSBKNameColor() {
    // Going back to black makes the same colour count as a change in the next siege; otherwise
    // recolor() would see no difference and leave the rows unpainted.
    m_colors.siege = black;
    recolor(m_colors.inSiege, false);
}

void RoleHeadBloodUi::setGuildWarColour(const Color3& color) {
    m_colors.inGuildWar = true;
    recolor(m_colors.guildWar, color);
}

void RoleHeadBloodUi::BackGuildWarColor() {
    m_colors.guildWar = black;
    recolor(m_colors.inGuildWar, false);
}

void RoleHeadBloodUi::SetPKView(bool on) {
    recolor(m_colors.isKiller, on);
}

void RoleHeadBloodUi::showNameLight(bool on) {
    recolor(m_colors.isLit, on);
}

void RoleHeadBloodUi::SetDeathView(bool dead) {
    // Has to be set before UpdateAllColour(), which reads it. A dead person's plate takes no taps.
    m_dead = dead;
    for (QXUISprite* picture : {m_fill, m_frame, m_vipMark}) picture->setGray(dead);
    if (m_plate) m_plate->setEnabled(!dead);
    UpdateAllColour();
}

void RoleHeadBloodUi::setNameOpacity(int opacity) {
    m_rows[nameRow]->setOpacity(std::clamp(opacity, 0, 255));
}

// The bar of hit points.

void RoleHeadBloodUi::setBlood(int64_t current, int64_t maximum) {
    // A maximum of 0 means there is no cap; otherwise 120 of 100 is stored as 100.
    m_hp = maximum == 0 ? current : std::min(current, maximum);
    m_maxHp = maximum;
    ResetHPPointShow();
    // The first two calls only bring a new creature's life and its maximum, and don't make the bar appear.
    if (m_hpUpdates < 2)
        ++m_hpUpdates;
    else
        UPdateHPShow();
}

void RoleHeadBloodUi::ResetHPPointShow() {
    constexpr int thinnest = 5;  // percent
    // Without a maximum the bar is full, which also avoids a division by zero. The product is
    // taken in long double, as a large int64_t times 100 could overflow.
    const long double share = m_maxHp == 0 ? 100 : m_hp * 100.0L / m_maxHp;
    const int percent = static_cast<int>(std::clamp<long double>(share, 0, 100));
    // 2 percent is drawn as 5, so that a little life stays visible, while 0 percent leaves no bar.
    m_fill->setScaleX((percent > 0 ? std::max(percent, thinnest) : 0) / 100.f);
    if (!m_number) return;
    m_number->setString(RoleManager::getInstance().getUseRolePointView()
                            ? strMakePointShow(m_hp) + "/" + strMakePointShow(m_maxHp)
                            : std::to_string(m_hp) + "/" + std::to_string(m_maxHp));
}

std::string RoleHeadBloodUi::strMakePointShow(int64_t value) {
    constexpr int64_t tenThousand = 10'000, hundredMillion = 100'000'000;
    if (value < tenThousand) return std::to_string(value);
    const int64_t unit = value < hundredMillion ? tenThousand : hundredMillion;
    // The tenths are cut, not rounded: 19999 gives 1.9, and 20500 gives a plain 2 because its rest
    // of 500 is less than a tenth of the unit. 250000000 uses the larger unit and gives 2.5.
    const int64_t tenths = value % unit / (unit / 10);
    return std::to_string(value / unit) + (tenths > 0 ? "." + std::to_string(tenths) : "") +
           (unit == tenThousand ? "万" : "亿");
}

void RoleHeadBloodUi::UPdateHPShow() {
    const ConfigTable::Avatar* avatar = getAvatar();
    // These cases come before all settings: an offline robot, an avatar that hides life, and a
    // creature without any left show neither bar nor number.
    if (m_offlineRobot || (avatar && !avatar->IsShowHp) || m_hp == 0) return showHp(false, false);
    if (m_hp != m_maxHp) return showHp(m_hpShows.numberWhenHurt, m_hpShows.barWhenHurt);
    const bool isPlayer = m_kind == ownKind || m_kind == playerKind;
    // At full life only players can show anything; other kinds have to be hurt first.
    showHp(isPlayer && m_hpShows.numberWhenFull, isPlayer && m_hpShows.barWhenFull);
}

void RoleHeadBloodUi::showHp(bool number, bool bar) {
    setHpVisiable(false, number);
    m_fill->setVisible(bar);
    m_frame->setVisible(bar);
}

void RoleHeadBloodUi::SetShowHideValue(bool numberWhenFull, bool numberWhenHurt, bool barWhenFull,
                                       bool barWhenHurt) {
    m_hpShows = {numberWhenFull, numberWhenHurt, barWhenFull, barWhenHurt};
}

void RoleHeadBloodUi::ResetHPShow() {
    constexpr int allOthers = 3;
    // The kinds other than own role and player share the settings of type 3. The four indexes
    // follow the parameters of SetShowHideValue(), and the display changes only with the next
    // UPdateHPShow().
    const int type = m_kind == ownKind || m_kind == playerKind ? m_kind : allOthers;
    auto shows = [type](int index) { return RoleManager::getInstance().GetRoleHPShow(type, index); };
    SetShowHideValue(shows(0), shows(1), shows(2), shows(3));
}

void RoleHeadBloodUi::showHPProgress(bool show) {
    if (m_offlineRobot) return showHp(false, false);
    // Otherwise only the bar is switched; the number stays as it is, and the next UPdateHPShow()
    // decides on both again.
    m_fill->setVisible(show);
    m_frame->setVisible(show);
}

void RoleHeadBloodUi::setHpVisiable(bool, bool show) {
    if (m_number) m_number->setVisible(show);
}

void RoleHeadBloodUi::outViewHide() {
    // This lasts only until the next UPdateHPShow(), which every UpdateAllPos() brings about.
    showHp(false, false);
}
