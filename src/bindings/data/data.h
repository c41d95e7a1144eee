// The parts of QX_SYS and QX_DATA.
#pragma once

// QX_SYS.
void registerAutoFightFunctions();
void registerAutoPlayFunctions();
void registerBagFunctions();
void registerChatFunctions();
void registerDeviceFunctions();
void registerFriendFunctions();
void registerGuildFunctions();
void registerHeadFunctions();
void registerMapFunctions();
void registerMessageFunctions();
void registerOwnRoleFunctions();
void registerSettingFunctions();
void registerSkillFunctions();
void registerTeamFunctions();

// QX_DATA.
void registerBagFacts();
void registerCreatureFacts();
void registerHeadFacts();
void registerItemFacts();
void registerMapFacts();
void registerOwnRoleFacts();
void registerTableRowFacts();
