// Among other players, through the game's windows: 白露, whom the servers play, and 墨竹 on the wire.
#include "base/chat_channel.h"
#include "engine/label.h"
#include "lua/script.h"
#include "proto/Game_Email.pb.h"
#include "proto/Game_Friend.pb.h"
#include "proto/Game_Team.pb.h"
#include "proto/Game_Trade.pb.h"
#include "proto/Game_guild.pb.h"
#include "proto/Game_word.pb.h"
#include "social/chat_mgr.h"
#include "social/team_mgr.h"
#include "support/playing.h"
#include "support/wire_player.h"

using namespace sandbox;

class Company : public Playing {
protected:
    enum ItemType { redPotion = 1001, ruby = 2003, wolfPelt = 2005, sword = 3001, armour = 3006 };
    using Players = std::set<const sandbox::Player*>;

    void SetUp() override {
        give(hero, makeItem(servers.realm(), wolfPelt, 3));
        ASSERT_NO_FATAL_FAILURE(enter());
        otherComes();
    }
    void otherComes() {
        wire = std::make_unique<WirePlayer>(servers.port(), [this] { play(0.05f); });
        wire->enter("墨竹", sandbox::Player::taoist);
        carry(other(), *hero.map, hero.cell + ZVMapPoint(-3, 0));
        wire->hear(ID_COMMAND_WORD_goto_new_map);
        react();
    }
    void otherLeaves() {
        wire->ask(ID_COMMAND_WORD_C_ExitGame);
        ASSERT_TRUE(playUntil([&] { return !other().isPresent; }));
        react();
    }
    sandbox::Player& other() { return *servers.realm().findPlayer(wire->id); }
    sandbox::Player& companion() { return *servers.realm().findPlayer("白露"); }

    // A request of the other player, and a moment for its effects.
    template <class... Request>
    void otherAsks(Request... request) {
        wire->ask(request...);
        react();
    }
    void otherSays(int channel, const std::string& words) {
        otherAsks(ID_COMMAND_WORD_C_RoleRoleChat, [&](auto& line) {
            line.set_by_channel(channel);
            line.set_dw_destroleid(hero.id);
            line.set_w_info("(Lv:1)[|]" + words);
        });
    }
    void otherWrites(const std::string& words, int silver = 0, int64_t serial = 0) {
        otherAsks(ID_COMMAND_Email_C_SendMail, [&](auto& letter) {
            letter.set_w_name(hero.name);
            letter.set_w_content(words);
            letter.mutable_s_mail()->set_dw_givemoney(silver);
            letter.mutable_s_mail()->add_n64_itemserial()->set_value(serial);
        });
    }
    void otherInvitesToTeam() {
        otherAsks(ID_COMMAND_Team_C_InviteYouJoin,
                  [&](auto& request) { request.set_dw_destroleid(hero.id); });
    }
    void otherAsksForFriendship() {
        otherAsks(ID_COMMAND_FRIEND_C_MakeFriend, [&](auto& request) { request.set_dw_destroleid(hero.id); });
    }
    void otherAsksToTrade() {
        otherAsks(ID_COMMAND_Trade_Exchange_C_Request, [&](auto& request) { request.set_dw_dstid(hero.id); });
    }
    void otherFoundsAndInvites(const std::string& name) {
        otherAsks(ID_COMMAND_GUILD_C_Create, [&](auto& request) { request.set_w_guildname(name); });
        otherAsks(ID_COMMAND_GUILD_C_RequestYouJoinByID,
                  [&](auto& request) { request.set_dw_dstroleid(hero.id); });
    }
    void otherKeepsStall(const std::string& title) {
        otherAsks(ID_COMMAND_Trade_Stall_C_Start);
        otherAsks(ID_COMMAND_Trade_Stall_C_AddItem, [&](auto& offer) {
            offer.set_n64_serial(serialIn(other(), redPotion));
            offer.set_n64_unitprice(7);
        });
        otherAsks(ID_COMMAND_Trade_Stall_C_Title, [&](auto& sign) { sign.set_w_data(title); });
        otherAsks(ID_COMMAND_Trade_Stall_C_SetFinish);
    }

    void open(const std::string& window) {
        tap("QXMainMenu/menu");
        tap("Open" + window);
        ASSERT_TRUE(isShown(window));
    }
    void answer(const std::string& words) {
        type("QXQuestion/Edit", words);
        tap("QXQuestion/确定");
    }
    // From the list of those who are near, as she doesn't stand still for a tap.
    void chooseForCompanion(const std::string& deed) {
        carry(companion(), *hero.map, hero.cell + ZVMapPoint(1, -1));
        strike('t');
        tap("附近玩家");
        tap("QXTeam/白露");
        tap("QXPlayerMenu/" + deed);
        strike('t');
    }
    void openMenuOfOther() {
        if (!isShown("Target")) tapCreature(wire->id);
        tap("Target");
    }

