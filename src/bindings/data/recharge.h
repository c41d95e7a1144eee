// The web pages on which players top up their money.
#pragma once

#include <cstdint>
#include <string>

namespace bindings {

enum class RechargePage { weChat = 1, aliPay = 2 };

// The page's address, with what is bought and for whom, signed so that nobody else can change it. Empty for
// an unknown page.
std::string rechargeAddress(RechargePage page, int typeId, uint32_t amount);

}  // namespace bindings

// Gives scripts "Recharge_ToPay", which opens a page: its number, the type bought, and the amount.
void RegisterLuaRechargePay();
