/*
 * Loads the picture of a map and stretches it over the node's whole area. ResetMap notes the map's
 * file, requestPicture asks for the picture once that file gives a size, and update, which runs
 * while the node is in the scene, puts it up when it arrives. The row count, divisor and stretch
 * found on the way are what a derived map uses to place its marks.
 */
#include "play/qx_big_map_base.h"

#include "config/tables.h"
#include "map/map_manager.h"
#include "map/zv_tmx_tiled_map_fast.h"
#include "resource/zq_animation_cache.h"

// Small maps have a picture of double size.
static int pictureScale(float columns, float rows) {
    // Both sides count: 69 by 69 cells give 2, but 70 by 30 give 1.
    constexpr int large = 70;
    return columns < large && rows < large ? 2 : 1;
}

bool QXBigMapBase::init(float width, float height, int mapId) {
    if (!Node::init()) return false;
    setContentSize({width, height});
    addChild(m_picture = engine::Sprite::create());
    ResetMap(mapId);
    return true;
}

void QXBigMapBase::ResetMap(int mapId) {
    // The loader of another map is dropped, or its late picture would be shown for the new one.
    if (std::exchange(m_mapId, mapId) != mapId) m_loader = nullptr;
    m_awaitedFile = mapId < 1 ? "" : MapManager::getInstance().GetMapTmxName(mapId);
    if (waitsForMapFile()) requestPicture();
}

void QXBigMapBase::requestPicture() {
    MapManager& maps = MapManager::getInstance();
    const engine::Size cells = maps.getMapForName(m_awaitedFile)->getMapSize();
    // Without a size the file's name stays noted, and update tries again in the next frame.
    if (cells.width <= 0 || cells.height <= 0) return;
    m_awaitedFile.clear();
    m_loader = ZQAnimationCache::getInstance().getMiniMap(maps.GetMimiMapFileName(m_mapId),
                                                          pictureScale(cells.width, cells.height));

    const MapBoxInfo* box = maps.GetMapBoxSize(maps.getMapCopyName(m_mapId));
    if (!box || box->SceneWidth <= 0 || box->SceneHeight <= 0) return;
    m_rows = box->SceneHeight;
    m_divisor = MapMarks::divisor / pictureScale(box->SceneWidth, box->SceneHeight);
    const engine::Size frame = getContentSize();
    // A picture 1200 pixels wide in a frame of 600 points gives 0.5. Height is reckoned
    // separately, so proportions may change.
    m_stretch = {frame.width / (box->SceneWidth * MapMarks::cellSize.width / m_divisor),
                 frame.height / (box->SceneHeight * MapMarks::cellSize.height / m_divisor)};
}

void QXBigMapBase::onEnter() {
    Node::onEnter();
    startUpdates();
}

void QXBigMapBase::onExit() {
    Node::onExit();
    stopUpdates();
}

void QXBigMapBase::update(float) {
    if (engine::Texture* picture = MapMarks::takePicture(m_loader)) {
        m_picture->setTexture(picture);
        m_picture->setScale(m_stretch.x, m_stretch.y);
    }
    if (waitsForMapFile()) requestPicture();
}
