// What others ask of the world. Most of it is done in the folder of its subject, and only passed on here.
#include <array>

#include "base/utf16.h"
#include "config/filter_mgr.h"
#include "engine/task_pool.h"
#include "item/package_manager.h"
#include "item/stall_mgr.h"
#include "item/top_up.h"
#include "map/map_manager.h"
#include "net/client_state.h"
#include "proto/Game_Role.pb.h"
#include "proto/Game_word.pb.h"
#include "proto/game.pb.h"
#include "role/creature_info.h"
#include "role/own_values.h"
#include "role/progress_bars.h"
#include "widgets/boards.h"
#include "widgets/pictures/picture_sizes.h"
#include "widgets/previews.h"
#include "widgets/qx_layer.h"
#include "widgets/windows.h"
#include "world/common.h"
#include "world/world.h"

using namespace world;
using widgets::Boards;
using widgets::Windows;

// Windows and bars.

void World::AddOtherPopLayer(engine::Node* layer, const std::string& name) {
    Windows::getInstance().add(layer, name);
}

bool World::DoDeleteLayer(const std::string& name) {
    return Windows::getInstance().remove(name);
}

engine::Node* World::GetChildLayer(const std::string& name) const {
    return Windows::getInstance().find(name);
}

// The caller gets a reference, not a copy. A loop that adds or closes windows should walk a copy,
// as the list may change under it.
const std::vector<std::string>& World::GetAllUILayer() const {
    return Windows::getInstance().getNames();
}

int World::GetTopstZOrder() const {
    return Windows::getInstance().getTopOrder();
}

void World::CloseAllNpcLayer(bool) {
    // Picks the windows whose GetConstLayer is 0 and leaves the others open. The argument has no
    // effect.
    Windows::getInstance().closeThose([](QXLayer& window) { return window.GetConstLayer() == 0; });
}

void World::ShowVersion(bool shown) {
    Windows::getInstance().showVersion(shown);
}

void World::ShowNewEquip(int64_t serial) {
    PackageManager::getInstance().ShowNewEquip(serial);
}

void World::UpdateNewEquip() {
    PackageManager::getInstance().UpdateNewEquip();
}

void World::CloseNewEquip() {
    PackageManager::getInstance().CloseNewEquip();
}

void World::ShowSellUI() {
    StallMgr::getInstance().ShowSellUI();
}

void World::ShowSellPlayerUI(int64_t roleId) {
    StallMgr::getInstance().ShowSellPlayerUI(roleId);
}

void World::startRideProgress(bool shown) {
    ProgressBars::getInstance().startRideProgress(shown);
}

void World::StopUseItemProgress() {
    ProgressBars::getInstance().StopUseItemProgress();
}

// Notice boards.

void World::BindVerticalZoetrope(engine::Node* board) {
    Boards::getInstance().BindVerticalZoetrope(board);
}

void World::BindWaitVerticalBoardUI(engine::Node* board) {
    Boards::getInstance().BindWaitVerticalBoardUI(board);
}

void World::BindIECBoardUI(engine::Node* board) {
    Boards::getInstance().BindIECBoardUI(board);
}

void World::BindHorizontalZoetrope(engine::Node* board) {
    Boards::getInstance().BindHorizontalZoetrope(board);
}

void World::BindHoriFlashZoetrope(engine::Node* board) {
    Boards::getInstance().BindHoriFlashZoetrope(board);
}

void World::PlayVerticalMsg(const std::string& text) {
    Boards::getInstance().PlayVerticalMsg(text);
}

void World::PlayWaitVerticalMsg(const std::string& text) {
    Boards::getInstance().PlayWaitVerticalMsg(text);
}

void World::AddIECBoardInfo(const std::string& text) {
    Boards::getInstance().AddIECBoardInfo(text);
}

void World::PlayBoardMsg(const std::string& text, int queue, int count, float speed, bool append) {
    Boards::getInstance().PlayBoardMsg(text, queue, count, speed, append);
}

void World::PlayFlashMsg(const std::string& text, int queue, int count, float speed, bool append) {
    Boards::getInstance().PlayFlashMsg(text, queue, count, speed, append);
}

// What the interface shows of the player.

void World::UpdateHpMpExp(float) {
    // The elapsed time is ignored: each call refreshes at once, however little time has passed.
    OwnValues::getInstance().UpdateHpMpExp();
}

void World::UpdatePlayerPower(float) {
    OwnValues::getInstance().UpdatePlayerPower();
}

bool World::IsCyclePlayLevelUp() const {
    return OwnValues::getInstance().IsCyclePlayLevelUp();
}

