// The own role gathers with a tool, and collects from corpses.
#include "config/string_mgr.h"
#include "item/package_manager.h"
#include "map/map_manager.h"
#include "role/role_manager.h"
#include "skill/skill_manager.h"
#include "social/chat_mgr.h"

using engine::Vec2;

namespace {

constexpr int gatheringSkill = 90300, collectingSkill = 90400;
constexpr uint32_t gatheringTool = 20100002;
enum Text : int { needsTheTool = 13660, mustDismount = 13661 };

}  // namespace

void LocalPlayer::ClickGather(Vec2 place, Vec2 faced) {
    const ItemDataInfo* held =
        PackageManager::getInstance().getItemWithConIndex(EICT_Equip, EquipPos::weapon);
    if (!held || !held->isEquipment()) return;
    if (held->m_dwTypeId != gatheringTool)
        return ChatMgr::getInstance().addTipLine(config::text(needsTheTool));
    if (isRider()) return ChatMgr::getInstance().addTipLine(config::text(mustDismount));
    // Records the order; ToGather does the walking and the work in later calls.
    m_gather.place = place;
    m_gather.faced = faced;
    m_gather.isOrdered = true;
}

void LocalPlayer::StopGather() {
    m_gather.isOrdered = false;
    m_gather.place = m_gather.faced = nowhere;
}

// True as long as an order stands, whether or not this call achieved something; StopGather is what
// ends it.
bool LocalPlayer::ToGather(float dt) {
    if (m_gather.isOrdered && RunToGather(dt)) DoGather(dt);
    return m_gather.isOrdered;
}

bool LocalPlayer::RunToGather(float) {
    if (!MapManager::getInstance().isSameTitile(getPosition(), m_gather.place)) {
        RunToPoint(m_gather.place, true);
        return false;
    }
    // A faced point of nowhere leaves the direction as it came.
    if (m_gather.faced != nowhere) setDirection((m_gather.faced - getPosition()).normalized());
    return true;
}

// Two timers run side by side. With a cd of 3 seconds a cast goes out every 3.5 seconds or so, and
// in between the role swings about every half second, beginning after the first cast.
bool LocalPlayer::DoGather(float dt) {
    constexpr float pause = 0.5f;
    if (m_gather.isSwinging && (m_gather.nextSwing -= dt) < 0) {
        playAttackAni();
        m_gather.nextSwing = pause;
    }
    if ((m_gather.nextCast -= dt) > 0) return false;

    SkillManager& skills = SkillManager::getInstance();
    const SkillData* skill = skills.getSkillDataByID(gatheringSkill);
    // Without the skill the swinging stops and, as nextCast isn't set, the next call looks for it
    // again.
    m_gather.isSwinging = skill != nullptr;
    if (!skill) return false;
    m_gather.nextCast = skill->cd + pause;
    SndGatherSkill(gatheringSkill);
    skills.useSkill(gatheringSkill, true);
    return true;
}

bool LocalPlayer::StealRole(float dt) {
    constexpr int reach = 3;  // cells
    if (isStiffTime()) return false;
    RoleManager& roles = RoleManager::getInstance();
    if (!isCollectStatus()) {
        const Role* corpse = m_stealTarget > 0 && !isDead() ? roles.findRole(m_stealTarget) : nullptr;
        // Forgets a target that is gone, or alive, or that a dead role had chosen.
        if (!corpse || !corpse->isDead()) m_stealTarget = 0;
        return false;
    }
    if ((m_nextSteal -= dt) >= 0) return true;

    const MapManager& maps = MapManager::getInstance();
    const Vec2 centre = maps.getViewCentre();  // about which the map is scaled
    // Undoes the map's scale: with the centre at 500, a scale of 2 and a touch at 700, the point
    // is 600.
    const Vec2 touched =
        centre + (maps.switchMapPos(maps.getLastTouchPoint()) - centre) / maps.GetResolutionScale();
    if (getMapTitlePoint().isDistance(maps.getTitleForMap(touched), reach)) {
        SendMsgAttackToRole(collectingSkill, roles.clickRole(touched, false, false, true), {});
    }
    constexpr float leastWait = 1, usualWait = 3;
    const SkillTypeData* skill = SkillManager::getInstance().GetSkillTypeData(collectingSkill);
    // A ReadyTime of 500 milliseconds still waits 1 second, one of 2500 waits 2.5, and missing
    // data 3.
    m_nextSteal = skill ? std::max(skill->ReadyTime / 1000.f, leastWait) : usualWait;
    return true;
}
