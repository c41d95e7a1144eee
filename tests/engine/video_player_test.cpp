/*
 * Plays a short film in a stage and recognises where it is by the colour in the middle. Time goes
 * on by the seconds given to stage.frame(), while shows() waits for the decoder without moving the
 * film. The tests go through pause, loss of the graphics context, the end, looping and files that
 * can't be played.
 */
#include "engine/video_player.h"

#include "support/archives.h"
#include "support/frames.h"
#include "support/lost_context.h"
#include "support/places.h"
#include "support/stage.h"
#include "support/temporary_folder.h"

using namespace engine;

// A film of a second and a half: red, green, blue, with a tone.
static const std::string film = sourceFolder() + "/tests/data/film.mp4";

class Video : public testing::Test {
protected:
    Video() {
        // SDL's dummy driver takes the tone, so no sound device is needed.
        setenv("SDL_AUDIODRIVER", "dummy", 1);
        player->setFile(film);
        player->setPosition(32, 32);
        // Around (32, 32) this covers 16 to 48, so (22, 22) lies inside the film and (10, 32)
        // outside.
        player->setContentSize({32, 32});
        player->onCompleted = [this] { ++completed; };
    }

    // The colour in the middle of the player, which must come without the film's time going on.
    bool shows(char color) {
        return framesUntil(
            [&] {
                // One channel must be above 200, so a black picture before the first one of the
                // film counts as no colour.
                Color4 pixel = stage.pixel(32, 32);
                return std::max({pixel.r, pixel.g, pixel.b}) > 200 && color == (pixel.r > 200   ? 'r'
                                                                                : pixel.g > 200 ? 'g'
                                                                                                : 'b');
            },
            5);
    }

    Stage stage;
    Ref<VideoPlayer> player = VideoPlayer::create();
    int completed = 0;
};

TEST_F(Video, PlaysBelowTheSceneToItsEnd) {
    player->play();  // not in the scene yet
    // Outside the scene the time must stand still: the film is red when it is added.
    stage.frames(20);
    EXPECT_TRUE(player->isPlaying());
    const std::vector<uint32_t> white(8 * 8, 0xffffffff);
    Texture* texture = Texture::create();
    texture->fill(8, 8, white.data());
    Sprite* above = Sprite::create(texture);
    above->setPosition(22, 22);
    // Although its order is lower than the player's, the sprite must be seen over the film.
    stage.scene->addChild(above, -5);
    stage.scene->addChild(player, 5);
    ASSERT_TRUE(shows('r'));
    EXPECT_EQ(stage.pixel(22, 22), Color4(255, 255, 255, 255));
    EXPECT_EQ(stage.pixel(10, 32), Color4(0, 0, 0, 255));
    // Each colour lasts half a second: 0.55 is in the green, and 0.55 + 0.5 = 1.05 in the blue.
    stage.frame(0.55f);
    ASSERT_TRUE(shows('g'));

    player->pause();
    stage.frames(20);
    ASSERT_TRUE(shows('g'));
    // The player is paused, so no new picture comes from the film; the one on show must be
    // restored.
    loseContext();
    stage.frame();
    ASSERT_TRUE(shows('g'));
    player->resume();
    stage.frame(0.5f);
    ASSERT_TRUE(shows('b'));
    EXPECT_EQ(completed, 0);
    stage.frames(6);
    EXPECT_TRUE(framesUntil([&] { return completed == 1; }));
    EXPECT_FALSE(player->isPlaying());
    EXPECT_TRUE(shows('b'));  // the last picture stays
    loseContext();
    stage.frame();
    EXPECT_TRUE(shows('b'));

    // Played again after its end, the film starts from the beginning.
    player->play();
    EXPECT_TRUE(shows('r'));
}

TEST_F(Video, LoopsWithoutEndAlsoFromThePackage) {
    TemporaryFolder folder;
    installPackage(folder.path(), {{"film.mp4", Files::getInstance().readText(film)}});
    player->setFile("film.mp4");
    player->setLooping(true);
    player->play();
    stage.scene->addChild(player);
    // Nine steps of 0.5 seconds are three times the film's length.
    for (int round = 0; round < 3; ++round) {
        for (char color : {'r', 'g', 'b'}) {
            ASSERT_TRUE(shows(color));
            stage.frame(0.5f);
        }
    }
    EXPECT_EQ(completed, 0);
}

TEST_F(Video, AFilmThatCannotPlayCompletesAtOnce) {
    // Even when looping, a film that fails must report its end and not be tried forever.
    player->setLooping(true);
    for (const std::string& file : {std::string("missing.mp4"), sourceFolder() + "/run"}) {
        completed = 0;
        player->setFile(file);
        player->play();
        stage.scene->addChild(player);
        EXPECT_TRUE(framesUntil([&] { return completed == 1; }));
        player->removeFromParent();
    }
}