void World::SetCyclePlayLevelUp(bool cycles) {
    // DoLuaGlobalFun also comes through here with the scripts' CyclePlayLevelUp, where 1 means
    // true and other numbers false.
    OwnValues::getInstance().SetCyclePlayLevelUp(cycles);
}

void World::AddUpdateEquipViewTime() {
    // Just a request. UpdateEquipState asks the same object in each frame whether it is due, and
    // then has CppLua replay the equipped items.
    widgets::Previews::ofSlots().requestStart();
}

void World::AddUpdateLuaEquipViewTime() {
    // The scripts' counterpart of AddUpdateEquipViewTime: once due, UpdateEquipState raises
    // UPDATE_EQUIP_VIEW_TOGETHER instead of replaying the items itself.
    widgets::Previews::ofScripts().requestStart();
}

// Picked items.

void World::AddPickItemActData(int64_t id, int typeId, const engine::Vec2& position, int64_t amount) {
    PackageManager::getInstance().AddPickItemActData(id, typeId, position, amount);
}

void World::UpdatePickItemBagPos() {
    PackageManager::getInstance().UpdatePickItemBagPos();
}

void World::DeletePickItemActData(int64_t id) {
    PackageManager::getInstance().DeletePickItemActData(id);
}

void World::PlayPickItemActData(int64_t id) {
    PackageManager::getInstance().PlayPickItemActData(id);
}

// The map.

bool World::isInSafeArea(int type) const {
    return MapManager::getInstance().isInSafeArea(type);
}

void World::CreateWhiteData() {
    // startOnLoadedMap calls this once the map is loaded, before it resets the player's next goal.
    // A call from elsewhere should also wait for the map's cells.
    MapManager::getInstance().CreateWhiteData();
}

std::optional<ZVMapPoint> World::GetRandPos(int region) const {
    // The result can be empty, so callers must check it before they use the point.
    return MapManager::getInstance().GetRandPos(region);
}

void World::SetTouchRunPos(int x, int y) {
    roles().SetTouchRunPos(x, y);
}

void World::SetWaitTouchRunPosTime(float seconds) {
    // World::update hands each frame's time to the roles through DoTouchRunPos, so nothing has to
    // be counted here.
    roles().SetWaitTouchRunPosTime(seconds);
}

void World::StartTouchRunPosTime() {
    roles().StartTouchRunPosTime();
}

void World::SetServerCheck(bool on) {
    ClientState::getInstance().m_bServerCheck = on;
}

void World::DoTest(int) {
    MapManager& map = MapManager::getInstance();
    // Switches the darkness over. Both arguments are worked out before ShowDark runs, so they
    // agree: a dark map gets (false, 0), a lit one (true, 200).
    map.ShowDark(!map.IsDark(), map.IsDark() ? 0 : 200);
}

// The player and the others.

void World::onManualAttackBtnPressed(int skill) {
    // Without a local player the press is dropped, not kept for later.
    if (localPlayer()) localPlayer()->onManualAttackBtnPressed(skill);
}

void World::slotReviveOk(int type) {
    // Sends the wish alone. Nothing about the role changes here.
    SIC_WORD_RoleReviveAsk request;
    request.set_e_type(type);
    net::send(ID_COMMAND_WORD_C_RoleReviveAsk, request);
}

// Checks the name, then the player and the coins, and last sends the request. Neither the name nor
// the coins are changed on this side. An empty name ends it without a message, a refused one with
// a notice.
void World::changeRoleName(const std::string& name) {
    constexpr int longestName = 6, price = 300, badNameText = 16;
    if (name.empty()) return;
    // IsNameLegal takes UTF-16 units while the name comes as UTF-8, hence the conversion. The
    // array starts zeroed.
    std::array<unsigned short, 513> units{};
    Utf8ToUtf16(name.c_str(), units.data(), units.size());
    const FilterMgr& filter = FilterMgr::getInstance();
    // The name filter file is asked first. Its refusal stands, and IsNameLegal runs just for names
    // that have passed it.
    int result = filter.IsNameInNameFilterFile(name);
    if (result == FilterMgr::accepted) result = filter.IsNameLegal(units.data(), longestName);

    const PackageManager& packages = PackageManager::getInstance();
    if (result != FilterMgr::accepted) {
        // For tooLong and empty the result itself is the number of the message to show. The other
        // refusals share message 16.
        const bool hasOwnText = result == FilterMgr::tooLong || result == FilterMgr::empty;
        return showNoticeBox(packages.getMSG(hasOwnText ? result : badNameText));
    }
    // Ends without a notice. Exactly 300 coins are enough, 299 are not.
    if (!localPlayer() || packages.GetCoin(ECT_Yuanbao) < price) return;
    SIC_Role_ChangeName request;
    request.set_dw_roleid(localPlayer()->getID());
    request.set_w_newname(name);
    net::send(ID_COMMAND_Role_C_ChangeName, request);
}

