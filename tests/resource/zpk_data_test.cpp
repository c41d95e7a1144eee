// Packages written by the test, and read back the way the game reads them.
#include "resource/zpk_data.h"

#include <fstream>

#include "base/file_tools.h"
#include "engine/files.h"
#include "engine/sprite.h"
#include "resource/zq_animation_cache.h"
#include "support/archives.h"
#include "support/frames.h"
#include "support/http_server.h"
#include "support/lost_context.h"
#include "support/packages.h"
#include "support/temporary_folder.h"

using testing::ElementsAre;

namespace {

// A device folder that is both the writable and the packaged one, a local server named in
// deployment.ini, and a package with two frames. The picture's upper half is red on the left
// (1001) and green on the right (1002), and the blue half belongs to no frame. packageOf() gives
// the bytes of the file and gets the record that describes it. The tests that load packages stop
// the pool's threads at their end, while all this still exists.
class PackageTest : public testing::Test {
protected:
    PackageTest() {
        engine::Files& files = engine::Files::getInstance();
        files.setWritablePath(device.path());
        files.setPackagedPath(device.path());
        files.write(device.path() + "deployment.ini", "resourceAddress = " + server.url() + "\n");
        file = packageOf({{1001, 0, 0, 2, 2, {}, {}, {}},
                          {1002, 2, 0, 2, 2, {0, 1, 2}, {0, 0, 4, 0, 0, 4}, {2, 0, 4, 0, 2, 2}}},
                         pictureOf({"rrgg", "rrgg", "bbbb", "bbbb"}), record);
        ZQAnimationCache::getInstance().init();
    }

    void install(const Bytes& content) {
        engine::Files::getInstance().write(device.path() + "resource1/4711.zpk", content.data(),
                                           content.size());
    }
    // The server has the package with the ending mpk, the device with zpk.
    void publish(const Bytes& content) {
        server.answer("/public/phone/resource1/4711.mpk", {.body = {content.begin(), content.end()}});
    }
    // Counts requests of any kind, so an attempt that failed counts too.
    size_t downloads() const { return server.requests().size(); }

    TemporaryFolder device;
    HttpServer server;
    Stage stage;
    stuZPKDBSaveResMD5 record;
    Bytes file;
};

// Collects the calls in one text, so that a second call or a wrong order shows as well.
struct Waiter final : CZPKLoadFoldersInstance {
    void onFoldersPaintEnd(CZPKData*) override { heard += "painted "; }
    void onFoldersError(CZPKData*) override { heard += "failed "; }
    std::string heard;
};

}  // namespace

TEST_F(PackageTest, IsFetchedReadShownAndGivenBack) {
    publish(file);
    CZPKData package(record);
    Waiter waiter;
    package.loadFolders("test", &waiter);
    CZPKDataElement* first = package.newZPKDataElement({1001, 9, 4, 4});
    EXPECT_EQ(package.newZPKDataElement({1001, 9, 4, 4}), first);
    CZPKDataElement* second = package.newZPKDataElement({1002, 9, 4, 4});
    EXPECT_EQ(first->nextElement(), second);
    EXPECT_FALSE(second->nextElement());
    EXPECT_EQ(ZQAnimationCache::getInstance().searchZPKDataElement("1002"), second);

    // The frame exists before there is a picture and is filled later. Whoever holds it needn't
    // fetch it again.
    QXSpriteFrame* frame = first->getSpriteFrame();
    EXPECT_FALSE(frame->isLoadOK());
    package.doWork();
    ASSERT_TRUE(framesUntil([&] {
        frame->load();
        return frame->isLoadOK();
    }));
    EXPECT_EQ(waiter.heard, "painted ");
    EXPECT_EQ(first->getSpriteFrame(), frame);
    EXPECT_EQ(frame->getOffset(), engine::Vec2(1, -1));
    ASSERT_TRUE(second->getSpriteFrame()->getPolygon());
    EXPECT_EQ(second->getSpriteFrame()->getPolygon()->vertices.size(), 3u);

    // Without the triangle the sprite shows the whole rectangle of the frame, and the row that is
    // read back has two full green columns.
    second->getSpriteFrame()->clearPolygon();
    engine::Ref<engine::Sprite> sprite = engine::Sprite::create(second->getSpriteFrame());
    sprite->setPosition({2, 2});
    stage.scene->addChild(sprite);
    stage.frame();
    EXPECT_THAT(shown(stage, 1, 1, 4, 1), ElementsAre(".gg."));
    // The textures are gone with the context, and the next frame must draw the same picture again.
    loseContext();
    stage.frame();
    EXPECT_THAT(shown(stage, 1, 1, 4, 1), ElementsAre(".gg."));

    auto& packages = CZPKDataMgr::hInstance();
    // 11 is enough to free a package, as seen below, but not one whose frame is on a sprite.
    packages.update(11);
    EXPECT_TRUE(first->isStatusOK()) << "a sprite shows it";
    sprite->removeFromParent();
    // The scene and this variable each held the sprite. Both must let go before the frame counts
    // as unused.
    sprite = nullptr;
    stage.frame();
    // The time starts only now: 9 is too short, 9 + 2 is enough. The 11 from before didn't count.
    packages.update(9);
    EXPECT_TRUE(package.isStatusOK());
    packages.update(2);
    EXPECT_FALSE(package.isStatusOK());
    // This question isn't harmless: it starts the loading again. The file comes from the device
    // this time, so there is still one download.
    EXPECT_FALSE(first->isStatusOK()) << "which has it loaded again";
    EXPECT_TRUE(framesUntil([&package] { return package.isStatusOK(); }));
    EXPECT_EQ(downloads(), 1u);
    ZQAnimationCache::getInstance().SetThreadEnd();
}

