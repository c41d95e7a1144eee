/*
 * Checks the address of a recharge page, signed with the MD5 of player, server, amount, type and
 * key joined by "&", and that a page number without a page gives an empty address.
 */
#include "bindings/data/recharge.h"

#include "base/md5.h"
#include "config/game_config.h"
#include "login/select_role.h"
#include "support/game_data.h"

TEST(Recharge, PagesAreSignedForThePlayer) {
    GameData data;
    data.write("deployment.ini", "rechargeAddress = http://pay\nrechargeSignKey = key\n");
    ServerItem server;
    server.serverid = 9;
    gameConfig::getInstance()->curServer = &server;
    SelectRole::getInstance().SetAccountID(7);
    EXPECT_EQ(bindings::rechargeAddress(bindings::RechargePage::aliPay, 2, 600),
              "http://pay/Ali_UrlInter.aspx?ReqJson=&TypeID=2&UID=7&SerID=9&Amount=600&Sign=" +
                  std::string(c_md5_creator().make("7&9&600&2&key")));
    EXPECT_EQ(bindings::rechargeAddress(static_cast<bindings::RechargePage>(3), 2, 600), "");
    // The server is a local, so the configuration mustn't keep its address.
    gameConfig::getInstance()->curServer = nullptr;
}
