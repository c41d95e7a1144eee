/*
 * Keeps the tables through which scripts and native code find live engine objects by number,
 * address or name. A handle leads to a pointer, and the pointer to a record whose kind decides
 * whether a typed lookup may answer. Windows are found from name to number to pointer, and a
 * widget reaches its window through the name in its identity. Nodes are not held, so they must be
 * unregistered before they are freed, while actions are held by reference.
 */
#include "widgets/cpp_lua.h"

#include "base/deployment.h"
#include "base/lookup.h"
#include "lua/event_manage.h"
#include "net/client_state.h"
#include "net/tcp_client.h"
#include "proto/Game_Other.pb.h"
#include "widgets/game.h"
#include "widgets/qx_layer.h"
#include "widgets/windows.h"

namespace {

// Handles begin at 20,000,001, above lastWindow, so that a handle isn't mistaken for a window's
// number.
constexpr uint32_t handlesStart = 20'000'000;
constexpr uint32_t windowsStart = 100;
constexpr uint32_t lastWindow = 9'999'999;
constexpr uint32_t windowsAgain = 200;  // where the numbers start again after lastWindow

}  // namespace

CppLua* CppLua::m_pObject = nullptr;

CppLua& CppLua::getInstance() {
    if (!m_pObject) m_pObject = new CppLua;
    return *m_pObject;
}

void CppLua::destroyInstance() {
    delete std::exchange(m_pObject, nullptr);
}

CppLua::CppLua() : m_nNodeHandleID(handlesStart), m_nUsedLayerID(windowsStart) {
    LuaControl::GetInstance()->SetDecryptKey(base::deployment().scriptKey);
    forgetAllBindings();
}

// Drops the close functions without calling them, unlike DeleterNodeHodeHandle(). Both counters
// start again, so a number kept from before may later name another object.
void CppLua::ClearAllData() {
    m_nodes.clear();
    m_mapNodeHandle.clear();
    m_actions.clear();
    m_mapCloseLua.clear();
    m_nNodeHandleID = handlesStart;
    m_mapLayerName.clear();
    m_mapLayerData.clear();
    m_nUsedLayerID = windowsStart;
    m_vecSkillLayer.clear();
    forgetAllBindings();
    m_vecTimeEvent.clear();
    m_vecAddTimeEvent.clear();
    m_bTimeEventDirty = false;
    m_mapEditBox.clear();
    m_TouchPoint = {};
    m_newLuaTip = false;
    m_npcTypeId = m_npcId = 0;
}

void CppLua::DoEvent(float seconds) {
    DoItemPriEffect(seconds);
    DoTimeEvent(seconds);
}

// Handles.

uint32_t CppLua::RegisterNodeHandle(engine::Node* node) {
    // The handle is marked only if the widget's kind was set before. Others get a handle too, but
    // findWidget() has to look up their kind.
    const auto record = m_nodes.find(node);
    const bool isWidget = record != m_nodes.end() && record->second.kind != ENT_NONE;
    m_mapNodeHandle[++m_nNodeHandleID] = {node, isWidget};
    if (isWidget) {
        // Only the newest handle carries the mark, so a record needs to remember just one. An
        // older handle still works, by the slower lookup.
        unmarkHandle(record->second);
        record->second.handle = m_nNodeHandleID;
    }
    return m_nNodeHandleID;
}

uint32_t CppLua::RegisterNodeHandle(engine::Action* action) {
    m_mapNodeHandle[++m_nNodeHandleID] = {action};
    m_actions[m_nNodeHandleID] = action;
    return m_nNodeHandleID;
}

engine::Object* CppLua::GetNodeHandleID(uint32_t handle) const {
    auto found = m_mapNodeHandle.find(handle);
    if (found == m_mapNodeHandle.end()) return nullptr;
    // A widget without references is being destroyed, and must not be held again.
    return found->second.object->getReferenceCount() > 0 ? found->second.object : nullptr;
}

engine::Node* CppLua::findWidget(uint32_t handle) const {
    auto found = m_mapNodeHandle.find(handle);
    if (found == m_mapNodeHandle.end()) return nullptr;
    const auto [object, isWidget] = found->second;
    if (object->getReferenceCount() <= 0) return nullptr;
    // Only the overload for nodes sets the mark, so the static_cast holds without a test.
    return isWidget ? static_cast<engine::Node*>(object) : cast<engine::Node>(object);
}

void CppLua::unmarkHandle(const NodeRecord& record) {
    auto found = m_mapNodeHandle.find(record.handle);
    if (found != m_mapNodeHandle.end()) found->second.isWidget = false;
}

bool CppLua::IsHandleOf(uint32_t handle, const engine::Object* node) const {
    auto found = m_mapNodeHandle.find(handle);
    return found != m_mapNodeHandle.end() && found->second.object == node;
}

