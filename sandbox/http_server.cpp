/*
 * Runs one acceptor thread and one further thread for each accepted connection. There a request
 * passes through read, which gathers and parses it, handle, which records it and finds its answer,
 * and send, which writes that answer with its delay, pacing or break; serve repeats this until a
 * step fails or the client asks to close. The threads share handlers, recorded requests, open
 * connections and the stop flag under m_mutex. Destruction raises the flag, wakes what sleeps or
 * blocks on a socket, and joins the threads.
 */
#include "sandbox/http_server.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>
#include <fstream>
#include <sstream>

namespace sandbox {

// The thread starts last, when the socket listens and m_port is known. With port 0 the system
// chooses, and getsockname writes the choice back into place. A failure closes the socket here,
// because a constructor that throws gets no destructor call.
HttpServer::HttpServer(int port) {
    m_socket = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    int on = 1;
    setsockopt(m_socket, SOL_SOCKET, SO_REUSEADDR, &on, sizeof(on));
    sockaddr_in place{};
    place.sin_family = AF_INET;
    place.sin_port = htons(port);
    place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof(place);
    if (bind(m_socket, reinterpret_cast<sockaddr*>(&place), size) != 0 || listen(m_socket, 128) != 0 ||
        getsockname(m_socket, reinterpret_cast<sockaddr*>(&place), &size) != 0) {
        close(m_socket);
        throw std::runtime_error("Port " + std::to_string(port) + " is taken by another program.");
    }
    m_port = ntohs(place.sin_port);
    m_acceptor = std::thread([this] { accept(); });
}

// The flag is set before the acceptor is joined, so a connection accepted late is closed instead
// of getting a thread. After that join m_threads can't grow; it is joined without the lock, which
// the ending threads need themselves.
HttpServer::~HttpServer() {
    {
        std::lock_guard lock(m_mutex);
        m_stopping = true;
        for (int connection : m_connections) shutdown(connection, SHUT_RDWR);
    }
    m_stop.notify_all();
    shutdown(m_socket, SHUT_RDWR);
    m_acceptor.join();
    for (std::thread& thread : m_threads) thread.join();
    close(m_socket);
}

std::string HttpServer::url(const std::string& path) const {
    return "http://127.0.0.1:" + std::to_string(m_port) + path;
}

// Handlers run on the connection threads, outside the lock, so one may run several times at once.
void HttpServer::answerBy(const std::string& prefix, Handler handler) {
    std::lock_guard lock(m_mutex);
    m_handlers[prefix] = std::move(handler);
}

void HttpServer::answer(const std::string& prefix, Answer answer) {
    this->answerBy(prefix, [answer](const Request&) { return answer; });
}

void HttpServer::answerWithFiles(const std::string& prefix, const std::string& folder) {
    answerBy(prefix, [prefix, folder](const Request& request) {
        std::string name = request.path.substr(prefix.size());
        std::ifstream file;
        if (("/" + name + "/").find("/../") == std::string::npos) file.open(folder + name, std::ios::binary);
        if (!file || name.empty() || name.back() == '/') return Answer{404, "There is no such file"};
        std::ostringstream bytes;
        bytes << file.rdbuf();
        return Answer{200, std::move(bytes).str()};
    });
}

std::vector<HttpServer::Request> HttpServer::requests() const {
    std::lock_guard lock(m_mutex);
    return m_requests;
}

size_t HttpServer::connectionCount() const {
    std::lock_guard lock(m_mutex);
    return m_threads.size();
}

void HttpServer::accept() {
    int connection;
    while ((connection = accept4(m_socket, nullptr, nullptr, SOCK_CLOEXEC)) >= 0) {
        int on = 1;
        setsockopt(connection, IPPROTO_TCP, TCP_NODELAY, &on, sizeof(on));
        std::lock_guard lock(m_mutex);
        if (m_stopping) {
            close(connection);
            continue;
        }
        m_connections.insert(connection);
        m_threads.emplace_back([this, connection] { serve(connection); });
    }
}

void HttpServer::serve(int connection) {
    std::string received;
    Request request;
    while (read(connection, received, request)) {
        if (!send(connection, request, handle(request)) || request.headers["connection"] == "close") break;
    }
    // Erasing and closing under one lock keeps the destructor from shutting down a descriptor
    // number that the system has already given to something else.
    std::lock_guard lock(m_mutex);
    m_connections.erase(connection);
    close(connection);
}

HttpServer::Answer HttpServer::handle(const Request& request) {
    // A copy, so that the handler runs after the lock is released: a slow one holds up no other
    // connection, and answerBy may replace it meanwhile.
    Handler handler;
    {
        std::lock_guard lock(m_mutex);
        m_requests.push_back(request);
        size_t longest = 0;
        for (const auto& [prefix, candidate] : m_handlers) {
            // With handlers for "/" and "/a/", the path "/a/x" sets longest to 1 and then to 3, so
            // "/a/" answers.
            if (!request.path.starts_with(prefix) || prefix.size() < longest) continue;
            longest = prefix.size();
            handler = candidate;
        }
    }
    return handler ? handler(request) : Answer{404, "Nothing answers here"};
}

// Bytes beyond the current request stay in received for the next call. False ends the connection
// without an answer: when the socket gives no more, the request line is malformed, or head or body
// exceed their limits.
bool HttpServer::read(int connection, std::string& received, Request& request) {
    constexpr size_t largestHead = 64 << 10, largestBody = 64 << 20;
    size_t headEnd;
    while ((headEnd = received.find("\r\n\r\n")) == std::string::npos) {
        if (received.size() > largestHead || !readMore(connection, received)) return false;
    }
    request = parseHead(received.substr(0, headEnd));
    received.erase(0, headEnd + 4);
    size_t length = std::strtoul(request.headers["content-length"].c_str(), nullptr, 10);
    if (request.method.empty() || length > largestBody) return false;
    while (received.size() < length) {
        if (!readMore(connection, received)) return false;
    }
    request.body = received.substr(0, length);
    received.erase(0, length);
    return true;
}

bool HttpServer::readMore(int connection, std::string& received) {
    char buffer[16384];
    ssize_t size = recv(connection, buffer, sizeof(buffer), 0);
    if (size > 0) received.append(buffer, size);
    return size > 0;
}

// The last line of the head has no line break, so the std::min calls turn a failed find into the
// end of the text. A request line without exactly two spaces leaves method empty, which read takes
// as a failure.
HttpServer::Request HttpServer::parseHead(const std::string& head) {
    Request request;
    size_t lineEnd = std::min(head.find("\r\n"), head.size());
    std::string line = head.substr(0, lineEnd);
    size_t first = line.find(' '), second = line.find(' ', first + 1);
    if (second == std::string::npos || line.find(' ', second + 1) != std::string::npos) return request;
    request.method = line.substr(0, first);
    std::string target = line.substr(first + 1, second - first - 1);
    size_t mark = std::min(target.find('?'), target.size());
    request.path = decode(target.substr(0, mark));
    // mark stands on the "?" or "&" before a pair. For "/x?a=1&b" it goes from 2 to 6 to 8, which
    // yields "1" for a and an empty text for b.
    while (mark < target.size()) {
        size_t next = std::min(target.find('&', mark + 1), target.size());
        std::string pair = target.substr(mark + 1, next - mark - 1);
        size_t equals = std::min(pair.find('='), pair.size());
        request.query[decode(pair.substr(0, equals))] =
            decode(pair.substr(std::min(equals + 1, pair.size())));
        mark = next;
    }
    while (lineEnd < head.size()) {
        size_t start = lineEnd + 2;
        lineEnd = std::min(head.find("\r\n", start), head.size());
        size_t colon = head.find(':', start);
        if (colon >= lineEnd) continue;
        std::string name = head.substr(start, colon - start);
        std::transform(name.begin(), name.end(), name.begin(),
                       [](unsigned char c) { return std::tolower(c); });
        size_t value = std::min(head.find_first_not_of(' ', colon + 1), lineEnd);
        request.headers[name] = head.substr(value, lineEnd - value);
    }
    return request;
}

std::string HttpServer::decode(const std::string& text) {
    std::string decoded;
    for (size_t i = 0; i < text.size(); ++i) {
        bool escaped = text[i] == '%' && i + 2 < text.size();
        // The leading "0" gives stoi a digit in any case, so "%zz" becomes a zero byte instead of
        // an exception.
        decoded += escaped ? static_cast<char>(std::stoi("0" + text.substr(i + 1, 2), nullptr, 16)) : text[i];
        if (escaped) i += 2;
    }
    return decoded;
}

bool HttpServer::send(int connection, const Request& request, const Answer& answer) {
    if (answer.delay.count() > 0 && !wait(answer.delay)) return false;
    // The rest of a file that broke off earlier: "bytes=FIRST-".
    size_t first = 0, whole = answer.body.size();
    int status = answer.status;
    std::string extra;
    auto range = request.headers.find("range");
    if (range != request.headers.end() && status == 200 && answer.continues &&
        range->second.starts_with("bytes=")) {
        // For a body of 10 bytes, "bytes=4-" gives status 206, the range 4-9/10 and a
        // Content-Length of 6.
        first = std::strtoul(range->second.c_str() + 6, nullptr, 10);
        status = first < whole ? 206 : 416;
        first = std::min(first, whole);
        extra = "Content-Range: bytes " + std::to_string(first) + "-" + std::to_string(whole - 1) + "/" +
                std::to_string(whole) + "\r\n";
    }
    if (!answer.tag.empty()) extra += "ETag: " + answer.tag + "\r\n";
    std::string text = "HTTP/1.1 " + std::to_string(status) + " -\r\nContent-Type: " + answer.type +
                       "\r\nContent-Length: " + std::to_string(whole - first) + "\r\n" + extra + "\r\n";
    if (request.method == "HEAD") return sendAll(connection, text.data(), text.size());

    // Content-Length still names the whole rest, so the client can tell that the answer broke off.
    // breakAfter counts from first; its default, the largest size_t, never breaks.
    bool breaks = answer.breakAfter < whole - first;
    const std::string_view body = std::string_view(answer.body).substr(first, answer.breakAfter);
    if (!sendAll(connection, text.data(), text.size())) return false;
    if (answer.bytesPerSecond == 0) return sendAll(connection, body.data(), body.size()) && !breaks;
    // Fifty pieces a second, 20 ms apart: 100000 bytes per second go out 2000 at a time. The
    // minimum of 1 keeps the loop advancing.
    size_t step = std::max<size_t>(1, answer.bytesPerSecond / 50);
    for (size_t at = 0; at < body.size(); at += step) {
        if (!sendAll(connection, &body[at], std::min(step, body.size() - at))) return false;
        if (!wait(std::chrono::milliseconds(20))) return false;
    }
    return !breaks;
}

bool HttpServer::sendAll(int connection, const char* data, size_t size) {
    while (size > 0) {
        // May take only part of the data. MSG_NOSIGNAL turns a closed peer into an error instead
        // of a signal that ends the process.
        ssize_t sent = ::send(connection, data, size, MSG_NOSIGNAL);
        if (sent <= 0) return false;
        data += sent;
        size -= sent;
    }
    return true;
}

bool HttpServer::wait(std::chrono::milliseconds time) {
    std::unique_lock lock(m_mutex);
    // wait_for returns the flag itself, so a spurious wake-up doesn't shorten the wait.
    return !m_stop.wait_for(lock, time, [this] { return m_stopping; });
}

}  // namespace sandbox
