// What fingers do with a slot: a long press lifts its item, a tap tells about it, two taps use or move it.
#include <cmath>

#include "engine/actions.h"
#include "engine/scroll_view.h"
#include "item/item_node_move_helper.h"
#include "item/package_manager.h"
#include "item/qx_item_node.h"
#include "lua/script.h"
#include "resource/sound_mgr.h"
#include "widgets/controls/qx_normal_button.h"
#include "widgets/lists/scrolling_area.h"
#include "widgets/qx_layer.h"
#include "widgets/scene_order.h"
#include "widgets/touch_finger.h"
#include "widgets/windows.h"

using engine::Touch;
using engine::Vec2;

namespace {

constexpr float carryTick = 0.08f;  // seconds
// Three ticks of 0.08 seconds make about 0.24 seconds of holding still before the item is lifted.
constexpr int ticksToLift = 3;
constexpr float steadyDistance = 40;  // that a finger may slip before it counts as moving
constexpr float doubleTapTime = 0.25f;

bool letsItemsOut(int container) {
    return container == EICT_Bag || container == EICT_Storage || container == EICT_Equip ||
           container == EICT_Equip2;
}

// The list, page view or scroll view around a slot neither follows the finger nor goes on scrolling at its
// edge.
void holdArea(const engine::Node& slot) {
    // The surrounding ScrollingArea is enough if there is one. Otherwise each ScrollView among the
    // ancestors loses its press, since nested views could all be following the same finger.
    if (ScrollingArea* area = ScrollingArea::around(slot)) return area->SetCanMove(false);
    for (engine::Node* above = slot.getParent(); above; above = above->getParent()) {
        if (auto* view = dynamic_cast<engine::ScrollView*>(above)) view->losePress();
    }
}

// Null when another finger has put this slot's item back meanwhile, and perhaps lifted another one.
ItemNodeMoveHelper* carrierFrom(const QXItemNode& slot) {
    ItemNodeMoveHelper* carrier = ItemNodeMoveHelper::GetTouchNodeLayer();
    return carrier && carrier->GetCarryHandleID() == slot.getThisHandleID() ? carrier : nullptr;
}

// Opens a window and runs its script, whose `main` is then the caller's to call.
engine::Ref<QXLayer> loadWindow(const std::string& name, std::optional<int> order = {}) {
    engine::Ref<QXLayer> window = openScriptWindow(name);
    // The order is set before the script file runs, so the script meets the window already in its
    // place.
    if (order) window->setOrder(*order);
    LuaControl::GetInstance()->ToExeFile("Script/" + name + ".lua");
    return window;
}

void moveToFreeSlot(int source, int64_t serial, int destination) {
    PackageManager& items = PackageManager::getInstance();
    // The item is looked up again by serial to get its present index. If it has gone, or the
    // destination has no free slot, which a negative number tells, nothing is sent.
    const ItemDataInfo* item = items.getItemWithCon64(source, serial);
    const int slot = items.getBlankSpace(destination, 0);
    if (item && slot >= 0)
        items.changeItemPosition(source, destination, item->m_n16Index, static_cast<int16_t>(slot), 0);
}

}  // namespace

// Settings.

void QXItemNode::SetTouchRect(int width, int height) {
    setTouchSize(width, height);
    // Unlike setTouchSize, this also makes the node itself as large as its touch area.
    setContentSize(m_touchRect.size);
}

void QXItemNode::setTouchSize(int width, int height) {
    // The area is centred on the node's origin. A size of 80 by 60 starts at (-40, -30); the
    // halves are whole numbers, so a width of 75 starts at -37.
    m_touchRect = {Vec2(-(width / 2), -(height / 2)), engine::Size(width, height)};
}

void QXItemNode::setNodeSwallowTouches(bool swallows) {
    m_listener->swallows = swallows;
}

void QXItemNode::AddTipBtnData(const std::string& picture, const std::string& caption,
                               const std::string& function) {
    m_tipButtons.push_back({picture.empty() ? "6000100001" : picture, caption, function});
}

void QXItemNode::SetNeedItemData(const NeedItemData* filter) {
    // The slot keeps its own copy, so the caller's filter may go away. Null leaves an earlier
    // filter in force.
    if (filter) m_needed = std::make_unique<NeedItemData>(*filter);
}

// Touches.

bool QXItemNode::IsMouseInIcon2(const Vec2& world) const {
    const bool hasKnownMode = m_previewMode >= noPreview && m_previewMode <= previewWithIcon;
    // An empty slot needs only the finger inside its area; a filled one also needs one of the
    // known preview modes.
    return (!HadItem() || hasKnownMode) && m_touchRect.contains(toNode(world));
}

