// The slot in which windows and texts show an item, a skill or a buff: icon, count, marks, the sweep of a
// cool-down and, for worn equipment, a large preview. Items are carried out of it, and tell about themselves
// when tapped. Its position is that of its middle.
#pragma once

#include <memory>

#include "engine/touch.h"
#include "item/item_data_info.h"
#include "widgets/lists/qx_list_node.h"
#include "widgets/widget.h"

struct AniTimeData;
class QXAnimNode;
class QXLayer;
class QXNormalLuaProgress;
class QXUISprite;
namespace engine {
class Label;
}

// The pictures of a slot, whose ids follow each other in this order.
struct QXItemPicData {
    enum Picture { back, coolDown, bound, selected, locked, blocked, emptyIcon, soldOut, count };
    std::array<std::string, count> ids;
};

// A button of the window that tells about the slot's item.
struct sQxTipBtnData {
    std::string picture, caption, function;
};

class QXItemNode : public Widget<engine::Node, ENT_ITEM_NODE> {
public:
    struct ItemKey {
        int64_t serial = 0;
        uint32_t typeId = 0;
        int kind = ERK_Item;
        int changeStamp = 0;
        bool isTypeAlone = false;  // the record was made from nothing but the type
    };
    enum PreviewMode { noPreview, previewOnly, previewWithIcon };

    static QXItemNode* create() { return engine::make<QXItemNode>(); }
    QXItemNode();
    ~QXItemNode() override;
    bool init() override;
    void onExit() override;

    // Content. Times are milliseconds, ends are on the game's clock.
    void initWithItem(const ItemDataInfo* item);
    void InitItemWithID(int64_t serial);
    void initNoDataItem(int typeId, int index);
    void initWithGrayID(int typeId, int index);
    void InitItemWithCode(const std::string& link);
    void initWithSkillItem(int skillId);
    void initWithBuffItem(int buffId, int length, int end);
    void setBlank(bool callsScript);
    void setBlock();  // the container ends before this slot

    // What it shows, and showed before; all zeros for nothing.
    bool HadItem() const { return m_content == Content::item; }
    bool IsBlock() const { return m_content == Content::blocked; }
    const ItemKey* GetCurItemData() const { return &m_item; }
    const ItemKey* GetPriItemData() const { return &m_previousItem; }
    int64_t get_Item_Server_id() const { return m_item.serial; }
    uint32_t get_item_type_id() const { return m_item.typeId; }
    void ClearCurGoodsInfo() { m_item = {}; }
    void ChangeOldServerID(int64_t oldSerial, int64_t newSerial);
    void CopyNode(const QXItemNode* other);

    // Its place in a container (EItemConType). Those of the second set of equipment begin at 100.
    void setConType(int type) { m_containerType = type; }
    int getConType() const { return m_containerType; }
    void setBoxID(int index) { m_index = index; }
    int getBoxID() const { return m_index; }

    // Count and marks.
    void setNum(int count);
    void setNumEX(int count);  // and tells the script
    void setBind(bool bound);
    void setLock(bool locked);
    bool IsLock() const { return m_isLocked; }
    void setSelected(bool selected);
    void ShowSellOut(bool soldOut);

    // Look.
    void InitQXItemPicData(const QXItemPicData* pictures);  // empty ids change nothing
    void SetBackVisible(bool visible);
    void SetBlockPicData(const std::string& picture);  // as the back, until the content changes
    void SetEquipBack(const std::string& picture);     // tells what belongs into the empty slot
    void ShowEquipBack(bool shown);
    void SetIconShow(bool shown) { m_showsIcon = shown; }  // from the next content on
    void SetItemGray(bool gray);
    void SetIconScale(float width, float height);  // the icon's box
    void SetQXItemNodeSuspension(int floats);      // 1: the icon floats up and down

    // Effects, which the scripts make.
    void SetAllowEffect(int allowed);
    void InitPriItemNodeEffect();

    // The sweep.
    void RunItemCD(int length, int end);
    void RunSkillCD(int remaining, int length);
    void StopCDProgress();
    bool IsInCD() const { return m_isCooling; }
    int GetBuffLeftTime() const;

