/*
 * Builds a small world from files written on the spot, lets game time pass in fixed steps and
 * turns the client's messages into short texts that tests can compare. enterArena has to come
 * first, since the map and the tables must be in place before the world is entered. After that a
 * test changes skills or buffs, passes time and reads what was sent. Reading empties the record,
 * so each look covers the time since the previous one.
 */
#include "support/arena.h"

#include "engine/log.h"
#include "map/map_manager.h"
#include "net/points.h"
#include "net/tcp_client.h"
#include "proto/Game_Other.pb.h"
#include "proto/Game_word.pb.h"
#include "skill/skill_manager.h"
#include "social/chat_mgr.h"
#include "support/maps.h"

namespace {

constexpr int columns = 40, rows = 30;

// AttackRange counts 40 to a cell: 80 is two cells and 240 is six.
constexpr const char* skills = R"(<root>
<content ID="101" skillName="blow" SkillTarget="1" replace="0" AttackRange="40" Priority="9" WarriorType="1"/>
<content ID="1010301" skillName="thrust" SkillTarget="1" replace="0" AttackRange="80" Priority="5"/>
<content ID="1010401" skillName="fire" SkillTarget="7" replace="-1" AttackRange="40" CD="60000" WarriorType="5" ICON="icon"/>
<content ID="1010701" skillName="charge" SkillTarget="6" replace="-1" CD="60000" WarriorType="6"/>
<content ID="1020101" skillName="fireball" SkillTarget="1" replace="-1" AttackRange="240" NeedTarget="1" MP="8"
         CD="1000" StiffTime="500" skillkind="1"/>
<content ID="1020301" skillName="shield" SkillTarget="2" replace="-1" MP="20" CD="1000"/>
<content ID="1020401" skillName="lance" SkillTarget="0" replace="-1" UseOnMount="1"/>
<content ID="1020501" skillName="storm" SkillTarget="4" replace="-1" AttackRange="240"/>
<content ID="1020601" skillName="flame" SkillTarget="0" replace="-1"/>
<content ID="1030101" skillName="heal" SkillTarget="3" replace="-1"/>
</root>)";

// Buffs 11 and 14 share effect 7, but 14 has it as an end effect. The last two carry the ids of
// the skills they belong to.
constexpr const char* buffs = R"(<root>
<content BufferId="11" EffectType="7" ContinuedParam_1="1" Show="1"/>
<content BufferId="12" EffectType="6" ContinuedParam_1="1"/>
<content BufferId="13" EffectType="56" ContinuedParam_1="1"/>
<content BufferId="14" EndEffectType="7" FinishParam_1="1"/>
<content BufferId="1010401" SkillId="1010401"/>
<content BufferId="1020301" SkillId="1020301"/>
</root>)";

// A skill group is the skill's id without its last two digits: 10205 stands for 1020501, and 1 for
// 101.
constexpr const char* autoFight = R"(<root>
<content priority="9" job="1" skillGroupId="1" skillStrategy="2" errorPosition="32" errorCast="32"/>
<content priority="1" job="2" skillGroupId="10201" skillStrategy="6" errorPosition="32" errorCast="31"/>
<content priority="2" job="2" skillGroupId="10205" skillStrategy="9"/>
<content priority="3" job="2" skillGroupId="10206" skillStrategy="9"/>
</root>)";

// The partial parse accepts messages that lack required fields, so an incomplete one can still be
// examined.
template <class Message>
Message read(const Person::BaseMsg& envelope) {
    Message message;
    message.ParsePartialFromString(envelope.info());
    return message;
}

}  // namespace

void Arena::enterArena(const Cells& walls, const std::string& stateFields) {
    std::vector<std::string> lines(rows, std::string(columns, '.'));
    // Lines run from the top while cells count upwards, hence the flipped row: y = 0 is the last
    // line, index 29. Offsets must stay within the map, as the indexes aren't checked.
    for (const ZVMapPoint& offset : walls)
        lines[rows - 1 - startCell.y - offset.y][startCell.x + offset.x] = '#';
    engine::PropertyList file = mapFile(lines);
    // The middle of cell (0, 0) is half a cell from the origin, so doubling it gives the cell's
    // size.
    const engine::Vec2 cell = middle({0, 0}) * 2;
    file.entry("MapTitleSize") = engine::format("{%g,%g}", cell.x, cell.y);
    addMapObject(file, "sme_tag_trigger", {{"rect", "{25,19,27,21}"}, {"HideTP", 1}});

    program.write("upd/map/1001/1001.map", file.toXml());
    program.write("upd/xml/SkillData.xml", skills);
    program.write("upd/xml/Buffer.xml", buffs);
    program.write("upd/xml/AutoFight.xml", autoFight);
    engine::Renderer::getInstance().setDrawing(false);
    enter(stateFields);
    // Discards what entering has sent, so that a test's first look starts empty.
    takeSent();
}

