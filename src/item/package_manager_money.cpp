// The server's messages about money: all of it at the start, then every change.
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

#include "android/java_bridge.h"
#include "base/settings.h"
#include "config/game_config.h"
#include "item/notices.h"
#include "item/package_manager.h"
#include "item/top_up.h"
#include "lua/event_manage.h"
#include "net/client_state.h"
#include "proto/Game_Package.pb.h"
#include "proto/game.pb.h"
#include "role/role_manager.h"
#include "widgets/cpp_lua.h"

namespace {

// The scripts' names, by ECoinType.
constexpr const char* coinNames[ECT_Count] = {"JinBi", "YuanBao", "BandDingJinBi", "BangDingYuanBao"};

// coinNames is indexed without a check, so coin must be one of the values below ECT_Count. The
// sign travels apart from the text: the last argument is 1 for a loss and 0 for a gain.
void announceChange(ECoinType coin, int64_t change) {
    if (change == 0) return;
    raiseLuaEvent(LuaEvent::UPDATE_IEC_MSG, "%s%s%i", coinNames[coin], item::magnitudeText(change),
                  change < 0 ? 1 : 0);
}

// Amounts come from outside and may be anything.
int64_t difference(int64_t now, int64_t before) {
    // Signed overflow is undefined in C++, so the subtraction is done unsigned, where it wraps:
    // the largest int64_t minus -1 gives the smallest one instead of undefined behaviour.
    return static_cast<int64_t>(static_cast<uint64_t>(now) - static_cast<uint64_t>(before));
}

// What the server hands over in the first seconds in the world is no gain.
bool showsChanges() {
    // Only onChangeYuanbao asks this; silver and the second bag coin are announced without it.
    return ClientState::getInstance().m_nNoMsgShowCD <= 0;
}

void reportTopUp(int moneyType, int64_t gain) {
    // Any rate below 1 gives a payment of 0, which also keeps a division by zero out. Whole units
    // count: a gain of 1050 at a rate of 100 is a payment of 10, and a gain of 99 is none.
    const int rate = TopUp::getInstance().getExchangeBytype(moneyType);
    const int paid = rate >= 1 ? static_cast<int>(gain / rate) : 0;
    const std::pair<const char*, std::string> members[] = {
        {"userid", ClientCfg::getInstance().getString("general", "user", "")},
        {"money_type", std::to_string(moneyType)},
        {"changeyuanbao", std::to_string(gain)},
        {"amount", std::to_string(paid)},
        {"subpersent", std::to_string(gameConfig::getInstance()->getSubmitPersentByCost(paid))}};
    rapidjson::StringBuffer text;
    rapidjson::Writer<rapidjson::StringBuffer> writer(text);
    writer.StartObject();
    // Numbers go out as JSON strings too, so "amount" reads "10" with its quotes.
    for (const auto& [name, value] : members) {
        writer.Key(name);
        writer.String(value.c_str());
    }
    writer.EndObject();
    android_umengRecharge(text.GetString());
}

}  // namespace

// Overwrites the four balances without announcing anything; the other coins stay as they are.
void PackageManager::onInitAllMoney(const SIS_Package_InitAllMoney& message) {
    m_coins[ECT_Silver] = message.n64_bagsilver();
    m_coins[ECT_Yuanbao] = message.n64_baibaoyuanbao();
    m_coins[ECT_BindSilver] = message.n64_bagcoin_1();
    m_coins[ECT_Coin2] = message.n64_bagcoin_2();
    UpdatePlayerCapital();
}

// An age of 0 is one that nobody has asked for.
void PackageManager::onUpdateOtherCoin(const game::SIS_role_money_list& message) {
    constexpr int adultAge = 18;
    if (LocalPlayer* player = RoleManager::getInstance().getLocalPlayer()) {
        player->SetGrownups(message.role_age() == 0 || message.role_age() >= adultAge);
    }
    // Merges into the map: a coin type that the list leaves out keeps its last known amount.
    for (const auto& coin : message.money_list()) m_mapOtherCoin[coin.coin_type()] = coin.coin_value();
    updateOtherCoins();
}

void PackageManager::updateOtherCoins() {
    if (!m_mapOtherCoin.empty()) CppLua::getInstance().UpdateNodeShowValue(0, 0, ESV_OTHER_COINS);
}

// The message carries both the new balance and the change. The balance is stored as sent, not
// added up, so a lost message can't leave a lasting error; the change serves the announcement
// alone.
void PackageManager::onChangeSilver(const SIS_Package_ChangeSilver& message) {
    const ECoinType coin = message.b_bind() ? ECT_BindSilver : ECT_Silver;
    m_coins[coin] = message.n64_cursilver();
    UpdatePlayerCapital();
    announceChange(coin, message.n64_changesilver());
}

void PackageManager::onChangeBagCoin2(const SIS_Package_ChangeBagCoin2& message) {
    m_coins[ECT_Coin2] = message.n_curcoin_2();
    UpdatePlayerCapital();
    announceChange(ECT_Coin2, message.n_changecoin_2());
}

// Yuanbao and every other coin.
void PackageManager::onChangeYuanbao(const SIS_Package_ChangeYuanbao& message) {
    constexpr int yuanbao = 4;
    const int type = message.money_type();
    const int64_t amount = message.n_curyuanbao(), gain = message.n_changeyuanbao();
    if (type == yuanbao) {
        // Must come before the new amount is stored, since the change is reckoned from the old
        // balance: 500 held and 450 sent announce a loss of 50, whatever n_changeyuanbao says.
        if (showsChanges()) announceChange(ECT_Yuanbao, difference(amount, m_coins[ECT_Yuanbao]));
        m_coins[ECT_Yuanbao] = amount;
        UpdatePlayerCapital();
        // Taking away -gain adds it, with the wrapping of difference(): a total of 100 and a gain
        // of 30 make 130. As gain is at least 1, negating it can't overflow.
        if (message.b_billyuanbao() != 0 && gain >= 1)
            m_n64TotalBillYuanbao = difference(m_n64TotalBillYuanbao, -gain);
    } else {
        // The exchange stores the new amount and hands back the old one. A type not yet in the map
        // starts at 0, so its first amount counts wholly as change. Types below 1 are not stored.
        const int64_t change =
            type >= 1 ? difference(amount, std::exchange(m_mapOtherCoin[type], amount)) : 0;
        // The amount is stored by now, so a change kept quiet is still in the balance. The text
        // keeps its minus sign here, unlike in announceChange.
        if (change != 0 && showsChanges()) {
            raiseLuaEvent(LuaEvent::UPDATE_IEC_MSG, "%s%s%i", "AddOtherMoney", std::to_string(change), type);
        }
        updateOtherCoins();
    }
    if (gain >= 1 && message.b_billyuanbao() == 1) reportTopUp(type, gain);
}
