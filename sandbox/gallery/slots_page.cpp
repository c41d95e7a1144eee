// Item slots in each of their states, the sandbox's items, and previews of equipment.
#include "base/clock.h"
#include "item/package_manager.h"
#include "item/qx_item_node.h"
#include "sandbox/gallery/page.h"
#include "skill/skill_manager.h"

namespace {

// A slot is drawn around its place, not within its size: a holder tells the page where it ends.
QXItemNode* addSlot(Page& page, const std::string& caption, float x, float y, int typeId = 0) {
    QXItemNode* slot = QXItemNode::create();
    slot->RegisterHandle();
    slot->SetSingleClickLua("Gallery.tapped");
    slot->SetTouchShowTip(false);
    slot->SetAllowEffect(0);
    // Type 0 leaves the slot empty, for a caller that fills it in another way or shows it bare.
    if (typeId != 0) slot->initNoDataItem(typeId, 0);
    engine::Node* holder = engine::Node::create();
    // The holder has the slot's size and its anchor in the middle, so (x, y) is the middle of
    // both, and show puts the caption below the drawn edge.
    holder->setContentSize(slot->getContentSize());
    holder->setAnchorPoint({0.5f, 0.5f});
    holder->addChild(slot);
    slot->setPosition(engine::Vec2(slot->getContentSize()) / 2);
    page.show(holder, caption, x, y);
    return slot;
}

void addStates(Page& page) {
    page.heading("物品格", 30, 696);
    // The step is added before each use, so the first slot lies at 70 and the fifteenth at 1218.
    float x = -12;
    // Hands back the slot, so that each line can give it one state after it has its item.
    auto add = [&](const char* caption, int typeId = 0) {
        return addSlot(page, caption, x += 82, 632, typeId);
    };
    add("空");
    add("未开")->setBlock();
    add("部位")->SetEquipBack("6001005001");
    add("数量", 1001)->setNum(25);
    add("绑定", 3001)->setBind(true);
    add("锁定", 1002)->setLock(true);
    add("选中", 2003)->setSelected(true);
    add("售罄", 2004)->ShowSellOut(true);
    add("灰色")->initWithGrayID(3006, 0);
    constexpr int length = 60'000;
    // The time passed is 40,000 after now, two thirds of the length of 60,000, so the slot appears
    // in the midst of its cooldown instead of at the start.
    add("冷却", 1003)->RunItemCD(length, static_cast<int>(getCurSysTime()) + length * 2 / 3);
    add("悬浮", 2001)->SetQXItemNodeSuspension(1);
    ItemDataInfo dyed;
    // Fills the data from the item's type; the hue goes on top of that, before the slot gets it.
    PackageManager::getInstance().TranslationGoodsDataWithTypeID(3004, dyed, 0);
    dyed.m_nHue = 400;
    add("染色")->initWithItem(&dyed);
    // A number meant to belong to no item, to show what a slot does with it.
    add("未知", 99);
    // The skill is added first, so that the slot below can find it even if no other page has done
    // so.
    SkillManager::getInstance().addSkill(1010101, true);
    add("技能")->initWithSkillItem(1010101);
    add("状态")->initWithBuffItem(1030101, length, static_cast<int>(getCurSysTime()) + length / 3);
}

void addItems(Page& page) {
    constexpr int columns = 10;
    page.heading("物品", 30, 545);
    int place = 0;
    for (const auto& [typeId, type] : PackageManager::getInstance().getMapPackage()) {
        // Rows of ten, 92 apart and 106 down. Place 23 is column 3 of row 2: 70 + 276 = 346 and
        // 484 - 212 = 272. The last column, at 898, stays clear of the previews.
        addSlot(page, type->Name, 70 + place % columns * 92.f, 484 - place / columns * 106.f, typeId);
        ++place;
    }
}

// The slots of body and head lie over each other, as in the window of the role.
void addFigure(Page& page, float x, float y, int clothes, int helmet) {
    // The body comes first, so that the helmet's slot is added later and lies over it.
    for (const auto& [position, typeId] :
         {std::pair(EquipPos::body, clothes), std::pair(EquipPos::head, helmet)}) {
        QXItemNode* slot = addSlot(page, "", x, y);
        slot->setConType(EICT_Equip);
        // The slot is told its place on the body and how to draw before it gets an item.
        slot->setBoxID(position);
        slot->SetEquipView(QXItemNode::previewOnly);
        slot->SetEquipViewScale(0.9f);
        // Zero stands for nothing worn at this place: the slot gets no item, and its blank is
        // switched off.
        if (typeId == 0) {
            slot->setBlank(false);
        } else {
            slot->initNoDataItem(typeId, position);
        }
    }
}

void addPreviews(Page& page) {
    page.heading("装备预览", 980, 545);
    // The four figures cover nothing worn, clothes with a helmet, clothes alone, and a second full
    // set.
    addFigure(page, 1050, 420, 0, 0);
    addFigure(page, 1190, 420, 3006, 3010);
    addFigure(page, 1050, 205, 3007, 0);
    addFigure(page, 1190, 205, 3008, 3015);
}

const Page::Entry entry(50, "物品格", {addStates, addItems, addPreviews});

}  // namespace
