/*
 * Plays real sounds through the effect and music players and judges them by the height of what
 * comes out. Heights of sounds playing together add up, and each is scaled by its volume, so a
 * number tells which sounds run and how many. Listener does the measuring: waitFor() looks for a
 * height to be reached, settlesAt() for one that stays.
 */
#include "base/settings.h"
#include "resource/audio_player.h"
#include "resource/sound_mgr.h"
#include "support/game_data.h"
#include "support/listener.h"
#include "support/stage.h"

using engine::Audio;

namespace {

// The player has set half the volume, so that everything is heard at half its height.
class SoundTest : public testing::Test, protected Listener {
protected:
    // Folders come first, then the tables in them. The tables are reloaded before
    // InitSoundEffect(), which otherwise wouldn't find the entries written here.
    SoundTest() {
        engine::Files& files = engine::Files::getInstance();
        files.makeDirectories(files.getWritablePath() + "xml/");
        files.makeDirectories(folder.path() + "Audio/Background/");
        files.makeDirectories(folder.path() + "Audio/SoundEft/");
        data.write(
            "xml/SoundEffect.xml",
            "<root><content Key='9001' MusicFile='hit.wav' Desc=''/><content Key='9002' MusicFile='hit.wav'/>"
            "<content Key='9011' MusicFile='left.wav'/><content Key='9012' MusicFile='right.wav'/></root>");
        // The number 9012 doesn't appear in this row. The right step is found from the left one,
        // 9011 + 1.
        data.write("xml/WalkSound.xml",
                   "<root><content Type='77' WalkLeft='9011' WalkRight='1' RunLeft='1' RunRight='1' "
                   "Desc=''/></root>");
        TextLoader::ReloadAllTable();
        files.addSearchPath(folder.path());
        sounds.InitSoundEffect();
    }
    // Runs before the members are destroyed, so the loop is closed while data still exists.
    ~SoundTest() override { engine::MainLoop::getInstance().close(); }

    void make(const std::string& name, float height, int length) {
        makeSound("Audio/" + name, 2, height, length);
    }

    GameData data;
    CSoundMgr& sounds = CSoundMgr::getHinstance();
};

constexpr int second = 44100;

}  // namespace

TEST_F(SoundTest, AnEffectStartsOnceAFrame) {
    make("SoundEft/hit.wav", 0.25f, second / 4);
    // 9001 and 9002 name the same file, and 0 and 12345 have no entry. One start is left: 0.25 at
    // half volume is 0.125.
    for (int id : {9001, 9002, 9001, 0, 12345}) sounds.playSoundEffect(id);
    sounds.playGroundEffect(0, 0);
    // Neither 0 nor 76 has a row in the table of steps, so both stay silent.
    sounds.playGroundEffect(76, 0);
    EXPECT_TRUE(waitFor(0.125f));
    EXPECT_TRUE(settlesAt(0));
    for (int frame = 0; frame < 2; ++frame) {
        // Ends the frame, which allows the same file to start again. The two starts overlap and
        // give 2 * 0.125 = 0.25.
        sounds.endRound();
        sounds.playSoundEffect(9001);
    }
    EXPECT_TRUE(waitFor(0.25f)) << "two at once";
}

TEST_F(SoundTest, StepsFollowTheGround) {
    Stage stage;
    make("SoundEft/left.wav", 0.25f, second / 5);
    make("SoundEft/right.wav", 0.5f, second / 5);
    sounds.playGroundEffect(77, 0);
    sounds.playGroundEffect(77, 200, 1);  // longer than the game's time goes on while the test waits
    EXPECT_TRUE(waitFor(0.125f));
    EXPECT_TRUE(settlesAt(0));
    // Moves the game's time past the delay of 200. The right step is then heard at 0.5 / 2 = 0.25.
    stage.frame(200);
    EXPECT_TRUE(waitFor(0.25f));
}

