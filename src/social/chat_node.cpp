/*
 * Turns one received chat line into mark-up for a rich text and sets it out as a plain row or as a
 * bubble beside a portrait. setData picks the style; either way begin empties the stored strings,
 * a writer fills them, and showText hands m_strInfo with its colours to the rich text. The face
 * style loads its pictures first, because their widths limit the text, and lays out last, because
 * the bubble grows with the text. Its pieces are made once, hidden while the normal style shows,
 * and used again. Colours come from the scripts through ChatMgr, or else from the table here.
 */
#include "social/chat_node.h"

#include <cmath>

#include "base/pictures.h"
#include "base/player_text.h"
#include "config/string_mgr.h"
#include "engine/log.h"
#include "role/role_manager.h"
#include "social/chat_mgr.h"
#include "widgets/pictures/qx_lua_scale9_sprite.h"
#include "widgets/pictures/qx_ui_sprite.h"
#include "widgets/texts/qx_rich_text.h"

using engine::Color3;
using engine::Size;
using engine::Vec2;

namespace {

// linkName writes the same 18 into its mark-up as a literal, so the two have to change together.
constexpr int fontSize = 18;
constexpr int rowHeight = 20, rowDistance = 2;
constexpr int margin = 10;  // inside the bubble
constexpr int textAfterName = 30;
// The values run 8, 9, 10. The bubble and pictures are children of m_face, which itself stands at
// 8, while the text is a child of the node at 10.
enum Order { bubbleOrder = 8, pictureOrder, textOrder };

bool isOwn(const s_receive_chat_info& line) {
    return line.src_role_id == RoleManager::getInstance().getLocalPlayerID();
}

// The channel number is the index, so the list must follow the order of the channels: 2 gives
// 6000100100. Numbers outside 0 to 7, such as -1 or 8, get the last picture named here.
std::string iconOf(int channel) {
    constexpr const char* icons[] = {"6000100099", "6000100102", "6000100100", "6000100101",
                                     "6000100104", "6000100103", "6000100103", "6000100103"};
    return channel >= 0 && channel < std::ssize(icons) ? icons[channel] : "6000100105";
}

// Tags 0 to 4 count as they are and everything else as 5, so both 7 and -1 give the portrait of 5.
std::string portraitOf(int tag) {
    constexpr int lastTag = 5;
    return getNextImageName("6000100117", tag >= 0 && tag < lastTag ? tag : lastTag);
}

// The channel whose colours a line has.
int colourChannelOf(const s_receive_chat_info& line) {
    // Numbers outside the known range must be caught first, so that they get the system's colours.
    // A private line keeps its channel when the player sent it and becomes SEND_CHANNEL_PRIVATE2
    // when it came from somebody else.
    if (line.channel < 0 || line.channel > SEND_CHANNEL_DECREE) return SEND_CHANNEL_SYSTEM;
    return line.channel == SEND_CHANNEL_PRIVATE && !isOwn(line) ? SEND_CHANNEL_PRIVATE2 : line.channel;
}

// For channels to which the scripts have given no colours.
sTalkNodeColour usualColoursOf(int channel) {
    constexpr Color3 sand{214, 193, 155};
    switch (channel) {
        case SEND_CHANNEL_NEAR:
            return {engine::white, false, engine::white};
        case SEND_CHANNEL_PRIVATE:
            return {{89, 199, 228}, false, engine::white};
        case SEND_CHANNEL_PRIVATE2:
            return {{0, 128, 255}, false, engine::white};
        case SEND_CHANNEL_TEAM:
            return {{100, 255, 100}, false, engine::white};
        case SEND_CHANNEL_GUILD:
            return {{121, 251, 74}, false, engine::white};
        case SEND_CHANNEL_MAP:
            return {sand, false, engine::white};
        case SEND_CHANNEL_QILI:
        case SEND_CHANNEL_QILI2:
            return {sand, true, {255, 0, 255}};
        case SEND_CHANNEL_DECREE:
            return {sand, true, {40, 131, 0}};
        default:
            return {sand, true, {251, 48, 32}};
    }
}

// Colours from the scripts are returned untouched, with their background even inside a bubble.
// Only the usual ones are adapted to it: they lose the background, and team lines change from
// light green to a dark text.
sTalkNodeColour coloursOf(int channel, bool inBubble) {
    if (const sTalkNodeColour* chosen = ChatMgr::getInstance().GetTalkNodeColour(channel)) return *chosen;
    sTalkNodeColour colours = usualColoursOf(channel);
    if (inBubble) colours.hasBack = false;
    if (inBubble && channel == SEND_CHANNEL_TEAM) colours.text = {66, 74, 0};
    return colours;
}

// The sender of a private line becomes the partner to whom the player's answer goes.
void notePartner(const s_receive_chat_info& line) {
    // The player's own private lines are passed over, as their src_role_id is the player and not a
    // partner.
    if (line.channel == SEND_CHANNEL_PRIVATE && !isOwn(line)) {
        ChatMgr::getInstance().SetCurSecretChatID(line.src_role_id);
    }
}

// The anchor is the point of the node that comes to stand on x and y, so {1, 0} puts its lower
// right corner there. Fractions are cut off: 12.7 becomes 12.
void place(engine::Node* node, const Vec2& anchor, float x, float y) {
    node->setAnchorPoint(anchor);
    node->setPosition(std::trunc(x), std::trunc(y));
}

}  // namespace