    // The preview, of the player's own equipment or of that of the role he looked at.
    void SetEquipView(int mode);         // PreviewMode
    void SetEquipViewPos(int x, int y);  // y downwards
    void SetEquipViewScale(float scale);
    void SetEquipViewColor(int hue);
    int GetEquipViewColor() const { return m_hue; }
    void SetBody(const std::string& male, const std::string& female);
    void setOtherRoleID(int64_t roleId) { m_otherRoleId = roleId; }
    int64_t getOtherRoleID() const { return m_otherRoleId; }
    void InitEquipView();
    void ClearEquipView();
    void ReplayEquipView();
    int DownLoadFinishState() const;  // -1 no preview, 0 no content, 1 on its way, 2 there
    int GetSex() const { return getWearer().sex; }
    std::string GetHair(int sex) const;
    std::string GetBambooHat(int sex) const;

    // The scripts' functions, called with the handle.
    void SetSingleClickLua(const std::string& function) { m_tapLua = function; }
    void SetDoubleClickLua(const std::string& function) { m_doubleTapLua = function; }
    void SetItemChangeLua(const std::string& function) { m_itemLua = function; }
    void SetNumChangeLua(const std::string& function) { m_countLua = function; }
    void SetPutLua(const std::string& function) { m_putLua = function; }
    void DoItemChangeLua() { callLua(m_itemLua); }
    void DoNumChangeLua() { callLua(m_countLua); }
    void DoPutLua() { callLua(m_putLua); }

    // Touches. SetTouchRect sets the slot's size too, setTouchSize doesn't.
    void SetCanTouch(bool can) { m_canTouch = can; }
    bool GetCanTouch() const { return m_canTouch; }
    void SetTouchRect(int width, int height);
    void setTouchSize(int width, int height);
    void setNodeSwallowTouches(bool swallows);
    void setSoundKey(int sound) { m_sound = sound; }
    bool IsMouseInIcon(const engine::Touch& touch) const { return IsMouseInIcon2(touch.location); }
    bool IsMouseInIcon2(const engine::Vec2& world) const;
    void SetCarryBox(bool isBox) { m_isCarryBox = isBox; }
    void StopCheckCarry();

    // Taps. One on an item opens its tip; one on a slot that needs an item opens the choice among the bag's.
    void DoSingleClickOpt();
    void DoDoubleClickOpt();
    void SetTouchShowTip(bool shows) { m_showsTip = shows; }
    void setInsideRichText(bool inside) { m_isInsideRichText = inside; }
    bool isInsideRichText() const { return m_isInsideRichText; }
    void AddTipBtnData(const std::string& picture, const std::string& caption, const std::string& function);
    void ClearAllTipBtnData() { m_tipButtons.clear(); }
    const std::vector<sQxTipBtnData>& GetTipBtnData() const { return m_tipButtons; }
    void SetNeedItemData(const NeedItemData* filter);
    void CloseNeedItem() { m_needed.reset(); }

private:
    // `bareBody` is an empty slot whose preview shows the wearer.
    enum class Content { none, bareBody, blocked, item };
    enum class Carry { idle, checking, carrying };

    // What the preview shows of whoever wears the equipment.
    struct Wearer {
        int sex = 1;
        int hair = 0;
        uint32_t hatTypeId = 0;
    };

    // The two lists in which scripts put effects: behind and before what the slot shows.
    struct EffectLists {
        void create(engine::Node& parent, int orderBehind, int orderBefore);  // unless they are there
        void stop();
        void clear();
        void setVisible(bool visible);
        void removeUsed();
        void load(const char* function, int slotHandle);

        engine::Ref<QXListNode> behind, before;
    };

