// The settings of the role that is playing: what is shown, how it is steered, and what it does by itself.
// Each role has its section of "AutoGame.cfg"; a setter saves at once unless it says otherwise.
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "skill/game_switch.h"

namespace engine {
class Node;
}
class AutoGameSetMgr;
struct SkillData;

// One way of using an item when life or magic runs low. Entries 0 to 3 are potions of life, 4 to 7 of magic,
// 8 and 9 ways of escape.
struct BaoHuData {
    int iStartUp = 0;
    uint32_t iItemTypeID = 0;
    std::string strSelectiD;  // the items that the window offers
    int iValueType = 0;       // 0: the threshold is an amount; 1: a percentage
    int iValueNum = 1;
    float iDelayTime = 0;       // seconds between two uses
    int64_t llLastUseTime = 0;  // seconds since 1970; 0: never
    int iInvate = 1;            // offered at all
};

// What the pick filter says about one type of item.
struct AutoItemData {
    uint32_t uTypeID = 0;
    int iType = 0;
    std::string strName;
    int iShowName = 1;
    int iTakeUp = 1;
};

// A skill of automatic fighting: a row of AutoFight, and when it was used.
struct AutoFightSkillData {
    int priority = 0;
    int skillGroupId = 0;  // a skill type
    int skillStrategy = 0, runStrategy = 0, errorPosition = 0, errorCast = 0, notOptimal = 0;
    int wait = 0;             // milliseconds between two uses
    int elapsed = 100000000;  // ... and since the last one
};

// Something that keys can do, and up to three keys for it.
struct sMyKeySet {
    using Action = void (AutoGameSetMgr::*)();

    int iFunID = 0;
    std::string strName;
    Action pFun = nullptr;
    std::array<uint32_t, 3> uKey{}, uDefKey{};
};

class AutoGameSetMgr {
public:
    static constexpr int protectionCount = 10, shoutLines = 3;
    static constexpr int firstForLife = 0, firstForMana = 4, firstForEscape = 8;  // protection entries
    using Protections = std::array<BaoHuData, protectionCount>;

    static AutoGameSetMgr& getInstance();

    // Starting and stopping: the world loads the role's settings on entry and resets them on leaving.
    void Init() { ReadData(); }
    void Destroy() { Reset(); }
    void Reset();
    void ReadData();

    // Switches, numbered by GameSwitch. One that was never set is -1.
    void SetAutoGameFunEvent(int number, int value);
    int GetAutoGameFunEvent(int number) const;
    bool isSkillSwitchedOff(int type) const;  // for automatic fighting

    // Whether a type of skill is used automatically: 1 or 0. Never set, it is 0, and -1 for the EX form.
    void SetOpenSkillState(int type, int state);
    int GetOpenSkillState(int type) const;
    int GetOpenSkillStateEX(int type) const;

    // Protection (auto_game_set_mgr_protection.cpp). An entry without an item takes no other setting.
    void SetBaoHuStartUp(int entry, int value);
    void SetBaoHuValue(int entry, int value);
    void SetBaoHuDelay(int entry, int milliseconds);
    void SetBaoHuOneValueType(int entry, int valueType);
    void SetBaoHuItem(int entry, uint32_t typeId);
    void SetBaoHuInvate(int entry, int value);  // saved with the next setting
    void SetOneBaoHuData(int entry, int startUp, int value, int milliseconds, int valueType, uint32_t typeId);
    void SetBaoHuValueType(int valueType);  // of all entries
    int GetBaoHuValueType() const { return switchOr0(GameSwitch::protectionValueType); }
    BaoHuData* getOneBaoHuData(int entry);  // null: no such entry
    const Protections& GetBaoHuData() const { return m_vecBaoHuData; }

    // The pick filter (item/auto_game_set_mgr_pick_filter.cpp). Changes are saved by SaveAutoItemData.
    void SetAutoItemShowName(uint32_t typeId, int value);
    void SetAutoItemTakeUp(uint32_t typeId, int value);
    void SaveAutoItemData();
    const AutoItemData* GetAutoItemData(uint32_t typeId) const;  // null: not in the filter
    bool IsAutoItemShowName(uint32_t typeId) const;
    bool IsAutoItemTakeUp(uint32_t typeId) const;
    // The types of a category (-1: all) whose name holds the text; and the same list again.
    const std::vector<uint32_t>& GetAutoItemList(int category, const std::string& text);
    const std::vector<uint32_t>& GetAutoItemListEx() const { return m_vecAutoItemList; }
    void SetPetAutoFilterPick(bool obeys) { m_bPetAutoFilterPick = obeys; }
    bool GetPetAutoFilterPick() const { return m_bPetAutoFilterPick; }
    void SetAutoFightPick(int option, int value);  // auto_game_set_mgr.cpp

