/*
 * A slot that shows a skill or an item and lets the player drag it elsewhere. initWithSkillItem
 * keeps the content as a temporary goods record, from which the getters read kind and type, and
 * remembers the picture to drag. A press hands that picture to MapManager, which moves it with the
 * finger; lifting the finger hides it and tells the script what was dropped and where. The slot
 * doesn't change its own content on a drop, so that is up to the script's function.
 */
#include "play/qx_skill_set_node.h"

#include "item/package_manager.h"
#include "lua/script.h"
#include "map/map_manager.h"
#include "resource/sound_mgr.h"
#include "skill/skill_manager.h"
#include "widgets/lists/scrolling_area.h"
#include "widgets/pictures/qx_ui_sprite.h"

using engine::Size;
using engine::Touch;

QXSkillSetNode* QXSkillSetNode::create(const std::string& back, const std::string& blank,
                                       const std::string& frame) {
    return engine::make<QXSkillSetNode>(back, blank, frame);
}

QXSkillSetNode::QXSkillSetNode() = default;
QXSkillSetNode::~QXSkillSetNode() = default;

bool QXSkillSetNode::init(const std::string& back, const std::string& blank, const std::string& frame) {
    if (!Node::init()) return false;
    enum Order { backOrder = 0, iconOrder = 10, frameOrder = 20 };
    QXUISprite* background = QXUISprite::create(back.empty() ? "6000100035" : back);
    addChild(background, backOrder);
    const Size size = m_iconTargetSize = background->getContentSize();
    // The pictures are added without a position and so lie around the node's origin. The body
    // matches them: for 80 by 80 it reaches from -40 to 40.
    m_body = {-engine::Vec2(size) / 2, size};
    setContentSize(size);
    setAnchorPoint({0.5f, 0.5f});

    if (!blank.empty()) m_blankPicture = blank;
    addChild(m_icon = QXUISprite::create(m_blankPicture), iconOrder);
    // Later icons are loaded at this size, whatever their own is.
    m_blankSize = m_icon->getContentSize();
    addChild(QXUISprite::create(frame.empty() ? "6000100038" : frame), frameOrder);

    auto* listener = engine::TouchListener::create();
    listener->swallows = true;
    listener->began = {this, &QXSkillSetNode::onTouchBegan};
    listener->moved = {this, &QXSkillSetNode::onTouchMoved};
    listener->ended = {this, &QXSkillSetNode::onTouchEnded};
    listener->cancelled = {this, &QXSkillSetNode::onTouchCancelled};
    addTouchListener(listener);
    return true;
}

// The window may close under the finger.
void QXSkillSetNode::onExit() {
    // The dragged picture is held by MapManager and not by this node, so it wouldn't go away with
    // the window. The script gets no call for a drag that ends like this.
    if (m_isDragged) endDrag();
    Node::onExit();
}

// Content.

void QXSkillSetNode::initWithSkillItem(int isItem, int typeId) {
    // Clearing first means that each early return below leaves no drag picture from the former
    // content.
    setBlank();
    if (typeId == 0) return;
    PackageManager& items = PackageManager::getInstance();
    m_content = items.CreateTempGoodsData();
    m_content->m_dwTypeId = typeId;
    m_content->m_nNum = 1;
    m_content->m_nEquip = isItem ? ERK_Item : ERK_Skill;

    // Tested after the content is set, since it reads the record. The slot looks blank but
    // GetSkillID still gives the type.
    if (showsPlainAttack()) return;
    if (isItem) {
        showIcon(m_dragPicture = items.getItemTypeData(typeId).Icon);
    } else if (const SkillData* learned = SkillManager::getInstance().getSkillDataByType(typeId)) {
        showIcon(m_dragPicture = learned->iconFrameName);
    } else {
        constexpr char unlearned[] = "6000100041";
        // m_dragPicture stays empty here, so the slot shows this picture but hands none to the
        // finger. The content is kept.
        showIcon(unlearned);
    }
}

void QXSkillSetNode::setBlank() {
    m_content = nullptr;
    m_dragPicture.clear();
    showIcon(m_blankPicture);
}

int QXSkillSetNode::GetSkillID() const {
    return m_content ? static_cast<int>(m_content->m_dwTypeId) : 0;
}

int QXSkillSetNode::GetSkillType() const {
    // A blank slot gives 0, too, just as a skill does; GetSkillID tells them apart.
    return m_content && m_content->m_nEquip == ERK_Item ? 1 : 0;
}

bool QXSkillSetNode::showsPlainAttack() const {
    return GetSkillType() == 0 && GetSkillID() == SkillType::plainAttack;
}

// The icon.

void QXSkillSetNode::showIcon(const std::string& id) {
    m_icon->loadPIR(id, m_blankSize);
}

void QXSkillSetNode::SetShowGray(bool gray) {
    m_icon->setGray(gray);
}

void QXSkillSetNode::SetIconScale(float width, float height) {
    // At least 1 each way, so that the icon can't be scaled to nothing or mirrored.
    m_iconTargetSize = {std::max(width, 1.f), std::max(height, 1.f)};
    UpdateIconScale();
}

void QXSkillSetNode::UpdateIconScale() {
    const Size own = m_icon->getContentSize();
    // A picture without a size would mean a division by 0; the former scale stays.
    if (own.width <= 0 || own.height <= 0) return;
    // A target of 60 by 60 for an icon of 40 by 40 gives 1.5. The dragged picture gets the same
    // factors and so matches the slot.
    m_iconScale = {m_iconTargetSize.width / own.width, m_iconTargetSize.height / own.height};
    m_icon->setScale(m_iconScale.x, m_iconScale.y);
}

// Dragging.

bool QXSkillSetNode::onTouchBegan(const Touch& touch) {
    if (!m_canTake || !IsMouseInIcon(toNode(touch.location))) return false;
    // Within a scrolling area, a slot can be under the finger and yet lie outside the part that is
    // shown.
    if (!ScrollingArea::shows(*this, touch.location)) return false;
    m_isDragged = true;
    MapManager& map = MapManager::getInstance();
    map.ShowFingerTouchEffect(true);
    map.SetFingerNodePic(m_dragPicture, m_iconScale.x, m_iconScale.y);
    CSoundMgr::getHinstance().playSoundEffect(m_sound);
    return true;
}

void QXSkillSetNode::onTouchMoved(const Touch& touch) {
    MapManager::getInstance().MoveFingerNode(touch.location);
}

void QXSkillSetNode::onTouchEnded(const Touch& touch) {
    // Comes first so that the finger's picture vanishes even if no script is called. A blank slot
    // does call it, with type 0.
    endDrag();
    if (!isVisible() || m_putDownLua.empty() || showsPlainAttack()) return;
    LuaControl::GetInstance()->CallFunc(m_putDownLua, "%ui%i%i%i%i", getThisHandleID(), GetSkillType(),
                                        GetSkillID(), static_cast<int>(touch.location.x),
                                        static_cast<int>(touch.location.y));
}

void QXSkillSetNode::endDrag() {
    // Cleared so that a later onExit doesn't end a drag that is over.
    m_isDragged = false;
    MapManager::getInstance().HideFingerNode();
}
