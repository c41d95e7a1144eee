// The small overview picture of one map. It is fetched when the device lacks it, and read off the main
// thread. There is one for each map and scale: ZQAnimationCache::getMiniMap.
#pragma once

#include <atomic>
#include <string>

#include "engine/image_file.h"
#include "engine/texture.h"
#include "resource/thread_instance.h"

class CMiniMapAsyn final : public CThreadInstance {
public:
    // A scale above 1 is the picture of double size.
    CMiniMapAsyn(const std::string& mapName, int scale);

    // Null until it is there: ask again on the next frame, unless isErrorStatus.
    engine::Texture* loadMap();
    bool isErrorStatus() const { return m_state == failed; }
    void tryAgain();  // after that
    bool isShown() const { return m_texture->getReferenceCount() > 1; }
    // Gives back the graphics memory; the next loadMap reads the picture again.
    void free();

    // Without effect.
    // Nobody waits for its threads, and its picture comes from the file.
    bool isDoThreadEnd() const { return true; }
    void setImageData(const char*, unsigned) {}

private:
    enum State { idle, loading, failed };

    bool doThreadWork(const std::string& key) override;
    bool doThreadDownLoad() override;
    bool doThreadPaint() override;

    const std::string m_mapName, m_file, m_url;
    std::atomic<State> m_state = idle;
    bool m_isReplaced = false;           // known to the thread that does the present step
    engine::Ref<engine::Image> m_image;  // on its way to the main thread
    const engine::Ref<engine::Texture> m_texture;
};
