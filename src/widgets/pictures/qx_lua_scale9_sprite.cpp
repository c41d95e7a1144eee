/*
 * Builds a frame from nine atlas pictures, which NinePieces arranges to the content size. loadPIR2
 * works out the picture names and asks for the atlases; when a load reports back, updateSize looks
 * up all nine frames again and arranges them. setSizeEx ends in the same step, after it has
 * published the size through the user data.
 */
#include "widgets/pictures/qx_lua_scale9_sprite.h"

#include "base/pictures.h"
#include "engine/frame_cache.h"

using engine::Size;

QXLuaScale9Sprite::QXLuaScale9Sprite() : WidgetTouches(this, this, 49), m_pieces(*this) {}

QXLuaScale9Sprite* QXLuaScale9Sprite::create(const std::string& id) {
    QXLuaScale9Sprite* frame = create();
    const Size piece = AtlasPicture::sizeOf(id);
    frame->loadPIR(id);
    frame->setSizeEx({3 * piece.width, 3 * piece.height});
    return frame;
}

bool QXLuaScale9Sprite::init() {
    setUserData(&m_preferredSize);
    setLookReachesProtected(true);
    return true;
}

void QXLuaScale9Sprite::loadPIR(const std::string& id) {
    if (id.size() < 6) return;
    std::array<std::string, 9> ids;
    ids.fill(id);
    loadPIR2(ids);
}

void QXLuaScale9Sprite::loadPIR2(std::array<std::string, 9> ids) {
    for (std::string& id : ids) {
        if (id.empty() || id == "0") id = "6000100064";
    }
    if (ids[0].size() < 6) return;
    m_name = ids[0];
    // Piece i is counted on from its own id, so nine equal ids give nine pictures in a row. The
    // names must be set before the loads, whose callback reads them in updateSize.
    for (int i = 0; i < 9; ++i) m_pictures[i] = getZPKImageName(ids[i], i) + ".png";

    auto before = std::exchange(m_atlases, {});  // what stays in use isn't given back in between
    for (int i = 0; i < 9; ++i) {
        // Ids with the same first five characters share one load: nine equal ids load once, while
        // 6000100064 and 6000200064 need two.
        const bool isAsked = std::any_of(ids.begin(), ids.begin() + i, [&](const std::string& other) {
            return other.substr(0, 5) == ids[i].substr(0, 5);
        });
        if (isAsked) continue;
        m_atlases.push_back(std::make_unique<AtlasPicture>());
        m_atlases.back()->load(ids[i], [this](bool) { updateSize(); });
    }
}

void QXLuaScale9Sprite::setSizeEx(const Size& size) {
    PriSetSize(size);
    setContentSize(size);
    updateSize();
}

void QXLuaScale9Sprite::PriSetSize(const Size& size) {
    m_preferredSize = size;
}

void QXLuaScale9Sprite::updateSize() {
    std::array<engine::Frame*, 9> frames;
    for (int i = 0; i < 9; ++i) frames[i] = engine::FrameCache::getInstance().find(m_pictures[i]);
    m_pieces.arrange(frames, getContentSize());
}

void QXLuaScale9Sprite::SetGray(bool gray) {
    m_pieces.setGray(gray);
}

bool QXLuaScale9Sprite::IsGray() const {
    return m_pieces.isGray();
}
