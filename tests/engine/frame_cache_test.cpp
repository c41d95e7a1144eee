/*
 * Runs lists of frames, their pictures and the caches that hold them from files on disk to pixels
 * on a stage. A test that needs files starts with a temporary folder made the packaged path,
 * because the lists are then loaded by names relative to it. Next come the stage and the shared
 * caches, which are asked for frames and textures by name. Results are judged by identity, by
 * reference counts and by reading the screen back. Background loads are answered only while frames
 * run, so those tests keep the stage going until the answers are in.
 */
#include "engine/frame_cache.h"

#include "engine/files.h"
#include "engine/sprite.h"
#include "engine/texture_cache.h"
#include "support/frames.h"
#include "support/pictures.h"
#include "support/temporary_folder.h"

using namespace engine;
using testing::ElementsAre;

namespace {

// A folder of game data with an atlas of one red and one green pixel.
struct Data {
    // The folder is a member and so exists before this body runs. The path is set first, since the
    // tests name their files relative to it.
    Data() {
        Files::getInstance().setPackagedPath(folder.path());
        Files::getInstance().makeDirectories(folder.path() + "rawImg");
        EXPECT_TRUE(Files::getInstance().write(folder.path() + "rawImg/1.png", png({"rg"})));
        write("1", "");
    }
    // Frame names begin with the list's name, so list 2 holds 2red.png and 2green.png and two
    // lists never share a name. With empty metadata the list names no picture, which leaves only
    // its own name to find one by. A name in more becomes a frame with an empty dictionary, that
    // is, without a place in the picture.
    void write(const std::string& name, const std::string& metadata, const std::string& more = "") {
        PropertyList list;
        list.entry("metadata").entry("format") = 2;
        if (!metadata.empty()) list.entry("metadata").entry("textureFileName") = metadata;
        list.entry("frames").entry(name + "red.png").entry("frame") = "{{0,0},{1,1}}";
        list.entry("frames").entry(name + "green.png").entry("frame") = "{{1,0},{1,1}}";
        if (!more.empty()) list.entry("frames").entry(more) = PropertyList::Dictionary();
        EXPECT_TRUE(list.save(folder.path() + "rawImg/" + name + ".plist"));
    }

    TemporaryFolder folder;
};

}  // namespace

// The list is loaded under one spelling, asked for under three others, loaded again by its full
// path and unloaded by yet another, so all of them have to lead to the same entry.
TEST(FrameCache, LoadsAListOnceHoweverItIsSpelled) {
    Data data;
    Stage stage;
    FrameCache& frames = FrameCache::getInstance();
    std::string full = data.folder.path() + "rawImg/1.plist";
    EXPECT_FALSE(frames.isLoaded("rawImg/1.plist"));
    ASSERT_TRUE(frames.load("rawImg//1.plist"));
    for (const std::string& spelled :
         {std::string("rawImg/1.plist"), full, std::string("rawImg/../rawImg/./1.plist")})
        EXPECT_TRUE(frames.isLoaded(spelled)) << spelled;

    Ref<Frame> red = frames.find("1red.png");
    ASSERT_TRUE(red);
    Texture* texture = TextureCache::getInstance().find("rawImg/1.png");
    ASSERT_EQ(red->getTexture(), texture);
    EXPECT_EQ(texture->getReferenceCount(), 4);  // two frames, the texture cache and this moment
    // Loading again must not build new frames, or sprites made before and after would hold
    // different objects for one name.
    frames.load(full);
    EXPECT_EQ(frames.find("1red.png"), red);

    frames.unload("rawImg/1.plist");
    EXPECT_FALSE(frames.isLoaded(full));
    EXPECT_FALSE(frames.find("1red.png"));
    TextureCache::getInstance().remove("rawImg/1.png");
    // Unloading dropped the green frame and the cache's hold on the red one, and the texture cache
    // let go as well. The reference of the moment ends with this frame, so of the four only the
    // one through red is left.
    stage.frame();
    EXPECT_EQ(texture->getReferenceCount(), 1);
    stage.scene->addChild(Sprite::create(red));
    // The sprite is one pixel large and placed by its middle, so 3.5 makes it cover exactly the
    // pixel at 3. That it shows red proves the texture outlived both caches.
    stage.scene->getChildren()[0]->setPosition(3.5f, 3.5f);
    stage.frame();
    EXPECT_EQ(stage.pixel(3, 3), colorOf('r'));
}

