#include "engine/transfers.h"

#include <curl/curl.h>

#include <atomic>
#include <deque>
#include <mutex>
#include <set>
#include <thread>
#include <unordered_map>
#include <vector>

#include "engine/certificates.h"
#include "engine/log.h"
#include "engine/main_loop.h"

namespace engine {

// A host that drips less would hold its transfer for ever.
static constexpr long leastBytesPerSecond = 32;

struct TransferQueue::State {
    explicit State(size_t most) : most(most) {}

    const size_t most;
    std::atomic<bool> dropped{false};
    // Known to the thread of the transfers alone.
    size_t running = 0;
    std::deque<std::shared_ptr<Transfer>> waiting;
};

class TransferThread {
public:
    static TransferThread& getInstance() {
        static TransferThread* instance = new TransferThread;
        return *instance;
    }

    // From any thread. The first transfer starts the thread.
    void add(std::shared_ptr<Transfer> transfer);
    void wake();

private:
    using Queue = TransferQueue::State;

    TransferThread() { curl_global_init(CURL_GLOBAL_DEFAULT); }
    void stop();
    void work();
    void takeAdded();
    void dropQueues();
    void drop(Queue& queue);
    void startWaiting(Queue& queue);
    void start(std::shared_ptr<Transfer> transfer);
    void finishDone();
    void end(std::shared_ptr<Transfer> transfer, TransferResult result);
    std::shared_ptr<Transfer> release(CURL* handle);

    std::mutex m_mutex;  // for the next three
    std::vector<std::shared_ptr<Transfer>> m_added;
    CURLM* m_connections = nullptr;
    std::thread m_thread;
    std::atomic<bool> m_stopping{false};

