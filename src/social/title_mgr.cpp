/*
 * Keeps a record of the titles in the configured table and overlays it with what the server says
 * the local player owns, wears and shows. InitTitleData has to fill the records before messages
 * arrive, since the handlers only change records that exist. Requests change nothing here: a title
 * is put on, taken off or hidden when the server's broadcast or a fresh list comes, and scripts
 * then hear of it through UPDATE_TITLE_EVENT. Other players' titles aren't stored here but set on
 * their Player objects.
 */
#include "social/title_mgr.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

#include "base/attributes.h"
#include "base/lookup.h"
#include "base/text.h"
#include "config/code_texts.h"
#include "config/tables.h"
#include "config/titles.h"
#include "engine/log.h"
#include "lua/event_manage.h"
#include "proto/Game_Title.pb.h"
#include "role/role_manager.h"
#include "widgets/dialogs/tips.h"

namespace {

// What the server says of a title that the player owns. Any other number means worn but hidden, too.
enum State { notWorn, shown, hidden };

int stateOf(const tagTitleProto& title) {
    if (!title.EquipUp) return notWorn;
    return title.Show ? shown : hidden;
}

bool isLocalPlayer(int64_t id) {
    return localPlayer() && localPlayer()->getID() == id;
}

Player* findPlayer(int64_t id) {
    Role* role = RoleManager::getInstance().findRole(id);
    return role && role->IsPlayer() ? dynamic_cast<Player*>(role) : nullptr;
}

void disown(tagTitleProto& title) {
    title.Had = title.EquipUp = false;
    title.Show = true;
}

void reportTitles(const char* what, uint32_t titleId, int64_t roleId) {
    raiseLuaEvent(LuaEvent::UPDATE_TITLE_EVENT, "%s%i%s", what, static_cast<int>(titleId),
                  Long64ToString(roleId));
}

void reportState(uint32_t titleId, int state, int64_t roleId) {
    if (state == notWorn) return reportTitles("StopTitle", titleId, roleId);
    reportTitles("UseTitle", titleId, roleId);
    raiseLuaEvent(LuaEvent::UPDATE_TITLE_EVENT, "%s%i%i", "ShowTitle", static_cast<int>(titleId),
                  state == shown ? 1 : 0);
}

void reportFailure(uint32_t code) {
    if (code == 0) return;
    TitleMgr::DoError(code);
    raiseLuaEvent(LuaEvent::UPDATE_TITLE_EVENT, "%s%i%i", "Error", static_cast<int>(code), 0);
}

std::string textOfValue(int value, int showType) {
    constexpr int wholeNumber = 1;
    // 1500 with show type 1 gives "1500"; with another type it is divided by 100 and gives "15%",
    // without decimals.
    return showType == wholeNumber ? std::to_string(value) : engine::format("%1.0f%%", value / 100.f);
}

tagTitleProto readRow(const ConfigTable::TitleData& row) {
    tagTitleProto title;
    title.id = row.id;
    title.TitleName = row.TitleName;
    title.KeyName = row.KeyName;
    title.TitleType = row.TitleType;
    title.ListEnable = row.ListEnable;
    title.ListUnable = row.ListUnable;
    title.InAnimation = row.InAnimation;
    title.OutAnimation = row.OutAnimation;
    title.OutAnimationHead = row.OutAnimationHead;
    title.OutAnimationFemale = row.OutAnimationFemale;
    title.OutAnimationHeadFemale = row.OutAnimationHeadFemale;
    title.TitleInfo = row.TitleInfo;
    title.Attr = row.Attr;
    title.OffSetX = row.OffSetX;
    title.OffSetY = row.OffSetY;
    title.ListShowType = row.ListShowType;
    TitleMgr::TranslateAttri(row.Attr, title.attributes);
    return title;
}

}  // namespace

TitleMgr& TitleMgr::getInstance() {
    static auto* instance = new TitleMgr;
    return *instance;
}

// The table.

void TitleMgr::InitTitleData() {
    m_titles.clear();
    m_horses.clear();
    for (const auto& row : ConfigTable::TitleDataConfig::s_kInstance.rows()) {
        tagTitleProto title = readRow(row);
        // Should rows share an id, only the one that findTitle answers with is kept, so that this
        // map and the configuration agree.
        if (&row == config::findTitle(row.id)) m_titles[row.id] = title;
        if (row.Type != config::horseRow) continue;
        // From here on the copy is changed for the horses alone; the record in m_titles stays
        // unowned. Every horse counts as owned, and the first one, met while m_horses is still
        // empty, as worn.
        title.Had = true;
        title.EquipUp = m_horses.empty();
        m_horses[row.id] = title;
    }
}

