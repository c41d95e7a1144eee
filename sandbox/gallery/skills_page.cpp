// Skill buttons, their wheel and the maps. They need a player with skills and potions, on a map with others.
#include "item/package_manager.h"
#include "lua/script.h"
#include "map/map_manager.h"
#include "resource/down_load_manager.h"
#include "role/monster.h"
#include "role/npc.h"
#include "role/role_manager.h"
#include "sandbox/gallery/page.h"
#include "skill/skill_manager.h"

namespace {

// The cell is turned into a position by the map manager, so the map has to be open before this is
// called.
void put(Role& role, int64_t id, const ZVMapPoint& cell) {
    role.setID(id);
    role.initFsm();
    role.setPosition(MapManager::getInstance().getMapForTitle(cell));
}

void addOthers() {
    RoleManager& roles = RoleManager::getInstance();
    const std::pair<Role*, ZVMapPoint> others[] = {{roles.newMonster(), {31, 19}},
                                                   {roles.newMonster(), {34, 11}},
                                                   {roles.newNPC(), {25, 17}},
                                                   {roles.newPlayer(), {27, 12}}};
    // The local player has id 1, and the increment comes before the use, so the others get 2 to 5.
    int64_t id = 1;
    for (const auto& [role, cell] : others) {
        put(*role, ++id, cell);
        roles.AddRole(role);
    }
}

// The map lies in the world's scene, which isn't shown.
void enterVillage() {
    RoleManager& roles = RoleManager::getInstance();
    // The managers outlive the page. When it is opened again the player is still there, and roles,
    // skills and potions aren't added twice.
    if (roles.getLocalPlayer()) return;
    roles.init();
    // The map comes before any role is put on it, and the local player before the others.
    MapManager::getInstance().changeMap(1001);
    MapManager::getInstance().openMap();
    put(*roles.getLocalPlayer(), 1, {29, 15});
    addOthers();
    for (int skill : {1010101, 1010201, 1010301, 1010401, 1010701, 1020101, 1020201, 1020401})
        SkillManager::getInstance().addSkill(skill, true);
    // The type is the skill's number without its last two digits, so 10204 belongs to 1020401. It
    // is looked up after the loop has added that skill.
    SkillManager::getInstance().getSkillDataByType(10204)->UseMagicType = 1;

    // Writes straight into the first place of the bag: twelve pieces of item 1001.
    ItemDataInfo& potions = (*PackageManager::getInstance().getItemMap(EICT_Bag))[0];
    potions.m_dwTypeId = 1001;
    potions.m_nNum = 12;
}

void addSkills(Page& page) {
    enterVillage();
    // Nothing else moves the map on here, as its scene isn't the one shown.
    page.startTimer([](float seconds) { MapManager::getInstance().update(seconds); });
    page.startTimer([](float seconds) { DownLoadManager::sharedInstance().update(seconds); });
    page.runScript("skills");
    SkillManager::getInstance().SetPriUseSkillTypeID(10204);
    // Needs the script to be loaded, since that defines the function, and the skill to be chosen,
    // since that is what it shows.
    LuaControl::GetInstance()->CallFunc("Skills.showChosen", "");
}

const Page::Entry entry(92, "技能与地图", {addSkills});

}  // namespace
