// What the pieces of the ground and the masks share: a picture that holds memory only while it is wanted. It
// is fetched when the device lacks it, decoded on the worker thread, and handed to the GPU in strips, a few
// in each frame. Each strip is a child. One that doesn't come is asked for again, seldom, while it is wanted.
#pragma once

#include <atomic>
#include <string>
#include <vector>

#include "engine/downloader.h"
#include "engine/sprite.h"
#include "resource/thread_instance.h"

class MapPicture : public engine::Node, public CThreadInstance {
public:
    ~MapPicture() override;

    bool isLoadSuccess() const { return m_state == State::shown; }
    bool hasGivenUp() const { return m_hasGivenUp; }  // once or more since it was shown
    void setGray(bool gray);
    void ResetState();  // after giving up: one more try when it is next wanted

    bool doThreadWork(const std::string& key) override;
    bool doThreadDownLoad() override;
    bool doThreadPaint() override;

protected:
    void setFile(const std::string& file) { m_file = file; }
    void loadTexture();
    void freeTexture();

    virtual void watch(engine::Downloader&) {}                  // a download that begins
    virtual void logDamage(const std::string& path) const = 0;  // on the worker thread

private:
    enum class State { idle, working, uploading, shown, gaveUp };

    void download();
    void downloadEnded();
    void tryLater();
    void replaceDamaged();
    void giveUp();
    bool isInWindow() const;
    void uploadStrip();
    void finish(State state);
    static void uploadForFrame();

    std::string m_file, m_url;
    bool m_gray = false;
    State m_state = State::idle;
    bool m_hasGivenUp = false;
    std::atomic<bool> m_wanted = false;
    std::unique_ptr<engine::Downloader> m_downloader;

    // No lock guards these: only the thread that does the present step of the load touches them.
    int m_failures = 0;
    bool m_hopeless = false;
    std::vector<engine::Ref<engine::Image>> m_strips;  // until all are on the GPU; the top one first
};
