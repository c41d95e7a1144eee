/*
 * Plays the client and its servers in fast motion and measures what that costs. `playRounds` goes
 * through strolling, windows, a hunt and the way home, round after round, and the steps let time
 * pass through `pass`, which keeps the longest frame in `m_outcome`. Memory is compared between
 * the end of the first rounds and the end of the last, in the village both times. What the client
 * writes to stderr meanwhile is captured and sifted at the end.
 */
#include "support/long_play.h"

#include <malloc.h>

#include <ctime>
#include <lua.hpp>

#include "base/text.h"
#include "lua/script.h"
#include "map/map_manager.h"
#include "proto/Game_word.pb.h"
#include "resource/audio_player.h"
#include "widgets/cpp_lua.h"

namespace {

// Even rounds hunt here, odd ones in `wood`.
constexpr int cave = 1003;

// The processor time of the calling thread alone, so waiting and the work of other threads don't
// count.
double threadMilliseconds() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return time.tv_sec * 1e3 + time.tv_nsec / 1e6;
}

// The script state has memory of its own, beside the C library's.
double megabytesInUse() {
    lua_State* state = LuaControl::GetInstance()->GetLuaState();
    // A full collection comes first, or garbage that merely waits to be freed would look like
    // growth.
    lua_gc(state, LUA_GCCOLLECT, 0);
    const struct mallinfo2 heap = mallinfo2();
    // Blocks from the heap and those mapped on their own are counted apart in bytes; Lua counts in
    // units of 1024 bytes.
    return (heap.uordblks + heap.hblkhd + lua_gc(state, LUA_GCCOUNT, 0) * 1024.) / (1 << 20);
}

bool isOrdinary(const std::string& line) {
    static constexpr const char* beginnings[] = {"ResoursLoadMgr::LoadFile",
                                                 "queryAutoSkill["};  // the machine is busy
    return std::any_of(std::begin(beginnings), std::end(beginnings),
                       [&](auto* start) { return line.starts_with(start); });
}

}  // namespace

// `count` has to reach `firstRounds`, or `warm` stays 0 and the whole memory in use is reported as
// growth. With 6 rounds, the growth is that of rounds 3 to 6.
LongPlay::Outcome LongPlay::playRounds(int count) {
    sandbox::addCrowd(servers.realm(), 100);
    gainExperience(hero, 1'000'000);
    enter();
    // In fast motion dozens would sound at once, and each has memory of its own.
    AudioPlayer::getSigletonPtr()->SetCanPlaySound(false);
    // Begins after `enter`, so what is logged on the way in isn't part of the outcome.
    testing::internal::CaptureStderr();
    double warm = 0;
    for (int round = 1; round <= count; ++round) {
        stroll();
        lookIntoWindows();
        hunt(round % 2 ? wood : cave);
        goTo(village);
        if (round == firstRounds) warm = megabytesInUse();
    }
    m_outcome.megabytesMore = megabytesInUse() - warm;
    m_outcome.casts = asked[ID_COMMAND_WORD_C_SkillAttack];
    for (const std::string& line : base::split(testing::internal::GetCapturedStderr(), "\n")) {
        if (!isOrdinary(line)) m_outcome.logged.insert(line);
    }
    return m_outcome;
}

// Whatever the step before has begun, such as a window, counts for the first frame.
void LongPlay::pass(const std::string& doing, float seconds) {
    constexpr float frameSeconds = 0.05f;
    // A call with 2.5 seconds makes about 50 frames.
    for (; seconds > 0; seconds -= frameSeconds) {
        // Comes before the clock is read, so its work isn't part of the frame's time.
        program.prepareFrame(frameSeconds);
        const double before = threadMilliseconds();
        program.loop.frame(frameSeconds);
        const double spent = threadMilliseconds() - before;
        if (spent > m_outcome.longestFrame) {
            m_outcome.longestFrame = spent;
            m_outcome.whileDoing = doing;
        }
    }
}

void LongPlay::stroll() {
    sandbox::Realm& realm = servers.realm();
    for (int i = 0; i < 20; ++i) {
        // Measured from the map's start and not from where the hero stands, so the strolls never
        // lead further and further away.
        const ZVMapPoint goal = startOf(*hero.map) + ZVMapPoint(realm.random(-6, 6), realm.random(-3, 2));
        player().runToPoint(hero.map->centreOf(goal));
        SIC_WORD_RoleChat line;
        line.set_w_info("(Lv:1)[|]今天天气不错 " + std::to_string(realm.newSerial()));
        // The realm gets the line as if that player had sent it. Players 2 to 21 speak in turn, so
        // the crowd must be there before.
        realm.handle(realm.players[2 + i], {ID_COMMAND_WORD_C_RoleRoleChat, sandbox::Link::bytesOf(line)});
        pass("strolling", 2.5f);
    }
}

void LongPlay::lookIntoWindows() {
    for (const char* window :
         {"QXRole", "QXBag", "QXSkills", "QXHorse", "QXAutoPlay", "QXTeam", "QXFriends", "QXGuild", "QXMail",
          "QXMarket", "QXMall", "QXRank", "QXSettings", "QXChat", "QXWorldMap"}) {
        for (const char* action : {"Kit.open", "Kit.close"}) {
            // Posted to the loop instead of called here, where `pass` wouldn't measure it. 15
            // windows, opened and closed for 0.7 seconds each, take 21 seconds of the round.
            program.loop.post([=] { LuaControl::GetInstance()->CallFunc(action, "%s", window); });
            pass(window, 0.7f);
        }
    }
}

void LongPlay::hunt(int mapId) {
    goTo(mapId);
    tap("AutoFight");
    for (int i = 0; i < 8; ++i) {
        // Filled up again before every 5 seconds, so that the monsters don't end the hunt by
        // killing the hero.
        setVital(hero, Attribute::hp, INT64_MAX);
        pass("hunting", 5);
    }
    // The same button switches the fighting off again; without this the next round's tap would do
    // so.
    tap("AutoFight");
}

void LongPlay::goTo(int mapId) {
    const sandbox::Map& map = servers.realm().lore.maps.at(mapId);
    carry(hero, map, startOf(map));
    const MapManager& maps = MapManager::getInstance();
    // The id alone isn't enough, as the map's files may still be loading. After 600 tries, about
    // 60 seconds of game time, it goes on without waiting further.
    for (int tries = 0; tries < 600 && !(static_cast<int>(maps.getMapId()) == mapId && maps.isMapLoaded());
         ++tries) {
        pass("changing the map", 0.1f);
    }
    pass("arriving", 4);
}
