/*
 * Turns the bytes of a picture into an Image, choosing the reader by the first bytes and not by
 * the file's name. A reader answers null for success or a text for the log, and it fills the image
 * only when all else has succeeded, so a failure leaves the image as it was. The size that a file
 * claims is checked against its length before memory is taken for the pixels. PNG and JPEG become
 * RGBA8888, while a container is unpacked and passed to readPvr, which keeps the format it finds.
 */
#include "engine/image_file.h"

#include <png.h>
#include <zlib.h>

#include <csetjmp>
#include <cstdio>
#include <cstring>

// The library's headers need the one above.
#include <jerror.h>
#include <jpeglib.h>

#include "engine/files.h"
#include "engine/log.h"

namespace engine {

namespace {

using Bytes = std::span<const uint8_t>;

// What went wrong, or null.
using Problem = const char*;

constexpr size_t largestSide = 16384, mostPixels = size_t(1) << 26;

// Whether a picture of that size can come from so many bytes, the format packing at most `perByte` pixels in
// one.
bool isPlausible(size_t width, size_t height, size_t bytes, size_t perByte) {
    // The sides are limited first, so their product can't overflow. 8192 * 8192 is exactly
    // mostPixels and passes. 1000 * 1000 pixels at 8256 in a byte need at least 121 bytes.
    return width > 0 && height > 0 && width <= largestSide && height <= largestSide &&
           width * height <= mostPixels && width * height / perByte <= bytes;
}

void premultiply(std::vector<uint8_t>& rgba) {
    for (size_t i = 0; i + 3 < rgba.size(); i += 4) {
        int opacity = rgba[i + 3];
        if (opacity == 255) continue;
        // Adding 127 rounds to the nearest: 200 at opacity 128 gives (25600 + 127) / 255 = 100.
        for (size_t part = i; part < i + 3; ++part)
            rgba[part] = static_cast<uint8_t>((rgba[part] * opacity + 127) / 255);
    }
}

Problem readPng(Image& image, Bytes data) {
    png_image png{};
    png.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&png, data.data(), data.size())) return "a broken PNG";
    // A byte holds up to 8 pixels of one bit, and deflate expands its input at most about 1032
    // times.
    if (!isPlausible(png.width, png.height, data.size(), 8 * 1032)) {
        png_image_free(&png);
        return "a PNG that claims a wrong size";
    }
    png.format = PNG_FORMAT_RGBA;
    std::vector<uint8_t> pixels(PNG_IMAGE_SIZE(png));
    // Frees what the begin call allocated, which the early return above has to do by itself.
    if (!png_image_finish_read(&png, nullptr, pixels.data(), 0, nullptr)) return "a broken PNG";
    premultiply(pixels);
    image.init(png.width, png.height, PixelFormat::rgba8888, std::move(pixels));
    return nullptr;
}

// The library reports a broken file by a jump out of its functions.
struct JpegErrors {
    // Must stay first, so that leaveJpeg can cast a pointer to it into one to the whole struct.
    jpeg_error_mgr manager;
    std::jmp_buf out;
};

void leaveJpeg(j_common_ptr jpeg) {
    std::longjmp(reinterpret_cast<JpegErrors*>(jpeg->err)->out, 1);
}

// Warnings have a negative level. When the data ends too early the library only warns and goes on
// with an end mark of its own, so without this a truncated file would pass as a whole picture.
void warnOfJpeg(j_common_ptr jpeg, int level) {
    // Other warnings are about harmless oddities.
    if (level < 0 && jpeg->err->msg_code == JWRN_JPEG_EOF) leaveJpeg(jpeg);
}

// Each scan of a progressive picture goes over all its pixels. Real ones have about ten.
void limitScans(j_common_ptr jpeg) {
    constexpr int mostScans = 100;
    if (reinterpret_cast<j_decompress_ptr>(jpeg)->input_scan_number > mostScans) leaveJpeg(jpeg);
}