// The rich text has to exist before ResetInit, which sets its width without a test for null.
bool ChatNode::init(float width, int id) {
    m_pRichText = QxRichText::create({255, 255, 255}, fontSize, static_cast<int>(width));
    m_pRichText->SetDir(0, 2);
    m_pRichText->SetLineDis(rowDistance);
    m_pRichText->SetLimitHeight(rowHeight);
    m_pRichText->setOpacityReachesChildren(true);
    addChild(m_pRichText, textOrder);
    ResetInit(width, id);
    return true;
}

// The owner handle and the full back frame survive this, and the face pieces stay for the next
// line in that style.
void ChatNode::ResetInit(float width, int id) {
    m_bServerData = false;
    m_strInfo.clear();
    m_fWidth = width;
    m_nNodeID = id;
    setAnchorPoint({0, 0});
    m_pRichText->SetMaxWith(static_cast<int>(width));
}

// noIcon counts only in the normal style; the face style has its channel picture in any case.
void ChatNode::setData(const s_receive_chat_info* line, int showType, bool noIcon) {
    if (showType == faceStyle) {
        SetFaceStyleData(line, showType);
    } else {
        SetNormalStyleData(line, showType, noIcon);
    }
}

void ChatNode::begin(int showType) {
    m_bServerData = true;
    // The writers fill only some of the three. A private line, for one, sets m_strInfo alone, and
    // without this GetTalk would still return the words of the line before.
    m_strInfo = m_strTalk = m_strSpeak = "";
    m_nShowType = showType;
}

// The size is set anew because a tag of the last line may have changed it.
void ChatNode::showText(const sTalkNodeColour& colours) {
    // The new string goes in last, when the colours, the frame and the width set by the caller
    // already stand.
    m_pRichText->setString("");
    m_pRichText->LuaChangeWordSet(colours.text, fontSize);
    m_pRichText->SetBackFrame(colours.hasBack);
    m_pRichText->SetBackFrameColor(colours.back);
    m_pRichText->SetFullBackFrame(m_bFullBackFrame);
    m_pRichText->setString(m_strInfo);
}

// In the normal style the text alone gives the height. In the face style it is the highest upper
// edge: the portrait is anchored at its centre, so half its height counts, the other pieces at
// their bottom. With a bubble of 40, a portrait of 60 centred on its top reaches 40 + 30 = 70, and
// a name of 18 at 45 reaches 63, so the height is 70.
Size ChatNode::getContentSize() const {
    float height = m_pRichText->getContentSize().height;
    if (m_face && m_face->isVisible()) {
        height = std::max(height, m_pHeadPic->getPositionY() + m_pHeadPic->getContentSize().height / 2);
        // The list needs its type spelled out, because the three pointers have different types.
        for (const Node* piece : std::initializer_list<Node*>{m_pBubble, m_pChannelPic, m_pNameLabel}) {
            height = std::max(height, piece->getPositionY() + piece->getContentSize().height);
        }
    }
    return {m_fWidth, height};
}

int ChatNode::countRows() const {
    return m_pRichText->countLines();
}

bool ChatNode::onClicked(const engine::Touch& touch) {
    return m_pRichText->onClicked(touch);
}

// The normal style.

