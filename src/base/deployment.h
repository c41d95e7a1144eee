// What whoever runs the game chooses for this copy of the client: keys, salts, tokens and addresses.
// They stand in "deployment.ini", a file of the game data, and nowhere in the code.
#pragma once

#include <string>

namespace base {

struct Deployment {
    // Keys that the servers know too.
    std::string passwordSalt;     // follows every password before it is hashed
    std::string webSignToken;     // signs requests to the login site
    std::string rechargeSignKey;  // signs the top-up pages
    std::string agentReplyKey;    // deciphers the agent configuration
    std::string agentCacheKey;    // enciphers its copy on this device
    std::string scriptKey;        // for script_luac::DecryptExeFile; the game loads its scripts as plain text

    // Web addresses. Those that end in "/" stand before a path.
    std::string loginSiteAddress;  // when the agent configuration names none
    std::string agreementAddress;  // the site that holds the user agreement
    std::string rechargeAddress;   // the payment pages
    std::string shareAddress;      // what a player shares

    // Addresses for operations that the game doesn't call. It takes its hosts from the agent configuration.
    std::string resourceAddress;  // resource packages, ends in "/"
    std::string updateAddress;    // server list and private files, ends in "/"
    std::string intranetAddress;  // update address inside the company, ends in "/"
    std::string testListAddress;  // host of the server list for testers

    // Accounts and values for others.
    std::string weChatAppId;
    std::string weChatMerchantId;
    std::string clientIpAddress = "127.0.0.1";  // for the game log only; the client looks up none
};

// The file has lines of "name = value" with the names above, and comments after a leading "#".
// Read once, when first used, from any thread. A missing setting keeps its default, which is empty for all
// keys and web addresses. Tests and the sandbox put a file of their own among the game data before that.
const Deployment& deployment();
// That of the package alone. An update may have brought wrong keys, and what corrects them needs the right
// ones.
const Deployment& installedDeployment();

}  // namespace base
