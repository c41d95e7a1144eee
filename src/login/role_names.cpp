/*
 * Reads three lists of names from one file, leaves out those that the label or the filter refuses,
 * and draws from the rest at random. read has to come before draw, which otherwise finds the lists
 * empty.
 */
#include "login/role_names.h"

#include "base/text.h"
#include "config/filter_mgr.h"
#include "engine/files.h"
#include "widgets/texts/qx_label.h"

// A list is written as "NameOne=(a,b,c)".
static std::vector<std::string> readList(const std::string& file, const std::string& key) {
    // A missing key gives npos, and a search from there gives npos too, so one test covers both.
    const size_t found = file.find(key), end = file.find(')', found);
    if (end == std::string::npos) return {};
    const size_t start = found + key.size();
    std::vector<std::string> names = base::split(file.substr(start, end - start), ",");
    const QXLabel* label = QXLabel::create(false);
    std::erase_if(names, [label](std::string name) {
        return !label->CheckString(name) || FilterMgr::getInstance().FilterText(name);
    });
    return names;
}

void RoleNames::read() {
    const std::string file = engine::Files::getInstance().readText("createname.txt");
    m_firstParts = readList(file, "NameOne=(");
    m_secondParts = readList(file, "NameTwo=(");
    m_wholeNames = readList(file, "NameThree=(");
}

std::optional<std::string> RoleNames::draw() {
    // An odd number joins two parts, an even one takes a whole name.
    if (m_chance() % 2 == 1) return drawFrom(m_firstParts) + drawFrom(m_secondParts);
    if (m_wholeNames.empty()) return {};
    return drawFrom(m_wholeNames);
}

std::string RoleNames::drawFrom(const List& list) {
    // The test also keeps the remainder from dividing by zero.
    return list.empty() ? "" : list[m_chance() % list.size()];
}
