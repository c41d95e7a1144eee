// What the client is told at its start by the web: who distributes this copy of the game, the addresses it
// uses, and the servers there are. Filled once by the agent configuration, read by everyone afterwards.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/json.h"

struct loggerCofig {
    std::string paymoney;
    std::string registerUrl;  // "register"
    std::string changepasswd;
    std::string findpasswd;
    std::vector<std::string> officialurl;  // everybody's files; the first counts
    std::vector<std::string> oemurl;       // the files of the servers; the first counts
    std::string downloadurl;
    std::string ClientDownUrl;  // a newer package of the whole client
    std::string agentid;        // the name of this copy's zone
};

// Top-ups of low <= cost < high are shared out by this scale.
struct broadData {
    int low = 0, high = 0, scale = 0;
};

struct ServerItem {
    std::string name;
    std::string serverleftname;
    std::string ip;
    int port = 0;
    std::string id;
    std::string oemid;  // names the folder of the server's own files
    int serverid = 0;
    int landId = 0;
    std::vector<broadData> spreadList;
};

struct groupItem {
    std::string name;
    std::vector<ServerItem> servers;
};

struct ServerZoneItem {
    std::string name;
    std::vector<groupItem> groups;
};

class gameConfig {
public:
    // Texts that many windows and requests use.
    enum StrInfo {
        qq = 0,
        weChat = 1,
        telephone = 2,
        mainAddress = 3,
        promoter = 4,  // who brought the player here
        agentId = 5,
        promoterName = 6,
        downloadAddress = 7,
        landerId = 9,  // of the login site
        landerName = 10,
        notice = 11,
        noticeWay = 12,
        loginSite = 13,  // where its addresses start
    };

    static gameConfig* getInstance();
    static void destroyInstance();

    void setStrInfo(int index, const std::string& text) { m_texts[index] = text; }
    std::string getStrInfo(int index) const;  // empty when it was never set

    // The deployment's, unless the web names another one.
    std::string getLoginSite() const;

    // Zones, by their names. A newer one takes the place of one of its name.
    void addZoneItem(ServerZoneItem zone);
    const ServerZoneItem* getZoneItem(const std::string& name) const;

    // The scale for a top-up on the current server; 0 when there is none.
    int getSubmitPersentByCost(int cost) const;

    // The document's parts, in the order in which they are read.
    void readContacts(const engine::json::Value& config);
    void readAddresses(const engine::json::Value& config);
    void readZones(const engine::json::Value& zones);

    loggerCofig logger;
    const ServerItem* curServer = nullptr;  // the player's choice, in one of the zones

private:
    std::map<int, std::string> m_texts;
    std::map<std::string, std::unique_ptr<ServerZoneItem>> m_zones;
};
