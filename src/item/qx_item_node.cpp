// What a slot shows: its content, marks, effects and cool-down.
#include "item/qx_item_node.h"

#include <algorithm>
#include <cstdlib>

#include "base/clock.h"
#include "engine/actions.h"
#include "engine/label.h"
#include "item/item_node_move_helper.h"
#include "item/package_manager.h"
#include "lua/script.h"
#include "map/db_buffer.h"
#include "map/map_manager.h"
#include "skill/skill_manager.h"
#include "widgets/controls/qx_lua_progress.h"
#include "widgets/cpp_lua.h"
#include "widgets/pictures/qx_anim_node.h"

using engine::Vec2;
using Picture = QXItemPicData::Picture;

namespace {

// Children lie around the slot's middle, so its edges are at 36 and -36 on both axes.
constexpr int side = 72;

// What lies over what in a slot.
enum Order {
    effectsBehind = 10,
    iconOrder = 50,
    equipBackOrder = 53,
    sweepOrder = 110,
    boundOrder = 125,
    countOrder = 130,
    soldOutOrder = 150,
    selectedOrder = 160,
    lockedOrder = 200,
    effectsBefore = 300,
};

// Four pictures are passed here as marks; the lock takes the default. A new mark without a case of
// its own would lie as high as the lock.
int orderOf(Picture mark) {
    switch (mark) {
        case Picture::bound:
            return boundOrder;
        case Picture::soldOut:
            return soldOutOrder;
        case Picture::selected:
            return selectedOrder;
        default:
            return lockedOrder;
    }
}

// Most children are made when first needed, so callers may pass null for one that doesn't exist
// yet.
void show(engine::Node* node, bool shown) {
    if (node) node->setVisible(shown);
}

// An icon without a dye keeps the plain shader, so that the many slots can be drawn in one batch.
void setHueOf(ZVSpriteWithHue& sprite, int hue) {
    // Sprites are reused from item to item: one that still carries a dye goes on to InitNormal,
    // one already plain is left as it is.
    if (hue == 0 && sprite.IsNormalMode()) return;
    if (hue == 0) {
        sprite.InitNormal();
    } else {
        sprite.InitHue();
    }
    sprite.setHue(hue);
}

// From one height to the opposite one in two seconds, slow at both ends.
engine::Action* swingTo(float height) {
    using engine::Ease;
    // Both moves have absolute targets, so the node must start at the opposite height:
    // swingTo(-10) expects it at 10, where applySuspension puts it.
    return engine::Sequence::create(
        {Ease::create(Ease::Curve::sineIn, engine::MoveTo::create(1, {0, 0})),
         Ease::create(Ease::Curve::sineOut, engine::MoveTo::create(1, {0, height}))});
}

}  // namespace

// The ids stand in the order of the enum Picture, from back to soldOut. A picture inserted there
// needs its id at the same place here.
QXItemNode::QXItemNode()
    : m_pictures{{"6000100035", "6000100036", "6000100037", "6000100038", "6000100039", "6000100040",
                  "6000100041", "6000100042"}} {}

QXItemNode::~QXItemNode() = default;

// The back is made at once, unlike the other children, because showBack and SetBackVisible use it
// without a null check.
bool QXItemNode::init() {
    if (!engine::Node::init()) return false;
    SetTouchRect(side, side);
    addChild(m_back = QXUISprite::create(m_pictures.ids[Picture::back]));

    m_listener = engine::TouchListener::create();
    m_listener->began = {this, &QXItemNode::onTouchBegan};
    m_listener->moved = {this, &QXItemNode::onTouchMoved};
    m_listener->ended = {this, &QXItemNode::onTouchEnded};
    m_listener->cancelled = {this, &QXItemNode::onTouchCancelled};
    m_listener->swallows = true;
    addTouchListener(m_listener);
    return true;
}

void QXItemNode::callLua(const std::string& function) {
    if (function.empty()) return;
    // Lives until the call returns: the script gets just the handle and asks for the item by
    // serial, and should then find the record that this slot shows.
    const PackageManager::Description description(m_record);
    LuaControl::GetInstance()->CallFunc(function, "%ui", getThisHandleID());
}

// Content.

