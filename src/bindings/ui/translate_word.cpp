#include "bindings/ui/translate_word.h"

#include <algorithm>
#include <string_view>

#include "social/chat_mgr.h"

namespace {

constexpr size_t codeLength = 4;

// The picture of the face whose code the text begins with; empty when it doesn't, or there is no such face.
std::string findFace(std::string_view text) {
    if (text.size() < codeLength || text[0] != '#') return "";
    const std::string digits(text.substr(1, codeLength - 1));
    if (digits.find_first_not_of("0123456789") != std::string::npos) return "";
    return ChatMgr::getInstance().GetFacePic(std::stoi(digits) - 1);
}

}  // namespace

void TranslateWord(std::string& text, QXEditBox*) {
    constexpr std::string_view brackets = "[]<>";
    std::string result;
    for (std::string_view rest = text; !rest.empty();) {
        const std::string face = findFace(rest);
        if (face.empty()) {
            result += brackets.find(rest[0]) == std::string_view::npos ? rest[0] : '*';
            rest.remove_prefix(1);
        } else {
            result += "<Image=" + face + ">";
            rest.remove_prefix(codeLength);
        }
    }
    text = std::move(result);
}
