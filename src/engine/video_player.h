// Plays a film. Its picture fills the node and lies below everything else in the scene, whatever the order;
// its sound goes where the other sounds go. It takes no touches.
#pragma once

#include <memory>
#include <string>

#include "engine/sprite.h"

namespace engine {

class VideoPlayer : public Node {
public:
    static VideoPlayer* create() { return make<VideoPlayer>(); }
    VideoPlayer();
    ~VideoPlayer() override;
    bool init() override;

    void setFile(const std::string& file);
    void setLooping(bool looping) { m_looping = looping; }  // before it plays

    // A film that was asked to play before its node is in the running scene begins when it gets there. One
    // that leaves the scene begins anew when it returns.
    void play();
    void pause();
    void resume();
    bool isPlaying() const { return m_state == State::playing; }

    // Called at the end of a film that doesn't loop; at once when the film can't be played.
    Callback<void()> onCompleted;

    // Without a size of its own the node is as large as the film's picture.
    void setContentSize(const Size& size) override;
    void onEnter() override;
    void onExit() override;
    void update(float seconds) override;

private:
    class Film;
    enum class State { stopped, playing, paused };

    void close();
    void show(int width, int height, const void* pixels);

    std::string m_file;
    bool m_looping = false;
    State m_state = State::stopped;
    std::unique_ptr<Film> m_film;  // while the film is open
    bool m_begun = false;          // its first picture was shown
    double m_time = 0;             // since then, through all repetitions
    int m_sound = -1;
    Ref<Sprite> m_picture;
};

}  // namespace engine
