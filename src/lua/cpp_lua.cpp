/*
 * Keeps the tables through which scripts reach native widgets: handles for nodes and actions,
 * records of type, value and identity, and windows by name and ID. A name leads to an ID and the
 * ID to the window, so most window lookups pass through both tables. Opening a script's window
 * enters it in them before the script runs; DelLayerNode takes it out again together with its
 * listeners and timers. Init empties everything, so it belongs before the first registration.
 */
#include "lua/cpp_lua.h"

#include "base/deployment.h"
#include "login/client_state.h"
#include "lua/event_manage.h"
#include "lua/functions.h"
#include "net/tcp_client.h"
#include "proto/Game_Other.pb.h"
#include "widgets/qx_layer.h"
#include "world/world.h"

namespace {

// Handles begin above the highest window ID, 9,999,999, so the two ranges don't overlap.
constexpr uint32_t handlesStart = 20'000'000;
constexpr uint32_t windowsStart = 100;
constexpr uint32_t lastWindow = 9'999'999;
constexpr uint32_t windowsAgain = 200;  // after the last one

}  // namespace

CppLua* CppLua::m_pObject = nullptr;

CppLua& CppLua::getInstance() {
    if (!m_pObject) m_pObject = new CppLua;
    return *m_pObject;
}

void CppLua::destroyInstance() {
    // The pointer is already null while the destructor runs; the next getInstance makes a new
    // object.
    delete std::exchange(m_pObject, nullptr);
}

CppLua::CppLua() : m_lastHandle(handlesStart), m_lastWindowId(windowsStart) {
    LuaControl::GetInstance()->SetDecryptKey(base::deployment().scriptKey);
}

// Clearing comes before the registrations, so that nothing they enter in these tables is wiped
// again.
void CppLua::Init() {
    m_points.reserve(512);
    ReadWordLenthData();
    ClearAllData();
    RegisterLuaTools();
    RegistLuaLumethUI();
    RegistLuaLumethLogic();
    RegistLuaData();
}

// Both counters start over, so a number kept from before may later name another object. Close
// functions are dropped without being called, and the listeners in LuaEventManage stay.
void CppLua::ClearAllData() {
    m_nodes.clear();
    m_handles.clear();
    m_actions.clear();
    m_closeFunctions.clear();
    m_lastHandle = handlesStart;
    m_windowIds.clear();
    m_windows.clear();
    m_lastWindowId = windowsStart;
    m_skillWindows.clear();
    m_timers.clear();
    m_newTimers.clear();
    m_timersMarked = false;
    m_editBoxes.clear();
    m_touchPoint = {};
    m_newLuaTip = false;
    m_npcTypeId = m_npcId = 0;
}

void CppLua::DoEvent(float seconds) {
    DoTimeEvent(seconds);
}

// Handles.

uint32_t CppLua::RegisterNodeHandle(engine::Node* node) {
    // The counter rises first, so the first handle is 20,000,001, and 0 can stand for no handle.
    // Registering a node twice gives it two handles.
    m_handles[++m_lastHandle] = node;
    return m_lastHandle;
}

uint32_t CppLua::RegisterNodeHandle(engine::Action* action) {
    // An action stands in both tables under one number, and DeleterNodeHodeHandle must take it out
    // of both.
    m_handles[++m_lastHandle] = action;
    m_actions[m_lastHandle] = action;
    return m_lastHandle;
}

engine::Object* CppLua::GetNodeHandleID(uint32_t handle) const {
    auto found = m_handles.find(handle);
    return found == m_handles.end() ? nullptr : found->second;
}

void CppLua::DeleterNodeHodeHandle(uint32_t handle) {
    if (handle == 0) return;
    m_handles.erase(handle);
    m_actions.erase(handle);
    // The close function leaves the table before it is called, so a script that deletes the same
    // handle again from within doesn't start it twice. It is dropped even if it can't run: the
    // call needs a connection and the link state mapServer.
    auto function = m_closeFunctions.extract(handle);
    if (function.empty() || !c_tcp_client::getSingleton()->is_connected()) return;
    if (ClientState::getInstance().m_nLinkState != LinkState::mapServer) return;
    LuaControl::GetInstance()->CallFunc(function.mapped(), "");
}

