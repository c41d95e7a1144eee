/*
 * Feeds JSON text to the one shared configuration and checks what it makes of it: addresses,
 * server groups, and the scale that the current server gives for a cost. What read() stores
 * outlives a test, so each test reads its own text before it looks at the zones.
 */
#include "config/game_config.h"

static void read(const std::string& text) {
    engine::json::Document document = engine::json::parse(text);
    gameConfig::getInstance()->readContacts(engine::json::member(document, "config"));
    gameConfig::getInstance()->readAddresses(engine::json::member(document, "config"));
    gameConfig::getInstance()->readZones(engine::json::member(document, "zone"));
}

TEST(GameConfig, ReadsAddressesAndServersHoweverTheyAreWritten) {
    read(R"({"config": {"agentid": "a", "landerid": 5, "officialurl": ["one", "two"], "oemurl": "single"},
             "zone": [{"name": "x", "server": [{"name": "n", "port": "7100", "serverid": "3"}, null]},
                      {"name": "y", "server": {"oemid": "east", "port": 80}}, {"name": "z"}, 7]})");
    const gameConfig& config = *gameConfig::getInstance();
    EXPECT_EQ(config.logger.officialurl, (std::vector<std::string>{"one", "two"}));
    EXPECT_EQ(config.logger.oemurl, std::vector<std::string>{"single"});
    EXPECT_EQ(config.getStrInfo(gameConfig::agentId), "a");
    const auto& groups = config.getZoneItem("a")->groups;
    // Every zone entry makes a group, even the bare 7, and the null server keeps its place with an
    // empty name, so positions match the text.
    ASSERT_EQ(groups.size(), 4u);
    EXPECT_EQ(groups[0].servers[0].port, 7100);
    EXPECT_EQ(groups[0].servers[0].serverid, 3);
    EXPECT_EQ(groups[0].servers[1].name, "");
    EXPECT_EQ(groups[1].servers[0].oemid, "east");
    EXPECT_EQ(groups[2].servers.size(), 1u);
    EXPECT_EQ(config.getZoneItem("b"), nullptr);
}

TEST(GameConfig, ATopUpIsSharedOutByTheFirstRowThatHoldsIt) {
    gameConfig& config = *gameConfig::getInstance();
    EXPECT_EQ(config.getSubmitPersentByCost(60), 0);
    read(R"({"config": {"agentid": "a"}, "zone": [{"server": {"spread_scalelist": [
        {"interval": "-5-0", "scale": 3}, {"interval": "0-100", "scale": 5}, {"interval": "50-200", "scale": 7},
        {"interval": "300-", "scale": 1}, {"interval": "400", "scale": 1}]}}]})");
    config.curServer = &config.getZoneItem("a")->groups[0].servers[0];
    // A row holds its lower bound but not its upper: 0 skips "-5-0" and gets 5, 100 gets 7, and
    // 200 gets nothing. 60 lies in two rows and the first wins. Rows without both bounds match
    // nothing.
    const std::pair<int, int> scales[] = {{-5, 3}, {0, 5}, {60, 5}, {100, 7}, {200, 0}, {300, 0}, {400, 0}};
    for (auto [cost, scale] : scales) EXPECT_EQ(config.getSubmitPersentByCost(cost), scale) << cost;
}
