// Small services that web requests and tools use: the device's clock, whole files, plain texts, web
// addresses. Texts are taken byte by byte.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

class DayTime {
public:
    // Since 1970: milliseconds (the two are the same), and seconds.
    static int64_t tick();
    static int64_t getMilliseconds();
    static int64_t now();
    static int64_t getSeconds();

    // False for a missing file, which leaves `out`, and for an empty one.
    static bool loadFile(const std::string& path, std::string& out);

    // Appends the pieces between any of the delimiter characters, never an empty one; answers how many `out`
    // holds.
    static int stringSplit(const std::string& text, const std::string& delimiters,
                           std::vector<std::string>& out);
    static std::string& replaceAll(std::string& text, const std::string& from, const std::string& to);

    // Cut any of the characters off the ends.
    static std::string& trimLeft(std::string& text, const std::string& chars);
    static std::string& trimRight(std::string& text, const std::string& chars);
    static std::string& trim(std::string& text, const std::string& chars);

    // Escapes what can't stand in a web address. What divides one ("/", "?", "&", "=") passes.
    static bool isSafeUrlChar(char c);
    static std::string urlEncode(const std::string& text);
};