    // Whose names stand in a part of the screen.
    Players listedIn(const std::string& path) {
        EXPECT_TRUE(isShown(path)) << path;
        Players listed;
        for (const sandbox::Player& each : servers.realm().players) {
            if (isShown(path + "/" + each.name)) listed.insert(&each);
        }
        return listed;
    }
    template <class Range>
    static Players allOf(const Range& players) {
        return {players.begin(), players.end()};
    }
    void expectTheTeam(const Players& members) {
        react();
        EXPECT_EQ(hero.team ? allOf(hero.team->members) : Players(), members);
        EXPECT_EQ(listedIn("QXTeam"), members);
        Players mates = members;
        mates.erase(&hero);
        EXPECT_EQ(listedIn("QXTeamFrames"), mates);
    }
    void expectTheFriends(const Players& friends) {
        react();
        EXPECT_EQ(allOf(hero.friends), friends);
        EXPECT_EQ(listedIn("QXFriends"), friends);
        EXPECT_EQ(other().friends.contains(&hero), friends.contains(&other()));
    }
    void expectTheGuild(const Players& members) {
        react();
        ASSERT_TRUE(hero.guild);
        EXPECT_EQ(allOf(membersOf(*hero.guild)), members);
        EXPECT_EQ(listedIn("QXGuild"), members);
    }

    static int64_t serialIn(sandbox::Player& owner, int type) {
        for (const auto& [serial, item] : owner.items) {
            if (typeOf(item) == type) return serial;
        }
        return 0;
    }
    static int countIn(sandbox::Player& owner, int type) {
        int count = 0;
        for (const auto& [serial, item] : owner.items) count += typeOf(item) == type ? countOf(item) : 0;
        return count;
    }
    int64_t silver() { return hero.purse(Coin::silver); }

    std::unique_ptr<WirePlayer> wire;
};

TEST_F(Company, TheyLookAtEachOtherTalkAndFormATeam) {
    openMenuOfOther();
    photograph("company-01-menu");
    tap("私聊");
    type("Words", "一起走吧");
    tap("QXChat/发送");
    EXPECT_EQ(wire->hear(ID_COMMAND_WORD_RoleChar).w_msg(), "(Lv:1)[|]一起走吧");
    otherSays(SEND_CHANNEL_PRIVATE, "好，这就来");
    EXPECT_TRUE(isShown("QXChat/好，这就来"));
    photograph("company-02-whisper");
    tap("QXChat/Close");

    chooseForCompanion("查看");
    EXPECT_TRUE(isShown("QXPlayerLook/青云会"));
    photograph("company-03-look");
    tap("QXPlayerLook/Worn0");
    EXPECT_TRUE(isShown("QXItemTip/橡木杖"));
    tap("QXPlayerLook/战力");
    tap("QXPlayerLook/Close");

    chooseForCompanion("邀请组队");
    strike('t');
    expectTheTeam({&hero, &companion()});
    otherAsks(ID_COMMAND_Team_C_ApplyJoin, [&](auto& request) { request.set_dw_applyid(hero.id); });
    EXPECT_TRUE(comesTo("QXInvitation/想加入你的队伍"));
    photograph("company-04-application");
    tap("QXInvitation/同意");
    EXPECT_EQ(wire->hear(ID_COMMAND_Team_SetInfo).dw_leader_id(), hero.id);
    gainExperience(other(), 100);
    setVital(other(), Attribute::hp, 60);
    expectTheTeam({&hero, &companion(), &other()});
    EXPECT_TRUE(isShown("QXTeamFrames/" + std::to_string(other().level) + "级"));
    EXPECT_EQ(TeamMgr::getInstance().get_teammate_data(wire->id)->n64MaxHP,
              other().attributes[Attribute::maxHp]);
    photograph("company-05-team");

    otherLeaves();
    EXPECT_TRUE(isShown("QXTeam/离线") && isShown("QXTeamFrames/离线"));
    otherComes();
    EXPECT_FALSE(isShown("QXTeam/离线") || isShown("QXTeamFrames/离线"));
    expectTheTeam({&hero, &companion(), &other()});

    tap("QXTeam/白露");
    tap("请离队伍");
    expectTheTeam({&hero, &other()});
    tap("QXTeam/墨竹");
    tap("移交队长");
    EXPECT_EQ(wire->hear(ID_COMMAND_Team_ChangeLeader).dw_newleaderid(), wire->id);
    EXPECT_FALSE(isShown("解散队伍"));
    tap("离开队伍");
    expectTheTeam({});

    tap("附近队伍");
    photograph("company-06-teams-nearby");
    tap("墨竹的队伍");
    tap("QXQuestion/确定");
    EXPECT_EQ(wire->hear(ID_COMMAND_Team_PlayerApplyYou).s_roledata().dw_roleid(), hero.id);
}

