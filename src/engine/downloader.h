// Fetches files from the web, several at a time. Each is written beside its place, under a name of its own
// (Files::nameBeside) unless the caller gives one, and renamed when it is complete.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "engine/callback.h"

namespace engine {

class TransferQueue;

class Downloader {
public:
    // At most so many run at a time; the others wait. An attempt to which next to nothing comes for the
    // time-out fails; when a file is asked for again says Retries. What broke off goes on from where it was.
    explicit Downloader(int most, int timeoutSeconds = 20);
    // Drops what still runs and waits; nothing more is called. Also from inside a callback.
    ~Downloader();

    // Why a file didn't come. Any other code is the status of its own last answer, or 0 without one: from 400
    // to 499 the host refuses it, as it will again; all else may be over in a moment, as with `lineLost`.
    enum Reason : int {
        lineLost = -1,     // nothing came for any file, or the host is too busy
        notKept = -2,      // it can't be written, as on a full device; it isn't tried again
        notExpected = -3,  // it came in one piece, but breaks the terms
    };
    struct Terms {
        // Looks at the complete file under its temporary name, off the main thread.
        std::function<bool(const std::string& file)> check;
        int64_t mostBytes = int64_t(1) << 30;
        // Where what has come of the file stays, whatever ends the download, and a later one goes on from it,
        // also after a new start. The check must tell the right file, and one process use it at a time. It
        // goes when it can't be right, and when there is no room for the rest. Empty: nothing stays.
        std::string part = {};
    };
    // Makes the missing folders of the path. An identifier is whatever the caller knows the file by. A file
    // that breaks the terms is a failure, and what stood at the path stays.
    void start(const std::string& url, const std::string& path, const std::string& identifier, Terms terms);
    void start(const std::string& url, const std::string& path, const std::string& identifier) {
        start(url, path, identifier, Terms{});
    }

    // Files that pause before their next attempt, and hold up no others.
    size_t countPausing() const;

    // On the main thread, where new downloads may be started. The last progress of a file, with all of it
    // received, comes before its success; the expected bytes are 0 as long as the server doesn't tell them.
    Callback<void(double expected, double received, const std::string& url, const std::string& identifier)>
        onProgress;
    Callback<void(const std::string& url, const std::string& path, const std::string& identifier)> onSuccess;
    Callback<void(const std::string& url, int code, const std::string& identifier, const std::string& text)>
        onError;

private:
    int m_timeout;
    std::unique_ptr<TransferQueue> m_queue;
};

}  // namespace engine
