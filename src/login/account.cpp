#include "login/account.h"

#include <algorithm>

#include "base/day_time.h"
#include "base/settings.h"

std::string trimStr(std::string text) {
    return DayTime::trimRight(text, "\r");
}

namespace login {

static bool isDigit(char c) {
    return c >= '0' && c <= '9';
}

static bool isLetter(char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '@' || c == '_';
}

void remember(const Account& account) {
    ClientCfg& settings = ClientCfg::getInstance();
    settings.setString("general", "user", account.name);
    settings.setString("general", "pwd", account.password);
    settings.flush();
}

Account rememberedAccount() {
    const ClientCfg& settings = ClientCfg::getInstance();
    return {trimStr(settings.getString("general", "user", "")),
            trimStr(settings.getString("general", "pwd", ""))};
}

bool hasChinese(const std::string& text) {
    return std::ranges::any_of(text, [](unsigned char byte) { return byte >= 0xA1 && byte != 0xA3; });
}

bool hasDigit(const std::string& text) {
    return std::ranges::any_of(text, isDigit);
}

bool hasLetter(const std::string& text) {
    return std::ranges::any_of(text, isLetter);
}

bool hasOnlyDigitsAndLetters(const std::string& text) {
    return !text.empty() && std::ranges::all_of(text, [](char c) { return isDigit(c) || isLetter(c); });
}

bool hasAllowedLength(const std::string& text) {
    return text.size() >= 6 && text.size() <= 16;
}

}  // namespace login
