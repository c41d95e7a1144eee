// The thread on which everything is fetched from the web, over connections that are kept and shared. The HTTP
// client and the downloaders stand on it; it ends when the main loop closes.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "engine/retries.h"

namespace engine {

struct TransferResult {
    bool success = false;     // everything came, and the status is no error
    int status = 0;           // 0 without an answer
    std::string error;        // in words
    bool isLineLost = false;  // rather than this one transfer
};

// Transfers of which only so many run at a time; the others wait in their order. One that pauses before its
// next attempt leaves its place to them. Each that a host turns away means one fewer at a time, down to none
// until a pause is over; each that comes means one more again. So a host is asked as it allows, be it a few
// at a time or a few in a second.
class TransferQueue {
public:
    explicit TransferQueue(size_t most);
    ~TransferQueue();  // drops its transfers: they report nothing more

    // From any thread.
    void add(std::shared_ptr<class Transfer> transfer);
    size_t countPausing() const;

private:
    friend class Transfer;
    friend class TransferThread;
    struct State;
    std::shared_ptr<State> m_state;
};

// What is fetched from one address, and what becomes of it. Created on any thread, destroyed on the main one.
class Transfer : public std::enable_shared_from_this<Transfer> {
public:
    Transfer(std::string url, int timeoutSeconds) : url(std::move(url)), timeoutSeconds(timeoutSeconds) {}
    virtual ~Transfer() = default;

    const std::string url;
    const int timeoutSeconds;  // how long next to nothing may come
    int64_t resumeFrom = 0;    // set by `begin`: only the bytes from there on are asked for
    bool isRepeated = false;   // when it fails, as Retries says; `end` may still change that

    // On the thread of the transfers: the start; the first of an answer, if it has a body, with what tells
    // the file from a later one at its address (empty: nothing does); each piece, with the bytes expected in
    // all (0: unknown); the end, which may still turn success into failure. A false answer fails the
    // transfer. One that is repeated goes through all this again.
    virtual bool begin() { return true; }
    virtual bool answer(int /*status*/, const std::string& /*version*/) { return true; }
    virtual bool receive(const char* data, size_t size, int64_t expected) = 0;
    virtual void end(TransferResult& /*result*/) {}

    // On the main thread, last.
    virtual void report(const TransferResult& result) = 0;

protected:
    // Calls on the main thread, unless the queue is gone by then.
    void post(std::function<void()> function);

private:
    friend class TransferQueue;
    friend class TransferThread;
    std::shared_ptr<TransferQueue::State> m_queue;
    Retries m_retries;
    bool m_isAnswered = false;
    bool m_wasSilent = false;                // the last attempt
    int64_t m_received = 0, m_furthest = 0;  // bytes of this attempt; the most of the file that ever came
};

}  // namespace engine
