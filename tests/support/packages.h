// Resource packages, written byte by byte.
#pragma once

#include "resource/zpk_file.h"
#include "support/pictures.h"

// `packageOf` writes it both into the file and into the record that describes the file.
inline constexpr int64_t packageCheck = 0x1122334455667788;

// The three lists are stored as numbers of two bytes, and their lengths as well. `originalSide`
// serves as both width and height.
struct FrameRow {
    int64_t key;
    int x, y, width, height;
    std::vector<int> triangles, vertices, textureCoordinates;
    int originalSide = 4;
    engine::Vec2 offset{1, -1};
};

// Copies the bits unchanged, so that `put` can write them like a whole number.
inline void putFloat(Bytes& to, float value) {
    uint32_t bits;
    std::memcpy(&bits, &value, 4);
    put(to, bits, 4);
}

// One folder of frames that are cut from one texture.
inline Bytes packageOf(const std::vector<FrameRow>& frames, const Bytes& picture,
                       stuZPKDBSaveResMD5& record) {
    Bytes file(20);
    put(file, packageCheck, 8);
    put(file, 1, 4);
    put(file, 3, 1);  // the texture's index
    file.resize(file.size() + 12);
    put(file, frames.size(), 2);
    for (const FrameRow& frame : frames) {
        Bytes rows;
        for (const auto* row : {&frame.triangles, &frame.vertices, &frame.textureCoordinates}) {
            for (int number : *row) put(rows, number, 2);
        }
        put(file, frame.key, 8);
        put(file, 0, 4);
        // Where this frame's rows begin, counted from the start of the file. From here the entry
        // still takes 4 + 4 + 8 + 12 + 6 = 34 bytes; for the first frame that gives 59 + 34 = 93.
        // A field added below changes the 34.
        put(file, file.size() + 34, 4);
        put(file, rows.size(), 4);
        putFloat(file, frame.offset.x);
        putFloat(file, frame.offset.y);
        for (int number :
             {frame.width, frame.height, frame.originalSide, frame.originalSide, frame.x, frame.y}) {
            put(file, number, 2);
        }
        for (const auto* row : {&frame.triangles, &frame.vertices, &frame.textureCoordinates}) {
            put(file, row->size(), 2);
        }
        file.insert(file.end(), rows.begin(), rows.end());
    }
    // Has to come before the picture is appended, since `file.size()` is here the length of the
    // frames' part alone.
    record = {4711, packageCheck, {{3, {4, 4, int64_t(file.size()), int64_t(picture.size())}}}};
    file.insert(file.end(), picture.begin(), picture.end());
    return file;
}

inline Bytes pictureOf(const Letters& rows) {
    engine::Ref<engine::Image> image = imageOf(rows);
    return container(pvr(rgba8888, image->getWidth(), image->getHeight(), image->getPixels()));
}