TEST_F(SoundTest, MusicObeysTheSwitches) {
    make("Background/town.wav", 0.25f, second);
    make("Background/war.wav", 0.5f, second);
    make("SoundEft/hit.wav", 0.0625f, second * 10);
    ClientCfg::getInstance().setInt("Game_Data_Set", "AllSoundMute", 2);  // only 1 mutes
    AudioPlayer& player = *AudioPlayer::getSigletonPtr();
    sounds.playSoundBackGround("town.wav");
    // Asking for the music that already plays doesn't start it twice, or the height would be 0.25.
    sounds.playSoundBackGround("town.wav");
    EXPECT_TRUE(settlesAt(0.125f));
    player.setBackgroundVolumeEX(1);
    EXPECT_TRUE(settlesAt(0.25f));
    sounds.playSoundEffect(9001);
    // Music at full volume gives 0.25 and the effect, still at half, 0.0625 / 2 = 0.03125: the
    // music's volume leaves effects alone.
    EXPECT_TRUE(settlesAt(0.28125f));
    player.SetCanPlaySound(false);
    EXPECT_TRUE(settlesAt(0.25f)) << "the music goes on";

    player.SetSoundMute(true);
    sounds.playSoundBackGround("war.wav");
    sounds.playSoundEffect(9001);
    EXPECT_TRUE(settlesAt(0));
    player.SetSoundMute(false);
    // The new music replaced the old one while muted and plays at 0.5. The effect asked for
    // meanwhile isn't made up for, as it would add to that.
    EXPECT_TRUE(settlesAt(0.5f)) << "what was asked for meanwhile";
    player.SetCanPlayMusic(false);
    EXPECT_TRUE(settlesAt(0));
    player.SetCanPlayMusic(true);
    EXPECT_TRUE(settlesAt(0.5f));
    sounds.stopBackGround(true);
    EXPECT_TRUE(settlesAt(0));
    // Switching music off and on brings back what was playing, but not what was stopped.
    player.SetCanPlayMusic(false);
    player.SetCanPlayMusic(true);
    sounds.playSoundBackGround("missing.wav");
    EXPECT_TRUE(settlesAt(0));
}

TEST_F(SoundTest, FilmsAreAsLoudAsTheMusic) {
    make("film.wav", 0.25f, second * 30);
    AudioPlayer& player = *AudioPlayer::getSigletonPtr();
    auto playFilm = [&] { Audio::getInstance().playFilm(folder.path() + "Audio/film.wav"); };
    playFilm();
    EXPECT_TRUE(settlesAt(0.125f));
    player.setBackgroundVolumeEX(1);
    EXPECT_TRUE(settlesAt(0.25f));
    player.SetSoundMute(true);
    EXPECT_TRUE(settlesAt(0));
    // Started while muted, the second film runs unheard beside the first. Afterwards both are
    // heard, 0.25 + 0.25.
    playFilm();
    EXPECT_TRUE(settlesAt(0));
    player.SetSoundMute(false);
    EXPECT_TRUE(settlesAt(0.5f)) << "both";
    player.SetCanPlaySound(false);
    player.SetCanPlayMusic(false);
    EXPECT_TRUE(settlesAt(0));
    player.SetCanPlaySound(true);
    // A film falls silent when effects and music are both off; effects alone are enough to hear
    // it.
    EXPECT_TRUE(settlesAt(0.5f)) << "only the music is off";
}

TEST_F(SoundTest, SwitchingEffectsOffEndsEveryStartOfOne) {
    make("SoundEft/hit.wav", 0.25f, second * 30);
    AudioPlayer& player = *AudioPlayer::getSigletonPtr();
    // Goes straight to the player, past the manager's limit of one start a frame, so two copies
    // sound at 0.125 each. They last 30 seconds, so the silence afterwards comes from the switch
    // and not from their end.
    for (int i = 0; i < 2; ++i) player.playerEffect("hit.wav", false);
    EXPECT_TRUE(settlesAt(0.25f));
    player.SetCanPlaySound(false);
    EXPECT_TRUE(settlesAt(0));
}