bool QXItemNode::onTouchBegan(const Touch& touch) {
    if (!isVisible() || !IsMouseInIcon(touch)) return false;
    // The box that travels with the finger is a slot too. Pressing it puts the carried item back,
    // and its other touch handling is skipped.
    if (m_isCarryBox) {
        if (ItemNodeMoveHelper* carrier = ItemNodeMoveHelper::GetTouchNodeLayer()) carrier->ReBackBox();
        return true;
    }
    // A slot takes no second press while it is checking or carrying, and none where its scrolling
    // area doesn't show it.
    if (IsBlock() || !m_canTouch || m_carry != Carry::idle || !ScrollingArea::shows(*this, touch.location))
        return false;
    if (m_listener->swallows) widgets::showTouchFinger(true);
    CSoundMgr::getHinstance().playSoundEffect(m_sound);
    // A snapshot of the press. checkCarry compares the slot's place, serial and index with it, and
    // onTouchEnded measures the finger's way from it.
    m_press = {touch.location, getWorldPlace(), m_item.serial, m_index};
    m_fingerPlace = touch.location;
    // Only real items, with serials from 1, in containers that let items out can be lifted. Other
    // slots still go on to taps.
    if (m_item.serial >= 1 && letsItemsOut(m_containerType)) startCheckCarry();
    return true;
}

void QXItemNode::onTouchMoved(const Touch& touch) {
    m_fingerPlace = touch.location;
    // A slip of (24, 32) is exactly 40 long and still counts as steady; anything longer ends the
    // wait for lifting, though the touch may yet become a tap.
    if (m_carry == Carry::checking && (m_fingerPlace - m_press.finger).length() > steadyDistance)
        StopCheckCarry();
    if (m_carry != Carry::carrying) return;
    if (ItemNodeMoveHelper* carrier = carrierFrom(*this)) carrier->SetNewPos(m_fingerPlace);
    // While carrying, the finger's place goes to the area as well, so that it can turn to another
    // page.
    if (ScrollingArea* area = ScrollingArea::around(*this)) area->MoveToNaxtPageCheck(m_fingerPlace);
}

void QXItemNode::onTouchEnded(const Touch& touch) {
    if (m_isCarryBox) return;
    // Must be read before StopCheckCarry, which sets the state to idle in every case.
    const bool wasCarrying = m_carry == Carry::carrying;
    StopCheckCarry();
    if (wasCarrying) {
        holdArea(*this);
        if (ItemNodeMoveHelper* carrier = carrierFrom(*this)) carrier->DoItem(touch.location);
        return;
    }
    // Letting go inside the slot isn't enough, because the slot may have scrolled along with the
    // finger. In a slot 80 high, a drag of 120 is no tap even if it ends on the same slot.
    const Vec2 way = touch.location - m_press.finger;
    const bool stayed =
        std::abs(way.x) <= m_touchRect.size.width && std::abs(way.y) <= m_touchRect.size.height;
    if (isEntered() && isVisible() && IsMouseInIcon(touch) && stayed) tap();
}

void QXItemNode::onTouchCancelled(const Touch&) {
    abandonCarry();
}

void QXItemNode::onExit() {
    // A first tap must not be paired with one made after the slot is shown again.
    m_wasTapped = false;
    abandonCarry();
    engine::Node::onExit();
}

// Carrying.

Vec2 QXItemNode::getWorldPlace() const {
    // In world coordinates, so that scrolling any ancestor changes the result although the slot's
    // own position stays the same.
    return getParent() ? getParent()->toWorld(getPosition()) : getPosition();
}

void QXItemNode::startCheckCarry() {
    m_carry = Carry::checking;
    m_carryTicks = 0;
    startTimer({this, &QXItemNode::checkCarry}, carryTick);
}

void QXItemNode::StopCheckCarry() {
    // Serves both for giving up the wait and for ending a carry. It doesn't touch the carrier, so
    // a caller that was carrying must finish with that itself.
    stopTimer({this, &QXItemNode::checkCarry});
    m_carry = Carry::idle;
}

// A list that scrolls under the finger moves the slot, and may give it another item.
void QXItemNode::checkCarry(float) {
    // If place, serial or index differs from the snapshot, the finger is no longer on the item it
    // pressed, and lifting would take the wrong one.
    if (m_item.serial != m_press.serial || m_index != m_press.index || getWorldPlace() != m_press.slotPlace) {
        return StopCheckCarry();
    }
    // Ticks one and two only count; the third goes on to lift.
    if (++m_carryTicks < ticksToLift) return;
    stopTimer({this, &QXItemNode::checkCarry});
    liftItem();
}

void QXItemNode::liftItem() {
    ItemNodeMoveHelper* carrier = ItemNodeMoveHelper::GetTouchNodeLayer();
    // After a refusal the state stays at checking with the timer stopped, so this press makes no
    // second attempt and may still end as a tap.
    if (!carrier || !carrier->CheckAllowAccept(m_press.serial)) return;
    // The carrier is given this slot's handle. carrierFrom later compares it to find out whether
    // the carried item is still this slot's.
    carrier->AcceptItem(m_press.serial, RegisterHandle(), m_fingerPlace, m_index);
    setBlank(false);
    m_carry = Carry::carrying;
    holdArea(*this);
}

