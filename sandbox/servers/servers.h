// The sandbox's login server and game server, on one port: a small living world for any number of clients.
// Time is handed in, so a test runs them in its own frames, and as fast as it likes:
//
//     sandbox::Servers servers(dataFolder);
//     servers.step(1 / 60.);
//
// They know the accounts "guest", and "banned", "full", "silent", "minor" and "unproven", which show what the
// names say; the password of all is "secret".
#pragma once

#include "sandbox/servers/realm.h"

namespace sandbox {

class Servers {
public:
    struct Options {
        unsigned short port = 0;  // 0: a free one
        std::string accountsFile;
        int crowd = 0;  // players who stroll about the first map
    };
    Servers(const std::string& dataFolder, const Options& options);
    explicit Servers(const std::string& dataFolder) : Servers(dataFolder, Options{}) {}

    unsigned short port() const { return m_port.number(); }
    Realm& realm() { return m_realm; }

    // Answers what has come, and lets so many seconds pass in the world.
    void step(double seconds);

    // Trouble, for tests: sees every message of a client first. False keeps it from the rules; the client may
    // be closed.
    std::function<bool(Client&, const Envelope&)> admit;
    void cutAll();

private:
    void serve(Client& client);

    Port m_port;
    Realm m_realm;
};

}  // namespace sandbox
