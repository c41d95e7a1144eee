// Trade between two players: invitations, the two offers, and the way to the end.
#include "base/clock.h"
#include "bindings/binding.h"
#include "bindings/data/data.h"
#include "bindings/data/managers.h"
#include "bindings/data/records.h"
#include "item/exchange_business_mgr.h"
#include "item/package_manager.h"
#include "item/qx_item_node.h"
#include "role/occupation.h"
#include "role/role_manager.h"

using namespace bindings;

namespace {

ExchangeBusinessMgr& trade() {
    return ExchangeBusinessMgr::getInstance();
}

// Invitations.

void invite(int64_t roleId) {
    RoleManager& roles = RoleManager::getInstance();
    // Someone who is seated or already trading can't invite, and the script isn't told. The null
    // test has to stay on the left, since the right side dereferences the player.
    if (!roles.getLocalPlayer() || isSeatedOrTrading(*roles.getLocalPlayer())) return;
    const Role* partner = roles.findRole(roleId, true);
    // The partner must be found and be a player, so the id of a monster or of someone not found
    // does nothing.
    if (partner && partner->IsPlayer()) trade().InvitePlayerExchange(roleId);
}

// With no invitation waiting, the values come from a default one, so the script always gets a
// record and never nil.
lua::Record getInvitation() {
    const InviteBusinessData& oldest = lua::orDefault(trade().GetInviteBusinessAskData(false));
    return {{"RoleID", oldest.m_nRoleId}, {"RoleName", oldest.m_strRoleName}};
}

void answerInvitation(int answer) {
    if (const InviteBusinessData* oldest = trade().GetInviteBusinessAskData(false))
        trade().DesideToExchange(oldest->m_nRoleId, answer);
    // Follows the answer, which reads the role id from the oldest invitation, and runs even when
    // there was none.
    trade().GetInviteBusinessAskData(true);
}

// The offers.

void takeBack(int place) {
    if (elementAt(trade().getLocalItems(), place)) trade().CancelExchangeItemAny(place);
}

void showOffered(QXItemNode& slot, int place, lua::Flag own) {
    const ItemDataInfo* item = elementAt(own ? trade().getLocalItems() : trade().getRemoteItems(), place);
    // A place outside the offer leaves the slot as it was; only an empty place, with type id 0,
    // blanks it.
    if (!item) return;
    if (item->m_dwTypeId != 0) {
        slot.initWithItem(item);
    } else {
        slot.setBlank(false);
    }
}

bool isCoolingDown(uint32_t typeId) {
    const int end = CppLua::getInstance().GetItemEndCD(typeId);
    // An end of -1 means no cooldown. The difference is taken unsigned and then read as signed, so
    // it holds when the 32-bit clock wraps: an end of 100 and a clock of 4294967196 give 200,
    // still cooling. An end of 5000 and a clock of 6000 give -1000, which is over; equal times
    // count as over too.
    return end != -1 && static_cast<int>(static_cast<uint32_t>(end) - getCurSysTime()) > 0;
}

// The item of a slot, if it may go to the place in the own offer that has the slot's number; else null.
const ItemDataInfo* findOfferable(const QXItemNode& slot) {
    const ExchangeBusinessMgr::Offer& offer = trade().getLocalItems();
    const ItemDataInfo* offered = elementAt(offer, slot.getBoxID());
    const QXItemNode::ItemKey& key = *slot.GetCurItemData();
    // Refuses a slot whose number isn't a place in the offer, and an item that already lies in
    // that very place.
    if (!offered || offered->m_n64Serial == key.serial) return nullptr;
    // The cooldown counts only once the first place of the offer is filled; before that, a cooling
    // item passes. front() needs a list that isn't empty, which the test above has ensured by
    // finding an element.
    if (offer.front().m_n64Serial != 0 && isCoolingDown(key.typeId)) return nullptr;
    return PackageManager::getInstance().getGoodsInfoTemp(key.serial);
}

// Two results: the count and the serial, or 0 and an empty text.
int getOfferable(lua_State* state) {
    // Works on the Lua state directly because it gives two results, where the other functions here
    // give one at most.
    const lua::Reader<QXItemNode&> slot(state, 1);
    const ItemDataInfo* item = slot.isThere() ? findOfferable(slot.get()) : nullptr;
    lua::push(state, item ? item->m_nNum : 0);
    // The serial goes out as text to keep all its digits: a Lua number held as a double is exact
    // only up to 9007199254740992.
    lua::push(state, item ? std::to_string(item->m_n64Serial) : "");
    // Tells Lua how many of the values on top of the stack are results, so it has to match the
    // number of pushes above.
    return 2;
}

// The end.

lua::Record getLocks() {
    return {{"MyLock", trade().isLocalLock()}, {"PlayerLock", trade().isRemoteLock()}};
}

void confirm() {
    // Both sides must have locked their offers first. Otherwise nothing is sent, and scripts can
    // ask getLocks beforehand.
    if (trade().isLocalLock() && trade().isRemoteLock()) trade().ExchangeVertify();
}

constexpr std::initializer_list<LuaEntry> functions = {
    {"Exchange_InvitePlayerExchange", lua::native<invite>},
    {"Exchange_GetBusinessAskData", lua::native<getInvitation>},
    {"Exchange_BusinessAskDesideData", lua::native<answerInvitation>},
    {"Exchange_ReqAddItem", ofManager<&ExchangeBusinessMgr::AddExchangeItem>},
    {"Exchange_ReqBackToBag", lua::native<takeBack>},
    {"Exchange_ReqSetCoin", ofManager<&ExchangeBusinessMgr::AddExchangeCoin>},
    {"Exchange_ReqSetMoney", ofManager<&ExchangeBusinessMgr::AddExchangeMoney>},
    {"Exchange_UpdateItemNode", lua::native<showOffered>},
    {"Exchange_CanAddItem", lua::native<getOfferable>},
    {"Exchange_ReqItemLock", ofManager<&ExchangeBusinessMgr::ExchangeItemLock>},
    {"Exchange_GetLockState", lua::native<getLocks>},
    {"Exchange_ReqConfirm", lua::native<confirm>},
    {"Exchange_ReqCancle", ofManager<&ExchangeBusinessMgr::CancleExchange>},
};

}  // namespace

void registerTradeFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_SYS", functions);
}
