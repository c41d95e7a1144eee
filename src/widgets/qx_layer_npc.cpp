// The dialog of a person, which the server lays out as "[key=values][key=values]...".
#include <cmath>

#include "base/fields.h"
#include "config/animations.h"
#include "engine/log.h"
#include "engine/view.h"
#include "widgets/cpp_lua.h"
#include "widgets/lists/qx_scroll_frame.h"
#include "widgets/pictures/qx_anim_node.h"
#include "widgets/pictures/qx_lua_scale9_sprite.h"
#include "widgets/pictures/qx_ui_sprite.h"
#include "widgets/qx_layer.h"
#include "widgets/texts/qx_rich_text.h"

using engine::Size;

namespace {

constexpr int partTag = 1;
// Far beyond any screen: what the server says is laid out and drawn tile by tile.
constexpr int largestSide = 8192, largestFont = 256;

// Takes the next field and brings it into the range from least to largestSide: with least 10, a 3
// becomes 10 and 9000 becomes 8192. std::clamp needs its bounds in order, so least must not exceed
// largestSide.
float readSide(base::Fields& fields, int least) {
    return static_cast<float>(std::clamp(fields.number(), least, largestSide));
}

}  // namespace

void QXLayer::CreateNPCUI() {
    // Without a main frame the layout stays stored, so a later call can still build it. Once it is
    // taken out below, another call without a new layout leaves the dialog as it is.
    if (m_npcLayout.empty() || !m_mainFrame) return;
    if (!m_npcContent || !m_npcContent->getParent()) {
        m_npcContent = engine::Node::create();
        m_npcContent->setContentSize(m_mainFrame->getContentSize());
        m_mainFrame->addChild(m_npcContent);
    }
    // Forgotten together with the old children, so that a text in the new layout can't end up in
    // the list of the former one.
    m_npcList = nullptr;
    m_npcContent->removeAllChildren();
    // The items are built in the order of the layout, so a list has to come before the texts that
    // go into it. One that fails is logged and the rest are still built.
    for (const std::string& item : SeparationWord(std::exchange(m_npcLayout, ""))) {
        if (!buildNpcItem(item))
            engine::log("The dialog %s can't show [%.80s]", m_name.c_str(), item.c_str());
    }
}

// "[a=1]x[b=2]" gives "a=1" and "b=2": what stands between the brackets' pairs is dropped. A '['
// within an item stays part of it, since only the next ']' ends it.
std::vector<std::string> QXLayer::SeparationWord(const std::string& layout) {
    std::vector<std::string> items;
    for (size_t start = layout.find('['); start != std::string::npos;) {
        const size_t end = layout.find(']', start);
        if (end == std::string::npos) {
            engine::log("A dialog's layout is cut short at %.80s", layout.c_str() + start);
            break;
        }
        items.push_back(layout.substr(start + 1, end - start - 1));
        start = layout.find('[', end);
    }
    return items;
}

// Finds the builder by the key at the item's start. An unknown key or a wrong number of fields
// gives false before anything is built.
bool QXLayer::buildNpcItem(const std::string& item) {
    struct Kind {
        std::string_view key;
        size_t fieldCount;
        void (QXLayer::*build)(base::Fields&);
    };
    static constexpr Kind kinds[] = {{"FramePosSize=", 4, &QXLayer::ResetFrameSizePos},
                                     {"NPCImage=", 3, &QXLayer::CreateNPCPic},
                                     {"ListFrame=", 6, &QXLayer::CreateListFrame},
                                     {"RichText=", 8, &QXLayer::CreateRichText}};
    for (const Kind& kind : kinds) {
        if (!item.starts_with(kind.key)) continue;
        base::Fields fields(item.substr(kind.key.size()), ",");
        // The builders read their fields without asking whether there are enough, so a new kind
        // needs its exact count in the table.
        if (fields.count() != kind.fieldCount) return false;
        (this->*kind.build)(fields);
        return true;
    }
    return false;
}

