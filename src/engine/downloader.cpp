/*
 * Downloads files through a queue of transfers. start wraps a request in a FileTransfer, whose
 * attempts go through begin, answer, receive and end; report then tells the owner the outcome. The
 * bytes go to a temporary file, which takes the wanted name only once it is closed, whole and
 * accepted by the check if there is one. When an attempt breaks off, the temporary file may stay,
 * and the next attempt goes on from its size.
 */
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
    ~FileTransfer() override {
        if (!isKept()) Files::getInstance().remove(m_temporary);
    }

    // What came before the line broke stays for the next attempt.
    bool begin() override {
        m_reason = 0;
        const Files& files = Files::getInstance();
        // Cut after the last slash: a/b/c.png gives a/b/. A name without one gives an empty
        // string, as npos + 1 is 0.
        for (const std::string& file : {m_path, m_temporary})
            files.makeDirectories(file.substr(0, file.rfind('/') + 1));
        resumeFrom = std::max<int64_t>(0, files.size(m_temporary));
        return open() || fail(Downloader::notKept);
    }

    // Some hosts send the whole file although the rest was asked for.
    bool answer(int status, const std::string& version) override {
        m_isWanted = status < 300;
        if (!m_isWanted) return true;
        const bool isOther = !m_version.empty() && version != m_version;
        m_version = version;
        // Without a lasting part, only a version can show that a later rest belongs to these
        // bytes.
        m_isUseful = isKept() || !version.empty();
        // 206 means that the rest follows. If it is of another version, false ends the attempt and
        // end removes the old bytes, so the next one starts from nothing.
        if (status == 206 && resumeFrom > 0) {
            m_isUseful = m_isUseful && !isOther;
            return m_isUseful;
        }
        if (resumeFrom == 0) return true;
        // The file was open for appending. Opened anew from 0 it is emptied; otherwise the whole
        // file would follow the old part.
        std::fclose(m_file);
        resumeFrom = 0;
        return open() || fail(Downloader::notKept);
    }

    bool receive(const char* data, size_t size, int64_t expected) override {
        m_received += size;
        // `expected` counts only what this answer brings: 300 bytes here and 700 to come make
        // 1000. 0 stands for unknown.
        m_expected = expected > 0 ? resumeFrom + expected : 0;
        // Both counts are held to the limit, as a host may announce no size at all.
        if (std::max(m_received, m_expected) > m_terms.mostBytes) {
            log("The file for %s is larger than it can be; its download ends", m_path.c_str());
            return fail(Downloader::notExpected);
        }
        if (!m_isWanted) return true;  // the host's words about a failure
        Clock::time_point now = Clock::now();
        if (now - m_reported >= std::chrono::milliseconds(50)) {
            m_reported = now;
            reportProgress();
        }
        return std::fwrite(data, 1, size, m_file) == size || fail(Downloader::notKept);
    }

    void end(TransferResult& result) override {
        constexpr int nothingFollows = 416;
        // Closing writes out what is still buffered and can fail on a full disk, so its result
        // counts. It also has to come before the check and the rename.
        const bool written = m_file && std::fclose(std::exchange(m_file, nullptr)) == 0;
        // The client may have been ended when all had come.
        const bool isAllHere = result.status == nothingFollows && isKept();
        if (isAllHere) result.success = true;
        if (result.success) {
            // A resumed attempt that succeeds without a single new byte isn't taken as whole.
            const bool isWhole = isAllHere || resumeFrom == 0 || m_received > resumeFrom;
            if (!written) {
                fail(Downloader::notKept);
            } else if (!isWhole || (m_terms.check && !m_terms.check(m_temporary))) {
                fail(Downloader::notExpected);
            } else if (!Files::getInstance().rename(m_temporary, m_path)) {
                fail(Downloader::notKept);
            }
        }
        if (m_reason != 0) {
            result.success = false;
            result.error = m_reason == Downloader::notKept ? "The file can't be written"
                                                           : "The file isn't what was expected";
        }
        if (result.success) {
            // The last report shows the file as complete even if no size was announced.
            m_expected = m_received;
            return reportProgress();
        }
        if (m_reason != 0 || result.status == nothingFollows) m_isUseful = false;
        if (!m_isUseful) Files::getInstance().remove(m_temporary);
        // A wrong file may have been put together from two versions. One that found no room would find none.
        isRepeated = m_reason == 0 || (m_reason == Downloader::notExpected && resumeFrom > 0);
    }

    void report(const TransferResult& result) override {
        if (result.success) {
            m_owner.onSuccess(url, m_path, m_identifier);
        } else {
            // A reason found here goes before the status, which may well be a 200.
            const int code = m_reason != 0       ? m_reason
                             : result.isLineLost ? Downloader::lineLost
                                                 : result.status;
            m_owner.onError(url, code, m_identifier, result.error);
        }
    }

private:
    using Clock = std::chrono::steady_clock;

    bool fail(Downloader::Reason reason) {
        m_reason = reason;
        return false;
    }

    bool isKept() const { return !m_terms.part.empty(); }

    bool open() {
        m_received = resumeFrom;
        m_file = std::fopen(m_temporary.c_str(), resumeFrom > 0 ? "ab" : "wb");
        return m_file != nullptr;
    }

    void reportProgress() {
        // The counts are copied, as the members may go on changing while the call waits its turn.
        post([this, expected = m_expected, received = m_received] {
            m_owner.onProgress(static_cast<double>(expected), static_cast<double>(received), url,
                               m_identifier);
        });
    }

    Downloader& m_owner;  // asked only on the main thread, while it lives
    // These stay above m_temporary and m_isUseful: members are initialized in the order of
    // declaration, and both of those read m_terms, the first also m_path.
    const std::string m_path, m_identifier;
    const Downloader::Terms m_terms;
    // Others may fetch the same file.
    const std::string m_temporary = isKept() ? m_terms.part : Files::nameBeside(m_path);
    std::string m_version;       // of what came so far; empty: unknown
    bool m_isUseful = isKept();  // what came so far: the next attempt goes on from there
    bool m_isWanted = false;     // what comes now
    int m_reason = 0;            // a Downloader::Reason, of this attempt
    FILE* m_file = nullptr;
    int64_t m_expected = 0, m_received = 0;
    Clock::time_point m_reported = Clock::now();
};

}  // namespace

Downloader::Downloader(int most, int timeoutSeconds)
    : m_timeout(timeoutSeconds), m_queue(std::make_unique<TransferQueue>(most)) {}

// TransferQueue has to be a complete type here, so that unique_ptr can delete it.
Downloader::~Downloader() = default;

size_t Downloader::countPausing() const {
    return m_queue->countPausing();
}

void Downloader::start(const std::string& url, const std::string& path, const std::string& identifier,
                       Terms terms) {
    m_queue->add(std::make_shared<FileTransfer>(*this, url, m_timeout, path, identifier, std::move(terms)));
}

}  // namespace engine