// Both corners belong to the wall, so equal corners give one cell. If a coordinate of from exceeds
// that of to, the result is empty.
Arena::Cells Arena::wall(const ZVMapPoint& from, const ZVMapPoint& to) {
    Cells cells;
    for (int x = from.x; x <= to.x; ++x) {
        for (int y = from.y; y <= to.y; ++y) cells.emplace_back(x, y);
    }
    return cells;
}

void Arena::learn(std::initializer_list<int> ids) {
    for (int id : ids) SkillManager::getInstance().addSkill(id, true);
}

void Arena::addBuff(int id, int64_t roleId) {
    hear(
        engine::format("ID_COMMAND_Role_AddBuffer dw_roleid: %lld s_buff {dw_bufftypeid: %d "
                       "n_persisttimeleft: 9000 n_maxpersisttime: 9000}",
                       static_cast<long long>(roleId), id));
}

void Arena::removeBuff(int id, int64_t roleId) {
    hear(engine::format("ID_COMMAND_Role_RemoveBuffer dw_roleid: %lld dw_bufftypeid: %d",
                        static_cast<long long>(roleId), id));
}

ZVMapPoint Arena::offsetOf(const engine::Vec2& position) {
    return MapManager::getInstance().getTitleForMap(position) - startCell;
}

// The condition is checked before the first frame and again after the last. Half a step of
// tolerance absorbs rounding in the subtraction: 0.05 seconds run exactly two frames, not a third
// for a tiny remainder.
bool Arena::passUntil(const std::function<bool()>& condition, float seconds) {
    constexpr float step = 0.025f;
    for (float left = seconds; !condition(); left -= step) {
        if (left < step / 2) return false;
        fastFrame(step);
    }
    return true;
}

void Arena::pass(float seconds) {
    passUntil([] { return false; }, seconds);
}

void Arena::passUntilStill() {
    // Gives an order just issued time to take effect. Otherwise a player who hasn't set off yet
    // would count as still.
    pass(0.05f);
    EXPECT_TRUE(passUntil([] { return player().isStandStatus() && !player().isAutoRun(); }, 60));
}

std::vector<Person::BaseMsg> Arena::takeSent() {
    constexpr int lastOfAll = 65001;  // no real command
    // The marker is sent last over the same ordered connection, so once the server has it,
    // everything sent earlier has arrived too.
    c_tcp_client::getSingleton()->sendStructMsg(lastOfAll, "");
    server.take(lastOfAll);
    const auto all = server.takeAll();
    return {all.begin(), all.end()};
}

// Other kinds of messages are left out of the text but are consumed all the same. A test that
// needs them has to call takeSent instead.
std::string Arena::sent() {
    auto cellIn = [](const auto& numbers) { return offsetOf(net::readPoint(numbers, "test")); };
    auto nameOf = [](const ZVMapPoint& cell) { return engine::format("%d,%d", cell.x, cell.y); };
    std::string text;
    auto note = [&](const std::string& what) { text += (text.empty() ? "" : "; ") + what; };

    for (const Person::BaseMsg& message : takeSent()) {
        if (message.id() == ID_COMMAND_WORD_C_TouchWalk || message.id() == ID_COMMAND_WORD_C_TouchRun) {
            const bool runs = message.id() == ID_COMMAND_WORD_C_TouchRun;
            const auto step = read<SIC_WORD_TouchRun>(message);
            note((runs ? "run " : "walk ") + nameOf(cellIn(step.f_dpos())));
            // Checks the length of each step from the positions sent, and prints the text so far
            // if it is wrong.
            EXPECT_EQ(cellIn(step.f_spos()).LineDistance(cellIn(step.f_dpos())), runs ? 2 : 1) << text;
        } else if (message.id() == ID_COMMAND_WORD_C_SkillAttack) {
            const auto cast = read<SIC_WORD_SkillAttack>(message);
            const int64_t target = cast.dw_targetroleid();
            note(std::to_string(cast.dw_skillid()) + " on " +
                 (target == ownId ? "self" : std::to_string(target)) + " at " +
                 nameOf(cellIn(cast.f_dpos())) + (cast.f_spos(1) < 0 ? " too far" : ""));
        } else if (message.id() == ID_COMMAND_Other_C_RoleMapEvent) {
            note("trigger " + std::to_string(read<SIC_Other_RoleMapEvent>(message).dw_mapid()));
        }
    }
    return text;
}

std::string Arena::lastTip() {
    const auto& lines = ChatMgr::getInstance().getWaitingLines();
    return lines.empty() ? "" : lines.back().text;
}
