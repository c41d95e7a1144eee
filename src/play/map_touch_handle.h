// Taps on the map: those that no window took walk, mark, attack, talk, open a stall or aim a skill.
#pragma once

#include "base/touch_event.h"
#include "engine/sprite.h"
#include "map/map_point.h"

class LocalPlayer;
class Role;

// Entered by hand and without a parent, so that it is the last to be offered a touch.
class MapTouchHandle : public engine::Node, public TouchEvent {
public:
    using Vec2 = engine::Vec2;

    static MapTouchHandle* create() { return engine::make<MapTouchHandle>(); }
    bool init() override;

    bool onTouchBegan(const engine::Touch& touch) override;
    void onTouchEnded(const engine::Touch& touch) override;

    void switchMap();  // takes the highlight from the creature that was tapped last
    void setTalkDistance(int cells) { m_talkDistance = cells; }
    bool canTalkTo(const Role& npc) const;
    static void talkTo(const Role& npc);

    // The centre of the last free cell that the player would reach by walking straight on.
    static Vec2 getEndPosByDir(int dir);

private:
    void aimSkill(int skillType, int64_t creatureId, const Vec2& point);
    void tapCreature(int64_t id);
    void highlight(Role& role);
    void tapNpc(const Role& npc);
    void tapGround(const Vec2& point);
    void walkTo(const Vec2& point, const ZVMapPoint& cell);

    int64_t m_markedId = 0;
    int m_talkDistance = 7;                        // cells
    uint32_t m_lastTalk = 0, m_lastGroundTap = 0;  // on the game's clock
};

// A picture for the place of a tap.
class ClickEffect {
public:
    ClickEffect();
    ~ClickEffect() { removeFromMap(); }
    ClickEffect(const ClickEffect&) = delete;

    void addToMap();
    void removeFromMap() { m_sprite->removeFromParent(); }
    void stopAnims() { m_sprite->stopAllActions(); }

private:
    const engine::Ref<engine::Sprite> m_sprite;
};
