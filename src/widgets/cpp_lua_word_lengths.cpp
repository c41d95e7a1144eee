// Widths of characters, money as text, and lists of points for a moment.
#include "base/text.h"
#include "engine/files.h"
#include "widgets/cpp_lua.h"

// "24TypeaAS12BDWAS20ED": font size 24 with the widths of "a" and "W"; then the next size.
void CppLua::ReadWordLenthData() {
    // Starts from nothing, so reading again also drops widths that came from AddWordLenth.
    m_wordWidths.clear();
    std::vector<std::string> records, parts, entries;
    SplitString(engine::Files::getInstance().readText("WordLenth.txt"), records, "ED");
    for (const std::string& record : records) {
        SplitString(record, parts, "Type");
        if (parts.size() != 2) continue;
        // The size is read and the entries are cut out before the inner loop, because that loop
        // reuses parts and overwrites both halves of the record.
        const int fontSize = atoi(parts[0].c_str());
        SplitString(parts[1], entries, "BD");
        for (const std::string& entry : entries) {
            SplitString(entry, parts, "AS");
            if (parts.size() == 2) AddWordLenth(fontSize, parts[0], atoi(parts[1].c_str()));
        }
    }
}

void CppLua::AddWordLenth(int fontSize, const std::string& text, int width) {
    m_wordWidths[fontSize][text] = width;
}

int CppLua::GetWordLenth(int fontSize, const std::string& text) const {
    // An unknown size or text gives 0, and find adds no entry for it as [] would.
    auto widths = m_wordWidths.find(fontSize);
    if (widths == m_wordWidths.end()) return 0;
    auto found = widths->second.find(text);
    return found == widths->second.end() ? 0 : found->second;
}

std::string CppLua::GetShowMoneyString(int64_t value, int mode) {
    constexpr int64_t tenThousand = 10'000, hundredMillion = 100'000'000;
    if (mode != 1) return std::to_string(value);
    const int64_t rest = value % hundredMillion;
    std::string text;
    if (value >= hundredMillion) text = std::to_string(value / hundredMillion) + "亿";
    // Amounts are cut, not rounded: 123456789 leaves a rest of 23456789 and gives "1亿2345万",
    // without the last 6789.
    if (rest >= tenThousand) return text + std::to_string(rest / tenThousand) + "万";
    // A rest below ten thousand shows only in amounts under a hundred million: 5000 gives "5000"
    // and 0 gives "0", but 100005000 gives just "1亿".
    if (std::abs(value) < hundredMillion && rest > -tenThousand) text += std::to_string(rest);
    return text;
}
