// The mark-up of coloured, linked and illustrated texts: plain text between tags, such as
// "<WordColour=#FF0000>Danger</n><Image=6000100104>". What is no tag shows as it is written.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/geometry.h"

namespace widgets {

enum class RichTag {
    text,
    link,           // "<TouchText;...>", underlined
    bracketLink,    // "<2TouchText;...>", in brackets
    word,           // "<(...>", never broken
    item,           // slots, with the code of an item
    equip,          //
    hitPoints,      // what the player has, and what there could be
    magicPoints,    //
    experience,     //
    textColor,      // "#RRGGBB"
    backColor,      // the same, or "0" for none
    fontSize,       //
    pictureAnchor,  // "x,y"
    picture,        // described below
    lineBreak,
};

struct RichPiece {
    RichTag tag;
    std::string text;  // the text to show, a link's whole code, or the tag's parameter

    bool operator==(const RichPiece&) const = default;
};
std::vector<RichPiece> readMarkup(const std::string& markup);
bool hasMarkup(const std::string& text);  // the beginning of a tag, anywhere

// A piece of what "<Image=" describes: "6000100104", or with more pieces on top of the first one
// "16000100143,200,60|Text=Hello,18,FFFFFF,10,30|Image=6000100104,150,30".
struct RichPicture {
    enum Kind { picture, frame, caption } kind;
    std::string text;  // the id of the picture, or the caption
    engine::Size size{};
    engine::Vec2 position{};
    int fontSize = 0;
    engine::Color3 color = engine::white;
    int order = 0;
};
std::vector<RichPicture> readPictures(const std::string& description);  // empty when it makes no sense

// Numbers, as lenient as the mark-up: what is none reads as 0.
int readNumber(const std::string& text);
// Answers nothing for a size that must be a mistake: none at all, or as large as the screen.
std::optional<int> readFontSize(const std::string& text);
std::optional<engine::Vec2> readAnchor(const std::string& text);
engine::Color3 readColor(const std::string& text);  // "#RRGGBB"; black when it is something else

}  // namespace widgets
