// What texts, links and tips ask of the game above them. The game hands in a subclass at the start
// ("play/widget_answers.h"); until then the answers are empty and nothing happens.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <utility>

#include "engine/node.h"

class QXLayer;
struct ItemDataInfo;

namespace widgets {

// An item that a text shows. Scripts find it by its serial as long as `data` is held.
struct LinkedItem {
    std::shared_ptr<ItemDataInfo> data;
    uint32_t typeId = 0;
    std::string name;
};

// A person whom a link leads to.
struct LinkedNpc {
    std::string name;
    std::string mapName;
    engine::Vec2 cell;
};

class Game {
public:
    virtual ~Game() = default;

    // Items in texts. readItem takes the code inside "<Equip=...>", and createSlot makes the slot that shows
    // the item in a rich text. describeItem opens the item's tip, for which it adds a hidden slot to the
    // link.
    virtual LinkedItem readItem(const std::string& /*code*/) { return {}; }
    virtual engine::Node* createSlot(const LinkedItem&) { return engine::Node::create(); }
    virtual void describeItem(const LinkedItem&, engine::Node& /*link*/) {}

    // The player's own values; 0 outside the world.
    virtual int64_t getAttribute(int /*id*/) { return 0; }
    virtual std::pair<int64_t, int64_t> getExperience() { return {}; }  // in this level: gained, and needed

    // Which frame of its attack a creature's body shows, counted from 1. 0 or less when the creature doesn't
    // attack or isn't seen.
    virtual int getBodyFrame(int64_t /*roleId*/) { return 0; }

    // Links. Their cells count from the bottom of the map.
    virtual std::string getMapName(int /*mapId*/) { return ""; }
    virtual LinkedNpc findNpc(uint32_t /*typeId*/) { return {}; }
    virtual void goToPlace(int /*mapId*/, const engine::Vec2& /*cell*/) {}
    virtual void goToNpc(int /*typeId*/, int /*taskId*/) {}
    virtual void joinTeam(int64_t /*leaderId*/) {}

    // What some buttons do when they are clicked, without a script.
    virtual void useBagItem(int64_t /*serial*/) {}
    virtual void useBagItemOfType(int /*typeId*/, uint32_t /*otherTypeId*/) {}
    virtual void dropBagItem(int64_t /*serial*/) {}
    virtual void buyMallProduct() {}
    virtual void pickUpItems() {}

    // In the world a tip is a line of the chat.
    virtual void showTipInChat(const std::string& /*text*/) {}

    // A window is being deleted: the managers that point to it must forget it.
    virtual void onWindowDeleted(QXLayer*) {}
};

Game& game();
void setGame(Game& game);  // kept until the process ends

}  // namespace widgets
