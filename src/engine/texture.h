// Pictures in memory and on the GPU. An image is built on any thread; a texture is filled from it on the main
// thread, and can be emptied and filled again while its users keep it. When the drawing context is lost, a
// texture gets its pixels again from where they came.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "engine/geometry.h"
#include "engine/gpu_name.h"
#include "engine/object.h"

namespace engine {

enum class PixelFormat { rgba8888, rgba4444, alpha8, etc2Rgb, etc2Rgba };

class Image;

// Where pixels can be had again: a picture that a function reads, from one of its rows on.
struct ImageOrigin {
    using Read = std::function<Ref<Image>()>;  // null when the picture is gone; touches no texture

    ImageOrigin() = default;
    explicit ImageOrigin(Read function) : read(std::make_shared<const Read>(std::move(function))) {}

    std::shared_ptr<const Read> read;  // shared by the parts of one picture; null: nowhere
    int firstRow = 0;
};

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
    // So many rows as an image of their own. Null for rows that it lacks, and when it is compressed.
    Ref<Image> cutRows(int firstRow, int rows) const;

    // An image without an origin is held by the textures that are filled from it.
    const ImageOrigin& getOrigin() const { return m_origin; }
    void setOrigin(ImageOrigin origin) { m_origin = std::move(origin); }

private:
    int m_width = 0, m_height = 0;
    PixelFormat m_format = PixelFormat::rgba8888;
    std::vector<uint8_t> m_pixels;
    ImageOrigin m_origin;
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

    // For a new drawing context: fills every texture from its origin, and empties those that have none.
    // Filling from an image sets the origin; whoever fills in another way sets it afterwards.
    static void refillAll();
    void setOrigin(ImageOrigin origin) { m_origin = std::move(origin); }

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
    void define(const Image& image, PixelFormat format);
    void takeOrigin(const Image& image);
    bool refill(const Ref<Image>& whole);
    void applyParameters() const;

    GpuName m_name;
    int m_width = 0, m_height = 0;  // on the GPU
    ImageOrigin m_origin;
    bool m_listed = false;  // among those that refillAll knows
    size_t m_bytes = 0;
    Size m_size;
    PixelFormat m_format = PixelFormat::rgba8888;
    bool m_smooth = true, m_repeating = false;
};

}  // namespace engine