TEST_F(Company, QuestionsWaitTheirTurnAndFriendsComeAndGo) {
    otherAsksForFriendship();
    otherInvitesToTeam();
    ASSERT_TRUE(comesTo("QXInvitation/想和你成为好友"))
        << "a later question doesn't take the first one's place";
    tap("QXInvitation/同意");
    EXPECT_EQ(wire->hear(ID_COMMAND_FRIEND_RoleMakeFriendResult).u_destroleid(), hero.id);
    ASSERT_TRUE(comesTo("QXInvitation/邀请你加入队伍"));
    otherLeaves();
    tap("QXInvitation/同意");
    EXPECT_FALSE(hero.team || player().m_bTeamLeader || isShown("QXTeamFrames/Mate")) << "who asked is gone";

    strike('f');
    expectTheFriends({&other()});
    EXPECT_TRUE(isShown("在线 0/1"));
    tap("QXFriends/添加");
    answer("白露");
    expectTheFriends({&other(), &companion()});
    photograph("company-10-friends");
    otherComes();
    EXPECT_TRUE(isShown("在线 2/2"));

    tap("QXFriends/墨竹");
    tap("加入黑名单");
    expectTheFriends({&companion()});
    tap("QXFriends/黑名单");
    EXPECT_EQ(listedIn("QXFriends"), allOf(hero.shunned));
    otherSays(SEND_CHANNEL_NEAR, "听得见吗");
    EXPECT_FALSE(isShown("听得见吗"));
    tap("QXFriends/墨竹");
    tap("移出黑名单");
    EXPECT_TRUE(hero.shunned.empty() && isShown("黑名单是空的"));
}

TEST_F(Company, TheWindowsCatchUpAfterALostConnection) {
    otherInvitesToTeam();
    tap("QXInvitation/同意");
    otherAsksForFriendship();
    tap("QXInvitation/同意");
    otherFoundsAndInvites("听雨楼");
    tap("QXInvitation/同意");
    otherAsksToTrade();
    tap("QXInvitation/同意");
    strike('g');
    tap("QXGuild/成员");
    expectTheGuild({&hero, &other()});
    otherAsksForFriendship();  // left unanswered

    // The other goes on while the hero hears nothing.
    const int arrivals = hero.arrivals;
    sandbox::Link* const link = std::exchange(hero.link, nullptr);
    otherAsks(ID_COMMAND_Team_C_FireMember, [&](auto& request) { request.set_dw_destroleid(hero.id); });
    otherAsks(ID_COMMAND_FRIEND_C_Deletefriend, [&](auto& request) { request.set_dw_id(hero.id); });
    otherAsks(ID_COMMAND_GUILD_C_Fire, [&](auto& request) { request.set_dw_roleid(hero.id); });
    otherWrites("后会有期");
    hero.link = link;
    static_cast<Client*>(link)->close();
    ASSERT_TRUE(comesTo("与服务器断开连接"));
    play(6);
    EXPECT_FALSE(isShown("QXTrade"));
    tap("重连");
    ASSERT_TRUE(playUntil([&] { return hero.arrivals > arrivals && hero.isLoaded; }));
    play(2);
    react();
    photograph("company-11-back");

    EXPECT_FALSE(isShown("QXInvitation") || hero.trade.partner);
    EXPECT_EQ(listedIn("QXTeamFrames"), Players{});
    EXPECT_TRUE(isShown("创建帮会"));
    strike('f');
    expectTheFriends({});
    strike('l');
    tap("QXMail/来自墨竹");
    EXPECT_TRUE(isShown("Letter/后会有期"));
}

