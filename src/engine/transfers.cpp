/*
 * Fetches over HTTP with curl on one thread, which the first added transfer starts and the closing
 * of the main loop ends. Transfers are handed over under a lock, sorted into their queues, started
 * as places become free and fed piece by piece from curl's callbacks. A finished one either waits
 * for another attempt or is reported on the main thread. Except for what the mutex guards and a
 * few atomics, the changing state of queues and attempts belongs to that thread and needs no lock.
 * Destroying a queue only sets a flag and wakes the thread, which clears up.
 */
#include "engine/transfers.h"

#include <curl/curl.h>

#include <algorithm>
#include <atomic>
#include <deque>
#include <map>
#include <mutex>
#include <set>
#include <thread>
#include <unordered_map>
#include <vector>

#include "engine/certificates.h"
#include "engine/log.h"
#include "engine/main_loop.h"

namespace engine {

// Applies while nothing pauses. Traffic, curl's own timers and wake() end the rest sooner.
static constexpr int longestRest = 10000;  // milliseconds

// While so many pause, no other starts. Without a network this bounds the attempts.
static constexpr size_t mostPausing = 64;

// A host that drips less would hold its transfer for ever.
static constexpr long leastBytesPerSecond = 32;

// Shared by the queue, its transfers and the thread, so it outlives the TransferQueue as long as
// one of them still refers to it.
struct TransferQueue::State {
    explicit State(size_t most) : most(most), atOnce(most) {}

    const size_t most;
    std::atomic<bool> dropped{false};
    std::atomic<size_t> pausing{0};  // before their next attempt
    // Known to the thread of the transfers alone.
    size_t atOnce;  // as many as the host bears, up to `most`; none: until a pause is over
    // Places taken. startWaiting raises it; leave gives the place back, or finish when the
    // transfer is to be repeated.
    size_t running = 0;
    Line line;
    std::deque<std::shared_ptr<Transfer>> waiting;
    std::deque<std::shared_ptr<Transfer>> repeated;  // that have paused and wait for a place
};

class TransferThread {
public:
    // Never destroyed, so a queue that goes late can still call wake().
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
    std::vector<std::shared_ptr<Transfer>> takeIdle(Queue& queue);
    void startWaiting(Queue& queue);
    void endDuePauses();
    void start(std::shared_ptr<Transfer> transfer);
    static int connected(void* user, char*, char*, int, int);
    static size_t receive(char* data, size_t size, size_t count, void* user);
    void finishDone();
    void finish(std::shared_ptr<Transfer> transfer, CURLcode code, int status);
    bool repeat(const std::shared_ptr<Transfer>& transfer, CURLcode code, int status);
    void leave(std::shared_ptr<Transfer> transfer, const TransferResult& result);
    static void report(std::shared_ptr<Transfer> transfer, const TransferResult& result);
    std::shared_ptr<Transfer> release(CURL* handle);

    std::mutex m_mutex;  // for the next three
    std::vector<std::shared_ptr<Transfer>> m_added;
    // Not null exactly while there is a thread to wake; add and stop rely on this.
    CURLM* m_connections = nullptr;
    std::thread m_thread;
    std::atomic<bool> m_stopping{false};

