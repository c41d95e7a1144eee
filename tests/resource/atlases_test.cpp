/*
 * Tests the manager that shares atlases by file name, from the first request to the moment the
 * picture is given back. A test gets an atlas, counts itself in with addRef, lets until() turn the
 * download manager and the atlas manager until the picture can be painted, then counts itself out
 * with subRef. Loading needs real frames, because files are fetched and read meanwhile, but the
 * minute of waiting is just a number handed to atlases.update(). That is why until() takes tiny
 * steps: loading then hardly uses up the minute.
 */
#include <random>

#include "engine/sprite.h"
#include "resource/down_load_manager.h"
#include "resource/game.h"
#include "resource/resours_load_mgr.h"
#include "resource/textrue_data_mgr.h"
#include "support/atlases.h"

using testing::ElementsAre;

namespace {

class AtlasesTest : public testing::Test {
protected:
    // Frames in real time, as ClientUpdate makes them in the world.
    bool until(const std::function<bool()>& condition) {
        // One manager fetches the files and the other makes atlases of them, so both take a step
        // before the condition is looked at. At 0.002 seconds a round, a thousand rounds age an
        // unused atlas by only two seconds.
        return framesUntil([&] {
            DownLoadManager::sharedInstance().update(0.002f);
            atlases.update(0.002f);
            return condition();
        });
    }
    // The user added here is still counted after the return, so the atlas stays until the test
    // itself calls subRef.
    bool load(CTextureData* atlas) {
        atlas->addRef(true);
        return until([atlas] { return atlas->isCanPaint(); });
    }

    AtlasHost host;
    Stage stage;
    CTextrueDataMgr& atlases = CTextrueDataMgr::getInstance();
};

}  // namespace

TEST_F(AtlasesTest, AreFetchedShownAndGivenBackAMinuteAfterTheirLastUser) {
    host.publish("1000100", 'g', {"100010000.png", "100010071.png"});
    CTextureData* atlas = atlases.GetTextureData("1000100.png", CTextureData::player);
    // The name alone decides which atlas is meant: asking with another type yields the same
    // object, not a second copy.
    EXPECT_EQ(atlases.GetTextureData("1000100.png", CTextureData::other), atlas);
    EXPECT_FALSE(atlas->getFrameByName("100010000.png"));
    ASSERT_TRUE(load(atlas));
    EXPECT_FALSE(atlas->getFrameByName("missing.png"));
    engine::Frame* frame = atlas->getFrameByName("100010071.png");
    ASSERT_TRUE(frame);
    EXPECT_EQ(atlas->getFrameByName("100010071.png"), frame);
    engine::Ref<engine::Sprite> sprite = engine::Sprite::create(frame);
    stage.scene->addChild(sprite);
    stage.frame();
    EXPECT_EQ(shown(stage, 0, 0, 1, 1), Letters{"g"});

    atlas->subRef(false);
    // 59 seconds without a user are too few. The next user stops the count, otherwise the
    // following 2 seconds would make 61 and the atlas would go.
    atlases.update(59);
    atlas->addRef(false);
    atlases.update(2);
    EXPECT_TRUE(atlas->isStatusOK()) << "a new user came in time";
    atlas->subRef(false);
    atlases.update(61);
    EXPECT_TRUE(atlas->isStatusOK()) << "a sprite still shows it";
    // The scene and the local Ref both hold the sprite, so both must let go before the frame is
    // free.
    sprite->removeFromParent();
    sprite = nullptr;
    stage.frame();
    // The minute starts afresh once the sprite is gone. Had the 61 seconds above counted, this
    // step would already release the atlas; instead it takes 59 + 2.
    atlases.update(59);
    EXPECT_TRUE(atlas->isStatusOK());
    atlases.update(2);
    EXPECT_FALSE(atlas->isStatusOK());

    // Gone from the device too, and broken on the way back.
    engine::Files::getInstance().removeDirectory(host.device.path() + "upd/rawImg/");
    ASSERT_TRUE(load(atlas));
    // One request belongs to the first load and one to this, as the downloaded copy was deleted in
    // between.
    EXPECT_EQ(host.requestsFor("/rawImg/1000100.png"), 2u);
    // With true the atlas doesn't wait out the minute: a tenth of a second is enough.
    atlas->subRef(true);
    atlases.update(0.1f);
    EXPECT_FALSE(atlas->isStatusOK());

    // An update brings another one, which all leave while it is being read.
    engine::Files::getInstance().removeDirectory(host.device.path() + "upd/rawImg/");
    host.install("1000100", 'b', {"100010072.png"});
    // Starts a load and abandons it at once. The load after it must show the new list of frames,
    // so nothing of the old atlas or the abandoned reading may survive.
    atlas->addRef(true);
    atlas->subRef(true);
    atlases.update(0.1f);
    ASSERT_TRUE(load(atlas));
    EXPECT_FALSE(atlas->getFrameByName("100010071.png"));
    EXPECT_TRUE(atlas->getFrameByName("100010072.png"));
}

