/*
 * Judges and masks what players write, by two separate stores. FilterText masks the words that the
 * two Read methods gather in m_keyWords, while the checks compare length, characters and fragments
 * and answer with a Result. Combined checks stop at the first failure, with length tested before
 * fragments. ReadKeyWords does nothing once there are words, so it has to run before
 * ReadBannedWordXml for both sources to count.
 */
#include "config/filter_mgr.h"

#include <algorithm>
#include <utility>

#include "base/text.h"
#include "base/utf16.h"
#include "config/tables.h"
#include "engine/files.h"

namespace {

// Blanks, line ends and punctuation: of ASCII, then general, Chinese, and of full and half width.
bool isForbiddenInNames(unsigned int character) {
    // The gaps between the ranges leave digits and letters free. The range from '[' to '`'
    // includes the underscore, so "a_b" is refused.
    static constexpr std::pair<unsigned int, unsigned int> ranges[] = {
        {'\t', '\n'},     {'\r', '\r'},     {' ', '/'},       {':', '@'},
        {'[', '`'},       {'{', 0x7F},      {0x2000, 0x2050}, {0x3000, 0x301F},
        {0xFF00, 0xFF0F}, {0xFF1A, 0xFF20}, {0xFF3B, 0xFF40}, {0xFF5B, 0xFF65},
    };
    return std::ranges::any_of(
        ranges, [&](auto range) { return character >= range.first && character <= range.second; });
}

// Changes ASCII letters only and keeps the length, so a position in the result is also valid in
// the original text. WordsFilterForChat relies on that.
std::string lowerCase(std::string text) {
    for (char& byte : text) {
        if (byte >= 'A' && byte <= 'Z') byte += 'a' - 'A';
    }
    return text;
}

}  // namespace

FilterMgr& FilterMgr::getInstance() {
    static auto* instance = new FilterMgr;
    return *instance;
}

// The file is "head|word|word...".
void FilterMgr::ReadKeyWords() {
    if (!m_keyWords.empty()) return;
    const std::vector<std::string> pieces =
        base::split(engine::Files::getInstance().readText("gamekey.txt"), "|");
    for (size_t index = 1; index < pieces.size(); ++index) m_keyWords.add(pieces[index]);
}

void FilterMgr::ReadBannedWordXml() {
    for (const auto& row : ConfigTable::BannedWordConfig::s_kInstance.rows()) m_keyWords.add(row.Word);
}

bool FilterMgr::FilterText(std::string& text) const {
    if (text.empty()) return false;
    if (m_keyWords.empty()) return true;
    const std::string before = text;
    m_keyWords.mask(text);
    return text != before;
}

int FilterMgr::IsNameLegal(const std::string& name, int limit, int) const {
    if (const int result = IsContentLegal(name, limit); result != accepted) return result;
    // Bytes of UTF-8 characters beyond ASCII are 0x80 or more and lie in none of the ranges, so
    // only ASCII characters can be refused here.
    const bool forbidden =
        std::ranges::any_of(name, [](unsigned char byte) { return isForbiddenInNames(byte); });
    return forbidden ? forbiddenCharacter : accepted;
}

int FilterMgr::IsNameLegal(const unsigned short* name, int limit, int) const {
    // A null name counts as empty.
    const unsigned int length = name ? _utf_length(name) : 0;
    if (length == 0) return empty;
    if (length > static_cast<unsigned int>(limit)) return tooLong;
    return std::any_of(name, name + length, isForbiddenInNames) ? forbiddenCharacter : accepted;
}

int FilterMgr::IsNameInNameFilterFile(const std::string& name) const {
    return IsNameInNameFilterFile(name, &m_fragments);
}

// Without a list everything is accepted.
int FilterMgr::IsNameInNameFilterFile(const std::string& name, const Fragments* list) const {
    if (!list) return accepted;
    const std::string lowered = lowerCase(name);
    for (const std::string& fragment : *list) {
        if (lowered.find(lowerCase(fragment)) != std::string::npos) return forbiddenFragment;
    }
    return accepted;
}

int FilterMgr::CheckName(const std::string& name, int limit, int, const Fragments* list) const {
    const int result = IsNameLegal(name, limit);
    return result != accepted ? result : IsNameInNameFilterFile(name, list);
}

int FilterMgr::is_a_valid_name(const std::string& name, int limit, int) const {
    return CheckName(name, limit, 0, &m_fragments);
}

int FilterMgr::IsContentLegal(const std::string& text, int limit, int) const {
    if (text.empty()) return empty;
    // The limit is in bytes: with 12, four Chinese characters of three bytes each just fit.
    // cmp_greater keeps a negative limit from turning into a huge unsigned number.
    return std::cmp_greater(text.size(), limit) ? tooLong : accepted;
}

int FilterMgr::CheckContent(const std::string& text, int limit, int, const Fragments* list) const {
    const int result = IsContentLegal(text, limit);
    return result != accepted ? result : IsNameInNameFilterFile(text, list);
}

int FilterMgr::WordsFilterForChat(std::string& text, const Fragments* list, bool mask) const {
    if (text.empty()) return chatEmpty;
    if (!list) return accepted;
    for (const std::string& fragment : *list) {
        // An empty fragment would match at every position without moving the search forward, and
        // masking would never end.
        if (fragment.empty()) continue;
        // Made anew for each fragment, because an earlier one may have masked part of the text.
        const std::string lowered = lowerCase(text), wanted = lowerCase(fragment);
        // Continues behind each hit, so hits don't overlap: "aa" in "aaa" gives "**a".
        for (size_t at = lowered.find(wanted); at != std::string::npos;
             at = lowered.find(wanted, at + wanted.size())) {
            // Without masking, the first hit refuses the text and leaves it unchanged. The code
            // differs from the forbiddenFragment of the name checks.
            if (!mask) return forbiddenCharacter;
            text.replace(at, wanted.size(), wanted.size(), '*');
        }
    }
    return accepted;
}

int FilterMgr::words_filter(std::string& text, int limit, bool mask) const {
    const int result = WordsFilterForChat(text, &m_fragments, mask);
    // The length is tested after masking, so a text refused as too long may already have been
    // changed.
    return result == accepted && std::cmp_greater(text.size(), limit) ? chatTooLong : result;
}
