/*
 * Looks up numbered texts, spells numbers in Chinese and keeps a tip and a setting. A number is
 * split into groups of four digits: GetForNumRead words one group, while GetNumReadWord adds the
 * large units and decides on the zeros between groups, told by a flag how the previous one ended.
 */
#include "config/string_mgr.h"

#include <utility>

#include "base/settings.h"
#include "base/text.h"
#include "config/tables.h"

StringMgr& StringMgr::getInstance() {
    static auto* instance = new StringMgr;
    return *instance;
}

std::string StringMgr::getString(int id) const {
    const ConfigTable::String* row = ConfigTable::StringConfig::s_kInstance.Get(id);
    return row ? row->str : "";
}

std::string StringMgr::GetNumWord(int digit) const {
    static constexpr const char* words[] = {"零", "一", "二", "三", "四", "五", "六", "七", "八", "九"};
    return digit >= 0 && digit <= 9 ? words[digit] : "";
}

// Zeros before the first digit stay silent, and a run of inner ones is spoken once, when a later
// digit follows: 1005 gives "一千零五". Zeros at the end are only reported through endsWithZero.
std::string StringMgr::GetForNumRead(int group, bool& endsWithZero, bool vertical) const {
    static constexpr std::pair<int, const char*> units[] = {
        {1000, "千"}, {100, "百"}, {10, "十"}, {1, nullptr}};
    const std::string gap = vertical ? "\n" : "";
    std::string text;
    endsWithZero = false;
    for (const auto& [value, unit] : units) {
        const int digit = group / value % 10;
        if (digit == 0) {
            endsWithZero = !text.empty();
            continue;
        }
        if (std::exchange(endsWithZero, false)) text += GetNumWord(0) + gap;
        const bool isTeen = value == 10 && digit == 1 && text.empty();  // 15 is "ten five"
        if (!isTeen) text += GetNumWord(digit) + (unit ? gap : "");
        if (unit) text += unit + gap;
    }
    return text;
}

// Reads the number in groups of four digits. "Zero" is spoken between two groups when the first ends with a 0
// or the second starts with one.
std::string StringMgr::GetNumReadWord(int64_t value, bool vertical) const {
    if (value < 0) return "";
    if (value == 0) return GetNumWord(0);
    constexpr int64_t tenThousand = 10000, hundredMillion = tenThousand * tenThousand;
    const std::string gap = vertical ? "\n" : "";
    std::string text;
    bool zeroBefore = false;
    auto readGroup = [&](int group) {
        if (group == 0) {
            zeroBefore = true;
            return false;
        }
        // 10005 becomes "一万零五", since its second group, 5, is below 1000.
        if (!text.empty() && (zeroBefore || group < 1000)) text += GetNumWord(0) + gap;
        text += GetForNumRead(group, zeroBefore, vertical);
        return true;
    };
    // Each round reads eight digits as two groups. The first unit, 10^16, reaches the top of
    // int64_t; 10^16 itself becomes "一亿亿".
    for (int64_t unit = hundredMillion * hundredMillion; unit >= 1; unit /= hundredMillion) {
        const int64_t eightDigits = value / unit % hundredMillion;
        if (readGroup(eightDigits / tenThousand)) text += gap + "万" + gap;
        const bool hasLowGroup = readGroup(eightDigits % tenThousand);
        // Leading empty blocks get no unit. After an empty low group the text already ends with
        // the gap of the unit before.
        if (unit > 1 && !text.empty()) text += (hasLowGroup ? gap : "") + "亿" + gap;
    }
    return text;
}

void StringMgr::setTip(const std::string& text) {
    m_tip = text;
    replace_str(m_tip, "/", "\n");
}

void StringMgr::saveOaid(const char* id) {
    ClientCfg::getInstance().setString("general", "UniqueOaid", id);
}
