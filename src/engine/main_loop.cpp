/*
 * Drives the application frame by frame on one thread and keeps the lists that a frame works
 * through: timers, posted functions, stepped nodes and references to release. Other threads reach
 * it through post and atClose, whose lists share a mutex; the node and reference lists have none
 * and belong to the main thread. Lists that can change while they are worked through are swapped
 * out first or walked by index.
 */
#include "engine/main_loop.h"

#include <algorithm>

#include "engine/renderer.h"
#include "engine/scene.h"
#include "engine/view.h"

namespace engine {

MainLoop& MainLoop::getInstance() {
    // Never deleted, so it is still there when static objects end.
    static MainLoop* instance = new MainLoop;
    return *instance;
}

void keepForFrame(Object* object) {
    MainLoop& loop = MainLoop::getInstance();
    if (loop.isMainThread()) loop.m_frameReferences.push_back(object);
}

void MainLoop::setFramesPerSecond(float rate) {
    if (rate > 0) m_secondsPerFrame = 1 / rate;
}

void MainLoop::frame(float seconds) {
    takeThread();
    m_time = m_time + seconds;
    m_timers.getClock().beginFrame();
    switchScene();
    View::getInstance().pollEvents();
    m_timers.advance(seconds);
    runPosted();
    stepNodes(seconds);
    draw();
    dropFrameReferences();
    m_timers.getClock().endFrame();
}

void MainLoop::replaceScene(Scene* scene) {
    m_nextScene = scene;
    m_sceneWaits = true;
}

void MainLoop::switchScene() {
    // The flag is apart from m_nextScene because null is a valid replacement: it leaves no scene
    // running.
    if (!std::exchange(m_sceneWaits, false)) return;
    Ref<Scene> next = std::exchange(m_nextScene, nullptr);
    if (next == m_scene) return;
    if (m_scene) m_scene->onExit();
    m_scene = next;  // the old one ends here unless somebody keeps it
    Input::getInstance().orderChanged();
    if (m_scene) m_scene->onEnter();
}

void MainLoop::post(std::function<void()> function) {
    std::lock_guard lock(m_postedMutex);
    m_posted.push_back(std::move(function));
}

void MainLoop::runPosted() {
    {
        std::lock_guard lock(m_postedMutex);
        // Swapped under the lock but run without it, so a posted function may post again; that one
        // runs in the next frame.
        std::swap(m_posted, m_running);
    }
    for (auto& function : m_running) function();
    m_running.clear();
}

void MainLoop::startStepping(Node* node) {
    // The node remembers its place, so stopStepping needs no search.
    node->m_stepIndex = static_cast<int>(m_stepped.size());
    m_stepped.push_back(node);
}

void MainLoop::stopStepping(Node* node) {
    // Only emptied, since erasing would shift the nodes under a walk in stepNodes.
    m_stepped[node->m_stepIndex] = nullptr;
    node->m_stepIndex = -1;
    m_steppedHasGaps = true;
}

void MainLoop::stepNodes(float seconds) {
    // By index: nodes come and go meanwhile. Those that come now start with the next frame.
    for (size_t i = 0, count = m_stepped.size(); i < count; ++i) {
        if (!m_stepped[i]) continue;
        // Keeps the node alive until its step returns, even if the step removes it.
        Ref<Node> held(m_stepped[i]);
        held->step(seconds);
    }
    if (!std::exchange(m_steppedHasGaps, false)) return;
    // After the walk the gaps close, and every node must learn its new place.
    std::erase(m_stepped, nullptr);
    for (size_t i = 0; i < m_stepped.size(); ++i) m_stepped[i]->m_stepIndex = static_cast<int>(i);
}

void MainLoop::draw() {
    View& view = View::getInstance();
    if (!view.isOpen()) return;
    Renderer& renderer = Renderer::getInstance();
    Size pixels = view.getFrameSize();
    const Rect shown = view.getShownArea();
    // The shown area starts below 0 where it reaches beyond the window's own size; the scene is
    // then clipped to that size, so nothing is drawn on the bars.
    const bool hasBars = shown.minX() < 0 || shown.minY() < 0;
    renderer.resetDrawCalls();
    renderer.pushTarget({0, static_cast<int>(pixels.width), static_cast<int>(pixels.height), shown});
    renderer.beginPicture();
    if (hasBars) renderer.beginClip({{}, view.getWindowSize()}, 0);
    if (m_scene) m_scene->visit(renderer);
    if (hasBars) renderer.endGroup();
    // Just before the drawing: with a canvas in between, a phone's chip would write the window out and read
    // it back.
    renderer.clear(renderer.getClearColor());
    renderer.endPicture();
    renderer.popTarget();
    if (renderer.isDrawing()) view.present();
}

void MainLoop::dropFrameReferences() {
    // What is created while these are dropped belongs to this frame too.
    for (size_t i = 0; i < m_frameReferences.size(); ++i) m_frameReferences[i]->release();
    m_frameReferences.clear();
}

void MainLoop::atClose(std::function<void()> function) {
    std::lock_guard lock(m_postedMutex);
    m_closing.push_back(std::move(function));
}

void MainLoop::close() {
    replaceScene(nullptr);
    // Done at once, as no further frame may come to do it; the scene gets its onExit while the
    // services still run.
    switchScene();
    // Empties a list under the lock and hands it out, so the functions run or end without the lock
    // and may call post themselves.
    auto take = [this](auto& functions) {
        std::lock_guard lock(m_postedMutex);
        return std::exchange(functions, {});
    };
    std::vector<std::function<void()>> services = take(m_closing);
    for (auto service = services.rbegin(); service != services.rend(); ++service) (*service)();
    // Dropped without being run, and only after the services, which may post until they end.
    take(m_posted);  // what they held ends here
    dropFrameReferences();
}

}  // namespace engine
