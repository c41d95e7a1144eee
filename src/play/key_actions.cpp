// The keyboard: which keys are bound to what, and the things that keys can do.
#include "base/settings.h"
#include "config/string_mgr.h"
#include "engine/log.h"
#include "engine/touch.h"
#include "item/exchange_business_mgr.h"
#include "item/ground_item_manager.h"
#include "item/package_manager.h"
#include "item/stall_mgr.h"
#include "lua/script.h"
#include "map/map_manager.h"
#include "role/occupation.h"
#include "role/role_manager.h"
#include "skill/auto_game_set_mgr.h"
#include "social/chat_mgr.h"
#include "social/social_mgr.h"
#include "social/team_mgr.h"
#include "widgets/dialogs/tips.h"
#include "widgets/windows.h"

namespace {

enum Text : int { notOpenYet = 13328, noKey = 13367 };

// Function 3 with slot 0 becomes "KeyFun_3_0_Value". Loading and saving both go through this name,
// so a change to its form would lose the bindings already stored.
std::string settingOf(int function, size_t slot) {
    return engine::format("KeyFun_%d_%zu_Value", function, slot);
}

// Zero marks an empty slot, so it never counts as held, even though a slot may contain it.
bool holds(const std::array<uint32_t, 3>& keys, uint32_t code) {
    return code != 0 && std::find(keys.begin(), keys.end(), code) != keys.end();
}

// The own role, unless it sits, keeps a stall or trades.
LocalPlayer* freePlayer() {
    LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    return player && !isSeatedOrTrading(*player) ? player : nullptr;
}

// Gives 0 both when nothing is selected and when the selection isn't a player, so callers need
// just one test.
int64_t selectedPlayer() {
    const Role* role = RoleManager::getInstance().findSelectedRole();
    return role && role->IsPlayer() ? role->getID() : 0;
}

// The keys of a desktop. What they do is the scripts' affair, who know them by their place here, from 1.
void addUsualKeys(AutoGameSetMgr& settings) {
    // The order is the numbering: the space bar is 1, '1' is 2 and 'q' is 6. The number also goes
    // into the setting's name, so a new key belongs at the end; put in the middle, it would shift
    // the scripts' numbers and the saved bindings.
    constexpr std::pair<char, const char*> keys[] = {
        {' ', "攻击"},   {'1', "技能一"}, {'2', "技能二"}, {'3', "技能三"}, {'4', "技能四"}, {'q', "药品一"},
        {'w', "药品二"}, {'e', "拾取"},   {'x', "换目标"}, {'z', "挂机"},   {'r', "骑马"},   {'y', "聊天"},
        {'c', "角色"},   {'b', "背包"},   {'k', "技能"},   {'m', "地图"},   {'t', "队伍"},   {'f', "好友"},
        {'g', "帮会"},   {'l', "邮件"},   {'o', "设置"},   {'\r', "发言"}};
    int function = 0;
    // No C++ action stands behind these, so DoOldFun does nothing for them; DoKeyFunc reaches them
    // through the script.
    for (auto [key, name] : keys) settings.AddKeyData(++function, name, nullptr, key, 0, 0);
}

}  // namespace

// Bindings.

uint32_t AutoGameSetMgr::GetKeyValue(char character, uint32_t modifier1, uint32_t modifier2) {
    // Capitals are folded to lower case, so 'Q' and 'q' share the code 113. The modifiers sit
    // above the character's byte: 'a' with a modifier2 of 1 gives 65536 + 97 = 65633.
    if (character >= 'A' && character <= 'Z') character += 'a' - 'A';
    return (modifier2 << 16) + (modifier1 << 8) + static_cast<int8_t>(character);
}

void AutoGameSetMgr::AddKeyData(int function, const std::string& name, sMyKeySet::Action action,
                                uint32_t key0, uint32_t key1, uint32_t key2) {
    sMyKeySet& added = m_vecKeySet.emplace_back(sMyKeySet{function, name, action, {}, {key0, key1, key2}});
    for (size_t slot = 0; slot < added.uKey.size(); ++slot) {
        // A saved key wins over the default, slot by slot.
        const uint32_t key =
            AutoGameCfg::getInstance().getInt(m_strSection, settingOf(function, slot), added.uDefKey[slot]);
        added.uKey[slot] = key;
        // DoKeyFunc ignores codes missing from this map, so a filled slot has to be entered here
        // as well.
        if (key != 0) m_mapKeyFunc[key] = action;
    }
}

