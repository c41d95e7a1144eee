#include "resource/resours_load_mgr.h"

#include <tinyxml2.h>

#include "engine/files.h"
#include "engine/log.h"

ResoursLoadMgr& ResoursLoadMgr::getInstance() {
    static auto* instance = new ResoursLoadMgr;
    return *instance;
}

void ResoursLoadMgr::readpreLoadInfo() {
    m_preloadList.clear();
    tinyxml2::XMLDocument document;
    document.Parse(engine::Files::getInstance().readText("preloadlist.xml").c_str());
    const tinyxml2::XMLElement* root = document.RootElement();
    if (document.Error() || !root) {
        engine::log("preloadlist.xml: %s", document.ErrorStr());
        return;
    }
    for (auto* row = root->FirstChildElement("preload"); row; row = row->NextSiblingElement("preload")) {
        const char* id = row->Attribute("id");
        m_preloadList.push_back({id ? id : "", row->IntAttribute("picType"), row->IntAttribute("isMale"),
                                 row->IntAttribute("rolePart"), row->IntAttribute("roleType"),
                                 row->IntAttribute("isSingle")});
    }
}

void ResoursLoadMgr::saveTextureCache(const std::string& name, engine::Texture* texture) {
    if (texture) m_textures.try_emplace(name, texture);
}
