/*
 * Runs https servers on this machine and checks that the HTTP client and the downloader both reach
 * just the one whose certificate is in the named folder and fits its host. Each server makes its
 * own key and certificate, takes a free port and answers from its own thread. The test writes
 * certificates into a folder, has the folder trusted and then tries each server in both ways. At
 * the end a slow server shows that connecting may outlast the limit for silence.
 */
#include "engine/certificates.h"

#include <arpa/inet.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <unistd.h>

#include <atomic>
#include <csignal>
#include <optional>
#include <thread>

#include "engine/downloader.h"
#include "engine/files.h"
#include "engine/http_client.h"
#include "support/frames.h"
#include "support/temporary_folder.h"

using engine::Files;

namespace {

// An https server under a certificate of its own making, which answers "secret" to everything.
class SecureServer {
public:
    explicit SecureServer(const std::string& hostName) {
        std::signal(SIGPIPE, SIG_IGN);  // a client that doesn't trust it hangs up
        certify(hostName);
        // Port 0 lets the system choose a free one, which getsockname then reads back for the
        // address.
        sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}};
        socklen_t size = sizeof address;
        auto* plain = reinterpret_cast<sockaddr*>(&address);
        if (bind(m_socket, plain, size) || listen(m_socket, 8) || getsockname(m_socket, plain, &size))
            std::abort();
        url = "https://localhost:" + std::to_string(ntohs(address.sin_port)) + "/";
        m_thread = std::thread([this] { serve(); });
    }
    ~SecureServer() {
        // Wakes the thread out of accept, whose error ends its loop. The socket and the context
        // are given up after the join, because the thread uses them until then.
        shutdown(m_socket, SHUT_RDWR);
        m_thread.join();
        close(m_socket);
        SSL_CTX_free(m_context);
    }

    std::string url;
    std::string certificate;     // as a phone keeps it: encoded, and then in words
    std::atomic<int> delay = 0;  // seconds until it says anything

private:
    void certify(const std::string& hostName) {
        EVP_PKEY* key = EVP_EC_gen("P-256");
        X509* own = X509_new();
        X509_NAME* name = X509_get_subject_name(own);
        // Servers alive at the same time have different socket numbers, so two for the same host
        // still have different names.
        for (const auto& [field, value] :
             {std::pair("O", std::to_string(m_socket)), std::pair("CN", hostName)}) {
            X509_NAME_add_entry_by_txt(name, field, MBSTRING_ASC,
                                       reinterpret_cast<const unsigned char*>(value.c_str()), -1, -1, 0);
        }
        // Issuer and subject are the same: the certificate vouches for itself, and trusting it
        // needs no other.
        X509_set_issuer_name(own, name);
        X509_gmtime_adj(X509_getm_notBefore(own), -3600);
        X509_gmtime_adj(X509_getm_notAfter(own), 3600);
        X509_set_pubkey(own, key);
        X509_sign(own, key, EVP_sha256());
        // The context takes references of its own, so the key and the certificate can be freed
        // below.
        SSL_CTX_use_cert_and_key(m_context, own, key, nullptr, 1);
        BIO* text = BIO_new(BIO_s_mem());
        PEM_write_bio_X509(text, own);
        X509_print(text, own);
        certificate.resize(BIO_pending(text));
        BIO_read(text, certificate.data(), certificate.size());
        BIO_free(text);
        X509_free(own);
        EVP_PKEY_free(key);
    }

    void serve() {
        const std::string answer = "HTTP/1.0 200 OK\r\nContent-Length: 6\r\n\r\nsecret";
        for (int client; (client = accept(m_socket, nullptr, nullptr)) >= 0; close(client)) {
            SSL* line = SSL_new(m_context);
            SSL_set_fd(line, client);
            // Waits before the handshake: the client is connected but hears nothing. Clients are
            // served one by one, so the next waits too.
            std::this_thread::sleep_for(std::chrono::seconds(delay));
            char request[4096];
            // If the client refuses the certificate, the handshake fails and the line is closed
            // without an answer.
            if (SSL_accept(line) == 1 && SSL_read(line, request, sizeof request) > 0)
                SSL_write(line, answer.data(), answer.size());
            SSL_free(line);
        }
    }

    const int m_socket = socket(AF_INET, SOCK_STREAM, 0);
    SSL_CTX* const m_context = SSL_CTX_new(TLS_server_method());
    std::thread m_thread;
};

}  // namespace

TEST(Certificates, OnlyThoseOfTheNamedFolderAreTrustedOnEveryWayToTheWeb) {
    TemporaryFolder folder, store;
    const Files& files = Files::getInstance();
    auto expectReached = [&](const SecureServer& server, bool reached) {
        // Stays empty until an answer comes, which tells waiting apart from a refused connection
        // with its empty body.
        std::optional<std::string> page;
        engine::HttpClient::getInstance().get(
            server.url, "", [&](const engine::HttpResponse& answer) { page = answer.body; });
        ASSERT_TRUE(framesUntil([&] { return page.has_value(); }));
        EXPECT_EQ(*page, reached ? "secret" : "");
        std::optional<bool> hasCome;
        engine::Downloader downloader(1);
        downloader.onSuccess = [&](const auto&...) { hasCome = true; };
        downloader.onError = [&](const auto&...) { hasCome = false; };
        downloader.start(server.url, folder.path() + "file", "");
        ASSERT_TRUE(framesUntil([&] { return hasCome.has_value(); }, 60, 0.1f));
        EXPECT_EQ(*hasCome, reached);
    };
    // One will be trusted. The second has the right host name but never gets into the folder. The
    // third gets in, but its certificate names another host than the "localhost" of its address.
    SecureServer known("localhost"), stranger("localhost"), misnamed("elsewhere");

    files.write(store.path() + "README", "no certificate");
    EXPECT_FALSE(engine::trustCertificatesIn(store.path()));
    expectReached(known, false);

    files.write(store.path() + "00673b5b.0", misnamed.certificate);
    files.write(store.path() + "ff783690.0", known.certificate);
    ASSERT_TRUE(engine::trustCertificatesIn(store.path()));
    expectReached(known, true);
    expectReached(stranger, false);
    expectReached(misnamed, false);

    // Longer than the downloader puts up with silence.
    known.delay = 2;
    bool hasCome = false;
    engine::Downloader downloader(1, 1);
    downloader.onSuccess = [&](const auto&...) { hasCome = true; };
    downloader.start(known.url, folder.path() + "file", "");
    EXPECT_TRUE(framesUntil([&] { return hasCome; }, 20)) << "a connection may take its time";
    // Closed while the variables that the callbacks write to still exist.
    engine::MainLoop::getInstance().close();
}
