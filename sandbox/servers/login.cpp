// The login server: accounts, and the roles that they choose from.
#include <fstream>
#include <iomanip>

#include "base/date_time.h"
#include "base/md5.h"
#include "proto/game.pb.h"
#include "proto/login_message_defind.pb.h"
#include "sandbox/servers/rules.h"

namespace sandbox {

namespace {

constexpr const char* digestOfSecret = "43f1fec870b226ffb5fdb0b9a1d6bfee";  // with the sandbox's salt
constexpr size_t mostRoles = 3;

// What the client sends is as good as the password, so the server keeps only a digest of that.
std::string seal(const std::string& digest) {
    return c_md5_creator().make(digest.c_str());
}

std::vector<Player*> rolesOf(const Account& account, bool deleted) {
    std::vector<Player*> roles = account.roles;
    std::erase_if(roles, [deleted](Player* role) { return role->isDeleted != deleted; });
    return roles;
}

Player* findRole(const Client& client, int64_t id, bool deleted = false) {
    if (!client.account) return nullptr;
    for (Player* role : rolesOf(*client.account, deleted)) {
        if (role->id == id) return role;
    }
    return nullptr;
}

void describe(const Player& role, st_SimRole* out) {
    out->set_dw_roleid(role.id);
    out->set_w_rolename(role.name);
    out->set_by_level(role.level);
    out->set_e_classtype(role.profession);
    out->set_dw_mapid(role.map->id);
    describeLooks(role, out->mutable_s_avatar(), out->mutable_s_avatarequip());
}

void sendRoles(Client& client) {
    if (!client.account) return;
    client.send(ID_COMMAND_AllRoleInfo, [&](auto& list) {
        for (Player* role : rolesOf(*client.account, false)) describe(*role, list.add_s_roleinfo());
        list.set_n_num(list.s_roleinfo_size());
    });
}

// Accounts.

// An account is played from one device: the latest login wins.
void dismissOthers(const Client& newcomer, const Account& account) {
    for (Client& client : newcomer.realm.clients) {
        if (&client != &newcomer && client.account == &account && !client.player) client.close();
    }
    for (Player* role : account.roles) throwOut(*role);
}

void noteDevice(Client& client, const game::SIC_send_ip_machineID& request) {
    client.device = request.sz_machineid();
}

// After a lost connection the login alone tells the device, and on the way back from the world the message
// before it.
void logIn(Client& client, const login::C2L_BeginLogin& request) {
    enum { admitted = 0, wrongPassword = -1, unknownAccount = 1, unproven = 24, minor = 25, banned = 121 };
    if (request.has_str_uuid()) client.device = request.str_uuid();
    const std::string& name = request.str_username();
    if (name == "silent") return;
    const auto found = client.realm.accounts.find(name);
    const int error = found == client.realm.accounts.end()                      ? unknownAccount
                      : found->second.digest != seal(request.str_psword())      ? wrongPassword
                      : name == "minor"                                         ? minor
                      : name == "unproven" && !client.realm.site.isProven(name) ? unproven
                                                                                : admitted;
    client.send(ID_COMMAND_PROOFRESULT, [&](auto& result) {
        result.set_error_code(error);
        if (error == admitted || error == unproven) result.set_account_id(found->second.id);
    });
    if (error != admitted) return;
    if (name == "banned")
        return client.send(ID_COMMAND_AllRoleInfo, [](auto& list) { list.set_dw_error(banned); });

    dismissOthers(client, found->second);
    client.account = &found->second;
    client.send(ID_COMMAND_ServerTime, [](auto& time) { time.set_dw_time(GetCurrentDWORDTime()); });
    if (name == LoginSite::accountOfPhone) {
        client.send(ID_COMMAND_RET_BIND_PHONE, [&](auto& bound) {
            bound.set_account_id(client.account->id);
            bound.set_phone_number(LoginSite::phone);
        });
    }
    sendRoles(client);
}

void keepAccounts(const Realm& realm) {
    if (realm.accountsFile.empty()) return;
    std::ofstream file(realm.accountsFile);
    for (const auto& [name, account] : realm.accounts)
        file << std::quoted(name) << ' ' << std::quoted(account.digest) << '\n';
}

void registerAccount(Client& client, const login::C2L_RegistAccountMsg& request) {
    constexpr int nameTaken = 23;
    const bool isTaken = client.realm.accounts.contains(request.account_name());
    if (!isTaken) addAccount(client.realm, request.account_name(), request.password());
    keepAccounts(client.realm);
    client.send(ID_COMMAND_RegistResult, [&](auto& result) { result.set_dw_error(isTaken ? nameTaken : 0); });
}

// A request without a password asks for the code, and is answered only when it is refused.
void changePassword(Client& client, const game::SIC_modify_account_passw_ask& request) {
    enum { changed, wrongCode = 2, unknownAccount, noPhone };
    const auto found = client.realm.accounts.find(request.account_name());
    const int error = found == client.realm.accounts.end()        ? unknownAccount
                      : found->first != LoginSite::accountOfPhone ? noPhone
                      : request.ver_code() != LoginSite::code     ? wrongCode
                                                                  : changed;
    if (request.pass_word().empty() && error < unknownAccount) return;
    if (error == changed) found->second.digest = seal(request.pass_word());
    keepAccounts(client.realm);
    client.send(ID_COMMAND_MODFIY_ACCOUNT_PASSW_RET, [&](auto& result) { result.set_error_(error); });
}

// Roles.

void makeRole(Client& client, const login::SIC_BeginCreateRole& request) {
    enum { made, nameTaken, nameForbidden, tooMany = 10 };
    if (!client.account) return;
    const std::string& name = request.w_rolename();
    const auto& players = client.realm.players;
    const bool isTaken =
        std::any_of(players.begin(), players.end(), [&](auto& other) { return other.name == name; });
    const int error = isTaken                                                  ? nameTaken
                      : name.empty() || name.find("管理") != std::string::npos ? nameForbidden
                      : rolesOf(*client.account, false).size() >= mostRoles    ? tooMany
                                                                               : made;
    client.send(ID_COMMAND_CreateRoleResult, [&](auto& result) {
        result.set_dw_error(error);
        if (error != made) return;
        Player& role = createRole(client.realm, name, request.e_classtype(), request.s_roleatt().dw_sex());
        client.account->roles.push_back(&role);
        describe(role, result.mutable_s_simroleinfo());
    });
}

void deleteRole(Client& client, const login::SIC_DeleteRole& request) {
    constexpr int highestLevel = 20, tooExperienced = 70;
    Player* role = findRole(client, request.dw_roleid());
    if (!role) return;
    role->isDeleted = role->level <= highestLevel;
    client.send(ID_COMMAND_DeleteRoleResult, [&](auto& result) {
        result.set_dw_error(role->isDeleted ? 0 : tooExperienced);
        result.set_dw_roleid(role->id);
    });
}

void listDeleted(Client& client) {
    if (!client.account) return;
    client.send(ID_COMMAND_S2C_Deleted_Result, [&](auto& list) {
        for (Player* role : rolesOf(*client.account, true)) {
            auto* entry = list.add_s_deleteroleinfo();
            entry->set_u_role_id(role->id);
            entry->set_n_level(role->level);
            entry->set_s_name(role->name);
        }
    });
}

void regainRole(Client& client, const login::C2S_SaveThisRoleMsg& request) {
    constexpr int noSuchRole = 1;
    Player* role = findRole(client, request.u_role_id(), true);
    if (!role)
        return client.send(ID_COMMAND_S2C_SaveThisRole_Result,
                           [](auto& result) { result.set_ierror(noSuchRole); });
    role->isDeleted = rolesOf(*client.account, false).size() >= mostRoles;
    client.send(ID_COMMAND_S2C_SaveThisRole_Result,
                [&](auto& result) { result.set_ierror(role->isDeleted ? -1 : 0); });
    if (!role->isDeleted) sendRoles(client);
}

void chooseRole(Client& client, const login::SIC_SelectRole& request) {
    enum { chosen, noSuchRole, noSuchMap };
    Player* role = findRole(client, request.dw_selectroleid());
    const bool isMap = client.realm.lore.maps.contains(static_cast<int>(request.dw_map_id()));
    const int error = !role ? noSuchRole : !isMap ? noSuchMap : chosen;
    if (!error) expect(*role, client.device);
    client.send(ID_COMMAND_SelectRoleResult, [&](auto& result) {
        result.set_dw_error(error);
        result.set_dw_roleid(request.dw_selectroleid());
        result.set_sz_ip("127.0.0.1");
        result.set_dw_port(client.realm.port);
    });
}

}  // namespace

Account& addAccount(Realm& realm, const std::string& name, const std::string& digest) {
    const auto id = static_cast<uint32_t>(1001 + realm.accounts.size());
    Account& account = realm.accounts.try_emplace(name, Account{id, "", {}}).first->second;
    account.digest = seal(digest);
    return account;
}

void addLoginRules(Realm& realm) {
    for (const char* name : {"guest", "banned", "full", "silent", "unproven", "minor"})
        addAccount(realm, name, digestOfSecret);
    std::ifstream file(realm.accountsFile);
    for (std::string name, digest; file >> std::quoted(name) >> std::quoted(digest);)
        addAccount(realm, name, "").digest = digest;

    realm.on(ID_COMMAND_SEND_IP_MACHINEID, noteDevice);
    realm.on(ID_COMMAND_BeginLogin, logIn);
    realm.on(ID_COMMAND_REGISTACCOUNT, registerAccount);
    realm.on(ID_COMMAND_MODFIY_ACCOUNT_PASSW_ASK, changePassword);
    realm.on(ID_COMMAND_GetAllRole, sendRoles);
    realm.on(ID_COMMAND_BeginCreateRole, makeRole);
    realm.on(ID_COMMAND_DeleteRole, deleteRole);
    realm.on(ID_COMMAND_C2S_Deleted_Ask, listDeleted);
    realm.on(ID_COMMAND_C2S_SaveThisRole, regainRole);
    realm.on(ID_COMMAND_SelectRole, chooseRole);
}

}  // namespace sandbox