// Reads "id:showType:value|...". A number that a part lacks is taken from the part before.
void TitleMgr::TranslateAttri(const std::string& text, std::map<int, AttriShowData>& attributes) {
    // The upper value's attribute follows that of the lower one.
    constexpr std::pair<int, const char*> pairNames[] = {
        {12, "物防"}, {14, "魔防"}, {33, "物攻"}, {35, "魔攻"}, {37, "道攻"}};
    attributes.clear();
    std::map<std::string, UDAttriNameInfoData> pairs;
    // Kept outside the loop because sscanf leaves untouched what a part doesn't give. In
    // "12:1:100|13" the second part takes over show type 1 and value 100.
    int id = 0, showType = 0, value = 0;
    for (const std::string& part : base::split(text, "|")) {
        std::sscanf(part.c_str(), "%d:%d:%d", &id, &showType, &value);
        // any_of stops at the first pair that takes the id, and MakeDoubleAttri stores the half
        // before it answers true, so this search also does the storing.
        const bool isPaired = std::any_of(std::begin(pairNames), std::end(pairNames), [&](const auto& pair) {
            return MakeDoubleAttri(id, pair.first, pair.first + 1, showType, value, pair.second, pairs);
        });
        if (isPaired) continue;
        int isRate = 0;
        attributes[id] = {id, showType, value, 0, GetAttriName(id, isRate), textOfValue(value, showType)};
    }
    // Pairs are written after all parts are read, as the halves can come in either order.
    // "12:1:100|13:1:200" gives a single entry under 12 with the text "100 - 200".
    for (const auto& [name, pair] : pairs) {
        const std::string range = textOfValue(pair.lowerValue, pair.lowerShowType) + " - " +
                                  textOfValue(pair.upperValue, pair.upperShowType);
        attributes[pair.lowerId] = {pair.lowerId, pair.lowerShowType, pair.lowerValue, pair.upperValue, name,
                                    range};
    }
}

bool TitleMgr::MakeDoubleAttri(int id, int lowerId, int upperId, int showType, int value,
                               const std::string& name, std::map<std::string, UDAttriNameInfoData>& pairs) {
    if (id != lowerId && id != upperId) return false;
    // The first half creates the entry; a half that never comes keeps value 0 and show type 1.
    UDAttriNameInfoData& pair = pairs[name];
    pair.lowerId = lowerId;
    (id == lowerId ? pair.lowerValue : pair.upperValue) = value;
    (id == lowerId ? pair.lowerShowType : pair.upperShowType) = showType;
    return true;
}

const tagTitleProto* TitleMgr::getTitleProto(uint32_t id) const {
    return base::findIn(m_titles, id);
}

tagTitleProto* TitleMgr::find(uint32_t id) {
    return const_cast<tagTitleProto*>(getTitleProto(id));
}

// Starting and stopping.

void TitleMgr::Init() {
    disownAll();
    m_isListed = false;
    m_handlers.start(this, {{ID_COMMAND_Title_RoleTitleList, &TitleMgr::onRoleTitleList},
                            {ID_COMMAND_Title_UseTitle, &TitleMgr::onUseTitle},
                            {ID_COMMAND_Title_StopUseTitle, &TitleMgr::onStopUseTitle},
                            {ID_COMMAND_Title_GetNewTitles, &TitleMgr::onGetNewTitles},
                            {ID_COMMAND_Title_delete, &TitleMgr::onTitleDelete},
                            {ID_COMMAND_Title_ShowActive, &TitleMgr::onShowActiveTitle},
                            {ID_COMMAND_Title_ChangeTitleBroad, &TitleMgr::onChangeTitleBroad},
                            {ID_COMMAND_Title_BuyTitleResult, &TitleMgr::onBuyTitleResult}});
}

void TitleMgr::Destroy() {
    m_handlers.stop();
    disownAll();
}

void TitleMgr::disownAll() {
    for (auto& [id, title] : m_titles) disown(title);
}

// Requests.

void TitleMgr::UseThisTitle(uint32_t id) {
    // EquipUp isn't set here but by the server's later message, so a second call before that sends
    // the request again.
    if (localPlayer() && find(id) && !find(id)->EquipUp) localPlayer()->sendSetTitle(id);
}

void TitleMgr::RemoveThisTitle(uint32_t id) {
    if (localPlayer() && find(id) && find(id)->EquipUp) localPlayer()->sendRemoveTitle(id);
}

void TitleMgr::SetThisTitleVisible(uint32_t id, bool show) {
    if (localPlayer() && find(id) && find(id)->Show != show) localPlayer()->sendShowTitle(id, show);
}

void TitleMgr::BuyTitle(uint32_t id) {
    SIC_Title_BuyTitle request;
    request.set_dw_titleid(id);
    net::send(ID_COMMAND_Title_C_BuyTitle, request);
}

// What the server says.

