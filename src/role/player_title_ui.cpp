#include "role/player_title_ui.h"

#include "config/animations.h"
#include "config/tables.h"
#include "config/titles.h"
#include "map/map_manager.h"
#include "widgets/pictures/qx_anim_node.h"
#include "widgets/pictures/qx_ui_sprite.h"
#include "widgets/texts/qx_label.h"

PlayerTitleUi::PlayerTitleUi() : m_animation(QXAnimNode::create()) {
    m_animation->setVisible(false);
}

PlayerTitleUi::~PlayerTitleUi() {
    removeFromWorld();
}

// The title.

void PlayerTitleUi::setTitle(unsigned int titleId, int) {
    m_titleId = titleId;
    update(false);
}

void PlayerTitleUi::update(bool riding) {
    if (m_titleId == 0) return HideTitle();
    m_riding = riding;
    if (!m_loaded) load();
    updatePosition(m_rolePosition);
}

void PlayerTitleUi::load() {
    const ConfigTable::TitleData* title = config::findTitle(m_titleId);
    if (!title) return HideTitle();
    m_loaded = true;
    const AniTimeData* animation = config::findAnimation(std::atoll(title->InAnimation.c_str()));
    if (!animation) return;
    m_hasPictures = true;
    m_offset = engine::Vec2(title->OffSetX, title->OffSetY);
    m_animation->loadPIRAnim(animation->name, animation->Count, animation->time);
    m_animation->setOrder(m_titleId);
    if (!m_inView) Stop();
    UpdateTitleShow();
}

void PlayerTitleUi::clear() {
    HideTitle();
    m_titleId = 0;
    m_loaded = m_hasPictures = false;
}

void PlayerTitleUi::Replay() {
    if (m_titleId == 0) return;
    m_animation->PlayAgain();
    UpdateTitleShow();
}

void PlayerTitleUi::Stop() {
    m_animation->Stop();
}

void PlayerTitleUi::HideTitle() {
    Stop();
    m_animation->setVisible(false);
}

// Place.

void PlayerTitleUi::addToWorld() {
    engine::Node* layer = MapManager::getInstance().getTitleLayer();
    if (layer && !m_animation->getParent()) layer->addChild(m_animation);
}

void PlayerTitleUi::removeFromWorld() {
    m_animation->removeFromParent();
}

void PlayerTitleUi::updatePosition(const engine::Vec2& rolePosition) {
    m_rolePosition = rolePosition;
    m_animation->setPosition(rolePosition + m_offset + engine::Vec2(0, m_riding ? 45 : 15));
}

// Visibility.

void PlayerTitleUi::SetFatherOutsideVisible(bool visible) {
    m_inView = visible;
    if (visible) {
        Replay();
    } else {
        HideTitle();
    }
}

void PlayerTitleUi::setTitlePartShow(bool show) {
    if (std::exchange(m_partShows, show) != show) UpdateTitleShow();
}

void PlayerTitleUi::SetCurAvatarID(int id, bool refresh) {
    m_avatarId = id;
    if (refresh) UpdateTitleShow();
}

void PlayerTitleUi::UpdateTitleShow() {
    const auto* avatar = m_avatarId > 0 ? ConfigTable::AvatarConfig::s_kInstance.Get(m_avatarId) : nullptr;
    m_animation->setVisible(m_titleId != 0 && m_hasPictures && m_partShows && m_inView &&
                            (!avatar || avatar->IsShowRoleTitle));
}

bool PlayerTitleUi::isVisible() const {
    return m_animation->isVisible();
}

void PlayerTitleUi::SetTitleGray(bool gray) {
    m_animation->setGray(gray);
}

// The sign of a stall.

PlayerStallStateUi::PlayerStallStateUi() : m_node(engine::Node::create()) {}

PlayerStallStateUi::~PlayerStallStateUi() {
    m_node->removeFromParent();
}

void PlayerStallStateUi::setStallName(const std::string& name) {
    if (!m_label) {
        m_picture = QXUISprite::create("6000100004");
        m_node->addChild(m_picture, 1, 2);
        m_label = QXLabel::create(false);
        m_label->setFontSize(12);
        m_label->setPosition(60, 170);
        m_node->addChild(m_label, 2, 1);
        applyGray();
    }
    m_label->setString(name);
}

std::string PlayerStallStateUi::getStallName() const {
    return m_label ? m_label->getString() : "";
}

void PlayerStallStateUi::setGray(bool gray) {
    if (std::exchange(m_gray, gray) != gray && m_label) applyGray();
}

void PlayerStallStateUi::applyGray() {
    m_picture->setGray(m_gray);
    m_label->setColor(m_gray ? engine::Color3{128, 128, 128} : engine::Color3{255, 227, 166});
}