void ChatNode::SetNormalStyleData(const s_receive_chat_info* line, int showType, bool noIcon) {
    begin(showType);
    m_nChatChannel = line ? line->channel : SEND_CHANNEL_NEAR;
    // The face style moves the text into the bubble and narrows it, so a node that is used again
    // needs its place and full width back.
    m_pRichText->setPosition(0, 0);
    m_pRichText->SetMaxWith(static_cast<int>(m_fWidth));
    if (m_face) m_face->setVisible(false);
    if (!line) return;

    sTalkNodeColour colours = coloursOf(colourChannelOf(*line), false);
    // The link is written with the channel's colour before the line's own colours replace it
    // below. So a line with use_text_colour changes its words but not the sender's name.
    writeNormalTexts(*line, linkName(*line, colours.text), noIcon);
    notePartner(*line);
    if (line->use_text_colour) colours = {line->text_colour, line->use_back_colour, line->back_colour};
    showText(colours);
}

// The sender's name as a link. The player's own private lines bear the partner's name, so their link gets the
// partner's id.
std::string ChatNode::linkName(const s_receive_chat_info& line, const Color3& color) const {
    // Without an id or a name there is nobody to tap, and the name stays plain text.
    if (line.src_role_id <= 0 || line.src_name.empty()) return line.src_name;
    // Suppose player 12 writes to 77: the line has src_role_id 12 but the partner's name in both
    // name fields, so the link gets 77.
    const bool namesPartner = line.dest_role_id > 0 && line.dest_name == line.src_name;
    const int64_t id = namesPartner ? line.dest_role_id : line.src_role_id;
    // LuaValue joins the id and the owner handle, so 77 and 5 give 77_5. The casts make the
    // arguments fit %lld whatever type int64_t is.
    return engine::format(
        "<TouchText;Colour=%d;Size=18;Name=%s;ShowType=2;LuaEvent=CHATFRAME_OTHERINFO;LuaValue=%lld_%lld;>",
        ChangeColorToDWORD(color), base::plainName(line.src_name).c_str(), static_cast<long long>(id),
        static_cast<long long>(m_nOwnerHandle));
}

void ChatNode::writeNormalTexts(const s_receive_chat_info& line, const std::string& name, bool noIcon) {
    const char* gap = line.channel == SEND_CHANNEL_MAP ? "  " : " ";
    const std::string icon = noIcon ? " " : "<Image=" + iconOf(line.channel) + ">" + gap;
    // Lines of unknown channels show neither sender nor level, and m_strTalk stays empty.
    if (line.channel < 0 || line.channel > SEND_CHANNEL_DECREE) {
        m_strInfo = icon + line.text;
        return;
    }
    if (line.channel == SEND_CHANNEL_PRIVATE) {
        // With the name Ann, the level tag [9] and the text hi, a partner's line reads "Ann[9] =>
        // hi"; the player's own has just a blank after the name.
        m_strInfo = icon + name + (isOwn(line) ? " " : line.level_tag + " => ") + line.text;
        return;
    }
    m_strTalk = name + line.level_tag + config::text(textAfterName) + line.text;
    if (line.channel == SEND_CHANNEL_NEAR) {
        m_strSpeak = line.text;
        // A near line without a sender drops the separator too. This must come before m_strInfo is
        // put together from m_strTalk.
        if (name.empty()) m_strTalk = line.text;
    }
    // A guild line with neither icon nor sender shows its bare text, though m_strTalk keeps the
    // level tag and the separator.
    const bool isGuildNotice = line.channel == SEND_CHANNEL_GUILD && noIcon && name.empty();
    m_strInfo = icon + (isGuildNotice ? line.text : m_strTalk);
}

// The face style.

// These stand on the right, beside the system's portrait.
static bool isSystemLine(const s_receive_chat_info& line) {
    return line.channel < 0 || line.channel > SEND_CHANNEL_DECREE || line.channel == SEND_CHANNEL_QILI;
}

void ChatNode::SetFaceStyleData(const s_receive_chat_info* line, int showType) {
    // Without a line nothing changes, and the node goes on showing what it had.
    if (!line) return;
    begin(showType);
    m_nChatChannel = line->channel;
    if (!m_face) createFace();
    m_face->setVisible(true);
    writeFaceTexts(*line);
    notePartner(*line);

    const bool isSystem = isSystemLine(*line);
    // All three pictures must be loaded before side is worked out from their widths.
    m_pChannelPic->loadPIR(iconOf(isSystem ? SEND_CHANNEL_SYSTEM : line->channel));
    m_pHeadPic->loadPIR(isSystem ? "6000100123" : portraitOf(line->tag));
    m_pConnectorPic->loadPIR(isSystem ? "6000100115" : "6000100116");
    const float side = m_pHeadPic->getContentSize().width + m_pConnectorPic->getContentSize().width + margin;
    // The room for portrait and connector is kept free on both sides, so bubbles from left and
    // right have the same greatest width. At a width of 400, with a portrait of 50 and a connector
    // of 10, side is 70 and the text gets 400 - 140 = 260.
    m_pRichText->SetMaxWith(static_cast<int>(m_fWidth - 2 * side));
    // SEND_CHANNEL_QILI takes the system's colours here, while the normal style gives it those of
    // its own channel.
    showText(coloursOf(isSystem ? SEND_CHANNEL_SYSTEM : colourChannelOf(*line), true));
    layOutFace(isSystem);
}

