// Fetches a file while the caller waits: for the download jobs of the worker pool. Not on the main thread,
// whose frames must go on.
#pragma once

#include <mutex>
#include <string>
#include <utility>

class CDownloader {
public:
    // As many attempts as engine::Retries allows. The file appears at its path when it is complete; until
    // then, and after a failure, what was there stays. Missing folders are made.
    bool DownFile(const std::string& url, const std::string& path);
    bool DownLoadOnce(const std::string& url, const std::string& path);

private:
    // Of the latest attempt: the web library's code and the status of the answer.
    int m_code = 0;
    long m_status = 0;
};

// How far the latest download is, for the progress display.
class DownloaderMsg {
public:
    static DownloaderMsg& getInstance();

    void setProgress(const std::string& name, int current, int total);
    std::pair<int, int> getCurProgress() const;  // both in bytes
    bool doFinish();                             // starts from nothing again

    // The kind of a resource, by the beginning of its file's name.
    static int getResType(const std::string& name);

private:
    DownloaderMsg() = default;

    mutable std::mutex m_mutex;
    std::pair<int, int> m_progress;
};
