/*
 * Shows one item on the map through several nodes: a root with the icon and the shine, and a name
 * and two beams that are added to the world on their own. init sets the look for a type, addToMap
 * attaches and places the nodes, and removeFromMap detaches them and resets what must not pass to
 * the next use of the object. setVisible and updateBeams decide what is seen from the item's
 * state, its owner and the player's equipment. setPosition also keeps the manager's lists by cell
 * in step.
 */
#include "item/ground_item.h"

#include "base/item_checks.h"
#include "engine/actions.h"
#include "engine/label.h"
#include "item/ground_item_manager.h"
#include "item/item_type_data.h"
#include "item/package_manager.h"
#include "map/map_animations.h"
#include "map/map_manager.h"
#include "role/role_manager.h"
#include "skill/auto_game_set_mgr.h"
#include "widgets/pictures/qx_anim_node.h"
#include "widgets/pictures/qx_ui_sprite.h"

using engine::Vec2;

namespace {

// To whom the beams of a type of item show.
enum LightModel { everybody, owner, whoWouldGain };

constexpr float nameLineHeight = 15;  // of the names that are stacked over one cell

enum Tag { iconTag = 1, nameTag, lightTag, upperLightTag };

int64_t idOf(const std::string& picture) {
    return std::strtoll(picture.c_str(), nullptr, 10);
}

}  // namespace

// A beam of light.

void GroundItem::Beam::load(const std::string& animation, int x, int y) {
    constexpr int footBelowItem = 100;
    id = animation;
    offset = Vec2(x, y - footBelowItem);
    // With an empty id, as removeFromMap passes it, the beam counts as not loaded, and show can't
    // make it visible again.
    isLoaded = !id.empty() && playListedAnimation(*node, idOf(id));
    node->setVisible(isLoaded);
}

void GroundItem::Beam::show(bool on) {
    node->setVisible(on && isLoaded);
    if (node->isVisible()) {
        node->PlayAgain();
    } else {
        node->Stop();
    }
}

// Making and setting up.

GroundItem::GroundItem() : m_root(engine::Node::create()), m_name(engine::Label::create()) {
    m_root->addChild(m_icon = QXUISprite::create(), 0, iconTag);
    m_root->addChild(m_iconAnimation = QXAnimNode::create());
    m_root->addChild(m_shine = QXAnimNode::create());
    m_shine->addEventPlayOver([](engine::Node* shine) { shine->setVisible(false); });
    for (Beam* beam : {&m_light, &m_upperLight}) {
        beam->node = QXAnimNode::create();
        beam->node->setAnchorPoint({0.5f, 0});
    }
}

GroundItem::~GroundItem() {
    removeFromMap();
}

void GroundItem::init(unsigned int typeId, int count) {
    const PackageManager& items = PackageManager::getInstance();
    m_typeId = typeId;
    m_gold = typeId == moneyType ? count : 1;
    // The icon of money depends on the amount. Where there is none for it, the ordinary drop icon
    // of the type is used.
    const std::string coins = typeId == moneyType ? items.getGoldIconByNum(count) : "";
    loadIcon(coins.empty() ? items.getDropIconForID(typeId) : coins);

    const ItemTypeData& type = items.getItemTypeData(typeId);
    // A single character missing from the bitmap font switches the whole name to the system font.
    const bool hasItemFont = m_name->setBitmapFont("fonts/itemFont.fnt") && m_name->hasCharacters(type.Name);
    if (!hasItemFont) m_name->setSystemFont();
    m_name->setFontSize(hasItemFont ? 18.382f : nameLineHeight);
    m_name->setString(type.Name);
    m_name->setColor(type.color);
    m_name->setShadow({51, 51, 51, 255}, {1, 1});

    m_lightModel = type.lightModel;
    m_light.load(type.lightbeam, type.lightX, type.lightY);
    m_upperLight.load(type.upperlightbeam, type.upperlightX, type.upperlightY);
}

void GroundItem::loadIcon(const std::string& picture) {
    const bool isAnimated = playListedAnimation(*m_iconAnimation, idOf(picture));
    m_iconAnimation->setVisible(isAnimated);
    m_icon->setVisible(!isAnimated);
    if (isAnimated) return;
    m_iconAnimation->Stop();
    m_icon->setFrame(nullptr);  // or the previous item's icon would show until the new one arrives
    m_icon->loadPIR(picture);
}

