/*
 * Stores check values by package name under a mutex, and the custom folder.
 */
#include "resource/c_mgr_resource.h"

#include "engine/files.h"

bool CMgrResource::saveZPK(const std::string& name, const std::string& value) {
    std::lock_guard lock(m_mutex);
    m_values[name] = value;
    return true;
}

bool CMgrResource::chekZPK(const std::string& name, const std::string& value) {
    std::lock_guard lock(m_mutex);
    // Looking up an unknown name adds it with an empty value, so this writes too.
    return m_values[name] == value;
}

void CMgrResource::setCustom(const std::string&) {
    m_customPath = engine::Files::getInstance().getWritablePath();
}
