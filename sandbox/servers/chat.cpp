// Chat on all channels, the welcome, and a few commands for trying things out.
#include "base/chat_channel.h"
#include "base/fields.h"
#include "proto/Game_word.pb.h"
#include "proto/game.pb.h"
#include "sandbox/servers/rules.h"

namespace sandbox {

namespace {

// Sent to the speaker as they are, in dw_error of his own line.
enum ChatError { offline = 30, noCompany = 40 };

// Who hears a line, the speaker included; nobody on the channel of a team or guild that he doesn't have.
std::vector<Player*> listenersOf(Player& speaker, int channel) {
    if (channel == SEND_CHANNEL_TEAM) return speaker.team ? speaker.team->members : std::vector<Player*>();
    if (channel == SEND_CHANNEL_GUILD)
        return speaker.guild ? membersOf(*speaker.guild) : std::vector<Player*>();
    // Starts from everybody and strikes out who is too far away or on another map. A channel that
    // neither condition names strikes out nobody, so its lines reach the whole realm.
    std::vector<Player*> listeners = everybody(speaker.realm);
    std::erase_if(listeners, [&](Player* other) {
        return (channel == SEND_CHANNEL_NEAR && !speaker.isNear(*other, 20)) ||
               (channel == SEND_CHANNEL_MAP && other->map != speaker.map);
    });
    return listeners;
}

// Fills one message and uses it for every copy, changing it between sends, so the order of the
// steps decides who reads what.
void speak(Player& player, const SIC_WORD_RoleChat& request) {
    SIS_WORD_RoleChar line;
    line.set_dw_srcroleid(player.id);
    line.set_dw_destroleid(request.dw_destroleid());
    line.set_by_channel(request.by_channel());
    line.set_i_tag(request.n_tag());
    line.set_w_msg(request.w_info());
    line.set_w_name(player.name);
    if (request.by_channel() == SEND_CHANNEL_PRIVATE) {
        Player* other = player.realm.findPlayer(request.dw_destroleid());
        if (other && other->link) {
            other->send(ID_COMMAND_WORD_RoleChar, line);
            // The speaker's copy names the other one: when A whispers to B, B reads A's name and A
            // reads B's.
            line.set_w_name(other->name);
        } else {
            line.set_dw_error(offline);
        }
        return player.send(ID_COMMAND_WORD_RoleChar, line);
    }
    const std::vector<Player*> listeners = listenersOf(player, request.by_channel());
    sendToEach(listeners, ID_COMMAND_WORD_RoleChar, line);
    // Set after the line has gone out, so listeners don't get the error. It reaches the speaker
    // when nobody was there to hear him.
    line.set_dw_error(noCompany);
    if (listeners.empty()) player.send(ID_COMMAND_WORD_RoleChar, line);
}

void command(Player& player, const SIC_WORD_GMCommand& request) {
    Realm& realm = player.realm;
    base::Fields words(request.w_info(), " ");
    const std::string verb = words.text();
    const int number = words.number();
    // The number must be above 0 because earn would take a negative one as a payment.
    if (verb == "exp" && number > 0) return gainExperience(player, number);
    if (verb == "silver" && number > 0) return earn(player, Coin::silver, number);
    if (verb == "map" && realm.lore.maps.contains(number)) {
        return carry(player, realm.lore.maps.at(number), startOf(realm.lore.maps.at(number)));
    }
    if (verb == "item" && realm.lore.items.Get(number)) {
        if (!give(player, makeItem(realm, number))) tell(player, "背包已满。");
        return;
    }
    // Reached by an unknown verb, and by a known one whose number doesn't fit, such as a map that
    // isn't in the lore. A full bag has had its own answer above.
    tell(player, "命令：@exp 数量，@silver 数量，@item 物品编号，@map 地图编号");
}

void welcome(Player& player) {
    constexpr int runningLine = 3;
    player.send(ID_COMMAND_BROADCAST_MESSAGE, [&](auto& broadcast) {
        broadcast.mutable_message_()->set_pos_(runningLine);
        broadcast.mutable_message_()->set_times_(1);
        broadcast.mutable_message_()->set_content_("欢迎来到" + player.map->name + "。");
    });
}

}  // namespace

void addChatRules(Realm& realm) {
    realm.on(ID_COMMAND_WORD_C_RoleRoleChat, speak);
    realm.on(ID_COMMAND_WORD_C_GMCommand, command);
    // Fired by finishLoading in entry.cpp, after the player's view has been updated.
    realm.loaded.connect(welcome);
}

}  // namespace sandbox
