// The numbered texts that players read, and other small services for texts.
#pragma once

#include <cstdint>
#include <string>

class StringMgr {
public:
    static StringMgr& getInstance();

    std::string getString(int id) const;  // empty when there is none

    // A number as it is read aloud, 105 as "一百零五"; `breaks` writes a word on each line.
    std::string GetNumReadWord(int64_t value, bool breaks) const;

    // The device's back key, and whoever else wants to leave the game.
    void ExitGameAskEx();

    // The device's advertising identifier, kept in the settings.
    void saveOaid(const char* id);
};
