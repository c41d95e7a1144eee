/*
 * Turns messages that the server sends to everybody into chat lines and board notices. A deed goes
 * through lineOf, which picks a Parse method by the deed's type; that method checks the deed's
 * values, chooses a template and has fill put the text together. An empty string means that there
 * is nothing to tell, and OnServerReceiveHearSay drops it. Notices and the shutdown warning go
 * another way, through Notice to the boards.
 */
#include "social/hear_say_mgr.h"

#include "base/player_text.h"
#include "config/code_texts.h"
#include "item/notices.h"
#include "item/package_manager.h"
#include "map/map_manager.h"
#include "proto/Game_word.pb.h"
#include "social/chat_mgr.h"
#include "social/notice.h"

namespace {

constexpr int usualQueue = 2;
constexpr float usualSpeed = 1;

// A template has "**" where the player's name would stand, which the server doesn't send, and "***" for the
// thing that the deed is about.
std::string fill(int templateId, const std::string& thing = "") {
    const std::string form = HearSayMgr::Parse_Index_To_String(templateId);
    std::string line;
    for (size_t at = 0; at < form.size();) {
        // "***" has to be tested before "**", which is also its beginning; the other way round,
        // two stars would vanish and the third would stay in the line. With the thing "Sword", "**
        // found ***!" becomes " found Sword!".
        if (form.compare(at, 3, "***") == 0) {
            line += thing;
            at += 3;
        } else if (form.compare(at, 2, "**") == 0) {
            at += 2;
        } else {
            line += form[at++];
        }
    }
    return line;
}

// The template that a value of the deed chooses; no line for a value that has none.
std::string fill(std::initializer_list<CodeTexts> templates, uint32_t value, const std::string& thing = "") {
    // An entry holds the first and last value of a range, then a text id: 10 finds 3014 through
    // {10, 10, 3014}. The answer 0 means that no range holds the value.
    const int templateId = findTextId(templates, static_cast<int>(value));
    return templateId == 0 ? "" : fill(templateId, thing);
}

const std::string& itemName(uint32_t typeId) {
    return PackageManager::getInstance().getItemTypeData(typeId).Name;
}

// Some kinds of deeds send 0xFFFFFFFF as the id for "nobody".
bool isNobody(int64_t roleId) {
    // The cast keeps the low 32 bits, so the id counts as nobody both as 4294967295 and,
    // sign-extended, as -1.
    return static_cast<uint32_t>(roleId) == UINT32_MAX;
}

std::string lineOf(const SIS_WORD_HearSayChannel& message) {
    const HearSayMgr::Deed& deed = message.s_data();
    // clang-format off
    switch (deed.e_type()) {
        case 0: return HearSayMgr::Parse_EquipIdent_To_String(deed);
        case 4: return HearSayMgr::Parse_RideUp_To_String(deed);
        case 5: case 6: case 8: case 14: case 23: return HearSayMgr::Parse_EquipStrength_To_String(deed);
        case 10: case 12: case 13: case 15: case 17: return HearSayMgr::Parse_UseItem_To_String(deed);
        // Takes the whole message, since the guild's name is in str_buffer and not in the deed.
        case 11: return HearSayMgr::Parse_SBK_To_String(message);
        // Here the deed itself brings the template id, and the text goes out without fill, so
        // stars stay in it.
        case 16: return HearSayMgr::Parse_Index_To_String(deed.dw_param0());
        case 18: case 21: case 22: return HearSayMgr::Parse_Title_To_String(deed);
        case 19: return HearSayMgr::Parse_LotteryInfo_To_String(deed);
        case 20: return HearSayMgr::Parse_VIP_To_String(deed);
        case 25: return HearSayMgr::Parse_Special_Item_Used(deed);
        default: return "";
    }
    // clang-format on
}

}  // namespace

HearSayMgr& HearSayMgr::getInstance() {
    static auto* instance = new HearSayMgr;
    return *instance;
}

void HearSayMgr::Init() {
    m_handlers.start(this, {{ID_COMMAND_WORD_HearSayChannel, &HearSayMgr::OnServerReceiveHearSay},
                            {ID_COMMAND_WORD_PaomadengString, &HearSayMgr::OnServerReceiveHearSay2},
                            {ID_COMMAND_WORD_RoleChar, &HearSayMgr::OnServer_Receive_Affiche_Info},
                            {ID_COMMAND_WORD_ShutDownTime, &HearSayMgr::OnServer_Inform_ServerClose}});
}

// Notices.

void HearSayMgr::OnServerReceiveHearSay2(const SIS_WORD_PaomadengString& message) {
    Notice notice{message.w_msg(), usualQueue, usualSpeed};
    // readTail runs before the body of show, which therefore sees the text without its tail.
    // "Hi||<PS=6><PL=1>" scrolls as "Hi" with speed 6 in queue 1; without a tail, speed 1 and
    // queue 2 stay.
    notice.show(notice.readTail());
}

