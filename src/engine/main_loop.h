// Runs the frames: hands out the time, calls timers and posted functions, steps the nodes and draws the
// running scene. The main thread is the one that runs frames; before the first, the one that built this.
#pragma once

#include <atomic>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

#include "engine/scene.h"

namespace engine {

class MainLoop {
public:
    static MainLoop& getInstance();

    // One frame of so many seconds, in this order: a waiting scene, events, timers, posted functions, node
    // updates and actions, drawing; then the references that belong to the frame are dropped.
    void frame(float seconds);
    // Makes the calling thread the main one, as a frame does.
    void takeThread() { m_thread = std::this_thread::get_id(); }
    bool isMainThread() const { return std::this_thread::get_id() == m_thread.load(); }
    // The seconds of all frames so far. From any thread.
    double getTime() const { return m_time; }

    // Timers of objects that are no nodes; they run whatever scene there is.
    Timers& getTimers() { return m_timers; }

    // Runs the function on the main thread, after the timers of the next frame. From any thread.
    void post(std::function<void()> function);

    // The scene that is shown. A replacement takes effect at the next frame; of several the last counts.
    Scene* getRunningScene() const { return m_scene; }
    void replaceScene(Scene* scene);

    // The rate at which an application asks for frames.
    void setFramesPerSecond(float rate);
    float getSecondsPerFrame() const { return m_secondsPerFrame; }

    // Asks the application to end after the current frame.
    void end() { m_ended = true; }
    bool hasEnded() const { return m_ended; }
    // Leaves the running scene, ends the services and drops what the loop holds; the end of the application.
    void close();
    // Has the function called by the next close, the latest first: a service ends its threads there. From any
    // thread.
    void atClose(std::function<void()> function);

private:
    friend class Node;
    friend void keepForFrame(Object* object);

    MainLoop() : m_thread(std::this_thread::get_id()) {}
    void switchScene();
    void runPosted();
    void stepNodes(float seconds);
    void draw();
    void dropFrameReferences();
    void startStepping(Node* node);
    void stopStepping(Node* node);

    std::atomic<std::thread::id> m_thread;
    std::atomic<double> m_time{0};
    Timers m_timers;
    Ref<Scene> m_scene;
    Ref<Scene> m_nextScene;
    bool m_sceneWaits = false;
    float m_secondsPerFrame = 1 / 60.f;
    std::atomic<bool> m_ended{false};

    std::mutex m_postedMutex;
    std::vector<std::function<void()>> m_posted;
    std::vector<std::function<void()>> m_running;  // the posted functions of this frame
    std::vector<std::function<void()>> m_closing;  // what the services do at the end

    std::vector<Node*> m_stepped;  // nodes with updates or actions; left ones are null until the frame's end
    bool m_steppedHasGaps = false;
    std::vector<Object*> m_frameReferences;
};

}  // namespace engine
