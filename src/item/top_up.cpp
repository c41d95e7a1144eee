/*
 * Counts down the wait for a top-up and looks up exchange values.
 */
#include "item/top_up.h"

TopUp& TopUp::getInstance() {
    static auto* instance = new TopUp;
    return *instance;
}

void TopUp::UpdateWaitAddMoneyTime(float seconds) {
    // Stops once at or below zero, so it may end slightly negative.
    if (IsWaitMoneyTime()) m_fWaitMoneyTime -= seconds;
}

void TopUp::reset() {
    m_fWaitMoneyTime = -1;
    m_mapFeeExchange.clear();
}

int TopUp::getExchangeBytype(int kind) const {
    const auto found = m_mapFeeExchange.find(kind);
    return found != m_mapFeeExchange.end() ? found->second : 0;
}
