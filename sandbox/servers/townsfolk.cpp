// The players that the sandbox plays itself. They hear what a client would hear, and answer with a client's
// requests: they stroll, chat, and say yes to teams, friendships and trades.
#include "base/chat_channel.h"
#include "proto/Game_Friend.pb.h"
#include "proto/Game_Team.pb.h"
#include "proto/Game_Trade.pb.h"
#include "proto/Game_guild.pb.h"
#include "proto/Game_word.pb.h"
#include "sandbox/servers/rules.h"

namespace sandbox {

namespace {

// Stands where a client's connection would, so the rules treat the player as one who can be
// reached. This one hears nothing and only walks. Its timers hold its address, so it must stay in
// place as long as the realm may still call them.
class Mind : public Link {
public:
    // Home is the cell where the player stands now, so he must be put in his place before his mind
    // is made.
    Mind(Player& player, int roaming)
        : m_player(player), m_home(player.cell), m_goal(player.cell), m_roaming(roaming) {
        player.link = this;
        player.isPresent = true;
        stroll();
    }
    void deliver(int, const std::string&) override {}

protected:
    Player& m_player;

private:
    // A few steps towards a place near home, then a rest.
    void stroll() {
        Realm& realm = m_player.realm;
        const ZVMapPoint before = m_player.cell;
        // Whoever trades or is dead stays where he is, which then counts as a rest like any other.
        if (!m_player.trade.partner && !m_player.isDead()) stepTowards(m_player, m_goal);
        // Not having moved means that the goal is reached, the way is blocked or walking wasn't
        // allowed. All three lead to a new goal, so nobody gets stuck. It is measured from home,
        // not from the present cell, which keeps strolls from drifting away.
        const bool rests = m_player.cell == before;
        if (rests)
            m_goal =
                m_home + ZVMapPoint(realm.random(-m_roaming, m_roaming), realm.random(-m_roaming, m_roaming));
        // Each call plans the next one, so the stroll goes on by itself. The 60. keeps the
        // division from dropping fractions of a second.
        realm.after(rests ? realm.random(2, 6) : 60. / stepsPerMinute, [this] { stroll(); });
    }

    ZVMapPoint m_home, m_goal;
    int m_roaming;
};

class Companion : public Mind {
public:
    explicit Companion(Player& player) : Mind(player, 4) {}

    void deliver(int command, const std::string& info) override {
        // Takes the message type from the command's own type, so that a reaction with the wrong
        // parameter doesn't compile. The info is parsed only for the command that matches; all
        // others are ignored.
        auto hears = [&]<class Command>(Command wanted,
                                        void (Companion::*react)(const typename Command::Received&)) {
            if (command == wanted) (this->*react)(read<typename Command::Received>(info));
        };
        hears(ID_COMMAND_WORD_RoleChar, &Companion::chat);
        hears(ID_COMMAND_Team_InviteYouJoin, &Companion::joinTeam);
        hears(ID_COMMAND_FRIEND_MakeFriendRequest, &Companion::befriend);
        hears(ID_COMMAND_GUILD_MakeFriendRequest, &Companion::ally);
        hears(ID_COMMAND_Trade_Exchange_Request, &Companion::trade);
        hears(ID_COMMAND_Trade_Exchange_Lock, &Companion::closeTrade);
    }

private:
    // After a moment of thought; requests keep their order.
    template <class Command, class Fill = void (*)(typename Command::Sent&)>
    void ask(
        Command command, Fill fill = [](typename Command::Sent&) {}) {
        typename Command::Sent request;
        // The request is filled and turned into bytes now, so fill may refer to locals of its
        // caller. Only the bytes wait, and then go through handle() like a client's request, under
        // the same rules.
        fill(request);
        m_player.realm.after(0.6, [this, message = Envelope{command, bytesOf(request)}] {
            m_player.realm.handle(m_player, message);
        });
    }

    void chat(const SIS_WORD_RoleChar& line) {
        static constexpr const char* sayings[] = {"你好呀！过了东边的桥就是落叶林。",
                                                  "王掌柜的红药水很管用。", "林下石窟里黑得很，小心骷髅。",
                                                  "我们青云会正在招人。"};
        // She hears her own lines too, and would otherwise answer herself without end.
        if (static_cast<int64_t>(line.dw_srcroleid()) == m_player.id) return;
        // Goes through the four sayings in turn; the fifth answer is the first one again.
        const char* saying = sayings[m_said++ % std::size(sayings)];
        ask(ID_COMMAND_WORD_C_RoleRoleChat, [&](auto& reply) {
            reply.set_by_channel(line.by_channel());
            if (line.by_channel() == SEND_CHANNEL_PRIVATE) reply.set_dw_destroleid(line.dw_srcroleid());
            reply.set_w_info("(Lv:" + std::to_string(m_player.level) + ")[|]" + saying);
        });
    }

