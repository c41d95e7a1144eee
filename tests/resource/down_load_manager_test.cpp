/*
 * Checks how requests for atlases are joined, sent, retried and reported to those who wait for
 * them. A Picture asks for the atlas behind its id when it is built, hears of each file through
 * downloadFinished, and takes its frame once the picture and its list are both there. The tests
 * vary what the host answers and what lies on the device, then count requests and look for a
 * texture. Requests belong to a target, so a Picture withdraws its own when it dies.
 */
#include "resource/down_load_manager.h"

#include "engine/sprite.h"
#include "resource/game.h"
#include "support/atlases.h"
#include "support/full_device.h"

using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

namespace {

// Shows a picture as soon as its atlas is on the device, as widgets do.
class Picture final : public engine::Sprite {
public:
    explicit Picture(const std::string& id, bool sendNow = true) : m_id(id) {
        // The sprite must be ready before the request is made: when the files are already on the
        // device, downloadFinished runs inside initWithUrl.
        init();
        DownLoadManager::sharedInstance().initWithUrl(id, {this, &Picture::downloadFinished}, false, sendNow);
    }
    // The manager keeps a pointer to this object for its callback, so the requests must go before
    // the object does.
    ~Picture() override { DownLoadManager::sharedInstance().clearAllRequestsForTarget(this); }

    std::vector<std::string> calls;

private:
    void downloadFinished(const std::string&, const std::string& name, bool present) {
        calls.push_back(name + (present ? " present" : ""));
        // Picture and list come in either order, and the call for the first of them finds the
        // atlas incomplete. The frame is set by whichever call completes it.
        if (DownLoadManager::sharedInstance().addSpriteFramesWithFile(name, present, false)) {
            setFrame(engine::FrameCache::getInstance().find(m_id + ".png"));
        }
    }
    std::string m_id;
};

engine::Ref<Picture> picture(const std::string& id, bool sendNow = true) {
    return engine::Ref<Picture>::adopt(new Picture(id, sendNow));
}

class DownLoadManagerTest : public testing::Test {
protected:
    // Until nothing is wanted any more.
    bool untilQuiet() {
        // Sends in each round, so that a failed file is tried again without waiting for the
        // manager's own timing. Only the two files of atlas 60101 are watched; requests for others
        // don't hold it up.
        return framesUntil(
            [this] {
                manager.sendRequest();
                return !manager.isExistRequest(url + ".png") && !manager.isExistRequest(url + ".plist");
            },
            60, 0.05f);
    }

    AtlasHost host;
    Stage stage;
    DownLoadManager& manager = DownLoadManager::sharedInstance();
    // Has no ending, as the tests add .png or .plist. It is built from host, which therefore has
    // to be declared before it.
    const std::string url = host.server.url("/rawImg/60101");
};

}  // namespace

TEST_F(DownLoadManagerTest, PicturesShowWhenTheirAtlasArrives) {
    host.publish("60101", 'r', {"6010100001.png"});
    auto first = picture("6010100001"), second = picture("6010100001"), gone = picture("6010100001");
    // Destroyed while its request is still open; the answer must reach the other two and not this
    // one.
    gone = nullptr;
    stage.scene->addChild(first);
    first->setPosition({1, 1});
    ASSERT_TRUE(untilQuiet());
    EXPECT_THAT(first->calls, UnorderedElementsAre("rawImg/60101.png", "rawImg/60101.plist"));
    EXPECT_EQ(second->calls, first->calls);
    EXPECT_EQ(host.requestsFor("/rawImg/60101.png"), 1u) << "one transfer serves all";
    stage.frame();
    // Two pixels wide and centred at 1, the picture covers the first two columns and leaves the
    // third empty.
    EXPECT_THAT(shown(stage, 0, 0, 3, 1), ElementsAre("rr."));

    // A latecomer gets a single call, made while it is being built, since no frame runs between
    // its creation and this check.
    EXPECT_THAT(picture("6010100001")->calls, ElementsAre("rawImg/60101.plist present"));
    EXPECT_THAT(picture("")->calls, IsEmpty());
}

TEST_F(DownLoadManagerTest, WhatWasOnItsWayAtALossComesAfterIt) {
    host.publish("60101", 'r', {"6010100001.png"});
    auto shown = picture("6010100001");
    manager.pause();
    // Sending while paused has no effect, but the request isn't lost: it goes out after resume().
    manager.sendRequest();
    EXPECT_FALSE(manager.isExistRequestSending(url + ".png"));
    manager.resume();
    ASSERT_TRUE(untilQuiet());
    EXPECT_TRUE(shown->getTexture());
}

TEST_F(DownLoadManagerTest, WhatTheHostLacksIsTriedFourTimesAndCanBeAskedForAgain) {
    host.publish("60101", 'r', {"6010100001.png"});
    host.server.answer("/rawImg/60101.png", {.status = 404, .body = "nothing"});
    auto waiting = picture("6010100001");
    ASSERT_TRUE(untilQuiet());
    // The first try and three more. A failure isn't reported to the picture, which hears only of
    // the list that did arrive.
    EXPECT_EQ(host.requestsFor("/rawImg/60101.png"), 4u);
    EXPECT_THAT(waiting->calls, ElementsAre("rawImg/60101.plist"));
    EXPECT_THAT(host.filesOnDevice(), ElementsAre("60101.plist"));

    host.server.answer("/rawImg/60101.png", {.body = png({"rr", "rr"})});
    // The list is on the device by now, so just the picture is missing. Having been given up
    // doesn't bar the address from a new request.
    auto shown = picture("6010100001");
    ASSERT_TRUE(untilQuiet());
    EXPECT_TRUE(shown->getTexture());
}