TEST_F(AtlasesTest, KnowAPictureByItsFurtherNames) {
    host.install("1000100", 'g', {});
    // Replaces the list that install() wrote, so it has to come second. The second name stands
    // only under aliases, not as a frame of its own.
    engine::Files::getInstance().write(host.device.path() + "rawImg/1000100.plist", R"(<plist><dict>
        <key>metadata</key><dict><key>format</key><integer>3</integer></dict>
        <key>frames</key><dict><key>100010000.png</key><dict>
            <key>spriteSize</key><string>{2,2}</string><key>textureRect</key><string>{{0,0},{2,2}}</string>
            <key>aliases</key><array><string>100010071.png</string></array></dict></dict></dict></plist>)");
    CTextureData* atlas = atlases.GetTextureData("1000100.png", CTextureData::player);
    ASSERT_TRUE(load(atlas));
    EXPECT_TRUE(atlas->getFrameByName("100010071.png"));
    // Looking a frame up doesn't count as using the texture; somebody has to keep the frame, as
    // the sprite does in the first test.
    EXPECT_FALSE(atlas->isTexture2DUsed());
}

TEST_F(AtlasesTest, ABrokenPictureKeepsNoOtherFromLoading) {
    host.publish("1000100", 'g', {"a.png"});
    host.install("1000200", 'b', {"b.png"});
    // Overwrites the published picture while its list stays good, so the transfer succeeds and
    // only the reading fails.
    engine::Files::getInstance().write(host.host.path() + "rawImg/1000100.png", "no picture");
    CTextureData* broken = atlases.GetTextureData("1000100.png", CTextureData::other);
    broken->addRef(true);
    ASSERT_TRUE(until([this] { return host.filesOnDevice().size() == 2; }));
    EXPECT_TRUE(load(atlases.GetTextureData("1000200.png", CTextureData::other)));
    // It is fetched once more, which mustn't end after the folder is emptied.
    ASSERT_TRUE(until([&] { return host.requestsFor("/rawImg/1000100.png") == 2 && !broken->isOnItsWay(); }));
    EXPECT_FALSE(broken->isStatusOK());

    // A better one from the next update is loaded as soon as somebody asks anew.
    engine::Files::getInstance().removeDirectory(host.device.path() + "upd/rawImg/");
    host.install("1000100", 'g', {"a.png"});
    // The user from addRef above is still counted, so no new arrival triggers a load. The failed
    // state is dropped by hand before loading is asked for again.
    broken->toRelease();
    broken->LoadTextrue();
    EXPECT_TRUE(until([broken] { return broken->isStatusOK(); }));
}

TEST_F(AtlasesTest, ComeForTheNextUserAfterTheyWereGivenUp) {
    CTextureData* atlas = atlases.GetTextureData("1000200.png", CTextureData::player);
    atlas->addRef(true);
    // Nothing is published under this name yet, so the wait ends with the fetch given up, not with
    // a picture.
    ASSERT_TRUE(until([atlas] { return !atlas->isOnItsWay(); }));
    host.publish("1000200", 'g', {"100020000.png"});
    atlas->subRef(false);
    EXPECT_TRUE(load(atlas));
}

TEST_F(AtlasesTest, AreNotAskedForWhenAllHaveLeft) {
    CTextureData* atlas = atlases.GetTextureData("1000300.png", CTextureData::other);
    atlas->addRef(true);
    // The user leaves before any update has run, so the manager finds nobody waiting when it first
    // gets its turn.
    atlas->subRef(false);
    atlases.update(61);
    EXPECT_FALSE(DownLoadManager::sharedInstance().isExistRequest(host.server.url("/rawImg/1000300.png")));
}

TEST_F(AtlasesTest, FollowTheDetailOfRolesThatNeedSeveral) {
    // The grade starts at -1, a value the test doesn't expect, so a callback that never ran would
    // be noticed.
    int asked = 0, grade = -1;
    resource::game().setRoleMemoryStrategy = [&](int strategy) { ++asked, grade = strategy; };
    CTextureData* walking = atlases.GetTextureData("2000101.png", CTextureData::monster, true);
    CTextureData* standing = atlases.GetTextureData("2000100.png", CTextureData::monster, true);
    walking->addRef(false);
    standing->addRef(false);
    // Two atlases gained a user but the strategy was asked for once. On leaving, too, only the one
    // ending in 00 asks, so a role made of several atlases isn't counted several times.
    EXPECT_EQ(asked, 1);
    walking->subRef(false);
    EXPECT_EQ(asked, 1);
    standing->subRef(true);
    EXPECT_EQ(asked, 2);
    EXPECT_EQ(grade, 1) << "however few there are";
}