void TitleMgr::onRoleTitleList(const SIS_Title_RoleTitleList& message) {
    if (message.dw_error() != 0 || !isLocalPlayer(message.dw_roleid())) return;
    LocalPlayer& player = *localPlayer();
    // Copied before disownAll wipes the records, since tellChanges needs the former state.
    const Titles before = m_titles;
    player.clearTitle();
    disownAll();
    for (const st_TitleData& owned : message.s_title()) {
        tagTitleProto* title = find(owned.dw_titleid());
        // A title that the table doesn't have is left out, so m_titles gains no keys here and
        // tellChanges can look each id up in the former copy with at().
        if (!title) continue;
        title->Had = true;
        title->EquipUp = owned.dw_state() != notWorn;
        title->Show = owned.dw_state() == notWorn || owned.dw_state() == shown;
        // Only a shown title is handed to the player; hidden and unworn ones are kept in the
        // records alone.
        if (owned.dw_state() != shown) continue;
        player.insterTitle(
            {title->id, static_cast<int>(std::strtoll(owned.dw_time().c_str(), nullptr, 10)), shown});
    }
    player.UpdateShowTitle();
    player.UpdateTitlePos();
    // exchange gives the former value: false for the first list since Init, which is therefore
    // only stored, and true for later ones, which are compared.
    if (std::exchange(m_isListed, true)) tellChanges(before);
}

// What has changed while the player was away. He wears one title at most, so the former one ends first.
void TitleMgr::tellChanges(const Titles& before) const {
    const int64_t roleId = localPlayer()->getID();
    // A pass of its own is needed because the map runs by id: if title 5 gave way to title 3, a
    // single pass would report UseTitle for 3 before StopTitle for 5.
    for (const auto& [id, title] : m_titles) {
        if (!title.EquipUp && before.at(id).EquipUp) reportState(id, notWorn, roleId);
    }
    for (const auto& [id, title] : m_titles) {
        const tagTitleProto& former = before.at(id);
        if (title.Had && !former.Had) reportTitles("ActNewTitle", id, roleId);
        // A worn title is told again only if its state differs, so going from shown to hidden
        // gives UseTitle and then ShowTitle with 0.
        if (title.EquipUp && stateOf(title) != stateOf(former)) reportState(id, stateOf(title), roleId);
    }
}

void TitleMgr::onGetNewTitles(const SIS_Title_GetNewTitles& message) {
    if (!isLocalPlayer(message.dw_roleid())) return;
    if (tagTitleProto* title = find(message.dw_titleid())) title->Had = true;
    reportTitles("ActNewTitle", message.dw_titleid(), message.dw_roleid());
}

void TitleMgr::onTitleDelete(const SIS_Title_delete& message) {
    const uint32_t id = message.dw_titleid();
    if (isLocalPlayer(message.dw_roleid())) {
        localPlayer()->removeTitle(id);
        if (tagTitleProto* title = find(id)) disown(*title);
    } else if (Player* other = findPlayer(message.dw_roleid());
               other && other->getCurTitle() == static_cast<int>(id)) {
        other->setCurTille(0, 0, false);
    }
}

void TitleMgr::onChangeTitleBroad(const SIS_Title_ChangeTitleBroad& message) {
    const uint32_t id = message.dw_titleid();
    if (isLocalPlayer(message.dw_roleid())) return changeOwnTitle(id, message.n_index());
    if (Player* other = findPlayer(message.dw_roleid())) {
        // For another player, hidden and not worn come to the same in the last argument: it is
        // false for both.
        other->setCurTille(other->GetTitleIndex(id), id, message.n_index() == shown);
    }
}

void TitleMgr::changeOwnTitle(uint32_t id, int state) {
    tagTitleProto* title = find(id);
    if (!title) return;
    // The record is updated before the scripts are told, so that a handler that looks the title up
    // sees the new state.
    title->EquipUp = state != notWorn;
    // Taking a title off leaves Show as it was. State 2 sets EquipUp and clears Show, and the
    // scripts get UseTitle and then ShowTitle with 0.
    if (state != notWorn) title->Show = state == shown;
    reportState(id, state, localPlayer()->getID());
    if (localPlayer()) localPlayer()->SetTitleShow(id, state == shown);  // a script may have left the world
}

// Refusals.

void TitleMgr::onUseTitle(const SIS_Title_UseTitle& message) {
    reportFailure(message.dw_error());
}

void TitleMgr::onStopUseTitle(const SIS_Title_StopUseTitle& message) {
    reportFailure(message.dw_error());
}

void TitleMgr::onBuyTitleResult(const SIS_Title_BuyTitleResult& message) {
    showTip(engine::format("But TitleResult: %d", message.dw_error()));
}

void TitleMgr::DoError(uint32_t code) {
    constexpr CodeTexts texts[] = {{1, 14, 13553}, {15, 18, 13612}, {20, 20, 13567}};
    if (code == 0) return;
    const int textId = findTextId(texts, static_cast<int>(code));
    // When findTextId answers 0, there is no text to show and the tip gives the bare number.
    if (textId != 0) {
        showTip(textId);
    } else {
        showTip(engine::format("TitleError: %d", code));
    }
}
