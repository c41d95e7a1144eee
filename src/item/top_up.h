// What the shop remembers of the player's top-ups: the wait for the last order, its amount, and what each
// kind of top-up is exchanged for.
#pragma once

#include <map>

class TopUp {
public:
    static TopUp& getInstance();

    // The world counts the wait down every frame, and resets all but the amount when it closes.
    void UpdateWaitAddMoneyTime(float seconds);
    void reset();

    void SetWaitMoneyTime(float seconds) { m_fWaitMoneyTime = seconds; }
    bool IsWaitMoneyTime() const { return m_fWaitMoneyTime > 0; }
    float GetWaitMoneyTime() const { return m_fWaitMoneyTime; }

    void addFeeExchange(int kind, int value) { m_mapFeeExchange.emplace(kind, value); }  // the first stays
    int getExchangeBytype(int kind) const;                                               // or 0

    int m_nTopUpAmount = 0;

private:
    float m_fWaitMoneyTime = -1;
    std::map<int, int> m_mapFeeExchange;
};
