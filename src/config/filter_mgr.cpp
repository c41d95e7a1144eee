#include "config/filter_mgr.h"

#include <algorithm>
#include <set>

#include "base/text.h"

namespace {

// A byte that isn't the first of its character.
bool isInside(char byte) {
    return (byte & 0xC0) == 0x80;
}

std::string firstCharacter(const std::string& text) {
    size_t length = 1;
    while (length < text.size() && isInside(text[length])) ++length;
    return text.substr(0, length);
}

}  // namespace

FilterMgr& FilterMgr::getInstance() {
    static auto* instance = new FilterMgr;
    return *instance;
}

void FilterMgr::add(const std::vector<std::string>& words) {
    for (const std::string& word : words) {
        if (word.empty()) continue;
        auto& same = m_words[firstCharacter(word)];
        if (std::find(same.begin(), same.end(), word) == same.end()) same.push_back(word);
    }
}

void FilterMgr::filter(std::string& text) const {
    std::vector<std::string> characters;
    SplitStringInVector(text, characters);
    for (const std::string& first : std::set<std::string>(characters.begin(), characters.end())) {
        auto found = m_words.find(first);
        if (found == m_words.end()) continue;
        for (const std::string& word : found->second) replace_str(text, word, "*");
    }
}
