/*
 * Masks listed words in a text. add() enters every beginning of a word in a hash map;
 * findCandidates() extends a piece of text from each character for as long as it is such a
 * beginning, and mask() replaces the words found, one after the other, in a fixed order.
 */
#include "config/word_list.h"

#include <algorithm>
#include <utility>

#include "base/text.h"

// Where the UTF-8 character that starts at `start` ends.
static size_t endOfCharacter(std::string_view text, size_t start) {
    size_t end = start + 1;
    while (end < text.size() && (text[end] & 0xC0) == 0x80) ++end;
    return end;
}

static std::string_view firstCharacter(std::string_view word) {
    return word.substr(0, endOfCharacter(word, 0));
}

void WordList::add(const std::string& word) {
    if (word.empty()) return;
    int* ending = nullptr;
    for (size_t length = 0; length < word.size();) {
        length = endOfCharacter(word, length);
        // An entry that exists keeps its index: adding "abc" after "ab" leaves "ab" a word.
        ending = &m_beginnings.try_emplace(word.substr(0, length), noWord).first->second;
    }
    if (*ending != noWord) return;
    *ending = static_cast<int>(m_words.size());
    m_words.push_back(word);
    if (word.find('*') != std::string::npos) m_starred.push_back(*ending);
}

std::vector<int> WordList::findCandidates(std::string_view text) const {
    std::vector<int> found;
    for (size_t start = 0; start < text.size(); start = endOfCharacter(text, start)) {
        for (size_t end = start; end < text.size();) {
            end = endOfCharacter(text, end);
            const auto beginning = m_beginnings.find(text.substr(start, end - start));
            // No word begins like this, so no longer piece can match either.
            if (beginning == m_beginnings.end()) break;
            if (beginning->second != noWord) found.push_back(beginning->second);
        }
    }
    // Without a first replacement no new "*" appears, so the starred words needn't be tried.
    if (found.empty()) return found;
    for (int index : m_starred) {
        if (text.find(firstCharacter(m_words[index])) != std::string_view::npos) found.push_back(index);
    }
    return found;
}

void WordList::mask(std::string& text) const {
    std::vector<int> candidates = findCandidates(text);
    std::ranges::sort(candidates, {},
                      [this](int index) { return std::pair(firstCharacter(m_words[index]), index); });
    // A word that occurs twice was found twice; the sorting has put equal indices side by side.
    candidates.erase(std::unique(candidates.begin(), candidates.end()), candidates.end());
    for (int index : candidates) replace_str(text, m_words[index], "*");
}