// Nothing here may need a destructor: the jump passes them by.
Problem readJpegPixels(Bytes data, size_t& width, size_t& height, std::vector<uint8_t>& pixels) {
    jpeg_decompress_struct jpeg;
    JpegErrors errors;
    jpeg.err = jpeg_std_error(&errors.manager);
    errors.manager.error_exit = leaveJpeg;
    errors.manager.emit_message = warnOfJpeg;
    // Gives 0 at first and 1 after a jump from leaveJpeg, so the block runs only on failure. It
    // stands before the first library call that can report an error.
    if (setjmp(errors.out)) {
        jpeg_destroy_decompress(&jpeg);
        return "a broken JPEG";
    }
    jpeg_create_decompress(&jpeg);
    // Set only now, because jpeg_create_decompress clears the struct but for a few fields such as
    // err.
    jpeg_progress_mgr progress{.progress_monitor = limitScans};
    jpeg.progress = &progress;
    jpeg_mem_src(&jpeg, data.data(), data.size());
    jpeg_read_header(&jpeg, TRUE);
    width = jpeg.image_width;
    height = jpeg.image_height;
    if (!isPlausible(width, height, data.size(), 512)) {
        jpeg_destroy_decompress(&jpeg);
        return "a JPEG that claims a wrong size";
    }
    // An extension of libjpeg-turbo. It writes an opacity of 255, so these pixels need no
    // premultiply.
    jpeg.out_color_space = JCS_EXT_RGBA;
    jpeg_start_decompress(&jpeg);
    pixels.resize(width * height * 4);
    // jpeg_read_scanlines itself moves output_scanline on.
    while (jpeg.output_scanline < jpeg.output_height) {
        JSAMPROW row = pixels.data() + jpeg.output_scanline * width * 4;
        jpeg_read_scanlines(&jpeg, &row, 1);
    }
    jpeg_finish_decompress(&jpeg);
    jpeg_destroy_decompress(&jpeg);
    return nullptr;
}

Problem readJpeg(Image& image, Bytes data) {
    size_t width = 0, height = 0;
    // Kept outside readJpegPixels, so that no destructor lies in the way of the jump.
    std::vector<uint8_t> pixels;
    Problem problem = readJpegPixels(data, width, height, pixels);
    if (!problem) {
        image.init(static_cast<int>(width), static_cast<int>(height), PixelFormat::rgba8888,
                   std::move(pixels));
    }
    return problem;
}

template <class Value>
Value littleEndian(const uint8_t* at) {
    Value value = 0;
    // Goes from the last byte to the first: the bytes 1, 2, 0, 0 give 2 * 256 + 1 = 513.
    for (size_t i = sizeof(Value); i-- > 0;) value = static_cast<Value>(value << 8 | at[i]);
    return value;
}

uint32_t bigEndian(const uint8_t* at) {
    return uint32_t(at[0]) << 24 | at[1] << 16 | at[2] << 8 | at[3];
}

