// Widgets whose pictures are only on the web host, which takes its time.
#include "resource/down_load_manager.h"
#include "sandbox/gallery/page.h"
#include "widgets/controls/qx_lua_progress.h"
#include "widgets/controls/qx_normal_button.h"
#include "widgets/controls/qx_normal_check_box.h"
#include "widgets/pictures/qx_anim_node.h"
#include "widgets/pictures/qx_lua_scale9_sprite.h"

namespace {

// The pictures numbered 60053... are the late ones: useWeb in main.cpp deletes their files at each
// start, so they have to be fetched again.
void addLate(Page& page) {
    page.heading("图片在几秒之后才到", 30, 696);
    page.startTimer([](float seconds) { DownLoadManager::sharedInstance().update(seconds); });
    page.show(QXUISprite::create("6005300000"), "图片", 90, 600);
    // Begins with a picture from another set and asks at once for a late one in its place.
    auto* replaced = QXUISprite::create("6005200030");
    replaced->loadPIR("6005300000", {64, 64});
    page.show(replaced, "旧图留到新图来", 220, 600);

    auto* button = QXNormalButton::CreateByPIR("6005300001");
    button->SetBtnText("按钮");
    page.show(button, "先用替代图", 380, 600);
    auto* box = QXNormalCheckBox::create();
    // Five states share three pictures: the first and fourth are the same, and so are the third
    // and fifth.
    box->LoadByPIR("6005300004", "6005300005", "6005300006", "6005300004", "6005300006");
    box->SetText("已选", 20, {255, 255, 255});
    box->setSelected(true);
    page.show(box, "选择框", 510, 600);
    // Only the bar's own picture is late; its groove comes from another set.
    auto* bar = QXNormalLuaProgress::create("6005300007", "6005000002", 200, 22, 1);
    bar->SetProgressPercent(60, 100);
    page.show(bar, "进度条", 730, 600);
    auto* frame = QXLuaScale9Sprite::create();
    frame->loadPIR("6005300010");
    // With a height of 96, a frame that starts at y 552 has its middle at 600, level with the row.
    frame->setSize({150, 96});
    page.show(frame, "边框", 870, 552);
    auto* sun = QXAnimNode::create();
    sun->loadPIRAnim("6005300020", 8, 0.08f);
    page.show(sun, "", 1100, 600);
    // Set by hand at a fixed place, since show would derive it from the content size at this
    // moment.
    page.caption("动画", 1100, 552);
}

const Page::Entry entry(70, "迟到的图片", {addLate});

}  // namespace
