// The shared textures on which the letters of all fonts stand, so that texts are drawn together.
// Letters are added on any thread under Font::mutex; the rest is for the main one.
#pragma once

#include <atomic>
#include <vector>

#include "engine/geometry.h"
#include "engine/texture.h"

namespace engine {

class GlyphSheets {
public:
    static constexpr int side = 1024;
    static constexpr size_t most = 24;  // sheets of a megabyte

    static GlyphSheets& getInstance();

    // Finds a place for a picture of opacities, with an empty pixel around it.
    struct Place {
        const Texture* texture;
        Vec2 low, high;  // texture coordinates of the picture with its border
    };
    Place add(int width, int height, const uint8_t* rows, int bytesPerRow);
    // A sheet of its own for a picture of letters; it stays as long as it is held.
    Ref<Texture> addPicture(Image* picture);

    // Places hold for one round. When there are too many sheets, or they were lost with the drawing context,
    // a new round begins without any.
    unsigned getRound() const { return m_round; }
    void startOver();
    void startOverWhenFull();
    // Brings what was added to the GPU.
    void upload();

private:
    struct Waiting {
        Texture* texture;
        int x, y, width, height;
        std::vector<uint8_t> pixels;
    };
    std::vector<Ref<Texture>> m_textures;
    int m_x = 0, m_y = 0, m_rowHeight = 0;  // the next place on the last sheet
    std::vector<Waiting> m_waiting;
    std::vector<std::pair<Ref<Texture>, Ref<Image>>> m_waitingPictures;
    std::atomic<bool> m_anyWaiting{false};
    std::atomic<bool> m_full{false};
    std::atomic<unsigned> m_round{1};
};

}  // namespace engine
