// What the background work on pictures and files is done for: so far, the server whose private files are
// used.
#pragma once

#include <string>

class ZQAnimationCache {
public:
    static ZQAnimationCache& getInstance();

    // A text that isn't a positive number changes nothing. Empty until set.
    void setServerID(const std::string& id);
    const std::string& getServerID() const { return m_serverId; }

private:
    std::string m_serverId;
};
