// The game's answers to what texts, links, buttons and tips ask of it.
#pragma once

#include "widgets/game.h"

// Implements the interface through which the widgets reach the game, so that they needn't know its
// managers; it has no fields, and one object can serve them all.
class WidgetAnswers : public widgets::Game {
public:
    widgets::LinkedItem readItem(const std::string& code) override;
    engine::Node* createSlot(const widgets::LinkedItem& item) override;
    void describeItem(const widgets::LinkedItem& item, engine::Node& link) override;

    int64_t getAttribute(int id) override;
    std::pair<int64_t, int64_t> getExperience() override;
    // 0 if the role can't be seen or is dead.
    int getBodyFrame(int64_t roleId) override;

    std::string getMapName(int mapId) override;
    widgets::LinkedNpc findNpc(uint32_t typeId) override;
    // The row counts from the bottom of the map; the player must already be on mapId, or only a
    // tip appears.
    void goToPlace(int mapId, const engine::Vec2& cell) override;
    void goToNpc(int typeId, int taskId) override;
    void joinTeam(int64_t leaderId) override;

    void useBagItem(int64_t serial) override;
    void useBagItemOfType(int typeId, uint32_t otherTypeId) override;
    void dropBagItem(int64_t serial) override;
    void buyMallProduct() override;
    void pickUpItems() override;

    void showTipInChat(const std::string& text) override;
    void onWindowDeleted(QXLayer* window) override;
};
