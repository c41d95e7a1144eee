// A creature on the map: the player, other players, monsters, people and things.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <unordered_map>

#include "base/attribute_id.h"
#include "engine/node.h"

enum class eCreatureType { player, monster, gather, npc, proxy, pickPet };

class Role : public engine::Object {
public:
    static Role* create(eCreatureType type, int64_t id) { return engine::make<Role>(type, id); }
    bool init(eCreatureType type, int64_t id);

    // Who it is.
    int64_t getID() const { return m_id; }
    bool IsPlayer() const { return m_type == eCreatureType::player; }
    bool IsMonster() const { return m_type == eCreatureType::monster; }
    void setName(const std::string& name) { m_name = name; }
    const std::string& getNameUtf8() const { return m_name; }
    void setLevel(int level) { m_level = level; }
    int getLevel() const { return m_level; }

    // Attributes by number, such as 8 and 9 (most and current life) or 10006 (class); 0 when never set.
    void setAttribute(int id, int64_t value) { m_attributes[id] = value; }
    int64_t getAttribute(int id) const;
    int getSex() const { return static_cast<int>(getAttribute(Attribute::sex)); }
    bool isDead() const { return getAttribute(Attribute::dead) != 0; }

    // What is seen of it: its node on the map, and the frame of its body while it attacks, otherwise -1.
    void setDisplay(engine::Node* display) { m_display = display; }
    bool isVisible() const { return m_display && m_display->isVisible(); }
    virtual int getBodyFrame() const { return -1; }

    // How it dies, when a script gave it an effect of its own.
    struct DeathEffect {
        std::string name;
        engine::Vec2 offset;
        float scale = 1;
        bool hidesBody = false;
        float delay = -1;  // seconds
    };
    void setDeathEffect(const DeathEffect& effect) { m_deathEffect = effect; }
    const std::optional<DeathEffect>& getDeathEffect() const { return m_deathEffect; }

private:
    eCreatureType m_type = eCreatureType::player;
    int64_t m_id = 0;
    std::string m_name;
    int m_level = 0;
    std::unordered_map<int, int64_t> m_attributes;
    engine::Ref<engine::Node> m_display;
    std::optional<DeathEffect> m_deathEffect;
};
