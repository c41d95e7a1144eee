// A small web server on the loopback address, for the stand-ins of the game's web hosts. It answers by path,
// keeps connections open, and can be slow, break off an answer or refuse.
#pragma once

#include <chrono>
#include <condition_variable>
#include <functional>
#include <map>
#include <mutex>
#include <set>
#include <string>
#include <thread>
#include <vector>

namespace sandbox {

class HttpServer {
public:
    struct Request {
        std::string method;
        std::string path;  // decoded, without the query
        std::map<std::string, std::string> query;
        std::map<std::string, std::string> headers;  // names in lower case
        std::string body;
    };

    struct Answer {
        int status = 200;
        std::string body;
        std::string type = "application/octet-stream";
        std::string tag = {};                   // of the version, sent as "ETag"
        bool continues = true;                  // a file that broke off earlier
        std::chrono::milliseconds delay{0};     // before anything is sent
        size_t bytesPerSecond = 0;              // 0: as fast as it goes
        size_t breakAfter = std::string::npos;  // bytes of the body after which the connection ends
    };

    using Handler = std::function<Answer(const Request&)>;

    // Port 0 takes a free one; one that is taken is thrown.
    explicit HttpServer(int port = 0);
    ~HttpServer();
    HttpServer(const HttpServer&) = delete;
    HttpServer& operator=(const HttpServer&) = delete;

    // "http://127.0.0.1:PORT" followed by the path.
    std::string url(const std::string& path = "/") const;
    int port() const { return m_port; }

    // What answers for all paths with this beginning; the longest that fits counts. May change at any time.
    void answerBy(const std::string& prefix, Handler handler);
    void answer(const std::string& prefix, Answer answer);
    // The files of a folder, below the prefix, read anew for each request. Both end in a separator.
    void answerWithFiles(const std::string& prefix, const std::string& folder);

    // What was asked for so far, and over how many connections.
    std::vector<Request> requests() const;
    size_t connectionCount() const;

private:
    void accept();
    // Answers one request after the other until either side has enough.
    void serve(int connection);
    Answer handle(const Request& request);
    static bool read(int connection, std::string& received, Request& request);
    static bool readMore(int connection, std::string& received);
    static Request parseHead(const std::string& head);
    static std::string decode(const std::string& text);
    bool send(int connection, const Request& request, const Answer& answer);
    static bool sendAll(int connection, const char* data, size_t size);
    // False when the server stops meanwhile.
    bool wait(std::chrono::milliseconds time);

    int m_socket = -1;
    int m_port = 0;
    std::thread m_acceptor;

    mutable std::mutex m_mutex;
    std::condition_variable m_stop;
    bool m_stopping = false;
    std::map<std::string, Handler> m_handlers;
    std::vector<Request> m_requests;
    std::set<int> m_connections;         // open ones
    std::vector<std::thread> m_threads;  // one for each connection so far
};

}  // namespace sandbox
