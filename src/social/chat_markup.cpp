#include "social/chat_markup.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <optional>

#include "base/player_text.h"
#include "base/text.h"
#include "engine/log.h"
#include "map/map_manager.h"
#include "widgets/texts/link_code.h"
#include "widgets/texts/rich_markup.h"

namespace chat {

namespace {

using widgets::readNumber;

constexpr int mostItems = 3, mostLinks = 1;  // in one line
constexpr int smallestLinkFont = 12, largestLinkFont = 32;

// A link to a place or a team, written anew from where it leads. The sender's caption is not used: it could
// be invisible, as wide as the screen, or name another place. Nothing for any other link.
std::optional<std::string> rewriteLink(const std::string& code) {
    std::map<std::string, std::string> entries = {{"Colour2", "#ffffff"}, {"Size", ""},     {"Name", ""},
                                                  {"Type", ""},           {"ShowType", ""}, {"Pos", ""},
                                                  {"LeaderID", ""}};
    for (const std::string& entry : base::split(code, ";")) {
        const size_t sign = entry.find('=');
        const auto known = entries.find(entry.substr(0, sign));
        if (sign == std::string::npos || known == entries.end()) return std::nullopt;
        known->second = entry.substr(sign + 1);
    }
    const int type = readNumber(entries["Type"]);
    const int size = std::clamp(readNumber(entries["Size"]), smallestLinkFont, largestLinkFont);
    if (type == LinkCode::joinTeam)
        return teamLink(entries["Colour2"], size, std::strtoll(entries["LeaderID"].c_str(), nullptr, 10));
    const std::vector<std::string> place = base::split(entries["Pos"], ",");
    if (type != LinkCode::goToPlace || place.size() != 3) return std::nullopt;
    return placeLink(entries["Colour2"], size, readNumber(place[0]), readNumber(place[1]),
                     readNumber(place[2]));
}

// Decides on the tags of one line, from left to right.
class TagFilter {
public:
    explicit TagFilter(const std::vector<std::string>& faces) : m_faces(faces) {}

    // Takes what stands between "<" and ">". Answers the whole tag to keep, or nothing.
    std::optional<std::string> keep(const std::string& tag) {
        constexpr std::string_view link = "TouchText;";
        if (!tag.starts_with(link)) return allows(tag) ? std::optional("<" + tag + ">") : std::nullopt;
        const std::optional<std::string> rewritten = rewriteLink(tag.substr(link.size()));
        return rewritten && ++m_links <= mostLinks ? rewritten : std::nullopt;
    }

private:
    bool allows(const std::string& tag) {
        constexpr std::string_view picture = "Image=";
        if (tag.starts_with("Equip=")) return ++m_items <= mostItems;
        if (tag.starts_with(picture)) return std::ranges::count(m_faces, tag.substr(picture.size())) > 0;
        return tag.starts_with("WordColour=#");
    }

    const std::vector<std::string>& m_faces;
    int m_items = 0, m_links = 0;
};

std::string plainLine(std::string_view text) {
    std::string plain = base::plainText(text, mostBytes);
    std::replace(plain.begin(), plain.end(), '\n', ' ');
    return plain;
}

}  // namespace

// The colour is cleaned like a title, so that it can't end the link or add an entry to it.
std::string placeLink(const std::string& color, int fontSize, int mapId, int x, int y) {
    const std::string mapName = MapManager::getInstance().getMapName(mapId);
    return engine::format("<TouchText;Colour2=%s;Size=%d;Name=%s %d,%d;Type=1;ShowType=1;Pos=%d,%d,%d;>",
                          base::plainTitle(color).c_str(), fontSize, mapName.c_str(), x, y, mapId, x, y);
}

std::string teamLink(const std::string& color, int fontSize, int64_t leaderId) {
    return engine::format(
        "<TouchText;Colour2=%s;Size=%d;Name=点击此处申请入队;Type=7;ShowType=0;LeaderID=%lld;>",
        base::plainTitle(color).c_str(), fontSize, static_cast<long long>(leaderId));
}

std::string keepPlayersMarkup(std::string_view words, const std::vector<std::string>& faces) {
    words = words.substr(0, mostBytes);
    std::string kept;
    TagFilter filter(faces);
    for (size_t end = words.find('>'); end != words.npos; end = words.find('>')) {
        const size_t start = words.rfind('<', end);
        const std::optional<std::string> allowed =
            start == words.npos ? std::nullopt
                                : filter.keep(plainLine(words.substr(start + 1, end - start - 1)));
        kept += allowed ? plainLine(words.substr(0, start)) + *allowed : plainLine(words.substr(0, end + 1));
        words.remove_prefix(end + 1);
    }
    return kept + plainLine(words);
}

}  // namespace chat
