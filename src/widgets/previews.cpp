/*
 * Gathers start requests into one: isDue adds up frame times while a request waits and fires once
 * 0.2 seconds are reached.
 */
#include "widgets/previews.h"

namespace widgets {

Previews& Previews::ofSlots() {
    static Previews previews;
    return previews;
}

Previews& Previews::ofScripts() {
    static Previews previews;
    return previews;
}

bool Previews::isDue(float seconds) {
    constexpr float wait = 0.2f;
    if (!m_requested) return false;
    m_waited += seconds;
    if (m_waited < wait) return false;
    reset();
    return true;
}

}  // namespace widgets