void CppLua::AddCloseLua(uint32_t handle, const std::string& function) {
    if (handle != 0) m_closeFunctions[handle] = function;
}

// What is kept of a widget.

const CppLua::NodeRecord* CppLua::getRecord(const engine::Object* node) const {
    auto found = m_nodes.find(node);
    return found == m_nodes.end() ? nullptr : &found->second;
}

// Makes the record if there is none. A null identity keeps the earlier one, so a widget can change
// its type without losing where it belongs.
void CppLua::SetNodeType(engine::Object* node, ENodeType kind, WidgetIdentity* identity) {
    NodeRecord& record = m_nodes[node];
    record.kind = kind;
    if (identity) record.identity = identity;
}

ENodeType CppLua::GetNodeType(const engine::Object* node) const {
    const NodeRecord* record = getRecord(node);
    return record ? record->kind : ENT_NONE;
}

bool CppLua::IsTrueNodeType(const engine::Object* node, ENodeType kind) const {
    // A widget without a record reports ENT_NONE; asking for that type is still answered with
    // false.
    return kind != ENT_NONE && GetNodeType(node) == kind;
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
    // Unlike SetNodeType this makes no record: a widget without an identity is passed over, so the
    // identity has to be set first. Tag and handle stay as they are.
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
    // Without a node all timers of the window go; with one, only those under its handle, and none
    // if the handle is 0.
    if (!node) {
        UnRegistTimeWithLayer(window);
    } else if (const int handle = GetNodeRootInfo(node).thisHandleID) {
        UnRegistTimeWithNode(window, static_cast<uint32_t>(handle));
    }
    window->DelNodeInfo(path, node);
}

// An empty path means the window itself, null if it isn't known. A known window is searched alone;
// only if the name leads to none are all windows searched, and the first hit counts.
engine::Node* CppLua::GetNode(const std::string& window, const std::string& path) const {
    QXLayer* layer = GetUsedLayer(window);
    if (path.empty()) return layer;
    if (layer) return layer->GetNodeByName(path);
    for (const auto& [id, other] : m_windows) {
        if (engine::Node* node = other->GetNodeByName(path)) return node;
    }
    return nullptr;
}

QXLayer* CppLua::getWindow(const engine::Object* node) const {
    const NodeRecord* record = getRecord(node);
    // Goes by the window's name and not its ID, so after a second window took the name, that one
    // is returned.
    return record && record->identity ? GetUsedLayer(record->identity->getRootLayerName()) : nullptr;
}

// Boxes to type in.

void CppLua::AddEditBox(QXEditBox* box) {
    // A box that is already known keeps its entries.
    if (box) m_editBoxes.try_emplace(box);
}

void CppLua::ClearEditBox(QXEditBox* box) {
    auto found = m_editBoxes.find(box);
    // Empties the entries but keeps the box, so GetEditBoxTranslateEntry then returns an empty map
    // and not null.
    if (found != m_editBoxes.end()) found->second.clear();
}

void CppLua::AddEditBoxEntry(QXEditBox* box, const std::string& key, const std::string& value) {
    // Adds the box too if it is missing, and a repeated key takes the new value.
    if (box) m_editBoxes[box][key] = value;
}

const std::map<std::string, std::string>* CppLua::GetEditBoxTranslateEntry(QXEditBox* box) const {
    auto found = m_editBoxes.find(box);
    return found == m_editBoxes.end() ? nullptr : &found->second;
}

// Windows.

uint32_t CppLua::GetNewUsedID() {
    // Counts 101, 102 and so on up to 9,999,999, then goes on with 200; the numbers 101 to 199 are
    // not given out again until ClearAllData.
    return m_lastWindowId = m_lastWindowId < lastWindow ? m_lastWindowId + 1 : windowsAgain;
}

