/*
 * Turns a table's XML file into rows. Load and ReLoad share read(), which takes the text from the
 * loader, parses it and gives each element to the virtual readRow; the flag `again` makes that
 * look for a known row to refill.
 */
#include "config/table.h"

#include <tinyxml2.h>

#include "engine/log.h"

namespace config {

bool AnyTable::Load(IXmlLoader& loader, bool fromUpdate) {
    return read(loader, fromUpdate, false);
}

bool AnyTable::ReLoad(IXmlLoader& loader, bool releaseFirst) {
    // Releasing destroys the rows, so pointers to them from before can't be used afterwards.
    if (releaseFirst) Release();
    return read(loader, false, true);
}

bool AnyTable::read(IXmlLoader& loader, bool fromUpdate, bool again) {
    if (!loader.Load(m_file.c_str(), fromUpdate)) {
        loader.OnError((m_file + " Load Failed!  ").c_str());
        return false;
    }
    const char* text = loader.GetXmlBuffer();
    tinyxml2::XMLDocument document;
    if (document.Parse(text) != tinyxml2::XML_SUCCESS) {
        loader.OnError((m_file + "   " + (*text ? document.ErrorStr() : "is missing or empty")).c_str());
        return false;
    }
    bool anyName = m_freeNames && !again;
    // A null name matches any element.
    const auto* root = document.FirstChildElement(anyName ? nullptr : "root");
    if (!root) {
        engine::log("%s has no element \"root\"", m_file.c_str());
        return false;
    }
    const auto* element = root->FirstChildElement(anyName ? nullptr : "content");
    // A table without rows still counts as loaded.
    if (!element) return true;
    for (; element; element = element->NextSiblingElement()) readRow(*element, again);
    m_columns.report(m_file);
    return true;
}

}  // namespace config
