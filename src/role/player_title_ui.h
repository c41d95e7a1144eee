// Two plates over a player's head: the animated title, and the sign of a stall.
#pragma once

#include <string>

#include "engine/node.h"

class QXAnimNode;
class QXLabel;
class QXUISprite;

class PlayerTitleUi : public engine::Object {
public:
    static PlayerTitleUi* create() { return engine::make<PlayerTitleUi>(); }
    PlayerTitleUi();
    ~PlayerTitleUi() override;
    bool init() { return true; }

    // The title. One that is loaded stays until clear.
    void setTitle(unsigned int titleId, int /*sex*/);
    void update(bool riding);
    void clear();
    void Replay();
    void Stop();
    void HideTitle();

    // Place.
    void addToWorld();
    void removeFromWorld();
    void updatePosition(const engine::Vec2& rolePosition);
    void SetRide(bool riding) { m_riding = riding; }

    // It shows while its owner is in view, and the settings and the avatar allow it.
    void SetFatherOutsideVisible(bool visible);
    void setTitlePartShow(bool show);
    void SetCurAvatarID(int id, bool refresh);
    int GetCurAvatarID() const { return m_avatarId; }
    void UpdateTitleShow();
    bool isVisible() const;
    void SetTitleGray(bool gray);
    const QXAnimNode* getNode() const { return m_animation; }

private:
    void load();

    engine::Ref<QXAnimNode> m_animation;
    unsigned int m_titleId = 0;
    bool m_loaded = false, m_hasPictures = false, m_riding = false;
    engine::Vec2 m_offset, m_rolePosition;
    int m_avatarId = 0;
    bool m_partShows = true, m_inView = true;
};

class PlayerStallStateUi {
public:
    PlayerStallStateUi();
    ~PlayerStallStateUi();  // takes the node from its parent

    engine::Node* getNode() const { return m_node; }
    void setStallName(const std::string& name);
    std::string getStallName() const;
    void setGray(bool gray);
    bool getGray() const { return m_gray; }

private:
    void applyGray();

    engine::Ref<engine::Node> m_node;
    QXUISprite* m_picture = nullptr;  // these two come with the first name
    QXLabel* m_label = nullptr;
    bool m_gray = false;
};
