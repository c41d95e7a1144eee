// One item lying on the map: its picture, name, beams of light and shine, and what picking it up needs to
// know.
#pragma once

#include <string>

#include "engine/node.h"
#include "map/map_point.h"

namespace engine {
class Label;
}
class QXAnimNode;
class QXUISprite;

class GroundItem : public engine::Object {
public:
    using Vec2 = engine::Vec2;
    static constexpr unsigned int moneyType = 1;

    GroundItem();
    ~GroundItem() override;

    // Starting and stopping: the manager prepares an item of its pool, puts it on the map and takes it off
    // again.
    void init(unsigned int typeId, int count);
    void addToMap(const Vec2& position, bool newDrop);
    void removeFromMap();
    void removeFromParentVec();  // out of the manager's list of its cell

    // What and whose it is. An owner below 0 means everybody.
    int64_t getId() const { return m_id; }
    void setId(int64_t id) { m_id = id; }
    unsigned int getTypeId() const { return m_typeId; }
    int GetGoldNum() const { return m_gold; }  // 1 for other things than money
    int64_t getOwnerId() const { return m_ownerId; }
    void setOwnerId(int64_t id);
    unsigned int getTeamId() const { return m_teamId; }
    void setTeamId(unsigned int id) { m_teamId = id; }
    bool IsMyItemTip() const { return m_isMine; }
    void SetMyItemTip(bool mine) { m_isMine = mine; }
    static bool IsBetterMyEquip(int typeId);

    // The seconds for which only its owner may take it.
    void SetProtectTime(float seconds) { m_protection = seconds; }
    void SubProtectTime(float seconds);
    bool IsProtectOver() const { return m_protection < 0; }

    // Marks of the automatic pick-up: it was asked for; somebody was sent to it.
    bool getHadTake() const { return m_taken; }
    void setHadTake(bool taken) { m_taken = taken; }
    bool getHadSearch() const { return m_searched; }
    void setHadSearch(bool searched) { m_searched = searched; }

    // Place.
    void setPosition(const Vec2& position);
    Vec2 getPosition() const { return m_root->getPosition(); }
    Vec2 getMapPostion() const { return getPosition(); }
    const ZVMapPoint& getMapPostionEx() const { return m_cell; }
    void setPosY(int line);  // of its name
    void TopTouch(bool top);
    void runOutAction(const Vec2& from);  // jumps to its place

    // Look.
    void setVisible(bool visible);
    bool isVisible() const { return m_root->isVisible(); }
    void ShowName();              // as the player's settings say
    static bool isShineWanted();  // by the settings; they let new drops hop, too
    void showSunShine(bool on);
    void setAlpha(bool faint);

private:
    struct Beam {
        engine::Ref<QXAnimNode> node;
        std::string id;  // empty: the item has none
        Vec2 offset;
        bool isLoaded = false;

        void load(const std::string& animation, int x, int y);
        void show(bool on);
    };

    void loadIcon(const std::string& picture);
    void updateBeams();

    engine::Ref<engine::Node> m_root;
    QXUISprite* m_icon = nullptr;  // these three are children of the root
    QXAnimNode* m_iconAnimation = nullptr;
    QXAnimNode* m_shine = nullptr;
    engine::Ref<engine::Label> m_name;
    Beam m_light, m_upperLight;
    int m_lightModel = 0;

    int64_t m_id = 0, m_ownerId = 0;
    unsigned int m_typeId = 0, m_teamId = 0;
    int m_gold = 1;
    float m_protection = 0;
    ZVMapPoint m_cell;
    bool m_isMine = false, m_taken = false, m_searched = false;
    bool m_showsName = false, m_hasShone = false, m_hasHopped = false;
};
