// The settings that the game server sends: the kill values that colour a name, the buff that greys it, and
// the chances of skills that strike by luck.
#pragma once

#include <rapidjson/fwd.h>

#include <map>

#include "engine/geometry.h"
#include "net/messages.h"

class SvrConfigMsg {
public:
    static SvrConfigMsg& getInstance();

    // Starting and stopping: it runs from the first map until the player leaves the world.
    void init();
    void destroy();

    // Names.
    int getPK_Yellow() const { return m_yellow; }
    int getPK_Red() const { return m_red; }
    int getGrey_Buff() const { return m_greyBuff; }
    engine::Color3 getNameColor(int64_t killValue) const;  // white, yellow or red

    // Whether a skill strikes this time. The chance strike gets likelier with every plain blow.
    bool useGongSha(int skillId);
    void addGongShaRate();
    void ResetGongShaRate() { m_rateBonus = 0; }

private:
    static constexpr int defaultYellow = 200, defaultRed = 500, defaultGreyBuff = 1000045;

    SvrConfigMsg() = default;
    void onServerGlobalData(const SIS_WORD_GlobalData& message);
    void AnalysisPK(const rapidjson::Value& settings);
    void AnalysisGongShaRate(const rapidjson::Value& settings);

    net::Handlers m_handlers;
    int m_yellow = defaultYellow, m_red = defaultRed, m_greyBuff = defaultGreyBuff;
    std::map<int, int> m_rates;  // of 10000, by skill id
    int m_rateBonus = 0;         // percent
};
