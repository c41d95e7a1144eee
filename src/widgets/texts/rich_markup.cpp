/*
 * Cuts a marked-up string into a flat list of tags and plain runs, and turns the parameters of
 * those tags into pictures, numbers, anchors and colours. The pieces that readMarkup gives keep
 * their parameters as text; readPictures, readFontSize, readAnchor and readColor read them in a
 * second step. No state is kept between calls. Input that makes no sense ends as plain text, 0, a
 * clamped value or an empty answer.
 */
#include "widgets/texts/rich_markup.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <string_view>

#include "base/pictures.h"
#include "base/text.h"

namespace widgets {

namespace {

// No prefix begins with another one, so the order of the rows doesn't matter: "<ImageAch=" and
// "<Image=" part at their seventh character.
struct {
    std::string_view prefix;
    RichTag tag;
} constexpr tags[] = {
    {"<TouchText;", RichTag::link},
    {"<2TouchText;", RichTag::bracketLink},
    {"<(", RichTag::word},
    {"<Item=", RichTag::item},
    {"<Equip=", RichTag::equip},
    {"<HP>", RichTag::hitPoints},
    {"<MP>", RichTag::magicPoints},
    {"<EXP>", RichTag::experience},
    {"<WordColour=", RichTag::textColor},
    {"<BackColor=", RichTag::backColor},
    {"<Size=", RichTag::fontSize},
    {"<ImageAch=", RichTag::pictureAnchor},
    {"<Image=", RichTag::picture},
    {"</n>", RichTag::lineBreak},
};

// What stands between a tag's beginning and its last character. That is the ">", or for a tag that nobody
// closed whatever comes last.
std::string parameterOf(std::string_view piece, size_t start) {
    // Stepping back over UTF-8 continuation bytes makes an unclosed tag lose a whole character
    // instead of a part of one. "<Size=18>" with start 6 gives "18"; for "<HP>" start 4 lies past
    // end 3, which gives an empty string.
    size_t end = piece.size() - 1;
    while (end > 0 && (piece[end] & 0xC0) == 0x80) --end;
    return std::string(start < end ? piece.substr(start, end - start) : "");
}

RichPiece readPiece(std::string_view piece) {
    for (const auto& [prefix, tag] : tags) {
        if (!piece.starts_with(prefix)) continue;
        const bool isLink = tag == RichTag::link || tag == RichTag::bracketLink;
        if (isLink) return {tag, std::string(piece)};
        // A word starts at 1 to keep its round bracket: "<(abc)>" gives "(abc)".
        return {tag, parameterOf(piece, tag == RichTag::word ? 1 : prefix.size())};
    }
    return {RichTag::text, std::string(piece)};
}

float readPlace(const std::string& text) {
    // strtof also accepts "inf" and "nan", which would spoil every position computed from them.
    const float value = std::strtof(text.c_str(), nullptr);
    return std::isfinite(value) ? value : 0;
}

std::vector<std::string> split(const std::string& text, const char* separator) {
    std::vector<std::string> pieces = base::split(text, separator);
    return pieces;
}

// A side of a stretched frame, limited to about the size of a screen.
float readLength(const std::string& text) {
    return static_cast<float>(std::clamp(readNumber(text), 0, 2000));
}

// The key says whether the picture is stretched as a frame, which has a size.
std::optional<RichPicture> readPicture(const std::string& key, const std::vector<std::string>& fields,
                                       bool isPlaced) {
    RichPicture picture{RichPicture::picture, ""};
    bool isFrame = false;
    GetPicID(key, picture.text, isFrame);
    size_t next = 1;
    if (isFrame) {
        if (fields.size() != (isPlaced ? 5 : 3)) return std::nullopt;
        picture.kind = RichPicture::frame;
        picture.size = {readLength(fields[1]), readLength(fields[2])};
        next = 3;
    } else if (isPlaced && fields.size() != 3) {
        return std::nullopt;
    }
    // The place comes after the key, or after both sides of a frame, so it begins at field 1 or 3.
    // The counts checked above guarantee that both fields exist.
    if (isPlaced) picture.position = {readPlace(fields[next]), readPlace(fields[next + 1])};
    return picture;
}

std::optional<RichPicture> readDecoration(const std::vector<std::string>& fields, int order) {
    if (fields.empty()) return std::nullopt;
    if (fields[0].starts_with("Image=")) return readPicture(fields[0].substr(6), fields, true);
    // A caption needs its text, size, colour, x and y, so one with a comma in its text has too
    // many fields and is dropped.
    if (!fields[0].starts_with("Text=") || fields.size() != 5) return std::nullopt;
    return RichPicture{.kind = RichPicture::caption,
                       .text = fields[0].substr(5),
                       .position = {readPlace(fields[3]), readPlace(fields[4])},
                       .fontSize = readFontSize(fields[1]).value_or(0),
                       .color = readColor("#" + fields[2]),
                       .order = order};
}

}  // namespace

std::vector<RichPiece> readMarkup(const std::string& markup) {
    std::vector<RichPiece> pieces;
    std::string_view rest = markup;
    while (!rest.empty()) {
        // Without a closing or a next bracket the end lies beyond the text, and the piece takes
        // all that is left. Each piece has at least one byte, so the loop ends. "Danger</n>" gives
        // "Danger", then "</n>".
        const size_t end = rest[0] == '<' ? rest.find('>') : rest.find('<') - 1;
        const std::string_view piece = rest.substr(0, end < rest.size() ? end + 1 : rest.size());
        pieces.push_back(readPiece(piece));
        rest.remove_prefix(piece.size());
    }
    return pieces;
}

bool hasMarkup(const std::string& text) {
    return std::any_of(std::begin(tags), std::end(tags),
                       [&](const auto& tag) { return text.find(tag.prefix) != std::string::npos; });
}

std::vector<RichPicture> readPictures(const std::string& description) {
    const std::vector<std::string> parts = split(description, "|");
    if (parts.empty()) return {};
    const std::vector<std::string> fields = split(parts[0], ",");
    const std::optional<RichPicture> main = readPicture(fields.empty() ? "" : fields[0], fields, false);
    // Without a readable first picture nothing is shown, while a bad decoration below is left out
    // alone.
    if (!main) return {};
    std::vector<RichPicture> pictures{*main};
    for (size_t i = 1; i < parts.size(); ++i) {
        const auto decoration = readDecoration(split(parts[i], ","), static_cast<int>(i));
        if (decoration) pictures.push_back(*decoration);
    }
    return pictures;
}

int readNumber(const std::string& text) {
    // Reads leading digits, so "18px" is 18. Clamping comes before the cast, so that a huge number
    // stays at the limit of an int instead of wrapping.
    return static_cast<int>(std::clamp(std::strtoll(text.c_str(), nullptr, 10), -2147483648LL, 2147483647LL));
}

std::optional<int> readFontSize(const std::string& text) {
    constexpr int largest = 200;
    const int size = readNumber(text);
    return size > 0 && size <= largest ? std::optional(size) : std::nullopt;
}

std::optional<engine::Vec2> readAnchor(const std::string& text) {
    const std::vector<std::string> fields = split(text, ",");
    if (fields.size() != 2) return std::nullopt;
    return engine::Vec2(std::clamp(readPlace(fields[0]), 0.f, 1.f),
                        std::clamp(readPlace(fields[1]), 0.f, 1.f));
}

engine::Color3 readColor(const std::string& text) {
    return ChangeDwordToColor(ChangeColorFormat(text));
}

}  // namespace widgets