    // Known to the thread alone.
    std::set<std::shared_ptr<Queue>> m_queues;
    // Holds the transfers while curl knows them only by raw pointers.
    std::unordered_map<CURL*, std::shared_ptr<Transfer>> m_running;
    std::multimap<double, std::shared_ptr<Transfer>> m_pausing;  // by the frames' time of their next attempt
    Rest m_rest;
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
    // curl remembers a wakeup that comes between two polls and lets the next one return at once,
    // so nothing added meanwhile has to wait.
    if (m_connections) curl_multi_wakeup(m_connections);
}

void TransferThread::stop() {
    // Set before the wakeup, or the thread could look at the old value and go back to rest.
    m_stopping = true;
    wake();
    // Joined without the lock, which the thread itself takes in takeAdded. The connections are
    // cleaned up only afterwards, as the thread still removes its handles from them on its way
    // out.
    m_thread.join();
    std::lock_guard lock(m_mutex);
    curl_multi_cleanup(std::exchange(m_connections, nullptr));
}

void TransferThread::work() {
    while (!m_stopping) {
        takeAdded();
        dropQueues();  // before a start: what was dropped may still be writing the same files
        int running = 0;
        curl_multi_perform(m_connections, &running);
        // Finished transfers and ended pauses come before the starts, so that the places they free
        // and the transfers they bring back count in the same pass.
        finishDone();
        endDuePauses();
        for (const auto& queue : m_queues) startWaiting(*queue);
        const int rest = m_pausing.empty() ? longestRest : m_rest.next();
        curl_multi_poll(m_connections, nullptr, 0, rest, nullptr);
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
        // Only the swap happens under the lock, so those who add are hardly held up.
        std::swap(m_added, added);
    }
    for (auto& transfer : added) {
        std::shared_ptr<Queue> queue = transfer->m_queue;
        m_queues.insert(queue);
        queue->waiting.push_back(std::move(transfer));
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
    // Collected first, because release takes entries out of m_running and would upset the loop
    // over it.
    std::vector<CURL*> handles;
    for (const auto& [handle, transfer] : m_running) {
        if (transfer->m_queue.get() == &queue) handles.push_back(handle);
    }
    for (CURL* handle : handles) {
        TransferResult result{false, 0, "dropped"};
        // Out of curl before `end`, so no further piece can arrive after it. Only running
        // transfers get `end` here: the idle ones either never began or had theirs when the last
        // attempt failed.
        std::shared_ptr<Transfer> transfer = release(handle);
        transfer->end(result);
        leave(std::move(transfer), result);
    }
    // The others are handed over only to be destroyed on the main thread.
    for (auto& transfer : takeIdle(queue)) MainLoop::getInstance().post([transfer = std::move(transfer)] {});
}

// Those that wait for a place, or for their next attempt.
std::vector<std::shared_ptr<Transfer>> TransferThread::takeIdle(Queue& queue) {
    std::vector<std::shared_ptr<Transfer>> idle;
    for (auto pausing = m_pausing.begin(); pausing != m_pausing.end();) {
        if (pausing->second->m_queue.get() != &queue) {
            ++pausing;
            continue;
        }
        idle.push_back(std::move(pausing->second));
        pausing = m_pausing.erase(pausing);
    }
    // All pauses of this queue are gone, and with them the moments that would raise atOnce from 0,
    // so it starts again at the full number.
    queue.pausing = 0;
    queue.atOnce = queue.most;
    for (auto* waiting : {&queue.repeated, &queue.waiting}) {
        idle.insert(idle.end(), waiting->begin(), waiting->end());
        waiting->clear();
    }
    return idle;
}

// Those that never started go before those that failed.
void TransferThread::startWaiting(Queue& queue) {
    // A transfer whose `begin` fails gives its place back within start, and the loop goes on to
    // the next.
    while (queue.running < queue.atOnce && queue.pausing < mostPausing) {
        auto& first = queue.waiting.empty() ? queue.repeated : queue.waiting;
        if (first.empty()) break;
        std::shared_ptr<Transfer> transfer = std::move(first.front());
        first.pop_front();
        ++queue.running;
        start(std::move(transfer));
    }
    // With nothing running or pausing, no answer and no end of a pause could open the queue again,
    // so it is reset below.
    if (queue.running + queue.pausing > 0) return;
    queue.line.came();  // nobody waits for it any more
    queue.atOnce = queue.most;
}

void TransferThread::endDuePauses() {
    const double now = MainLoop::getInstance().getTime();
    // The map is sorted by time, so the first one that isn't due ends the search.
    while (!m_pausing.empty() && m_pausing.begin()->first <= now) {
        std::shared_ptr<Transfer> transfer = std::move(m_pausing.extract(m_pausing.begin()).mapped());
        const std::shared_ptr<Queue> queue = transfer->m_queue;
        --queue->pausing;
        // One place is enough to try the host again. If two transfers were turned away and atOnce
        // fell from 2 to 0, the end of the first pause makes it 1 and the end of the second leaves
        // it there; good answers raise it further.
        queue->atOnce = std::max<size_t>(queue->atOnce, 1);
        queue->repeated.push_back(std::move(transfer));
    }
}

// Names of files come as they are: what no address may hold is escaped.
static std::string escape(const std::string& url) {
    std::string escaped;
    for (unsigned char c : url) {
        // A percent sign passes unchanged, so an address that is already escaped isn't escaped
        // twice. "a b" becomes "a%20b", and a letter of two bytes in UTF-8 becomes two escapes.
        if (c > ' ' && c < 0x7f) {
            escaped += static_cast<char>(c);
        } else {
            escaped += format("%%%02X", c);
        }
    }
    return escaped;
}

static int statusOf(CURL* handle) {
    long status = 0;
    curl_easy_getinfo(handle, CURLINFO_RESPONSE_CODE, &status);
    return static_cast<int>(status);
}

// The length of the whole file, also when only the rest of it comes, and the tag or the time of its version.
static std::string versionOf(CURL* handle) {
    auto header = [handle](const char* name) {
        curl_header* found = nullptr;
        // The -1 means the last request, so after a redirect the headers are those of the final
        // answer.
        const bool isThere = curl_easy_header(handle, name, 0, CURLH_HEADER, -1, &found) == CURLHE_OK;
        return std::string(isThere ? found->value : "");
    };
    std::string length = header("Content-Range"), tag = header("ETag");
    // "bytes 500-999/1000" gives "1000", just as the Content-Length of the whole file would, so a
    // resumed answer can be compared with a full one. Without a slash rfind gives npos, and npos +
    // 1 is 0, which takes the whole text.
    length = length.empty() ? header("Content-Length") : length.substr(length.rfind('/') + 1);
    if (tag.empty()) tag = header("Last-Modified");
    return length.empty() || tag.empty() ? length + tag : length + ' ' + tag;
}

int TransferThread::connected(void* user, char*, char*, int, int) {
    Transfer* transfer = static_cast<Transfer*>(user);
    // curl calls this when the connection stands and the request isn't sent yet, so an attempt
    // that never connects doesn't get here.
    transfer->m_retries.begin(transfer->m_queue->line);
    return CURL_PREREQFUNC_OK;
}

// curl takes any other number than the size of the piece as a failure to write and ends the
// transfer, which is how a false from `answer` or `receive` takes effect.
size_t TransferThread::receive(char* data, size_t size, size_t count, void* user) {
    CURL* handle = user;
    Transfer* transfer = nullptr;
    curl_off_t expected = 0;
    curl_easy_getinfo(handle, CURLINFO_PRIVATE, &transfer);
    curl_easy_getinfo(handle, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &expected);
    const int status = statusOf(handle);
    // True from the first piece on, so `answer` is called once in an attempt and before any data.
    if (!std::exchange(transfer->m_isAnswered, true)) {
        Queue& queue = *transfer->m_queue;
        // An answer without an error opens one more place: 2 of at most 4 become 3, while 4 stay
        // 4.
        if (status < 300) queue.atOnce = std::min(queue.atOnce + 1, queue.most);
        if (!transfer->answer(status, versionOf(handle))) return 0;
    }
    // curl gives -1 for an unknown length, which becomes 0 here.
    if (!transfer->receive(data, size * count, std::max<curl_off_t>(expected, 0))) return 0;
    transfer->m_received += size * count;
    const int64_t reached = transfer->resumeFrom + transfer->m_received;
    // Only bytes beyond the furthest point of all attempts count as progress. If 800 had come and
    // the file begins again at 0, a piece that reaches 500 tells m_retries nothing, while one that
    // reaches 900 does.
    if (status < 300 && reached > transfer->m_furthest) {
        transfer->m_furthest = reached;
        transfer->m_retries.came(transfer->m_queue->line);
    }
    return size * count;
}

void TransferThread::start(std::shared_ptr<Transfer> transfer) {
    if (!transfer->begin()) {
        TransferResult result{false, 0, "The file can't be written"};
        transfer->end(result);
        return leave(std::move(transfer), result);
    }
    // These two belong to the attempt. m_furthest isn't reset, as it has to span them all.
    transfer->m_isAnswered = false;
    transfer->m_received = 0;
    CURL* handle = m_idle.empty() ? curl_easy_init() : m_idle.back();
    if (!m_idle.empty()) m_idle.pop_back();
    // Clears the options of the handle's previous transfer. The range below is set only when
    // resuming and would otherwise be inherited.
    curl_easy_reset(handle);
    applyTrustedCertificates(handle);
    curl_easy_setopt(handle, CURLOPT_URL, escape(transfer->url).c_str());
    curl_easy_setopt(handle, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(handle, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(handle, CURLOPT_MAXREDIRS, 10L);
    curl_easy_setopt(handle, CURLOPT_CONNECTTIMEOUT, secondsToConnect);
    // Together with the limit below: fewer than 32 bytes a second for this long end the transfer
    // with a timeout, which repeat takes as silence.
    curl_easy_setopt(handle, CURLOPT_LOW_SPEED_TIME, static_cast<long>(transfer->timeoutSeconds));
    curl_easy_setopt(handle, CURLOPT_LOW_SPEED_LIMIT, leastBytesPerSecond);
    // Without this curl may use signals for its timeouts, which doesn't go with several threads.
    curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
    // A dropped transfer doesn't wait for its name server.
    curl_easy_setopt(handle, CURLOPT_QUICK_EXIT, 1L);
    // Kept connections have gone with the line, and some of them don't know it yet.
    curl_easy_setopt(handle, CURLOPT_FRESH_CONNECT, transfer->m_wasSilent ? 1L : 0L);
    if (transfer->resumeFrom > 0) {
        // An open range: 500 gives "500-", from byte 500 to the end. curl copies the text, so the
        // temporary may go.
        curl_easy_setopt(handle, CURLOPT_RANGE, (std::to_string(transfer->resumeFrom) + '-').c_str());
    }
    curl_easy_setopt(handle, CURLOPT_PRIVATE, transfer.get());
    curl_easy_setopt(handle, CURLOPT_PREREQFUNCTION, connected);
    curl_easy_setopt(handle, CURLOPT_PREREQDATA, transfer.get());
    curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, receive);
    curl_easy_setopt(handle, CURLOPT_WRITEDATA, handle);
    // The raw pointers above had to be taken before this move. They stay valid until release takes
    // the entry out.
    m_running.emplace(handle, std::move(transfer));
    curl_multi_add_handle(m_connections, handle);
}

void TransferThread::finishDone() {
    int left = 0;
    while (const CURLMsg* message = curl_multi_info_read(m_connections, &left)) {
        if (message->msg != CURLMSG_DONE) continue;
        CURL* handle = message->easy_handle;
        // Code and status are read before release, which removes the handle from curl and thereby
        // ends the life of the message.
        const CURLcode code = message->data.result;
        const int status = statusOf(handle);
        finish(release(handle), code, status);
    }
}

void TransferThread::finish(std::shared_ptr<Transfer> transfer, CURLcode code, int status) {
    TransferResult result{code == CURLE_OK && status >= 200 && status < 300, status, ""};
    if (!result.success) result.error = code == CURLE_OK ? "The server refused" : curl_easy_strerror(code);
    // Comes before the result and isRepeated are looked at, since `end` may change both.
    transfer->end(result);
    const std::shared_ptr<Queue> queue = transfer->m_queue;
    if (result.success) {
        queue->line.came();  // an empty file came without a piece
    } else if (repeat(transfer, code, status)) {
        --queue->running;
        return;
    }
    result.isLineLost = !result.success && (queue->line.isLost() || isBusy(status));
    leave(std::move(transfer), result);
    // Once the line is lost, those that wait or pause fail with the same result instead of each
    // trying in turn. They hold no place, hence report and not leave; running ones come to their
    // own end.
    if (queue->line.isLost()) {
        for (auto& other : takeIdle(*queue)) report(std::move(other), result);
    }
}

bool TransferThread::repeat(const std::shared_ptr<Transfer>& transfer, CURLcode code, int status) {
    if (!transfer->isRepeated) return false;
    Queue& queue = *transfer->m_queue;
    // Makes the next start ask for a fresh connection instead of a kept one.
    transfer->m_wasSilent = code == CURLE_OPERATION_TIMEDOUT;
    const auto pause = transfer->m_retries.next(code, status, queue.line);
    if (!pause) return false;
    // Without a pause it goes to the head of the line and is the next of its queue to start.
    if (*pause == 0) {
        queue.waiting.push_front(transfer);
        return true;
    }
    // The check keeps the unsigned number from wrapping below 0.
    if (isTurnedAway(code, status) && queue.atOnce > 0) --queue.atOnce;
    m_pausing.emplace(MainLoop::getInstance().getTime() + *pause, transfer);
    ++queue.pausing;
    return true;
}

// The handle must be in m_running, as the extracted entry is used unchecked. It becomes idle only
// after curl has let go of it, so start can take it again.
std::shared_ptr<Transfer> TransferThread::release(CURL* handle) {
    auto running = m_running.extract(handle);
    curl_multi_remove_handle(m_connections, handle);
    m_idle.push_back(handle);
    return std::move(running.mapped());
}

void TransferThread::leave(std::shared_ptr<Transfer> transfer, const TransferResult& result) {
    --transfer->m_queue->running;
    report(std::move(transfer), result);
}

// Takes this thread's last reference to the transfer, whose callbacks may hold nodes.
void TransferThread::report(std::shared_ptr<Transfer> transfer, const TransferResult& result) {
    MainLoop::getInstance().post([transfer = std::move(transfer), result] {
        // Asked when the function runs, as the queue may be destroyed between the post and this
        // moment.
        if (!transfer->m_queue->dropped) transfer->report(result);
    });
}

void Transfer::post(std::function<void()> function) {
    // The captured reference keeps the transfer alive until the function has run. It requires that
    // a shared_ptr owns the transfer.
    MainLoop::getInstance().post([transfer = shared_from_this(), function = std::move(function)] {
        if (!transfer->m_queue->dropped) function();
    });
}

TransferQueue::TransferQueue(size_t most) : m_state(std::make_shared<State>(most)) {}

TransferQueue::~TransferQueue() {
    // The flag comes before the wakeup, so the woken thread sees it. Nothing is waited for:
    // transfers may still run for a moment after the destructor, but their reports are held back.
    m_state->dropped = true;
    TransferThread::getInstance().wake();
}

size_t TransferQueue::countPausing() const {
    return m_state->pausing;
}

void TransferQueue::add(std::shared_ptr<Transfer> transfer) {
    // Set before the handover, as the thread reads it without a lock of its own.
    transfer->m_queue = m_state;
    TransferThread::getInstance().add(std::move(transfer));
}

}  // namespace engine