// The player hasn't let go: a call came in, or the window closed. Nothing is dropped where the finger was.
void QXItemNode::abandonCarry() {
    // The same order as in onTouchEnded, but the item goes back with ReBackBox instead of being
    // dropped with DoItem.
    const bool wasCarrying = m_carry == Carry::carrying;
    StopCheckCarry();
    if (!wasCarrying) return;
    holdArea(*this);
    if (ItemNodeMoveHelper* carrier = carrierFrom(*this)) carrier->ReBackBox();
}

// Taps. A single one waits for the second.

void QXItemNode::tap() {
    // Cancels the single tap that is still waiting, so two taps within 0.25 seconds run only the
    // double one. Any other action running on this node stops too.
    stopAllActions();
    if (m_wasTapped) return DoDoubleClickOpt();
    m_wasTapped = true;
    runAction(engine::Sequence::create(
        {engine::Delay::create(doubleTapTime), engine::Call::create({this, &QXItemNode::DoSingleClickOpt})}));
}

void QXItemNode::DoSingleClickOpt() {
    // The script called below may remove the slot from its window. This reference keeps the object
    // alive until the method has finished with its members.
    engine::Ref<QXItemNode> held(this);
    m_wasTapped = false;
    callLua(m_tapLua);
    // The tip goes first. The choice of fitting items opens for a slot with a filter that is empty
    // or shows no tip.
    if (HadItem() && m_showsTip) {
        openTip();
    } else if (m_needed) {
        openChoice();
    }
}

void QXItemNode::openTip() {
    // The touched item is set before the tip's script runs, and the description lives until this
    // method returns, so both are in place during main.
    PackageManager::getInstance().SetTouchItemID(m_item.serial);
    const PackageManager::Description description(m_record);
    const engine::Ref<QXLayer> tip = loadWindow("QXItemTip", SceneOrder::itemTip);
    LuaControl::GetInstance()->CallFunc("QXItemTip.main", "%ui", getThisHandleID());
    CppLua::getInstance().OpenShowLayer("QXItemTip");
    const bool isInBagWindow = getRootLayerName() == "QXBag" || getRootLayerName() == "QXNPCSellDBUI";
    // Comes last, once main has run, because the buttons are looked up by name in the finished
    // window.
    if (isInBagWindow && !m_isInsideRichText && m_item.serial > 0) bindTipButtons(*tip);
}

// The buttons for using and dropping do their work themselves.
void QXItemNode::bindTipButtons(const QXLayer& tip) const {
    const engine::Node* frame =
        tip.getMainFrame() ? tip.getMainFrame()->getChildByName("ItemFrame_1") : nullptr;
    if (!frame) return;
    // Buttons in the window count from 1, so the first entry of m_tipButtons belongs to Btn_Menu1.
    // An entry is bound only if its button exists and its function is one of the four below.
    for (size_t i = 0; i < m_tipButtons.size(); ++i) {
        auto* button =
            dynamic_cast<QXNormalButton*>(frame->getChildByName("Btn_Menu" + std::to_string(i + 1)));
        for (const char* function :
             {"QXBag.ItemUse", "QXNPCSellDBUI.ItemUse", "QXBag.Discarded", "QXNPCSellDBUI.Discarded"}) {
            if (button && m_tipButtons[i].function == function)
                button->SetBindUseItem(m_item.serial, function);
        }
    }
}

void QXItemNode::openChoice() {
    std::vector<int64_t> serials;
    PackageManager::getInstance().FindOutItem(m_needed.get(), serials);
    std::string joined;
    // Serials 12 and 15 become "12#15". With no fitting item the window still opens, with an empty
    // list.
    for (int64_t serial : serials) joined += (joined.empty() ? "" : "#") + std::to_string(serial);
    loadWindow("QXTempBag");
    LuaControl::GetInstance()->CallFunc("QXTempBag.main", "%ui%s", getThisHandleID(), joined);
    CppLua::getInstance().OpenShowLayer("QXTempBag");
}

void QXItemNode::DoDoubleClickOpt() {
    // Cleared first, so that a third quick tap begins a new pair.
    m_wasTapped = false;
    if (m_containerType != EICT_Bag && m_containerType != EICT_Storage) return callLua(m_doubleTapLua);
    if (m_item.serial < 1) return;
    // From storage the item goes to the bag. From the bag it goes to storage while that window is
    // open, and otherwise it is used. Slots of other containers leave the double tap to their
    // script.
    if (m_containerType == EICT_Storage) return moveToFreeSlot(EICT_Storage, m_item.serial, EICT_Bag);
    if (widgets::Windows::getInstance().find("QXStorage"))
        return moveToFreeSlot(EICT_Bag, m_item.serial, EICT_Storage);
    PackageManager::getInstance().P_BagUseItem(m_item.serial);
}