    void joinTeam(const SIS_Team_InviteYouJoin& invitation) {
        ask(ID_COMMAND_Team_C_InviteReply, [&](auto& reply) {
            reply.set_dw_leaderid(invitation.dw_leaderid());
            reply.set_b_agree(true);
        });
    }

    void befriend(const CIS_Friend_MakeFriendRequest& question) {
        ask(ID_COMMAND_FRIEND_C_MakeAnswer, [&](auto& reply) {
            reply.set_dw_scrid(question.dw_scrid());
            reply.set_b_agreed(true);
        });
    }

    void ally(const SIS_GUILD_MakeFriendRequest& proposal) {
        ask(ID_COMMAND_GUILD_C_MakeAnswer, [&](auto& reply) {
            reply.set_guild_id(proposal.guild_id());
            reply.set_b_agree(true);
        });
    }

    // She gives a ruby for anything.
    void trade(const SIS_Trade_Exchange_Request& invitation) {
        Realm& realm = m_player.realm;
        // Makes room for the ruby and drops what earlier trades brought in. What she wears is in
        // another container and stays.
        std::erase_if(m_player.items, [](const auto& entry) { return containerOf(entry.second) == bag; });
        const Item ruby = makeItem(realm, realm.lore.itemNamed("ruby"));
        give(m_player, ruby);
        ask(ID_COMMAND_Trade_Exchange_C_ResponseRequest,
            [&](auto& reply) { reply.set_dw_dstid(invitation.dw_srcid()); });
        // Has to follow the acceptance, as there is no trade to add to before it. The serial ties
        // the offer to the ruby just given.
        ask(ID_COMMAND_Trade_Exchange_C_AddItem, [&](auto& offer) {
            offer.set_n64_serial(serialOf(ruby));
            offer.set_dw_num(1);
        });
    }

    void closeTrade(const SIS_Trade_Exchange_Lock& lock) {
        // She waits for the other side's lock; the news of her own must not set off a second
        // round.
        if (static_cast<int64_t>(lock.dw_srcid()) == m_player.id) return;
        ask(ID_COMMAND_Trade_Exchange_C_Lock);
        ask(ID_COMMAND_Trade_Exchange_C_Finish);
    }

    size_t m_said = 0;
};

// Takes up the weapon that new roles carry in the first slot of their bags.
Player& createArmed(Realm& realm, const std::string& name, int profession, int sex, int level) {
    Player& player = createRole(realm, name, profession, sex);
    putAt(*itemAt(player, bag, 0), worn, weaponSlot);
    // Weapon and level come before the attributes are reckoned, and health is filled up last, when
    // its maximum is known.
    player.level = level;
    reckonAttributes(player);
    setVital(player, Attribute::hp, INT64_MAX);
    return player;
}

}  // namespace

void addCompanion(Realm& realm) {
    Player& player = createArmed(realm, "白露", Player::mage, 0, 3);
    // Must come before the Companion is made, which takes this cell as her home.
    player.cell = freeCellNear(realm, *player.map, player.cell + ZVMapPoint(3, -1));
    Guild& guild = foundGuild(player, "青云会");
    guild.takesEverybody = true;
    guild.tenet = "结伴同行，有难同当。";
    guild.board = "青云会欢迎每一位新来的朋友。";
    for (auto [name, silver] : {std::pair{"ruby", 900}, {"iron_armour", 2500}}) {
        st_jimai_item_price price;
        price.set_dwprice(silver);
        price.set_jimai_type(1);
        offerOnMarket(player, makeItem(realm, realm.lore.itemNamed(name)), price);
    }
    // The realm owns the mind; the pointer keeps its address the same when the list grows.
    realm.minds.push_back(std::make_unique<Companion>(player));
}

void addCrowd(Realm& realm, int count) {
    for (int i = 0; i < count; ++i) {
        // Varies the crowd by number alone, so each run gives the same people: for i = 10 the name
        // ends in 11, with profession 2, sex 0 and level 2.
        Player& player = createArmed(realm, "过客" + std::to_string(i + 1), 1 + i % 3, i % 2, 1 + i % 9);
        realm.minds.push_back(std::make_unique<Mind>(player, 9));
    }
}

}  // namespace sandbox
