// The picture of any map, stretched to fill a frame.
#pragma once

#include <string>

#include "engine/sprite.h"
#include "play/map_marks.h"
#include "widgets/widget.h"

class CMiniMapAsyn;

class QXBigMapBase : public Widget<engine::Node, ENT_BIG_MAP_BASE> {
public:
    static QXBigMapBase* create(float width, float height, int mapId) {
        return engine::make<QXBigMapBase>(width, height, mapId);
    }
    bool init(float width, float height, int mapId);

    // Another map. The old picture stays until the new one is there; for an id below 1 it stays.
    virtual void ResetMap(int mapId);
    // The picture's anchor, which lies at the node's origin: at first its centre.
    void SetMapActPoint(const engine::Vec2& anchor) { m_picture->setAnchorPoint(anchor); }

    void onEnter() override;
    void onExit() override;
    void update(float seconds) override;

protected:
    int getMapId() const { return m_mapId; }
    // Until the map's file is read, what follows is still that of the map before.
    bool waitsForMapFile() const { return !m_awaitedFile.empty(); }
    int getRows() const { return m_rows; }
    engine::Vec2 getMapScale() const { return m_stretch / m_divisor; }  // points for one map pixel
    const engine::Vec2& getStretch() const { return m_stretch; }        // points for one picture pixel

private:
    void requestPicture();

    engine::Ref<engine::Sprite> m_picture;
    int m_mapId = 0;
    std::string m_awaitedFile;
    CMiniMapAsyn* m_loader = nullptr;  // while the picture is awaited; loaders live for ever
    int m_rows = 0;
    engine::Vec2 m_stretch{1, 1};
    int m_divisor = MapMarks::divisor;  // map pixels for one picture pixel
};