void GroundItem::addToMap(const Vec2& position, bool newDrop) {
    MapManager& map = MapManager::getInstance();
    // The name and the beams are attached and detached together with the root, so the root's
    // parent tells for all of them. A repeated call only moves the item.
    if (!m_root->getParent()) {
        map.addGroundItem(m_root);
        map.addWorldChild(m_light.node, 0, lightTag);
        map.addWorldChild(m_upperLight.node, 0, upperLightTag);
        map.addWorldChild(m_name, 0, nameTag);
    }
    m_root->setVisible(true);
    // ShowName takes the root's visibility into account, so the root has to be made visible first.
    ShowName();
    setPosition(position);

    if (newDrop) PackageManager::getInstance().playSoundEffect(m_typeId, PackageManager::ItemSound::drop);
    if (newDrop && !m_hasHopped && isShineWanted()) {
        constexpr float seconds = 0.2f, height = 20;
        m_icon->runAction(engine::JumpTo::create(seconds, {0, 0}, height, 1));
    }
    // Set even if the item didn't hop, so a later call for the same item doesn't make it hop until
    // removeFromMap resets the mark.
    m_hasHopped = true;

    constexpr int64_t shine = 7408700000;
    playListedAnimation(*m_shine, shine, 1);
    m_shine->setVisible(false);
}

void GroundItem::removeFromMap() {
    setVisible(false);
    for (Beam* beam : {&m_light, &m_upperLight}) {
        beam->load("", 0, 0);
        beam->node->removeFromParent();
    }
    m_name->removeFromParent();
    m_root->removeFromParent();
    m_root->cleanup();
    m_icon->setPosition(0, 0);
    // The object goes back to a pool, and its next item must be able to hop and shine again.
    m_hasHopped = m_hasShone = false;
}

void GroundItem::removeFromParentVec() {
    GroundItemManager::getInstance().delItemForBox(this);
}

// Whose it is.

void GroundItem::setOwnerId(int64_t id) {
    m_ownerId = id;
    // addToMap doesn't decide about the beams, and the manager sets the owner after it, so a fresh
    // drop gets them shown or hidden here.
    if (!m_light.id.empty()) updateBeams();
}

void GroundItem::SubProtectTime(float seconds) {
    if (m_protection > 0) m_protection -= seconds;
}

// Null for an empty slot.
static const EquipTypeData* wornAt(int position) {
    PackageManager& items = PackageManager::getInstance();
    const ItemDataInfo* worn = items.getWornAtPosIndex(position);
    return worn ? &items.getEquipTypeData(worn->m_dwTypeId) : nullptr;
}

// Things that can't be worn count as better. For a pair, one weaker piece is enough: with rings of
// rank 40 and 20, a ring of rank 30 is better because 20 < 30. An empty slot of a pair has rank 0.
bool GroundItem::IsBetterMyEquip(int typeId) {
    if (!isBeEquipItem(typeId)) return true;
    const EquipTypeData& candidate = PackageManager::getInstance().getEquipTypeData(typeId);
    const auto outranks = [&](int position) {
        const EquipTypeData* worn = wornAt(position);
        return (worn ? worn->RankIndex : 0) < candidate.RankIndex;
    };
    constexpr int firstOfPairs[] = {5, 9, 35};  // such as the two rings
    for (int first : firstOfPairs) {
        if (candidate.PosIndex == first || candidate.PosIndex == first + 1)
            return outranks(first) || outranks(first + 1);
    }
    // An empty single slot is a gain for a piece of rank 0 too, which outranks alone would refuse,
    // since 0 < 0 is false.
    return !wornAt(candidate.PosIndex) || outranks(candidate.PosIndex);
}

// Place.

