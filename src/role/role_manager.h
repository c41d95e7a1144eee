// All creatures of the current map, by their id, and the player's own role: who is there, who is touched, who
// may be attacked. Creatures that leave are reset and wait in a pool for their next use, so others remember a
// creature by its id, never by its pointer.
#pragma once

#include <array>
#include <deque>
#include <map>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

#include "net/messages.h"
#include "role/local_player.h"

class Gather;
class LocalPickPet;
class Monster;
class NPC;
class PickPet;
class RoleProxy;
struct CreatureInfo;

// What a touch may mean. Of several touched creatures the one of the lowest class counts.
enum ePickRoleType : int {
    PICK_UNKNOWN = -1,
    PICK_NPC,
    PICK_STALL,
    PICK_PLAYER,
    PICK_MONSTER,
    PICK_GATHER,
    PICK_PROXY,
    PICK_BEST,
};

// Whom the player's blows may hit: the values of Attribute::battleMode.
namespace BattleMode {
enum Id : int { peace, guild, all, team, goodAndEvil, camp, couple, alliance, count };
}

// The badge of a VIP level, beside the name.
struct VipPicData {
    std::string picture;
    int x = 0, y = 0;
};

// An effect that the server has put on a role, kept for the times when the role comes into view.
struct RoleEffectData {
    int64_t roleId = 0;
    int64_t effectId = 0;
    engine::Vec2 offset;
    float period = 0, remaining = 0;  // seconds
    int count = 0;                    // periods left; it lasts for ever with 0 or less
};

class RoleManager {
public:
    using Roles = std::map<int64_t, engine::Ref<Role>>;
    using CreatureInfo = ::CreatureInfo;

    // The sheets of one thing that players wear, for men and for women.
    struct DisplayData {
        std::string AnimFile, FamelAnimFile, ShadowAnimFile, FamelShadowAnimFile;
        engine::Color3 color = engine::white;
        int specialEffectId = -1;
        int issplited = 0;
        int hue = 0;
    };

    static RoleManager& getInstance();

    // Starting and stopping. The own role is there from `init` to `destory`; its id may be given later.
    void init(int64_t playerId = 0);
    void destory();
    void freeAll();
    void clearAllRemote(bool all = true);  // otherwise those stay that are kept across a change of maps
    void clearAllRemotePlayer();
    LocalPlayer* getLocalPlayer() const { return m_pLocalPlayer; }  // null outside the world
    LocalPickPet* getLocalPickPet() const { return m_pLocalPickPet; }
    int64_t getLocalPlayerID() const { return m_pLocalPlayer ? m_pLocalPlayer->getID() : 0; }

    // Pools. A taken creature must be added in the same frame; its RemoveFromCache gives it back.
    Player* newPlayer();
    NPC* newNPC();
    Monster* newMonster();
    PickPet* newPickPet();
    Gather* newGather();
    RoleProxy* newRoleProxy();
    void removePlayer(Player* player);
    void removeNPC(NPC* npc);
    void removeMonster(Monster* monster);
    void removePickPet(PickPet* pet);
    void removeGather(Gather* gather);
    void removeRoleProxy(RoleProxy* proxy);

    // Coming and going. A proxy stands for a creature of which only moves are known.
    void AddRole(Role* role);
    void addProxy(Role* proxy);
    void freeRole(int64_t id);
    void DelRoleForRomote(int64_t id);  // leaves the targets as they are
    void releaseProxy(int64_t id);

    // Finding by id: the own role, then the others, then (only `findRole`) the proxies. With `request` an
    // unknown id is noted as wanted, with `force` also one that has a proxy.
    Role* findRole(int64_t id, bool request = false, bool force = true);
    Role* findRoleOny(int64_t id) const;
    Role* findProxy(int64_t id) const;
    const Roles& getRoles() const { return m_mapRole; }  // without the own role and the proxies
    std::map<int64_t, Role*> getAllRemotePlayer() const;
    std::map<int64_t, Role*> getAllRemoteRole() const;
    int getPlayerCount() const;

    // Ids that were wanted in the last seconds.
    void addRoleRequest(int64_t id);
    void cancelRoleRequest(int64_t id);
    void sendRoleRequest();
    bool isRoleRequested(int64_t id) const { return m_mapRequested.contains(id); }

    // Every frame, and its steps.
    void update(float dt);
    void BackShowRole();
    void UpdateSelfpt(float dt);
    void UpdateSelectState();
    void BackRoleColour();
    void UpdateRoleSelfEffect(float dt);
    void RoleTest(float dt);

    // Targets, 0 for none: the selected role, and the found one, whose head the scripts show.
    int64_t getSelectRole() const { return m_nSelectRoleID; }
    int64_t getFindOutRole() const { return m_nFindOutRoleID; }
    Role* findSelectedRole() { return m_nSelectRoleID != 0 ? findRole(m_nSelectRoleID) : nullptr; }
    void setSelectedRole(int64_t id);
    void setFindOutRole(int64_t id);
    void UpdateCurFindOutRoleEffective();
    void autoSelectCanAttackRole();

