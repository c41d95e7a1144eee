// When the web is asked again for a file that didn't come: the one rule of all downloads.
//
// Without an answer, or with one that says that the host is busy, the file is asked for again after pauses
// that grow, until nothing has come for half a minute. So a gap in the network costs no file, and a host that
// is gone for good is given up in time. Any other failure, as of a missing file or a wrong one, counts the
// fourth time.
//
// The time is that of the frames: none passes while the application is away.
#pragma once

#include <limits>
#include <optional>

namespace engine {

// How long nothing has come, for downloads that go together.
class Silence {
public:
    void begin();  // unless it lasts already
    void end() { m_start = never; }
    bool isLong() const;

private:
    static constexpr double never = std::numeric_limits<double>::infinity();

    double m_start = never;
};

// The attempts to get one file.
class Retries {
public:
    // After an attempt that failed, with the web library's code and the status of the answer, or 0: how many
    // seconds later the next one starts. Nothing when the file is given up.
    std::optional<double> next(int code, long status, Silence& silence);
    // The pause alone, for a download that is never given up.
    double nextPause();

private:
    int m_pauses = 0, m_refusals = 0;
};

}  // namespace engine
