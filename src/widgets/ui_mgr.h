// The list of open native windows, by their tags. The game's windows are all the scripts'
// ("widgets/windows.h"), so it has no scene and opens nothing.
#pragma once

#include <vector>

#include "engine/geometry.h"

namespace engine {
class Node;
}

class UiMgr {
public:
    static UiMgr& getInstance();
    void destroy() { m_openTags.clear(); }

    void addOpendUi(int tag);
    void removeOpendUi(int tag) { std::erase(m_openTags, tag); }
    const std::vector<int>& getOpendUi() const { return m_openTags; }

    // Of a layout of 800 x 480 in the middle of the window.
    float getOffsetX() const;
    float getOffsetY() const;

    // Without effect.
    engine::Node* getCurScene() const { return nullptr; }

private:
    std::vector<int> m_openTags;
};
