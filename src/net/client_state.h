// Where the game stands between its start and the world, and what the next connection to a server is for.
// Screens and managers write it; ClientUpdate follows it.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

enum class GameState { login, roleSelection, loading, world, start };

enum class LinkState {
    login,            // the login server
    mapServer,        // the map server, for the chosen role
    none,             // no connection is planned
    mapServerAgain,   // the loading scene tries the map server again
    relink,           // after a loss in the world: the login server again
    relinkRole,       // ... which has the login, and is to name the map server
    relinkMapServer,  // ... the map server again
    relinkEntered,    // ... which has let the role in
    accountRecovery,
};

class ClientState {
public:
    static ClientState& getInstance();

    GameState m_nGameState = GameState::start;
    bool m_bLinkNotice = false;   // the player is told of a lost connection
    bool m_bBackToLogin = false;  // ClientUpdate is to go back to the login screen

    // In the world.
    bool m_bMapChanging = false;  // the steps to another map are under way: the server's messages wait
    bool m_bServerCheck = false;  // this map's server compares clocks with the client
    int m_nNoMsgShowCD = 3;       // seconds after entering in which changes of money aren't announced

    // What the connection is for. Every change is logged.
    LinkState getLinkState() const { return m_nLinkState; }
    void setLinkState(LinkState state);

    // The request that the next connection starts with. A newer one takes its place; taking it forgets it.
    struct Request {
        int command;
        std::optional<std::string> info;  // none: the command goes alone
    };
    void setCmd(int command, std::optional<std::string> info = std::nullopt);
    std::optional<Request> takeCmd();

    // The map server of the chosen role, and the request that lets the role in; kept for coming back.
    void SetLoginGameServerAndPort(std::string address, int port);
    const std::string& getMapServerAddress() const { return m_mapServerAddress; }
    int getMapServerPort() const { return m_mapServerPort; }
    void SetLoginMapServerInfo(std::string info) { m_mapServerInfo = std::move(info); }
    const std::string& GetLoginMapServerInfo() const { return m_mapServerInfo; }

    // After a longer stay in the background, in seconds, a lost connection isn't taken up again. 0 changes
    // nothing.
    void SetEnterBackgroundWaitTime(int64_t seconds) {
        if (seconds != 0) m_backgroundWaitLimit = seconds;
    }
    int64_t getEnterBackgroundWaitTime() const { return m_backgroundWaitLimit; }

    // Ends the connection and goes back to the login screen at once, as the boxes about a lost one do.
    void gotoSelectServer();
    void setWayBackToLogin(std::function<void()> way) { m_wayBackToLogin = std::move(way); }

private:
    LinkState m_nLinkState = LinkState::none;
    std::function<void()> m_wayBackToLogin = [] {};
    std::optional<Request> m_request;
    std::string m_mapServerAddress;
    int m_mapServerPort = 0;
    std::string m_mapServerInfo;
    int64_t m_backgroundWaitLimit = 600;
};