// Scripts ask about an item by its serial alone, and several windows may show it as it was at different
// times. So a slot keeps what it shows, for its scripts and its tip. Two need no copy: a temporary record is
// the only one with its serial, and what the player owns is found first, until it is used up.
void QXItemNode::initWithItem(const ItemDataInfo* item) {
    // Null leaves the slot as it is; setBlank is what empties it.
    if (!item) return;
    // The caller may pass this slot's own record. Replacing m_record would then release the very
    // data that showRecord is about to read.
    const bool isSame = item == m_record.get();
    const ItemDataInfo* owned =
        PackageManager::getInstance().getItemWithConIndex(item->m_eConType, item->m_n16Index);
    // Compares addresses, not serials: an older state of an owned item, held elsewhere under the
    // same serial, still gets its copy.
    const bool needsCopy = item->m_n64Serial > 0 && item != owned;
    if (!isSame) m_record = needsCopy ? std::make_shared<ItemDataInfo>(*item) : nullptr;
    showRecord(*item, isSame && m_item.isTypeAlone);
}

// The slot takes the record over before showing it, since the scripts that showRecord calls may
// already ask for it. The record must not be null.
void QXItemNode::showOwned(std::unique_ptr<ItemDataInfo> record, bool isTypeAlone) {
    m_record = std::move(record);
    showRecord(*m_record, isTypeAlone);
}

// Another stack of the same type looks the same; another piece of equipment has its own dye and effects,
// unless both were made from the type alone.
void QXItemNode::showRecord(const ItemDataInfo& item, bool isTypeAlone) {
    // This also happens when the same item is shown again, after which the previous key equals the
    // current one.
    m_previousItem = std::exchange(
        m_item, {item.m_n64Serial, item.m_dwTypeId, item.m_nEquip, item.m_nCustomVarTime, isTypeAlone});
    // A sword with serial 7 after one of the same type with serial 9 is drawn anew; a stack of
    // potions with serial 7 after one with serial 9 is not.
    const bool isOtherPiece = item.isEquipment() && m_item.serial != m_previousItem.serial &&
                              !(isTypeAlone && m_previousItem.isTypeAlone);
    // HadItem still tells the state before this call, because m_content changes further down.
    // After a blank or blocked slot everything is therefore drawn.
    const bool isNew = !HadItem() || m_item.typeId != m_previousItem.typeId ||
                       m_item.kind != m_previousItem.kind ||
                       m_item.changeStamp != m_previousItem.changeStamp || isOtherPiece;
    // For a skill or a buff, a count set from outside with setNum survives when the same content
    // is shown again.
    if (isNew || m_item.kind == ERK_Item) setNum(item.m_nNum);
    setBind(item.m_bBind);
    setLock(item.m_bLock);
    // Unchanged content ends here: icon, effects and a running sweep go on undisturbed, and the
    // item script isn't called.
    if (!isNew) return followHat();

    // Has to be set before the effects are loaded, as loadEffects does nothing unless HadItem
    // holds.
    m_content = Content::item;
    showBack(m_pictures.ids[Picture::back]);
    show(m_equipBack, false);
    setSelected(false);
    ShowSellOut(false);
    setIcon(item);
    StopCDProgress();
    // Cool-downs are looked up by type, so a slot filled later joins one under way: with a CD of
    // 10000 and 4000 left, the sweep starts at 40 percent.
    const int end = CppLua::getInstance().GetItemEndCD(m_item.typeId);
    if (end >= 1 && showsGoods())
        RunItemCD(PackageManager::getInstance().getItemTypeData(m_item.typeId).CD, end);

    engine::Ref<QXItemNode> held(this);  // the scripts may remove the slot
    // From here on item isn't read: the script may blank or refill the slot, which can release the
    // record. InitPriItemNodeEffect goes by the members and loads nothing if the content is gone.
    DoItemChangeLua();
    InitPriItemNodeEffect();
}

// An item that is being carried out of this slot leaves it empty.
void QXItemNode::InitItemWithID(int64_t serial) {
    PackageManager& items = PackageManager::getInstance();
    // A temporary serial may have received a real one meanwhile; a result below 1 means there is
    // none, and the given serial stays.
    if (const int64_t newSerial = items.GetTempToTruleID(serial); newSerial >= 1) serial = newSerial;
    const ItemDataInfo* item = items.getGoodsInfoTemp(serial);
    // Serial and handle must both match, so another slot that shows the same item keeps showing it
    // while this one is empty.
    const ItemNodeMoveHelper* carrier = ItemNodeMoveHelper::GetTouchNodeLayer();
    const bool isCarried = carrier && carrier->GetCarryItemServerID() == serial &&
                           carrier->GetCarryHandleID() == getThisHandleID();
    if (item && !isCarried) {
        initWithItem(item);
    } else {
        setBlank(false);
    }
}