int World::getCurBattleMode() const {
    // Without a local player the answer is BattleMode::count, so a caller must handle that value
    // before it uses the result as a mode or an index.
    return localPlayer() ? static_cast<int>(localPlayer()->getAttribute(Attribute::battleMode))
                         : BattleMode::count;
}

bool World::isPlayer(int64_t id) const {
    // An id that isn't found gives a null role, and so false, the same answer as for a role that
    // isn't a player.
    const Role* role = roles().findRole(id);
    return role && role->IsPlayer();
}

void World::getCreatureNameByID(uint32_t typeId, std::string& name) const {
    // Replaces whatever the caller had in name.
    name = roles().getCreatureInfo(typeId).CreatureName;
}

std::map<std::string, stCustomVar>* World::GetRoleCustomVar() {
    // Passes on a pointer, not a copy, so what the caller changes through it changes the map
    // itself.
    return PackageManager::getInstance().GetRoleCustomVar();
}

int World::getKouLouSkill(int first, int second) const {
    // Looks with find and contains, so that asking adds no entries. If {10: {3: 2}} is stored,
    // (10, 3) gives 2, while (10, 4) and (11, 3) give 0.
    const auto counts = m_visit.useCounts.find(first);
    return counts != m_visit.useCounts.end() && counts->second.contains(second) ? counts->second.at(second)
                                                                                : 0;
}

void World::clearKoulouSkill(int first, int second) {
    // A second of -1 drops all the counts under first, any other value just its own.
    if (second == -1) {
        m_visit.useCounts.erase(first);
    } else {
        // The brackets add an empty entry if first is unknown. getKouLouSkill still answers 0 for
        // it.
        m_visit.useCounts[first].erase(second);
    }
}

// Money and the account.

int World::GetNoMsgShowCD() const {
    // updateEverySecond lowers this by one about once a second until it reaches 0.
    return ClientState::getInstance().m_nNoMsgShowCD;
}

void World::SetWaitMoneyTime(float seconds) {
    // TopUp also gets the frame's time from World::update, through UpdateWaitAddMoneyTime.
    TopUp::getInstance().SetWaitMoneyTime(seconds);
}

bool World::IsWaitMoneyTime() const {
    return TopUp::getInstance().IsWaitMoneyTime();
}

float World::GetWaitMoneyTime() const {
    return TopUp::getInstance().GetWaitMoneyTime();
}

void World::addFeeExchange(int kind, int value) {
    TopUp::getInstance().addFeeExchange(kind, value);
}

int World::getExchangeBytype(int kind) const {
    return TopUp::getInstance().getExchangeBytype(kind);
}

// False means that nothing was sent, because m_strBindPhone is already filled or the phone is
// empty. True means that the request has gone out, not that the phone is bound. The code isn't
// checked here, so an empty one is sent as well.
bool World::SendBindPhone(const std::string& phone, const std::string& code) {
    if (!m_strBindPhone.empty() || phone.empty()) return false;
    // Kept apart from m_strBindPhone, which this leaves empty. Another call can therefore send
    // again, and its number replaces this one.
    m_visit.bindingPhone = phone;
    game::SIC_bind_phone request;
    request.set_phone_number(phone);
    request.set_ver_code(code);
    net::send(ID_COMMAND_BIND_PHONE, request);
    return true;
}

// Words and pictures.

void World::doReadKeyWords() {
    // The flag is set by the second function, not by this call, so code that needs the words must
    // look at m_bReadKeyWords. That function holds this, so the world has to outlive the task.
    engine::TaskPool::getInstance().run(
        engine::TaskPool::Kind::other, [] { FilterMgr::getInstance().ReadKeyWords(); },
        [this] { m_bReadKeyWords = true; });
}

void World::ReadBannedWordXml() {
    FilterMgr::getInstance().ReadBannedWordXml();
}

bool World::FilterText(std::string& text) const {
    // The text goes in by reference and may come back changed. A caller that needs the original
    // must copy it first.
    return FilterMgr::getInstance().FilterText(text);
}

void World::ParsePngInfo(const std::string& path) {
    widgets::readPictureSizes(path);
}

engine::Size World::getPngInfo(const std::string& file) const {
    return widgets::getPictureSize(file);
}
