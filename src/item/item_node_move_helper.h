// The layer above all windows on which an item follows the finger from its slot. It decides what letting go
// means: a move, putting on or taking off, a drop on the ground, or back into the slot.
#pragma once

#include "engine/scene.h"
#include "widgets/cpp_lua.h"

struct ItemDataInfo;

class ItemNodeMoveHelper : public engine::Layer {
public:
    static ItemNodeMoveHelper* create() { return engine::make<ItemNodeMoveHelper>(); }
    static ItemNodeMoveHelper* GetTouchNodeLayer() { return s_current; }  // the world's, or null
    ItemNodeMoveHelper();
    ~ItemNodeMoveHelper() override;
    bool init() override;

    // Carrying: the slot of `handle` hands its item over, moves it and lets go. Places are the world's.
    bool CheckAllowAccept(int64_t);
    void AcceptItem(int64_t serial, int handle, const engine::Vec2& position, int slotIndex);
    void SetNewPos(const engine::Vec2& position);
    void DoItem(const engine::Vec2& position);
    int64_t GetCarryItemServerID() const { return m_serial; }  // 0: nothing is carried
    int GetCarryHandleID() const { return m_originHandle; }

    // Ending it: back into the slot, forgotten, or hidden and still remembered.
    void ReBackBox();
    void ClearBox();
    void HideBox();

    // What lies under a point, or null: a slot that can take an item, and a window.
    static QXItemNode* FindOutItemNode(const engine::Vec2& point, const SlotTable* bindings);
    static QXLayer* GetSideBagLayer(const engine::Vec2& point);

private:
    const ItemDataInfo* getCarriedItem();
    static QXItemNode* findTarget(const ItemDataInfo& item, const engine::Vec2& point);
    static void requestMove(const ItemDataInfo& item, const QXItemNode& target);

    static inline ItemNodeMoveHelper* s_current = nullptr;

    engine::Ref<QXItemNode> m_box;
    int64_t m_serial = 0;
    int m_originHandle = 0;
};
