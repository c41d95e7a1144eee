#include "role/role.h"

bool Role::init(eCreatureType type, int64_t id) {
    m_type = type;
    m_id = id;
    return true;
}

int64_t Role::getAttribute(int id) const {
    auto found = m_attributes.find(id);
    return found == m_attributes.end() ? 0 : found->second;
}
