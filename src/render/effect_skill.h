// What one skill shows: it turns the rows of the skill's effect group into effects at the caster, bullets and
// hits. Deaths, NPCs and chains of lightning name their group themselves. It is never part of the scene.
#pragma once

#include <map>
#include <string>

#include "render/effect_item.h"

class CEffectSkill final : public engine::Node {
public:
    static CEffectSkill* create(int skillId, bool = false) { return engine::make<CEffectSkill>(skillId); }
    using Node::init;
    bool init(int skillId);
    ~CEffectSkill() override;

    // The skill. Nothing shows for creatures out of the player's view.
    void playSkillEffect(Role* caster, const engine::Vec2& startPos, Role* target,
                         const engine::Vec2& destPos, float speedFactor, bool show);
    bool playEffectCrit(Role* role, const engine::Vec2& pos);  // false: the skill has none
    void playAttacedEffect(Role* role, const engine::Vec2& pos, float speedFactor);
    void playEffectFallDown(Role* role, const engine::Vec2& pos);

    // Groups by name. The span is the length of the bolt's picture in cells.
    void palyDeathEffect(Role* role, const engine::Vec2& pos, const std::string& groupId, float speedFactor);
    void palyNpcEffect(Role* role, const engine::Vec2& pos, const std::string& groupId, int dir,
                       float speedFactor, bool showStart);
    void playLightingEffect(Role* from, Role* to, const std::string& groupId, int span);
    void PlayEndEffect(int dir);  // stops the others and plays those of leaving

    void stopEffect();
    using Node::setScale;
    void setScale(float scale) override;

private:
    struct Cast;

    void playStartEffects(const Cast& cast);
    CEffectItem* playBullets(const Cast& cast);
    CEffectItem* playFan(const Cast& cast, int key);
    void playHitEffects(const Cast& cast, CEffectItem* bullet);
    void playBolt(Role& from, const Role& to, const std::string& groupId, int span);

    int m_skillId = 0;
    std::map<int, engine::Ref<CEffectItem>> m_slots;  // the latest effect of a key, for later calls to reach
};
