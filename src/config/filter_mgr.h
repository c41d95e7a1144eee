// The words that nobody shall read: finds them in what players type.
#pragma once

#include <string>
#include <unordered_map>
#include <vector>

class FilterMgr {
public:
    static FilterMgr& getInstance();
    void Destroy() { m_words.clear(); }

    void add(const std::vector<std::string>& words);
    bool hasWords() const { return !m_words.empty(); }

    // Puts a "*" in the place of each word.
    void filter(std::string& text) const;

private:
    std::unordered_map<std::string, std::vector<std::string>> m_words;  // by their first character
};
