/*
 * A current value and a maximum become a percentage that a progress timer shows as a partly filled
 * picture. The second kind of bar also moves an animation along with the edge of the filled part.
 * init has to succeed before the other calls, which use the bar and the glint unchecked.
 */
#include "widgets/controls/qx_lua_progress.h"

#include <cstdlib>

#include "base/text.h"
#include "config/animations.h"
#include "widgets/pictures/qx_anim_node.h"

using engine::Size;

static bool isPicture(const std::string& id) {
    return !id.empty() && id != "0";
}

void QXBaseLuaProgress::publishSize() {
    setContentSize(m_size);
    // Points at the member, not at a copy, so it follows later changes of m_size and is valid only
    // as long as the node.
    setUserData(&m_size);
}

void QXBaseLuaProgress::makeBar(const std::string& id, int style) {
    m_bar = QXNormalProgressTimer::create(id);
    m_bar->setFillStyle(style);
    m_bar->setSize(m_size);
    addChild(m_bar, 1, 2);
}

// The plain bar.

bool QXNormalLuaProgress::init(const std::string& barId, const std::string& backId, int width, int height,
                               int style) {
    if (barId.size() < 6) return false;
    m_size = {static_cast<float>(width), static_cast<float>(height)};
    // One missing measure discards both: 50 by 0 takes the picture's size, with 20 and 5 for a
    // side that has none.
    if (width < 1 || height < 1) {
        m_size = AtlasPicture::sizeOf(barId);
        if (m_size.width <= 0) m_size.width = 20;
        if (m_size.height <= 0) m_size.height = 5;
        publishSize();
    }
    m_back = QXUISprite::create(backId == "0" ? barId : backId, m_size);
    // Without a back the bar's own picture stands in unseen, so GetProgrameBack still has a node
    // to return.
    m_back->setOpacity(backId == "0" ? 0 : 255);
    addChild(m_back);
    makeBar(barId, style);
    return true;
}

void QXNormalLuaProgress::SetProgressPercent(int64_t current, int64_t maximum) {
    m_bar->setPercentage(Get100_Percent(current, maximum));
}

void QXNormalLuaProgress::ResetProgressPic(const std::string& id, const Size& size, int style) {
    if (!isPicture(id)) return;
    m_bar->ResetProgressPic(id);
    m_bar->setSize(size);
    // A style above 2 keeps the present one.
    if (style <= 2) m_bar->setFillStyle(style);
}

engine::Action* QXNormalLuaProgress::RunProgress(engine::Action* action) {
    m_bar->stopAllActions();
    return m_bar->runAction(action);
}

// The one with a glint.

bool QXAdvLuaProgress::init(const std::string& barId, const std::string& glintId, int width, int height,
                            int style) {
    m_size = {width < 21 ? 20.f : width, height < 11 ? 10.f : height};
    m_style = style;
    m_back = QXUISprite::create(barId, m_size);
    m_back->setOpacity(0);
    addChild(m_back);
    makeBar(barId, style == 3 ? -1 : style);
    m_bar->setPercentage(100);

    auto* clip = engine::ClippingNode::create(QXUISprite::create(barId, m_size));
    clip->setAlphaThreshold(0);
    addChild(clip, 2);
    QXAnimNode* glint = QXAnimNode::create();
    // An unknown animation leaves an empty node, which SetProgressPercent can still move.
    if (const auto* row = config::findAnimation(std::atoll(glintId.c_str()))) glint->loadPIRAnim(row->name);
    clip->addChild(m_glint = glint);
    return true;
}

void QXAdvLuaProgress::SetProgressPercent(int64_t current, int64_t maximum) {
    m_percentage = Get100_Percent(current, maximum);
    m_bar->setPercentage(m_percentage);
    // At 75 percent a bar 200 wide has an empty share of 0.25, so in style 1 the glint stands 50
    // to the right of its full position. Style 2 lowers it by the same share of the height; other
    // styles leave it in place.
    const float empty = 1 - m_percentage / 100;
    if (m_style == 1) m_glint->setPosition(m_adjustPosition + engine::Vec2(empty * m_size.width, 0));
    if (m_style == 2) m_glint->setPosition(m_adjustPosition - engine::Vec2(0, empty * m_size.height));
}

void QXAdvLuaProgress::ResetProgressPic(const std::string& id, const Size& size, int style) {
    if (!isPicture(id)) return;
    m_bar->ResetProgressPic(id);
    m_bar->setSize(size);
    if (style <= 2) m_bar->setFillStyle(style);
}