void HearSayMgr::OnServer_Inform_ServerClose(const SIS_WORD_ShutDownTime& message) {
    constexpr int warningText = 2030, firstQueue = 0;
    if (message.n_time() <= 0) return;
    const std::string warning = item::textWith(warningText, std::to_string(message.n_time()));
    ChatMgr::getInstance().addAlertLine(warning);
    // No tail is read here: the warning goes to the scrolling board, in queue 0 instead of the
    // usual 2.
    Notice{warning, firstQueue, usualSpeed}.show(NoticePlace::scrollingBoard);
}

// Deeds.

void HearSayMgr::OnServerReceiveHearSay(const SIS_WORD_HearSayChannel& message) {
    if (const std::string line = lineOf(message); !line.empty()) ChatMgr::getInstance().addSystemLine(line);
}

std::string HearSayMgr::Parse_Index_To_String(uint32_t templateId) {
    const ConfigTable::Msg* row = ConfigTable::MsgConfig::s_kInstance.Get(static_cast<int>(templateId));
    return row ? row->Msg : "";
}

std::string HearSayMgr::Parse_RideUp_To_String(const Deed& deed) {
    return deed.dw_roleid() == 0 ? "" : fill({{3, 12, 3025}}, deed.dw_param0());
}

std::string HearSayMgr::Parse_UseItem_To_String(const Deed& deed) {
    // The map's name takes the place of "***"; without one there is no line, as the sentence would
    // have a gap.
    const std::string map = MapManager::getInstance().getMapName(deed.dw_param0());
    return deed.dw_roleid() == 0 || map.empty() ? "" : fill({{1, 1, 2103}}, deed.dw_param1(), map);
}

std::string HearSayMgr::Parse_Special_Item_Used(const Deed& deed) {
    const std::initializer_list<CodeTexts> nameless = {{1400086, 1400086, 3016}, {1500140, 1500142, 3022}};
    const std::initializer_list<CodeTexts> named = {{1300022, 1300022, 3037},
                                                    {1300023, 1300023, 3036},
                                                    {1300024, 1300024, 3035},
                                                    {1300037, 1300037, 3038},
                                                    {1500147, 1500148, 3039}};
    const uint32_t typeId = deed.dw_param0();
    if (deed.dw_roleid() == 0) return "";
    // Items of the first table are told without their name, so they need none in the item data:
    // 1400086 gives 3016. The second table puts the name in the line: 1300022 gives 3037, but
    // nothing if the name is empty.
    if (const std::string line = fill(nameless, typeId); !line.empty()) return line;
    return itemName(typeId).empty() ? "" : fill(named, typeId, itemName(typeId));
}

std::string HearSayMgr::Parse_EquipIdent_To_String(const Deed& deed) {
    return deed.dw_roleid() == 0 ? "" : fill({{0, 1, 3003}}, deed.dw_param1(), itemName(deed.dw_param0()));
}

std::string HearSayMgr::Parse_EquipStrength_To_String(const Deed& deed) {
    // Both ids are checked before the lookup, as 0xFFFFFFFF stands for no equipment. Of the values
    // of dw_param1 just 6, 10 and 15 are told; 7 finds no template and gives an empty line.
    if (isNobody(deed.dw_roleid()) || deed.dw_param0() == UINT32_MAX) return "";
    return fill({{6, 6, 3015}, {10, 10, 3014}, {15, 15, 3007}}, deed.dw_param1(),
                PackageManager::getInstance().getEquipTypeData(deed.dw_param0()).Name);
}

std::string HearSayMgr::Parse_Title_To_String(const Deed& deed) {
    return deed.dw_roleid() == 0 ? "" : fill({{0, 5, 3008}}, deed.dw_param0());
}

std::string HearSayMgr::Parse_LotteryInfo_To_String(const Deed& deed) {
    constexpr int wonInLottery = 3001;
    return isNobody(deed.dw_roleid()) ? "" : fill(wonInLottery, itemName(deed.dw_param0()));
}

std::string HearSayMgr::Parse_VIP_To_String(const Deed& deed) {
    return deed.dw_roleid() == 0 ? "" : fill({{2, 4, 2100}}, deed.dw_param0());
}

// The text is the name of a guild.
std::string HearSayMgr::Parse_SBK_To_String(const SIS_WORD_HearSayChannel& siege) {
    // No role is checked, since the line names a guild and not a player.
    return fill({{0, 0, 2004}, {1, 1, 2003}}, siege.s_data().dw_param0(),
                base::plainName(siege.str_buffer()));
}
