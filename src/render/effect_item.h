// One visible effect: the animation of one row, at a caster, flying, on a target or around a creature that
// has a buff. It is set up, placed, played, and leaves the scene by itself when it is over:
//
//     if (CEffectItem* item = CEffectItem::create(row)) {
//         item->setStartPos(place);
//         item->setDestPos(place);
//         item->toLoad(true, nullptr);
//         item->playSkillTarget();
//     }
#pragma once

#include <optional>
#include <vector>

#include "engine/node.h"
#include "render/effect_rows.h"

class CEffectItem;
class Role;
class SkillItemNode;

class EffectCallBack {
public:
    virtual void onEffectPlayOver(CEffectItem* item) = 0;

protected:
    ~EffectCallBack() = default;
};

class CEffectItem final : public engine::Node {
public:
    // Null without a row, and for a row without a picture.
    static CEffectItem* create(const stuSkillEffectItem* row) { return engine::make<CEffectItem>(row); }
    using Node::init;
    bool init(const stuSkillEffectItem* row);

    unsigned getEffectID() const { return m_effectId; }
    const stuSkillEffectItem& getRow() const { return *m_row; }
    SkillItemNode* getAnimation() const { return m_anim; }  // null before it first plays
    int getDirection() const { return m_direction; }
    bool isFree() const { return !getParent(); }  // over, or never placed

    // Setting up. Places are map pixels.
    void setKind(EFFECT_KIND kind) { m_kind = kind; }
    EFFECT_KIND getKind() const { return m_kind; }
    // The listener isn't held: it must withdraw before it is destroyed.
    void setEventCallBack(EffectCallBack* listener) { m_listener = listener; }
    void setPlaySound(bool play) { m_playSound = play; }
    bool getPlayeSound() const { return m_playSound; }
    void setRider(bool rider) { m_rider = rider; }
    void setStartPos(const engine::Vec2& place) { m_startPos = place; }
    void setDestPos(const engine::Vec2& place) { m_destPos = place; }
    void SetOffset(const engine::Vec2& offset) { m_offset = m_riderOffset = offset; }
    void SetActSclale(const engine::Vec2& scale) { m_actScale = scale; }
    void setSpeedUp(int speedUp) { m_speedUp = speedUp == 1; }  // 1: plays faster with the caster's speed
    void setWaitTime(float seconds);
    void setOpacity(uint8_t opacity) override;

    // Its creature. One that the effect follows tells it its place every frame.
    void addRoleEffect(Role* role);
    void setRolePos(const engine::Vec2& place);

    // Bullets. The end effects play where it arrives.
    void setBlockCheck(int check) { m_blockCheck = check == 1; }  // 1: a blocked cell makes it miss
    void BulletSetScale(float start, float end);
    void setEffectSpeed(int speed) { m_effectSpeed = speed; }
    int getEffectSpeed() const;
    void addEndEffect(CEffectItem* item);
    void clearEndEffect() { m_endEffects.clear(); }

    // Placing: on the map, or at the origin of whoever takes it as a child.
    void toLoad(bool atStart, const Role* zRole);
    void toLoadBuffer();

    // Playing. Direction -1 is that from the start to the destination.
    void playSkillStart(float speedFactor, int dir);
    void playKnifeLight(float speedFactor, int dir);
    void playSkillTarget();
    void playSkillFallDown();
    void playBullet();
    void playBufferStart(bool notify);
    void playBuffer(int dir);
    void playBufferBeat(int dir);
    void playBufferEnd(int dir);
    void SetBuffDir(int dir);
    void stopEffect(bool remove);  // nobody is told

    void update(float seconds) override;
    void onEnter() override;

private:
    enum class Ending { byItself, withNotice, never };  // what the end of the animation means

    void loadArmature(int dir, int frames);
    void loadFacing(int dir);
    void runAnimation(bool endless, Ending ending);
    void playOnce(float speedFactor, Ending ending);
    void playBufferPhase(int dir, bool endless);
    void onPlayOverEvent(SkillItemNode*);
    void resetWait();
    int directionOfTravel() const;
    void placeAnimation();
    void updateZorder();
    void flyFree(float seconds);
    void flyGuided(float seconds);
    void shapeBullet();
    void arrive();

    static unsigned gEffectID;
    const unsigned m_effectId = gEffectID++;
    const stuSkillEffectItem* m_row = nullptr;
    EffectCallBack* m_listener = nullptr;
    SkillItemNode* m_anim = nullptr;  // a child
    EFFECT_KIND m_kind = EFFECT_KIND_OTHER;
    std::optional<int64_t> m_roleId;
    bool m_playSound = true, m_rider = false, m_speedUp = false;
    engine::Vec2 m_startPos, m_destPos, m_offset, m_riderOffset, m_actScale{1, 1};

    bool m_playing = false;
    Ending m_ending = Ending::never;
    int m_direction = 0;
    float m_waitLeft = 0;    // seconds
    bool m_started = false;  // shown and heard

    bool m_isBullet = false;
    bool m_freeFlight = true;  // straight on, and without arriving
    bool m_blockCheck = false;
    int m_effectSpeed = 0;
    engine::Vec2 m_velocity;
    float m_elapsed = 0, m_flightTime = 0;
    float m_scaleAtStart = 1, m_scaleAtEnd = 1;
    std::vector<engine::Ref<CEffectItem>> m_endEffects;
};
