// What scripts and native code know of each other's windows: handles for widgets and actions, the open
// windows with their named widgets, timers, and the server's messages to scripts. It owns no widget; each
// registers and unregisters itself ("widgets/widget.h").
#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <typeinfo>
#include <unordered_map>
#include <vector>

#include "engine/action.h"
#include "engine/node.h"
#include "net/messages.h"
#include "widgets/node_type.h"

class QXEditBox;
class QXItemNode;
class QXLayer;
class WidgetIdentity;
struct ZVMapPoint;

// Where a widget belongs; empty for what isn't one.
struct sNodeRootInfo {
    std::string rootLayerName;
    std::string nodeName;
    int rootLayerID = 0;
    bool wndTag = false;
    int thisHandleID = 0;
};

// The values of the player that widgets can show, by the numbers of the scripts.
enum EShowValue {
    ESV_HP,
    ESV_MP,
    ESV_EXP,
    ESV_LEVEL,
    ESV_NAME,
    ESV_POWER,
    ESV_BAG,
    ESV_STORAGE,
    ESV_MONEY,  // and three more kinds of it
    ESV_WEIGHT = ESV_MONEY + 4,
    ESV_OTHER_COINS,  // the one whose number is the widget's value
    ESV_COUNT
};

// The item slots of a window, in the order in which they were bound.
struct BagItemNode {
    std::vector<QXItemNode*> vecItemNode;
};
using SlotTable = std::map<QXLayer*, BagItemNode>;

class CppLua {
public:
    static CppLua& getInstance();
    static void destroyInstance();

    // Every time a role enters the world: forgets all that was, and offers the native functions.
    void Init();  // bindings/functions.cpp
    void ClearAllData();
    // Every frame in the world.
    void DoEvent(float seconds);

    // Handles. That of a widget ends with it; an action is held until its handle is given up.
    uint32_t RegisterNodeHandle(engine::Node* node);
    uint32_t RegisterNodeHandle(engine::Action* action);
    engine::Object* GetNodeHandleID(uint32_t handle) const;  // or null
    void DeleterNodeHodeHandle(uint32_t handle);
    bool IsHandleOf(uint32_t handle, const engine::Object* node) const;
    // A function called when the handle is given up, as long as the game server is connected.
    void AddCloseLua(uint32_t handle, const std::string& function);

    // A handle's widget when it is of this kind, engine::Node for any kind; for QXLayer the open window in
    // which it lies; or its engine::Action. Null otherwise.
    template <class T>
    T* find(uint32_t handle) const {
        if constexpr (std::is_same_v<T, QXLayer>) {
            return getWindow(GetNodeHandleID(handle));
        } else if constexpr (std::is_same_v<T, engine::Node>) {
            return findWidget(handle);
        } else {
            return cast<T>(GetNodeHandleID(handle));
        }
    }
    // The same for a node: null when it is of another kind, or no widget at all.
    template <class T>
    T* cast(engine::Object* node) const {
        if constexpr (std::is_base_of_v<engine::Action, T>) {
            return dynamic_cast<T*>(node);
        } else if constexpr (std::is_same_v<T, engine::Node>) {
            return GetNodeType(node) != ENT_NONE ? static_cast<T*>(node) : nullptr;
        } else {
            if (!IsTrueNodeType(node, T::nodeType)) return nullptr;
            // Several classes may share a kind; the first test only saves time.
            return typeid(*node) == typeid(T) ? static_cast<T*>(node) : dynamic_cast<T*>(node);
        }
    }
    QXLayer* getWindow(const engine::Object* node) const;