    // A target that leaves is found again after a change of maps, if it is near.
    void SaveSelectedRole(int64_t id);
    void RelinkSelectedRole();
    void ClearSaveSelectRole() { m_nSavedTargetID = 0; }

    // Targets that automatic fighting has given up.
    void AddPassRole(int64_t id) { m_setPassRole.insert(id); }
    bool IsPassRole(int64_t id) const { return m_setPassRole.contains(id); }
    void FreePass() { m_setPassRole.clear(); }

    // Who stands on a cell, or 0. The own role never counts.
    int64_t isRoleStand(const ZVMapPoint& cell, bool ignorePlayers, bool ignoreMonsters) const;
    int64_t isRoleOrNPCStand(const ZVMapPoint& cell, bool ignorePlayers, bool ignoreMonstersAndNPCs) const;
    int64_t isHadNPC(const ZVMapPoint& cell) const;
    int64_t PointRoleForMap(const ZVMapPoint& cell, bool = false) const;

    // Who is touched, or 0. Points are map pixels.
    int64_t clickRole(const engine::Vec2& point, bool allowSelf, bool allowNPC, bool deadOnly) const;
    int64_t clickRoleForMapEx(const ZVMapPoint& cell, bool allowSelf, bool allowNPC) const;
    int64_t pickRole(const engine::Vec2& point, int pickType, bool allowDead) const;
    static ePickRoleType getPickType(const Role* role);

    // Who may be attacked. A radius of 0 or a centre outside the map means everywhere.
    bool canAttack(const Role* role, bool = true) const;
    bool canAttack(int64_t id, bool = true);
    Role* findNearestRole() const;
    Role* findNearestRole(eCreatureType kind) const;
    Role* findNearestRole(eCreatureType kind, const engine::Vec2& centre, unsigned radius) const;
    Role* findNearestRoleByTypeID(eCreatureType kind, uint32_t typeId) const;
    Role* findNearestRoleByTypeID(eCreatureType kind, uint32_t typeId, const engine::Vec2& centre,
                                  unsigned radius) const;
    Role* FindOutRoleByKeyName(const std::string& keyName) const;
    Role* findNextRole(eCreatureType kind);  // another one with each call, bosses first
    Role* FindOutCanAttackRole();            // for a skill button
    Role* FindOutCanAttackMonster();         // for automatic fighting
    bool IsBehindWall(const ZVMapPoint& from, const ZVMapPoint& to, const engine::Vec2& fromPoint,
                      const engine::Vec2& toPoint, bool ghost) const;
    unsigned WalkA2B(const ZVMapPoint& from, const ZVMapPoint& to) const;  // cells, 0 without a way
    static bool isWalledIn(const ZVMapPoint& cell);  // by walls or creatures, on all eight sides

    // The players around, nearest first. Counting makes the list; who has left since is null.
    unsigned getNearPlayerCount();
    Role* getNearPlayerByIndex(int index) const;

    // The run to the last touched place, taken up again a moment after a push or the use of an item.
    void SetTouchRunPos(int x, int y) { m_touchRun.point = engine::Vec2(x, y); }  // -1, -1: nowhere
    const engine::Vec2& GetTouchRunPos() const { return m_touchRun.point; }
    void SetWaitTouchRunPosTime(float seconds) { m_touchRun.wait = std::max(seconds, 0.1f); }
    void StartTouchRunPosTime() { m_touchRun.left = m_touchRun.wait; }
    void DoTouchRunPos(float dt);
    void ResetTouchRunPos() { m_touchRun = {}; }

    // What the tables say. Unknown ids have default records.
    void InitDisplayData();
    void InitGlobleVariable();
    void InitMiscellaneous();
    const CreatureInfo& getCreatureInfo(uint32_t typeId);  // stays valid; see "role/creature_info.h"
    const DisplayData& getDisplayData(uint32_t id) const;
    const DisplayData& getNakedModel() const { return m_nakedModel; }
    static bool isPet(uint32_t typeId);
    static int GetRoleType(bool first, int profession);

    // How the parts of a figure are drawn: their order, and which are left out when memory is short.
    void readZorderData();
    const std::string& getZorderString(const std::string& id) const;
    void initGradeInfo();
    int getGradeByPart(int part) const;
    void SetRoleMemoryStrategy(int grade) { m_nRoleGrade = grade; }
    int GetRoleGrade() const { return m_nRoleGrade; }