void GroundItem::setPosition(const Vec2& position) {
    const MapManager& map = MapManager::getInstance();
    GroundItemManager& ground = GroundItemManager::getInstance();
    // The manager finds the item's list by m_cell, so the item must leave the old list before
    // m_cell changes. It is filed again only if it was filed before; a new drop is filed by the
    // manager after addToMap.
    const bool wasFiled = ground.delItemForBox(this);
    m_cell = map.getTitleForMap(position);
    if (wasFiled) ground.addItemToBox(this);

    m_root->setPosition(position);
    m_light.node->setPosition(position + m_light.offset);
    m_upperLight.node->setPosition(position + m_upperLight.offset);
    // Each other item of the cell lifts the name by one line: with two others it stands 15 * (1 +
    // 2) = 45 above the position.
    m_name->setPosition(position + Vec2(0, nameLineHeight * (1 + ground.calOffsetY(position, this))));

    const int top = static_cast<int>(map.getMaxZOrderAtPoint(position));
    m_light.node->setOrder(top - 10);
    m_upperLight.node->setOrder(top - 9);
    TopTouch(false);
}

void GroundItem::setPosY(int line) {
    constexpr float lineHeight = 12;
    m_name->setPosition(getPosition() + Vec2(0, lineHeight * line));
}

void GroundItem::TopTouch(bool top) {
    constexpr int aboveOtherNames = 10000;
    const MapManager& map = MapManager::getInstance();
    const int highest = static_cast<int>(map.getMaxZOrderAtPoint(getPosition()));
    m_root->setOrder(top ? highest : static_cast<int>(map.getZOrderAtPoint(getPosition())));
    // With a highest order of 500, the name lies at 501, or at 10500 while the item is on top.
    m_name->setOrder(highest + (top ? aboveOtherNames : 1));
}

void GroundItem::runOutAction(const Vec2& from) {
    using namespace engine;
    constexpr float secondsPerCell = 0.25f, height = 120;
    const Vec2 place = getPosition();
    // The longer way in whole cells of 60 by 40. From 150 across and 40 up, 2.5 and 1 give 2 cells
    // and so 0.5 seconds; less than one cell still takes 0.25.
    const float cells =
        std::trunc(std::max(std::abs(place.x - from.x) / 60, std::abs(place.y - from.y) / 40));
    // The name and the beams aren't children of the root, so they wouldn't follow its jump but
    // would stand at the target already.
    m_name->setVisible(false);
    m_light.node->setVisible(false);
    m_upperLight.node->setVisible(false);
    m_root->setPosition(from);
    m_root->runAction(
        Sequence::create({JumpTo::create(secondsPerCell * std::max(1.f, cells), place, height, 1),
                          Call::create([this] { ShowName(); })}));
}

// Look.

void GroundItem::setVisible(bool visible) {
    m_root->setVisible(visible);
    m_name->setVisible(visible && m_showsName);
    updateBeams();
}

void GroundItem::updateBeams() {
    const LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    bool shown = false;
    if (isVisible() && m_lightModel == whoWouldGain) {
        shown = IsBetterMyEquip(m_typeId);
    } else if (isVisible() && m_lightModel == owner) {
        shown = m_ownerId < 0 || (player && m_ownerId == player->getID());
    } else if (isVisible()) {
        // For a remaining model the beams stay as they are while the item has an owner, and show
        // when it has none.
        if (m_lightModel != everybody && m_ownerId >= 0) return;
        shown = true;
    }
    m_light.show(shown);
    m_upperLight.show(shown);
}

void GroundItem::ShowName() {
    const AutoGameSetMgr& settings = AutoGameSetMgr::getInstance();
    m_showsName = settings.GetAutoGameFunEvent(GameSwitch::showAllItemNames) != 0 ||
                  settings.IsAutoItemShowName(m_typeId);
    m_name->setVisible(m_showsName && isVisible());
}

bool GroundItem::isShineWanted() {
    return AutoGameSetMgr::getInstance().GetAutoGameFunEvent(GameSwitch::itemShine) > 0;
}

void GroundItem::showSunShine(bool on) {
    // The manager calls this on each update. Comparing with the former state makes the shine start
    // once when it is turned on, not anew each time.
    if (std::exchange(m_hasShone, on) == on) return;
    m_shine->setVisible(on);
    if (on) m_shine->PlayAgain();
}

void GroundItem::setAlpha(bool faint) {
    for (QXAnimNode* part : {m_iconAnimation, m_light.node.get(), m_upperLight.node.get()})
        part->setOpacity(faint ? 1 : 255);
}