void CppLua::DeleterNodeHodeHandle(uint32_t handle) {
    if (handle == 0) return;
    // The pointer goes before the reference, whose release may destroy the action.
    m_mapNodeHandle.erase(handle);
    m_actions.erase(handle);
    // Taken out before the call, so the function runs at most once even if the script gives up the
    // same handle again. Without a link to the map server it is dropped without running.
    auto function = m_mapCloseLua.extract(handle);
    if (function.empty() || !c_tcp_client::getSingleton()->is_connected()) return;
    if (ClientState::getInstance().getLinkState() != LinkState::mapServer) return;
    LuaControl::GetInstance()->CallFunc(function.mapped(), "");
}

void CppLua::AddCloseLua(uint32_t handle, const std::string& function) {
    if (handle != 0) m_mapCloseLua[handle] = function;
}

// Keys.

// Answers the registered address, not the key: a phone keeps a tag in an address's top byte, which keys lack.
engine::Object* CppLua::findByKey(int64_t key) const {
    // The number is hashed and compared but not followed, so it may be stale. A widget registered
    // at 0xB400007A12345678 is found by 0x7A12345678, as both have the same key.
    auto found = m_nodes.find(reinterpret_cast<const engine::Object*>(static_cast<uintptr_t>(key)));
    if (found == m_nodes.end() || found->second.kind == ENT_NONE) return nullptr;
    return const_cast<engine::Object*>(found->first);
}

// What is kept of a widget.

const CppLua::NodeRecord* CppLua::getRecord(const engine::Object* node) const {
    return base::findIn(m_nodes, node);
}

void CppLua::SetNodeType(engine::Object* node, ENodeType kind, WidgetIdentity* identity) {
    NodeRecord& record = m_nodes[node];
    record.kind = kind;
    // The handle outlives the kind, but without the mark findWidget() looks at the record again
    // and answers null.
    if (kind == ENT_NONE) unmarkHandle(record);
    if (identity) record.identity = identity;
}

ENodeType CppLua::GetNodeType(const engine::Object* node) const {
    const NodeRecord* record = getRecord(node);
    return record ? record->kind : ENT_NONE;
}

// Objects without a record count as ENT_NONE, so a question for that kind is refused instead of
// matching all of them.
bool CppLua::IsTrueNodeType(const engine::Object* node, ENodeType kind) const {
    return kind != ENT_NONE && GetNodeType(node) == kind;
}

void CppLua::ClearNodeValueType(const engine::Object* node) {
    const auto record = m_nodes.extract(node);
    if (!record) return;
    // A mark left behind would let findWidget() return a pointer that has no record any more.
    unmarkHandle(record.mapped());
    if (record.mapped().isBound) forgetBindings(node);
}

int64_t CppLua::GetNodeValue(const engine::Object* node) const {
    const NodeRecord* record = getRecord(node);
    return record ? record->value : 0;
}

std::string CppLua::GetNodeString(const engine::Object* node) const {
    const NodeRecord* record = getRecord(node);
    return record ? record->text : "";
}

// Where widgets belong.

sNodeRootInfo CppLua::GetNodeRootInfo(const engine::Object* node) const {
    const NodeRecord* record = getRecord(node);
    if (!record || !record->identity) return {};
    const WidgetIdentity& widget = *record->identity;
    return {widget.getRootLayerName(), widget.getNodeName(), widget.getRootLayerID(), widget.getWndTag(),
            widget.getThisHandleID()};
}

void CppLua::SetNodeRootInfo(engine::Object* node, const std::string& window, const std::string& path,
                             int windowId) {
    const NodeRecord* record = getRecord(node);
    if (!record || !record->identity) return;
    record->identity->setRootLayerName(window);
    record->identity->setNodeName(path);
    record->identity->setRootLayerID(windowId);
}

void CppLua::AddNodeInfo(int windowId, const std::string& path, engine::Node* node) {
    if (QXLayer* window = GetUsedLayerWithID(windowId)) window->AddNodeInfo(path, node);
}

void CppLua::DelNodeInfo(int windowId, const std::string& path, engine::Node* node) {
    QXLayer* window = GetUsedLayerWithID(windowId);
    if (!window) return;
    if (!node) {
        UnRegistTimeWithLayer(window);
    } else if (const int handle = GetNodeRootInfo(node).thisHandleID) {
        // Reached only with a handle other than 0, as 0 would end the timers registered for no
        // node.
        UnRegistTimeWithNode(window, static_cast<uint32_t>(handle));
    }
    window->DelNodeInfo(path, node);
}

engine::Node* CppLua::GetNode(const std::string& window, const std::string& path) const {
    QXLayer* layer = GetUsedLayer(window);
    if (path.empty()) return layer;
    // A known window's answer is final, even null; the search through all windows is for unknown
    // names only.
    if (layer) return layer->GetNodeByName(path);
    for (const auto& [id, other] : m_mapLayerData) {
        if (engine::Node* node = other->GetNodeByName(path)) return node;
    }
    return nullptr;
}

// Goes by the window's name, not its number, so it finds the window that holds the name now.
QXLayer* CppLua::getWindow(const engine::Object* node) const {
    const NodeRecord* record = getRecord(node);
    return record && record->identity ? GetUsedLayer(record->identity->getRootLayerName()) : nullptr;
}

