// What check boxes and radio buttons share: five pictures named by their ids, a text beside them, and another
// widget whose taps count as theirs.
#pragma once

#include "engine/check_box.h"
#include "widgets/pictures/state_pictures.h"
#include "widgets/texts/qx_label.h"

class MarkedChoice {
public:
    // The box, the box under the finger, its mark, and the two while it is disabled.
    void LoadByPIR(const std::string& back, const std::string& backSelected, const std::string& cross,
                   const std::string& backDisabled, const std::string& crossDisabled);
    // Takes the pictures' size and counts their atlas as used, without fetching or showing them.
    void AddCacheInfo(const std::string& back, const std::string& backSelected, const std::string& cross,
                      const std::string& backDisabled, const std::string& crossDisabled);

    // The text to the right of the box, or at a place measured from the box's upper left corner.
    void SetFontSizeAndColor(int fontSize, const engine::Color3& color);
    void SetString(const std::string& text) { caption().setString(text); }
    void SetStringEx(const std::string& text, int x, int fromTop);
    std::string GetString() const { return m_caption ? m_caption->getString() : ""; }

    // The other widget isn't owned; once it is gone it is forgotten.
    void SetLinkNode(engine::Node* widget) { m_linked = widget; }

protected:
    explicit MarkedChoice(engine::MarkControl& control);
    ~MarkedChoice() = default;

    bool isOnTextOrLink(const engine::Vec2& world) const;

private:
    QXLabel& caption();

    engine::MarkControl& m_control;
    StatePictures m_pictures;
    engine::Ref<QXLabel> m_caption;  // null until it is asked for
    WidgetPointer m_linked;
};
