// What one buff shows on one creature: a start, a loop, a beat when the creature is hit, and an end. The
// creature holds it; the buff's row names the group of BufferEffect.
#pragma once

#include <array>

#include "render/effect_item.h"

class CEffectSkillBuffer final : public engine::Node, public EffectCallBack {
public:
    // Never null: a buff that shows nothing has no effects.
    static CEffectSkillBuffer* create(int buffId) { return engine::make<CEffectSkillBuffer>(buffId); }
    using Node::init;
    bool init(int buffId);
    ~CEffectSkillBuffer() override;

    int getEffectCount() const { return m_effectCount; }
    void SetEffectOnce(bool once) { m_effectOnce = once; }  // once: no beats
    bool getEffectOnce() const { return m_effectOnce; }
    bool isEndStatus() const { return m_state == State::ending; }

    // Playing; false when there is nothing to show. When nothing is left to play, at once or later, the
    // creature's removeEffectBufferID(buffId, true) is called.
    bool playEffect(Role* role);
    bool continuePlayEffect(Role* role);  // from the loop on
    void PlayBeat();
    bool PlayEndEffect();
    void stopBufferEffect(bool remove);  // remove: for good, and the creature is forgotten

    // Following the creature.
    void switchRole(Role* role);
    void UpdateBuffDir();
    void setRider(bool rider);
    void setOpacity(uint8_t opacity) override;

    void onEffectPlayOver(CEffectItem* item) override;

private:
    enum Key { start, loop, end, beat, secondStart, keyCount };
    enum class State { starting, looping, ending, beating };

    int direction() const;
    void stopItems(Key first);
    void attach(Key key);
    bool playLoop();
    void removeBuff();

    int m_buffId = 0;
    Role* m_role = nullptr;  // holds this
    std::array<engine::Ref<CEffectItem>, keyCount> m_items;
    State m_state = State::starting;
    int m_effectCount = 0;
    bool m_effectOnce = false;
};
