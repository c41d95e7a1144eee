#include "base/text.h"

#include <iconv.h>

#include <algorithm>
#include <bit>
#include <cstring>

#include "base/day_time.h"
#include "base/utf16.h"
#include "engine/log.h"

std::string& trim_left(std::string& text) {
    return DayTime::trimLeft(text, " ");
}
std::string& trim_left_right(std::string& text) {
    return DayTime::trim(text, " ");
}

std::string trim_remove_xml(const std::string& text) {
    std::string result;
    size_t start = 0;
    for (;;) {
        size_t open = text.find('<', start), close = text.find('>', start);
        if (close == std::string::npos || open > close) return result + text.substr(start);
        result.append(text, start, open - start);
        start = close + 1;
    }
}

std::string trim_left_main(const std::string& text) {
    size_t end = std::min({text.find(' '), text.find(':'), text.find("：")});
    return end == 0 ? text : text.substr(0, end);
}

std::string GetWordsCut(const std::string& text, int max) {
    std::vector<std::string> characters;
    SplitStringInVector(text, characters);
    if (max <= 0 || characters.size() <= static_cast<size_t>(max)) return text;
    std::string result;
    for (int i = 0; i < max; ++i) result += characters[i];
    return result + "...";
}

std::string replaceStr(const std::string& text, const std::string& from, const std::string& to) {
    size_t at = text.find_first_of(from);
    if (at == std::string::npos || at == 0) return "";
    return text.substr(0, at) + to + text.substr(std::min(at + from.size(), text.size()));
}

void replace_str(std::string& text, const std::string& from, const std::string& to) {
    if (!to.empty()) DayTime::replaceAll(text, from, to);
}

void SplitString(const std::string& text, std::vector<std::string>& pieces, const std::string& separator) {
    pieces.clear();
    size_t start = 0;
    while (start < text.size()) {
        size_t end = separator.empty() ? text.size() : std::min(text.find(separator, start), text.size());
        pieces.push_back(text.substr(start, end - start));
        start = end + separator.size();
    }
}

std::vector<std::string> base::split(const std::string& text, const std::string& separator) {
    std::vector<std::string> pieces;
    SplitString(text, pieces, separator);
    return pieces;
}

static bool continues(char c) {
    return (c & 0xC0) == 0x80;
}

void SplitStringInVector(const std::string& text, std::vector<std::string>& characters) {
    characters.clear();
    for (char c : text) {
        if (characters.empty() || !continues(c)) characters.emplace_back();
        characters.back() += c;
    }
}

std::string Long64ToString(int64_t value) {
    return std::to_string(value);
}

float Get100_Percent(int64_t value, int64_t max) {
    max = std::max<int64_t>(max, 1);
    int64_t part = std::clamp<int64_t>(value, 0, max);
    if (max > 100000) {
        for (; max >= 100000; max /= 4) part /= 4;
    }
    if (part == 0 && value > 0) part = 1;
    return part * 100.0f / max;
}

bool IsValuePct(int value) {
    return value < -100000 || value > 100000;
}

int ValuePctTrans(int value) {
    return (value > 100000 ? value - 100000 : value + 100000) / 100;
}

void GetNumString(std::string& out, int a, int b) {
    bool percent = IsValuePct(a);
    auto shown = [percent](int value) {
        return percent ? std::to_string(ValuePctTrans(value)) + "%" : std::to_string(value);
    };
    out = b < 0 ? shown(a) : shown(a) + "-" + shown(b);
}

bool utf8_check(const char* bytes, size_t length) {
    size_t missing = 0;  // bytes until the character is complete
    for (size_t i = 0; i < length; ++i) {
        if (continues(bytes[i]) != (missing > 0)) return false;
        if (missing > 0) {
            --missing;
            continue;
        }
        int ones = std::countl_one(static_cast<unsigned char>(bytes[i]));
        if (ones > 6) return false;
        missing = ones > 0 ? ones - 1 : 0;
    }
    return missing == 0;
}

int code_convert(const char* from, const char* to, const char* input, size_t inputSize, char* output,
                 size_t outputSize) {
    std::memset(output, 0, outputSize);
    iconv_t converter = iconv_open(to, from);
    if (converter == reinterpret_cast<iconv_t>(-1)) return -1;
    char* in = const_cast<char*>(input);  // only read
    size_t failed = iconv(converter, &in, &inputSize, &output, &outputSize);
    iconv_close(converter);
    return failed == static_cast<size_t>(-1) ? -1 : 0;
}

std::string GBKToUTF8(const std::string& text) {
    return text;
}

std::string UTF8ToGBK(const std::string& text) {
    std::string result(2 * text.size() + 2, '\0');
    if (code_convert("UTF-8", "GBK", text.data(), text.size(), result.data(), result.size()) != 0) {
        engine::log("A text of %zu bytes can't be converted to GBK", text.size());
        return "";
    }
    return result.c_str();
}

std::string convertName(const unsigned short* text) {
    char name[256] = "";
    Utf16ToUtf8(text, name, sizeof name);
    return name;
}

static std::function<void(const std::string&)>& clipboard() {
    static auto* copy = new std::function<void(const std::string&)>;
    return *copy;
}

void base::setClipboard(std::function<void(const std::string&)> copy) {
    clipboard() = std::move(copy);
}

void CopyWord(const std::string& text) {
    if (!text.empty() && clipboard()) clipboard()(text);
}

int CopyToClipboard(const char*, int) {
    return 0;
}
int GetTextFromClipboard(std::string&) {
    return 0;
}