// Creatures that come and go for an hour, each for up to two minutes.
TEST_F(AtlasesTest, MemoryReturnsToWhereItWas) {
    constexpr int kinds = 40;
    std::vector<CTextureData*> all;
    for (int kind = 0; kind < kinds; ++kind) {
        // Names run from 3000000 to 3003900 in steps of 100, and kind % 4 spreads them over four
        // types.
        std::string name = std::to_string(3000000 + kind * 100);
        host.install(name, 'r', {name + "000.png", name + "100.png"});
        all.push_back(atlases.GetTextureData(name + ".png", kind % 4));
    }
    struct Creature {
        CTextureData* atlas;
        engine::Ref<engine::Sprite> sprite;
        float left;
    };
    std::vector<Creature> creatures;
    // Left at its default seed, so each run draws the same sequence and a failure can be repeated.
    std::minstd_rand random;
    size_t most = 0;
    auto loaded = [&all] {
        return std::count_if(all.begin(), all.end(), [](auto* atlas) { return atlas->isStatusOK(); });
    };
    // After the hour no creature is added, but the loop goes on until the last atlas is gone. The
    // limit of 4200 leaves 600 seconds for that, far more than the longest life plus the minute of
    // waiting.
    for (float time = 0; time < 3600 || loaded() > 0; time += 3) {
        if (time < 3600 && random() % 2 == 0) {
            CTextureData* atlas = all[random() % kinds];
            atlas->addRef(true);
            ASSERT_TRUE(until([&] {
                stage.frame(0.2f);
                return atlas->isCanPaint();
            }));
            const std::string& name = atlas->getName();
            // The frame's name is the atlas's without its ending plus 000.png: 3000100.png gives
            // 3000100000.png.
            creatures.push_back(
                {atlas,
                 engine::Sprite::create(atlas->getFrameByName(name.substr(0, name.find('.')) + "000.png")),
                 static_cast<float>(random() % 120)});
            stage.scene->addChild(creatures.back().sprite);
        }
        for (Creature& creature : creatures) {
            // A life of 2 ends in the step it began, as 2 - 3 is below zero; one of 119 lasts 40
            // steps, or 120 seconds.
            creature.left -= 3;
            if (creature.left < 0) {
                creature.sprite->removeFromParent();
                // About one in eight leaves without the minute of waiting, so both ways of giving
                // back are mixed.
                creature.atlas->subRef(random() % 8 == 0);
            }
        }
        // Erasing drops the last Ref to the sprite; without it the frame would stay in use and its
        // atlas would never go.
        std::erase_if(creatures, [](const Creature& creature) { return creature.left < 0; });
        atlases.update(3);
        stage.loop.frame(3);
        most = std::max<size_t>(most, loaded());
        ASSERT_LT(time, 4200) << loaded() << " atlases remain";
    }
    EXPECT_GT(most, 2u);  // how many, the speed of the machine says
}

TEST_F(AtlasesTest, GoEightInATick) {
    std::vector<CTextureData*> loaded;
    for (int i = 1; i <= 10; ++i) {
        // Ten atlases, 1000200 to 1001100, two more than one update gives back.
        const std::string name = std::to_string(1000100 + 100 * i);
        host.publish(name, 'g', {name + "00.png"});
        loaded.push_back(atlases.GetTextureData(name + ".png", CTextureData::player));
        ASSERT_TRUE(load(loaded.back()));
    }
    stage.frame();
    for (CTextureData* atlas : loaded) atlas->subRef(false);
    auto left = [&] {
        return std::count_if(loaded.begin(), loaded.end(), [](auto* atlas) { return atlas->isCanPaint(); });
    };
    // All ten are overdue at once, yet eight go now and two with the next update, which spreads
    // the work of releasing.
    atlases.update(61);
    EXPECT_EQ(left(), 2);
    atlases.update(61);
    EXPECT_EQ(left(), 0);
}

TEST_F(AtlasesTest, ASheetThatIsAskedForTwiceIsFetchedOnce) {
    ResoursLoadMgr& files = ResoursLoadMgr::getInstance();
    for (int i = 0; i < 2; ++i) files.addDownLoadTask("rawImg/1000100.png", 1);
    // No update has run, so this looks at what is queued: the second task joined the first under
    // the same address.
    EXPECT_EQ(files.getRequestObject(files.getCorrectUrl("rawImg/1000100.png")).size(), 1u);
}
