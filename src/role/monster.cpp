#include "role/monster.h"

#include "render/effect_skill.h"
#include "widgets/pictures/qx_ui_sprite.h"

Monster::Monster() : Beast(eCreatureType::monster) {}

Monster::~Monster() = default;

void Monster::SetOtherDeadInfo(const std::string& name, Vec2 offset, float scale, int hide, float delay) {
    m_otherDeath = {name, offset, scale, hide == 1, delay};
}
