/*
 * Turns the JSON text of a server message into name colours and strike chances. Between init and
 * destroy, each message goes through two readers: one stores the kill limits and recolours the
 * local player at once, the other fills the table of chances. useGongSha later draws against that
 * table, helped by the bonus that addGongShaRate raises.
 */
#include "skill/svr_config_msg.h"

#include <cstdlib>

#include "base/clock.h"
#include "engine/json.h"
#include "proto/Game_word.pb.h"
#include "role/role_manager.h"
#include "skill/skill_data.h"

namespace json = engine::json;

static constexpr int certain = 10000, bonusStep = 15;
static constexpr engine::Color3 yellow{255, 255, 48}, red{255, 0, 0}, purple{160, 0, 192};

SvrConfigMsg& SvrConfigMsg::getInstance() {
    static auto* instance = new SvrConfigMsg;
    return *instance;
}

void SvrConfigMsg::init() {
    m_yellow = defaultYellow;
    m_red = defaultRed;
    m_handlers.start(this, {{ID_COMMAND_WORD_GlobalData, &SvrConfigMsg::onServerGlobalData}});
}

void SvrConfigMsg::destroy() {
    m_handlers.stop();
    m_rates.clear();
}

void SvrConfigMsg::onServerGlobalData(const SIS_WORD_GlobalData& message) {
    const json::Document settings = json::parse(message.str_info());
    AnalysisPK(settings);
    AnalysisGongShaRate(settings);
}

// Names.

engine::Color3 SvrConfigMsg::getNameColor(int64_t killValue) const {
    // The higher limit is tested first: with 200 and 500, 199 is white, 200 yellow and 500 red.
    return killValue >= m_red ? red : killValue >= m_yellow ? yellow : engine::white;
}

void SvrConfigMsg::AnalysisPK(const json::Value& settings) {
    m_yellow = static_cast<int>(json::integer(settings, "pk_yellow", defaultYellow));
    m_red = static_cast<int>(json::integer(settings, "pk_red", defaultRed));
    m_greyBuff = static_cast<int>(json::integer(settings, "pk_grey", defaultGreyBuff));

    Role* own = RoleManager::getInstance().getLocalPlayer();
    if (!own) return;
    // Comes before the kill value is looked at, since with a red limit of 0 every value from 0 up
    // would be red.
    if (m_red == 0) return own->setNameColor(purple);
    if (own->hasBuff(m_greyBuff)) return own->SetPKGrayView(true);
    own->setNameColor(getNameColor(own->getRolePKValue()));
}

// Chances.

void SvrConfigMsg::AnalysisGongShaRate(const json::Value& settings) {
    const json::Value& rates = json::member(settings, "gongsha_rates");
    if (!rates.IsArray() || rates.Empty()) return;
    for (const json::Value& rate : rates.GetArray()) {
        m_rates[static_cast<int>(json::integer(rate, "id"))] = static_cast<int>(json::integer(rate, "v"));
    }
    std::srand(getCurSysTime());
}

bool SvrConfigMsg::useGongSha(int skillId) {
    const auto rate = m_rates.find(skillId);
    if (rate == m_rates.end()) return false;
    const int bonus = skillTypeOf(skillId) == SkillType::chanceStrike ? m_rateBonus * (certain / 100) : 0;
    // Draws 0 to 9999. With a rate of 2500 and a bonus of 15 percent, 1500 is taken off, so draws
    // below 4000 strike.
    return std::rand() % certain - bonus < rate->second;
}

void SvrConfigMsg::addGongShaRate() {
    // Seven calls bring it from 0 to 105, where even a rate of 0 strikes for sure.
    if (m_rateBonus < 100) m_rateBonus += bonusStep;
}
