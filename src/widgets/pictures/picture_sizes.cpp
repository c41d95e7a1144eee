/*
 * Keeps a table from file name to size, which readPictureSizes replaces as a whole and
 * getPictureSize looks up.
 */
#include "widgets/pictures/picture_sizes.h"

#include <unordered_map>

#include "base/fields.h"
#include "base/text.h"
#include "engine/files.h"

static std::unordered_map<std::string, engine::Size>& sizes() {
    // Not deleted, so that it can still be asked while other static objects are destroyed.
    static auto* byFile = new std::unordered_map<std::string, engine::Size>;
    return *byFile;
}

void widgets::readPictureSizes(const std::string& path) {
    sizes().clear();
    for (const std::string& line : base::split(engine::Files::getInstance().readText(path), "\n")) {
        base::Fields fields(line, ",");
        if (fields.count() < 3) continue;
        // When a name is listed twice, the later line counts.
        engine::Size& size = sizes()[fields.text()];
        size.width = fields.fraction();
        size.height = fields.fraction();
    }
}

engine::Size widgets::getPictureSize(const std::string& file) {
    auto found = sizes().find(file);
    return found == sizes().end() ? engine::Size() : found->second;
}
