// The numbered texts that players read, and other small services for texts.
#pragma once

#include <cstdint>
#include <string>

class StringMgr {
public:
    static StringMgr& getInstance();

    std::string getString(int id) const;  // empty when there is none

    // A number as it is read aloud, 105 as "一百零五"; `vertical` writes a word on each line.
    std::string GetNumReadWord(int64_t value, bool vertical) const;
    std::string GetForNumRead(int group, bool& endsWithZero, bool vertical) const;  // 0 to 9999
    std::string GetNumWord(int digit) const;

    void setTip(const std::string& text);  // "/" breaks a line
    const std::string& getTip() const { return m_tip; }

    // Asks whether the player wants to leave the game, as the device's back key does
    // (login/exit_game_ask_ui.cpp).
    void ExitGameAskEx();

    // The device's advertising identifier, kept in the settings.
    void saveOaid(const char* id);

private:
    std::string m_tip;
};

namespace config {

inline std::string text(int id) {
    return StringMgr::getInstance().getString(id);
}

}  // namespace config
