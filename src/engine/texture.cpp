/*
 * Brings pictures from memory to the GPU and restores them after the drawing context is lost. An
 * image is bytes with a size and a format; filling a texture from one ends in define, which makes
 * the GL storage, notes what it holds and lists the texture on first use. Each filling also
 * settles the origin, from which the pixels can be read again. refillAll goes through the list,
 * has each origin read once and defines its textures anew. GL calls belong on the main thread,
 * while images may be built and packed elsewhere.
 */
#include "engine/texture.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <atomic>
#include <deque>
#include <future>
#include <map>
#include <mutex>
#include <thread>
#include <unordered_set>

#include "engine/log.h"

namespace engine {

// Atomic because convertToDefault reads it on worker threads too.
static std::atomic<PixelFormat> defaultFormat = PixelFormat::rgba8888;

namespace {

// The textures that have been on the GPU. They may end on any thread.
struct Listed {
    std::mutex mutex;
    std::unordered_set<Texture*> textures;
};

// Never deleted, since textures that end while the program exits still need the mutex and the set
// in their destructor.
Listed& listed() {
    static Listed* instance = new Listed;
    return *instance;
}

// Compressed rows belong together in blocks.
bool isCompressed(PixelFormat format) {
    return format == PixelFormat::etc2Rgb || format == PixelFormat::etc2Rgba;
}

}  // namespace

// ETC2 stores blocks of 4 x 4 pixels, so both sides are rounded up: 5 x 5 pixels take 2 x 2
// blocks, 32 bytes as etc2Rgb and 64 as etc2Rgba. One factor is widened before each product, so
// that it doesn't overflow an int.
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

// More bytes than needed are accepted, fewer are not. A failure changes nothing.
bool Image::init(int width, int height, PixelFormat format, std::vector<uint8_t> pixels) {
    if (width <= 0 || height <= 0 || pixels.size() < bytesFor(width, height, format)) return false;
    m_width = width;
    m_height = height;
    m_format = format;
    m_pixels = std::move(pixels);
    return true;
}

// Four bytes become one 16-bit value with red in the top four bits, as GL_UNSIGNED_SHORT_4_4_4_4
// has it. Each part is rounded to the nearest step: 128 gives (1920 + 127) / 255 = 8. So 255, 128,
// 0, 255 becomes 0xF80F, stored low byte first, as little-endian processors read it.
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

// The picture itself when it isn't one of 32 bits.
static Ref<Image> inFourBits(const Ref<Image>& image) {
    if (image->getFormat() != PixelFormat::rgba8888) return image;
    // A new image, because the given one may be held as the origin of textures and must keep its
    // 32 bits.
    auto packed = Ref<Image>::adopt(new Image);
    packed->init(image->getWidth(), image->getHeight(), PixelFormat::rgba4444,
                 toFourBits(image->getPixels()));
    return packed;
}

void Image::convertToDefault() {
    if (m_format != PixelFormat::rgba8888 || defaultFormat != PixelFormat::rgba4444) return;
    m_pixels = toFourBits(m_pixels);
    m_format = PixelFormat::rgba4444;
}

Ref<Image> Image::cutRows(int firstRow, int rows) const {
    // Compared by subtraction, as firstRow + rows could overflow.
    if (isCompressed(m_format) || firstRow < 0 || rows <= 0 || rows > m_height - firstRow) return nullptr;
    const auto row = [this](int y) { return m_pixels.begin() + bytesFor(m_width, y, m_format); };
    auto part = Ref<Image>::adopt(new Image);
    part->init(m_width, rows, m_format, {row(firstRow), row(firstRow + rows)});
    part->m_origin = m_origin;
    // Added, not set, so that a part of a part still counts from the top of the whole: row 50 of a
    // part that begins at 100 is row 150.
    part->m_origin.firstRow += firstRow;
    return part;
}

Texture* Texture::create(const Image& image) {
    Texture* texture = create();
    return texture->fill(image) ? texture : nullptr;
}

Texture::~Texture() {
    if (!m_listed) return;
    std::lock_guard lock(listed().mutex);
    listed().textures.erase(this);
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

// A refused picture leaves the former pixels and origin as they were.
bool Texture::fill(const Image& image) {
    if (!fits(image.getWidth(), image.getHeight())) return false;
    define(image, defaultFormat);
    takeOrigin(image);
    return true;
}

// Sends the whole rows that fit in mostBytes, but at least one, so that each call gets further. At
// 4096 bytes a row, 524288 bytes carry 128 rows: a picture of 1000 rows takes seven such steps and
// one of 104. The caller must stop at the height. Rows sent in steps keep the image's own format,
// so any packing has to come before.
int Texture::fillRows(const Image& image, int firstRow, size_t mostBytes) {
    const int width = image.getWidth(), height = image.getHeight();
    const PixelFormat format = image.getFormat();
    const size_t rowBytes = Image::bytesFor(width, 1, format), all = image.getPixels().size();
    // Compressed pictures are small anyway.
    if (isCompressed(format) || all <= mostBytes) return fill(image) ? height : -1;
    if (!hasPixels()) firstRow = 0;  // the rows so far were lost with their context
    if (firstRow == 0) {
        if (!fits(width, height)) return -1;
        define(width, height, format, nullptr, all);
        takeOrigin(image);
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
    // These pixels can't be read again, so refillAll empties the texture unless the caller sets an
    // origin.
    m_origin = {};
    return true;
}

// An origin made here starts at row 0, for the held image is itself the whole, even when it was
// cut from another.
void Texture::takeOrigin(const Image& image) {
    m_origin = image.getOrigin();
    if (m_origin.read) return;
    // The cast is safe: holding an image changes only its reference count.
    m_origin = ImageOrigin([held = Ref<Image>(const_cast<Image*>(&image))] { return held; });
}

// Each picture is read once for all textures that show a part of it. Reading takes most of the time, so other
// threads do it; no more than four, as each has a whole picture in memory. The lock is held throughout: a
// texture that ends on another thread meanwhile waits in its destructor.
void Texture::refillAll() {
    struct Reading {
        const std::vector<Texture*>& textures;
        std::future<Ref<Image>> picture;
    };
    const auto readAgain = [](const ImageOrigin::Read* read, const std::vector<Texture*>& textures) {
        const Ref<Image> picture = read ? (*read)() : nullptr;
        // Packed once for the whole group when all its textures hold four bits; otherwise define
        // packs for each that does.
        const bool isPacked = std::ranges::all_of(
            textures, [](const Texture* texture) { return texture->m_format == PixelFormat::rgba4444; });
        return picture && isPacked ? inFourBits(picture) : picture;
    };
    std::deque<Reading> underWay;
    const auto finishOldest = [&underWay] {
        const Ref<Image> picture = underWay.front().picture.get();
        for (Texture* texture : underWay.front().textures) {
            // An emptied texture answers false to hasPixels, by which TextureCache knows to read
            // the file anew.
            if (!picture || !texture->refill(picture)) texture->empty();
        }
        underWay.pop_front();
    };

    // Held while pictures are read, which is why a reading function must not end a listed texture:
    // its destructor would wait for this lock.
    std::lock_guard lock(listed().mutex);
    std::map<std::shared_ptr<const ImageOrigin::Read>, std::vector<Texture*>> byPicture;
    // Textures without an origin gather under the null key, get a null picture and are emptied.
    for (Texture* texture : listed().textures) byPicture[texture->m_origin.read].push_back(texture);
    const size_t mostAtOnce = std::clamp(std::thread::hardware_concurrency(), 1u, 4u);
    for (const auto& [read, textures] : byPicture) {
        if (underWay.size() == mostAtOnce) finishOldest();
        underWay.push_back({textures, std::async(readAgain, read.get(), std::cref(textures))});
    }
    while (!underWay.empty()) finishOldest();
}

// Cuts the texture's own rows out of the whole: one of 256 rows with firstRow 512 gets rows 512 to
// 767. When the picture is now too short or compressed, cutRows gives null. Only the width is left
// to check, as the height is settled by then.
bool Texture::refill(const Ref<Image>& whole) {
    const bool isPart = m_origin.firstRow != 0 || whole->getHeight() != m_height;
    const Ref<Image> image = isPart ? whole->cutRows(m_origin.firstRow, m_height) : whole;
    if (!image || image->getWidth() != m_width) {
        log("A picture of %d x %d has another size now, and is shown no more", m_width, m_height);
        return false;
    }
    define(*image, m_format);
    return true;
}

// The format is the one for 32-bit pictures; others stay as they are.
void Texture::define(const Image& image, PixelFormat format) {
    const int width = image.getWidth(), height = image.getHeight();
    if (image.getFormat() == PixelFormat::rgba8888 && format == PixelFormat::rgba4444) {
        std::vector<uint8_t> packed = toFourBits(image.getPixels());
        define(width, height, PixelFormat::rgba4444, packed.data(), packed.size());
    } else {
        // Counted from the size, since the image may hold more bytes and glCompressedTexImage2D
        // wants the exact number.
        size_t bytes = Image::bytesFor(width, height, image.getFormat());
        define(width, height, image.getFormat(), image.getPixels().data(), bytes);
    }
}

void Texture::define(int width, int height, PixelFormat format, const void* pixels, size_t bytes) {
    // The flag also keeps refillAll from locking twice: it holds the mutex when it comes here, but
    // its textures are already listed.
    if (!std::exchange(m_listed, true)) {
        std::lock_guard lock(listed().mutex);
        listed().textures.insert(this);
    }
    if (m_name == 0) m_name = GpuName(GpuName::Kind::texture);
    glBindTexture(GL_TEXTURE_2D, m_name);
    // Rows lie without gaps. GL's default of 4 would take a row of 5 alpha8 pixels for 8 bytes and
    // slant the picture.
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
    m_width = width;
    m_height = height;
    m_format = format;
    m_bytes = bytes;
    if (m_size == Size()) m_size = {static_cast<float>(width), static_cast<float>(height)};
    // A new GL texture starts with a minifying filter that needs mipmaps, and would count as
    // incomplete without these parameters.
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
    // Before the first filling there is no GL texture to change; define applies the kept values
    // later.
    if (std::exchange(m_smooth, smooth) != smooth) applyParameters();
}

void Texture::setRepeating(bool repeating) {
    if (std::exchange(m_repeating, repeating) != repeating) applyParameters();
}

// The declared size stays for those who measure by it. m_listed stays too, as the texture is in
// the list until its destructor.
void Texture::empty() {
    m_name = {};
    m_origin = {};
    m_bytes = 0;
}

}  // namespace engine
