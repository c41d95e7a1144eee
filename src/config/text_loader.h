// Loads the configuration tables once the files of the game are up to date, and hands them to the managers.
#pragma once

#include <functional>
#include <string>

#include "config/table.h"

// The operations that take over tables, each that of a manager, in the order in which they are called.
enum class TableReceiver {
    InitPackageData,         // PackageManager
    InitEquipLevelUp,        // PackageManager
    InitSculptureData,       // PackageManager
    InitEquipData,           // PackageManager
    InitEquipSuitAttriData,  // PackageManager
    InitAniTime,             // PackageManager
    InitGoldIcon,            // PackageManager
    InitBaseMapXML,          // MapManager
    InitMapInfo,             // MapManager
    InitTitleData,           // TitleMgr
    InitShop,                // ShopMgr
    InitShopItem,            // ShopMgr
    InitSkillEffect,         // CEffectManager
    InitBufferEffect,        // CEffectManager
    InitRoleEffect,          // CEffectManager
    InitModelAction,         // CEffectManager
    InitRideEffect,          // RoleManager
    InitSoundEffect,         // CSoundMgr
    InitSkillRange,          // SkillManager
    InitSkillData,           // SkillManager
    InitRideMode,            // RoleManager
    InitInstanceInfo,        // InstanceMgr
    InitHair,                // PackageManager
    InitBuffer,              // MapManager
    InitAnimation,           // ZQAnimationCache
    InitDisplayData,         // RoleManager
    InitGlobleVariable,      // RoleManager
    InitGuild,               // GuildMgr
    InitAttackMap,           // GuildMgr
    InitForgingFormula,      // ExchangeMgr
    InitMiscellaneous,       // RoleManager
};

class TextLoader : public IXmlLoader {
public:
    // Reads all tables and lets the managers take them over. False when one that the game needs fails; those
    // after it stay empty, and the managers take what there is. A second call adds all rows again.
    static bool LoadAllTable();
    static bool ReloadAllTable();
    static bool doLoad(TextLoader& loader);

    // Hands in, at the start of the application, how a manager takes over its tables after every load:
    //     TextLoader::handTo(TableReceiver::InitShop, [] { ShopMgr::getInstance()->InitShop(); });
    static void handTo(TableReceiver receiver, std::function<void()> take);

    // One file of "xml/": the updated copy, or the one found first. A missing one is empty.
    bool Load(const char* name, bool fromUpdate) override;
    const char* GetXmlBuffer() override { return m_text.c_str(); }
    void OnError(const char* text) override;

private:
    std::string m_text;
};