TEST_F(Company, TheyWriteToEachOther) {
    const int64_t before = silver();
    otherWrites("青岚：\n林子里的狼又多了起来。这把剑我用不上，连同一点盘缠一并寄给你，明天在镇口见。", 120,
                serialIn(other(), 3003));
    ASSERT_TRUE(playUntil([&] { return hero.mails.size() == 2; }));
    strike('l');
    tap("QXMail/来自墨竹");
    EXPECT_TRUE(isShown("Letter/林子里的狼") && isShown("Letter/120 银两"));
    photograph("company-20-mail");
    tap("Letter/删除");
    EXPECT_EQ(hero.mails.size(), 2u);
    EXPECT_TRUE(isShown("QXTip/先取出"));
    photograph("company-22-not-deleted");
    tap("Letter/领取");
    EXPECT_EQ(silver(), before + 120);
    EXPECT_EQ(countIn(hero, 3003), 1);
    EXPECT_FALSE(isShown("Attached1"));

    otherLeaves();
    tap("回信");
    type("QXLetter/Content", "多谢，回赠狼皮。");
    type("QXLetter/Silver", "20");
    tapItem(wolfPelt);
    tap("QXItemTip/附上");
    photograph("company-21-letter");
    give(hero, makeItem(servers.realm(), wolfPelt, 2));
    EXPECT_TRUE(comesTo("Attached/5")) << "the whole stack will go";
    type("QXLetter/Receiver", "墨竺");
    tap("寄出");
    EXPECT_TRUE(comesTo("QXTip/收件人不存在"));
    type("QXLetter/Receiver", "墨竹");  // all else still stands there
    tap("寄出");
    EXPECT_FALSE(isShown("QXLetter"));
    EXPECT_EQ(silver(), before + 100);
    otherComes();
    otherAsks(ID_COMMAND_Email_C_GetAll);
    EXPECT_EQ(countIn(other(), wolfPelt), 5);
    EXPECT_EQ(std::ranges::count(other().mails, "多谢，回赠狼皮。", &Mail::text), 1);

    strike('l');
    tap("QXMail/来自墨竹");
    tap("Letter/删除");
    EXPECT_FALSE(isShown("来自墨竹") || isShown("Letter/Sheet"));
    tap("全部领取");
    EXPECT_EQ(silver(), before + 600);
    tap("清理已读");
    EXPECT_TRUE(hero.mails.empty() && isShown("没有邮件"));
}

TEST_F(Company, OnASlowLineNothingIsPaidTwice) {
    otherKeepsStall("便宜红药");
    auto wealth = [&] { return silver() + hero.purse(Coin::yuanbao); };
    const struct {
        std::string window, argument, article, button;
        int price;
    } purchases[] = {
        {"QXShop", "2001," + std::to_string(native(2001).id) + "', 'open", "小瓶红药水", "购买", 20},
        {"QXMall", "", "回城卷轴", "购买", 2},
        {"QXStallVisit", "", "小瓶红药水", "购买", 7},
        {"QXLetter", "墨竹", "", "寄出", 20},
    };
    for (const auto& [window, argument, article, button, price] : purchases) {
        SCOPED_TRACE(window);
        if (window == "QXStallVisit") {
            tapCreature(wire->id);
        } else {
            LuaControl::GetInstance()->DoLuaDataInfo("Kit.open('" + window + "', '" + argument + "')");
        }
        if (article.empty()) {
            type("Silver", std::to_string(price));
        } else {
            tap(window + "/" + article);
        }
        servers.realm().lag = 1.5;
        int64_t before = wealth();
        for (int taps = 0; taps < 3; ++taps) tap(window + "/" + button);
        photograph("company-23-slow-" + window);
        play(5);
        EXPECT_EQ(wealth(), before - price);
        servers.realm().lag = 0;
        if (article.empty()) continue;

        // The button comes back with the answer, and also when the line is lost with it.
        static_cast<sandbox::Client*>(hero.link)->close();
        tap(window + "/" + button);
        ASSERT_TRUE(comesTo("重连"));
        play(6);  // before that the button doesn't work
        tap("重连");
        ASSERT_TRUE(playUntil([&] { return hero.link && hero.isLoaded; }));
        play(20);
        if (!isShown(window)) continue;
        before = wealth();
        tap(window + "/" + article);
        tap(window + "/" + button);
        EXPECT_EQ(wealth(), before - price);
        tap(window + "/Close");
    }

    // Another letter that was begun meanwhile stays when the first is on its way.
    auto beginLetter = [] { LuaControl::GetInstance()->DoLuaDataInfo("Kit.open('QXLetter', '墨竹')"); };
    const size_t mails = other().mails.size();
    servers.realm().lag = 1.5;
    beginLetter();
    tap("寄出");
    beginLetter();
    play(5);
    EXPECT_EQ(other().mails.size(), mails + 1);
    EXPECT_TRUE(isShown("QXLetter"));
}

