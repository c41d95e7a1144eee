// Pictures in memory and on the GPU. An image is built on any thread; a texture is filled from it on the main
// thread, and can be emptied and filled again while its users keep it.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/geometry.h"
#include "engine/object.h"

namespace engine {

enum class PixelFormat { rgba8888, rgba4444, alpha8, etc2Rgb, etc2Rgba };

// Rows from the top, colours premultiplied by their opacity.
class Image : public Object {
public:
    // Null when the size and the number of bytes don't belong together.
    static Image* create(int width, int height, PixelFormat format, std::vector<uint8_t> pixels) {
        return make<Image>(width, height, format, std::move(pixels));
    }
    bool init(int width, int height, PixelFormat format, std::vector<uint8_t> pixels);

    int getWidth() const { return m_width; }
    int getHeight() const { return m_height; }
    PixelFormat getFormat() const { return m_format; }
    const std::vector<uint8_t>& getPixels() const { return m_pixels; }

    static size_t bytesFor(int width, int height, PixelFormat format);

    // Into the form that the GPU will keep (Texture::setDefaultFormat). A texture does it too, but on the
    // main thread.
    void convertToDefault();

private:
    int m_width = 0, m_height = 0;
    PixelFormat m_format = PixelFormat::rgba8888;
    std::vector<uint8_t> m_pixels;
};

class Texture : public Object {
public:
    // Without pixels: draws nothing until it is filled.
    static Texture* create() { return make<Texture>(); }
    static Texture* create(const Image& image);
    ~Texture() override;
    bool init() { return true; }

    // The GPU's part. Only on the main thread. Filling keeps the declared size unless there is none yet.
    bool fill(const Image& image);
    bool fill(int width, int height, const void* rgba);  // null: empty, to be drawn into
    void fillPart(int x, int y, int width, int height, const void* pixels);
    // The same in steps, so that no frame takes long: from a row on, up to so many bytes. Answers the row to
    // go on from, which at the end is the height; -1 when the picture can't be taken.
    int fillRows(const Image& image, int firstRow, size_t mostBytes);
    void empty();
    bool hasPixels() const { return m_name != 0; }
    unsigned getGpuName() const { return m_name; }
    size_t getGpuBytes() const { return m_bytes; }

    // In pixels. Frames and texture coordinates are measured against it.
    const Size& getSize() const { return m_size; }
    void setSize(const Size& size) { m_size = size; }

    // Sharp edges between pixels instead of soft ones; repeating instead of stretching the edge.
    void setSmooth(bool smooth);
    void setRepeating(bool repeating);

    // The form in which 32-bit pictures are kept on the GPU from now on.
    static void setDefaultFormat(PixelFormat format);
    static PixelFormat getDefaultFormat();

private:
    void define(int width, int height, PixelFormat format, const void* pixels, size_t bytes);
    void applyParameters() const;

    unsigned m_name = 0;
    size_t m_bytes = 0;
    Size m_size;
    PixelFormat m_format = PixelFormat::rgba8888;
    bool m_smooth = true, m_repeating = false;
};

}  // namespace engine
