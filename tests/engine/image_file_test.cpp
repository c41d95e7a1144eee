/*
 * Feeds pictures built in memory to the decoder and compares the pixels that come out. PNG, JPEG
 * and PVR in its compressed container all have to end as four bytes a pixel with the colours
 * multiplied by the opacity. Cut or contradictory files have to be refused as a whole. The last
 * test carries the pixel formats on through a texture and a sprite to the screen, where an error
 * in the upload would show.
 */
#include "engine/image_file.h"

#include <cstdio>
// After the header above.
#include <jpeglib.h>

#include "engine/sprite.h"
#include "support/pictures.h"

using namespace engine;
using testing::ElementsAre;

namespace {

// Writes a JPEG of a single gray into memory. The error handler has to be in place before the
// compressor is created, since creating it can already report errors.
Bytes jpeg(int width, int height, uint8_t gray) {
    jpeg_compress_struct jpeg;
    jpeg_error_mgr errors;
    jpeg.err = jpeg_std_error(&errors);
    jpeg_create_compress(&jpeg);
    unsigned char* data = nullptr;
    unsigned long size = 0;
    // With a null pointer and a size of zero the library allocates the buffer itself, and enlarges
    // it as needed.
    jpeg_mem_dest(&jpeg, &data, &size);
    jpeg.image_width = width;
    jpeg.image_height = height;
    jpeg.input_components = 1;
    jpeg.in_color_space = JCS_GRAYSCALE;
    jpeg_set_defaults(&jpeg);
    jpeg_start_compress(&jpeg, TRUE);
    Bytes row(width, gray);
    for (int y = 0; y < height; ++y) {
        JSAMPROW start = row.data();
        jpeg_write_scanlines(&jpeg, &start, 1);
    }
    // Writes out what is still buffered and sets data and size, so the copy can only be made after
    // it.
    jpeg_finish_compress(&jpeg);
    Bytes file(data, data + size);
    jpeg_destroy_compress(&jpeg);
    // Destroying the compressor leaves the output buffer to the caller, who has to free it.
    free(data);
    return file;
}

// Gives null when the decoder refuses, so the tests can check the result like a pointer.
Ref<Image> decode(const Bytes& file) {
    Ref<Image> image = Ref<Image>::adopt(new Image);
    return decodeImage(*image, file, "The test's picture") ? image : nullptr;
}

}  // namespace

TEST(ImageFile, ReadsEveryKindPremultiplied) {
    Ref<Image> image = decode(pngOf(2, 1, {255, 100, 0, 255, 255, 100, 0, 128}));
    ASSERT_TRUE(image);
    // The second pixel has opacity 128: 255 * 128 / 255 is 128, and 100 * 128 / 255 is 50. The
    // opaque first pixel stays as it was.
    EXPECT_THAT(image->getPixels(), ElementsAre(255, 100, 0, 255, 128, 50, 0, 128));

    image = decode(jpeg(3, 2, 90));
    ASSERT_TRUE(image);
    EXPECT_EQ(image->getWidth(), 3);
    EXPECT_EQ(image->getHeight(), 2);
    // The picture has 3 * 2 pixels of four bytes, so the last one begins at byte 20 and its
    // opacity, which a JPEG doesn't have, is byte 23.
    EXPECT_EQ(image->getPixels()[20], 90);
    EXPECT_EQ(image->getPixels()[23], 255);

    // The game's atlases are multiplied already, also where their head doesn't say so.
    for (bool saysSo : {true, false}) {
        image = decode(container(pvr(rgba8888, 1, 1, {128, 50, 0, 128}, saysSo)));
        ASSERT_TRUE(image);
        // Multiplying a second time would turn 128 into 64 and 50 into 25.
        EXPECT_THAT(image->getPixels(), ElementsAre(128, 50, 0, 128));
    }
}

TEST(ImageFile, RefusesWhatIsBroken) {
    Bytes noise;
    // Varied bytes keep the compressed files from shrinking to almost nothing, so the cuts below
    // fall into real picture data.
    for (int i = 0; i < 64 * 64 * 4; ++i) noise.push_back(static_cast<uint8_t>(i * i >> 3));
    for (const Bytes& whole :
         {pngOf(64, 64, noise), jpeg(64, 64, 90), container(pvr(rgba8888, 64, 64, noise))}) {
        // The whole file has to pass first, or the refusals below would prove nothing about the
        // cuts.
        ASSERT_TRUE(decode(whole));
        for (size_t part : {whole.size() * 2 / 3, whole.size() / 3, size_t(20), size_t(4), size_t(0)})
            EXPECT_FALSE(decode(Bytes(whole.begin(), whole.begin() + part)))
                << part << " of " << whole.size();
    }
    // 65 * 64 pixels need 16640 bytes, but the noise has only 16384.
    EXPECT_FALSE(decode(container(pvr(rgba8888, 65, 64, noise))));
    // Multiplied in 32 bits, these two sides give 1, so a size computed carelessly would seem to
    // fit into the data.
    EXPECT_FALSE(decode(container(pvr(rgba8888, 0xffffffff, 0xffffffff, noise))));
    EXPECT_FALSE(decode(container(pvr(7, 64, 64, noise))));

    // Only the container, and only with a PVR picture inside.
    Ref<Image> image = Ref<Image>::adopt(new Image);
    EXPECT_TRUE(decodeCompressedPvr(*image, container(pvr(rgba8888, 64, 64, noise)), "a"));
    EXPECT_FALSE(decodeCompressedPvr(*image, pvr(rgba8888, 64, 64, noise), "b"));
    EXPECT_FALSE(decodeCompressedPvr(*image, container(pngOf(64, 64, noise)), "c"));
}

TEST(ImageFile, ReachesTheScreenInEveryPixelFormat) {
    Stage stage;
    // One block of 4 x 4 pixels in one colour, for opacity and for colour.
    const Bytes opaque{255, 0, 0, 0, 0, 0, 0, 0}, red{0xff, 0, 0, 0, 0, 0, 0, 0};
    Bytes both = opaque, fourBits, eightBits;
    // A block with opacity is 16 bytes long: the eight for opacity come first, the eight for
    // colour after them.
    both.insert(both.end(), red.begin(), red.end());
    for (int i = 0; i < 16; ++i) {
        // Read as a little-endian 16-bit number this is 0xf00f: red 15, green 0, blue 0 and
        // opacity 15.
        fourBits.insert(fourBits.end(), {0x0f, 0xf0});
        eightBits.insert(eightBits.end(), {255, 0, 0, 255});
    }
    for (const Bytes& file : {pvr(etc2Rgb, 4, 4, red), pvr(etc2Rgba, 4, 4, both),
                              pvr(rgba4444, 4, 4, fourBits), pvr(rgba8888, 4, 4, eightBits)}) {
        // Otherwise the red of the format before could hide one that draws nothing.
        stage.scene->removeAllChildren();
        Ref<Sprite> sprite = Sprite::create(Texture::create(*decode(container(file))));
        sprite->setPosition(4, 4);
        stage.scene->addChild(sprite);
        stage.frame();
        Color4 pixel = stage.pixel(4, 4);
        EXPECT_TRUE(pixel.r > 250 && pixel.g < 5 && pixel.b < 5) << testing::PrintToString(pixel);
    }
}
