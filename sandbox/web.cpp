/*
 * Answers HTTP requests from a folder and from a small script of answers. In the script, a line
 * that isn't indented is the beginning of a path, and the indented lines below it are steps that
 * build the answer. answer() parses such text and tries each step at once; find() later runs the
 * steps of all beginnings that match a request, so that later ones can override earlier ones. Both
 * hold the same mutex, since the script may be changed while requests come in.
 */
#include "sandbox/web.h"

#include <openssl/evp.h>
#include <rapidjson/prettywriter.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <sstream>
#include <stdexcept>

namespace fs = std::filesystem;

namespace sandbox {

// A file that can't be opened gives an empty text, not an error. Binary mode keeps the bytes as
// they are, which the digest and the size in the update list rely on.
static std::string readFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    std::ostringstream bytes;
    bytes << file.rdbuf();
    return std::move(bytes).str();
}

static std::string digest(const std::string& bytes) {
    unsigned char md5[16];
    EVP_Digest(bytes.data(), bytes.size(), md5, nullptr, EVP_md5(), nullptr);
    std::string text;
    for (unsigned char byte : md5) {
        // Each byte gives two digits, the high half first: 0xa7 becomes "a7", and the 16 bytes
        // make 32 characters.
        text += "0123456789abcdef"[byte >> 4];
        text += "0123456789abcdef"[byte & 15];
    }
    return text;
}

// The update list of all files in a folder.
static std::string listFiles(const std::string& folder) {
    // The map sorts by name, so the list doesn't depend on the order in which the file system
    // names its entries.
    std::map<std::string, std::string> files;
    for (const auto& entry : fs::recursive_directory_iterator(folder)) {
        if (entry.is_regular_file())
            files[fs::relative(entry.path(), folder).string()] = readFile(entry.path());
    }
    rapidjson::StringBuffer text;
    rapidjson::PrettyWriter<rapidjson::StringBuffer> writer(text);
    writer.StartObject();
    writer.Key("version");
    writer.String("1.0.0");
    writer.Key("files");
    writer.StartArray();
    for (const auto& [name, bytes] : files) {
        writer.StartObject();
        writer.Key("file");
        writer.String(name.c_str());
        writer.Key("md5");
        writer.String(digest(bytes).c_str());
        writer.Key("size");
        writer.Uint64(bytes.size());
        writer.EndObject();
    }
    writer.EndArray();
    writer.EndObject();
    return text.GetString();
}

Web::Web(const std::string& folder, const std::string& answers, int port)
    : m_folder(folder + "/"), m_server(port) {
    // The folder's own script comes first, so that the caller's answers can replace those for the
    // same path.
    answer(readFile(m_folder + "answers.txt"));
    answer(answers);
    m_server.answerBy("/", [this](const HttpServer::Request& request) { return find(request.path); });
}

void Web::answer(const std::string& answers) {
    std::lock_guard lock(m_mutex);
    std::istringstream text(answers);
    std::vector<Line>* lines = nullptr;
    for (std::string line; std::getline(text, line);) {
        size_t start = line.find_first_not_of(" \t");
        if (start == std::string::npos || line[start] == '#') continue;
        if (start == 0) {
            lines = &m_answers[line];
            // Naming a path again replaces its steps instead of adding to them. With no steps
            // below it, the path loses its answer.
            lines->clear();
            continue;
        }
        if (!lines) throw std::runtime_error("A path comes before: " + line);
        // A step without a space is all word and has an empty rest. "  status 404" has start 2 and
        // end 8, which gives "status" and "404".
        size_t end = std::min(line.find(' ', start), line.size());
        lines->push_back({line.substr(start, end - start), line.substr(std::min(end + 1, line.size()))});
        HttpServer::Answer tried;
        // A trial run on an answer that is thrown away: an unknown word or a malformed number
        // fails here, not at the first request.
        apply(lines->back(), "", tried);
    }
}

void Web::answerBy(const std::string& path, std::function<std::string(const Query&)> text) {
    m_server.answerBy(path, [text = std::move(text)](const HttpServer::Request& request) {
        return HttpServer::Answer{200, text(request.query)};
    });
}

HttpServer::Answer Web::find(const std::string& path) const {
    std::lock_guard lock(m_mutex);
    // Stays as it is unless a step changes it, so an unknown path ends as 404.
    HttpServer::Answer answer{404, "There is no such page"};
    // In the order of their names, a beginning comes before what is longer.
    for (const auto& [beginning, lines] : m_answers) {
        if (!path.starts_with(beginning)) continue;
        for (const Line& line : lines) apply(line, path.substr(beginning.size()), answer);
    }
    return answer;
}

void Web::apply(const Line& line, const std::string& below, HttpServer::Answer& answer) const {
    const std::string path = m_folder + line.rest;
    auto give = [&answer](std::string body) {
        answer.status = 200;
        answer.body = std::move(body);
    };
    if (line.word == "folder") {
        std::string file = path + "/" + below;
        // The added slashes let the search find ".." as the first or last part too, while a name
        // such as "a..b" passes. If the file isn't served, the answer of earlier steps stands.
        bool inside = ("/" + below + "/").find("/../") == std::string::npos;
        if (inside && fs::is_regular_file(file)) give(readFile(file));
    } else if (line.word == "list") {
        give(fs::is_directory(path) ? listFiles(path) : "");
    } else if (line.word == "file") {
        give(readFile(path));
    } else if (line.word == "page") {
        give(fillIn(readFile(path)));
    } else if (line.word == "text") {
        give(fillIn(line.rest));
    } else if (line.word == "status") {
        answer.status = std::stoi(line.rest);
    } else if (line.word == "wait") {
        // The rest is in seconds and may have a fraction: 0.5 gives 500 milliseconds.
        answer.delay = std::chrono::milliseconds(static_cast<int>(1000 * std::stof(line.rest)));
    } else if (line.word == "slow") {
        answer.bytesPerSecond = std::stoul(line.rest);
    } else if (line.word == "cut") {
        answer.breakAfter = std::stoul(line.rest);
    } else if (line.word == "silent") {
        answer.delay = std::chrono::hours(1);
    } else {
        throw std::runtime_error("No answer of the web: " + line.word);
    }
}

std::string Web::fillIn(std::string text) const {
    const std::string place = "{web}", address = m_server.url("");
    // Goes on behind the inserted address, so that is never searched itself.
    for (size_t at = 0; (at = text.find(place, at)) != std::string::npos; at += address.size()) {
        text.replace(at, place.size(), address);
    }
    return text;
}

std::vector<std::string> Web::requests() const {
    std::vector<std::string> paths;
    for (const auto& request : m_server.requests()) paths.push_back(request.path);
    return paths;
}

}  // namespace sandbox
