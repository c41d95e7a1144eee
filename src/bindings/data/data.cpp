// QX_SYS: what the game does for the windows; QX_DATA: what it knows. Each file of this folder offers the
// functions of one subject.
#include "bindings/data/data.h"

#include "bindings/functions.h"
#include "lua/script.h"

void RegistLuaLumethLogic() {
    registerAutoFightFunctions();
    registerAutoPlayFunctions();
    registerBagFunctions();
    registerChatFunctions();
    registerDeviceFunctions();
    registerFriendFunctions();
    registerGuildFunctions();
    registerHeadFunctions();
    registerMailFunctions();
    registerMallFunctions();
    registerMapFunctions();
    registerMarketFunctions();
    registerMessageFunctions();
    registerOwnRoleFunctions();
    registerRankingFunctions();
    registerSettingFunctions();
    registerShopFunctions();
    registerSkillFunctions();
    registerStallFunctions();
    registerTeamFunctions();
    registerTitleFunctions();
    registerTradeFunctions();
}

void RegistLuaData() {
    registerBagFacts();
    registerCreatureFacts();
    registerHeadFacts();
    registerItemFacts();
    registerMapFacts();
    registerOwnRoleFacts();
    registerTableRowFacts();
}
