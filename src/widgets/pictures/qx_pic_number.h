// A short text of digits and signs drawn with pictures, and a countdown that writes itself in it.
#pragma once

#include <string>
#include <vector>

#include "widgets/pictures/qx_ui_sprite.h"

class QXPicNumber : public Widget<engine::Node, ENT_PIC_NUMBER> {
public:
    // Pictures of the characters, in the order of "0123456789:,.%+-*/=". Those missing look like the first.
    static QXPicNumber* create(const std::vector<std::string>& pictures) {
        return engine::make<QXPicNumber>(pictures);
    }
    bool init(const std::vector<std::string>& pictures);
    void ReSetPic(const std::vector<std::string>& pictures) { m_pictures = pictures; }  // of the next text

    void setNumber(const std::string& text);
    const std::string& GetNumber() const { return m_text; }
    void SetStyle(int alignment);  // about the node's place: 0 left, 1 centre, 2 right

    // Counts down every second, as a clock (0) or as seconds (1), and tells the script's function of its end,
    // with the handle.
    void SetTime(int seconds, int showType, const std::string& endFunction);
    void setRunTime(int seconds);  // shown from the next second on
    void ShowType(int showType);
    void SetEvent(const std::string& endFunction) { m_endLua = endFunction; }
    void Play();
    void Stop() { stopTimer({this, &QXPicNumber::RuningTime}); }

private:
    void PrintNumber();
    void InitPicNode(size_t count);
    void RuningTime(float);
    void showSeconds();

    std::vector<std::string> m_pictures;
    std::string m_text;
    int m_alignment = 1;
    engine::Node* m_container = nullptr;
    std::vector<QXUISprite*> m_characters;  // those left over are hidden
    int m_seconds = 0;
    int m_showType = 0;
    std::string m_endLua;
};