// Positions count from 1 here but from 0 in ChangeKeyResult. The position also stands for the
// function's number in the setting's name, so the two must agree, as they do after addUsualKeys.
// The key map isn't touched: a key that was unbound before is ignored until ResetQuickKey runs.
void AutoGameSetMgr::SaveNewKeyData(int position, uint32_t key0, uint32_t key1, uint32_t key2) {
    if (position < 1 || position > std::ssize(m_vecKeySet)) return;
    auto& keys = m_vecKeySet[position - 1].uKey;
    keys = {key0, key1, key2};
    for (size_t slot = 0; slot < keys.size(); ++slot) {
        AutoGameCfg::getInstance().setInt(m_strSection, settingOf(position, slot), keys[slot]);
    }
}

// Changes the table in memory without saving it, and takes the new keys away from the other
// functions, so that none of them serves two. Giving 'q' to the first function empties that slot
// of function 6. True means that some slot changed.
bool AutoGameSetMgr::ChangeKeyResult(int index, uint32_t key0, uint32_t key1, uint32_t key2) {
    if (index < 0 || index >= std::ssize(m_vecKeySet)) return false;
    const std::array keys{key0, key1, key2};
    bool changed = std::exchange(m_vecKeySet[index].uKey, keys) != keys;
    for (sMyKeySet& other : m_vecKeySet) {
        // Without this the function would lose the keys it has just been given.
        if (&other == &m_vecKeySet[index]) continue;
        for (uint32_t& key : other.uKey) {
            if (!holds(keys, key)) continue;
            key = 0;
            changed = true;
        }
    }
    return changed;
}

void AutoGameSetMgr::ResetQuickKey() {
    m_mapKeyFunc.clear();
    for (const sMyKeySet& function : m_vecKeySet) {
        for (uint32_t key : function.uKey) {
            // emplace keeps the first function that claims a key, in line with DoKeyFunc, where
            // the first one in the table wins.
            if (key != 0) m_mapKeyFunc.emplace(key, function.pFun);
        }
    }
}

// The pointer leads into the table, and AddKeyData may move the entries, so it mustn't be kept
// beyond such a call. An unknown number gives null.
const sMyKeySet* AutoGameSetMgr::GetOneKeyData(int function) const {
    auto found = std::find_if(m_vecKeySet.begin(), m_vecKeySet.end(),
                              [&](const sMyKeySet& known) { return known.iFunID == function; });
    return found == m_vecKeySet.end() ? nullptr : &*found;
}

// Presses.

void AutoGameSetMgr::listenToKeys(engine::Node& scene) {
    engine::KeyListener* listener = engine::KeyListener::create();
    listener->struck = [](const engine::KeyStroke& key) {
        const uint32_t held =
            (key.shift ? shiftKey : 0) | (key.control ? controlKey : 0) | (key.alt ? altKey : 0);
        // Reading a role's settings empties the table.
        if (getInstance().m_vecKeySet.empty()) addUsualKeys(getInstance());
        // The held keys go in as modifier2 and so land in the upper half of the code, where
        // GetKeyString looks for them.
        getInstance().DoKeyFunc(key.character, 0, held);
    };
    scene.addKeyListener(listener);
}

void AutoGameSetMgr::DoKeyFunc(char character, uint32_t modifier1, uint32_t modifier2) {
    const uint32_t code = GetKeyValue(character, modifier1, modifier2);
    if (!m_mapKeyFunc.contains(code)) return;
    for (const sMyKeySet& function : m_vecKeySet) {
        if (!holds(function.uKey, code)) continue;
        // A press doesn't call pFun: the script gets the number, 6 for an unchanged 'q'. DoOldFun
        // is the way from a number to the C++ action.
        LuaControl::GetInstance()->CallFunc("QuickKeyTab.DoQuickKey", "%i", function.iFunID);
        return;
    }
}

void AutoGameSetMgr::DoOldFun(int function) {
    const sMyKeySet* found = GetOneKeyData(function);
    if (found && found->pFun) (this->*found->pFun)();
}

// Names.

std::string AutoGameSetMgr::GetKeyString(uint32_t code) const {
    std::string text;
    // The upper half keeps its place when it is looked up: 0x10061 is split into 0x10000 and 0x61.
    // A part without a name is left out, and the "no key" text appears only if neither has one.
    for (uint32_t part : {code & 0xffff0000, code & 0xffff}) {
        auto name = m_mapKeyName.find(part);
        if (part != 0 && name != m_mapKeyName.end()) text += (text.empty() ? "" : " + ") + name->second;
    }
    return text.empty() ? config::text(noKey) : text;
}

