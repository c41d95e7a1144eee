// Fetches the package of a newer client into the writable folder, and doesn't give up. What broke off goes on
// from where it was, and what is whole isn't fetched again, also in a later start, unless another package
// lies at the address by then. Whoever wants it derives from this.
#pragma once

#include <memory>
#include <string>

#include "engine/retries.h"

namespace engine {
class TransferQueue;
}

class CurlDown {
public:
    CurlDown();
    virtual ~CurlDown();  // ends the download; the part that came stays for the next time

    // The file loads as "NAME.tmp" and gets its name when it is complete. "NAME.version" tells which one it
    // is.
    void downStart(const std::string& url, const std::string& file);

    // On the main thread. A server that doesn't tell the size gets no progress reported.
    virtual void onProgress(double /*percent*/, std::string /*totalText*/, std::string /*doneText*/,
                            std::string /*speedText*/) {}
    virtual void onSuccess(bool /*ok*/, std::string /*path*/) {}
    virtual void onStorageFull() {}  // again and again, until there is room for the rest

private:
    class Attempt;
    void attempt();
    void waitForRoom(int64_t bytes);

    std::string m_url;
    std::string m_path;
    std::unique_ptr<engine::TransferQueue> m_queue;
    engine::Retries m_retries;  // since something came
};