// The record counts as made from the type alone, so a second call with the same equipment type
// keeps the picture even if the new record has another serial.
void QXItemNode::initNoDataItem(int typeId, int index) {
    PackageManager& items = PackageManager::getInstance();
    std::unique_ptr<ItemDataInfo> record = items.CreateTempGoodsData();
    items.TranslationGoodsDataWithTypeID(typeId, *record, static_cast<int16_t>(index));
    showOwned(std::move(record), true);
}

void QXItemNode::initWithGrayID(int typeId, int index) {
    // initNoDataItem runs scripts that may remove the slot, and SetItemGray still needs it
    // afterwards. Graying comes last because it works on an icon already shown.
    engine::Ref<QXItemNode> held(this);
    initNoDataItem(typeId, index);
    SetItemGray(true);
}

void QXItemNode::InitItemWithCode(const std::string& link) {
    constexpr std::string_view prefix = "<Equip=";
    // Cuts off the prefix of 7 characters and the closing one: "<Equip=abc>" has 11, so 11 - 7 - 1
    // = 3 remain, "abc". Text without the prefix is taken as the code itself.
    const std::string code =
        link.starts_with(prefix) ? link.substr(prefix.size(), link.size() - prefix.size() - 1) : link;
    PackageManager& items = PackageManager::getInstance();
    auto record = std::make_unique<ItemDataInfo>();
    items.StringToEquip(code, record.get());
    if (record->m_dwTypeId == 0) return setBlank(false);
    // Registered under its serial before it is shown, because the scripts called by showOwned ask
    // by serial.
    items.AddOtherCtrlGoodsData(record->m_n64Serial, record.get());
    showOwned(std::move(record));
}

// The kind keeps ids apart that may be equal among items, skills and buffs. A count of 1 shows no
// number. An id of 0 empties the slot.
void QXItemNode::showTemporary(int id, ERecordKind kind) {
    if (id == 0) return setBlank(false);
    std::unique_ptr<ItemDataInfo> record = PackageManager::getInstance().CreateTempGoodsData();
    record->m_dwTypeId = id;
    record->m_nEquip = kind;
    record->m_nNum = 1;
    showOwned(std::move(record));
}

void QXItemNode::initWithSkillItem(int skillId) {
    showTemporary(skillId, ERK_Skill);
}

void QXItemNode::initWithBuffItem(int buffId, int length, int end) {
    engine::Ref<QXItemNode> held(this);
    showTemporary(buffId, ERK_Buff);
    // showTemporary has blanked the slot and set the buff's length to 0; going on would give the
    // empty slot a time again.
    if (buffId == 0) return;
    m_buffLength = length;
    m_buffStart = base::gameTime();
    if (end > 0 && length != 0) RunItemCD(length, end);
}

// With a length of 5000 and a start at 20000, the result at 23000 is 2000, and from 25000 on it is
// 0. A blank slot has length 0 and so gives 0.
int QXItemNode::GetBuffLeftTime() const {
    return static_cast<int>(std::max<int64_t>(m_buffLength + m_buffStart - base::gameTime(), 0));
}

void QXItemNode::setBlank(bool callsScript) {
    const Content blank = hasWearerPreview() ? Content::bareBody : Content::none;
    // A slot that is already blank doesn't call the item script again, even if callsScript is
    // true.
    if (m_content == blank) return followHat();
    m_content = blank;
    m_record.reset();
    m_previousItem = std::exchange(m_item, {});

    m_effects.stop();
    m_effects.setVisible(false);
    m_previewEffects.clear();
    showBack(m_pictures.ids[Picture::back]);
    ShowEquipBack(true);
    hideIcon();
    setNum(0);
    // Set directly instead of through setLock, as the loop below hides the lock's mark along with
    // the others.
    m_isLocked = false;
    for (QXUISprite* mark : m_marks) show(mark, false);
    // Ends just this slot's sweep. CDOver would also remove the cool-down of the type, which goes
    // on after the item has left the slot.
    StopCDProgress();
    m_buffLength = 0;
    ClearEquipView();
    // Comes last, so that the script finds the slot already empty, with the former item as the
    // previous one.
    if (callsScript) DoItemChangeLua();
}

