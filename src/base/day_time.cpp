/*
 * Gathers static helpers that share no state. The clock functions pass on those of base/clock.h
 * and the file reader that of base/file_tools.h, while the text functions work with character
 * searches, mostly in place on the caller's string.
 */
#include "base/day_time.h"

#include "base/clock.h"
#include "base/file_tools.h"
#include "engine/log.h"

int64_t DayTime::tick() {
    return getcurrTimeEx();
}
int64_t DayTime::getMilliseconds() {
    return getcurrTimeEx();
}
int64_t DayTime::now() {
    return timeout_gettime();
}
int64_t DayTime::getSeconds() {
    return timeout_gettime();
}

bool DayTime::loadFile(const std::string& path, std::string& out) {
    auto bytes = base::readFile(path);
    if (!bytes) return false;
    // An empty file still empties `out`, though the answer is false.
    out = std::move(*bytes);
    return !out.empty();
}

int DayTime::stringSplit(const std::string& text, const std::string& delimiters,
                         std::vector<std::string>& out) {
    size_t start = text.find_first_not_of(delimiters);
    while (start != std::string::npos) {
        size_t end = text.find_first_of(delimiters, start);
        out.push_back(text.substr(start, end - start));
        // After the last piece `end` is npos, and a search from there finds nothing, which ends
        // the loop. "a,,b" split at "," gives "a" and "b".
        start = text.find_first_not_of(delimiters, end);
    }
    return static_cast<int>(out.size());
}

std::string& DayTime::replaceAll(std::string& text, const std::string& from, const std::string& to) {
    // An empty text is found at every place, so the loop would not end.
    if (from.empty()) return text;
    // Goes on behind the inserted text, so replacing "a" with "aa" doesn't meet its own result.
    for (size_t at = text.find(from); at != std::string::npos; at = text.find(from, at + to.size())) {
        text.replace(at, from.size(), to);
    }
    return text;
}

std::string& DayTime::trimLeft(std::string& text, const std::string& chars) {
    return text.erase(0, text.find_first_not_of(chars));
}

std::string& DayTime::trimRight(std::string& text, const std::string& chars) {
    // When nothing but `chars` is left, npos + 1 is 0 and the whole text goes.
    return text.erase(text.find_last_not_of(chars) + 1);
}

std::string& DayTime::trim(std::string& text, const std::string& chars) {
    return trimRight(trimLeft(text, chars), chars);
}

bool DayTime::isSafeUrlChar(char c) {
    return std::string(" #%;[]^`{}").find(c) == std::string::npos;
}

std::string DayTime::urlEncode(const std::string& text) {
    std::string result;
    for (char c : text) {
        if (isSafeUrlChar(c) && c >= 0x20 && c < 0x7F) {
            result += c;
        } else {
            // Without the cast a byte such as 0xC3 could be widened as a negative number and print
            // as "ffffffc3".
            result += engine::format("%%%02x", static_cast<unsigned char>(c));
        }
    }
    return result;
}
