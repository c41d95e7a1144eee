/*
 * Decodes a compressed picture block by block into plain bytes. A block takes 16 bytes:
 * decodeOpacity reads the first eight and fills the fourth byte of its 16 pixels, decodeColors
 * reads the rest and fills the other three. decodeColors finds out which kind of colour block it
 * has and hands it to the matching decoder, and the colours end in Pixels::set, which clamps them.
 * The picture is written in rows, while a block's pixels run down its columns.
 */
#include "engine/etc2.h"

#include <algorithm>
#include <array>

namespace engine {

namespace {

// A block is a number of 64 bits, the first byte highest. It covers 4 x 4 pixels, numbered down the columns.
using Block = uint64_t;

Block readBlock(const uint8_t* at) {
    Block block = 0;
    for (int i = 0; i < 8; ++i) block = block << 8 | at[i];
    return block;
}

// The bits from `first` up, the lowest being 0.
int bits(Block block, int first, int count) {
    return static_cast<int>(block >> first & ((1u << count) - 1));
}

// Spread over eight bits.
int widen(int value, int count) {
    // The high bits are repeated below, so that the ends meet 0 and 255: of five bits, 31 gives
    // 248 | 7 = 255 and 16 gives 128 | 4 = 132. Fewer than four bits would make the second shift
    // negative.
    return value << (8 - count) | value >> (2 * count - 8);
}

uint8_t clampByte(int value) {
    return static_cast<uint8_t>(std::clamp(value, 0, 255));
}

struct Color {
    int red, green, blue;
    Color operator+(int light) const { return {red + light, green + light, blue + light}; }
};

struct Pixels {
    void set(int pixel, const Color& color) {
        uint8_t* at = bytes[pixel].data();
        at[0] = clampByte(color.red), at[1] = clampByte(color.green), at[2] = clampByte(color.blue);
    }
    std::array<std::array<uint8_t, 4>, 16> bytes;
};

// Which of its block's four choices a pixel takes.
int choice(Block block, int pixel) {
    // High bit from the upper 16, low bit from the lower 16: for pixel 5, bits 21 and 5.
    return bits(block, 16 + pixel, 1) << 1 | bits(block, pixel, 1);
}

void paint(Pixels& pixels, Block block, const std::array<Color, 4>& colors) {
    for (int pixel = 0; pixel < 16; ++pixel) pixels.set(pixel, colors[choice(block, pixel)]);
}

// Two halves, each with one colour that its pixels make lighter or darker.
void decodeHalves(Pixels& pixels, Block block, const Color (&colors)[2]) {
    constexpr int lights[8][2] = {{2, 8},   {5, 17},  {9, 29},   {13, 42},
                                  {18, 60}, {24, 80}, {33, 106}, {47, 183}};
    const bool areRows = bits(block, 32, 1);
    for (int pixel = 0; pixel < 16; ++pixel) {
        // Rows split the block into top and bottom, else it is left and right. Pixel 6, in column
        // 1 and row 2, is in half 1 for rows and in half 0 otherwise.
        const int half = (areRows ? pixel % 4 : pixel / 4) / 2, chosen = choice(block, pixel);
        const int light = lights[bits(block, half == 0 ? 37 : 34, 3)][chosen & 1];
        pixels.set(pixel, colors[half] + (chosen & 2 ? -light : light));
    }
}

constexpr int distances[8] = {3, 6, 11, 16, 23, 32, 41, 64};

// One colour, and another with a lighter and a darker neighbour.
void decodeOneAndThree(Pixels& pixels, Block block) {
    // Red comes in two pairs because bits 58 and 61 to 63 are needed to push the sum in
    // decodeColors out of its range, whatever the colour.
    const Color one{widen(bits(block, 59, 2) << 2 | bits(block, 56, 2), 4), widen(bits(block, 52, 4), 4),
                    widen(bits(block, 48, 4), 4)};
    const Color other{widen(bits(block, 44, 4), 4), widen(bits(block, 40, 4), 4),
                      widen(bits(block, 36, 4), 4)};
    const int distance = distances[bits(block, 34, 2) << 1 | bits(block, 32, 1)];
    paint(pixels, block, {one, other + distance, other, other + -distance});
}

// Two colours, each made lighter and darker. Their order is the distance's last bit.
void decodeTwoPairs(Pixels& pixels, Block block) {
    const int one = bits(block, 59, 4) << 8 | bits(block, 56, 3) << 5 | bits(block, 52, 1) << 4 |
                    bits(block, 51, 1) << 3 | bits(block, 47, 3);
    const int other = bits(block, 35, 12);
    // The colours compare as numbers of 12 bits. With bits 34 and 32 set the index is 6, a
    // distance of 41, or 7, a distance of 64, when the first isn't the smaller.
    const int distance = distances[bits(block, 34, 1) << 2 | bits(block, 32, 1) << 1 | (one >= other)];
    auto color = [](int value) {
        return Color{widen(value >> 8, 4), widen(value >> 4 & 15, 4), widen(value & 15, 4)};
    };
    paint(pixels, block,
          {color(one) + distance, color(one) + -distance, color(other) + distance, color(other) + -distance});
}

// A slope between the colours of three corners.
void decodeSlope(Pixels& pixels, Block block) {
    const Color corner{widen(bits(block, 57, 6), 6), widen(bits(block, 56, 1) << 6 | bits(block, 49, 6), 7),
                       widen(bits(block, 48, 1) << 5 | bits(block, 43, 2) << 3 | bits(block, 39, 3), 6)};
    const Color right{widen(bits(block, 34, 5) << 1 | bits(block, 32, 1), 6), widen(bits(block, 25, 7), 7),
                      widen(bits(block, 19, 6), 6)};
    const Color below{widen(bits(block, 13, 6), 6), widen(bits(block, 6, 7), 7), widen(bits(block, 0, 6), 6)};
    for (int pixel = 0; pixel < 16; ++pixel) {
        auto mix = [x = pixel / 4, y = pixel % 4](int start, int across, int down) {
            // The right and lower colours lie one pixel outside the block, at 4; the + 2 rounds.
            // From 100 with 200 across and 60 down, x = 3 and y = 1 give (300 - 40 + 400 + 2) >> 2
            // = 165.
            return (x * (across - start) + y * (down - start) + 4 * start + 2) >> 2;
        };
        pixels.set(pixel, {mix(corner.red, right.red, below.red), mix(corner.green, right.green, below.green),
                           mix(corner.blue, right.blue, below.blue)});
    }
}

// The second colour of the halves is given by itself or by its distance from the first. Distances that leave
// the range stand for the other kinds of block.
void decodeColors(Pixels& pixels, Block block) {
    if (!bits(block, 33, 1)) {
        auto color = [block](int last) {
            return Color{widen(bits(block, last + 16, 4), 4), widen(bits(block, last + 8, 4), 4),
                         widen(bits(block, last, 4), 4)};
        };
        return decodeHalves(pixels, block, {color(44), color(40)});
    }
    int first[3], second[3];
    for (int part = 0; part < 3; ++part) {
        const int at = 56 - 8 * part, step = bits(block, at, 3);
        first[part] = bits(block, at + 3, 5);
        // Three bits with a sign, -4 to 3: a step of 5 is -3. From 30 a step of 3 reaches 33 and
        // so marks another kind of block.
        second[part] = first[part] + (step < 4 ? step : step - 8);
    }
    auto leaves = [](int value) { return value < 0 || value > 31; };
    // In this order: green counts only while red stays inside, and blue only while both do.
    if (leaves(second[0])) return decodeOneAndThree(pixels, block);
    if (leaves(second[1])) return decodeTwoPairs(pixels, block);
    if (leaves(second[2])) return decodeSlope(pixels, block);
    auto color = [](const int(&parts)[3]) {
        return Color{widen(parts[0], 5), widen(parts[1], 5), widen(parts[2], 5)};
    };
    decodeHalves(pixels, block, {color(first), color(second)});
}

void decodeOpacity(Pixels& pixels, Block block) {
    // The steps down; those up are one less.
    constexpr int steps[16][4] = {{3, 6, 9, 15}, {3, 7, 10, 13}, {2, 5, 8, 13}, {2, 4, 6, 13},
                                  {3, 6, 8, 12}, {3, 7, 9, 11},  {4, 7, 8, 11}, {3, 5, 8, 11},
                                  {2, 6, 8, 10}, {2, 5, 8, 10},  {2, 4, 8, 10}, {2, 5, 7, 10},
                                  {3, 4, 7, 10}, {1, 2, 3, 10},  {4, 6, 8, 9},  {3, 5, 7, 9}};
    const int middle = bits(block, 56, 8), factor = bits(block, 52, 4);
    for (int pixel = 0; pixel < 16; ++pixel) {
        // Pixel 0 has the highest three bits, 45 to 47. With a middle of 100, a factor of 2 and
        // the first row, a choice of 3 gives 100 - 2 * 15 = 70, and 7 gives 100 + 2 * 14 = 128.
        const int chosen = bits(block, 45 - 3 * pixel, 3), step = steps[bits(block, 48, 4)][chosen & 3];
        pixels.bytes[pixel][3] = clampByte(middle + factor * (chosen & 4 ? step - 1 : -step));
    }
}

}  // namespace

std::vector<uint8_t> decodeEtc2Rgba(std::span<const uint8_t> blocks, int width, int height) {
    std::vector<uint8_t> rgba(static_cast<size_t>(width) * height * 4);
    const uint8_t* block = blocks.data();
    Pixels pixels{};
    for (int top = 0; top < height; top += 4) {
        for (int left = 0; left < width; left += 4, block += 16) {
            decodeOpacity(pixels, readBlock(block));
            decodeColors(pixels, readBlock(block + 8));
            // Blocks at the right and lower edge are cut: 5 x 5 pixels need four blocks, 64 bytes,
            // of which the last gives one pixel.
            for (int y = top; y < std::min(top + 4, height); ++y) {
                for (int x = left; x < std::min(left + 4, width); ++x) {
                    const auto& pixel = pixels.bytes[(x - left) * 4 + y - top];
                    std::copy(pixel.begin(), pixel.end(), &rgba[(static_cast<size_t>(y) * width + x) * 4]);
                }
            }
        }
    }
    return rgba;
}

}  // namespace engine
