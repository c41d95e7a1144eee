// The world map: the whole of the current map with its NPCs, transfers, areas and jump points, the player and
// the way ahead. A tap lets the player run there. The picture lies around the node's origin.
#pragma once

#include <optional>
#include <set>
#include <vector>

#include "map/map_point.h"
#include "play/qx_big_map_base.h"

class QXLabel;
namespace engine {
class Label;
}

class QXBigMap : public QXBigMapBase {
public:
    static constexpr ENodeType nodeType = ENT_BIG_MAP;

    static QXBigMap* create(float width, float height);
    QXBigMap();
    ~QXBigMap() override;
    bool init(float width, float height);

    // It follows the current map by itself. Areas are hidden on each new one.
    void ResetMap(int mapId) override;
    void update(float seconds) override;
    void ShowArea(int areaType, bool show);
    // The labels that it keeps up to date; each may be null.
    void BindUILabel(QXLabel* mapName, QXLabel* ownPosition, QXLabel* tappedPosition);

    // From map pixels to a place in the node, and from there to a cell.
    engine::Vec2 GetCorrectPosToMap(const engine::Vec2& position) const;
    ZVMapPoint FramePosToMapPos(const engine::Vec2& inNode) const;

    // Touches.
    void setTouchEnabled(bool enabled) { m_touchEnabled = enabled; }
    bool getTouchEnabled() const { return m_touchEnabled; }
    bool onTouchBegan(const engine::Touch& touch);
    void onTouchMoved(const engine::Touch& touch);
    void onTouchEnded(const engine::Touch& touch);
    void onTouchCancelled(const engine::Touch& touch);

private:
    engine::Rect getFrame() const;
    std::string describe(const ZVMapPoint& cell, const char* separator) const;

    bool isMapKnown() const;
    void buildMarks();
    void UpdateMapNPC();
    void UpdateTrigger();
    void UpdateArea();
    void UpdateJump(int mapId);

    void showMapName();
    void followPlayer();
    void UpdateRunPoint(const std::vector<ZVMapPoint>& route);
    static void travelTo(const ZVMapPoint& cell);

    // Layers. The mark of an area has the area's type as its tag.
    engine::Ref<engine::Node> m_areas, m_npcs, m_triggers, m_jumps, m_dots;
    engine::Ref<engine::Node> m_arrow;
    engine::Ref<engine::Label> m_fingerLabel;
    bool m_hasAllMarks = false;  // false when they were built before the map had loaded
    std::set<int> m_shownAreaTypes;

    WidgetPointer m_nameLabel, m_ownLabel, m_tappedLabel;
    std::optional<ZVMapPoint> m_ownCell;
    int m_guildId = 0;
    bool m_touchEnabled = true;
};