    // The layout over heads, which the scripts choose. Kinds of heads: 1 the own, 2 players, 3 all others.
    void SetPlayerNameDataPos(int row, int offset);
    int GetPlayerNameDataPos(int row) const;
    void SetPlayerNameSize(int size) { m_heads.nameSize = size; }
    int GetPlayerNameSize() const { return m_heads.nameSize; }
    void SetPlayerNameStroke(bool on) { m_heads.nameStroke = on; }
    bool GetPlayerNameStroke() const { return m_heads.nameStroke; }
    void SetRoleHPShow(int kind, bool s0, bool s1, bool s2, bool s3, bool s4);
    bool GetRoleHPShow(int kind, int index) const;
    void SetVipData(int level, const std::string& picture, int x, int y);
    const VipPicData* GetVipData(int level) const;
    void SetFootPrintData(int level, int64_t effectId) { m_heads.footPrints[level] = effectId; }
    int64_t GetFootPrintData(int level) const;
    void setUseRolePointView(bool on) { m_heads.shortNumbers = on; }
    bool getUseRolePointView() const { return m_heads.shortNumbers; }

    // What is shown of all creatures of a kind.
    void showPlayerNames(bool show);
    void GreenPlayerNames(bool on);
    void showMonsterNames(bool show);
    void showPlayerTitles(bool show);
    void showGuildNames(bool show);
    void setWing(bool show);
    void SetRoleSingleView(eCreatureType kind, bool on);
    void ShowAllPickPet(eCreatureType kind, bool visible);  // pick pets or players
    void hideOtherEffect(bool hide) { m_bHideOtherEffect = hide; }
    void showAllRole(bool visible);
    void setRenderMode(int);
    void setCurrentScale(float scale);

    // The world is grey while the player is dead.
    void SetDeadView();
    void SetLifeView();
    void AddBackColourRoleID(int64_t id) { m_backColourIds.push_back(id); }

    // After a change of maps.
    void addNewMapRole();
    void RaplayTitle();

    // Guild names. One that isn't known yet is empty, and the role is told when it comes.
    std::string getGuildName(int64_t roleId, uint32_t guildId);
    void onGetGuildName(uint32_t guildId, const std::string& name);
    void updateRoleGuildName();

    // Effects and buffs.
    void AddRoleEffectData(int64_t roleId, int64_t effectId, const engine::Vec2& offset, int count,
                           float period);
    void DelRoleEffectData(int64_t roleId, int64_t effectId);
    const RoleEffectData* GetRoleEffectData(int64_t roleId) const;  // valid until the next change
    void SetMonsterDeadEffect(int64_t id, const std::string& effect, const engine::Vec2& offset, float scale,
                              int hidesBody, float delay);
    void DoSpecialBuffEvent(int buffId, bool added);
    void RemoveMyAllBuff();
    void setCollideEnd(int64_t);

    // Requests about the own role: mount, costume, battle mode.
    void sendRideMsg();  // only tells why the player couldn't mount
    void BeginSendRideMsg();
    void sendUnRideMsg();
    void togRide(int mode);
    void SendShowFashionClothse(int mode);
    void SendShowFashionWeapon(int mode);
    void SendShowFashionWeaponAndClothes(int weaponMode, int clothesMode);
    void SetBattleMode(int mode);

    // How far the parts of a mount are loaded.
    void setRideMax(int count);
    void loadFinish() { ++m_nRideLoaded; }
    bool isLoadFinish() const { return m_nRideLoaded >= m_nRideLoadMax; }
    void reSetProgress();
    bool isRealFinish() const { return m_bRideRealFinish; }
    float getCurrentValue() const;  // percent
    bool isLoadFisnish() const;     // the own figure

    // Commands of the older protocol, which no server sends any more. Their fields follow the header.
    int onSetPractice(const s_net_cmd* command);
    int onSyncRideData(const s_net_cmd* command);

    bool m_bIgnoreOtherPlayers = false;  // their turns and moves, unless the map forces them to be shown
    bool m_bForceShowOther = false;
    bool m_bHideOtherEffect = false;  // skills and buffs of others start no animation

    // Without effect.
    void InitRideEffect() {}
    void InitRideMode() {}
    void hideOtherRole(bool) {}
    std::string getDiaoXiangNpcName(uint32_t) const { return {}; }
    void StopReadProgress() {}
    void syncRideData() {}
    int onTogRide(const s_net_cmd*) { return 0; }
    int onDiaoXiangName(const s_net_cmd*) { return 0; }
    int onRemoveRemote(const s_net_cmd*) { return 0; }
    int onInitLocalPlayer(const s_net_cmd*) { return 0; }
    int onGetRemoteRole(const s_net_cmd*) { return 0; }

private:
    template <class Creature>
    using Pool = std::deque<engine::Ref<Creature>>;
    struct NearestQuery;

    struct HeadLayout {
        using LifeSwitches = std::array<bool, 5>;
        static constexpr LifeSwitches usualSwitches{true, true, true, true, false};

