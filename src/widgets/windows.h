// The windows over the game, found by name.
#pragma once

#include <string>
#include <vector>

#include "engine/scene.h"

namespace widgets {

class Windows {
public:
    static Windows& getInstance();

    // The scene in which they lie: the world's while there is one, otherwise the running one; or null.
    void setScene(engine::Scene* scene) { m_scene = scene; }
    engine::Scene* getScene() const;

    // A new window lies above the others and replaces those of its name.
    void add(engine::Node* window, const std::string& name);
    bool remove(const std::string& name);  // whether there was one
    void removeAll();

private:
    engine::Ref<engine::Scene> m_scene;
    std::vector<std::string> m_names;  // the oldest first
};

}  // namespace widgets
