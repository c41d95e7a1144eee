// Free helpers for the texts of the game. All texts are UTF-8 unless a line says otherwise; characters are
// UTF-8 characters, blanks are spaces only.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string>
#include <vector>

// Cutting.
std::string& trim_left(std::string& text);
std::string& trim_left_right(std::string& text);
std::string trim_remove_xml(const std::string& text);  // without "<...>"
// The speaker of a chat line: the text up to the first blank or colon.
std::string trim_left_main(const std::string& text);
std::string GetWordsCut(const std::string& text, int max);  // at most `max` characters, then "..."

// Replacing. replaceStr fills the one marker of a template, such as "**": it looks for any character of
// `from`, and answers an empty text when there is none or when it is the first. replace_str replaces every
// `from`; it does nothing when one of the three is empty.
std::string replaceStr(const std::string& text, const std::string& from, const std::string& to);
void replace_str(std::string& text, const std::string& from, const std::string& to);

// Splitting into a fresh list: between whole separators, empty pieces kept except at the end; or into
// characters.
void SplitString(const std::string& text, std::vector<std::string>& pieces, const std::string& separator);
void SplitStringInVector(const std::string& text, std::vector<std::string>& characters);

// Numbers. Values beyond 100000 on either side stand for a percentage.
std::string Long64ToString(int64_t value);
float Get100_Percent(int64_t value, int64_t max);  // 0 to 100; what is positive never shows as 0
bool IsValuePct(int value);
int ValuePctTrans(int value);
void GetNumString(std::string& out, int a, int b);  // "a", or "a-b" when b isn't negative

// Character sets. Texts that scripts send to the server travel in GBK.
bool utf8_check(const char* bytes, size_t length);
std::string GBKToUTF8(const std::string& text);       // as it is: what reaches the client is UTF-8 already
std::string UTF8ToGBK(const std::string& text);       // empty when it can't be converted
std::string convertName(const unsigned short* text);  // from UTF-16, up to 255 bytes
int code_convert(const char* from, const char* to, const char* input, size_t inputSize, char* output,
                 size_t outputSize);  // 0, or -1

// Puts a text on the system's clipboard.
void CopyWord(const std::string& text);

// Without effect.
int CopyToClipboard(const char* text, int length);
int GetTextFromClipboard(std::string& text);

namespace base {
// The pieces of SplitString, as its result.
std::vector<std::string> split(const std::string& text, const std::string& separator);

// Hands in the way to the system's clipboard at the start.
void setClipboard(std::function<void(const std::string&)> copy);
}  // namespace base