void QXItemNode::setBlock() {
    if (IsBlock()) return;
    // Blanking comes first, as it clears the old content and sets the plain back and a blank
    // state, which the next two lines replace.
    setBlank(false);
    m_content = Content::blocked;
    showBack(m_pictures.ids[Picture::blocked]);
}

// Without this, equipment whose serial changed from -5 to 812 would count as another piece at the
// next showRecord and be drawn anew.
void QXItemNode::ChangeOldServerID(int64_t oldSerial, int64_t newSerial) {
    for (ItemKey* key : {&m_item, &m_previousItem}) {
        if (key->serial == oldSerial) key->serial = newSerial;
    }
}

// Copies the other slot's data; the pictures that this one shows don't change.
void QXItemNode::CopyNode(const QXItemNode* other) {
    if (!other) return;
    m_item = other->m_item;
    // Both slots then share one record, which lasts until the last of them lets go of it.
    m_record = other->m_record;
    m_previousItem = other->m_previousItem;
    m_isCooling = other->m_isCooling;
    m_buffLength = other->m_buffLength;
    m_buffStart = other->m_buffStart;
    m_itemLua = other->m_itemLua;
    m_index = other->m_index;
    // Of the content state, just being blocked passes over. A slot that stops being blocked gets
    // none even if the other shows an item, so whatever it shows next counts as new.
    if (IsBlock() != other->IsBlock()) m_content = other->IsBlock() ? Content::blocked : Content::none;
    m_otherRoleId = other->m_otherRoleId;
    SetBody(other->m_maleBody, other->m_femaleBody);
}

// The icon.

void QXItemNode::setIcon(const ItemDataInfo& item) {
    // Hides all icons first, so that the one chosen below is the only one left visible. Buffs and
    // skills then return with a plain icon, whatever the preview mode.
    hideIcon();
    if (m_item.kind == ERK_Buff)
        return showStillIcon(MapManager::getInstance().getBufferForDB(m_item.typeId)->icon);
    if (m_item.kind == ERK_Skill) {
        const SkillData* skill = SkillManager::getInstance().getSkillDataByType(skillTypeOf(m_item.typeId));
        return showStillIcon(skill ? skill->iconFrameName : "");
    }
    const PackageManager& items = PackageManager::getInstance();
    // The item's own dye comes first, then that of the equipment's type, else none: a robe without
    // a dye whose type has hue 12 gets 12, a potion 0.
    m_hue = item.m_nHue >= 1     ? item.m_nHue
            : item.isEquipment() ? items.getEquipTypeData(m_item.typeId).hue
                                 : 0;
    if (m_showsIcon && (m_previewMode == noPreview || m_previewMode == previewWithIcon)) showItemIcon();
    if (m_previewMode == previewOnly || m_previewMode == previewWithIcon) {
        showPreview();
    } else {
        hidePreview();
    }
}

void QXItemNode::showItemIcon() {
    const PackageManager& items = PackageManager::getInstance();
    const std::string picture = items.getIconFrameName(m_item.typeId);
    // atoll gives 0 for a name that doesn't begin with a number. Where no animation is found for
    // the number, the still icon is shown.
    if (const AniTimeData* animation = items.GetAniTimeData(std::atoll(picture.c_str()))) {
        showAnimatedIcon(*animation);
        setHueOf(*m_animatedIcon, m_hue);
    } else {
        showStillIcon(items.getItemTypeData(m_item.typeId).Icon);
        setHueOf(*m_icon, m_hue);
    }
    // hideIcon has stopped the floating, so it starts again here from the remembered wish.
    applySuspension(m_floats);
    const int scaling = items.getItemTypeData(m_item.typeId).IsScalingBagIcon;
    // Replaces a scale set with SetIconScale, which therefore has to be called again after new
    // content.
    m_iconHolder->setScale(scaling == 1 ? 0.8f : scaling == 2 ? 0.5f : 1);
}

void QXItemNode::showStillIcon(const std::string& picture) {
    engine::Node& holder = getIconHolder();
    if (!m_icon) holder.addChild(m_icon = QXUISprite::create());
    m_icon->loadPIR(AtlasPicture::isId(picture) ? picture : m_pictures.ids[Picture::emptyIcon]);
    // Takes away the dye of the item shown before; showItemIcon sets the new one afterwards.
    setHueOf(*m_icon, 0);
    m_icon->setVisible(true);
}

