/*
 * Queues requests to web servers and hands the answers to their callbacks. A Request gathers the
 * body piece by piece in receive; report then adds the outcome and calls back. The TransferQueue
 * is made by the first get and removed by dropAll, both under m_mutex, so a later get starts a new
 * one.
 */
#include "engine/http_client.h"

#include "engine/transfers.h"

namespace engine {

namespace {

constexpr size_t mostAtOnce = 16;
constexpr int patience = 60;  // seconds
constexpr size_t largestBody = 64 << 20;

class Request final : public Transfer {
public:
    // m_held takes its object from m_answered, not from the argument that was moved away, so
    // m_answered must stay declared before it.
    Request(const std::string& url, const std::string& tag, Callback<void(const HttpResponse&)> answered)
        : Transfer(url, patience), m_answered(std::move(answered)), m_held(m_answered.getObject()) {
        m_response.url = url;
        m_response.tag = tag;
    }

    bool receive(const char* data, size_t size, int64_t /*expected*/) override {
        // Tested before appending, so the body never grows past 64 MiB.
        if (m_response.body.size() + size > largestBody) return false;
        m_response.body.append(data, size);
        return true;
    }

    void report(const TransferResult& result) override {
        m_response.success = result.success;
        m_response.status = result.status;
        m_response.error = result.error;
        m_answered(m_response);
    }

private:
    HttpResponse m_response;
    Callback<void(const HttpResponse&)> m_answered;
    Ref<Object> m_held;
};

}  // namespace

HttpClient& HttpClient::getInstance() {
    static HttpClient* instance = new HttpClient;
    return *instance;
}

void HttpClient::get(const std::string& url, const std::string& tag,
                     Callback<void(const HttpResponse&)> answered) {
    auto request = std::make_shared<Request>(url, tag, std::move(answered));
    std::lock_guard lock(m_mutex);
    if (!m_queue) m_queue = std::make_unique<TransferQueue>(mostAtOnce);
    m_queue->add(std::move(request));
}

void HttpClient::dropAll() {
    std::lock_guard lock(m_mutex);
    m_queue = nullptr;
}

}  // namespace engine
