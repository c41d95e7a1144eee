#include "config/string_mgr.h"

#include <vector>

#include "base/settings.h"
#include "config/tables.h"

namespace {

using Words = std::vector<const char*>;

// 1 to 9999.
void readGroup(int group, Words& words) {
    static constexpr const char* digits[] = {"零", "一", "二", "三", "四", "五", "六", "七", "八", "九"};
    static constexpr struct {
        int value;
        const char* word;
    } units[] = {{1000, "千"}, {100, "百"}, {10, "十"}, {1, nullptr}};

    bool started = false, skipped = false;
    for (const auto& unit : units) {
        int digit = group / unit.value % 10;
        if (digit == 0) {
            skipped = started;
            continue;
        }
        if (skipped) words.push_back(digits[0]);
        bool isTen = unit.value == 10 && digit == 1 && !started;  // 15 is "ten five"
        if (!isTen) words.push_back(digits[digit]);
        if (unit.word) words.push_back(unit.word);
        started = true;
        skipped = false;
    }
}

// Four digits at a time; a zero is heard where a group ends or starts with one.
void readNumber(int64_t value, Words& words) {
    constexpr int64_t tenThousand = 10000, hundredMillion = tenThousand * tenThousand;
    int64_t high = value / hundredMillion;
    if (high > 0) {
        readNumber(high, words);
        words.push_back("亿");
    }
    bool zero = high > 0 && high % 10 == 0;
    auto read = [&](int group, const char* unit) {
        if (group == 0) {
            zero = !words.empty();
            return;
        }
        if (!words.empty() && (zero || group < 1000)) words.push_back("零");
        readGroup(group, words);
        if (unit) words.push_back(unit);
        zero = group % 10 == 0;
    };
    read(value / tenThousand % tenThousand, "万");
    read(value % tenThousand, nullptr);
}

}  // namespace

StringMgr& StringMgr::getInstance() {
    static auto* instance = new StringMgr;
    return *instance;
}

std::string StringMgr::getString(int id) const {
    const ConfigTable::String* row = ConfigTable::StringConfig::s_kInstance.Get(id);
    return row ? row->str : "";
}

std::string StringMgr::GetNumReadWord(int64_t value, bool breaks) const {
    if (value < 0) return "";
    if (value == 0) return "零";
    Words words;
    readNumber(value, words);
    std::string text;
    for (const char* word : words) {
        if (breaks && !text.empty()) text += '\n';
        text += word;
    }
    return text;
}

void StringMgr::saveOaid(const char* id) {
    ClientCfg::getInstance().setString("general", "UniqueOaid", id);
}