// Boxes to type in.

void CppLua::AddEditBox(QXEditBox* box) {
    if (box) m_mapEditBox.try_emplace(box);
}

void CppLua::ClearEditBox(QXEditBox* box) {
    auto found = m_mapEditBox.find(box);
    if (found != m_mapEditBox.end()) found->second.clear();
}

void CppLua::AddEditBoxEntry(QXEditBox* box, const std::string& key, const std::string& value) {
    if (box) m_mapEditBox[box][key] = value;
}

const std::map<std::string, std::string>* CppLua::GetEditBoxTranslateEntry(QXEditBox* box) const {
    return base::findIn(m_mapEditBox, box);
}

// Windows.

uint32_t CppLua::GetNewUsedID() {
    // The first number is 101. After 9,999,999 comes 200, so 101 to 199 are given out only once
    // until ClearAllData().
    return m_nUsedLayerID = m_nUsedLayerID < lastWindow ? m_nUsedLayerID + 1 : windowsAgain;
}

// A name already in use passes to the new window, while the old one can still be found by its
// number.
void CppLua::AddLayerData(const std::string& name, QXLayer* window, int id) {
    m_mapLayerName[name] = id;
    m_mapLayerData[id] = window;
}

void CppLua::DelLayerNode(int id) {
    if (id == 0) return;
    // The name may have passed on: if 101 and then 102 were opened under one name, removing 101
    // finds no entry and leaves the name and its events to 102.
    auto name = std::find_if(m_mapLayerName.begin(), m_mapLayerName.end(),
                             [&](auto& entry) { return entry.second == id; });
    if (name != m_mapLayerName.end()) {
        LuaEventManage::getInstance().Unregister(name->first);
        m_mapLayerName.erase(name);
    }
    auto found = m_mapLayerData.find(id);
    if (found == m_mapLayerData.end()) return;
    QXLayer* window = found->second;
    widgets::game().onWindowDeleted(window);
    UnRegistTimeWithLayer(window);
    const uint32_t handle = window->getThisHandleID();
    // UnRegistTimeWithLayer() only marks timers that are already running. Waiting ones can be
    // erased at once, because DoTimeEvent() isn't walking this list when it calls scripts.
    std::erase_if(m_vecAddTimeEvent, [&](const sTimeFucEvent& timer) { return timer.window == handle; });
    auto skill = std::find(m_vecSkillLayer.begin(), m_vecSkillLayer.end(), window);
    if (skill != m_vecSkillLayer.end()) m_vecSkillLayer.erase(skill);
    forgetBindingsOf(window);
    // The iterator was taken before the calls above, so none of them may remove this entry.
    m_mapLayerData.erase(found);
}

QXLayer* CppLua::GetUsedLayer(const std::string& name) const {
    return GetUsedLayerWithID(GetUsedLayerID(name));
}

int CppLua::GetUsedLayerID(const std::string& name) const {
    auto found = m_mapLayerName.find(name);
    return name.empty() || found == m_mapLayerName.end() ? 0 : found->second;
}

QXLayer* CppLua::GetUsedLayerWithID(int id) const {
    auto found = m_mapLayerData.find(id);
    return id <= 0 || found == m_mapLayerData.end() ? nullptr : found->second;
}

void CppLua::OpenShowLayer(const std::string& name) {
    if (QXLayer* window = GetUsedLayer(name)) window->FlashOpen();
}

QXLayer* openScriptWindow(const std::string& name) {
    CppLua& lua = CppLua::getInstance();
    QXLayer* window = QXLayer::create(true);
    const int id = static_cast<int>(lua.GetNewUsedID());
    window->SetOpenStyle(1);
    window->SetLayerNameAndID(name, id);
    window->setVisible(false);
    window->setTag(id);
    widgets::Windows::getInstance().add(window, name);
    // Has to come before the script is told the number, so that its calls can find the window.
    lua.AddLayerData(name, window, id);
    LuaControl::GetInstance()->CallFunc("QX_setCurLuaGlobal", "%s%i", "AttachPartent", id);
    return window;
}

void G_LoadLuaFileForce(const std::string& window, const std::string& a, const std::string& b,
                        const std::string& script) {
    if (window.empty()) return;
    openScriptWindow(window);
    LuaControl::GetInstance()->ToExeFile("Script/" + script + ".lua");
    // For the window Bag and the script bag/main, Script/bag/main.lua has run by now and Bag.main
    // gets the two texts.
    LuaControl::GetInstance()->CallFunc(window + ".main", "%s%s", a, b);
    // Looks the window up by name again, so nothing happens if the script has closed it in the
    // meantime.
    CppLua::getInstance().OpenShowLayer(window);
}

void G_CloseLuaFile(const std::string& window) {
    QXLayer* layer = CppLua::getInstance().GetUsedLayer(window);
    // While IsPlayFlash() is true the request is dropped, not kept for later.
    if (layer && !layer->IsPlayFlash()) layer->TrueClose();
}
