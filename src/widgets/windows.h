// The scene of the world and the windows over the game, found by name.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/scene.h"

class QXLayer;

namespace widgets {

class Windows {
public:
    static Windows& getInstance();

    // The world's scene is made on first use and kept until the world closes. The application hands in how.
    engine::Scene* getWorldScene();
    bool hasWorldScene() const { return m_scene != nullptr; }
    void setSceneMaker(std::function<engine::Scene*()> make) { m_makeScene = std::move(make); }
    void setScene(engine::Scene* scene) { m_scene = scene; }
    // Where windows lie: in the world's scene while there is one, otherwise in the running one; or null.
    engine::Scene* getScene() const;

    // The scripts have built the main interface.
    bool areReady() const { return m_ready; }
    void setReady(bool ready) { m_ready = ready; }

    // A new window lies above the others and replaces those of its name.
    void add(engine::Node* window, const std::string& name);
    engine::Node* find(const std::string& name) const;                    // or null
    const std::vector<std::string>& getNames() const { return m_names; }  // the oldest first
    int getTopOrder() const;
    bool remove(const std::string& name);  // whether there was one
    void removeAll();
    // Closes the scripts' windows that `shallClose` picks, each in its own manner.
    void closeThose(const std::function<bool(QXLayer&)>& shallClose);

    // A message box, above all windows.
    void showDialog(engine::Node* box);

    // The client's version and the time of its build, in a corner of the world's scene.
    void createVersionLabels();
    void showVersion(bool shown);

private:
    void forget(const std::string& name);

    std::function<engine::Scene*()> m_makeScene = engine::Scene::create;
    engine::Ref<engine::Scene> m_scene;
    std::vector<std::string> m_names;
    bool m_ready = false;
};

}  // namespace widgets
