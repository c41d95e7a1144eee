/*
 * Counts references atomically and destroys the object after a last call in which it may still be
 * taken up again.
 */
#include "engine/object.h"

namespace engine {

void Object::retain() {
    m_references.fetch_add(1, std::memory_order_relaxed);
}

void Object::release() {
    if (m_references.fetch_sub(1, std::memory_order_acq_rel) != 1) return;
    // With the count back at one, a reference taken and dropped inside onLastRelease doesn't start
    // the destruction a second time.
    m_references.store(1, std::memory_order_relaxed);
    onLastRelease();
    if (m_references.fetch_sub(1, std::memory_order_acq_rel) == 1) delete this;
}

}  // namespace engine
