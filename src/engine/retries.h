// When the web is asked again for a file that didn't come: the one rule of all downloads.
//
// Without an answer, or with one that says that the host is busy, the file is asked for again after pauses
// that grow; whatever comes of it makes them short again. Chance has a part in each, so that neither files
// nor players go in step. A file of which nothing comes for half a minute while others come is given up
// alone; the wait for a connection doesn't count. When nothing comes for anybody, their line is to blame: its
// time stands still, so that a gap costs no file, and after half a minute the line is lost for all. Any other
// failure counts the fourth time: a host's own (5xx) after the same pauses, one that time won't mend, as of a
// missing file, at once.
//
// The time is that of the frames: none passes while the application is away.
#pragma once

#include <chrono>
#include <limits>
#include <optional>

namespace engine {

// Until a connection stands, TLS included: many at once may share a slow line.
inline constexpr long secondsToConnect = 45;

// The answer is about the host, not about what it was asked for.
constexpr bool isBusy(long status) {
    return status == 429 || status == 503;
}

// The host is busy, or refuses the connection: by the web library's code and the answer's status, or 0.
bool isTurnedAway(int code, long status);

// What downloads that go together have in common.
class Line {
public:
    void came();                // something for any of them
    void failed();              // an attempt that nobody but the line may be to blame for
    double getSilence() const;  // seconds
    bool isLost() const;
    double getTime() const;  // stands still from a failure until something comes

private:
    static constexpr double never = std::numeric_limits<double>::infinity();

    double m_silence = never;  // its start
    double m_silent = 0;       // seconds of those that are over
};

// How long to sleep until the next look at the frames' time: ever longer while no frames run, as in the
// background.
class Rest {
public:
    int next();  // milliseconds

private:
    using Clock = std::chrono::steady_clock;

    double m_time = 0;  // of the latest frame that was seen
    Clock::time_point m_seen = Clock::now();
};

// The attempts to get one file.
class Retries {
public:
    void begin(const Line& line);  // the host is asked
    void came(Line& line);         // more of the file than ever before
    // After an attempt that failed, with the web library's code and the status of the answer, or 0: how many
    // seconds later the next one starts. Nothing when the file is given up.
    std::optional<double> next(int code, long status, Line& line);
    // The pause alone, for a download that is never given up.
    double nextPause(double first = firstPause, double least = 0);

private:
    static constexpr double never = std::numeric_limits<double>::infinity(), firstPause = 0.5;

    // By the line's time: since when nothing came of the file, and when its next attempt is due.
    double m_since = never, m_due = never;
    int m_pauses = 0, m_refusals = 0;
};

}  // namespace engine
