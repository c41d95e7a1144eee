/*
 * Keeps a list of tags without duplicates, and centres an 800 x 480 layout: a visible width of
 * 1000 gives an x offset of 100.
 */
#include "widgets/ui_mgr.h"

#include <algorithm>

#include "engine/view.h"

UiMgr& UiMgr::getInstance() {
    static auto* instance = new UiMgr;
    return *instance;
}

void UiMgr::addOpendUi(int tag) {
    if (std::ranges::count(m_openTags, tag) == 0) m_openTags.push_back(tag);
}

float UiMgr::getOffsetX() const {
    return (engine::View::getInstance().getVisibleSize().width - 800) / 2;
}

float UiMgr::getOffsetY() const {
    return (engine::View::getInstance().getVisibleSize().height - 480) / 2;
}