TEST(FrameCache, FindsThePictureOfAListThatWasUpdatedAlone) {
    Data data;
    Stage stage;
    Files& files = Files::getInstance();
    std::string updates = data.folder.path() + "upd/";
    files.makeDirectories(updates + "rawImg");
    // Only the list moves. The picture stays in the packaged folder, so it can't be found beside
    // the list and has to be looked up through the search paths.
    files.rename(data.folder.path() + "rawImg/1.plist", updates + "rawImg/1.plist");
    files.addSearchPath(updates, true);
    EXPECT_TRUE(FrameCache::getInstance().load("rawImg/1.plist"));
    EXPECT_TRUE(FrameCache::getInstance().find("1red.png"));
}

// An update brings another atlas in front of the first, then another picture alone, and is left again. What
// is shown meanwhile keeps its picture.
TEST(FrameCache, ReadsAnewWhatHasBeenReplaced) {
    Data data;
    Stage stage;
    Files& files = Files::getInstance();
    FrameCache& frames = FrameCache::getInstance();
    // Puts a sprite of the frame now known as 1red.png at column x and returns the first four
    // pixels of the row. Earlier sprites stay in the scene, so each answer also tells whether they
    // kept their pictures.
    auto show = [&](int x) {
        Sprite* sprite = Sprite::create(frames.find("1red.png"));
        sprite->setAnchorPoint({0, 0});
        sprite->setPosition(x, 0);
        stage.scene->addChild(sprite);
        stage.frame();
        return shown(stage, 0, 0, 4, 1).front();
    };
    ASSERT_TRUE(frames.load("rawImg/1.plist"));
    EXPECT_EQ(show(0), "r...");

    const std::string first = data.folder.path(), updates = first + "upd/";
    files.makeDirectories(updates + "rawImg");
    files.write(updates + "rawImg/1.png", png({"bg"}));
    // The text is read before the new search path is added, so it is the packaged list. The copy
    // has the same places: 1red.png is still the pixel at 0, which in the new picture is blue.
    files.write(updates + "rawImg/1.plist", files.readText("rawImg/1.plist"));
    // Kept from before the update, so that setting these paths again leaves it.
    const std::vector<std::string> paths = files.getSearchPaths();
    files.addSearchPath(updates, true);
    frames.refresh();
    EXPECT_EQ(show(1), "rb..");
    // Now the list stays as it is and the picture alone changes, in its width too. A refresh that
    // compared only the lists would still show blue.
    files.write(updates + "rawImg/1.png", png({"ygg"}));
    frames.refresh();
    EXPECT_EQ(show(2), "rby.");
    // Without the update's path the same names lead to the first files again, so the fourth sprite
    // is red while the three before it stay as they were.
    files.setSearchPaths(paths);
    frames.refresh();
    EXPECT_EQ(show(3), "rbyr");

    // A refresh that finds nothing replaced has to keep the very same frame objects.
    const Ref<Frame> known = frames.find("1red.png");
    frames.refresh();
    EXPECT_EQ(frames.find("1red.png"), known);
}

