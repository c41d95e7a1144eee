// Slow work that the worker pool does in steps. Whoever gives a job to the pool keeps it alive until its
// steps are over.
#pragma once

#include <string>

class CThreadInstance {
public:
    // On the decode thread, with the key that the job was given with.
    virtual bool doThreadWork(const std::string& /*key*/) { return false; }
    // On the main thread.
    virtual bool doThreadPaint() { return false; }
    // On one of the download threads.
    virtual bool doThreadDownLoad() { return false; }

protected:
    ~CThreadInstance() = default;
};
