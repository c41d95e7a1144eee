// An account's name and password: what they may be made of, and how the device remembers them.
#pragma once

#include <string>

std::string trimStr(std::string text);  // without carriage returns at its end

namespace login {

struct Account {
    std::string name, password;
};

// The settings keep the password enciphered, with a key of this device.
void remember(const Account& account);
Account rememberedAccount();

// Each is false for an empty text. "@" and "_" count as letters.
bool hasChinese(const std::string& text);
bool hasDigit(const std::string& text);
bool hasLetter(const std::string& text);
bool hasOnlyDigitsAndLetters(const std::string& text);
bool hasAllowedLength(const std::string& text);  // 6 to 16 bytes

// What the player is told on several screens.
constexpr const char* emptyAccountText = "账号和密码不能为空";
constexpr const char* chineseAccountText = "账号不能有汉字";
constexpr const char* badPasswordText = "密码由6~16位数字和字母组成";
inline std::string unknownFailureText(int code) {
    return "未知失败" + std::to_string(code);
}

}  // namespace login