    // Known to the thread alone.
    std::set<std::shared_ptr<Queue>> m_queues;
    std::unordered_map<CURL*, std::shared_ptr<Transfer>> m_running;
    std::vector<CURL*> m_idle;  // handles to use again
};

void TransferThread::add(std::shared_ptr<Transfer> transfer) {
    std::lock_guard lock(m_mutex);
    m_added.push_back(std::move(transfer));
    if (m_connections) {
        curl_multi_wakeup(m_connections);
        return;
    }
    m_connections = curl_multi_init();
    // Keeps the connections of a whole round of downloads open until the next round is asked for.
    curl_multi_setopt(m_connections, CURLMOPT_MAXCONNECTS, 64L);
    m_stopping = false;
    m_thread = std::thread([this] { work(); });
    MainLoop::getInstance().atClose([this] { stop(); });
}

void TransferThread::wake() {
    std::lock_guard lock(m_mutex);
    if (m_connections) curl_multi_wakeup(m_connections);
}

void TransferThread::stop() {
    m_stopping = true;
    wake();
    m_thread.join();
    std::lock_guard lock(m_mutex);
    curl_multi_cleanup(std::exchange(m_connections, nullptr));
}

void TransferThread::work() {
    while (!m_stopping) {
        takeAdded();
        dropQueues();
        int running = 0;
        curl_multi_perform(m_connections, &running);
        finishDone();
        curl_multi_poll(m_connections, nullptr, 0, 10000, nullptr);
    }
    for (const auto& queue : m_queues) drop(*queue);
    m_queues.clear();
    for (CURL* handle : m_idle) curl_easy_cleanup(handle);
    m_idle.clear();
}

void TransferThread::takeAdded() {
    std::vector<std::shared_ptr<Transfer>> added;
    {
        std::lock_guard lock(m_mutex);
        std::swap(m_added, added);
    }
    dropQueues();  // what was dropped before these were added may still be writing the same files
    for (auto& transfer : added) {
        std::shared_ptr<Queue> queue = transfer->m_queue;
        m_queues.insert(queue);
        const auto place = transfer->urgent ? queue->waiting.begin() : queue->waiting.end();
        queue->waiting.insert(place, std::move(transfer));
        startWaiting(*queue);
    }
}

void TransferThread::dropQueues() {
    std::erase_if(m_queues, [this](const std::shared_ptr<Queue>& queue) {
        const bool isDropped = queue->dropped;  // it may be dropped at any moment
        if (isDropped) drop(*queue);
        return isDropped;
    });
}

void TransferThread::drop(Queue& queue) {
    std::vector<CURL*> handles;
    for (const auto& [handle, transfer] : m_running) {
        if (transfer->m_queue.get() == &queue) handles.push_back(handle);
    }
    for (CURL* handle : handles) end(release(handle), {false, 0, "dropped"});
    // The waiting ones are handed over only to be destroyed on the main thread.
    for (auto& transfer : queue.waiting) MainLoop::getInstance().post([transfer = std::move(transfer)] {});
    queue.waiting.clear();
}

void TransferThread::startWaiting(Queue& queue) {
    while (queue.running < queue.most && !queue.waiting.empty()) {
        std::shared_ptr<Transfer> transfer = std::move(queue.waiting.front());
        queue.waiting.pop_front();
        start(std::move(transfer));
    }
}

// Names of files come as they are: what no address may hold is escaped.
static std::string escape(const std::string& url) {
    std::string escaped;
    for (unsigned char c : url) {
        if (c > ' ' && c < 0x7f) {
            escaped += static_cast<char>(c);
        } else {
            escaped += format("%%%02X", c);
        }
    }
    return escaped;
}

static size_t receive(char* data, size_t size, size_t count, void* user) {
    CURL* handle = user;
    Transfer* transfer = nullptr;
    curl_off_t expected = 0;
    curl_easy_getinfo(handle, CURLINFO_PRIVATE, &transfer);
    curl_easy_getinfo(handle, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &expected);
    return transfer->receive(data, size * count, std::max<curl_off_t>(expected, 0)) ? size * count : 0;
}

void TransferThread::start(std::shared_ptr<Transfer> transfer) {
    if (!transfer->begin()) {
        end(std::move(transfer), {false, 0, "The file can't be written"});
        return;
    }
    CURL* handle = m_idle.empty() ? curl_easy_init() : m_idle.back();
    if (!m_idle.empty()) m_idle.pop_back();
    curl_easy_reset(handle);
    applyTrustedCertificates(handle);
    curl_easy_setopt(handle, CURLOPT_URL, escape(transfer->url).c_str());
    curl_easy_setopt(handle, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(handle, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(handle, CURLOPT_MAXREDIRS, 10L);
    curl_easy_setopt(handle, CURLOPT_CONNECTTIMEOUT, static_cast<long>(transfer->timeoutSeconds));
    curl_easy_setopt(handle, CURLOPT_LOW_SPEED_TIME, static_cast<long>(transfer->timeoutSeconds));
    curl_easy_setopt(handle, CURLOPT_LOW_SPEED_LIMIT, leastBytesPerSecond);
    curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
    // A dropped transfer doesn't wait for its name server.
    curl_easy_setopt(handle, CURLOPT_QUICK_EXIT, 1L);
    if (transfer->resumeFrom > 0) {
        curl_easy_setopt(handle, CURLOPT_RESUME_FROM_LARGE, static_cast<curl_off_t>(transfer->resumeFrom));
    }
    curl_easy_setopt(handle, CURLOPT_PRIVATE, transfer.get());
    curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, receive);
    curl_easy_setopt(handle, CURLOPT_WRITEDATA, handle);
    ++transfer->m_queue->running;
    m_running.emplace(handle, std::move(transfer));
    curl_multi_add_handle(m_connections, handle);
}

void TransferThread::finishDone() {
    int left = 0;
    while (const CURLMsg* message = curl_multi_info_read(m_connections, &left)) {
        if (message->msg != CURLMSG_DONE) continue;
        CURL* handle = message->easy_handle;
        CURLcode code = message->data.result;
        long status = 0;
        curl_easy_getinfo(handle, CURLINFO_RESPONSE_CODE, &status);
        TransferResult result{code == CURLE_OK && status >= 200 && status < 300, static_cast<int>(status),
                              ""};
        if (!result.success)
            result.error = code == CURLE_OK ? "The server refused" : curl_easy_strerror(code);
        std::shared_ptr<Transfer> transfer = release(handle);
        const std::shared_ptr<Queue> queue = transfer->m_queue;
        end(std::move(transfer), std::move(result));
        startWaiting(*queue);
    }
}

std::shared_ptr<Transfer> TransferThread::release(CURL* handle) {
    auto running = m_running.extract(handle);
    curl_multi_remove_handle(m_connections, handle);
    m_idle.push_back(handle);
    --running.mapped()->m_queue->running;
    return std::move(running.mapped());
}

// Takes this thread's last reference to the transfer, whose callbacks may hold nodes.
void TransferThread::end(std::shared_ptr<Transfer> transfer, TransferResult result) {
    transfer->end(result);
    MainLoop::getInstance().post([transfer = std::move(transfer), result = std::move(result)] {
        if (!transfer->m_queue->dropped) transfer->report(result);
    });
}

void Transfer::post(std::function<void()> function) {
    MainLoop::getInstance().post([transfer = shared_from_this(), function = std::move(function)] {
        if (!transfer->m_queue->dropped) function();
    });
}

TransferQueue::TransferQueue(size_t most) : m_state(std::make_shared<State>(most)) {}

TransferQueue::~TransferQueue() {
    m_state->dropped = true;
    TransferThread::getInstance().wake();
}

void TransferQueue::add(std::shared_ptr<Transfer> transfer) {
    transfer->m_queue = m_state;
    TransferThread::getInstance().add(std::move(transfer));
}

}  // namespace engine