    // Content.
    bool showsGoods() const { return m_item.kind != ERK_Skill && m_item.kind != ERK_Buff; }
    void showOwned(std::unique_ptr<ItemDataInfo> record, bool isTypeAlone = false);
    void showRecord(const ItemDataInfo& item, bool isTypeAlone);
    void showTemporary(int id, ERecordKind kind);
    void setIcon(const ItemDataInfo& item);
    void showItemIcon();
    void showStillIcon(const std::string& picture);
    void showAnimatedIcon(const AniTimeData& animation);
    engine::Node& getIconHolder();
    void hideIcon();
    void applySuspension(bool floats);
    void showBack(const std::string& picture);
    void showMark(QXItemPicData::Picture mark, bool shown, bool mayCreate);
    void loadEffects(bool withIcon);
    void runSweep(int remaining, int length);
    bool createSweep();
    void CDOver();
    void callLua(const std::string& function);

    // The preview.
    Wearer getWearer() const;
    bool isBodySlot() const;
    bool hasWearerPreview() const;
    void showPreview();
    void hidePreview();
    std::string getHeadwear() const;
    void followHat();
    bool play(QXAnimNode& layer, const std::string& picture);

    // Touches.
    bool onTouchBegan(const engine::Touch& touch);
    void onTouchMoved(const engine::Touch& touch);
    void onTouchEnded(const engine::Touch& touch);
    void onTouchCancelled(const engine::Touch& touch);
    void startCheckCarry();
    void checkCarry(float);
    void liftItem();
    void abandonCarry();
    engine::Vec2 getWorldPlace() const;
    void tap();
    void openTip();
    void bindTipButtons(const QXLayer& tip) const;
    void openChoice();

    // Content.
    Content m_content = Content::none;
    ItemKey m_item, m_previousItem;
    std::shared_ptr<ItemDataInfo> m_record;  // null without content, and for what is found without it
    int m_containerType = EICT_PlainSlot;
    int m_index = 0;
    bool m_isLocked = false;
    bool m_isCooling = false;
    int m_buffLength = 0;
    int64_t m_buffStart = 0;
    std::string m_tapLua, m_doubleTapLua, m_itemLua, m_countLua, m_putLua;

    // Look. The children but the back are null until they are needed; scripts may remove any.
    QXItemPicData m_pictures;
    bool m_showsIcon = true, m_showsEquipBack = false;
    bool m_floats = false;
    int m_allowsEffects = 1;
    int m_hue = 0;
    engine::Ref<QXUISprite> m_back;
    engine::Ref<QXUISprite> m_equipBack;
    engine::Ref<engine::Node> m_iconHolder;
    engine::Ref<QXUISprite> m_icon;
    engine::Ref<QXUISprite> m_grayIcon;
    engine::Ref<QXAnimNode> m_animatedIcon;
    engine::Ref<engine::Label> m_countLabel;
    engine::Ref<QXNormalLuaProgress> m_sweep;
    std::array<engine::Ref<QXUISprite>, QXItemPicData::count> m_marks;
    EffectLists m_effects;

    // The preview.
    int m_previewMode = noPreview;
    int64_t m_otherRoleId = 0;
    float m_previewScale = 1;
    std::string m_maleBody = "3040100000", m_femaleBody = "3070100000";
    uint32_t m_shownHat = 0;  // its type
    engine::Ref<engine::Node> m_preview;
    engine::Ref<QXAnimNode> m_look;
    engine::Ref<QXAnimNode> m_underlay;  // the bare body
    EffectLists m_previewEffects;

    // Touches.
    engine::TouchListener* m_listener = nullptr;
    engine::Rect m_touchRect;
    bool m_canTouch = true;
    int m_sound = 161;
    bool m_showsTip = true;
    bool m_isInsideRichText = false;
    bool m_wasTapped = false;  // a second tap may follow
    std::vector<sQxTipBtnData> m_tipButtons;
    std::unique_ptr<NeedItemData> m_needed;

    // Carrying.
    bool m_isCarryBox = false;
    Carry m_carry = Carry::idle;
    int m_carryTicks = 0;
    engine::Vec2 m_fingerPlace;
    struct {
        engine::Vec2 finger, slotPlace;  // in the world
        int64_t serial = 0;
        int index = 0;
    } m_press;
};
