/*
 * Joins the rules of all subjects to one realm and runs it in steps. Each step takes in new
 * clients, answers what they have sent, lets time pass, answers again and then drops those who are
 * gone.
 */
#include "sandbox/servers/servers.h"

#include "sandbox/servers/rules.h"

namespace sandbox {

Servers::Servers(const std::string& dataFolder, const Options& options)
    : m_port(options.port), m_realm(dataFolder) {
    // Asks the port itself, since the option may be 0.
    m_realm.port = port();
    m_realm.accountsFile = options.accountsFile;
    for (auto add :
         {addLoginRules,    addEntryRules,     addPlaceRules,  addFightRules, addMonsterRules,
          addBagRules,      addEquipmentRules, addLootRules,   addShopRules,  addMarketRules,
          addExchangeRules, addStallRules,     addTalkRules,   addChatRules,  addTeamRules,
          addFriendRules,   addMailRules,      addRenownRules, addGuildRules, addGuildRelationRules,
          addCompanion}) {
        add(m_realm);
    }
    addCrowd(m_realm, options.crowd);
}

void Servers::step(double seconds) {
    while (auto socket = m_port.accept()) m_realm.clients.emplace_back(m_realm, *socket);
    for (Client& client : m_realm.clients) serve(client);
    m_realm.advance(seconds);
    m_realm.clients.remove_if([this](Client& client) {
        serve(client);
        // The player must learn of the loss while his client still exists; remove_if destroys it
        // right after.
        if (!client.isOpen() && client.player) loseLink(*client.player);
        return !client.isOpen();
    });
}

// What a client said before it hung up still counts.
void Servers::serve(Client& client) {
    client.travel();
    while (auto message = client.hear()) {
        // The filter may be unset, and then everything reaches the rules.
        if (!admit || admit(client, *message)) m_realm.handle(client, *message);
    }
}

void Servers::cutAll() {
    for (Client& client : m_realm.clients) client.close();
}

}  // namespace sandbox
