#include "engine/font_folder.h"

#include <algorithm>
#include <string_view>

#include "engine/files.h"

namespace engine {

static std::string& fontFolder() {
    static auto* folder = new std::string;
    return *folder;
}

void setFontFolder(const std::string& folder) {
    fontFolder() = folder;
}

// A phone has hundreds of font files. The usual ones for Chinese and Latin texts come first, then the other
// upright ones, so that few are ever opened.
static size_t rankOf(const std::string& name) {
    static constexpr std::string_view preferred[] = {"NotoSansCJK-Regular",  "NotoSansSC-Regular",
                                                     "NotoSansHans-Regular", "DroidSansFallback",
                                                     "Roboto-Regular",       "-Regular"};
    auto isInName = [&name](std::string_view part) { return name.find(part) != std::string::npos; };
    return std::ranges::find_if(preferred, isInName) - preferred;
}

std::vector<std::string> listFontFolder() {
    std::vector<std::string> names = Files::getInstance().list(fontFolder());
    std::ranges::stable_sort(names, {}, rankOf);
    std::vector<std::string> paths;
    for (const std::string& name : names) {
        const bool isColored = name.find("Color") != std::string::npos;  // such letters can't be drawn
        if (!isColored && !name.ends_with('/')) paths.push_back(fontFolder() + '/' + name);
    }
    return paths;
}

}  // namespace engine