TEST_F(Company, TheyTrade) {
    chooseForCompanion("交易");
    ASSERT_TRUE(comesTo("QXTrade/白露"));
    tapItem(wolfPelt);
    tap("放入交易");
    tap("Own/RecvSetCion");
    answer("50");
    tap("QXTrade/Lock");
    ASSERT_TRUE(comesTo("确认交易"));
    photograph("company-30-trade");
    tap("确认交易");
    ASSERT_TRUE(playUntil([&] { return !isShown("QXTrade"); }));
    EXPECT_EQ(countIn(hero, ruby), 1);
    EXPECT_EQ(countIn(hero, wolfPelt), 0);
    EXPECT_EQ(silver(), 4950);

    // An offer that changes after the locks has to be agreed to anew.
    auto offerSilver = [&](int amount) {
        otherAsks(ID_COMMAND_Trade_Exchange_C_Money, [&](auto& offer) { offer.set_n64_money(amount); });
    };
    otherAsksToTrade();
    otherAsksToTrade();
    tap("QXInvitation/同意");
    offerSilver(900);
    EXPECT_FALSE(isShown("QXInvitation")) << "who asks twice is answered once";
    tapItem(ruby);
    tap("放入交易");
    tap("QXTrade/Lock");
    otherAsks(ID_COMMAND_Trade_Exchange_C_Lock);
    EXPECT_TRUE(isShown("Partners/900") && isShown("确认交易"));
    offerSilver(9);
    EXPECT_FALSE(isShown("Partners/900") || isShown("确认交易"));
    EXPECT_TRUE(isShown("QXTip/从 900 减到了 9，请看过再锁定"));

    // What he takes back is told, also behind the tip about something else.
    const int64_t staff = serialIn(other(), 3003);
    otherAsks(ID_COMMAND_Trade_Exchange_C_AddItem, [&](auto& offer) {
        offer.set_n64_serial(staff);
        offer.set_dw_num(1);
    });
    tap("Own/Place0");
    otherAsks(ID_COMMAND_Trade_Exchange_C_DelItem, [&](auto& offer) { offer.set_n64_serial(staff); });
    EXPECT_TRUE(isShown("QXTip/对方取回了桃木剑"));
    photograph("company-31-taken-back");
    tapAt({10, 10});
    wire->hear(ID_COMMAND_Trade_Exchange_DelItem);
    tap("Own/Place0");
    tap("取回");
    EXPECT_EQ(wire->hear(ID_COMMAND_Trade_Exchange_DelItem).n64_serial(), serialIn(hero, ruby));
    tap("QXTrade/Close");
    EXPECT_EQ(wire->hear(ID_COMMAND_Trade_Exchange_Cancel).dw_srcid(), hero.id);

    otherAsksToTrade();
    tap("QXInvitation/同意");
    while (give(hero, makeItem(servers.realm(), sword))) continue;
    otherAsks(ID_COMMAND_Trade_Exchange_C_AddItem, [&](auto& offer) {
        offer.set_n64_serial(serialIn(other(), 3003));
        offer.set_dw_num(1);
    });
    tap("QXTrade/Lock");
    otherAsks(ID_COMMAND_Trade_Exchange_C_Lock);
    otherAsks(ID_COMMAND_Trade_Exchange_C_Finish);
    tap("确认交易");
    EXPECT_TRUE(comesTo("QXTip/背包放不下了"));
    ASSERT_TRUE(isShown("QXTrade/Lock")) << "the offers can change";
    otherLeaves();
    EXPECT_FALSE(isShown("QXTrade") || isShown("QXBag"));
    EXPECT_EQ(silver(), 4950);
}

