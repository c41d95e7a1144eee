// The large look of worn equipment in a slot: over the bare body, or with the hair or hat of its wearer.
#include <algorithm>
#include <cstdlib>

#include "item/package_manager.h"
#include "item/qx_item_node.h"
#include "item/remote_role_state_mgr.h"
#include "role/role_manager.h"
#include "widgets/pictures/qx_anim_node.h"
#include "widgets/pictures/qx_ui_sprite.h"

namespace {

constexpr int male = 1;
constexpr const char *maleHead = "3000100000", *femaleHead = "3010100000";
constexpr const char *maleHair = "1990400003", *femaleHair = "1990400004";

// Higher numbers are drawn in front. Inside the preview node the body at 40 lies under the look at
// 50, with effects at 10 behind both and at 100 before both; 251 instead places the whole preview
// among the slot's own children.
enum Order {
    effectsBehind = 10,
    underlayOrder = 40,
    lookOrder = 50,
    effectsBefore = 100,
    previewOrder = 251
};

// Any sex other than 1, 0 included, gets the female look.
std::string lookOf(uint32_t typeId, int sex) {
    const EquipTypeData& type = PackageManager::getInstance().getEquipTypeData(typeId);
    return sex == male ? type.MaleEquipView : type.FemaleEquipView;
}

void stopAndHide(QXAnimNode* layer) {
    if (!layer) return;
    layer->Stop();
    layer->setVisible(false);
}

}  // namespace

// The wearer.

QXItemNode::Wearer QXItemNode::getWearer() const {
    // Without a hat the type is 0, which GetBambooHat turns into no picture.
    auto hatIn = [](const ItemMap& worn) {
        auto hat = worn.find(EquipPos::hat);
        return hat == worn.end() ? 0 : hat->second.m_dwTypeId;
    };
    // For another player's slot the looks come from the record that RemoteRoleStateMgr keeps.
    // While its role id is 0 there is nobody to describe, and a default Wearer goes out.
    if (m_otherRoleId > 0) {
        const RemoteRoleData& role = RemoteRoleStateMgr::getInstance().GetRemoteRoleData();
        return role.roleId == 0 ? Wearer{} : Wearer{role.sex, role.hairModel, hatIn(role.equipment)};
    }
    Wearer wearer{.hatTypeId = hatIn(*PackageManager::getInstance().getItemMap(EICT_Equip))};
    if (const LocalPlayer* player = RoleManager::getInstance().getLocalPlayer()) {
        wearer.sex = player->getSex();
        wearer.hair = static_cast<int>(player->getAttribute(Attribute::hair));
    }
    return wearer;
}

std::string QXItemNode::GetHair(int sex) const {
    const int hair = getWearer().hair;
    if (hair > 0) return PackageManager::getInstance().getHair(hair).View;
    return sex == male ? maleHair : femaleHair;
}

std::string QXItemNode::GetBambooHat(int sex) const {
    const uint32_t hat = getWearer().hatTypeId;
    return hat == 0 ? "" : lookOf(hat, sex);
}

// What the head shows without a helmet.
std::string QXItemNode::getHeadwear() const {
    const std::string hat = GetBambooHat(GetSex()), hair = GetHair(GetSex());
    // The hat hides the hair. If the hair's table row has no picture either, maleHair is the last
    // resort for both sexes.
    return !hat.empty() ? hat : !hair.empty() ? hair : maleHair;
}

bool QXItemNode::isBodySlot() const {
    return m_index == EquipPos::body || m_index == EquipPos::costume || m_index == EquipPos::secondBody;
}

bool QXItemNode::hasWearerPreview() const {
    const bool isWorn = m_containerType == EICT_Equip || m_containerType == EICT_Equip2;
    return isWorn && m_previewMode != noPreview && (m_index == EquipPos::head || isBodySlot());
}

// Settings.

void QXItemNode::SetEquipView(int mode) {
    // The mode must be stored first, because ClearEquipView further down reads it.
    m_previewMode = mode;
    m_showsIcon = mode != previewOnly;
    if (mode == previewOnly) m_showsEquipBack = false;
    if (m_preview) m_preview->setVisible(mode != noPreview);
    if (mode == noPreview) {
        hidePreview();
    } else if (m_preview && !m_look->isVisible() && !(m_underlay && m_underlay->isVisible())) {
        // Reached only when a preview exists and neither layer shows, so setting the same mode
        // twice doesn't start a running animation again.
        if (!HadItem()) {
            ClearEquipView();
        } else if (showsGoods()) {
            showPreview();
        }
    }
    if (m_allowsEffects > 0) m_effects.setVisible(m_showsIcon && HadItem());
    if (m_iconHolder) m_iconHolder->setVisible(m_showsIcon);
    ShowEquipBack(!HadItem());
    SetBackVisible(mode != previewOnly);
}

void QXItemNode::SetEquipViewPos(int x, int y) {
    // The place belongs to the preview node, so that node has to exist first. Scale and hue are
    // kept in members instead, and reach layers that are made later.
    InitEquipView();
    widgets::placeFromTop(*m_preview, getContentSize().height, x, y);
}

void QXItemNode::SetEquipViewScale(float scale) {
    // The floor of 0.001 keeps a zero or negative scale from collapsing or mirroring the picture.
    m_previewScale = std::max(scale, 0.001f);
    for (QXAnimNode* layer : {m_look, m_underlay}) {
        if (layer) layer->setScale(m_previewScale);
    }
}