// A name used again moves to the new ID, while the older window stays reachable by its own: after
// 101 and then 102 under one name, the name gives 102.
void CppLua::AddLayerData(const std::string& name, QXLayer* window, int id) {
    m_windowIds[name] = id;
    m_windows[id] = window;
}

// Clears whatever refers to the window before its entry goes, but doesn't delete the window
// itself. If its name has meanwhile moved to a newer ID, no name is found here, and the newer
// window keeps its listeners.
void CppLua::DelLayerNode(int id) {
    if (id == 0) return;
    auto name =
        std::find_if(m_windowIds.begin(), m_windowIds.end(), [&](auto& entry) { return entry.second == id; });
    if (name != m_windowIds.end()) {
        LuaEventManage::getInstance().Unregister(name->first);
        m_windowIds.erase(name);
    }
    auto found = m_windows.find(id);
    if (found == m_windows.end()) return;
    QXLayer* window = found->second;
    UnRegistTimeWithLayer(window);
    // New timers sit in a list of their own and hold the window's pointer, so they are swept as
    // well.
    std::erase_if(m_newTimers, [&](const sTimeFucEvent& timer) { return timer.pLayer == window; });
    auto skill = std::find(m_skillWindows.begin(), m_skillWindows.end(), window);
    if (skill != m_skillWindows.end()) m_skillWindows.erase(skill);
    m_windows.erase(found);
}

QXLayer* CppLua::GetUsedLayer(const std::string& name) const {
    return GetUsedLayerWithID(GetUsedLayerID(name));
}

// Returns 0 for an empty or unknown name. GetUsedLayerWithID answers null to 0, so the two can be
// chained without a check.
int CppLua::GetUsedLayerID(const std::string& name) const {
    auto found = m_windowIds.find(name);
    return name.empty() || found == m_windowIds.end() ? 0 : found->second;
}

QXLayer* CppLua::GetUsedLayerWithID(int id) const {
    auto found = m_windows.find(id);
    return id <= 0 || found == m_windows.end() ? nullptr : found->second;
}

void CppLua::OpenShowLayer(const std::string& name) {
    if (QXLayer* window = GetUsedLayer(name)) window->FlashOpen();
}

// The window is named, numbered and entered in the tables before the script side hears of its ID,
// so calls from there can already find it. It stays hidden here; opening it is left to the caller.
QXLayer* openScriptWindow(const std::string& name) {
    CppLua& lua = CppLua::getInstance();
    QXLayer* window = QXLayer::create(true);
    const int id = static_cast<int>(lua.GetNewUsedID());
    window->SetOpenStyle(1);
    window->SetLayerNameAndID(name, id);
    window->setVisible(false);
    window->setTag(id);
    World::getInstance().AddOtherPopLayer(window, name);
    lua.AddLayerData(name, window, id);
    LuaControl::GetInstance()->CallFunc("QX_setCurLuaGlobal", "%s%i", "AttachPartent", id);
    return window;
}

// The window has to exist before the script runs, and the file has to run before its main is
// called. With window "Bag" and script "ui/bag" it runs Script/ui/bag.lua and then Bag.main, so
// the file must define that function. The window is looked up anew by name at the end, so one that
// main has removed from the tables isn't opened.
void G_LoadLuaFileForce(const std::string& window, const std::string& a, const std::string& b,
                        const std::string& script) {
    if (window.empty()) return;
    openScriptWindow(window);
    LuaControl::GetInstance()->ToExeFile("Script/" + script + ".lua");
    LuaControl::GetInstance()->CallFunc(window + ".main", "%s%s", a, b);
    CppLua::getInstance().OpenShowLayer(window);
}

void G_CloseLuaFile(const std::string& window) {
    QXLayer* layer = CppLua::getInstance().GetUsedLayer(window);
    // While the window's flash plays the request is dropped, not put off; the caller has to ask
    // again.
    if (layer && !layer->IsPlayFlash()) layer->TrueClose();
}
