// Keeps what outlives a single effect: the rows of the effect tables, one group for each skill that was cast,
// and the effects that are playing.
#pragma once

#include <map>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/object.h"
#include "map/map_point.h"
#include "render/effect_rows.h"

class CEffectItem;
class CEffectSkill;
class CEffectSkillBuffer;

class CEffectManager {
public:
    static CEffectManager& getInstance();

    // Taking over the tables. Of two rows with the same group and key the later one counts.
    void InitSkillEffect();
    void InitBufferEffect();
    void InitRoleEffect();
    void InitModelAction();

    // Rows; null when there is none. The effects of roles are found like those of skills.
    stuSkillEffect* getSkillEffect(const std::string& id, bool create = false);
    const stuSkillEffectItem* getSkillEffectItem(const std::string& id, int key) const;
    stuBufferEffect* getBufferEffect(int id, bool create = false);
    const stuSkillEffectItem* getBufferEffectItem(int id, int key) const;
    const stuActConfigItem* getActionConfigItem(const std::string& modelid, int actionid) const;
    const std::vector<stuActConfigItem>& getActionConfigItems(const std::string& modelid) const;
    void GetAllSkillEffectID(std::vector<int>& ids) const;  // the picture ids of all rows of SkillEffect

    // Groups, never null. That of a skill is kept here; that of a buff is new, and the caller's to hold.
    CEffectSkill* createEffect(int skillId);
    CEffectSkillBuffer* createEffectBuffer(int buffId);
    void removeAllSkillEffect(bool release);

    // Bullets: pixels a second, and the milliseconds of flight told to the server. 0 for a skill without one.
    int getBulletSpeed(int skillId, bool = false) const;
    int getBulletTimeMove(int skillId, bool, const engine::Vec2& from, const engine::Vec2& to) const;

    // A vector as degrees from 0 to 360, counter-clockwise from the right, and as a direction.
    static float getEffectRotate(const engine::Vec2& vector);
    static eOctDir getEffectDir(const engine::Vec2& vector);

    // Effects enter and leave by themselves; one that leaves lives to the end of the frame. The update lets
    // go of those that have lost their place otherwise, as with a map that was closed.
    void additem(CEffectItem* item);
    void delitem(CEffectItem* item);
    void update(float seconds);
    size_t getItemCount() const { return m_items.size(); }

    // The sheets that are being loaded, as ResoursLoadMgr lists them.
    void addFileItem(const std::string& file);
    bool checkFileHasLoading(const std::string& file) const;
    void removeFileItem(const std::string& file);

    // Without effect.
    void reloadXML() {}

private:
    CEffectManager();
    ~CEffectManager();

    std::map<std::string, stuSkillEffect> m_skillRows;
    std::map<int, stuBufferEffect> m_bufferRows;
    std::unordered_map<std::string, std::vector<stuActConfigItem>> m_actions;  // by model, in table order
    std::map<int, engine::Ref<CEffectSkill>> m_groups;                         // by skill id
    std::map<unsigned, engine::Ref<CEffectItem>> m_items;                      // by effect id
};
