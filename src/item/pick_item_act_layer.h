// The little flight of a picked item from the ground to the bag button. It is noted when the server is asked
// for the item, and played when the server agrees.
#pragma once

#include <map>
#include <vector>

#include "engine/scene.h"

class QXAnimNode;
class QXUISprite;

class PickItemActLayer : public engine::Layer {
public:
    static PickItemActLayer* create(int bagButtonHandle) {
        return engine::make<PickItemActLayer>(bagButtonHandle);
    }
    bool init(int bagButtonHandle);

    // The button. Once its handle names none, nothing flies any more.
    void UpdateBagPos();
    bool IsRunning() const { return m_bagButtonHandle > 0; }

    // Flights, by the id of the item on the ground. The position is in pixels of the map.
    void AddPickItemActData(int64_t id, int typeId, const engine::Vec2& position, int64_t amount);
    void DeletePickItemActData(int64_t id) { m_flights.erase(id); }
    void ClearAllItemAct() { m_flights.clear(); }
    void PlayPickItemActData(int64_t id);

private:
    struct Flight {
        int typeId;
        engine::Vec2 position;
        int64_t amount;
    };

    void fly(engine::Node* picture, const engine::Vec2& start, const engine::Callback<void()>& landed);
    void HidePic(QXUISprite* icon);
    void HideAmi(QXAnimNode* animation);

    int m_bagButtonHandle = 0;
    engine::Vec2 m_bagPosition;
    std::map<int64_t, Flight> m_flights;  // noted and not yet played

    // Children that aren't in flight.
    std::vector<QXUISprite*> m_freeIcons;
    std::vector<QXAnimNode*> m_freeAnimations;
};
