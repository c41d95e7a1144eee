#include "item/qx_item_node.h"

#include "base/clock.h"
#include "engine/actions.h"
#include "engine/control.h"
#include "item/package_manager.h"
#include "lua/script.h"
#include "map/map_manager.h"
#include "resource/sound_mgr.h"
#include "widgets/cpp_lua.h"
#include "widgets/pictures/qx_anim_node.h"
#include "widgets/qx_layer.h"

using engine::Vec2;

namespace {

constexpr float side = 72;
constexpr const char* backPicture = "6000100035";
constexpr const char* sweepPicture = "6000100036";
constexpr const char* blockedPicture = "6000100040";
constexpr const char* unknownPicture = "6000100041";

}  // namespace

bool QXItemNode::init() {
    if (!engine::Node::init()) return false;
    setContentSize({side, side});
    addChild(m_back = QXUISprite::create(backPicture));
    addChild(m_icon = QXUISprite::create(), 50);
    addChild(m_countLabel = engine::Label::create("", 12), 130);
    m_countLabel->setAnchorPoint({1, 0});
    m_countLabel->setPosition(side / 2 - 2, 2 - side / 2);
    m_icon->setVisible(false);

    auto* listener = engine::TouchListener::create();
    listener->began = {this, &QXItemNode::onTouchBegan};
    listener->ended = {this, &QXItemNode::onTouchEnded};
    listener->swallows = true;
    addTouchListener(listener);
    return true;
}

// What it shows.

// The functions of scripts may change the item, and the slot.
void QXItemNode::initWithItem(const ItemDataInfo* item) {
    if (!item) return;
    engine::Ref<QXItemNode> held(this);
    const ItemKey before = std::exchange(m_item, {item->m_n64Serial, item->m_dwTypeId});
    const bool isNew = !HadItem() || before.serial != m_item.serial || before.typeId != m_item.typeId;
    if (isNew) {
        const ItemTypeData& type = PackageManager::getInstance().getItemTypeData(m_item.typeId);
        const float scale = type.IsScalingBagIcon == 1 ? 0.8f : type.IsScalingBagIcon == 2 ? 0.5f : 1;
        m_content = Content::item;
        m_back->loadPIR(backPicture);
        m_icon->loadPIR(type.Icon.empty() ? unknownPicture : type.Icon);
        m_icon->setScale(scale);
        m_icon->setVisible(true);
        stopCooling();
        const int end = CppLua::getInstance().GetItemEndCD(m_item.typeId);
        if (end > 0) RunItemCD(type.CD, end);
    }
    showCount(item->m_nNum);
    if (!isNew) return;
    callLua(m_itemLua);
    InitPriItemNodeEffect();
}

void QXItemNode::InitItemWithID(int64_t serial) {
    if (const ItemDataInfo* item = PackageManager::getInstance().getGoodsInfoTemp(serial)) {
        initWithItem(item);
    } else {
        setBlank(false);
    }
}

void QXItemNode::empty(Content content) {
    m_content = content;
    m_item = {};
    m_back->loadPIR(content == Content::blocked ? blockedPicture : backPicture);
    m_icon->setVisible(false);
    showCount(0);
    stopCooling();
    removeEffects();
}

void QXItemNode::setBlank(bool callsScript) {
    if (m_content == Content::none) return;
    empty(Content::none);
    if (callsScript) callLua(m_itemLua);
}

void QXItemNode::setBlock() {
    if (m_content != Content::blocked) empty(Content::blocked);
}

void QXItemNode::showCount(int count) {
    if (std::exchange(m_count, count) == count) return;
    m_countLabel->setString(count > 1 ? std::to_string(count) : "");
    if (HadItem()) callLua(m_countLua);
}

void QXItemNode::ChangeOldServerID(int64_t oldSerial, int64_t newSerial) {
    if (m_item.serial == oldSerial) m_item.serial = newSerial;
}

void QXItemNode::removeEffects() {
    for (engine::Ref<QXListNode>* list : {&m_behind, &m_before}) {
        if (*list) (*list)->removeFromParent();
        *list = nullptr;
    }
}

