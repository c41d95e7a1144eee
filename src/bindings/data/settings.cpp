// The window of settings: sound and music, the joystick, and the ways out of the game.
#include "base/settings.h"

#include "bindings/data/data.h"
#include "bindings/data/managers.h"
#include "config/string_mgr.h"
#include "map/map_manager.h"
#include "resource/audio_player.h"
#include "resource/sound_mgr.h"
#include "skill/auto_game_set_mgr.h"
#include "social/chat_mgr.h"

using namespace bindings;

namespace {

// A number in the player's settings file.
struct Setting {
    // The struct keeps only pointers to its names, so they must outlive it, as string literals do.
    const char* section;
    const char* key;
    // The value handed to getInt along with the names, for a file that has no such entry.
    int usual;

    int read() const { return ClientCfg::getInstance().getInt(section, key, usual); }
    // Each store is flushed at once, so callers needn't remember to do it.
    void store(int value) const {
        ClientCfg::getInstance().setInt(section, key, value);
        ClientCfg::getInstance().flush();
    }
};

// This switch has the opposite sense of the next two: 1 silences here, but allows music or effects
// there. The script names don't show it: SYS_SetMusicMute with 1 calls SetCanPlayMusic(true).
constexpr Setting muted{"Game_Data_Set", "AllSoundMute", 0};
constexpr Setting musicOn{"Game_Data_Set", "GameHadMusic", 1};
constexpr Setting effectsOn{"Game_Data_Set", "GameHadSound", 1};
constexpr Setting musicVolume{"Game_Data_Set", "GameMusicValue", 50};
constexpr Setting effectVolume{"Game_Data_Set", "GameSoundValue", 50};
// The three locks differ in their usual values: moving is unlocked, while position and touch are
// locked.
constexpr Setting moveLock{"Game_joystick", "MoveLockState", 0};
constexpr Setting positionLock{"Game_joystick", "PosLock", 1};
constexpr Setting touchLock{"Game_joystick", "TouchLock", 1};
constexpr Setting resolution{"Game_Resolution", "Resolution", 100};

// The setting is a template argument, so that each setting gets a getter of its own without
// parameters, which lua::native can wrap. That requires settings with static storage, like the
// constants above.
template <const Setting& setting>
int get() {
    return setting.read();
}

// Sound and music.

void playEffect(int id) {
    CSoundMgr::getHinstance().playSoundEffect(id);
}

void stopEffect(int id) {
    CSoundMgr::getHinstance().stopSoundEffect(id);
}

void playMusic(int id) {
    CSoundMgr::getHinstance().playSoundBackGround(id);
}

void stopMusic() {
    CSoundMgr::getHinstance().stopBackGround(false);
}

// Only 1 switches on, but any number is stored.
template <const Setting& setting, auto apply>
void setSwitch(int value) {
    (AudioPlayer::getSigletonPtr()->*apply)(value == 1);
    // The stored number is what the getter returns later: after a 2 the switch is off, yet scripts
    // read back 2.
    setting.store(value);
}

// Percentages are meant to run from 0 to 100, and nothing here clamps them.
template <const Setting& setting, auto apply>
void setVolume(int percent) {
    // The file keeps the percentage and the audio player gets a fraction, so 50 is stored as 50
    // and applied as 0.5. Dividing by a float matters: with whole numbers, everything from 0 to 99
    // would become 0.
    setting.store(percent);
    (AudioPlayer::getSigletonPtr()->*apply)(percent / 100.f);
}

// The joystick.

void setMoveLock(int value) {
    // The value goes to AutoGameSetMgr as the event of a switch. Nothing is stored here under
    // moveLock, the setting that SYS_GetJoyLock reads.
    AutoGameSetMgr::getInstance().SetAutoGameFunEvent(GameSwitch::moveLock, value);
}

// Both are read anew at each call, so the answer follows the settings as they are now.
lua::Record getJoystickLocks() {
    return {{"PosLock", positionLock.read()}, {"TouchLock", touchLock.read()}};
}

void placeJoystick(int x, int y) {
    MapManager::getInstance().SetJoyStickCenterPos(engine::Vec2(x, y));
}

// A setter and its getter must name the same Setting, or scripts would read back something other
// than what they stored. The setter's second argument has to be the AudioPlayer method that
// belongs to that setting.
constexpr std::initializer_list<LuaEntry> functions = {
    {"SYS_PlaySoundEffect", lua::native<playEffect>},
    {"SYS_StopSoundEffect", lua::native<stopEffect>},
    {"SYS_PlayBackGround", lua::native<playMusic>},
    {"SYS_StopBackGround", lua::native<stopMusic>},
    {"SYS_SetAllSoundMute", lua::native<setSwitch<muted, &AudioPlayer::SetSoundMute>>},
    {"SYS_GetAllSoundMute", lua::native<get<muted>>},
    {"SYS_SetMusicMute", lua::native<setSwitch<musicOn, &AudioPlayer::SetCanPlayMusic>>},
    {"SYS_GetMusicMute", lua::native<get<musicOn>>},
    {"SYS_SetSoundMute", lua::native<setSwitch<effectsOn, &AudioPlayer::SetCanPlaySound>>},
    {"SYS_GetSoundMute", lua::native<get<effectsOn>>},
    {"SYS_SetMusicValue", lua::native<setVolume<musicVolume, &AudioPlayer::setBackgroundVolumeEX>>},
    {"SYS_GetMusicValue", lua::native<get<musicVolume>>},
    {"SYS_SetSoundValue", lua::native<setVolume<effectVolume, &AudioPlayer::setEffectVolumeEX>>},
    {"SYS_GetSoundValue", lua::native<get<effectVolume>>},

    {"SYS_SetJoyLock", lua::native<setMoveLock>},
    {"SYS_GetJoyLock", lua::native<get<moveLock>>},
    {"SYS_GetJoyStickLockTouchType", lua::native<getJoystickLocks>},
    {"SYS_JoyStickLockTouchType", withoutEffect},
    {"SYS_SetJoyStickDistance", ofManager<&MapManager::SetJoyStickMaxMoveDistance>},
    {"SYS_SetJoyStickCenterPos", lua::native<placeJoystick>},

    {"SYS_GetResolutionData", lua::native<get<resolution>>},
    {"SYS_SetResolutionData", withoutEffect},
    {"P_SetMemory", withoutEffect},

    {"SYS_BackToLogin", ofManager<&ChatMgr::BackLoginAsk>},
    {"SYS_ExitGame", ofManager<&StringMgr::ExitGameAskEx>},
};

}  // namespace

void registerSettingFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_SYS", functions);
}
