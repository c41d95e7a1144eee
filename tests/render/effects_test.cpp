/*
 * Checks the effects of skills, buffs and NPCs and the numbers that fly up from blows, all within
 * a running world. The fixture enters the map and puts a monster beside the player; then skills
 * are cast or server messages heard, and time is played. What is on the map is read from the world
 * layer as the keys of the effects' rows, each key standing for one phase. Some tests write to the
 * manager's rows before casting. Numbers are read back from their pictures in the font cache's
 * list.
 */
#include <gtest/gtest.h>

#include "engine/frame_cache.h"
#include "map/map_manager.h"
#include "render/actor_role.h"
#include "render/effect_font.h"
#include "render/effect_manager.h"
#include "render/effect_skill.h"
#include "render/effect_skill_buffer.h"
#include "render/skill_item_node.h"
#include "skill/auto_game_set_mgr.h"
#include "skill/skill_anim_manager.h"
#include "support/in_world.h"

using engine::Vec2;
using Keys = std::multiset<int>;

namespace {

constexpr int64_t monsterId = 900001, otherId = 500002;
constexpr int fireball = 1020101, slash = 1010101, fireWall = 1020401, iceFan = 1020501, shield = 1020301;

CEffectManager& manager = CEffectManager::getInstance();
EffectFontManager& numbers = EffectFontManager::getInstance();

class Effects : public InWorld {
protected:
    void SetUp() override {
        enter();
        // The tests read nodes and rows, not pixels, so nothing needs to be drawn.
        engine::Renderer::getInstance().setDrawing(false);
        addMonster(monsterId, {5, 0});
        play(0.2f);
    }