TEST_F(PackageTest, AWrongFileIsFetchedAnewOnce) {
    Bytes other = file;
    // One flipped bit, with the length unchanged.
    other[20] ^= 1;
    install(other);
    publish(file);
    {
        CZPKData package(record);
        package.doWork();
        ASSERT_TRUE(framesUntil([&package] { return package.isStatusOK(); }));
        EXPECT_EQ(downloads(), 1u);
    }
    // Now both copies are wrong. The good file that was fetched above has to be overwritten too,
    // or the package would simply load it.
    publish(other);
    install(other);
    CZPKData package(record);
    Waiter waiter;
    package.loadFolders("test", &waiter);
    package.doWork();
    ASSERT_TRUE(framesUntil([&waiter] { return !waiter.heard.empty(); }));
    EXPECT_EQ(waiter.heard, "failed ");
    package.doWork();
    // The second doWork() must not ask the server again. One download belongs to the block above
    // and one to this package.
    stage.frames(3);
    EXPECT_EQ(downloads(), 2u);
    ZQAnimationCache::getInstance().SetThreadEnd();
}

TEST_F(PackageTest, AWrongFileThatWasInstalledGivesWayToAFetchedOne) {
    TemporaryFolder installed;
    installPackage(installed.path(), {{"resource1/4711.zpk", "an older one"}});
    // The update folder is searched first, so a fetched file hides the installed one. Otherwise
    // the second start would find the old file again and make it two downloads.
    engine::Files::getInstance().addSearchPath(base::updateFolder(), true);
    engine::Files::getInstance().addSearchPath(device.path());
    publish(file);
    for (int start = 0; start < 2; ++start) {
        CZPKData package(record);
        package.doWork();
        ASSERT_TRUE(framesUntil([&package] { return package.isStatusOK(); }));
    }
    EXPECT_EQ(downloads(), 1u);
    ZQAnimationCache::getInstance().SetThreadEnd();
}

// Whatever number of a file is changed, nothing outside it is read.
TEST_F(PackageTest, DamagedFilesAreRefusedOrHarmless) {
    resource::PackageFrames frames;
    ASSERT_TRUE(resource::readPackage(file, record, frames));
    EXPECT_THAT(frames[1002].textureCoordinates, ElementsAre(2, 0, 4, 0, 2, 2));
    for (size_t size = 0; size < file.size(); ++size) {
        const Bytes cut(file.begin(), file.begin() + size);  // of its own, so that a sanitizer sees its end
        EXPECT_FALSE(resource::readPackage(cut, record, frames)) << size;
    }
    for (size_t at = 0; at < file.size(); ++at) {
        // As the highest byte of a signed number these make it very large, very negative or just
        // below zero. The result isn't checked, since a changed byte may leave a readable file.
        for (uint8_t value : {0x7f, 0x80, 0xff}) {
            Bytes damaged = file;
            damaged[at] = value;
            resource::readPackage(damaged, record, frames);
        }
    }
    // Here the file is intact and its record is wrong: two negative numbers, and one of 2^30, far
    // more than the file has bytes.
    for (stuZPKMetaData texture : {stuZPKMetaData{4, 4, -1, 4}, {4, 4, 40, -1}, {4, 4, 40, 1 << 30}}) {
        record.textures[3] = texture;
        EXPECT_FALSE(resource::readPackage(file, record, frames));
    }
}