// SetFaceStyleData calls this only while m_face is null; the pieces are then there for all later
// lines.
void ChatNode::createFace() {
    m_face = Node::create();
    addChild(m_face, bubbleOrder);
    m_pBubble = QXLuaScale9Sprite::create();
    m_pBubble->loadPIR("6000100106");
    m_face->addChild(m_pBubble, bubbleOrder);
    for (QXUISprite** picture : {&m_pHeadPic, &m_pConnectorPic, &m_pChannelPic}) {
        *picture = QXUISprite::create();
        m_face->addChild(*picture, pictureOrder);
    }
    m_pNameLabel = QXLabel::create(false);
    m_pNameLabel->setFontSize(fontSize);
    m_face->addChild(m_pNameLabel, pictureOrder);
}

void ChatNode::writeFaceTexts(const s_receive_chat_info& line) {
    m_strInfo = line.text;
    if (isSystemLine(line)) return m_pNameLabel->setString(" ");
    if (line.channel == SEND_CHANNEL_PRIVATE) {
        // The player's own private line carries the partner's name, so the label beside the
        // player's portrait takes the name from the role. While there is no local player, it falls
        // back on the line's name and level tag.
        const LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
        const bool isPlayers = player && isOwn(line);
        return m_pNameLabel->setString(isPlayers ? player->getNameUtf8() : line.src_name + line.level_tag);
    }
    const std::string separator = config::text(textAfterName);
    // The name stands in the label and not in the bubble, but GetTalk is to return it together
    // with the words.
    m_strTalk = line.src_name + line.level_tag + separator + line.text;
    if (line.channel == SEND_CHANNEL_NEAR) {
        m_strSpeak = line.text;
        if (line.src_name.empty()) m_strTalk = line.text;
    }
    const bool isDecree = line.channel == SEND_CHANNEL_DECREE;  // has its sender inside the bubble
    if (isDecree) m_strInfo = line.src_name + separator + line.text;
    m_pNameLabel->setString(isDecree ? "" : line.src_name);
}

// Works from measured sizes, so pictures, name and text must be set before. Heights count upwards
// from the bubble's lower edge at 0.
void ChatNode::layOutFace(bool isSystem) {
    constexpr float gap = 5;
    const Size text = m_pRichText->getContentSize();
    const Size bubble(text.width + 2 * margin, text.height + 2 * margin);
    const float portrait = m_pHeadPic->getContentSize().width;
    const float side = portrait + m_pConnectorPic->getContentSize().width;
    const float top = bubble.height;

    // The text is cut to a whole number here because it doesn't go through place. The bubble then
    // starts exactly one margin to its left. With the numbers above, a full text of 260 starts at
    // 70 on either side.
    const float textX = std::trunc(isSystem ? m_fWidth - side - margin - text.width : side + margin);
    m_pRichText->setPosition(textX, margin);
    m_pBubble->setSizeEx(bubble);
    place(m_pBubble, {0, 0}, textX - margin, 0);
    if (isSystem) {
        const float right = m_fWidth - side;
        // The bubble ends at right, so the connector reaches 3 into it; on the other side it
        // reaches in by 2.
        place(m_pConnectorPic, {0, 1}, right - 3, top - margin);
        place(m_pHeadPic, {0.5f, 0.5f}, m_fWidth - portrait / 2, top);
        place(m_pNameLabel, {1, 0}, right, top + gap);
        // On the right the name comes outermost and the icon is put to its left, so the label must
        // already have its new width. On the left the icon comes first and the name follows it.
        place(m_pChannelPic, {1, 0}, right - m_pNameLabel->getContentSize().width - gap, top + gap);
    } else {
        place(m_pConnectorPic, {1, 1}, side + 2, top - margin);
        place(m_pHeadPic, {0.5f, 0.5f}, portrait / 2, top);
        place(m_pChannelPic, {0, 0}, side, top + gap);
        place(m_pNameLabel, {0, 0}, side + m_pChannelPic->getContentSize().width + gap, top + gap);
    }
}