// Format 3 names the place textureRect and allows aliases. Here green.png is an alias of both
// frames and also the real name of the second.
TEST(FrameCache, FindsAPictureThatIsHeldOnceByEachOfItsNames) {
    Data data;
    Stage stage;
    PropertyList list;
    list.entry("metadata").entry("format") = 3;
    list.entry("metadata").entry("textureFileName") = "1.png";
    for (const auto& [name, place] :
         {std::pair("red.png", "{{0,0},{1,1}}"), {"green.png", "{{1,0},{1,1}}"}}) {
        PropertyList& entry = list.entry("frames").entry(name);
        entry.entry("spriteSize") = "{1,1}";
        entry.entry("textureRect") = place;
        // The alias green.png on the red frame would lead to column 0. The real name has to win,
        // whichever entry is read first, so the loop below expects column 1 for it.
        entry.entry("aliases") = PropertyList::List{std::string("also ") + name, "green.png"};
    }
    ASSERT_TRUE(list.save(data.folder.path() + "rawImg/2.plist"));
    FrameCache& frames = FrameCache::getInstance();
    ASSERT_TRUE(frames.load("rawImg/2.plist"));
    for (const auto& [name, x] :
         {std::pair("red.png", 0), {"also red.png", 0}, {"green.png", 1}, {"also green.png", 1}}) {
        ASSERT_TRUE(frames.find(name)) << name;
        EXPECT_EQ(frames.find(name)->getRect(), Rect(x, 0, 1, 1)) << name;
    }
}

TEST(FrameCache, TakesWhatItCanFromABrokenList) {
    Data data;
    Stage stage;
    FrameCache& frames = FrameCache::getInstance();
    // A frame without a place, and a picture outside the folder: the one beside the list is taken.
    Files::getInstance().write(data.folder.path() + "rawImg/2.png", png({"bb"}));
    // The picture's name climbs out of the folder with its two steps up, so it must not be
    // followed.
    data.write("2", "../../secret.png", "nowhere.png");
    EXPECT_TRUE(frames.load("rawImg/2.plist"));
    EXPECT_FALSE(frames.find("nowhere.png"));
    EXPECT_EQ(frames.find("2red.png")->getTexture(), TextureCache::getInstance().find("rawImg/2.png"));
    // No picture, no list, no frames.
    data.write("3", "");
    // List 3 exists but has no picture, and list 4 doesn't exist at all. A failed load must not
    // count as loaded, because the same list is loaded again below.
    EXPECT_FALSE(frames.load("rawImg/3.plist"));
    EXPECT_FALSE(frames.isLoaded("rawImg/3.plist"));
    EXPECT_FALSE(frames.load("rawImg/4.plist"));
    Texture* given = textureOf({"rg"});
    // A texture handed in takes the place of the search for a picture, so the list that failed
    // before now loads.
    EXPECT_TRUE(frames.load("rawImg/3.plist", given));
    EXPECT_EQ(frames.find("3green.png")->getTexture(), given);
}

TEST(TextureCache, AnswersEveryBackgroundLoadOnceOnALaterFrame) {
    Data data;
    Stage stage;
    TextureCache& textures = TextureCache::getInstance();
    std::vector<std::string> told;
    int frame = 0;
    auto ask = [&](const std::string& file) {
        // The number of the current frame is copied when the question is asked, while frame itself
        // is read when the answer comes. An answer given during the call, or later in the same
        // frame, would find the two equal and fail.
        textures.loadInBackground(file, [&, file, asked = frame](Texture* texture) {
            EXPECT_GT(frame, asked);
            told.push_back(file + (texture && texture->hasPixels() ? " came" : " failed"));
        });
    };
    // Waits a millisecond after each frame, for at most 60000 frames, so a lost answer ends in a
    // failed check and not in an endless loop. The five frames afterwards give a surplus answer
    // time to show itself. The number rises before the frame runs, so that callbacks see the frame
    // they run in.
    auto waitFor = [&](size_t answers) {
        for (int i = 0; i < 60000 && told.size() < answers; ++i, usleep(1000)) ++frame, stage.frame();
        for (int i = 0; i < 5; ++i) ++frame, stage.frame();
    };
    // Asked from a timer: what is posted there still runs in the same frame.
    stage.loop.getTimers().start(
        &*stage.scene, "", [&](float) { ask("rawImg/1.png"), ask("missing.png"), ask("rawImg//1.png"); }, 0,
        1);
    waitFor(3);
    // Two spellings of one picture get an answer each, under the name that was asked. The order is
    // left open, since the failure may come before or after the picture.
    EXPECT_THAT(
        told, testing::UnorderedElementsAre("rawImg/1.png came", "rawImg//1.png came", "missing.png failed"));
    told.clear();
    // The picture is in the cache by now, yet the answer still has to wait for a later frame.
    ask("rawImg/1.png");
    waitFor(1);
    EXPECT_THAT(told, ElementsAre("rawImg/1.png came"));

    Ref<Texture> used = textures.find("rawImg/1.png");
    textures.removeUnused();
    EXPECT_EQ(textures.find("rawImg/1.png"), used);
    used = nullptr;
    // Ends what the lookups held for the moment. Without this frame the texture could still count
    // as used, and the next call would leave it in the cache.
    stage.frame();
    textures.removeUnused();
    EXPECT_FALSE(textures.find("rawImg/1.png"));
}

