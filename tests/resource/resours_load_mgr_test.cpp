#include "resource/resours_load_mgr.h"

#include "support/atlases.h"

using testing::ElementsAre;

TEST(ResoursLoadMgr, FetchesByPriorityAndLoadsWhatIsComplete) {
    AtlasHost host;
    Stage stage;
    ResoursLoadMgr& loader = ResoursLoadMgr::getInstance();
    host.publish("20001", 'r', {"effect.png"});
    host.publish("20002", 'g', {});
    std::vector<std::string> order;
    const std::string names[] = {"rawImg/20002.png", "rawImg/20001.plist", "rawImg/20001.png",
                                 "rawImg/20003.png"};
    for (int i = 0; i < 4; ++i) loader.addDownLoadTask(names[i], i == 0 ? 1 : 4);
    // Asks for a file already queued, now with priority 9. It changes the existing task instead of
    // adding one, as the single request further down shows.
    loader.addDownLoadTask(names[1], 9);
    // The status is asked for by bare name, without folder or ending.
    EXPECT_TRUE(loader.getDownLoadStatus("20003"));
    EXPECT_FALSE(loader.getDownLoadStatus("20004"));
    auto until = [&loader](const std::function<bool()>& condition) {
        return framesUntil([&] {
            loader.update(1);
            return condition();
        });
    };
    // This file was never published. It is requested four times, then moves to the fail list and
    // no longer counts as being downloaded.
    ASSERT_TRUE(until([&loader] { return loader.isInFailList("20003"); }));
    EXPECT_FALSE(loader.getDownLoadStatus("20003"));
    EXPECT_EQ(host.requestsFor("/rawImg/20003.png"), 4u);

    auto& frames = engine::FrameCache::getInstance();
    EXPECT_TRUE(until([&frames] { return frames.find("effect.png"); }));
    EXPECT_EQ(host.requestsFor("/rawImg/20001.plist"), 1u);
    EXPECT_FALSE(loader.checkFileHasLoading("rawImg/20001.png"));
    EXPECT_FALSE(frames.isLoaded("rawImg/20002.plist")) << "its list hasn't come";

    // One that can't be loaded keeps no other from it.
    loader.addFileItem("rawImg/missing.png");
    // Queued ahead of the good atlas, so that one loads only if the loader passes over a task it
    // can't complete. The missing file stays marked as loading.
    loader.addTask("rawImg/missing.png");
    host.install("20004", 'b', {"other.png"});
    loader.addTask("rawImg/20004.png");
    EXPECT_TRUE(until([&frames] { return frames.find("other.png"); }));
    EXPECT_TRUE(loader.checkFileHasLoading("rawImg/missing.png"));
}

TEST(ResoursLoadMgr, KnowsWhatStandsInForALook) {
    AtlasHost host;
    ResoursLoadMgr& loader = ResoursLoadMgr::getInstance();
    engine::Files::getInstance().write(host.device.path() + "preloadlist.xml",
                                       "<list><preload id='a' rolePart='3' roleType='1' isSingle='1'/>"
                                       "<other id='x' rolePart='3' roleType='1'/>"
                                       "<preload id='b' rolePart='3' roleType='1'/>"
                                       "<preload id='c' rolePart='5' roleType='1' isSingle='2'/></list>");
    loader.readpreLoadInfo();
    EXPECT_TRUE(loader.isInPreLoad("a"));
    EXPECT_FALSE(loader.isInPreLoad("x"));
    // Entry a comes first in the list and matches too, but isSingle='1' reserves it for
    // GetSingleConfig. The value 2 on c doesn't, so c is a default.
    EXPECT_EQ(loader.GetDefaultConfig(3, 1)->id, "b");
    EXPECT_EQ(loader.GetSingleConfig(3, 1)->id, "a");
    EXPECT_EQ(loader.GetDefaultConfig(5, 1)->id, "c");
    EXPECT_FALSE(loader.GetDefaultConfig(5, 2));
    engine::Files::getInstance().write(host.device.path() + "preloadlist.xml", "<list><preload");
    // Reading a broken list doesn't keep the old entries: a is gone afterwards.
    loader.readpreLoadInfo();
    EXPECT_FALSE(loader.isInPreLoad("a"));
}
