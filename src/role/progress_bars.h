// The three bars of the world's scene: downloads in the background, mounting, and the use of an item.
#pragma once

#include <array>
#include <string>

#include "engine/node.h"

class QXNormalProgressTimer;
class QXUISprite;
namespace engine {
class Label;
}

// A frame with a bar that fills from the left; hidden at first.
class WorldProgressBar : public engine::Node {
public:
    float getPercentage() const;

protected:
    void build(float y);

    QXUISprite* m_frame = nullptr;
    QXNormalProgressTimer* m_bar = nullptr;
};

// Shows for a moment after each report of a download.
class DownloadProgressUI : public WorldProgressBar {
public:
    static DownloadProgressUI* create() { return engine::make<DownloadProgressUI>(); }
    bool init() override;
    void update(float seconds) override;

    // Without effect.
    static std::string getResTypeStr(int, int) { return {}; }

private:
    float m_sinceReport = 0;
};

// Fills while a mount's pictures load; the rider mounts when it is full, also when it isn't shown.
class RideIngProgressUI : public WorldProgressBar {
public:
    static RideIngProgressUI* create() { return engine::make<RideIngProgressUI>(); }
    bool init() override;
    void startRideTimeOut(bool show);
    void update(float seconds) override;

private:
    bool m_running = false, m_done = false;
    float m_percent = 0;
    float m_sinceDone = 0;
};

// A cast that the server starts. Its scripts hear whether it was completed or broken.
class UseItemProgressUI : public WorldProgressBar {
public:
    static UseItemProgressUI* create() { return engine::make<UseItemProgressUI>(); }
    bool init() override;
    void RunUseItemProgress(int64_t roleId, float seconds, const std::string& title,
                            const std::string& completionFunction, const std::string& breakFunction,
                            const std::string& parameter);
    void StopIt();
    void update(float seconds) override;

private:
    void finish(const std::string& function);

    engine::Label* m_title = nullptr;
    bool m_running = false;
    float m_duration = 0, m_elapsed = 0;
    int64_t m_roleId = 0;
    std::string m_completionFunction, m_breakFunction, m_parameter;
};

// The bars of the open world. Outside it they are null and the operations do nothing.
class ProgressBars {
public:
    static ProgressBars& getInstance();

    void init(engine::Node* scene);
    void destroy();
    void update(float seconds);

    void startRideProgress(bool show);
    void StopUseItemProgress();
    DownloadProgressUI* getDownloadBar() const { return m_download; }
    RideIngProgressUI* getRideBar() const { return m_ride; }
    UseItemProgressUI* getUseItemBar() const { return m_useItem; }

private:
    std::array<engine::Node*, 3> getAll() const { return {m_download, m_ride, m_useItem}; }

    engine::Ref<DownloadProgressUI> m_download;
    engine::Ref<RideIngProgressUI> m_ride;
    engine::Ref<UseItemProgressUI> m_useItem;
};