TEST_F(Company, HeFoundsAGuildAndHandsItOver) {
    strike('g');
    EXPECT_TRUE(isShown("QXGuild/青云会"));
    photograph("company-40-guilds");
    tap("创建帮会");
    answer("听雨楼");
    tap("修改公告");
    answer("每晚八点在镇口集合。");
    ASSERT_TRUE(hero.guild);
    EXPECT_TRUE(isShown("Sheet/" + hero.guild->tenet));
    photograph("company-41-guild");

    otherAsks(ID_COMMAND_GUILD_C_JoinGuildInRecruit,
              [&](auto& request) { request.set_dw_guildid(hero.guild->id); });
    tap("QXGuild/申请");
    EXPECT_EQ(listedIn("QXGuild"), Players{&other()});
    tap("QXGuild/墨竹");
    photograph("company-42-applicant");
    tap("QXQuestion/批准");
    EXPECT_EQ(wire->hear(ID_COMMAND_GUILD_INFO_MEMBER).member_list_size(), 2);
    EXPECT_EQ(listedIn("QXGuild"), Players{});

    tap("QXGuild/外交");
    tap("提议结盟");
    answer("青云会");
    EXPECT_TRUE(comesTo("QXGuild/青云会"));
    EXPECT_TRUE(hero.guild->allies.contains(companion().guild));
    photograph("company-43-allies");
    tap("QXGuild/日志");
    EXPECT_TRUE(isShown("墨竹加入了帮会") && isShown("与青云会结盟"));
    photograph("company-44-log");

    tap("QXGuild/成员");
    expectTheGuild({&hero, &other()});
    otherLeaves();
    EXPECT_TRUE(isShown("QXGuild/离线"));
    photograph("company-45-members");
    otherComes();
    EXPECT_FALSE(isShown("QXGuild/离线"));
    tap("QXGuild/墨竹");
    photograph("company-46-fellow");
    tap("转让会长");
    tap("QXQuestion/确定");
    EXPECT_EQ(hero.guild->getLeader(), &other());
    EXPECT_EQ(player().getGuildPos(), hero.guild->members[&hero]);
    EXPECT_TRUE(isShown("退出帮会"));

    otherAsks(ID_COMMAND_GUILD_C_Dissolution);
    EXPECT_TRUE(isShown("创建帮会"));
    EXPECT_FALSE(isShown("听雨楼")) << "neither in the window nor over a head";
    tap("QXGuild/青云会");
    tap("QXQuestion/确定");
    tap("QXGuild/成员");
    expectTheGuild({&hero, &companion()});
}

TEST_F(Company, HeBuysAndSellsOnTheMarketAndInTheMall) {
    open("QXMarket");
    ASSERT_TRUE(comesTo("QXMarket/红宝石"));
    static_cast<sandbox::Client*>(hero.link)->close();
    ASSERT_TRUE(comesTo("重连"));
    play(6);  // before that the button doesn't work
    tap("重连");
    ASSERT_TRUE(playUntil([this] { return hero.link && hero.isLoaded; }));
    tap("QXMarket/红宝石");
    photograph("company-50-market");
    pay(hero, Coin::silver, 4101);
    tap("QXMarket/购买");
    tap("QXQuestion/确定");
    EXPECT_TRUE(isShown("QXTip/钱不够了"));
    earn(hero, Coin::silver, 4101);
    tap("QXMarket/购买");
    tap("QXQuestion/确定");
    EXPECT_EQ(countIn(hero, ruby), 1);
    EXPECT_EQ(silver(), 4100);
    EXPECT_FALSE(isShown("QXMarket/红宝石"));

    const int64_t pelts = serialIn(hero, wolfPelt);
    for (auto [type, price] : {std::pair{wolfPelt, "66"}, {sword, "300"}}) {
        tapItem(type);
        tap("QXItemTip/寄售");
        answer(price);
    }
    tap("QXMarket/我的");
    EXPECT_TRUE(isShown("Shelf/66 银两") && !isShown("Shelf/铁甲"));
    tap("Shelf/狼皮");
    otherAsks(ID_COMMAND_Trade_Consign_C_BuyItem, [&](auto& request) {
        request.set_n64_serial(pelts);
        request.set_dw_money(66);
    });
    EXPECT_EQ(countIn(other(), wolfPelt), 3);
    tap("QXMarket/购买");
    EXPECT_FALSE(isShown("Shelf/狼皮") || isShown("QXQuestion") || itemOfType(sword))
        << "nothing takes its place";
    tap("Shelf/青铜剑");
    tap("QXMarket/取回");
    EXPECT_TRUE(itemOfType(sword));
    tap("QXMarket/Close");
    tap("QXNewEquipTipUI/Close");

    open("QXMall");
    tap("QXMall/回城卷轴");
    tap("QXMall/＋");
    photograph("company-51-mall");
    const int scrolls = countIn(hero, 1003);
    tap("QXMall/购买");
    tap("QXMall/购买");
    EXPECT_EQ(countIn(hero, 1003), scrolls + 4);
    tap("QXMall/战士秘籍");
    EXPECT_TRUE(isShown("QXMall/战士秘籍 ×1，共 6 元宝")) << "they don't stack";
    const int64_t yuanbao = hero.purse(Coin::yuanbao);
    tap("QXMall/充值");
    answer("30");
    EXPECT_TRUE(comesTo("QXMall/" + std::to_string(yuanbao + 30)));
    photograph("company-52-topped-up");
}

