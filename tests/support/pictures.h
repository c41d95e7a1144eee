// Pictures as letters: r, g, b, c, m, y, w; '.' is transparent in a texture and black on the stage.
#pragma once

#include <png.h>
#include <zlib.h>

#include <string>
#include <vector>

#include "support/stage.h"

// Calls libpng twice: without a buffer it only tells the size, then it fills a buffer of that
// size. `rgba` holds four bytes for each pixel, rows from the top without gaps.
inline std::vector<uint8_t> pngOf(int width, int height, const std::vector<uint8_t>& rgba) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = width;
    image.height = height;
    image.format = PNG_FORMAT_RGBA;
    png_alloc_size_t size = 0;
    png_image_write_to_memory(&image, nullptr, &size, 0, rgba.data(), 0, nullptr);
    std::vector<uint8_t> file(size);
    png_image_write_to_memory(&image, file.data(), &size, 0, rgba.data(), 0, nullptr);
    return file;
}

using Letters = std::vector<std::string>;  // rows from the top

// Any other letter, '.' among them, gives transparent black.
inline engine::Color4 colorOf(char letter) {
    switch (letter) {
        case 'r':
            return {255, 0, 0, 255};
        case 'g':
            return {0, 255, 0, 255};
        case 'b':
            return {0, 0, 255, 255};
        case 'c':
            return {0, 255, 255, 255};
        case 'm':
            return {255, 0, 255, 255};
        case 'y':
            return {255, 255, 0, 255};
        case 'w':
            return {255, 255, 255, 255};
    }
    return {0, 0, 0, 0};
}

// The width is that of the first row, so there must be one and the others must be as long;
// otherwise the pixels don't fit the size.
inline engine::Ref<engine::Image> imageOf(const Letters& rows) {
    std::vector<uint8_t> pixels;
    for (const std::string& row : rows) {
        for (char letter : row) {
            engine::Color4 color = colorOf(letter);
            pixels.insert(pixels.end(), {color.r, color.g, color.b, color.a});
        }
    }
    return engine::Image::create(static_cast<int>(rows[0].size()), static_cast<int>(rows.size()),
                                 engine::PixelFormat::rgba8888, pixels);
}

// The string holds the file's raw bytes, zeros included, so it mustn't be treated as text that
// ends at a zero.
inline std::string png(const Letters& rows) {
    engine::Ref<engine::Image> image = imageOf(rows);
    std::vector<uint8_t> file = pngOf(image->getWidth(), image->getHeight(), image->getPixels());
    return {file.begin(), file.end()};
}

inline engine::Ref<engine::Texture> textureOf(const Letters& rows) {
    return engine::Texture::create(*imageOf(rows));
}

// What the last frame shows in a rectangle from the lower left corner; '?' for any other colour.
inline Letters shown(const Stage& stage, int x, int y, int width, int height) {
    Letters rows;
    // The stage counts rows from the bottom, `Letters` from the top, so this runs downwards: y =
    // 10 and height 4 read the rows 13, 12, 11, 10.
    for (int row = y + height - 1; row >= y; --row) {
        rows.emplace_back();
        for (int column = x; column < x + width; ++column) {
            engine::Color4 pixel = stage.pixel(column, row);
            char found = '?';
            for (char letter : std::string(".rgbcmyw")) {
                engine::Color4 color = colorOf(letter);
                // Alpha is left out, which is why black on the stage is found as '.', whose colour
                // has an alpha of 0. The match is exact, so a blended or smoothed edge gives '?'.
                if (pixel.r == color.r && pixel.g == color.g && pixel.b == color.b) found = letter;
            }
            rows.back() += found;
        }
    }
    return rows;
}

// Pictures as the game's atlases are stored: PVR version 3, in the compressed container of ".pvr.ccz" files.
using Bytes = std::vector<uint8_t>;

// The lowest byte goes first: 300 in two bytes becomes 2C 01. Bytes of the value beyond `size` are
// dropped.
inline void put(Bytes& to, uint64_t value, int size) {
    for (int i = 0; i < size; ++i) to.push_back(static_cast<uint8_t>(value >> (8 * i)));
}

// The uncompressed kinds name their channels in the lower four bytes and the bits of each in the
// upper four.
inline constexpr uint64_t etc2Rgb = 22, etc2Rgba = 23, rgba8888 = 0x0808080861626772,
                          rgba4444 = 0x0404040461626772;

// The pixels must already be in the form that `kind` names; nothing is converted here. The same
// goes for `premultiplied`, which only sets a flag in the head.
inline Bytes pvr(uint64_t kind, uint32_t width, uint32_t height, const Bytes& pixels,
                 bool premultiplied = true) {
    Bytes file{'P', 'V', 'R', 3};
    put(file, premultiplied ? 2 : 0, 4);
    put(file, kind, 8);
    put(file, 0, 8);
    // Height comes before width. The last number, 3, is the length of the block that follows the
    // head, so the two have to change together.
    for (uint32_t number : {height, width, 1u, 1u, 1u, 1u, 3u}) put(file, number, 4);
    put(file, 0, 3);  // more about the picture
    file.insert(file.end(), pixels.begin(), pixels.end());
    return file;
}

inline Bytes container(const Bytes& content) {
    uLongf size = compressBound(content.size());
    Bytes file{'C', 'C', 'Z', '!', 0, 0, 0, 1, 0, 0, 0, 0};
    // Unlike in `put`, the highest byte goes first: a content of 300 bytes gives 00 00 01 2C. It
    // is the length before compression.
    for (int shift : {24, 16, 8, 0}) file.push_back(static_cast<uint8_t>(content.size() >> shift));
    // Room for the worst case behind the 16 bytes of the head. `compress` then sets `size` to what
    // it really used, and the second `resize` cuts off the rest.
    file.resize(16 + size);
    compress(file.data() + 16, &size, content.data(), content.size());
    file.resize(16 + size);
    return file;
}