void QXItemNode::showAnimatedIcon(const AniTimeData& animation) {
    engine::Node& holder = getIconHolder();
    if (!m_animatedIcon) holder.addChild(m_animatedIcon = QXAnimNode::create());
    m_animatedIcon->loadPIRAnim(animation.name, animation.Count, animation.time);
    m_animatedIcon->setVisible(true);
}

// All icons hang in this one node, so that scale, floating and visibility act on whichever is
// shown. A change by SetIconShow takes effect here.
engine::Node& QXItemNode::getIconHolder() {
    if (!m_iconHolder) addChild(m_iconHolder = engine::Node::create(), iconOrder);
    m_iconHolder->setVisible(m_showsIcon);
    return *m_iconHolder;
}

// Hides the gray icon too, so new content starts in colour. m_floats stays as it is; only the
// movement ends.
void QXItemNode::hideIcon() {
    if (!m_iconHolder) return;
    for (const auto& icon : m_iconHolder->getChildren()) icon->setVisible(false);
    if (m_animatedIcon) m_animatedIcon->Stop();
    m_iconHolder->setScale(1);
    applySuspension(false);
}

void QXItemNode::SetItemGray(bool gray) {
    // While the slot is gray, the still icon is hidden behind its gray twin, so either one being
    // visible counts. An animated icon can't be grayed.
    const bool showsStillIcon = m_icon && (m_icon->isVisible() || (m_grayIcon && m_grayIcon->isVisible()));
    if (!showsStillIcon) return;
    if (gray && !m_grayIcon) {
        m_iconHolder->addChild(m_grayIcon = QXUISprite::create());
        m_grayIcon->setGray(true);
    }
    // Loaded each time, as the icon may have changed since the twin was last used.
    if (gray) m_grayIcon->loadPIR(m_icon->getPicName());
    show(m_grayIcon, gray);
    m_icon->setVisible(!gray);
}

void QXItemNode::SetIconScale(float width, float height) {
    if (!m_iconHolder) return;
    // Measures the icon in use; the animated one also serves when no still icon was ever made.
    const bool isAnimated = m_animatedIcon && (!m_icon || m_animatedIcon->isVisible());
    engine::Size size = isAnimated ? m_animatedIcon->getContentSize() : m_icon->getContentSize();
    // A picture without a size counts as 74 by 74, which also avoids a division by zero. A box of
    // 37 by 37 then gives a scale of 0.5.
    if (size.width <= 0 || size.height <= 0) size = {74, 74};
    m_iconHolder->setScale(std::max(width, 1.f) / size.width, std::max(height, 1.f) / size.height);
}

void QXItemNode::SetQXItemNodeSuspension(int floats) {
    m_floats = floats == 1;
    applySuspension(m_floats);
}

void QXItemNode::applySuspension(bool floats) {
    constexpr float height = 10;
    if (!m_iconHolder) return;
    // Stops an earlier swing first, since a second endless one would pull at the same position.
    // The node starts at 10, goes to -10 and back, four seconds a round.
    m_iconHolder->stopAllActions();
    m_iconHolder->setPosition(0, floats ? height : 0);
    if (!floats) return;
    m_iconHolder->runAction(
        engine::Repeat::endless(engine::Sequence::create({swingTo(-height), swingTo(height)})));
}

// Count and marks.

void QXItemNode::setNum(int count) {
    // Checked before m_showsIcon, so that an old number also disappears from a slot whose icon was
    // switched off.
    if (count <= 1) return show(m_countLabel, false);
    if (!m_showsIcon) return;
    if (!m_countLabel) {
        addChild(m_countLabel = engine::Label::create("", 12), countOrder);
        // Anchored at its lower right corner, at 34 and -34, so longer numbers grow to the left
        // and stay inside the slot's edge.
        m_countLabel->setAnchorPoint({1, 0});
        m_countLabel->setPosition(side / 2 - 2, 2 - side / 2);
    }
    m_countLabel->setString(std::to_string(count));
    m_countLabel->setVisible(true);
}

void QXItemNode::setNumEX(int count) {
    setNum(count);
    DoNumChangeLua();
}

