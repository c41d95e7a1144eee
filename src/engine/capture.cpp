/*
 * Saves the coming frame as a PNG in three steps: the pixels are read just before the frame is
 * presented, a pool task encodes and writes them, and the callback then gets the result and the
 * path.
 */
#include "engine/capture.h"

#include <png.h>

#include <vector>

#include "engine/files.h"
#include "engine/main_loop.h"
#include "engine/task_pool.h"
#include "engine/view.h"

namespace engine {

// Rows from the top, 4 bytes a pixel. The screen isn't see-through, whatever the opacity left in it.
static bool writePng(const std::string& path, int width, int height, std::vector<uint8_t> pixels) {
    // Every fourth byte from the fourth on is an opacity.
    for (size_t i = 3; i < pixels.size(); i += 4) pixels[i] = 255;
    png_image png{};
    png.version = PNG_IMAGE_VERSION;
    png.format = PNG_FORMAT_RGBA;
    png.width = width;
    png.height = height;
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(png);
    std::vector<uint8_t> file(size);
    // The size goes in as the room available and comes back as the bytes used, so only those are
    // written. If encoding fails, no file is written.
    return png_image_write_to_memory(&png, file.data(), &size, 0, pixels.data(), 0, nullptr) &&
           Files::getInstance().write(path, file.data(), size);
}

void captureScreen(const std::string& fileName, Callback<void(bool, const std::string&)> done) {
    std::string path = Files::getInstance().getWritablePath() + fileName;
    Ref<Object> held(done.getObject());
    View& view = View::getInstance();
    if (!view.isOpen()) {
        // Posted rather than called here, so the callback doesn't run inside this function.
        MainLoop::getInstance().post([=] { done(false, path); });
        return;
    }
    view.beforePresenting([=, &view] {
        Size size = view.getFrameSize();
        // Shared by both functions below: the task sets it and the last step reads it.
        auto written = std::make_shared<bool>(false);
        TaskPool::getInstance().run(
            TaskPool::Kind::other,
            [=, pixels = view.readPixels()] {
                *written =
                    writePng(path, static_cast<int>(size.width), static_cast<int>(size.height), pixels);
            },
            [=] { done(*written, path); });
    });
}

}  // namespace engine