TEST_F(Company, TheyKeepStalls) {
    otherKeepsStall("便宜红药");
    tapCreature(wire->id);
    tap("QXStallVisit/小瓶红药水");
    tap("QXStallVisit/＋");
    photograph("company-60-visit");
    tap("QXStallVisit/购买");
    EXPECT_EQ(countIn(hero, redPotion), 22);
    EXPECT_EQ(silver(), 5000 - 14);
    otherAsks(ID_COMMAND_Trade_Stall_C_Close);
    EXPECT_FALSE(isShown("QXStallVisit"));

    open("QXStall");
    tapItem(wolfPelt);
    tap("QXItemTip/上架");
    answer("40");
    tap("开张");
    otherAsks(ID_COMMAND_Trade_Stall_C_Buy, [&](auto& request) {
        request.set_dw_stallroleid(hero.id);
        request.set_n64_serial(serialIn(hero, wolfPelt));
        request.set_n64_unitprice(40);
        request.set_n_num(2);
    });
    EXPECT_TRUE(isShown("狼皮 ×2，一共收入 80"));
    photograph("company-61-stall");
    tap("QXStall/Close");
    EXPECT_TRUE(comesTo("青岚的小摊"));
    EXPECT_TRUE(isShown("QXStallNote/不能走动"));
    photograph("company-62-keeper");
    open("QXStall");
    EXPECT_FALSE(isShown("QXStallNote"));
    tap("QXStall/Close");
    tap("QXStallNote/收摊");
    EXPECT_FALSE(isShown("QXStallNote") || hero.states & sandbox::Player::keepingStall);
}

TEST_F(Company, OnlyTheWindowThatIsSeenTakesFromTheBag) {
    struct Taker {
        std::string name, arguments, caption;
    };
    const Taker shop{"QXShop", "2001," + std::to_string(native(2001).id) + "', 'open", "卖出"};
    const Taker takers[] = {
        shop,  // each takes the place of the one before
        {"QXTrade", "墨竹", "放入交易"},
        {"QXStorage", "", "存入"},
        {"QXMarket", "", "寄售"},
        {"QXLetter", "", "附上"},
        {"QXStall", "", "上架"},
        {"QXStorage", "", "存入"},
        shop,
    };
    auto run = [](const std::string& script) { LuaControl::GetInstance()->DoLuaDataInfo(script); };
    auto isOffered = [&](const std::string& caption) {
        run("Kit.close('QXItemTip')");
        tapItem(wolfPelt);
        return isShown("QXItemTip/" + caption);
    };
    for (const auto& [name, arguments, caption] : takers) {
        run("Kit.open('" + name + "', '" + arguments + "')");
        react();
        EXPECT_TRUE(isOffered(caption)) << name;
        for (const Taker& other : takers) EXPECT_EQ(isShown(other.name), other.name == name);
    }
    run("Kit.open('QXRole')");
    EXPECT_TRUE(isOffered("丢弃")) << "the shop is hidden";
    run("Kit.close('QXRole')");
    EXPECT_TRUE(isOffered("卖出"));
    run("Kit.close('QXItemTip')");
    tap("QXShop/Close");
    EXPECT_FALSE(isShown("QXBag"));
}

TEST_F(Company, HeWearsATitleAndReadsTheRanking) {
    gainExperience(hero, 100);
    play(3);
    open("QXRank");
    EXPECT_EQ(listedIn("QXRank"), (Players{&hero, &companion(), &other()}));
    EXPECT_TRUE(isShown("你排在第 2 名"));
    photograph("company-70-ranking");
    tap("道士");
    EXPECT_EQ(listedIn("QXRank"), Players{&other()});
    tap("QXRank/Close");

    strike('c');
    tap("QXRole/称号");
    tap("QXTitles/佩戴");
    EXPECT_EQ(hero.wornTitle, 1);
    EXPECT_TRUE(isShown("佩戴中"));
    photograph("company-71-titles");
    tap("摘下");
    EXPECT_EQ(hero.wornTitle, 0);
}

TEST_F(Company, AnImpostorIsKnownByHisNameAndReachedByIt) {
    other().name = companion().name + "\u200B";
    otherSays(SEND_CHANNEL_NEAR, "我是白露");
    EXPECT_TRUE(isShown("白露\uFFFD"));
    photograph("company-80-impostor");
    EXPECT_EQ(ChatMgr::getInstance().GetPlayerIDWithName("白露"), companion().id);
    const size_t mails = companion().mails.size();
    for (const char* name : {"白露", "白露\uFFFD"}) {
        LuaControl::GetInstance()->DoLuaDataInfo("QX_SYS.Email_Send('0', '', '" + std::string(name) +
                                                 "', '还你', 0, 20, '0')");
        react();
    }
    EXPECT_EQ(companion().mails.size(), mails + 1);
    EXPECT_EQ(other().mails.back().silver, 20);
}