void QXItemNode::showMark(Picture mark, bool shown, bool mayCreate) {
    engine::Ref<QXUISprite>& sprite = m_marks[mark];
    // mayCreate holds back just the making of a mark; one that exists is shown or hidden
    // regardless.
    if (!sprite && shown && mayCreate)
        addChild(sprite = QXUISprite::create(m_pictures.ids[mark]), orderOf(mark));
    show(sprite, shown);
}

// A temporary record gets the flag too, so that its tip agrees with the slot's mark.
void QXItemNode::setBind(bool bound) {
    showMark(Picture::bound, bound, m_showsIcon);
    // Temporary serials are below zero. showRecord sets m_item before it calls setBind, so the
    // flag goes to the new record and not to the previous one.
    if (m_item.serial >= 0) return;
    if (ItemDataInfo* record = PackageManager::getInstance().getGoodsInfoTemp(m_item.serial))
        record->m_bBind = bound;
}

void QXItemNode::setLock(bool locked) {
    m_isLocked = locked;
    // The state is kept even where the mark is hidden, so IsLock stays right in a slot that shows
    // the preview alone. The lock also appears when the icon is switched off.
    showMark(Picture::locked, locked && m_previewMode != previewOnly, true);
}

void QXItemNode::setSelected(bool selected) {
    showMark(Picture::selected, selected, m_showsIcon);
}

void QXItemNode::ShowSellOut(bool soldOut) {
    showMark(Picture::soldOut, soldOut, m_showsIcon);
}

// The back.

void QXItemNode::showBack(const std::string& picture) {
    if (m_back->getPicName() != picture) m_back->loadPIR(picture);
}

void QXItemNode::InitQXItemPicData(const QXItemPicData* pictures) {
    if (!pictures) return;
    for (size_t picture = 0; picture < pictures->ids.size(); ++picture) {
        const std::string& id = pictures->ids[picture];
        // The back and existing marks change at once, the blocked and empty pictures when next
        // shown. The cool-down's id is read when the sweep is made, so it must be set before that.
        if (id.empty()) continue;
        m_pictures.ids[picture] = id;
        if (picture == Picture::back) showBack(id);
        if (m_marks[picture]) m_marks[picture]->loadPIR(id);
    }
}

void QXItemNode::SetBackVisible(bool visible) {
    m_back->setVisible(visible);
}

void QXItemNode::SetBlockPicData(const std::string& picture) {
    if (!picture.empty()) showBack(picture);
}

void QXItemNode::SetEquipBack(const std::string& picture) {
    m_showsEquipBack = !picture.empty();
    if (m_showsEquipBack && !m_equipBack) addChild(m_equipBack = QXUISprite::create(), equipBackOrder);
    if (m_showsEquipBack) m_equipBack->loadPIR(picture);
    // Appears at once, whatever the slot holds; after that, showRecord hides it for new content
    // and setBlank brings it back.
    ShowEquipBack(true);
}

void QXItemNode::ShowEquipBack(bool shown) {
    show(m_equipBack, shown && m_showsEquipBack);
}

// Effects.

void QXItemNode::EffectLists::create(engine::Node& parent, int orderBehind, int orderBefore) {
    for (auto [list, order] : {std::pair(&behind, orderBehind), std::pair(&before, orderBefore)}) {
        // A list that exists is kept with its handle; a new one needs RegisterHandle before load
        // can pass its handle to a script.
        if (*list) continue;
        parent.addChild(*list = QXListNode::create(), order);
        (*list)->RegisterHandle();
    }
}

void QXItemNode::EffectLists::stop() {
    for (QXListNode* list : {behind.get(), before.get()}) {
        if (!list) continue;
        for (const auto& effect : list->getChildren()) {
            // Scripts may put other nodes than animations into the lists; those are passed over.
            // The effects stay in the list, unlike with clear.
            if (auto* animation = dynamic_cast<QXAnimNode*>(effect.get())) animation->Stop();
        }
    }
}

void QXItemNode::EffectLists::clear() {
    for (QXListNode* list : {behind.get(), before.get()}) {
        if (list) list->removeAllChildren();
    }
}

void QXItemNode::EffectLists::setVisible(bool visible) {
    show(behind, visible);
    show(before, visible);
}