TEST_F(DownLoadManagerTest, WhatFailsHoldsUpNoOtherAndComesInTheEnd) {
    std::vector<engine::Ref<Picture>> broken;
    for (int atlas = 60110; atlas < 60120; ++atlas) {
        const std::string name = std::to_string(atlas), id = name + "00001";
        host.publish(name, 'r', {id + ".png"});
        broken.push_back(picture(id));
    }
    // One answer covers the ten atlases 60110 to 60119, as their paths share this beginning; 60101
    // doesn't and stays fetchable.
    host.server.answer("/rawImg/6011", {.status = 500, .body = "an error page"});
    host.publish("60101", 'r', {"6010100001.png"});
    auto shown = picture("6010100001");
    auto comes = [this](const Picture* picture) {
        return framesUntil(
            [this, picture] {
                manager.sendRequest();
                return picture->getTexture();
            },
            60, 0.05f);
    };
    ASSERT_TRUE(comes(shown));
    // Shows that the good atlas overtook the broken ones during their retries, not after they had
    // ended.
    EXPECT_TRUE(manager.hasRequestForTarget(broken.back())) << "before they are given up";
    ASSERT_TRUE(framesUntil([&] { return !manager.hasRequestForTarget(broken.back()); }, 60, 0.1f));

    host.server.answerWithFiles("/rawImg/6011", host.host.path() + "rawImg/6011");
    // No new Picture is made: the old one gets its texture although it had no request left a
    // moment ago.
    EXPECT_TRUE(comes(broken.back()));
}

// Each time a creature comes into view, its atlas is asked for.
TEST_F(DownLoadManagerTest, WhatFindsNoRoomIsFetchedAgainOnceThereIsSome) {
    host.publish("60101", 'r', {"6010100001.png"});
    // Twice the size given to FullDevice, so the transfer works but the file can't be stored.
    host.server.answer("/rawImg/60101.png", {.body = std::string(100000, 'x')});
    {
        const FullDevice full(50000);
        for (int i = 0; i < 3; ++i) {
            auto seen = picture("6010100001");
            ASSERT_TRUE(framesUntil([&] { return !manager.hasRequestForTarget(seen); }));
        }
        // Three pictures asked in turn and the host was troubled once, so a full device doesn't
        // cause the same download over and over.
        EXPECT_EQ(host.requestsFor("/rawImg/60101.png"), 1u);
    }
    // The block has ended and FullDevice with it, so the next one to ask sets off a real fetch.
    host.server.answer("/rawImg/60101.png", {.body = png({"rr", "rr"})});
    auto shown = picture("6010100001");
    EXPECT_TRUE(framesUntil([&] { return shown->getTexture(); }));
}

// The page of somebody else's network came in place of a picture.
TEST_F(DownLoadManagerTest, ADamagedAtlasIsFetchedAnewOnce) {
    const std::string rawImages = host.device.path() + "upd/rawImg/", page = "<html>Please log in</html>";
    for (const std::string damaged : {".png", ".plist"}) {
        // A separate atlas for each damaged file, since frames already loaded from the first would
        // hide a failure of the second.
        const std::string atlas = damaged == ".png" ? "60101" : "60102";
        host.publish(atlas, 'r', {atlas + "00001.png"});
        host.install(atlas, 'r', {atlas + "00001.png"});
        std::filesystem::create_directories(rawImages);
        // Written after publish() and install(), so the host keeps a good copy to replace this one
        // with.
        engine::Files::getInstance().write(rawImages + atlas + damaged, page);
        auto shown = picture(atlas + "00001");
        EXPECT_TRUE(framesUntil([&] { return shown->getTexture(); }, 20)) << damaged;
    }

    host.publish("60103", 'r', {"6010300001.png"});
    // Here the host's copy is damaged as well, so fetching anew doesn't help. One attempt is made
    // for three pictures, which keeps a bad file from being fetched without end.
    for (const std::string& folder : {host.host.path() + "rawImg/", rawImages}) {
        engine::Files::getInstance().write(folder + "60103.png", page);
        engine::Files::getInstance().write(folder + "60103.plist", page);
    }
    for (int i = 0; i < 3; ++i) {
        auto never = picture("6010300001");
        ASSERT_TRUE(framesUntil([&] { return !manager.hasRequestForTarget(never); }));
    }
    EXPECT_EQ(host.requestsFor("/rawImg/60103.png"), 1u);
}

TEST_F(DownLoadManagerTest, WaitsForTheMapUnlessItIsUrgent) {
    host.publish("60101", 'r', {"6010100001.png"});
    host.publish("60102", 'g', {"6010200001.png"});
    bool mapLoaded = false;
    resource::game().isMapLoadFinish = [&mapLoaded] { return mapLoaded; };
    auto patient = picture("6010100001", false);
    stage.frames(5, 1);
    EXPECT_FALSE(manager.isExistRequestSending(url + ".png"));
    // An urgent request sends the whole queue, including what was content to wait for the map.
    auto urgent = picture("6010200001", true);
    EXPECT_TRUE(manager.isExistRequestSending(url + ".png")) << "what waits goes along";

    manager.clearAllRequests();
    EXPECT_FALSE(manager.isExistRequest(url + ".png"));
    // The new Picture is built before the old one is destroyed. The old one's destructor withdraws
    // requests by target, so the new request for the same atlas survives.
    patient = picture("6010100001", false);
    mapLoaded = true;
    // Nobody asks for sending here; with the map loaded, the manager does so by itself within this
    // time.
    stage.frame(1.1f);
    EXPECT_TRUE(manager.isExistRequestSending(url + ".png"));
    ASSERT_TRUE(framesUntil([&patient] { return patient->getTexture(); }));
    // Its request was dropped by clearAllRequests() and never made again.
    EXPECT_FALSE(urgent->getTexture());
}