void QXItemNode::SetEquipViewColor(int hue) {
    m_hue = hue;
    if (m_look) m_look->setHue(hue);
}

void QXItemNode::SetBody(const std::string& male, const std::string& female) {
    // Only stored: what is on screen changes the next time showPreview or ClearEquipView runs.
    m_maleBody = male;
    m_femaleBody = female;
}

// The layers.

void QXItemNode::InitEquipView() {
    auto addLayer = [this](int order) {
        QXAnimNode* layer = QXAnimNode::create();
        layer->SetUpdateTogether(true);
        layer->setScale(m_previewScale);
        m_preview->addChild(layer, order);
        return layer;
    };
    if (!m_preview) {
        addChild(m_preview = engine::Node::create(), previewOrder);
        m_previewEffects.create(*m_preview, effectsBehind, effectsBefore);
        m_look = addLayer(lookOrder);
        m_look->InitHue();
    }
    // Tested apart from the preview itself, so a slot that becomes a body slot after its preview
    // was made still gets its underlay on the next call.
    if (!m_underlay && isBodySlot()) m_underlay = addLayer(underlayOrder);
}

// False, and nothing is shown, for a picture that is no animation.
bool QXItemNode::play(QXAnimNode& layer, const std::string& picture) {
    const AniTimeData* animation = config::findAnimation(std::atoll(picture.c_str()));
    // The old animation stops whether or not a new one is found, and the returned answer lets
    // callers choose a substitute picture.
    layer.Stop();
    layer.setVisible(animation != nullptr);
    if (animation) layer.loadPIRAnim(animation->name, animation->Count, animation->time);
    return animation != nullptr;
}

// Draws a slot that holds goods. The head has one layer, for helmet, hat or hair; body slots have
// two, the bare body below and the garment above; other slots use only the upper one.
void QXItemNode::showPreview() {
    InitEquipView();
    const Wearer wearer = getWearer();
    const std::string& body = wearer.sex == male ? m_maleBody : m_femaleBody;
    const bool hasType = static_cast<int>(m_item.typeId) >= 1;
    // Kept for followHat, which compares it with the hat worn later.
    m_shownHat = wearer.hatTypeId;
    if (m_index == EquipPos::head) {
        // A worn hat wins over the helmet, which shows only when the hat gives no picture. If the
        // picture chosen is no animation, the bare head for the wearer's sex stands in.
        const bool showsHelmet = hasType && GetBambooHat(wearer.sex).empty();
        if (!play(*m_look, showsHelmet ? lookOf(m_item.typeId, wearer.sex) : getHeadwear())) {
            play(*m_look, wearer.sex == male ? maleHead : femaleHead);
        }
    } else {
        if (isBodySlot()) {
            const bool showsBody =
                PackageManager::getInstance().getEquipTypeData(m_item.typeId).IsShowBottomModel != 0;
            play(*m_underlay, showsBody ? body : "");
        }
        // With no item type, a body slot falls back to the bare body for the wearer's sex and
        // other slots to m_maleBody.
        play(*m_look, hasType ? lookOf(m_item.typeId, wearer.sex) : isBodySlot() ? body : m_maleBody);
    }
    m_look->setHue(m_hue);
}

void QXItemNode::hidePreview() {
    stopAndHide(m_look);
    stopAndHide(m_underlay);
}

void QXItemNode::ClearEquipView() {
    hidePreview();
    // The layers are hidden before this test, so nothing old stays on screen in any mode. Below
    // it, the head gets hat or hair and body slots the bare body; other slots stay empty.
    if (m_previewMode == noPreview) return;
    if (m_index == EquipPos::head) {
        InitEquipView();
        m_shownHat = getWearer().hatTypeId;
        const std::string picture = getHeadwear();
        if (!play(*m_look, picture)) m_look->loadPIRAnim(picture);  // as a single frame
        m_look->setHue(0);
        // When play fails it leaves the layer hidden, so visibility has to be set again after the
        // single frame is loaded.
        m_look->setVisible(AtlasPicture::isId(picture));
    } else if (isBodySlot()) {
        InitEquipView();
        play(*m_underlay, GetSex() == male ? m_maleBody : m_femaleBody);
    }
}

// The hat lies in a slot of its own, and changes the head's preview while that slot's content stays.
void QXItemNode::followHat() {
    // Comparing with the hat last drawn avoids restarting the animation when something else about
    // the equipment changed.
    if (!m_preview || m_index != EquipPos::head || m_shownHat == getWearer().hatTypeId) return;
    if (!HadItem()) return ClearEquipView();
    if (showsGoods() && (m_previewMode == previewOnly || m_previewMode == previewWithIcon)) showPreview();
}

void QXItemNode::ReplayEquipView() {
    for (QXAnimNode* layer : {m_look, m_underlay}) {
        // A layer that is hidden or still loading is left alone.
        if (layer && layer->isVisible() && layer->IsDownLoadFinish()) layer->PlayAgain();
    }
}

int QXItemNode::DownLoadFinishState() const {
    // The answers are -1 before a look layer exists, 0 for an empty slot, 1 while the picture is
    // loading and 2 when it is ready.
    if (!m_look) return -1;
    if (!HadItem()) return 0;
    return m_look->IsDownLoadFinish() ? 2 : 1;
}