    // Texts (auto_game_set_mgr_texts.cpp): shouts, the automatic reply, the guild's log.
    void SetTalk_OneInfo(int line, const std::string& text);
    std::string GetTalk_OneInfo(int line) const;
    void SetTalk_BackStrInfo(const std::string& text);
    const std::string& GetTalk_BackStrInfo() const { return m_Talk_BackStrInfo; }
    void SetTalkBegin(int on) { SetAutoGameFunEvent(GameSwitch::shout, on); }
    int GetTalkBegin() const { return switchOr0(GameSwitch::shout); }
    void SetTalkDelayTime(int seconds) { SetAutoGameFunEvent(GameSwitch::shoutInterval, seconds); }
    int GetTalkDelayTime() const { return switchOr0(GameSwitch::shoutInterval); }
    void SetTalk_OneBegin(int line, int on);
    int GetTalk_OneBegin(int line) const;
    void SetTalk_Sound(int on) { SetAutoGameFunEvent(GameSwitch::shoutSound, on); }
    int GetTalk_Sound() const { return switchOr0(GameSwitch::shoutSound); }
    void SetTalk_Flit(int on) { SetAutoGameFunEvent(GameSwitch::chatFilter, on); }
    int GetTalk_Flit() const { return switchOr0(GameSwitch::chatFilter); }
    void SetTalk_AutoBack(int on) { SetAutoGameFunEvent(GameSwitch::autoReply, on); }
    int GetTalk_AutoBack() const { return switchOr0(GameSwitch::autoReply); }
    void SetGuildLog(int guildId, const std::string& text);
    std::string GetGuildLog(int guildId) const;
    // The name of a face and its mark-up. Not saved.
    void SetSpecialWord(const std::string& first, const std::string& second);
    const std::map<std::string, std::string>& GetSpecialWordData() const { return m_mapSpecialWord; }
    const std::map<std::string, std::string>& GetReSpecialWordData() const { return m_mapReSpecialWord; }

    // Shortcuts to skills (auto_game_set_mgr_shortcuts.cpp): each casts the type that its switch names.
    void UseSkill(const SkillData* record);
    void DoAutoSkill_YeMan();
    void DoAutoSkill_LieHuo();
    void DoAutoSkill_WangDao();
    void DoAutoSkill_HuDun();
    void DoAutoSkill_YinShen();
    void DoAutoSkill_HongLvDu();
    void SetAutoKey(int key, int state);
    void GetAutoKey(int& key, int& state) const;

    // Automatic fighting (auto_game_set_mgr_auto_fight.cpp). Any RefuseAuto code but none pauses it.
    void SetAutoFight(bool on);
    bool GetAutoFight() const { return m_bAutoFight; }
    void SetRefuseAutoCommand(int code) { m_iRefuseAutoCommand = code; }
    int GetRefuseAutoCommand() const { return m_iRefuseAutoCommand; }
    void SetOpenAutoFightPickItem(bool on) { m_bOpenAutoFightPickItem = on; }
    bool GetOpenAutoFightPickItem() const { return m_bOpenAutoFightPickItem; }
    const std::vector<AutoFightSkillData>* GetAutoFightSkillData(int roleType) const;  // null: no such class
    void setAutoFightSkillDataCDTime(int skillId, int milliseconds);
    bool IsAutoFightPickQualityEquip(int quality) const;
    bool isAutoFightPickLevelEquip(int level) const;
    bool isAutoFightPickSpecialEquip() const;
    bool isAutoFightPickMaterial() const;
    bool isAutoFightPickGem() const;
    bool isAutoFightPickSpecialGem() const;

    // Every frame (play/auto_game_set_mgr_ticks.cpp). The first two answer whether an item was used.
    bool updateProtectDrugHP(float seconds);
    bool updateProtectDrugMP(float seconds);
    void updateProtectBack(float);
    void updateTalk(float seconds);

    // Keys (play/key_actions.cpp). A press goes to the scripts with its function's number; they may hand it
    // back to DoOldFun. The code 0 is no key.
    static constexpr uint32_t shiftKey = 1, controlKey = 2, altKey = 4;  // the bits of the second modifier
    static uint32_t GetKeyValue(char character, uint32_t modifier1, uint32_t modifier2);
    static void listenToKeys(engine::Node& scene);
    void DoKeyFunc(char character, uint32_t modifier1, uint32_t modifier2);
    void DoOldFun(int function);
    void AddKeyData(int function, const std::string& name, sMyKeySet::Action action, uint32_t key0,
                    uint32_t key1, uint32_t key2);
    const std::vector<sMyKeySet>& GetKeySetData() const { return m_vecKeySet; }
    const sMyKeySet* GetOneKeyData(int function) const;
    std::string GetKeyString(uint32_t code) const;
    std::string GetAllKeyString(int function) const;
    std::string GetAllKeyString2(uint32_t key0, uint32_t key1, uint32_t key2) const;
    // Changing keys takes three steps: taking them from other functions, writing them to the settings
    // (without a flush), and putting them into effect.
    bool ChangeKeyResult(int index, uint32_t key0, uint32_t key1, uint32_t key2);
    void SaveNewKeyData(int position, uint32_t key0, uint32_t key1, uint32_t key2);  // counted from 1
    void ResetQuickKey();

