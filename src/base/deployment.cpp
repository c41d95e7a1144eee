/*
 * Reads the settings of "deployment.ini" into a Deployment, in two layers. The packaged file is
 * parsed over the defaults of the struct, and the file that the search finds is parsed over a copy
 * of that result. Each layer is built at its first use and then stays unchanged until the process
 * ends, so callers may keep the references.
 */
#include "base/deployment.h"

#include <algorithm>
#include <sstream>

#include "engine/files.h"
#include "engine/log.h"

namespace base {

// Ties each name in the file to its member. A new member of Deployment needs a line here, or parse
// treats its setting as unknown.
static constexpr struct {
    const char* name;
    std::string Deployment::*field;
} settings[] = {
    {"passwordSalt", &Deployment::passwordSalt},         {"webSignToken", &Deployment::webSignToken},
    {"rechargeSignKey", &Deployment::rechargeSignKey},   {"agentReplyKey", &Deployment::agentReplyKey},
    {"agentCacheKey", &Deployment::agentCacheKey},       {"scriptKey", &Deployment::scriptKey},
    {"loginSiteAddress", &Deployment::loginSiteAddress}, {"agreementAddress", &Deployment::agreementAddress},
    {"resourceAddress", &Deployment::resourceAddress},   {"updateAddress", &Deployment::updateAddress},
    {"intranetAddress", &Deployment::intranetAddress},   {"testListAddress", &Deployment::testListAddress},
    {"rechargeAddress", &Deployment::rechargeAddress},   {"shareAddress", &Deployment::shareAddress},
    {"weChatAppId", &Deployment::weChatAppId},           {"weChatMerchantId", &Deployment::weChatMerchantId},
    {"clientIpAddress", &Deployment::clientIpAddress},
};

// The "\r" is among the blanks because std::getline leaves it at the end of lines from Windows.
static std::string withoutBlanks(const std::string& text) {
    size_t first = text.find_first_not_of(" \t\r");
    return first == std::string::npos ? "" : text.substr(first, text.find_last_not_of(" \t\r") - first + 1);
}

// What the text doesn't name stays as it is.
static Deployment parse(const std::string& text, Deployment deployment = {}) {
    std::istringstream lines(text);
    int number = 0;
    for (std::string line; std::getline(lines, line);) {
        ++number;
        line = withoutBlanks(line);
        // Only a leading "#" makes a comment; later in a line it belongs to the value.
        if (line.empty() || line[0] == '#') continue;
        size_t equals = line.find('=');  // the first one: keys and addresses may hold more
        // A line without "=" gets an empty name, which matches no setting and so ends up in the
        // log.
        std::string name = equals == std::string::npos ? "" : withoutBlanks(line.substr(0, equals));
        auto setting = std::find_if(std::begin(settings), std::end(settings),
                                    [&](const auto& known) { return name == known.name; });
        if (setting == std::end(settings)) {
            engine::log("deployment.ini: line %d is no setting", number);  // the line itself may hold a key
            continue;
        }
        // "scriptKey = a=b" stores "a=b". A name with nothing after the "=" empties the setting,
        // even one with a default, and of two lines with the same name the later one counts.
        deployment.*setting->field = withoutBlanks(line.substr(equals + 1));
    }
    return deployment;
}

const Deployment& installedDeployment() {
    // A local static is initialised once even when several threads arrive together.
    static const Deployment* instance = [] {
        const engine::Files& files = engine::Files::getInstance();
        return new Deployment(parse(files.readText(files.getPackagedPath() + "deployment.ini")));
    }();
    return *instance;
}

// An updated copy may hold only the lines that have changed.
const Deployment& deployment() {
    static const Deployment* instance = [] {
        const engine::Files& files = engine::Files::getInstance();
        if (!files.exists("deployment.ini")) engine::log("No deployment.ini: keys and addresses are empty");
        // The packaged values are the starting point, so a found file with a single line changes
        // that one setting and keeps the rest.
        return new Deployment(parse(files.readText("deployment.ini"), installedDeployment()));
    }();
    return *instance;
}

}  // namespace base
