// The parts of QX_SYS and QX_DATA.
#pragma once

// QX_SYS.
void registerAutoFightFunctions();
// Declaring a function here adds nothing for the scripts by itself; RegistLuaLumethLogic must also
// call it.
void registerAutoPlayFunctions();
void registerBagFunctions();
void registerChatFunctions();
void registerDeviceFunctions();
void registerFriendFunctions();
void registerGuildFunctions();
// heads.cpp defines this and registerHeadFacts, one for each table.
void registerHeadFunctions();
void registerMailFunctions();
void registerMallFunctions();
void registerMapFunctions();
void registerMarketFunctions();
void registerMessageFunctions();
void registerOwnRoleFunctions();
void registerRankingFunctions();
void registerSettingFunctions();
void registerShopFunctions();
void registerSkillFunctions();
void registerStallFunctions();
void registerTeamFunctions();
void registerTitleFunctions();
void registerTradeFunctions();

// QX_DATA.
void registerBagFacts();
// The functions of this group are called from RegistLuaData, so a new one needs its line there,
// not in RegistLuaLumethLogic.
void registerCreatureFacts();
void registerHeadFacts();
void registerItemFacts();
void registerMapFacts();
void registerOwnRoleFacts();
void registerTableRowFacts();

// The global function "Recharge_ToPay".
void RegisterLuaRechargePay();