    // Keys, by which some callbacks name a widget: its address without the top byte. A phone keeps a tag
    // there, which doesn't fit into a script's number.
    static int64_t keyOf(const engine::Object* node) {
        return static_cast<int64_t>(reinterpret_cast<uintptr_t>(node) & 0x00ff'ffff'ffff'ffff);
    }
    engine::Object* findByKey(int64_t key) const;  // null when no widget lies there

    // What is kept of a widget: its kind, and a number and a text for the scripts.
    void SetNodeType(engine::Object* node, ENodeType kind, WidgetIdentity* identity = nullptr);
    ENodeType GetNodeType(const engine::Object* node) const;
    bool IsTrueNodeType(const engine::Object* node, ENodeType kind) const;
    void SetNodeValue(engine::Object* node, int64_t value) { m_nodes[node].value = value; }
    int64_t GetNodeValue(const engine::Object* node) const;
    void SetNodeString(engine::Object* node, const std::string& text) { m_nodes[node].text = text; }
    std::string GetNodeString(const engine::Object* node) const;
    void ClearNodeValueType(const engine::Object* node);

    // Where widgets belong. The paths are those of one window; an unknown window's are searched in all, the
    // oldest first.
    sNodeRootInfo GetNodeRootInfo(const engine::Object* node) const;
    void SetNodeRootInfo(engine::Object* node, const std::string& window, const std::string& path,
                         int windowId);
    void AddNodeInfo(int windowId, const std::string& path, engine::Node* node);
    void DelNodeInfo(int windowId, const std::string& path, engine::Node* node);  // and its timers; null: all
    engine::Node* GetNode(const std::string& window, const std::string& path) const;

    // Open windows, by name and by number.
    uint32_t GetNewUsedID();
    void AddLayerData(const std::string& name, QXLayer* window, int id);
    void DelLayerNode(int id);  // forgets the window and all that is bound to it
    QXLayer* GetUsedLayer(const std::string& name) const;
    int GetUsedLayerID(const std::string& name) const;
    QXLayer* GetUsedLayerWithID(int id) const;
    void OpenShowLayer(const std::string& name);
    void AddSkillLayer(QXLayer* window) { m_vecSkillLayer.push_back(window); }
    const std::vector<QXLayer*>& GetSkillLayer() const { return m_vecSkillLayer; }

    // Touches and other events of a widget (bindings/touch_bindings.cpp), by the scripts' numbers: the
    // script's function for one. An empty name ends it; a kind of widget that knows no such event ignores it.
    void SetNodeTouchLua(engine::Object* node, int event, const std::string& function);

    // Widgets that follow a value (EShowValue) until they or their window are gone
    // (item/cpp_lua_show_values.cpp). For a value with a maximum, `param` 0 shows both numbers and 1 the
    // percentage; for money the script's function gets `param`. Whoever changes a value says so here; life,
    // magic, experience and power are passed, the others are looked up.
    bool BindNodeShowValue(QXLayer* window, engine::Node* node, int param, int kind);
    void UpdateNodeShowValue(int64_t current, int64_t maximum, int kind);
    static int getCurPercent(int current, int maximum);

    // Slots that follow a container (item/cpp_lua_item_slots.cpp): the bag, the storage, what the player
    // wears; or their item, wherever it is.
    void AddBindBagNode(QXLayer* window, QXItemNode* slot) { bindSlot(m_mapBagNode, window, slot); }
    void AddBindStoneNode(QXLayer* window, QXItemNode* slot) { bindSlot(m_mapStorageNode, window, slot); }
    void AddBindEquipNode(QXLayer* window, QXItemNode* slot) { bindSlot(m_mapEquipNode, window, slot); }
    void AddBindOtherEquipNode(QXLayer* window, QXItemNode* slot) {
        bindSlot(m_mapOtherEquipNode, window, slot);
    }
    void AddListenItemNode(QXLayer* window, QXItemNode* slot) { bindSlot(m_mapListenItem, window, slot); }
    // The bound slots of 0 the bag, 1 the equipment, 2 the storage; null for another kind.
    const SlotTable* GetBindNodeLayer(int kind) const;

    // Whoever changes a container says so here (item/cpp_lua_item_slots.cpp). `blankOnly` leaves slots alone
    // that have an item.
    void UpdateBagNode(int blankOnly);
    void UpdateBagOneItem(int16_t index);
    void UpdateStoneNode(int blankOnly);
    void UpdateStoneOneItem(int16_t index);
    void UpdateEquipAllItem();
    void ReplayEquipAllItem();  // the previews of all equipment start together
    void UpdateEquipOneItem(int position);
    void UpdateListenItemNode();
    void UpdateAllItemNodeNewID(int64_t oldSerial, int64_t newSerial);

    // Until when the items of a type cool down (item/cpp_lua_item_slots.cpp), on the game's clock; -1 for
    // others.
    void AddItemCD(uint32_t typeId, int endTime) { m_mapItemCD[typeId] = endTime; }
    void RemoveItemCD(uint32_t typeId) { m_mapItemCD.erase(typeId); }
    void RemoveAllItemCD() { m_mapItemCD.clear(); }
    int GetItemEndCD(uint32_t typeId) const;
    void UpdateBagCD();  // starts the sweeps of the bag's slots

    // Slots whose effects the scripts make anew, one in each frame (item/cpp_lua_item_slots.cpp).
    void SetStopNodeEffect(bool stop) { m_bStopNodeEffect = stop; }
    void AddItemPirEffect(engine::Node* slot);
    void DelItemPriEffect(engine::Node* slot) { m_mapItemEffect.erase(slot); }
    void DoItemPriEffect(float);

    // Timers of windows (cpp_lua_timers.cpp): they call `function` with the id, the node's handle and the
    // number of calls so far, `count` times or without end. Removed ones stop at once; those added in this
    // frame can't be removed before the next. A timer that a window has already is refused.
    bool RegistTimeEvent(QXLayer* window, const std::string& function, float interval, int id, uint32_t node,
                         int count);
    void UnRegistTimeEvent(QXLayer* window, const std::string& function);
    void UnRegistTimeWithID(QXLayer* window, int id);
    void UnRegistTimeWithNode(QXLayer* window, int64_t node);
    void UnRegistTimeWithLayer(QXLayer* window);
    void UnRegistTimeWithEx(QXLayer* window, int id, const std::string& function, int64_t node);
    void DoTimeEvent(float seconds);

    // Edit boxes, each with a table of texts and their replacements. Nothing in the client uses the tables.
    void AddEditBox(QXEditBox* box);
    void DelEditBox(QXEditBox* box) { m_mapEditBox.erase(box); }
    void ClearEditBox(QXEditBox* box);
    void AddEditBoxEntry(QXEditBox* box, const std::string& key, const std::string& value);
    const std::map<std::string, std::string>* GetEditBoxTranslateEntry(QXEditBox* box) const;  // or null

    // The last place touched.
    void SetTouchPoint(const engine::Vec2& point) { m_TouchPoint = point; }
    const engine::Vec2& GetTouchPoint() const { return m_TouchPoint; }

    // Messages between the server's scripts and the windows' (world/cpp_lua_messages.cpp). They wait until
    // the windows are ready.
    void MsgRegister();
    void MsgUnregister();
    void ReceiveLuaMessage(const SIS_Other_LuaMessage& message);
    void DoSaveLuaMsg();
    void DoLuaMessage(const SIS_Other_LuaMessage& message);
    void SndLuaMessage(int64_t roleId, const std::string& file, const std::string& function, bool isLink,
                       bool isInput, const std::string& parameter, const std::string& remark);
    void SndLuaNpcMsg(int64_t roleId, uint32_t npcTypeId, uint32_t npcId);
    void SetTouchNPCTime();
    int64_t GetTouchNPCTime() const;                           // seconds since then
    void ChangeShowUITime() { m_showsTimes = !m_showsTimes; }  // the player sees how long windows take

    // Widths of characters by the size of their font (cpp_lua_word_lengths.cpp).
    void ReadWordLenthData();
    void AddWordLenth(int fontSize, const std::string& text, int width);
    int GetWordLenth(int fontSize, const std::string& text) const;

    // Small services.
    static std::string GetShowMoneyString(int64_t value, int mode);  // 1: in ten thousands
    std::vector<ZVMapPoint>& GetTempVecPos();  // an empty list to fill (bindings/functions.cpp)
    void SetNewLuaTip(bool on) { m_newLuaTip = on; }
    bool GetNewLuaTip() const { return m_newLuaTip; }

    // Without effect.
    void UpdateBagEquip(int) {}
    void ShowVecCount() {}

private:
    struct NodeRecord {
        ENodeType kind = ENT_NONE;
        WidgetIdentity* identity = nullptr;
        int64_t value = 0;
        std::string text;
        bool isBound = false;  // to a value or a container
        uint32_t handle = 0;   // the one that is marked as a widget's
    };
    // Hashes and compares addresses by their keys.
    struct ByKey {
        size_t operator()(const engine::Object* node) const noexcept { return keyOf(node); }
        bool operator()(const engine::Object* a, const engine::Object* b) const {
            return keyOf(a) == keyOf(b);
        }
    };
    struct Handled {
        engine::Object* object = nullptr;
        bool isWidget = false;  // known to have a kind, which spares most calls of scripts a second search
    };
    struct sProgressLabel {
        engine::Node* pNode;
        int nParam;
    };
    using sBagLabel = std::vector<sProgressLabel>;
    struct sTimeFucEvent {
        uint32_t window;  // its handle: the next window may lie where this one lay
        int nID;
        uint32_t nNodeID;
        std::string strLuaFunc;
        float fLeftTime;
        float fInterval;
        int nCount;
        int nDoCount = 0;
        bool bDelete = false;
    };

    CppLua();
    engine::Node* findWidget(uint32_t handle) const;
    void unmarkHandle(const NodeRecord& record);
    const NodeRecord* getRecord(const engine::Object* node) const;
    template <class Condition>
    void markTimers(QXLayer* window, Condition condition);
    void showMoney(int kind);  // item/cpp_lua_show_values.cpp
    // Bound slots and values (item/cpp_lua_item_slots.cpp).
    void bindSlot(SlotTable& table, QXLayer* window, QXItemNode* slot);
    void forgetBindings(const engine::Object* node);
    void forgetBindingsOf(QXLayer* window);
    void forgetAllBindings();
    // For a message of the server's scripts (world/cpp_lua_messages.cpp).
    void openWindowForServer(const SIS_Other_LuaMessage& message, const std::string& window,
                             const std::string& argument, const std::string& layout);

    static CppLua* m_pObject;

    std::unordered_map<const engine::Object*, NodeRecord, ByKey, ByKey> m_nodes;
    std::unordered_map<uint32_t, Handled> m_mapNodeHandle;
    std::unordered_map<uint32_t, engine::Ref<engine::Action>> m_actions;
    std::unordered_map<uint32_t, std::string> m_mapCloseLua;
    uint32_t m_nNodeHandleID;

    std::map<std::string, int> m_mapLayerName;
    std::map<int, QXLayer*> m_mapLayerData;
    uint32_t m_nUsedLayerID;
    std::vector<QXLayer*> m_vecSkillLayer;

    std::array<std::map<QXLayer*, sBagLabel>, ESV_COUNT> m_mapShowValue;
    std::array<std::pair<int64_t, int64_t>, 3> m_shownPairs;  // life, magic and experience, as last shown
    int64_t m_shownLevel, m_shownPower;
    std::string m_shownName;

    SlotTable m_mapBagNode, m_mapEquipNode, m_mapStorageNode, m_mapListenItem;
    SlotTable m_mapOtherEquipNode;  // of the player who is looked at
    std::map<uint32_t, int> m_mapItemCD;
    std::set<engine::Node*> m_mapItemEffect;
    bool m_bStopNodeEffect = false;

    std::vector<sTimeFucEvent> m_vecTimeEvent;
    std::vector<sTimeFucEvent> m_vecAddTimeEvent;
    bool m_bTimeEventDirty = false;

    std::unordered_map<QXEditBox*, std::map<std::string, std::string>> m_mapEditBox;
    engine::Vec2 m_TouchPoint;

    net::Handlers m_messageHandlers;
    std::deque<std::shared_ptr<const SIS_Other_LuaMessage>> m_waitingMessages;
    uint32_t m_npcTypeId = 0, m_npcId = 0;  // whom the player spoke to, until a window opens for it
    int64_t m_lastSendTime = 0;
    bool m_showsTimes = false;

    std::map<int, std::map<std::string, int>> m_wordWidths;
    bool m_newLuaTip = false;
};

// Opens a window for the script of its name: hidden, above the others, and known to the script as
// `AttachPartent`.
QXLayer* openScriptWindow(const std::string& name);

// Opens a window, runs its script once, and hands the two texts to its function `main`.
void G_LoadLuaFileForce(const std::string& window, const std::string& a, const std::string& b,
                        const std::string& script);
void G_CloseLuaFile(const std::string& window);
