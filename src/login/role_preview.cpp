/*
 * Builds and updates a layered figure from animation nodes, one per part, whose orders depend on
 * the kind of screen. init() makes the nodes once; dress() stores the outfit and then updates them
 * from it, and a part with nothing to show is stopped and hidden. wear() is the shared step that
 * turns a type id into a picture and a hue. Events of the nodes raise a counter, which catchUp()
 * later turns into one common restart.
 */
#include "login/role_preview.h"

#include <cstdlib>

#include "item/package_manager.h"
#include "login/pieces.h"
#include "widgets/pictures/qx_anim_node.h"

using namespace login;

namespace {

struct Orders {
    // Follows Worn::Part, as do the names in init(), so a new part needs its entry at the same
    // place in all of them.
    std::array<int, Worn::count> parts;
    int bareBody, armourBack, armourCloak;
};
constexpr Orders ordersOfChoice{{23, 25, 24, 20, 15, 5, 10, 2}, 19, 4, 9};
constexpr Orders ordersOfCreation{{33, 35, 34, 30, 22, 5, 15, 10}, 25, 4, 15};

// Equipment for these slots covers what else is worn; the second also covers the head.
constexpr int costumeSlot = 32, disguiseSlot = 103;

void stopAndHide(QXAnimNode* node) {
    node->Stop();
    node->setVisible(false);
}

bool play(QXAnimNode* node, const std::string& picture) {
    return playAnimation(node, std::atoll(picture.c_str()));
}

}  // namespace

bool RolePreview::init(Kind kind, const FigureLayout& layout) {
    m_kind = kind;
    m_layout = layout;
    Node* holder = addHolder(this, {"6000100001", {windowSize().width / 2, 0}});
    Node* frame = addHolder(holder, {"6000100124", layout.position}, 10);
    auto addPart = [&](const char* name, int order) {
        QXAnimNode* node = QXAnimNode::create();
        node->addUpdateEquipEvent({this, &RolePreview::AddReplayTimes});
        // m_bareBody is still null while its own node is being made, so that node goes without
        // InitHue(). It has to stay the first part added.
        if (m_bareBody) node->InitHue();
        frame->addChild(node, order, name);
        return node;
    };
    const Orders& orders = kind == ofChoice ? ordersOfChoice : ordersOfCreation;
    m_bareBody = addPart("bareBody", orders.bareBody);
    m_bareBody->setPosition(layout.places[Worn::body].position[man]);
    constexpr const char* names[] = {"hat", "weapon", "shield", "body", "wing", "back", "cloak", "treasure"};
    for (int part = 0; part < Worn::count; ++part) m_parts[part] = addPart(names[part], orders.parts[part]);
    m_armourBack = addPart("armourBack", orders.armourBack);
    m_armourCloak = addPart("armourCloak", orders.armourCloak);
    return true;
}

void RolePreview::dress(const Outfit& outfit) {
    using namespace Worn;
    m_outfit = outfit;
    const EquipTypeData* armour =
        outfit.equipment[body] > 0 ? &PackageManager::getInstance().getEquipTypeData(outfit.equipment[body])
                                   : nullptr;
    // Only the figure of the choice lets a costume cover anything; in the creation all that is
    // worn shows, and the bare body too.
    const bool mayCover = armour && m_kind == ofChoice;
    const bool coversHead = mayCover && armour->PosIndex == disguiseSlot;
    const bool coversRest = coversHead || (mayCover && armour->PosIndex == costumeSlot);

    UpdateEmptyBodyAnimNode();
    m_bareBody->setVisible(!mayCover || armour->IsShowBottomModel != 0);
    // Under a disguise the node of hat and hair keeps its former picture and is hidden by the next
    // line.
    if (!coversHead) UpdateOneHairAnimNode();
    m_parts[hat]->setVisible(!coversHead);
    for (Part part : {body, treasure})
        UpdateOneAnimNode(m_parts[part], outfit.equipment[part], part, outfit.colors[part]);
    // Passing 0 for a covered part makes wear() fail, which stops and hides its node. Body,
    // treasure and weapon are not covered.
    for (Part part : {wing, back, cloak})
        UpdateOneAnimNode(m_parts[part], coversRest ? 0 : outfit.equipment[part], part, outfit.colors[part]);
    UpdateOneScaleAnimNode(weapon, outfit.equipment[weapon]);
    UpdateOneScaleAnimNode(shield, coversRest ? 0 : outfit.equipment[shield]);
    // The armour can bring two more pieces, which are equipment types of their own but take the
    // color of the body slot. An id of 0 hides them.
    UpdateOneAnimNode(m_armourBack, armour ? armour->ExTergite : 0, back, outfit.colors[body]);
    UpdateOneAnimNode(m_armourCloak, armour ? armour->ExCloak : 0, m_kind == ofChoice ? cloak : back,
                      outfit.colors[body]);
}

void RolePreview::undress() {
    for (QXAnimNode* node : m_parts) {
        // The hat's node also carries the hair, so it is left as dress() set it.
        if (node != m_parts[Worn::hat]) stopAndHide(node);
    }
    stopAndHide(m_armourBack);
    stopAndHide(m_armourCloak);
}

void RolePreview::UpdateEmptyBodyAnimNode() {
    play(m_bareBody, m_layout.bare[m_outfit.sex].body);
}

// A hat takes the place of the hair.
void RolePreview::UpdateOneHairAnimNode() {
    QXAnimNode* node = m_parts[Worn::hat];
    const bool hasHat = wear(node, m_outfit.equipment[Worn::hat], m_outfit.colors[Worn::hat]);
    // The node may still have the hue of a hat worn before, which would tint the hair.
    if (!hasHat && play(node, m_layout.bare[m_outfit.sex].hair)) node->setHue(0);
    node->setPosition(m_layout.places[Worn::hat].position[m_outfit.sex]);
}

void RolePreview::UpdateOneAnimNode(QXAnimNode* node, int equipment, Worn::Part place, int color) {
    if (!wear(node, equipment, color)) return stopAndHide(node);
    node->setPosition(m_layout.places[place].position[m_outfit.sex]);
    node->setVisible(true);
}

void RolePreview::UpdateOneScaleAnimNode(Worn::Part part, int equipment) {
    m_parts[part]->setScale(m_layout.places[part].scale[m_outfit.sex]);
    UpdateOneAnimNode(m_parts[part], equipment, part, m_outfit.colors[part]);
}

// False when there is nothing to show.
bool RolePreview::wear(QXAnimNode* node, int equipment, int color) const {
    if (equipment < 1) return false;
    const EquipTypeData& type = PackageManager::getInstance().getEquipTypeData(equipment);
    // Fails as well when the type has no playable picture for this sex; the caller then hides the
    // node or shows hair.
    if (!play(node, m_outfit.sex == man ? type.MaleEquipView : type.FemaleEquipView)) return false;
    node->setHue(color > 0 ? color : type.hue);
    return true;
}

void RolePreview::catchUp() {
    // The counter is reset first, so any number of late pictures leads to one restart.
    if (std::exchange(m_nReplayTimes, 0) > 0) UpdateAllAnim();
}

void RolePreview::UpdateAllAnim() {
    for (const auto& part : m_bareBody->getParent()->getChildren()) {
        // The cast holds because init() puts nothing but QXAnimNodes into this frame; a child of
        // another type would break it.
        auto* node = static_cast<QXAnimNode*>(part.get());
        if (node->isVisible() && node->IsDownLoadFinish()) node->PlayAgain();
    }
}