void QXItemNode::ReplayEquipView() {
    for (const engine::Ref<QXListNode>& list : {m_behind, m_before}) {
        if (!list) continue;
        for (const auto& effect : list->getChildren()) {
            if (auto* animation = dynamic_cast<QXAnimNode*>(effect.get())) animation->PlayAgain();
        }
    }
}

void QXItemNode::InitPriItemNodeEffect() {
    removeEffects();
    if (!HadItem()) return;
    addChild(m_behind = QXListNode::create(), 10);
    addChild(m_before = QXListNode::create(), 300);
    LuaControl::GetInstance()->CallFunc("QXItemNodeEffect.LoadEffect", "%ui%ui%ui", getThisHandleID(),
                                        m_behind->RegisterHandle(), m_before->RegisterHandle());
}

// The sweep.

void QXItemNode::RunItemCD(int length, int end) {
    const int left = static_cast<int>(static_cast<uint32_t>(end) - getCurSysTime());
    auto finish = [this] {
        stopCooling();
        CppLua::getInstance().RemoveItemCD(m_item.typeId);
    };
    if (left <= 0) return finish();
    if (!m_sweep) {
        m_sweep = QXNormalLuaProgress::create(sweepPicture, "", side, side, 0);
        addChild(m_sweep, 110);
    }
    m_isCooling = true;
    const float share = length > 0 ? std::min(left * 100.f / length, 100.f) : 0;
    m_sweep->RunProgress(engine::Sequence::create(
        {engine::ProgressFromTo::create(left / 1000.f, share, 0), engine::Call::create(finish)}));
}

void QXItemNode::stopCooling() {
    m_isCooling = false;
    if (!m_sweep) return;
    m_sweep->StopProgress();
    m_sweep->SetProgressPercent(0, 100);
}

// Touches.

void QXItemNode::callLua(const std::string& function) const {
    LuaControl::GetInstance()->CallFunc(function, "%ui", getThisHandleID());
}

bool QXItemNode::isHit(const Vec2& world) const {
    const Vec2 place = toNode(world);
    return std::abs(place.x) <= side / 2 && std::abs(place.y) <= side / 2;
}

bool QXItemNode::onTouchBegan(const engine::Touch& touch) {
    constexpr int sound = 161;
    if (m_content == Content::blocked || !isShown() || !isHit(touch.location)) return false;
    if (engine::Control::isCutOff(this, touch.location)) return false;
    MapManager::getInstance().ShowFingerTouchEffect(true);
    CSoundMgr::getHinstance().playSoundEffect(sound);
    return true;
}

// A single tap waits for the second one.
void QXItemNode::onTouchEnded(const engine::Touch& touch) {
    constexpr float pause = 0.25f;
    if (!isShown() || !isHit(touch.location)) return;
    stopAllActions();
    if (m_wasTapped) return DoDoubleClickOpt();
    m_wasTapped = true;
    runAction(engine::Sequence::create(
        {engine::Delay::create(pause), engine::Call::create({this, &QXItemNode::DoSingleClickOpt})}));
}

void QXItemNode::DoSingleClickOpt() {
    engine::Ref<QXItemNode> held(this);
    const std::string name = "QXItemTip";
    m_wasTapped = false;
    callLua(m_tapLua);
    if (!HadItem()) return;
    constexpr int aboveWindows = 6000;
    openScriptWindow(name)->setOrder(aboveWindows);
    LuaControl::GetInstance()->ToExeFile("Script/" + name + ".lua");
    LuaControl::GetInstance()->CallFunc(name + ".main", "%ui", getThisHandleID());
    CppLua::getInstance().OpenShowLayer(name);
}

// Those of the bag and the storage are the game's: they use and move items.
void QXItemNode::DoDoubleClickOpt() {
    m_wasTapped = false;
    if (m_containerType != EICT_Bag && m_containerType != EICT_Storage) callLua(m_doubleTapLua);
}