    // Goes through the whole tree below a node, a parent before its children, so an effect is
    // found whichever layer it hangs in.
    static void collect(engine::Node* node, std::vector<CEffectItem*>& items) {
        if (auto* item = dynamic_cast<CEffectItem*>(node)) items.push_back(item);
        for (engine::Node* child : node->getChildren()) collect(child, items);
    }
    // A negative key selects all. The pointers are borrowed from the scene and are only good while
    // the effect lasts, so ask again after playing on.
    static std::vector<CEffectItem*> playing(int key = -1) {
        std::vector<CEffectItem*> items;
        collect(MapManager::getInstance().getWorldLayer(), items);
        std::erase_if(items, [key](CEffectItem* item) { return key >= 0 && item->getRow().key != key; });
        return items;
    }
    // A multiset, because two effects of the same row have to count twice.
    static Keys keys() {
        Keys all;
        for (CEffectItem* item : playing()) all.insert(item->getRow().key);
        return all;
    }
    // Refers to the manager's own row: what a test writes there changes the effects made from it
    // later.
    static stuSkillEffectItem& row(const std::string& group, int key) {
        return manager.getSkillEffect(group)->items.at(key);
    }
    static void cast(int skill, int64_t target = monsterId, int64_t caster = ownId) {
        // The monster's place is passed even when the target is 0, so the monster has to exist for
        // every cast.
        const Vec2 place = role(monsterId)->getPosition();
        SkillAnimManager::getInstance().useAnims(skill, caster, target, place.x, place.y, false, 1, true);
    }
    // The keys on the map, each time they change, until none is left.
    std::vector<Keys> story() {
        // Looks once every tenth of a second for at most six seconds, so a shorter phase can be
        // missed. It also returns when the time runs out, which is why callers check afterwards
        // that no keys are left.
        std::vector<Keys> all;
        for (int frame = 0; frame < 60 && !keys().empty(); ++frame, play(0.1f)) {
            if (all.empty() || all.back() != keys()) all.push_back(keys());
        }
        return all;
    }
};

TEST_F(Effects, TheSandboxsCreaturesTakeThePlaceOfTheirStandIns) {
    // Four monsters and four NPCs in two rows, two cells apart. Id 12 is therefore type 3004 and
    // id 23 type 2004, which the list below relies on.
    for (int index = 0; index < 4; ++index) {
        addMonster(10 + index, {2 * index - 4, -3}, 3002 + index);
        addNpc(20 + index, {2 * index - 4, 2}, 2001 + index);
    }
    addPlayer(otherId, {-3, 0});
    waitForPictures();
    hear("ID_COMMAND_Role_BeginRide dw_roleid: 500002 dw_typeid: 3009");
    // The ride brings a mount whose pictures weren't needed before.
    waitForPictures();
    cast(1020201);
    play(0.4f);
    program.screenshot("figures");
    for (auto [id, part, look] : {std::tuple<int64_t, int, const char*>{ownId, ActorPart::body, "20402"},
                                  {ownId, ActorPart::weapon, "30501"},
                                  {otherId, ActorPart::head, "50201"},
                                  {otherId, ActorPart::mount, "40101"},
                                  {12, ActorPart::body, "13005"},
                                  {23, ActorPart::body, "12004"}}) {
        const CActorRole* actor = role(id)->getActor(part);
        EXPECT_EQ(actor->GetLookKey(), look);
        EXPECT_TRUE(actor->isShown() && actor->getTexture()) << look;
    }
    EXPECT_EQ(role(otherId)->getActor(ActorPart::body)->getAction(), ACT_RIDE_STAND);
    EXPECT_EQ(RoleManager::getInstance().GetRoleGrade(), 1) << "wings and shadows keep their default looks";
}

TEST_F(Effects, OfAnNpcGreetStayAndTakeLeave) {
    for (int key : {1, 3, 4}) {
        // The group is put together from copies of one short row: 1 is the greeting, 3 the stay,
        // which repeats, and 4 the leave-taking.
        stuSkillEffectItem& phase = manager.getSkillEffect("greeting", true)->items[key] = row("vanish", 1);
        phase.key = key;
        phase.repeat = key == 3;
    }
    const engine::Ref<CEffectSkill> group = CEffectSkill::create(0);
    for (bool greets : {true, false}) {
        group->palyNpcEffect(role(monsterId), role(monsterId)->getPosition(), "greeting", 0, 1, greets);
        EXPECT_EQ(playing(1).size(), greets ? 1u : 0u);
        play(2);
        // After two seconds the greeting is over if there was one. The leave-taking is already on
        // the map, but without an animation.
        ASSERT_EQ(keys(), (Keys{3, 4}));
        EXPECT_FALSE(playing(4)[0]->getAnimation()) << "waits for the leaving";
        // Ends the stay at once and starts the leave-taking. The group is then used again for the
        // round without a greeting.
        group->PlayEndEffect(0);
        EXPECT_EQ(story(), (std::vector<Keys>{{4}}));
        EXPECT_EQ(keys(), Keys{});
    }
}

TEST_F(Effects, ABulletBringsItsHitAndNothingStays) {
    cast(fireball);
    // Row 1 is the effect at the caster and row 2 the bullet; row 3, the hit, only comes when the
    // bullet has arrived.
    EXPECT_EQ(keys(), (Keys{1, 2}));
    CEffectItem* bullet = playing(2)[0];
    EXPECT_FALSE(bullet->getAnimation()->isVisible()) << "while its row's wait lasts";
    EXPECT_EQ(playing(1)[0]->getOrder(), 0) << "on the ground";
    play(0.6f);
    EXPECT_NEAR(bullet->getPositionX() - player().getPosition().x, 150, 61);
    // In flight it is drawn above everything that stands on the map, whereas the caster's effect
    // lies on the ground with order 0.
    EXPECT_GT(bullet->getOrder(), MapManager::getInstance().getMaxZOrderAtPoint({}) + 100);
    ASSERT_TRUE(program.until([] { return keys() == Keys{3}; }));
    EXPECT_EQ(playing(3)[0]->getPosition(), role(monsterId)->getPosition());
    play(0.8f);
    EXPECT_EQ(keys(), Keys{});
    EXPECT_EQ(manager.getItemCount(), 0u);

    EXPECT_EQ(manager.getBulletTimeMove(fireball, false, {0, 0}, {300, 0}), 450);
    // This group has no flying row, and the answer for that is 0.
    EXPECT_EQ(manager.getBulletSpeed(slash), 0);
    // The speed is worked out from the row as it is now: 5 gives 1000.
    row("fireball", 2).speedbullet = 5;
    EXPECT_EQ(manager.getBulletSpeed(fireball), 1000);
}

TEST_F(Effects, ABulletFollowsItsTargetOrFliesOnWithoutOne) {
    row("fireball", 2).follow = 1;
    cast(fireball, 0);
    // Without a target the bullet flies its way to the end, but no hit, row 3, follows.
    EXPECT_EQ(story(), (std::vector<Keys>{{1, 2}, {2}}));

    cast(fireball);
    const Vec2 elsewhere = middle(startCell + ZVMapPoint(0, 4));
    // Moves the target after the cast, so the bullet has to turn from its first course towards the
    // new place.
    role(monsterId)->setPosition(elsewhere);
    play(0.6f);
    EXPECT_NEAR(playing(2).at(0)->getAnimation()->getRotation(), 270, 1);
    // The target disappears while the bullet is on its way. The bullet has to remember the last
    // place, since the role can't be asked any more.
    RoleManager::getInstance().freeRole(monsterId);
    ASSERT_TRUE(program.until([] { return keys() == Keys{3}; }));
    // One more update of the hit effect, now that its target is gone.
    play(0.1f);
    EXPECT_EQ(playing(3).at(0)->getPosition(), elsewhere) << "also when the target has gone meanwhile";
}

TEST_F(Effects, WhoSeesWhat) {
    // One player stands 18 cells away, outside the view, and one close by. The same skill by the
    // two shows whether distance alone hides it.
    addPlayer(otherId, {-18, 0});
    addPlayer(otherId + 1, {-2, 0});
    struct Case {
        int skill;
        int64_t caster, target;
        bool hideOthers;
        Keys shown;
    };
    // Hiding the effects of others leaves the player's own alone. A slash without a target shows
    // only row 1, as there is nobody to hit, and an unknown caster or a skill without effects
    // shows nothing.
    for (const Case& each : {Case{slash, ownId, monsterId, true, {1, 3}},
                             {slash, ownId, 0, false, {1}},
                             {fireWall, ownId, 0, false, {1}},
                             {slash, otherId, monsterId, false, {}},  // out of view
                             {slash, otherId + 1, monsterId, true, {}},
                             {slash, otherId + 1, monsterId, false, {1, 3}},
                             {slash, 0, monsterId, false, {}},
                             {90300, ownId, monsterId, false, {}},
                             {4711, ownId, monsterId, false, {}}}) {
        RoleManager::getInstance().hideOtherEffect(each.hideOthers);
        cast(each.skill, each.target, each.caster);
        EXPECT_EQ(keys(), each.shown) << each.skill << " by " << each.caster;
        // What the case before left on the map would otherwise be counted in the next one.
        manager.removeAllSkillEffect(false);
    }
    EXPECT_TRUE(manager.createEffect(slash)->playEffectCrit(role(monsterId), {}));
    // The answer tells whether the group has such a row; the fire wall has none and adds nothing
    // to the keys below.
    EXPECT_FALSE(manager.createEffect(fireWall)->playEffectCrit(role(monsterId), {}));
    manager.createEffect(iceFan)->playAttacedEffect(role(monsterId), {}, 1);
    manager.createEffect(1030301)->playEffectFallDown(role(monsterId), {});
    EXPECT_EQ(keys(), (Keys{0, 6, 26}));
}

TEST_F(Effects, AFanSpreadsAboutTheFacing) {
    // Three bullets share 60 degrees, which puts them 20 apart, centred on the facing: -20, 0 and
    // 20. From the first to the last that makes 40, not 60.
    row("ice_fan", 36).SpecialBulletAngle = 60;
    row("ice_fan", 36).SpecialBulletNumber = 3;
    player().setDirection(Vec2(1, 0));
    cast(iceFan, 0);
    // The bullets start together at the player and need some way behind them before their angles
    // can be measured.
    play(0.6f);
    std::multiset<long> degrees;
    for (CEffectItem* bullet : playing(36)) {
        degrees.insert(
            std::lround((bullet->getPosition() - player().getPosition()).angle() * 180 / 3.14159f));
    }
    EXPECT_EQ(degrees, (std::multiset<long>{-20, 0, 20}));
}

TEST_F(Effects, EndWithoutTheirAtlasWithOneFrameAndWithTheirMap) {
    // No atlas has this name, so the row never gets a picture. It has to end by its time all the
    // same, as does the hit with its single frame.
    row("slash", 1).name = "7999900000";
    row("slash", 3).count = 1;
    SkillAnimManager::getInstance().useAnims(slash, ownId, monsterId, false, 0);  // an attack speed of 0, too
    EXPECT_EQ(story().front(), (Keys{1, 3}));
    EXPECT_EQ(keys(), Keys{});

    cast(fireball);
    // The change of map comes while the fireball is still under way; the manager must let go of
    // its items as well.
    sendMap(secondMap);
    EXPECT_TRUE(program.until([] { return manager.getItemCount() == 0; }));
}

TEST_F(Effects, ABoltReachesFromOneToTheOther) {
    const engine::Ref<CEffectSkill> group = CEffectSkill::create(0);
    // From a creature to itself there is no distance to span, and nothing is shown.
    group->playLightingEffect(&player(), &player(), "chain", 8);
    EXPECT_EQ(keys(), Keys{});
    role(monsterId)->setPosition(player().getPosition() + Vec2(0, 280));
    group->playLightingEffect(&player(), role(monsterId), "chain", 0);
    play(0.2f);
    EXPECT_EQ(keys(), (Keys{1, 3}));
    const SkillItemNode* bolt = playing(1)[0]->getAnimation();
    // The bolt's position is relative to its effect item, so it is brought into the layer's
    // coordinates before it is compared with the point halfway.
    const Vec2 middleOfBolt = playing(1)[0]->getTransform().apply(bolt->getPosition());
    EXPECT_LT(middleOfBolt.distance(player().getPosition() + Vec2(0, 140)), 1);
    // hypot(120, 360) is about 379.5, and over 480 that gives a scale of 0.79. It is more than the
    // bare distance of 280 would give, which is 0.58.
    EXPECT_NEAR(bolt->getScaleX(), std::hypot(120, 360) / 480, 0.001);
}

TEST_F(Effects, ABuffStartsLoopsBeatsAndEnds) {
    player().addEffectBufferID(shield, false);
    // The phases of a buff: 0 is its start, 1 the loop, 2 the end and 3 the beat when its bearer
    // is struck. The beat takes the place of the loop and hands back to it.
    EXPECT_EQ(keys(), Keys{0});
    play(2);
    EXPECT_EQ(keys(), Keys{1});
    player().onAttackedPlay();
    EXPECT_EQ(keys(), Keys{3});
    play(0.6f);
    EXPECT_EQ(keys(), Keys{1});
    player().removeEffectBufferID(shield, false);
    // An id the player doesn't have must not disturb the end that is under way.
    player().continueMagicShield(4711);
    EXPECT_EQ(story(), (std::vector<Keys>{{2}}));
    EXPECT_FALSE(player().HadEffectBufferID(shield));

    // Lost while it starts.
    player().addEffectBufferID(shield, false);
    play(0.2f);
    player().removeEffectBufferID(shield, false);
    // The start isn't cut short: it plays on beside the end, and the loop never comes.
    EXPECT_EQ(story(), (std::vector<Keys>{{0, 2}, {2}}));
    EXPECT_FALSE(player().HadEffectBufferID(shield));
}

TEST_F(Effects, ABuffThatComesBackDuringItsEndShowsAgain) {
    // Enters the buff at its loop, without the start. addEffectBufferID begins with the start, so
    // the two ways back can be told apart by their first key.
    player().continueMagicShield(shield);
    for (const bool fromItsStart : {true, false}) {
        player().removeEffectBufferID(shield, false);
        ASSERT_EQ(keys(), Keys{2});
        if (fromItsStart) {
            player().addEffectBufferID(shield, false);
        } else {
            player().continueMagicShield(shield);
        }
        EXPECT_EQ(keys(), Keys{fromItsStart ? 0 : 1});
        // Long enough for the start to be over, so that the next round begins with a looping buff
        // again.
        play(3);
        EXPECT_EQ(keys(), Keys{1});
    }
}

TEST_F(Effects, BuffsWithFewerPhases) {
    auto& rows = manager.getBufferEffect(1)->items;
    // A full copy, because the rows themselves are cleared and filled anew for each selection.
    const auto all = rows;
    // Removes the running buff at once, before its rows change underneath it. Key 4 is built from
    // row 0, as 4 % 4 = 0, and then gets its own number.
    const auto keep = [&](std::initializer_list<int> kept) {
        player().removeEffectBufferID(shield, true);
        play(0.1f);
        rows.clear();
        for (int key : kept) (rows[key] = all.at(key % 4)).key = key;
    };
    keep({0});
    player().addEffectBufferID(shield, false);
    EXPECT_EQ(story(), (std::vector<Keys>{{0}}));
    EXPECT_FALSE(player().HadEffectBufferID(shield)) << "it takes itself away";

    keep({2, 3});
    // Neither a start nor a loop is left, so there is nothing to begin with.
    EXPECT_EQ(manager.createEffectBuffer(shield)->getEffectCount(), 0);

    keep({0, 1, 4});
    // Row 4 starts together with row 0 but has only two frames, so it is gone first.
    rows[4].count = 2;
    player().addEffectBufferID(shield, false);
    EXPECT_EQ(story(), (std::vector<Keys>{{0, 4}, {0}, {1}}));
    // The monster takes over the player's buffs with the loop still running. There is no end row
    // here, so removing the buff clears the map at once.
    role(monsterId)->switchEffectBuffer(&player());
    const engine::Rect before = playing(1).at(0)->getAnimation()->getTextureRect();
    play(0.2f);
    EXPECT_NE(playing(1)[0]->getAnimation()->getTextureRect(), before) << "it goes on at the other creature";
    role(monsterId)->removeEffectBufferID(shield, false);
    EXPECT_EQ(keys(), Keys{});
}

// The cache's own list, which changes with every update: copy a size before playing on if it is
// needed afterwards.
const std::vector<engine::Ref<CEffectFont>>& flying() {
    return EffectFontCache::getInstance().getUsedFonts();
}

// Reads the pictures from left to right.
std::string read(const CEffectFont& font) {
    // A sprite doesn't know its frame's name, so its rectangle is compared with those of the known
    // frames. Hidden children are passed over, and the map sorted by position puts the signs in
    // reading order.
    std::map<int64_t, std::string> meanings{{6003900001, "crit"}, {6003900012, "-"},     {6003900035, "-"},
                                            {6003900046, "+"},    {6003900060, "dodge"}, {6003900113, "."},
                                            {6003900114, "W"},    {6003900115, "Y"}};
    for (int digit = 0; digit < 10; ++digit) {
        // The zeros of three sets of digits, each followed by its one to nine: 6003900027 is 25 +
        // 2 and reads as 2.
        for (int64_t zero : {6003900002, 6003900025, 6003900036})
            meanings[zero + digit] = std::to_string(digit);
    }
    std::map<float, std::string> row;
    for (engine::Node* child : font.getChildren()) {
        for (const auto& [id, meaning] : meanings) {
            const engine::Frame* frame = engine::FrameCache::getInstance().find(std::to_string(id) + ".png");
            if (child->isVisible() &&
                static_cast<engine::Sprite*>(child)->getTextureRect() == frame->getRect()) {
                row[child->getPositionX()] = meaning;
            }
        }
    }
    std::string text;
    for (const auto& [x, meaning] : row) text += meaning;
    return text;
}

TEST_F(Effects, NumbersReadAsTheyShould) {
    struct Case {
        int64_t value;
        int8_t kind;
        bool abbreviated, digits;
        const char* text;
    };
    // Below 10000 nothing is shortened. Above that one decimal is kept, cut off and not rounded:
    // 12345 becomes 1.2W, and 10345 becomes 1W because a zero is dropped. Y counts hundreds of
    // millions. INT64_MIN is there because its positive value doesn't fit into the type.
    for (const Case& each : {Case{-123456789012, 0, false, true, "-123456789012"},
                             {0, 0, false, true, "-0"},
                             {25, 2, false, true, "+25"},
                             {-7, 1, false, true, "crit-7"},
                             {-7, 1, false, false, "crit"},
                             {-9999, 0, true, true, "-9999"},
                             {-10345, 0, true, true, "-1W"},
                             {-12345, 0, true, true, "-1.2W"},
                             {-123456789, 0, true, true, "-1.2Y"},
                             {INT64_MIN, 0, true, true, "-92233720368.5Y"}}) {
        numbers.SetUsePoint(each.abbreviated);
        numbers.hpChangeEffectEx(each.value, each.kind, {}, 0, 0, false, false, each.digits);
        EXPECT_EQ(read(*flying().at(0)), each.text);
        // Clears the list, so that at(0) is the next case's number.
        numbers.initLabelCache();
    }
    // The word for a critical hit gives 1, the same kind that reads as "crit" above; a word
    // without a kind gives -1.
    EXPECT_EQ(numbers.FindOutActiveChangeType("暴击"), 1);
    EXPECT_EQ(numbers.FindOutActiveChangeType("毒"), -1);
    // There is no kind 9: a fixed size comes back and no number flies, as the empty list at the
    // end confirms.
    EXPECT_EQ(numbers.hpChangeEffectEx(1, 9, {}, 0, 0, false, false, true), (engine::Size{20, 20}));
    AutoGameSetMgr::getInstance().SetAutoGameFunEvent(GameSwitch::combatNumbers, 0);
    numbers.missEffect({}, 0, 0);
    EXPECT_TRUE(flying().empty());
}

TEST_F(Effects, NumbersAreAlsoMadeOfNamedFrames) {
    // The named frames are made from pictures that read() already knows, so it recognises them by
    // their rectangles.
    engine::FrameCache& frames = engine::FrameCache::getInstance();
    for (auto [name, picture] : {std::pair{"fonts/words/words_20.png", "6003900001.png"},
                                 {"fonts/red/-.png", "6003900012.png"},
                                 {"fonts/red/1.png", "6003900003.png"},
                                 {"fonts/red/0.png", "6003900002.png"},
                                 {"hp_big_+.png", "6003900046.png"}}) {
        frames.add(name, frames.find(picture));
    }
    CEffectFont* font = CEffectFont::create();
    font->setCritNumber(110);
    EXPECT_EQ(read(*font), "crit-110");
    EXPECT_TRUE(font->getSpriteNumByType("hp", true, 10));
    // Only the plus sign was added under this name, so the other sign finds no frame.
    EXPECT_FALSE(font->getSpriteNumByType("hp", false, 10));
}

TEST_F(Effects, NumbersOfOnePlaceTakeTurnsFlyAndComeBack) {
    const Vec2 place = role(monsterId)->getPosition();
    // Only the first of these starts at once, and the other two wait for their turn. The critical
    // one doesn't queue behind them, which makes two in flight.
    for (int value : {-1, -2, -3})
        numbers.AddHpChange(value, 0, false, place, 0, DIR_LEFT, false, false, true);
    numbers.AddHpChange(-88, 1, true, place, 0, DIR_RIGHT, false, false, true);
    ASSERT_EQ(flying().size(), 2u);
    EXPECT_EQ(flying()[0]->getPosition(), place + Vec2(-50, 60));
    std::vector<int> startedAt;
    for (int update = 1; update < 20; ++update) {
        const size_t before = flying().size();
        // Turns are counted in calls, not in time, which is 0 here: one waiting number starts with
        // every sixth call.
        numbers.UpdateHP(0);
        if (flying().size() > before) startedAt.push_back(update);
    }
    EXPECT_EQ(startedAt, (std::vector{6, 12}));
    play(0.7f);
    // Within 0.7 s it has moved from (-50, 60) by 30 to the left and 30 up, and has begun to fade.
    EXPECT_EQ(flying()[0]->getPosition(), place + Vec2(-80, 90));
    EXPECT_LT(flying()[0]->getChildren()[0]->getDisplayedOpacity(), 255);
    play(0.4f);
    EXPECT_TRUE(flying().empty());

    numbers.missEffect(place, 0, monsterId);
    EXPECT_EQ(read(*flying().at(0)), "dodge");
    EXPECT_EQ(flying()[0]->getOpacity(), 255) << "although its node had faded out as a number";
    for (int value : {-1, -2}) numbers.AddHpChange(value, 0, false, place, 0, 0, false, false, true);
    // Empties the queue. The dodge and the -1 keep flying, but the -2 never starts, however often
    // UpdateHP is called.
    numbers.RetrieveAllShoot();
    for (int update = 0; update < 20; ++update) numbers.UpdateHP(0);
    EXPECT_EQ(flying().size(), 2u);
}

// In every tenth of a second others strike three times, the last time in vain, and heal twice. That is more
// than can be shown. The player strikes once a second.
TEST_F(Effects, NumbersOfManyBlowsComeOnTimeOrNotAtAll) {
    // Puts together the message a server would send. A change of 0 is a blow that missed, and a
    // positive one heals.
    const auto blow = [](int64_t source, int64_t target, int change) {
        return "ID_COMMAND_WORD_RoleHpChange dw_srcroleid: " + std::to_string(source) +
               " dw_roleid: " + std::to_string(target) + " n_hpchange: " + std::to_string(change);
    };
    const auto isFlying = [](const std::string& text) {
        return std::ranges::any_of(flying(), [&](CEffectFont* font) { return read(*font) == text; });
    };
    addPlayer(otherId, {-2, 0});
    for (int second = 0; second < 10; ++second) {
        for (int tenth = 0; tenth < 10; ++tenth) {
            for (int change : {-5, -5, 0, 4, 4}) hear(blow(otherId, monsterId, change));
            if (tenth == 0) hear(blow(ownId, monsterId, -7));
            play(0.1f);
            EXPECT_TRUE(isFlying("-5"));
            // By now 0.3 s have passed since the player's own blow. It must not be held up by the
            // flood of other numbers.
            EXPECT_TRUE(tenth != 2 || isFlying("-7"));
        }
    }
    // Whatever couldn't be shown in time has to be dropped; a backlog would still be flying now.
    play(2);
    EXPECT_TRUE(flying().empty());

    // A flight is over after 1.1 s, so a number seen after two seconds must have waited in the
    // queue.
    for (int i = 0; i < 15; ++i) hear(blow(ownId, ownId, 3));
    play(2);
    EXPECT_TRUE(isFlying("+3")) << "the player's own all come, one after the other";
}

}  // namespace
