// A stand-in for the game's web hosts, on this machine. It answers as a text tells it:
//
//     # a path, and below it, indented, what answers for everything that begins so
//     /update/
//         folder update
//     # longer beginnings add to shorter ones or change them
//     /update/flist.txt
//         list update
//     /update/map.zip
//         slow 20000
//     /agent.json
//         text {"config": {"officialurl": "{web}/update/"}}
//
// What answers: `folder NAME` its files, `list NAME` their names and digests, `file NAME` and `page NAME` one
// file, `text ...` the rest of the line. In pages and texts "{web}" is this server's address.
// Trouble: `status 500`, `wait 0.5` (seconds), `slow 20000` (bytes a second), `cut 100` (bytes until the
// connection ends), `silent`.
#pragma once

#include <mutex>
#include <string>
#include <vector>

#include "sandbox/http_server.h"

namespace sandbox {

class Web {
public:
    // Names in the answers are those of files in the folder, where "answers.txt" may hold the first ones. On
    // a free port, unless one is given.
    explicit Web(const std::string& folder, const std::string& answers = "", int port = 0);

    std::string url(const std::string& path = "/") const { return m_server.url(path); }

    // Adds answers; those of a path that has some already take their place. A mistake in them is thrown.
    void answer(const std::string& answers);

    // The text that answers a path is made from the query.
    using Query = std::map<std::string, std::string>;
    void answerBy(const std::string& path, std::function<std::string(const Query&)> text);

    // The paths that were asked for so far, without what follows a "?".
    std::vector<std::string> requests() const;

private:
    struct Line {
        std::string word, rest;
    };

    HttpServer::Answer find(const std::string& path) const;
    void apply(const Line& line, const std::string& below, HttpServer::Answer& answer) const;
    std::string fillIn(std::string text) const;

    const std::string m_folder;
    mutable std::mutex m_mutex;
    std::map<std::string, std::vector<Line>> m_answers;  // by beginning
    HttpServer m_server;
};

}  // namespace sandbox
