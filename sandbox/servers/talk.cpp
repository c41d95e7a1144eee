// Talking to the people of the village: a greeting, and links to what they offer.
#include "engine/log.h"
#include "proto/Game_Other.pb.h"
#include "proto/game.pb.h"
#include "sandbox/servers/rules.h"

namespace sandbox {

namespace {

constexpr const char* talkWindow = "QXNpcTalk";

void openShop(Player& player, const Native& npc) {
    callWindow(player, "QXShop", "open",
               engine::format("%d,%lld", npc.type->AnimaterId, static_cast<long long>(npc.id)));
}

void openStorage(Player& player, const Native&) {
    player.send(ID_COMMAND_Other_OpenStore);
}

void openMarket(Player& player, const Native&) {
    callWindow(player, "QXMarket", "open");
}

void openGuilds(Player& player, const Native&) {
    callWindow(player, "QXGuild", "open");
}

void cure(Player& player, const Native&) {
    heal(player, player, player.attributes[Attribute::maxHp]);
}

struct Service {
    const char* function;
    const char* caption;
    bool needsShop;  // those without a shop offer the others
    void (*serve)(Player&, const Native&);
};

constexpr Service services[] = {
    {"shop", "看看货物", true, openShop},
    {"storage", "打开仓库", false, openStorage},
    {"market", "逛逛寄售行", false, openMarket},
    {"guild", "打听帮会", false, openGuilds},
    {"cure", "疗伤", false, cure},
};

bool offers(const Native& npc, const Service& service) {
    return service.needsShop == (npc.realm.lore.shops.Get(npc.type->funid) != nullptr);
}

// The layout's texts can't hold ",", "]" or "}".
void greet(Player& player, const SIC_Other_LuaNPC& request) {
    Creature* named = player.realm.find(request.dw_npcid());
    if (named && named->kind == Creature::gatherable) return gather(player, static_cast<Native&>(*named));
    const Native* npc = npcNear(player, request.dw_npcid());
    // A script may not know the type.
    const int type = request.dw_npctypeid();
    if (!npc || (type != 0 && type != npc->type->AnimaterId)) return tell(player, "离得太远了。");
    std::string text = npc->type->Context.empty() ? "这位少侠，有什么可以效劳的？" : npc->type->Context;
    for (const Service& service : services) {
        if (!offers(*npc, service)) continue;
        text +=
            engine::format("</n></n><TouchText;Colour2=#8FE0C8;Size=22;Name=%s;NpcTouchLua=village|%s|%lld;>",
                           service.caption, service.function, static_cast<long long>(npc->id));
    }
    callWindow(player, talkWindow, "open",
               npc->name + "#NPCTalkUI={[ListFrame=28,72,384,300,40,0][RichText=22,#F3EAD5,376,0,0,0,0," +
                   text + "]}");
}

// A link's parameter names who was talked to. Its remark does so only when the client itself began the talk.
void choose(Player& player, const SI_Other_LuaMessage& request) {
    constexpr int fromLink = 1;
    const bool isLink = request.str_filename() == "village.lua" && request.command_type() == fromLink;
    const Native* npc = isLink ? npcNear(player, std::atoll(request.str_parameter().c_str())) : nullptr;
    for (const Service& service : services) {
        if (!npc || request.str_funname() != service.function || !offers(*npc, service)) continue;
        callWindow(player, talkWindow, "close");
        return service.serve(player, *npc);
    }
    tell(player, "没有人回应。");
}

// Calls the function behind the answers to all that the client has sent before.
void sendBack(Player& player, const SI_Other_LuaMessage& request) {
    player.send(ID_COMMAND_Other_C_LuaMessage, [&](auto& call) {
        call.set_str_funname(request.str_funname());
        call.set_str_parameter(request.str_parameter());
    });
}

// The client fights by itself only when the server says so.
void callScript(Player& player, const SI_Other_LuaMessage& request) {
    if (request.str_filename() == "echo") return sendBack(player, request);
    if (request.str_filename() != "autoplay") return choose(player, request);
    const bool starts = request.str_funname() == "start";
    if (starts) dismount(player);  // a rider can cast no skill
    player.send(ID_COMMAND_START_AUTO_RUN, [&](auto& order) { order.set_start_(starts); });
}

}  // namespace

const Native* npcNear(Player& player, int64_t id) {
    constexpr int reach = 13;  // a step more than row 38 of the table Miscellaneous lets the client ask from
    const Creature* npc = player.realm.find(id);
    return npc && npc->kind == Creature::npc && player.isNear(*npc, reach) ? static_cast<const Native*>(npc)
                                                                           : nullptr;
}

void addTalkRules(Realm& realm) {
    realm.on(ID_COMMAND_Other_C_LuaNPC, greet);
    realm.on(ID_COMMAND_Other_C_LuaMessage, callScript);
}

}  // namespace sandbox
