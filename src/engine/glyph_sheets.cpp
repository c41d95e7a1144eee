/*
 * Packs letters into square sheets, row by row from the upper left corner, and opens a new sheet
 * when the last has no room. Adding only copies pixels into a queue; upload later brings them to
 * the textures. Starting over drops all sheets and raises the round, which makes earlier places
 * invalid.
 */
#include "engine/glyph_sheets.h"

#include "engine/font.h"

namespace engine {

GlyphSheets& GlyphSheets::getInstance() {
    static GlyphSheets* instance = new GlyphSheets;
    return *instance;
}

GlyphSheets::Place GlyphSheets::add(int width, int height, const uint8_t* rows, int bytesPerRow) {
    width += 2;
    height += 2;
    if (m_x + width > side) {
        m_x = 0;
        // The next row begins below the tallest letter of this one.
        m_y += std::exchange(m_rowHeight, 0);
    }
    if (m_textures.empty() || m_y + height > side) {
        // Set when a sheet beyond the limit is needed. The letter still gets its place there;
        // startOverWhenFull acts on the mark later.
        m_full = m_textures.size() >= most;
        m_textures.push_back(Ref<Texture>::adopt(new Texture));
        m_x = m_y = m_rowHeight = 0;
    }
    Waiting letter{m_textures.back(), m_x, m_y, width, height, std::vector<uint8_t>(width * height)};
    for (int row = 0; row < height - 2; ++row) {
        // The buffer starts as zeros, so the border stays empty. A letter 10 pixels wide has rows
        // of 12 here, and its first pixel goes to index 13.
        std::copy_n(rows + row * bytesPerRow, width - 2, &letter.pixels[(row + 1) * width + 1]);
    }
    m_waiting.push_back(std::move(letter));
    m_anyWaiting = true;

    const float pixel = 1.f / side;
    // `low` takes the larger y, because rows in the sheet count downwards.
    Place place{m_textures.back(), Vec2(m_x, m_y + height) * pixel, Vec2(m_x + width, m_y) * pixel};
    m_x += width;
    m_rowHeight = std::max(m_rowHeight, height);
    return place;
}

Ref<Texture> GlyphSheets::addPicture(Image* picture) {
    auto texture = Ref<Texture>::adopt(new Texture);
    // The size is known at once, while the pixels wait for upload.
    texture->setSize({float(picture->getWidth()), float(picture->getHeight())});
    m_waitingPictures.emplace_back(texture, picture);
    m_anyWaiting = true;
    return texture;
}

void GlyphSheets::startOverWhenFull() {
    if (m_full) startOver();
}

void GlyphSheets::startOver() {
    std::lock_guard lock(Font::mutex());
    for (Texture* texture : m_textures) {
        // The frame that is being drawn may still show it.
        texture->retain();
        keepForFrame(texture);
    }
    m_textures.clear();
    // Waiting letters point to their sheets without holding them, so they must go too. Waiting
    // pictures hold their textures and stay.
    m_waiting.clear();
    m_full = false;
    ++m_round;
}

void GlyphSheets::upload() {
    // Read without the lock, so that a frame without new letters never waits for other threads.
    if (!m_anyWaiting) return;
    std::lock_guard lock(Font::mutex());
    for (const Waiting& letter : m_waiting) {
        if (!letter.texture->hasPixels()) {
            letter.texture->fill(
                *Image::create(side, side, PixelFormat::alpha8, std::vector<uint8_t>(side * side)));
            letter.texture->setOrigin({});  // the fonts draw lost letters again
        }
        letter.texture->fillPart(letter.x, letter.y, letter.width, letter.height, letter.pixels.data());
    }
    for (const auto& [texture, picture] : m_waitingPictures) texture->fill(*picture);
    m_waiting.clear();
    m_waitingPictures.clear();
    m_anyWaiting = false;
}

}  // namespace engine
