// The pictures that are loaded before the player enters the world, and what keeps them loaded.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/texture.h"

// A row of "preloadlist.xml": an atlas, or a family of them for the look of roles.
struct loadItem {
    enum Picture { roleFamily, compressed };  // any other number: an atlas with a ".png"

    std::string id;
    int picType = 0;
    int isMale = 0;
    int rolePart = 0;
    int roleType = 0;
    int isSingle = 0;
};

class ResoursLoadMgr {
public:
    static ResoursLoadMgr& getInstance();

    // Reads the list anew.
    void readpreLoadInfo();
    const std::vector<loadItem>& getPreloadList() const { return m_preloadList; }

    // Holds a texture. The first one of a name stays.
    void saveTextureCache(const std::string& name, engine::Texture* texture);

private:
    std::vector<loadItem> m_preloadList;
    std::map<std::string, engine::Ref<engine::Texture>> m_textures;
};