class HostileCompany : public Company,
                       public testing::WithParamInterface<std::pair<std::string, std::string>> {
protected:
    // Real servers would refuse some of these as a name.
    void SetUp() override {
        WirePlayer stranger(servers.port(), [this] { servers.step(0.05); });
        stranger.enter("墨竹");
        sandbox::Player& role = *servers.realm().findPlayer(stranger.id);
        throwOut(role);
        role.name = text;
        Company::SetUp();
    }

    // Every text of a window lies within its frame. What scrolls may go on below.
    void expectInOrder(const std::string& window) {
        react();
        const engine::Node* frame = find(window + "/Frame");
        ASSERT_TRUE(frame) << window;
        const float left = frame->toWorld({}).x,
                    right = frame->toWorld(engine::Vec2(frame->getContentSize())).x;
        std::function<void(const engine::Node&)> check = [&](const engine::Node& node) {
            if (!node.isVisible()) return;
            if (const auto* label = dynamic_cast<const engine::Label*>(&node)) {
                const std::string text = label->getString();
                EXPECT_GE(node.toWorld({}).x, left) << window << ": " << text;
                EXPECT_LE(node.toWorld(engine::Vec2(node.getContentSize())).x, right)
                    << window << ": " << text;
                EXPECT_EQ(text.find('\n'), text.npos) << window << ": " << text;
            }
            for (const auto& child : node.getChildren()) check(*child);
        };
        check(*frame);
        photograph("hostile-" + GetParam().first + "-" + window);
    }

    const std::string text = "坏" + GetParam().second;
};

TEST_P(HostileCompany, WhatAnotherWritesStaysText) {
    const std::string overHisHead = RoleManager::getInstance().findRole(wire->id)->getNameUtf8();
    EXPECT_TRUE(overHisHead.size() < 100 && overHisHead.find_first_of("<\n") == overHisHead.npos);
    otherSays(SEND_CHANNEL_NEAR, text);
    otherInvitesToTeam();
    expectInOrder("QXInvitation");
    tap("QXInvitation/同意");
    expectInOrder("QXTeamFrames");
    otherAsksForFriendship();
    tap("QXInvitation/同意");
    otherFoundsAndInvites(text);
    tap("QXInvitation/同意");
    otherAsks(ID_COMMAND_GUILD_C_ChangeTenet, [&](auto& request) { request.set_w_tenet(text); });
    otherWrites(text);

    for (auto [key, window, tapped] : {std::tuple{'t', "QXTeam", ""},
                                       {'f', "QXFriends", ""},
                                       {'g', "QXGuild", "Sheet/坏"},
                                       {'l', "QXMail", "QXMail/来自坏"}}) {
        strike(key);
        if (*tapped) tap(tapped);
        EXPECT_TRUE(isShown(std::string(window) + "/坏"));
        expectInOrder(window);
        strike(key);
    }
    otherSays(SEND_CHANNEL_NEAR, text);
    tap("QXTeamFrames/Mate");
    expectInOrder("QXPlayerMenu");
    tap("QXPlayerMenu/删除好友");
    expectInOrder("QXQuestion");
    tap("QXQuestion/坏");
    tap("QXQuestion/取消");
    tap("QXTeamFrames/Mate");
    tap("QXPlayerMenu/查看");
    expectInOrder("QXPlayerLook");
    tap("QXPlayerLook/Close");
    otherAsksToTrade();
    tap("QXInvitation/同意");
    expectInOrder("QXTrade");
    tap("QXTrade/Close");
    otherKeepsStall(text);
    tapCreature(wire->id);
    expectInOrder("QXStallVisit");
    expectInOrder("QXTarget");
    EXPECT_TRUE(hero.team && hero.link) << "no link of his has run";
}

INSTANTIATE_TEST_SUITE_P(
    , HostileCompany,
    testing::Values(
        std::pair{"MarkUp",
                  "<WordColour=#FF0000><TouchText;Name=坏;LuaEvent=QX_SYS.Team_TeamLeave;></n>%s\\n#001"},
        std::pair{"Broken", std::string("\xE4\xB8\n\n\r\t\0\xFF字\xF0\x9F", 13)},
        std::pair{"Endless", std::string(10000, 'W')}),
    [](const auto& info) { return info.param.first; });
