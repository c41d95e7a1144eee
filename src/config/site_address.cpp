/*
 * Builds login-site addresses and signs request values. Query values are percent-encoded, but the
 * path and the names go in as they are, so they must already be fit for an address.
 */
#include "config/site_address.h"

#include <cctype>

#include "base/codecs.h"
#include "base/day_time.h"
#include "base/deployment.h"
#include "base/md5.h"
#include "config/game_config.h"

static std::string encode(const std::string& value) {
    std::string encoded;
    for (const unsigned char byte : value) {
        // The test for ASCII keeps a locale from counting other bytes as letters, so UTF-8 text is
        // encoded byte by byte; a space becomes "%20".
        const bool isPlain =
            byte < 0x80 && (std::isalnum(byte) || byte == '-' || byte == '.' || byte == '_' || byte == '~');
        const std::string character(1, static_cast<char>(byte));
        encoded += isPlain ? character : "%" + base::toHex(character);
    }
    return encoded;
}

std::string config::siteAddress(const std::string& path, SiteQuery query) {
    std::string site = gameConfig::getInstance()->getLoginSite();
    std::string address = DayTime::trimRight(site, "/") + "/" + path;
    // Only the first pair follows a "?", the others an "&".
    char separator = '?';
    for (const auto& [key, value] : query) {
        address += std::exchange(separator, '&') + std::string(key) + "=" + encode(value);
    }
    return address;
}

std::string config::siteSignature(const std::string& values) {
    return c_md5_creator().make((values + base::deployment().webSignToken).c_str());
}
