// The day's activities as their table describes them. How often each was done is the world's to know.
#pragma once

#include <vector>

#include "config/tables.h"

using tagActiveProto = ConfigTable::HuoyueData;

class Attres {
public:
    static Attres& getInstance() {
        static auto* instance = new Attres;
        return *instance;
    }

    void InitHuoyueData() {
        const auto& rows = ConfigTable::HuoyueDataConfig::s_kInstance.rows();
        m_activities.assign(rows.begin(), rows.end());
    }
    const std::vector<tagActiveProto>& getActiveProtoList() const { return m_activities; }

private:
    std::vector<tagActiveProto> m_activities;
};
