// The round mini map: the picture of the current map, moved so that the player stays in the middle under an
// arrow, with markers for the creatures and transfers nearby and the names of the jump points.
#pragma once

#include <array>
#include <string>
#include <unordered_map>
#include <vector>

#include "widgets/widget.h"

class CMiniMapAsyn;
class QXUISprite;
class Role;
namespace engine {
class Container;
class Sprite;
class Texture;
}  // namespace engine

class QXMiniMapNodeUI : public Widget<engine::Node, ENT_MINI_MAP> {
public:
    // The opaque part of the frame picture is the map's shape; the picture itself isn't shown.
    static QXMiniMapNodeUI* create(const std::string& framePicture);
    QXMiniMapNodeUI();
    ~QXMiniMapNodeUI() override;
    bool init(const std::string& framePicture);

    // The pictures of the markers that are made from now on; "" and "0" change nothing. The arrow, which is
    // there already, keeps its own.
    void SetMiniMapPic(const std::string& own, const std::string& monster, const std::string& npc,
                       const std::string& guildMate, const std::string& player, const std::string& teammate,
                       const std::string& gather, const std::string& trigger);

    void onEnter() override;
    void onExit() override;
    void update(float seconds) override;

private:
    enum Kind { monsters, npcs, guildMates, players, teammates, gathers, triggers, kindCount };
    // The markers of one kind. They are children of the map's picture.
    struct Markers {
        std::string picture;
        std::unordered_map<int64_t, QXUISprite*> shown = {};  // by the creature's id or the trigger's number
        std::vector<QXUISprite*> pool = {};                   // hidden

        template <class Condition>
        void recycle(Condition isUnwanted);
    };

    void fitFrame();
    void changeMap(int mapId);
    void showPicture(engine::Texture* picture);

    static Kind kindOf(const Role& role, const Role& own);  // kindCount: it gets no marker
    void mark(Markers& markers, int64_t id, const engine::Vec2& position, bool isNear);
    void UpdateRole();
    void UpdateTrigger();
    void UpdateJump(int mapId);
    void RecycleNode(Kind kind);
    void RecycleTeleport();
    void ClearAllNods();

    engine::Ref<QXUISprite> m_frame, m_arrow;
    engine::Ref<engine::Container> m_outerClip;
    engine::Ref<engine::Sprite> m_picture;
    engine::Ref<engine::Node> m_jumps;  // null until the picture is there
    std::array<Markers, kindCount> m_markers;

    int m_mapId = -1;
    CMiniMapAsyn* m_loader = nullptr;  // while the picture is awaited; loaders live for ever
    engine::Size m_cells{100, 100};
    float m_sinceRefresh = 0;  // seconds
};
