// A list of words that finds its members in a text, at a cost that doesn't grow with their number.
#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

class WordList {
public:
    void add(const std::string& word);  // empty and known words are passed over
    bool empty() const { return m_words.empty(); }

    // Puts a "*" in the place of each word. Where words overlap, the one with the lower first character wins,
    // then the one that was added first.
    void mask(std::string& text) const;

private:
    static constexpr int noWord = -1;
    struct Hash : std::hash<std::string_view> {
        using is_transparent = void;
    };

    std::vector<int> findCandidates(std::string_view text) const;

    std::vector<std::string> m_words;
    // Every beginning of a word, in whole characters, with the index of the word that ends there.
    std::unordered_map<std::string, int, Hash, std::equal_to<>> m_beginnings;
    std::vector<int> m_starred;  // words with a "*" in them: masking others can make them appear
};
