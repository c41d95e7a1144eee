// The slot in which windows and texts show an item: its picture, how many there are, and the sweep of its
// cool-down. Its middle lies at its place.
#pragma once

#include "engine/label.h"
#include "item/item_data_info.h"
#include "widgets/controls/qx_lua_progress.h"
#include "widgets/lists/qx_list_node.h"
#include "widgets/pictures/qx_ui_sprite.h"

class QXItemNode : public Widget<engine::Node, ENT_ITEM_NODE> {
public:
    struct ItemKey {
        int64_t serial = 0;
        uint32_t typeId = 0;
    };

    static QXItemNode* create() { return engine::make<QXItemNode>(); }
    bool init() override;

    // What it shows: an item, also one that is known by its number alone; nothing; or that the container ends
    // before this slot.
    void initWithItem(const ItemDataInfo* item);
    void InitItemWithID(int64_t serial);
    void setBlank(bool callsScript);
    void setBlock();
    bool HadItem() const { return m_content == Content::item; }
    const ItemKey* GetCurItemData() const { return HadItem() ? &m_item : nullptr; }
    void ChangeOldServerID(int64_t oldSerial, int64_t newSerial);
    void InitPriItemNodeEffect();  // the scripts dress the slot anew
    void ReplayEquipView();        // their animations begin anew

    // The sweep: milliseconds from its start to its end, and its end on the game's clock.
    void RunItemCD(int length, int end);
    bool IsInCD() const { return m_isCooling; }

    // Its place in a container (EItemConType). Those of the second set of equipment begin at 100.
    void setConType(int type) { m_containerType = type; }
    int getConType() const { return m_containerType; }
    void setBoxID(int index) { m_index = static_cast<int16_t>(index); }
    int16_t getBoxID() const { return m_index; }

    // The scripts' functions, called with the handle.
    void SetSingleClickLua(const std::string& function) { m_tapLua = function; }
    void SetDoubleClickLua(const std::string& function) { m_doubleTapLua = function; }
    void SetItemChangeLua(const std::string& function) { m_itemLua = function; }
    void SetNumChangeLua(const std::string& function) { m_countLua = function; }
    void SetPutLua(const std::string& function) { m_putLua = function; }
    void DoPutLua() { callLua(m_putLua); }

    // Taps. One on an item opens the window that tells about it.
    void DoSingleClickOpt();
    void DoDoubleClickOpt();
    void setInsideRichText(bool inside) { m_isInsideRichText = inside; }
    bool isInsideRichText() const { return m_isInsideRichText; }

private:
    enum class Content { none, blocked, item };

    void empty(Content content);
    void showCount(int count);
    void stopCooling();
    void removeEffects();
    void callLua(const std::string& function) const;
    bool isHit(const engine::Vec2& world) const;
    bool onTouchBegan(const engine::Touch& touch);
    void onTouchEnded(const engine::Touch& touch);

    Content m_content = Content::none;
    ItemKey m_item;
    int m_count = 0;
    int m_containerType = 1035;  // of no container
    int16_t m_index = 0;
    bool m_isCooling = false;
    bool m_isInsideRichText = false;
    bool m_wasTapped = false;  // a second tap may follow

    QXUISprite* m_back = nullptr;
    QXUISprite* m_icon = nullptr;
    engine::Label* m_countLabel = nullptr;
    QXNormalLuaProgress* m_sweep = nullptr;      // null until an item cools down
    engine::Ref<QXListNode> m_behind, m_before;  // where scripts put the item's effects

    std::string m_tapLua, m_doubleTapLua, m_itemLua, m_countLua, m_putLua;
};