TEST(PropertyList, ReadsByTypeAndIsWrittenBack) {
    PropertyList list =
        PropertyList::parse(R"(<?xml version="1.0"?><!DOCTYPE plist><plist version="1.0"><dict>
        <key>text</key><string>a &lt;b&gt; 中</string>
        <key>number</key><integer>12</integer><key>part</key><real>1.5</real><key>yes</key><true/>
        <key>rect</key><string>{{1,2},{3,-4}}</string>
        <key>list</key><array><integer>1</integer><dict><key>deep</key><string>7</string></dict></array>
        </dict></plist>)");
    // The second round reads what the first list wrote, so whatever toXml loses or fails to
    // escape, such as the angle brackets, shows up as a difference.
    for (const PropertyList& read : {list, PropertyList::parse(list.toXml())}) {
        EXPECT_EQ(read["text"].getText(), "a <b> 中");
        EXPECT_EQ(read["number"].getText(), "12");
        EXPECT_EQ(read["number"].getInt(), 12);
        EXPECT_EQ(read["part"].getFloat(), 1.5f);
        EXPECT_TRUE(read["yes"].getBool());
        EXPECT_EQ(read["rect"].getRect(), Rect(1, 2, 3, -4));
        EXPECT_EQ(read["list"].getList().size(), 2);
        EXPECT_EQ(read["list"].at(1)["deep"].getInt(), 7);
        // An index past the end and keys below nothing give an empty value that can be asked
        // further, so callers may chain lookups without checking each step.
        EXPECT_EQ(read["list"].at(9)["deep"]["deeper"].getInt(), 0);
        EXPECT_EQ(read["text"].getInt(), 0);
        EXPECT_EQ(read["missing"].getText(), "");
    }
    // A text that breaks off gives an empty list, not the part read so far.
    EXPECT_TRUE(PropertyList::parse("<plist><dict><key>a</key>").isEmpty());
}

// The picture is too large for one frame: its last rows come later than the first.
TEST(FrameCache, LoadsInTheBackground) {
    Data data;
    Stage stage;
    const std::string blue(600, 'b'), green(600, 'g');
    Letters rows(400, blue);
    // Only the last row is green, so seeing it proves that the whole picture arrived.
    rows.back() = green;
    Files::getInstance().write(data.folder.path() + "rawImg/2.png", png(rows));
    data.write("2", "");
    FrameCache& frames = FrameCache::getInstance();
    std::vector<bool> answers;
    auto answered = [&answers](bool loaded) { answers.push_back(loaded); };
    frames.loadInBackground("rawImg/2.plist", nullptr, answered);
    frames.loadInBackground("rawImg/missing.plist", nullptr, answered);
    // Asking must return before anything is loaded.
    EXPECT_FALSE(frames.find("2red.png"));
    ASSERT_TRUE(framesUntil([&answers] { return answers.size() == 2; }));
    EXPECT_THAT(answers, testing::UnorderedElementsAre(true, false));
    ASSERT_TRUE(frames.isLoaded("rawImg/2.plist"));
    Sprite* sprite = Sprite::create(frames.find("2red.png")->getTexture());
    sprite->setAnchorPoint({0, 0});
    stage.scene->addChild(sprite);
    stage.frame();
    // The sprite stands with its lower left corner at the origin, so the stage shows the end of
    // the 400 rows: the lowest row on screen is the green one, with blue above it.
    EXPECT_THAT(shown(stage, 0, 0, 2, 2), ElementsAre("bb", "gg"));
}
