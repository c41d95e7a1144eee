#include "engine/texture.h"

#include <GLES3/gl3.h>

#include <atomic>

#include "engine/log.h"
#include "engine/renderer.h"

namespace engine {

static std::atomic<PixelFormat> defaultFormat = PixelFormat::rgba8888;

size_t Image::bytesFor(int width, int height, PixelFormat format) {
    size_t blocks = ((width + 3) / 4) * static_cast<size_t>((height + 3) / 4);
    size_t pixels = static_cast<size_t>(width) * height;
    switch (format) {
        case PixelFormat::rgba8888:
            return pixels * 4;
        case PixelFormat::rgba4444:
            return pixels * 2;
        case PixelFormat::alpha8:
            return pixels;
        case PixelFormat::etc2Rgb:
            return blocks * 8;
        case PixelFormat::etc2Rgba:
            return blocks * 16;
    }
    return 0;
}

bool Image::init(int width, int height, PixelFormat format, std::vector<uint8_t> pixels) {
    if (width <= 0 || height <= 0 || pixels.size() < bytesFor(width, height, format)) return false;
    m_width = width;
    m_height = height;
    m_format = format;
    m_pixels = std::move(pixels);
    return true;
}

static std::vector<uint8_t> toFourBits(const std::vector<uint8_t>& pixels) {
    std::vector<uint8_t> packed(pixels.size() / 2);
    for (size_t i = 0; i + 3 < pixels.size(); i += 4) {
        auto part = [&](size_t at) { return (pixels[i + at] * 15 + 127) / 255; };
        uint16_t value = part(0) << 12 | part(1) << 8 | part(2) << 4 | part(3);
        packed[i / 2] = value & 255;
        packed[i / 2 + 1] = value >> 8;
    }
    return packed;
}

void Image::convertToDefault() {
    if (m_format != PixelFormat::rgba8888 || defaultFormat != PixelFormat::rgba4444) return;
    m_pixels = toFourBits(m_pixels);
    m_format = PixelFormat::rgba4444;
}

Texture* Texture::create(const Image& image) {
    Texture* texture = create();
    return texture->fill(image) ? texture : nullptr;
}

Texture::~Texture() {
    empty();
}

void Texture::setDefaultFormat(PixelFormat format) {
    defaultFormat = format;
}
PixelFormat Texture::getDefaultFormat() {
    return defaultFormat;
}

static bool fits(int width, int height) {
    int largest = 0;
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &largest);
    if (width <= largest && height <= largest) return true;
    log("A picture of %d x %d is larger than the GPU takes", width, height);
    return false;
}

bool Texture::fill(const Image& image) {
    int width = image.getWidth(), height = image.getHeight();
    if (!fits(width, height)) return false;
    if (image.getFormat() == PixelFormat::rgba8888 && defaultFormat == PixelFormat::rgba4444) {
        std::vector<uint8_t> packed = toFourBits(image.getPixels());
        define(width, height, PixelFormat::rgba4444, packed.data(), packed.size());
    } else {
        size_t bytes = Image::bytesFor(width, height, image.getFormat());
        define(width, height, image.getFormat(), image.getPixels().data(), bytes);
    }
    return true;
}

int Texture::fillRows(const Image& image, int firstRow, size_t mostBytes) {
    const int width = image.getWidth(), height = image.getHeight();
    const PixelFormat format = image.getFormat();
    const size_t rowBytes = Image::bytesFor(width, 1, format), all = image.getPixels().size();
    // Compressed rows belong together in blocks; such pictures are small anyway.
    const bool compressed = format == PixelFormat::etc2Rgb || format == PixelFormat::etc2Rgba;
    if (compressed || all <= mostBytes) return fill(image) ? height : -1;
    if (firstRow == 0) {
        if (!fits(width, height)) return -1;
        define(width, height, format, nullptr, all);
    }
    const int rows = std::clamp(static_cast<int>(mostBytes / rowBytes), 1, height - firstRow);
    glBindTexture(GL_TEXTURE_2D, m_name);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glTexSubImage2D(GL_TEXTURE_2D, 0, 0, firstRow, width, rows,
                    format == PixelFormat::alpha8 ? GL_RED : GL_RGBA,
                    format == PixelFormat::rgba4444 ? GL_UNSIGNED_SHORT_4_4_4_4 : GL_UNSIGNED_BYTE,
                    image.getPixels().data() + firstRow * rowBytes);
    return firstRow + rows;
}

bool Texture::fill(int width, int height, const void* rgba) {
    if (width <= 0 || height <= 0) return false;
    define(width, height, PixelFormat::rgba8888, rgba, static_cast<size_t>(width) * height * 4);
    return true;
}

void Texture::define(int width, int height, PixelFormat format, const void* pixels, size_t bytes) {
    if (m_name == 0) glGenTextures(1, &m_name);
    glBindTexture(GL_TEXTURE_2D, m_name);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    switch (format) {
        case PixelFormat::rgba8888:
            glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
            break;
        case PixelFormat::rgba4444:
            glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA4, width, height, 0, GL_RGBA, GL_UNSIGNED_SHORT_4_4_4_4,
                         pixels);
            break;
        case PixelFormat::alpha8:
            glTexImage2D(GL_TEXTURE_2D, 0, GL_R8, width, height, 0, GL_RED, GL_UNSIGNED_BYTE, pixels);
            break;
        case PixelFormat::etc2Rgb:
        case PixelFormat::etc2Rgba:
            glCompressedTexImage2D(
                GL_TEXTURE_2D, 0,
                format == PixelFormat::etc2Rgb ? GL_COMPRESSED_RGB8_ETC2 : GL_COMPRESSED_RGBA8_ETC2_EAC,
                width, height, 0, static_cast<GLsizei>(bytes), pixels);
            break;
    }
    m_format = format;
    m_bytes = bytes;
    if (m_size == Size()) m_size = {static_cast<float>(width), static_cast<float>(height)};
    applyParameters();
}

void Texture::fillPart(int x, int y, int width, int height, const void* pixels) {
    if (m_name == 0) return;
    bool alpha = m_format == PixelFormat::alpha8;
    glBindTexture(GL_TEXTURE_2D, m_name);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, width, height, alpha ? GL_RED : GL_RGBA, GL_UNSIGNED_BYTE,
                    pixels);
}

void Texture::applyParameters() const {
    if (m_name == 0) return;
    GLint filter = m_smooth ? GL_LINEAR : GL_NEAREST, edge = m_repeating ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    glBindTexture(GL_TEXTURE_2D, m_name);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, edge);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, edge);
    if (m_format == PixelFormat::alpha8) {
        // White, as strong as the one channel says.
        for (GLenum channel : {GL_TEXTURE_SWIZZLE_G, GL_TEXTURE_SWIZZLE_B, GL_TEXTURE_SWIZZLE_A}) {
            glTexParameteri(GL_TEXTURE_2D, channel, GL_RED);
        }
    }
}

void Texture::setSmooth(bool smooth) {
    if (std::exchange(m_smooth, smooth) != smooth) applyParameters();
}

void Texture::setRepeating(bool repeating) {
    if (std::exchange(m_repeating, repeating) != repeating) applyParameters();
}

void Texture::empty() {
    if (m_name != 0) Renderer::getInstance().discardTexture(m_name);
    m_name = 0;
    m_bytes = 0;
}

}  // namespace engine
