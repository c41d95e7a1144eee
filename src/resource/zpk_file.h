// A package file: the frames of pictures and animations, and the textures that they are cut from. All numbers
// are little-endian and follow each other without gaps:
//
//     20 bytes that aren't read, the check value (int64), the number of folders (int32), the folders
//     folder: texture (uint8), 12 bytes that aren't read, the number of its frames (int16), the frames
//     frame:  46 bytes and as many more as it says itself
//
// Where a texture lies, the record of the package tells.
#pragma once

#include <cstdint>
#include <map>
#include <span>
#include <vector>

#include "engine/geometry.h"

// What is known of a package before its file is read.
struct stuZPKMetaData {
    int width = 0, height = 0;     // in pixels
    int64_t offset = 0, size = 0;  // of the picture in the file
};
struct stuZPKDBSaveResMD5 {
    int64_t id = 0;
    int64_t check = 0;                       // also in the file that belongs to it
    std::map<int, stuZPKMetaData> textures;  // by their index
};

struct stuFramesRead {
    int texture = 0;
    engine::Rect rect;  // in the texture
    engine::Vec2 offset;
    engine::Size originalSize;
    std::vector<int> triangles, vertices, textureCoordinates;
};

namespace resource {

using PackageFrames = std::map<int64_t, stuFramesRead>;

// False when the file isn't the one of the record, or when a part of it would lie outside it.
bool readPackage(std::span<const uint8_t> file, const stuZPKDBSaveResMD5& record, PackageFrames& frames);

}  // namespace resource