        std::array<int, 6> rowOffsets{73, 103, 15, 4, -5, 90};
        int nameSize = 18;
        bool nameStroke = false;
        bool shortNumbers = false;
        std::array<LifeSwitches, 3> lifeSwitches{usualSwitches, usualSwitches, usualSwitches};
        std::map<int, VipPicData> vipBadges;  // by level
        std::map<int, int64_t> footPrints;    // animations by level
    };

    struct TouchRun {
        engine::Vec2 point{-1, -1};
        float wait = 0.5f, left = -1;  // seconds
    };

    RoleManager();
    ~RoleManager();

    void fillPools();
    void enter(Roles& roles, Role* role);
    void recycle(Roles& roles, Roles::iterator place);
    template <class Wanted>
    void recycleAll(Roles& roles, Wanted isWanted);
    void dropTarget(int64_t id);
    bool isOwnRoleDead() const;
    void updateOther(Role& role, bool isNear, float dt);
    bool hidesOwnRole(const Role& role) const;
    int64_t findBlocker(const ZVMapPoint& cell, bool ignorePlayers, bool ignoreMonsters,
                        bool ignoreNPCs) const;
    bool isWildMonster(const Role& role) const;
    Role* findNearest(const NearestQuery& query) const;
    bool mayMount() const;

    // Messages.
    void listen();
    Player* findPlayer(int64_t id);
    void onEquipChange(const SIS_Role_EquipChange& message);
    void onRoleSetState(const SIS_Role_SetState& message);
    void onRoleUnsetState(const SIS_Role_UnsetState& message);
    void onSetPKValue(const SIS_Role_SetPKValue& message);
    void onRoleUpdateTeamEquip(const SIS_Role_UpdateTeamEquip& message);
    void onRoleEquipView(const SIS_Role_EquipView& message);
    void onRoleAddBuffer(const SIS_Role_AddBuffer& message);
    void onRoleUpdateBuff(const SIS_Role_UpdateBuffer& message);
    void onRoleRemoveBuff(const SIS_Role_RemoveBuffer& message);
    void onRoleSetBattleState(const SIS_Role_SetBattleState& message);
    void onRoleUnSetBattleState(const SIS_Role_UnsetBattleState& message);
    void onRoleBeginRide(const SIS_Role_BeginRide& message);
    void onRoleStopRide(const SIS_Role_StopRide& message);
    void onRoleBattleMode(const SIS_Role_SetBattleMode& message);
    void tellScriptsOfBuff(int64_t roleId, int buffId) const;

    net::Handlers m_handlers;  // started from `init` to `destory`
    engine::Ref<LocalPlayer> m_pLocalPlayer;
    engine::Ref<LocalPickPet> m_pLocalPickPet;
    Roles m_mapRole, m_mapProxy;
    // The entries of m_mapRole side by side, so that the frame's walk can look ahead.
    std::vector<std::pair<int64_t, Role*>> m_updateOrder;

    Pool<Player> m_playerPool;
    Pool<NPC> m_npcPool;
    Pool<Monster> m_monsterPool;
    Pool<PickPet> m_pickPetPool;
    Pool<Gather> m_gatherPool;
    Pool<RoleProxy> m_proxyPool;

    std::set<int64_t> m_setPendingRequest;
    std::map<int64_t, float> m_mapRequested;  // seconds since
    std::deque<int64_t> m_showQueue;          // newcomers, shown one in a frame
    std::deque<int64_t> m_backColourIds;      // the grey ones, coloured again one in a frame
    float m_fRoleTestTime = 0;

    int64_t m_nSelectRoleID = 0;
    int64_t m_nFindOutRoleID = 0;
    int64_t m_nSavedTargetID = 0;
    std::set<int64_t> m_setPassRole;
    std::vector<int64_t> m_nearPlayers;
    std::vector<Role*> m_candidates;  // of the search that is running; kept for its room
    TouchRun m_touchRun;

    std::unordered_map<uint32_t, std::unique_ptr<CreatureInfo>> m_mapCreatureInfo;
    std::unordered_map<uint32_t, DisplayData> m_mapDisplayData;
    DisplayData m_nakedModel;
    std::unordered_map<std::string, std::string> m_mapZorder;
    std::map<int, int> m_mapGradeByPart;
    int m_nRoleGrade = 0;
    HeadLayout m_heads;

    std::map<uint32_t, std::set<int64_t>> m_mapGuildNameWait;  // roles by guild
    std::map<int64_t, RoleEffectData> m_roleEffects;           // by role

    int m_nRideLoadMax = 0;
    int m_nRideLoaded = 0;
    bool m_bRideRealFinish = false;
    bool m_knowsRideLevel = false;
};

// The player's own role; null outside the world.
inline LocalPlayer* localPlayer() {
    return RoleManager::getInstance().getLocalPlayer();
}
