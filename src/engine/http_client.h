// Asks web servers for pages and small data. From any thread; the answers come on the main thread.
#pragma once

#include <memory>
#include <mutex>
#include <string>

#include "engine/callback.h"

namespace engine {

struct HttpResponse {
    bool success = false;  // an answer came, and its status is no error
    int status = 0;        // 0 without an answer
    std::string body;      // of failures too
    std::string tag;       // as given with the request
    std::string url;
    std::string error;  // what went wrong, in words
};

class TransferQueue;

class HttpClient {
public:
    static HttpClient& getInstance();

    // The callback comes exactly once. An engine object whose member function it is lives at least until
    // then.
    void get(const std::string& url, const std::string& tag, Callback<void(const HttpResponse&)> answered);

    // Drops every request that isn't answered yet; their callbacks don't come.
    void dropAll();

private:
    HttpClient() = default;

    std::mutex m_mutex;
    std::unique_ptr<TransferQueue> m_queue;
};

}  // namespace engine
