#include "engine/downloader.h"

#include <algorithm>
#include <chrono>
#include <cstdio>

#include "engine/files.h"
#include "engine/log.h"
#include "engine/transfers.h"

namespace engine {

namespace {

class FileTransfer final : public Transfer {
public:
    FileTransfer(Downloader& owner, const std::string& url, int timeoutSeconds, const std::string& path,
                 const std::string& identifier, Downloader::Terms terms)
        : Transfer(url, timeoutSeconds),
          m_owner(owner),
          m_path(path),
          m_identifier(identifier),
          m_terms(std::move(terms)) {
        isRepeated = true;
    }

    bool begin() override {
        m_expected = m_received = 0;
        m_file = std::fopen(m_temporary.c_str(), "wb");
        if (m_file) return true;
        Files::getInstance().makeDirectories(m_path.substr(0, m_path.rfind('/') + 1));
        m_file = std::fopen(m_temporary.c_str(), "wb");
        return m_file != nullptr;
    }

    bool receive(const char* data, size_t size, int64_t expected) override {
        m_received += size;
        m_expected = expected;
        if (std::max(m_received, m_expected) > m_terms.mostBytes) {
            log("The file for %s is larger than it can be; its download ends", m_path.c_str());
            return false;
        }
        Clock::time_point now = Clock::now();
        if (now - m_reported >= std::chrono::milliseconds(50)) {
            m_reported = now;
            reportProgress();
        }
        return std::fwrite(data, 1, size, m_file) == size;
    }

    void end(TransferResult& result) override {
        bool written = m_file && std::fclose(m_file) == 0;
        if (result.success && written && m_terms.check && !m_terms.check(m_temporary)) {
            result.success = false;
            result.error = "The file isn't what was expected";
        }
        if (result.success && !(written && Files::getInstance().rename(m_temporary, m_path))) {
            result.success = false;
            result.error = "The file can't be written";
        }
        if (result.success) {
            m_expected = m_received;
            reportProgress();
        } else {
            Files::getInstance().remove(m_temporary);
        }
    }

    void report(const TransferResult& result) override {
        if (result.success) {
            m_owner.onSuccess(url, m_path, m_identifier);
        } else {
            m_owner.onError(url, result.status, m_identifier, result.error);
        }
    }

private:
    using Clock = std::chrono::steady_clock;

    void reportProgress() {
        post([this, expected = m_expected, received = m_received] {
            m_owner.onProgress(static_cast<double>(expected), static_cast<double>(received), url,
                               m_identifier);
        });
    }

    Downloader& m_owner;  // asked only on the main thread, while it lives
    const std::string m_path, m_identifier;
    const Downloader::Terms m_terms;
    const std::string m_temporary = Files::nameBeside(m_path);  // others may fetch the same file
    FILE* m_file = nullptr;
    int64_t m_expected = 0, m_received = 0;
    Clock::time_point m_reported = Clock::now();
};

}  // namespace

Downloader::Downloader(int most, int timeoutSeconds)
    : m_timeout(timeoutSeconds), m_queue(std::make_unique<TransferQueue>(most)) {}

Downloader::~Downloader() = default;

void Downloader::start(const std::string& url, const std::string& path, const std::string& identifier,
                       Terms terms) {
    m_queue->add(std::make_shared<FileTransfer>(*this, url, m_timeout, path, identifier, std::move(terms)));
}

}  // namespace engine