// Scripts know the lists by their handles, and may have taken them away themselves.
void QXItemNode::EffectLists::removeUsed() {
    for (engine::Ref<QXListNode>* list : {&behind, &before}) {
        // Keeps a list that is empty and still attached, since it can be filled again. One with
        // effects, or one taken away by a script, is dropped and made anew by create.
        if (!*list || ((*list)->getChildrenCount() == 0 && (*list)->getParent())) continue;
        (*list)->removeFromParent();
        *list = nullptr;
    }
}

// Both lists must exist, as their handles are read without a check. The script gets the slot
// first, then the list behind, then the one before.
void QXItemNode::EffectLists::load(const char* function, int slotHandle) {
    LuaControl::GetInstance()->CallFunc(function, "%ui%ui%ui", slotHandle, behind->getThisHandleID(),
                                        before->getThisHandleID());
}

void QXItemNode::InitPriItemNodeEffect() {
    m_effects.removeUsed();
    // Any value but 0 allows effects when content changes, yet with the icon switched off only
    // those of the preview are loaded.
    if (m_allowsEffects != 0) loadEffects(m_showsIcon);
}

void QXItemNode::SetAllowEffect(int allowed) {
    m_allowsEffects = allowed;
    m_effects.removeUsed();
    // Asks for the icon's effects even when the icon itself is switched off.
    if (allowed >= 1) loadEffects(true);
}

void QXItemNode::loadEffects(bool withIcon) {
    if (!HadItem()) return;
    // Two scripts may run here, and the first may already remove the slot.
    engine::Ref<QXItemNode> held(this);
    const PackageManager::Description description(m_record);
    if (withIcon) {
        m_effects.create(*this, effectsBehind, effectsBefore);
        m_effects.setVisible(true);
        m_effects.load("QXItemNodeEffect.LoadEffect", getThisHandleID());
    }
    if (!m_preview) return;
    // These lists are emptied instead of dropped, so their handles stay the same.
    m_previewEffects.clear();
    m_previewEffects.load("QXItemNodeEffect.LoadEquipEffect", getThisHandleID());
}

// The sweep.

void QXItemNode::RunItemCD(int length, int end) {
    // Turns the end into the time left. With an end of 5000 at time 6000 this is -1000, which
    // runSweep takes as over.
    runSweep(static_cast<int>(static_cast<uint32_t>(end) - getCurSysTime()), length);
}

void QXItemNode::RunSkillCD(int remaining, int length) {
    constexpr int endless = 999999;
    // A length from 999999 on means no foreseeable end: the slot is covered fully and stays so
    // until something else stops or replaces the sweep.
    if (remaining < 1 || length < endless) return runSweep(remaining, length);
    if (!createSweep()) return;
    m_isCooling = true;
    m_sweep->StopProgress();
    m_sweep->SetProgressPercent(100, 100);
}

bool QXItemNode::createSweep() {
    if (m_sweep) return true;
    m_sweep = QXNormalLuaProgress::create(m_pictures.ids[Picture::coolDown], "", side, side, 0);
    if (m_sweep) addChild(m_sweep, sweepOrder);
    return m_sweep != nullptr;
}

void QXItemNode::runSweep(int remaining, int length) {
    if (remaining < 1 || !createSweep()) return CDOver();
    m_isCooling = true;
    // Multiplies in 64 bits, as 30000000 * 100 wouldn't fit an int. With 3000 of 12000 left the
    // sweep runs from 25 percent to 0 in 3 seconds; more time left than the length counts as 100.
    const int64_t share = length >= 1 ? std::min<int64_t>(int64_t{remaining} * 100 / length, 100) : 0;
    m_sweep->SetProgressPercent(share, 100);
    m_sweep->RunProgress(
        engine::Sequence::create({engine::ProgressFromTo::create(remaining / 1000.f, share, 0),
                                  engine::Call::create({this, &QXItemNode::CDOver})}));
}

// Only a slot with an item ends that type's cool-down: the id of a skill or a buff may equal an item's type.
void QXItemNode::CDOver() {
    StopCDProgress();
    if (m_containerType != EICT_SkillSlot && showsGoods()) CppLua::getInstance().RemoveItemCD(m_item.typeId);
}

// Clears this slot's display and leaves the type's cool-down alone, so it also serves when the
// content changes.
void QXItemNode::StopCDProgress() {
    m_isCooling = false;
    if (!m_sweep) return;
    m_sweep->StopProgress();
    m_sweep->SetProgressPercent(0, 100);
}