std::string AutoGameSetMgr::GetAllKeyString(int function) const {
    const sMyKeySet* found = GetOneKeyData(function);
    return found ? GetAllKeyString2(found->uKey[0], found->uKey[1], found->uKey[2]) : config::text(noKey);
}

std::string AutoGameSetMgr::GetAllKeyString2(uint32_t key0, uint32_t key1, uint32_t key2) const {
    std::string text;
    for (uint32_t key : {key0, key1, key2}) {
        if (key != 0) text += (text.empty() ? "" : " / ") + GetKeyString(key);
    }
    return text.empty() ? config::text(noKey) : text;
}

// Actions.

void AutoGameSetMgr::tellNotOpenYet(int nameText) {
    showTip(config::text(nameText) + " " + config::text(notOpenYet));
}

void AutoGameSetMgr::Key_LookRoleAction() {
    showTip(notOpenYet);
}

void AutoGameSetMgr::Key_TeamQuest() {
    const int64_t id = selectedPlayer();
    if (id != 0 && freePlayer()) TeamMgr::getInstance().MakeTeammate(id, "");
}

void AutoGameSetMgr::Key_GetOutTeam() {
    const Role* role = RoleManager::getInstance().findSelectedRole();
    if (role && TeamMgr::getInstance().isLeader()) TeamMgr::getInstance().KickMember(role->getID());
}

void AutoGameSetMgr::Key_AddFriend() {
    const int64_t id = selectedPlayer();
    if (id != 0 && freePlayer()) SocialMgr::getInstance().onAddFriend(id, "");
}

// With the selected player, or the one straight ahead.
void AutoGameSetMgr::Key_WantTread() {
    const LocalPlayer* player = freePlayer();
    if (!player) return;
    int64_t id = selectedPlayer();
    if (id == 0) {
        // With no player selected, whoever stands at the point the own role faces is taken
        // instead.
        const auto ahead =
            MapManager::getInstance().getPostionForDir(player->getPosition(), player->getRoleDir());
        id = RoleManager::getInstance().pickRole(ahead, PICK_PLAYER, false);
    }
    // The own role can be the selected one, and nobody can trade with himself.
    if (id >= 1 && id != player->getID()) ExchangeBusinessMgr::getInstance().InvitePlayerExchange(id);
}

void AutoGameSetMgr::Key_BackLogin() {
    ChatMgr::getInstance().BackLoginAsk();
}

void AutoGameSetMgr::Key_ExitGame() {
    StringMgr::getInstance().ExitGameAskEx();
}

void AutoGameSetMgr::Key_Skill_HongLvDu() {
    // Anything but 1 counts as off, so the first press on an unset switch turns it on.
    SetAutoGameFunEvent(GameSwitch::autoPoison, switchOr0(GameSwitch::autoPoison) == 1 ? 0 : 1);
}

void AutoGameSetMgr::Key_Ride() {
    const LocalPlayer* player = freePlayer();
    if (!player || StallMgr::getInstance().IsBeginStalling()) return;
    // An empty mount slot ends both cases, getting off as well as getting on.
    if (!PackageManager::getInstance().getItemWithConIndex(EICT_Equip, EquipPos::mount)) return;
    RoleManager& roles = RoleManager::getInstance();
    if (player->isRider()) {
        roles.sendUnRideMsg();
    } else {
        roles.sendRideMsg();
    }
}

void AutoGameSetMgr::Key_RoleAttackMode() {
    RoleManager& roles = RoleManager::getInstance();
    // -1 means that the mode hasn't been read yet. The role's attribute gives the starting point
    // once; after that the count goes on from the member.
    if (m_iPKMode == -1) {
        if (!roles.getLocalPlayer()) return;
        m_iPKMode = static_cast<int>(roles.getLocalPlayer()->getAttribute(Attribute::battleMode));
    }
    // Steps through the modes in a ring: after count - 1 comes 0.
    m_iPKMode = m_iPKMode < BattleMode::count - 1 ? m_iPKMode + 1 : 0;
    roles.SetBattleMode(m_iPKMode);
}

void AutoGameSetMgr::Key_RoleTalkMode() {
    ChatMgr::getInstance().ChangeToNextChannel();
}

void AutoGameSetMgr::Key_TakeItem() {
    GroundItemManager::getInstance().updatePos();
}

void AutoGameSetMgr::Key_PetRest() {
    net::send(ID_COMMAND_Skill_C_PetRest);
}

void AutoGameSetMgr::Key_ShowGridLine() {
    const bool show = !MapManager::getInstance().isShowLine();
    MapManager::getInstance().ShowLine(show);
    widgets::Windows::getInstance().showVersion(show);
}