// x, y, width, height. The place counts from where the frame would lie in the middle of the screen.
void QXLayer::ResetFrameSizePos(base::Fields& fields) {
    const engine::Vec2 shift = fields.point();
    // Braces evaluate their parts from left to right, so the width is read before the height. In a
    // call's parentheses the order of the two reads would be open.
    const Size size{readSide(fields, 0), readSide(fields, 0)};
    const CppLua& lua = CppLua::getInstance();
    // The size is set through the frame's real type; a frame of neither kind only gets another
    // content size.
    if (auto* frame = lua.cast<QXLuaScale9Sprite>(m_mainFrame)) {
        frame->setSize(size);
    } else if (auto* picture = lua.cast<QXUISprite>(m_mainFrame)) {
        picture->setSize(size);
    } else {
        m_mainFrame->setContentSize(size);
    }
    m_npcContent->setPosition(0, 0);

    const Size screen = engine::View::getInstance().getWindowSize();
    // The layout counts y downwards and the engine upwards. On a screen of 800 x 600, a frame of
    // 200 x 100 with a shift of 10, 20 gets left 310 and top 270; with its anchor in the middle it
    // is put at 410, 280, so its upper edge lies at 330, which is 270 below the screen's.
    const float left = std::trunc((screen.width - size.width) / 2) + shift.x;
    const float top = std::trunc((screen.height - size.height) / 2) + shift.y;
    const engine::Vec2 anchor = m_mainFrame->getAnchorPoint();
    m_mainFrame->setPosition(std::trunc(anchor.x * size.width + left),
                             std::trunc(screen.height - top - (1 - anchor.y) * size.height));
}

// Picture or animation, x, y.
void QXLayer::CreateNPCPic(base::Fields& fields) {
    constexpr int loops = 999999;
    // Kept as text because it serves twice: as a number it is looked up among the animations, and
    // if there is none, it names a picture as it stands.
    const std::string id = fields.text();
    const engine::Vec2 corner = fields.point();
    engine::Node* picture = nullptr;
    if (const AniTimeData* row = config::findAnimation(std::atoll(id.c_str()))) {
        QXAnimNode* animation = QXAnimNode::create();
        animation->loadPIRAnim(row->name, row->Count, row->time, loops, true, false);
        picture = animation;
    } else {
        picture = QXUISprite::create(id);
    }
    // Order 1 keeps pictures above the list, which goes in with order 0, wherever the two stand in
    // the layout.
    m_npcContent->addChild(picture, 1, partTag);
    widgets::placeFromTop(*picture, m_npcContent->getContentSize().height, corner.x, corner.y);
}

// x, y, width, height, height of an item, opacity of the background.
void QXLayer::CreateListFrame(base::Fields& fields) {
    constexpr int smallest = 10;
    const engine::Vec2 corner = fields.point();
    QXScrollFrame* list =
        QXScrollFrame::create({readSide(fields, smallest), readSide(fields, smallest)}, this);
    // Each read moves on to the next field, so this call has to stay before the one that reads the
    // opacity.
    list->SetItemHeight(static_cast<int>(readSide(fields, smallest)));
    list->SetAutoUpdate(true);
    list->setVisible(true);
    list->SetShowSelBoxVisible(false);
    list->SetBacksetOpacity(fields.number());
    widgets::placeFromTop(*list, m_npcContent->getContentSize().height, corner.x, corner.y);
    m_npcContent->addChild(list, 0, partTag);
    // Later texts go into this list. A second list in the same layout takes over from here on,
    // while the first one stays in view.
    m_npcList = list;
    AddTouchNode(list);
}

// Font size, colour, line width, alignment across and up, x, y, text. All texts share the list's one item.
void QXLayer::CreateRichText(base::Fields& fields) {
    auto* list = CppLua::getInstance().cast<QXScrollFrame>(m_npcList.get());
    if (!list) return engine::log("The dialog %s has a text but no list for it", m_name.c_str());
    // Size and colour are read in statements of their own, because C++ leaves the order open in
    // which a call's arguments are evaluated.
    const int fontSize = std::clamp(fields.number(), 0, largestFont);
    const engine::Color3 color = fields.color();
    QxRichText* text = QxRichText::create(color, fontSize, fields.number());
    text->SetUseTTF(true);
    // Font and NPC have to be set before setString, which makes the labels and links and gives
    // them these values as it goes.
    if (m_npcId != 0) text->SetNPCTypdeIDAndID(m_npcTypeId, m_npcId);
    const int horizontal = fields.number(), vertical = fields.number();
    text->SetDir(horizontal, vertical);
    const engine::Vec2 corner = fields.point();
    text->setString(fields.text());

    // The shared item only grows. If it is 30 high and the new text 50, the item becomes 50 high
    // and the earlier texts move up by 20, as y counts from its lower edge.
    const float heightBefore = list->GetItemSize().height;
    if (const float height = text->getContentSize().height; height > heightBefore)
        list->SetItemHeight(static_cast<int>(height));
    const Size itemSize = list->GetItemSize();
    QXListNode* item = list->AddItem(1);
    item->setContentSize(itemSize);
    // The earlier texts keep their distance from the top of an item that has grown.
    for (engine::Node* earlier : item->getChildren())
        earlier->setPositionY(earlier->getPositionY() + itemSize.height - heightBefore);
    // Added only after the earlier texts have moved, or it would be moved along with them.
    item->addChild(text);
    widgets::placeFromTop(*text, itemSize.height, corner.x, corner.y);
    list->UpdateNodeFrame(true);
}
