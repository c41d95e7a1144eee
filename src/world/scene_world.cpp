/*
 * Sets up the game's scene; if the base class fails, neither the carrying layer nor the key
 * listener is added.
 */
#include "world/scene_world.h"

#include "item/item_node_move_helper.h"
#include "skill/auto_game_set_mgr.h"
#include "widgets/scene_order.h"

bool SceneWorld::init() {
    if (!Scene::init()) return false;
    setName("SceneWorld");
    m_carryLayer = ItemNodeMoveHelper::create();
    addChild(m_carryLayer, SceneOrder::carriedItem);
    AutoGameSetMgr::listenToKeys(*this);
    return true;
}
