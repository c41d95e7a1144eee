#include "resource/curl_down.h"

#include <chrono>
#include <fstream>

#include "engine/files.h"
#include "engine/log.h"
#include "engine/main_loop.h"
#include "engine/transfers.h"

using engine::Files;

static constexpr int patience = 20;  // seconds in which nothing comes; little is lost by another attempt

static std::string sizeText(double bytes, int decimals, const char* smallUnit) {
    constexpr double kilo = 1024, mega = kilo * kilo, giga = kilo * mega;
    const char* unit = bytes > giga ? "G" : bytes > mega ? "M" : bytes > kilo ? "KB" : smallUnit;
    double value = bytes / (bytes > giga ? giga : bytes > mega ? mega : bytes > kilo ? kilo : 1);
    return engine::format("%.*f%s", decimals, value, unit);
}

class CurlDown::Attempt final : public engine::Transfer {
public:
    Attempt(CurlDown& owner, const std::string& url, const std::string& path)
        : Transfer(url, patience),
          m_owner(owner),
          m_path(path),
          m_temporary(path + ".tmp"),
          m_versionPath(path + ".version") {}

    // One that lies there whole hasn't been installed yet: its last byte tells whether it is still the one.
    // It stays as it is, for the installer may be reading it.
    bool begin() override {
        const Files& files = Files::getInstance();
        m_version = files.readText(m_versionPath);
        m_isWhole = !m_version.empty() && !files.exists(m_temporary) && files.size(m_path) > 0;
        if (m_isWhole) {
            resumeFrom = files.size(m_path) - 1;
            return true;
        }
        if (!m_version.empty()) resumeFrom = std::max<int64_t>(0, files.size(m_temporary));
        m_file.open(m_temporary, std::ios::binary | std::ios::app);
        return m_file.is_open();
    }

    // Some hosts send the whole file although the rest was asked for.
    bool answer(int status, const std::string& version) override {
        m_beginsAnew = status == 200;
        if (m_beginsAnew) resumeFrom = 0;
        m_isOther = status == 206 && version != m_version;
        m_version = version;
        return m_beginsAnew || (status == 206 && !m_isOther);
    }

    bool receive(const char* data, size_t size, int64_t expected) override {
        if (m_beginsAnew) {
            m_beginning.append(data, size);
            if (m_beginning.size() < packageSign.size()) return true;
            if (!m_beginning.starts_with(packageSign)) return false;
            m_isRefused = !beginAnew();
            if (m_isRefused) return false;
            m_beginsAnew = false;
            data = m_beginning.data();
            size = m_beginning.size();
        }
        m_received += size;
        m_left = std::max<int64_t>(0, expected - m_received);
        auto now = Clock::now();
        if (expected > 0 && now - m_reported >= std::chrono::milliseconds(50)) {
            m_reported = now;
            double done = static_cast<double>(resumeFrom + m_received);
            double total = static_cast<double>(resumeFrom + expected);
            double speed = m_received / std::chrono::duration<double>(now - m_start).count();
            post([this, done, total, speed] {
                m_owner.onProgress(100 * done / total, sizeText(total, 1, ""), sizeText(done, 1, ""),
                                   sizeText(speed, 2, "B") + "/s");
            });
        }
        m_isRefused = !m_isWhole && !m_file.write(data, size);
        return !m_isRefused;
    }

    void end(engine::TransferResult& result) override {
        const Files& files = Files::getInstance();
        m_file.close();
        m_isRefused = m_isRefused || (m_received > 0 && !m_isWhole && !m_file);
        // After a power cut half a package would pass for a whole one, and never come again.
        result.success = result.success && !m_isRefused && m_received > 0 &&
                         (m_isWhole || (files.flush(m_temporary) && files.rename(m_temporary, m_path)));
        constexpr int nothingFollows = 416;
        if (m_isOther || result.status == nothingFollows) files.remove(m_versionPath);
    }

    void report(const engine::TransferResult& result) override {
        if (result.success) return m_owner.onSuccess(true, m_path);
        engine::log("%s: %s", url.c_str(), result.error.c_str());
        if (m_received > 0) m_owner.m_retries = {};
        if (m_isRefused) return m_owner.waitForRoom(m_left);
        engine::MainLoop::getInstance().getTimers().start(
            &m_owner, "attempt", [owner = &m_owner](float) { owner->attempt(); },
            static_cast<float>(m_owner.m_retries.nextPause()), 1);
    }

private:
    using Clock = std::chrono::steady_clock;
    static constexpr std::string_view packageSign = "PK";

    // What came so far only gives way to a package: the page of somebody else's network is none.
    bool beginAnew() {
        m_isWhole = false;
        m_file.close();
        m_file.open(m_temporary, std::ios::binary | std::ios::trunc);
        return m_file.is_open() && Files::getInstance().write(m_versionPath, m_version);
    }

    CurlDown& m_owner;  // asked only on the main thread, while it lives
    const std::string m_path, m_temporary, m_versionPath;
    std::string m_version;   // of what came so far
    bool m_isWhole = false;  // that is all of it, under its own name
    bool m_isOther = false;  // another one lies at the address by now
    bool m_beginsAnew = false;
    std::string m_beginning;  // of a new one
    std::ofstream m_file;
    bool m_isRefused = false;  // the device has no room for the rest
    int64_t m_received = 0, m_left = 0;
    const Clock::time_point m_start = Clock::now();
    Clock::time_point m_reported = m_start;
};

CurlDown::CurlDown() = default;

CurlDown::~CurlDown() {
    engine::MainLoop::getInstance().getTimers().stopAll(this);
}

void CurlDown::downStart(const std::string& url, const std::string& file) {
    if (url.empty()) return;
    m_url = url;
    m_path = Files::getInstance().getWritablePath() + file;
    m_queue = std::make_unique<engine::TransferQueue>(1);
    attempt();
}

void CurlDown::attempt() {
    m_queue->add(std::make_shared<Attempt>(*this, m_url, m_path));
}

void CurlDown::waitForRoom(int64_t bytes) {
    constexpr float secondsBetweenLooks = 3;
    onStorageFull();
    engine::MainLoop::getInstance().getTimers().start(
        this, "room",
        [this, bytes](float) {
            Files::getInstance().hasRoom(m_path, bytes) ? attempt() : waitForRoom(bytes);
        },
        secondsBetweenLooks, 1);
}