// PVR version 3: a head of 52 bytes, more about the picture, then its levels, the largest first. Its colours
// count as multiplied by their opacity, whatever the head says of that.
Problem readPvr(Image& image, const std::vector<uint8_t>& data) {
    constexpr size_t headSize = 52;
    if (data.size() < headSize || std::memcmp(data.data(), "PVR\3", 4) != 0) return "no PVR picture inside";
    uint64_t kind = littleEndian<uint64_t>(&data[8]);
    size_t height = littleEndian<uint32_t>(&data[24]), width = littleEndian<uint32_t>(&data[28]);
    // The head ends with the length of the data between it and the levels: with 20 bytes of that,
    // the levels start at 72.
    size_t start = headSize + size_t(littleEndian<uint32_t>(&data[48]));

    auto channels = [](const char(&names)[5], uint64_t bits) {
        // The names fill the low half and the bits of each channel the high half: "rgba" with 8
        // gives 0x0808080861626772. The ETC2 kinds are plain numbers instead.
        return bits * 0x0101010100000000 | littleEndian<uint32_t>(reinterpret_cast<const uint8_t*>(names));
    };
    PixelFormat format;
    if (kind == 22) {
        format = PixelFormat::etc2Rgb;
    } else if (kind == 23) {
        format = PixelFormat::etc2Rgba;
    } else if (kind == channels("rgba", 8)) {
        format = PixelFormat::rgba8888;
    } else if (kind == channels("rgba", 4)) {
        format = PixelFormat::rgba4444;
    } else {
        return "a PVR picture in an unknown pixel format";
    }
    // ETC2 without opacity is the densest of these formats, with 2 pixels in a byte.
    if (!isPlausible(width, height, data.size(), 2)) return "a PVR picture that claims a wrong size";
    size_t bytes = Image::bytesFor(static_cast<int>(width), static_cast<int>(height), format);
    // start is compared first, so the subtraction can't wrap around. Only the largest level is
    // copied; smaller ones after it are ignored.
    if (start > data.size() || bytes > data.size() - start) return "a truncated PVR picture";
    std::vector<uint8_t> pixels(&data[start], &data[start] + bytes);
    image.init(static_cast<int>(width), static_cast<int>(height), format, std::move(pixels));
    return nullptr;
}

// The container: "CCZ!", kind of compression (0: zlib), version, 4 bytes unused, size of the content; then
// the compressed content.
bool isContainer(Bytes data) {
    return data.size() >= 4 && std::memcmp(data.data(), "CCZ!", 4) == 0;
}

Problem readContainer(Image& image, Bytes data) {
    constexpr size_t headSize = 16, mostPerByte = 1032;
    if (!isContainer(data) || data.size() <= headSize) return "no compressed picture";
    uLongf size = bigEndian(&data[12]);
    if (data[4] != 0 || data[5] != 0) return "a picture compressed in an unknown way";
    // The claimed size decides the allocation below, so it is bounded twice: by what zlib can
    // expand from so many bytes, and by 5 bytes for each of mostPixels, where RGBA8888 takes 4.
    if (size / mostPerByte > data.size() || size / 5 > mostPixels)
        return "a compressed picture that claims a wrong size";
    std::vector<uint8_t> content(size);
    if (uncompress(content.data(), &size, data.data() + headSize, data.size() - headSize) != Z_OK)
        return "a broken compressed picture";
    // uncompress has set size to the bytes it really wrote, so the length checks in readPvr don't
    // count unfilled ones.
    content.resize(size);
    return readPvr(image, content);
}

bool report(Problem problem, const std::string& name) {
    // The problem completes the sentence, as in "sky.png is a broken PNG".
    if (problem) log("%s is %s", name.c_str(), problem);
    return !problem;
}

}  // namespace

bool decodeImage(Image& image, Bytes data, const std::string& name) {
    auto startsWith = [&](const char* start, size_t size) {
        return data.size() >= size && std::memcmp(data.data(), start, size) == 0;
    };
    return report(startsWith("\x89PNG", 4)        ? readPng(image, data)
                  : startsWith("\xff\xd8\xff", 3) ? readJpeg(image, data)
                  : isContainer(data)             ? readContainer(image, data)
                  : data.empty()                  ? "empty or missing"
                                                  : "no picture",
                  name);
}

// readContainer looks for the container's mark itself, so a PNG or JPEG is refused here.
bool decodeCompressedPvr(Image& image, Bytes data, const std::string& name) {
    return report(readContainer(image, data), name);
}

// The origin holds the path and not the bytes, and an image loaded through it gets an origin in
// turn.
Ref<Image> loadImage(const std::string& file) {
    Ref<Image> image = Ref<Image>::adopt(new Image);
    const std::string path = Files::getInstance().fullPath(file);
    if (!decodeImage(*image, Files::getInstance().readBytes(file), file)) return nullptr;
    // By its full path, for the name may stand for another file later.
    image->setOrigin(ImageOrigin([path] { return loadImage(path); }));
    return image;
}

}  // namespace engine
