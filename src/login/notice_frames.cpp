/*
 * Decides whether the operator's notice is due and builds both frames from configured texts. The
 * choice rests on two stored settings: the digest of the notice last seen and the day on which it
 * was silenced. takeTurn reads both and updates the first; the ok button writes the second when
 * there is a tick box.
 */
#include "login/notice_frames.h"

#include <algorithm>
#include <cmath>

#include "base/date_time.h"
#include "base/md5.h"
#include "base/settings.h"
#include "base/text.h"
#include "config/game_config.h"
#include "engine/log.h"
#include "login/pieces.h"
#include "widgets/pictures/atlas_picture.h"

namespace {

constexpr const char* framePicture = "6000400050";
constexpr engine::Color3 cream{255, 244, 190};

enum class NoticeWay { daily = 1, whenNew, never };

std::string configured(gameConfig::StrInfo index) {
    return gameConfig::getInstance()->getStrInfo(index);
}

NoticeWay noticeWay() {
    const auto way = static_cast<NoticeWay>(atoi(configured(gameConfig::noticeWay).c_str()));
    // atoi turns text that isn't a number into 0, so an unset or unknown rule, say 0 or 7, falls
    // back to daily.
    return way == NoticeWay::whenNew || way == NoticeWay::never ? way : NoticeWay::daily;
}

std::string today() {
    const tagDWORDTime now = GetCurrentDWORDTime();
    // The year is counted from 2000 and the padding keeps the form fixed: year 24, month 3, day 5
    // give "2024_03_05".
    return engine::format("%d_%02d_%02d", 2000 + now.year, now.month, now.day);
}

// The day on which the player asked not to see the notice again; empty when he didn't.
std::string quietDay() {
    return ClientCfg::getInstance().getString("general", "OldNoticeDate", "");
}

}  // namespace

bool NoticeFrameUI::takeTurn() {
    const std::string notice = configured(gameConfig::notice);
    // Leaves before the digest is stored, so a text held back by the rule still counts as new if
    // the rule changes.
    if (notice.empty() || noticeWay() == NoticeWay::never) return false;
    ClientCfg& settings = ClientCfg::getInstance();
    const std::string digest = c_md5_creator().make(notice.c_str());
    // A text already seen comes back under the daily rule unless it was silenced today; under
    // whenNew it doesn't. A changed text skips this and shows even on a silenced day.
    if (digest == settings.getString("general", "NoticeMD5", ""))
        return noticeWay() == NoticeWay::daily && quietDay() != today();
    settings.setString("general", "NoticeMD5", digest);
    settings.flush();
    return true;
}

bool NoticeFrameUI::init() {
    if (!Popup::init()) return false;
    setName("NoticeFrameUI");
    addFrame(framePicture);
    login::addButton(m_frame, "close", {"6000400062", {500, 490}},
                     {this, &NoticeFrameUI::OnCloseAgreeFrameCallBack});
    login::addButton(m_frame, "ok", {"6000400053", {270, 55}}, {this, &NoticeFrameUI::OnAgreeFrameCallBack});
    login::addText(m_frame, "公告", 20, cream, {252, 500}, 0);
    addNotice();
    if (noticeWay() == NoticeWay::daily) addTickBox();
    return true;
}

void NoticeFrameUI::addNotice() {
    constexpr engine::Size size{450, 360};
    auto* view = engine::ScrollView::create();
    view->setAnchorPoint({0, 0});
    view->setContentSize(size);
    view->setPosition(60, 95);
    m_frame->addChild(view);

    std::string text = configured(gameConfig::notice);
    replace_str(text, "\\n", "\n");
    engine::Label* label = login::addText(view, text, 20, cream, {});
    label->setAnchorPoint({0, 1});
    label->setBox({size.width, 0});
    view->setInnerSize(label->getContentSize());
    // The anchor is the top left corner, so y is where the text begins. A text 200 high starts at
    // 360, the top of the view; one 900 high starts at 900, the top of the scrolled area.
    label->setPosition(0, std::max(size.height, label->getContentSize().height));
}

void NoticeFrameUI::addTickBox() {
    const engine::Vec2 place{350, 55};
    auto frame = [](const char* id) { return AtlasPicture::find(id); };
    m_notAgainToday = engine::CheckBox::create();
    m_notAgainToday->setPictures(frame("6002900017"), frame("6002900018"), frame("6002900020"),
                                 frame("6002900019"), frame("6002900020"));
    // A day stored earlier ticks the box too, so pressing ok renews the silence for today.
    m_notAgainToday->setSelected(!quietDay().empty());
    m_notAgainToday->setPosition(place);
    m_frame->addChild(m_notAgainToday, 1, "notAgainToday");
    const float x = std::trunc(login::middleOf(m_notAgainToday).x + place.x) - 5;
    login::addText(m_frame, "今日不再提示", 20, {255, 255, 255}, {x, place.y}, 0);
}

void NoticeFrameUI::OnAgreeFrameCallBack() {
    // The box is null unless the rule is daily. The close button saves nothing, so a tick counts
    // only with ok.
    if (m_notAgainToday) {
        ClientCfg& settings = ClientCfg::getInstance();
        settings.setString("general", "OldNoticeDate", m_notAgainToday->isSelected() ? today() : "");
        settings.flush();
    }
    removeFromParent();
}

bool ServiceFrameUI::init() {
    if (!Popup::init()) return false;
    setName("ServiceFrameUI");
    addFrame(framePicture);
    login::addButton(m_frame, "close", {"6000400056", {280, 55}},
                     {this, &ServiceFrameUI::OnCloseAgreeFrameCallBack});
    login::addText(m_frame, "客服中心", 20, {255, 214, 0}, {280, 500});
    auto addLine = [this](float y, const char* prefix, gameConfig::StrInfo index) {
        login::addText(m_frame, prefix + configured(index), 24, cream, {80, y}, 0);
    };
    addLine(400, "QQ:  ", gameConfig::qq);
    addLine(350, "微信公众号:  ", gameConfig::weChat);
    addLine(300, "网站:  ", gameConfig::mainAddress);
    addLine(200, "投诉电话:  ", gameConfig::telephone);
    return true;
}
