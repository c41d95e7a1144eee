/*
 * Checks when the bookkeeping of shown pictures lets an atlas go. AddUseCacheWithFileName() takes
 * the picture that vanishes and the one that appears in its place, and either may be empty.
 * DeleteUICache() gets the time that has passed and unloads atlases that have had no picture for
 * long enough. The tests load atlases into FrameCache themselves and look there afterwards. These
 * caches are singletons, so each test has to give back the pictures whose atlases it wants to see
 * unloaded.
 */
#include "resource/ui_sprite_cache_manager.h"

#include "engine/frame_cache.h"
#include "engine/log.h"
#include "engine/texture_cache.h"
#include "resource/resours_load_mgr.h"
#include "support/atlases.h"
#include "support/game_data.h"
#include "support/stage.h"

TEST(UISpriteCacheManager, ForgetsAtlasesThatNobodyShows) {
    AtlasHost host;
    Stage stage;
    auto& uses = UISpriteCacheManager::getInstance();
    auto& frames = engine::FrameCache::getInstance();
    auto isLoaded = [&frames](int atlas) {
        return frames.isLoaded(engine::format("rawImg/%d.plist", atlas));
    };
    for (int atlas : {60001, 60101, 60102}) {
        host.install(std::to_string(atlas), 'r', {});
        frames.load(engine::format("rawImg/%d.plist", atlas));
    }
    // The first five digits name the atlas, the other five the picture in it: 6010100002 is
    // picture 2 of atlas 60101.
    uses.AddUseCacheWithFileName("", "6000100001");
    uses.AddUseCacheWithFileName("", "6010100001");
    uses.AddUseCacheWithFileName("", "6010100002");
    uses.AddUseCacheWithFileName("", "6010200001");
    uses.AddUseCacheWithFileName("", "60103");  // too short for a picture
    uses.AddUseCacheWithFileName("6000100001", "");
    // Pictures 1 and 2 of 60101 are shown here. Picture 3 replaces 1, the next line drops 2, and
    // so 3 alone keeps the atlas.
    uses.AddUseCacheWithFileName("6010100001", "6010100003");
    uses.AddUseCacheWithFileName("6010100002", "");
    uses.AddUseCacheWithFileName("6010200001", "");
    uses.DeleteUICache(30);
    EXPECT_TRUE(isLoaded(60102)) << "not yet";
    // The times of several calls add up: 30 isn't enough yet, 30.1 is.
    uses.DeleteUICache(0.1f);
    EXPECT_FALSE(isLoaded(60102));
    EXPECT_TRUE(isLoaded(60101)) << "one picture is left";
    EXPECT_TRUE(isLoaded(60001)) << "always there";

    uses.AddUseCacheWithFileName("6010100003", "");
    uses.AddUseCacheWithFileName("", "6010100001");
    uses.DeleteUICache(31);
    EXPECT_TRUE(isLoaded(60101)) << "shown again in time";
}

TEST(UiAtlases, APreloadedOneIsNotReadASecondTime) {
    GameData data;
    Stage stage;
    engine::FrameCache& frames = engine::FrameCache::getInstance();
    UISpriteCacheManager& uses = UISpriteCacheManager::getInstance();
    for (const std::string atlas : {"60004", "60060"}) {
        ASSERT_TRUE(frames.load("rawImg/" + atlas + ".plist"));
        uses.AddUseCacheWithFileName("", atlas + "00001");
        uses.AddUseCacheWithFileName(atlas + "00001", "");
    }
    const std::string preloaded = "rawImg/60004.pvr.ccz";
    // Both atlases are without pictures by now. They differ in that ResoursLoadMgr also holds the
    // texture of 60004, and this keeps its frames.
    ResoursLoadMgr::getInstance().saveTextureCache(preloaded,
                                                   engine::TextureCache::getInstance().find(preloaded));
    uses.DeleteUICache(31);
    EXPECT_TRUE(frames.isLoaded("rawImg/60004.plist"));
    EXPECT_FALSE(frames.isLoaded("rawImg/60060.plist"));
}
