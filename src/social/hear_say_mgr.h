// What the server tells everybody: the deeds of other players, which become lines of the chat, notices for
// the boards, and the warning before it shuts down.
#pragma once

#include <string>

#include "net/messages.h"

class st_HearSayChannel;

class HearSayMgr {
public:
    static HearSayMgr& getInstance();

    // Starting and stopping, by the world.
    void Init();
    void Destroy() { m_handlers.stop(); }

    // The line for each kind of deed, from its template in the table Msg; empty for one that isn't told.
    using Deed = st_HearSayChannel;
    static std::string Parse_RideUp_To_String(const Deed& deed);
    static std::string Parse_UseItem_To_String(const Deed& deed);
    static std::string Parse_Special_Item_Used(const Deed& deed);
    static std::string Parse_EquipIdent_To_String(const Deed& deed);
    static std::string Parse_EquipStrength_To_String(const Deed& deed);
    static std::string Parse_Title_To_String(const Deed& deed);
    static std::string Parse_LotteryInfo_To_String(const Deed& deed);
    static std::string Parse_VIP_To_String(const Deed& deed);
    static std::string Parse_SBK_To_String(const SIS_WORD_HearSayChannel& siege);
    static std::string Parse_Index_To_String(uint32_t templateId);

private:
    void OnServerReceiveHearSay(const SIS_WORD_HearSayChannel& message);
    void OnServerReceiveHearSay2(const SIS_WORD_PaomadengString& message);
    void OnServer_Receive_Affiche_Info() {}  // without effect: the chat shows these notices
    void OnServer_Inform_ServerClose(const SIS_WORD_ShutDownTime& message);

    net::Handlers m_handlers;
};
