// The scene of the game. The map and the windows are added by others; its own is the layer above them all on
// which items are carried.
#pragma once

#include "engine/scene.h"

class ItemNodeMoveHelper;

class SceneWorld : public engine::Scene {
public:
    static SceneWorld* createScene() { return engine::make<SceneWorld>(); }
    bool init() override;

    ItemNodeMoveHelper* GetTouchNodeLayer() const { return m_carryLayer; }

private:
    ItemNodeMoveHelper* m_carryLayer = nullptr;  // a child
};
