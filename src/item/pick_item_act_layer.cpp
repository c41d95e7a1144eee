/*
 * Shows picked items flying to the bag button. A flight is noted under the item's id on the ground
 * and taken out when it is played, so it plays at most once. Playing it picks an animation or a
 * still picture, reuses an idle child or adds a new one, and hands it to fly(), whose last action
 * puts it back among the idle ones. The target is the position that UpdateBagPos stored last, so
 * that method must run again when the button moves.
 */
#include "item/pick_item_act_layer.h"

#include <cstdlib>

#include "engine/actions.h"
#include "item/package_manager.h"
#include "role/role_manager.h"
#include "widgets/controls/qx_normal_button.h"
#include "widgets/cpp_lua.h"
#include "widgets/pictures/qx_anim_node.h"
#include "widgets/pictures/qx_ui_sprite.h"

using engine::Vec2;

namespace {

std::string iconOf(int typeId, int64_t amount) {
    const PackageManager& items = PackageManager::getInstance();
    // Money looks different by amount. If no range holds the amount, the usual drop icon is taken.
    const std::string coins = typeId == ItemTypeData::moneyTypeId ? items.getGoldIconByNum(amount) : "";
    return coins.empty() ? items.getDropIconForID(typeId) : coins;
}

// One that has landed, or null.
template <class Picture>
Picture* takeFree(std::vector<Picture*>& free) {
    if (free.empty()) return nullptr;
    Picture* picture = free.back();
    free.pop_back();
    return picture;
}

}  // namespace

bool PickItemActLayer::init(int bagButtonHandle) {
    if (!engine::Layer::init()) return false;
    m_bagButtonHandle = bagButtonHandle;
    UpdateBagPos();
    return true;
}

void PickItemActLayer::UpdateBagPos() {
    const auto* button =
        IsRunning() ? CppLua::getInstance().find<QXNormalButton>(m_bagButtonHandle) : nullptr;
    if (!button) m_bagButtonHandle = 0;
    // The button's position is relative to its parent, so the parent converts it.
    m_bagPosition =
        button && button->getParent() ? button->getParent()->toWorld(button->getPosition()) : Vec2();
}

void PickItemActLayer::AddPickItemActData(int64_t id, int typeId, const Vec2& position, int64_t amount) {
    if (IsRunning()) m_flights[id] = {typeId, position, amount};
}

// The player stands in the middle of the screen.
void PickItemActLayer::PlayPickItemActData(int64_t id) {
    // Taken out before the player is tested, so the note is used up even if nothing can be shown.
    const auto noted = m_flights.extract(id);
    const LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    if (!noted || !player) return;
    const Flight& flight = noted.mapped();
    const Vec2 middle(getContentSize().width / 2, getContentSize().height / 2);
    // In a layer of 800 by 600, with the player at (1000, 1000) and the item at (1050, 980), the
    // flight starts at (450, 280).
    const Vec2 start = middle - player->getPosition() + flight.position;
    const std::string icon = iconOf(flight.typeId, flight.amount);

    if (const AniTimeData* row = config::findAnimation(std::atoll(icon.c_str()))) {
        // An animation stops its own actions when it starts, so a holder flies in its place.
        QXAnimNode* animation = takeFree(m_freeAnimations);
        if (!animation) {
            engine::Node* holder = engine::Node::create();
            holder->addChild(animation = QXAnimNode::create());
            addChild(holder);
        }
        animation->loadPIRAnim(row->name, row->Count, row->time);
        return fly(animation->getParent(), start, [this, animation] { HideAmi(animation); });
    }
    QXUISprite* picture = takeFree(m_freeIcons);
    if (!picture) addChild(picture = QXUISprite::create());
    picture->loadPIR(icon);
    fly(picture, start, [this, picture] { HidePic(picture); });
}

void PickItemActLayer::fly(engine::Node* picture, const Vec2& start, const engine::Callback<void()>& landed) {
    picture->setPosition(start);
    picture->setVisible(true);
    // The callback comes last, after the picture is hidden. If it were freed sooner, another
    // flight could take it in mid-air.
    picture->runAction(engine::Sequence::create({engine::Delay::create(0.125f),
                                                 engine::JumpTo::create(0.5f, m_bagPosition, 20, 1),
                                                 engine::Hide::create(), engine::Call::create(landed)}));
}

void PickItemActLayer::HidePic(QXUISprite* icon) {
    m_freeIcons.push_back(icon);
}

void PickItemActLayer::HideAmi(QXAnimNode* animation) {
    // The flight's actions hid only the holder, so the animation inside has to be stopped
    // separately.
    animation->Stop();
    m_freeAnimations.push_back(animation);
}
