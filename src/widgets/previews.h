// Previews of equipment whose pictures arrive one after the other start again together, a moment after the
// first has asked for it.
#pragma once

namespace widgets {

class Previews {
public:
    static Previews& ofSlots();
    static Previews& ofScripts();

    void requestStart() { m_requested = true; }
    // Every frame: true once, when the wait is over.
    bool isDue(float seconds);
    void reset() { *this = {}; }

private:
    bool m_requested = false;
    float m_waited = 0;  // seconds
};

}  // namespace widgets
