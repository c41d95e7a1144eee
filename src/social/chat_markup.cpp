#include "social/chat_markup.h"

#include <algorithm>

#include "base/player_text.h"
#include "base/text.h"
#include "widgets/texts/link_code.h"
#include "widgets/texts/rich_markup.h"

namespace chat {

namespace {

constexpr int mostItems = 3;  // in one line
constexpr int largestLinkFont = 32;

bool isLinkEntry(const std::string& entry) {
    const size_t sign = entry.find('=');
    if (sign == std::string::npos) return false;
    const std::string key = entry.substr(0, sign), value = entry.substr(sign + 1);
    const int number = widgets::readNumber(value);
    if (key == "Type") return number == LinkCode::goToPlace || number == LinkCode::joinTeam;
    if (key == "Size") return number <= largestLinkFont;
    if (key == "Name") return value == base::plainName(value);
    return key == "Colour2" || key == "ShowType" || key == "Pos" || key == "LeaderID";
}

// `tag` is what stands between "<" and ">".
bool isHarmless(const std::string& tag, const std::vector<std::string>& faces) {
    constexpr std::string_view picture = "Image=", link = "TouchText;";
    if (tag.starts_with(picture))
        return std::count(faces.begin(), faces.end(), tag.substr(picture.size())) > 0;
    if (!tag.starts_with(link)) return tag.starts_with("WordColour=#");
    const std::vector<std::string> entries = base::split(tag.substr(link.size()), ";");
    return std::all_of(entries.begin(), entries.end(), isLinkEntry);
}

std::string plainLine(std::string_view text) {
    std::string plain = base::plainText(text, mostBytes);
    std::replace(plain.begin(), plain.end(), '\n', ' ');
    return plain;
}

}  // namespace

std::string keepPlayersMarkup(std::string_view words, const std::vector<std::string>& faces) {
    words = words.substr(0, mostBytes);
    std::string kept;
    int items = 0;
    for (size_t end = words.find('>'); end != words.npos; end = words.find('>')) {
        const size_t start = words.rfind('<', end);
        const std::string tag(start == words.npos ? "" : words.substr(start + 1, end - start - 1));
        const bool isAllowed = tag.starts_with("Equip=") ? ++items <= mostItems : isHarmless(tag, faces);
        if (isAllowed && tag == plainLine(tag)) {
            kept += plainLine(words.substr(0, start)) + "<" + tag + ">";
        } else {
            kept += plainLine(words.substr(0, end + 1));
        }
        words.remove_prefix(end + 1);
    }
    return kept + plainLine(words);
}

}  // namespace chat