    // What keys can do (play/key_actions.cpp).
    void Key_TeamQuest();
    void Key_GetOutTeam();
    void Key_AddFriend();
    void Key_WantTread();
    void Key_BackLogin();
    void Key_ExitGame();
    void Key_Skill_HongLvDu();
    void Key_Ride();
    void Key_RoleAttackMode();
    void Key_RoleTalkMode();
    void Key_TakeItem();
    void Key_PetRest();
    void Key_ShowGridLine();
    // These say, with the text of their name, that they are not open yet.
    void Key_LookRoleAction();
    void Key_OpenAchievement() { tellNotOpenYet(13336); }
    void Key_AddFok() { tellNotOpenYet(13340); }
    void Key_ShowHideMonster() { tellNotOpenYet(13350); }
    void Key_PetAttackMode() { tellNotOpenYet(13351); }
    void Key_HeroEquip() { tellNotOpenYet(13352); }
    void Key_HeroCall() { tellNotOpenYet(13353); }
    void Key_HeroLock() { tellNotOpenYet(13354); }
    void Key_HeroAttack() { tellNotOpenYet(13355); }
    void Key_HeroState() { tellNotOpenYet(13356); }
    void Key_HeroProtect() { tellNotOpenYet(13357); }
    void Key_HeroBag() { tellNotOpenYet(13358); }
    void Key_RoleChange() { tellNotOpenYet(13361); }
    void Key_LockTalkFrame() { tellNotOpenYet(13362); }
    void Key_BossKey() { tellNotOpenYet(13364); }
    void Key_ReloadScript() { tellNotOpenYet(13365); }

    // Without effect.
    void UpdateBaoHuHPData() {}  // an amount is capped when it is used
    void UpdateBaoHuMPData() {}
    void InitKeyString() {}
    void DoAutoLianGong() {}
    // The scripts handle these keys.
    void Key_OpenTeam() {}
    void Key_OpenFriend() {}
    void Key_OpenGuild() {}
    void Key_OpenAutoSet() {}
    void Key_OpenWordMap() {}
    void Key_OpenTask() {}
    void Key_OpenStore() {}
    void Key_Action() {}
    void Key_OpenAutoPlay() {}
    void Key_Email() {}
    void Key_SecretTalk() {}
    void Key_Consign() {}
    void Key_BackCityRelife() {}

private:
    AutoGameSetMgr() { Reset(); }
    int switchOr0(int number) const;
    void applySwitch(int number, int value);
    void applyMapScale() const;
    void readSwitches();
    void readOpenSkills();
    void readAutoFightSkills();
    void readProtection();
    void saveProtection(int entry, std::initializer_list<std::pair<const char*, int>> values);
    BaoHuData* protectionWithItem(int entry);
    // The pick filter (item/auto_game_set_mgr_pick_filter.cpp).
    static uint32_t findItemType(const std::string& numberOrKeyName);  // 0: unknown
    void readPickFilter();
    void setItemFlag(uint32_t typeId, int AutoItemData::*flag, int value);
    void showItemNames() const;
    // Texts, shortcuts and keys.
    void readTexts();
    void useSkillOfSwitch(int number);
    static void tellNotOpenYet(int nameText);  // play/key_actions.cpp

    std::string m_strSection;
    std::map<int, int> m_mapAutoGameFnc;  // the switches
    std::map<int, int> m_mapOpenSkill;    // by skill type

    Protections m_vecBaoHuData;
    float m_fProtectHPTime = 0, m_fProtectMPTime = 0;  // seconds since the last look

    std::map<uint32_t, AutoItemData> m_mapAutoItemData;
    std::vector<uint32_t> m_vecAutoItemList;
    std::map<int, int> m_iAutoPick;  // by option
    bool m_bPetAutoFilterPick = false;

    std::array<std::string, shoutLines> m_Talk_OneInfo;
    std::string m_Talk_BackStrInfo;
    int m_iTalkCountdown = 0;  // milliseconds to the next shout
    int m_iTalkLastLine = 0;
    std::map<std::string, std::string> m_mapSpecialWord, m_mapReSpecialWord;

    int m_iLianGongKey = 0, m_iLianGongState = 0;

    bool m_bAutoFight = false;
    int m_iRefuseAutoCommand = RefuseAuto::none;
    bool m_bOpenAutoFightPickItem = false;
    std::array<std::vector<AutoFightSkillData>, 3> m_vecAutoFightSkill;  // of the classes 1 to 3
    std::map<int, int> m_mapSkillCDTime;                                 // milliseconds, by skill id

    std::vector<sMyKeySet> m_vecKeySet;
    std::map<uint32_t, sMyKeySet::Action> m_mapKeyFunc;
    std::map<uint32_t, std::string> m_mapKeyName;
    int m_iPKMode = -1;  // as last chosen by key; -1: not known yet
};
