// What players may write: the forbidden words, which are masked in any text, and the rules for names.
#pragma once

#include <string>
#include <vector>

#include "config/word_list.h"

class FilterMgr {
public:
    static FilterMgr& getInstance();
    void Destroy() { m_fragments.clear(); }

    // Forbidden words. They stay until the process ends.
    void ReadKeyWords();       // those of "gamekey.txt", unless there are words already
    void ReadBannedWordXml();  // adds those of the table
    // Puts a "*" in the place of each word. Whether the text changed; true also while there is no word at
    // all.
    bool FilterText(std::string& text) const;

    // What the checks below answer. The unnamed number that they take has no meaning.
    enum Result : int {
        accepted = 0,
        forbiddenFragment = -351,
        tooLong = -352,
        empty = -353,
        forbiddenCharacter = -354,
        chatEmpty = -355,
        chatTooLong = -356,
    };
    using Fragments = std::vector<std::string>;

    // Names: no blanks or punctuation. The first form counts bytes; the second counts UTF-16 units and also
    // refuses Chinese punctuation.
    int IsNameLegal(const std::string& name, int limit, int = 0) const;
    int IsNameLegal(const unsigned short* name, int limit, int = 0) const;
    // Fragments that a name may not contain in any case of letters: those of the given list, or the own.
    int IsNameInNameFilterFile(const std::string& name) const;
    int IsNameInNameFilterFile(const std::string& name, const Fragments* list) const;
    int CheckName(const std::string& name, int limit, int, const Fragments* list) const;  // both checks
    int is_a_valid_name(const std::string& name, int limit, int = 0) const;

    // Other texts. Chat either has its fragments masked or is refused for them.
    int IsContentLegal(const std::string& text, int limit, int = 0) const;
    int CheckContent(const std::string& text, int limit, int, const Fragments* list) const;
    int WordsFilterForChat(std::string& text, const Fragments* list, bool mask) const;
    int words_filter(std::string& text, int limit, bool mask) const;

private:
    WordList m_keyWords;
    Fragments m_fragments;  // the game ships none
};
