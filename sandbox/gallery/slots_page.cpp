// Item slots.
#include "base/clock.h"
#include "item/item_data_info.h"
#include "item/qx_item_node.h"
#include "sandbox/gallery/page.h"

namespace {

void addSlots(Page& page) {
    page.heading("物品格", 30, 696);
    float x = 70;
    auto add = [&](const ItemDataInfo& item) {
        auto* slot = QXItemNode::create();
        if (item.m_dwTypeId) slot->initWithItem(&item);
        slot->RegisterHandle();
        slot->SetSingleClickLua("Gallery.tapped");
        slot->setPosition(x, 624);
        page.addChild(slot);
        x += 80;
        return slot;
    };
    ItemDataInfo item;
    add(item);
    add(item)->setBlock();
    item.m_dwTypeId = 1001;
    item.m_nNum = 25;
    add(item);
    item.m_dwTypeId = 1003;
    item.m_nNum = 1;
    constexpr int length = 60'000;
    add(item)->RunItemCD(length, static_cast<int>(getCurSysTime()) + length * 2 / 3);
}

const Page::Entry entry(50, "物品格", {addSlots});

}  // namespace
