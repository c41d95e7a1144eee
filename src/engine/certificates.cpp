#include "engine/certificates.h"

#include <curl/curl.h>

#include <mutex>

#include "engine/files.h"

namespace engine {

namespace {

struct Trusted {
    std::mutex mutex;
    std::string bundle;  // empty: the library's own choice
};

// Never destroyed: transfers may run while the process ends.
Trusted& trusted() {
    static Trusted* instance = new Trusted;
    return *instance;
}

}  // namespace

// Naming the folder to the library wouldn't do: a phone calls the files by another hash than OpenSSL looks
// for.
bool trustCertificatesIn(const std::string& folder) {
    const std::string begin = "-----BEGIN CERTIFICATE-----", end = "-----END CERTIFICATE-----";
    const Files& files = Files::getInstance();
    std::string bundle;
    for (const std::string& name : files.list(folder)) {
        // The file also describes its certificate in words, at three times the length.
        const std::string text = files.readText(folder + '/' + name);
        const size_t first = text.find(begin), last = text.find(end, first);
        if (last != std::string::npos) bundle += text.substr(first, last - first) + end + '\n';
    }
    if (bundle.empty()) return false;
    std::lock_guard lock(trusted().mutex);
    trusted().bundle = std::move(bundle);
    return true;
}

void applyTrustedCertificates(void* handle) {
    std::lock_guard lock(trusted().mutex);
    if (trusted().bundle.empty()) return;
    curl_blob bundle{trusted().bundle.data(), trusted().bundle.size(), CURL_BLOB_COPY};
    curl_easy_setopt(handle, CURLOPT_CAINFO_BLOB, &bundle);
    for (CURLoption builtIn : {CURLOPT_CAINFO, CURLOPT_CAPATH}) {
        curl_easy_setopt(handle, builtIn, static_cast<const char*>(nullptr));
    }
}

}  // namespace engine
