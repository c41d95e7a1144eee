// Bars that show a share. They are made at their parent's origin; the script places them.
#include "bindings/binding.h"
#include "bindings/ui/ui.h"
#include "widgets/controls/qx_multi_hp_progress.h"

namespace {

using AnyBar = lua::OneOf<QXBaseLuaProgress, QXMultiHpProgress>;

// Takes no position, unlike the creators that go through bindings::add. The answer is what
// joinWindow returns, or 0 if the bar couldn't be made.
int createBar(engine::Node& parent, const std::string& name, lua::PictureKey picture, lua::PictureKey back,
              int style, lua::Length width, lua::Length height) {
    // Width and height are raised to at least 1, so a script may pass 0 or a negative length: 0 by
    // -3 becomes 1 by 1.
    auto* bar = QXNormalLuaProgress::create(picture.id, back.id, std::max<int>(width, 1),
                                            std::max<int>(height, 1), style);
    if (!bar) return 0;
    bar->setWndTag(true);
    return bar->joinWindow(parent, name);
}

// The two unnamed numbers are accepted and ignored; they hold their places in the argument list so
// that x and y arrive as the tenth and eleventh arguments. Removing them would shift what scripts
// pass.
int createAnimatedBar(engine::Node& parent, const std::string& name, lua::PictureKey animation,
                      lua::PictureKey picture, int style, lua::Length width, lua::Length height, int, int,
                      int x, int y) {
    // The picture comes before the animation here, the reverse of this function's own parameters.
    // Both are ids of the same type, so the compiler wouldn't notice a swap.
    auto* bar = QXAdvLuaProgress::create(picture.id, animation.id, width, height, style);
    if (!bar) return 0;
    // x and y go to the bar's adjustment and not to its own position.
    bar->SetAdjustPos(engine::Vec2(x, y));
    return bar->joinWindow(parent, name);
}

int createBarOfLines(engine::Node& parent, const std::string& name, lua::PictureKey picture, int style,
                     int lineAmount, int lineLimit, float runTime, const std::string& linePictures) {
    // Negative counts become 0, and the run time is at least 0.01, so 0 or a negative time still
    // gives a short positive one.
    auto* bar = QXMultiHpProgress::create(picture.id, style, std::max(lineAmount, 0), std::max(lineLimit, 0),
                                          std::max(0.01f, runTime), linePictures);
    if (!bar) return 0;
    bar->setWndTag(true);
    return bar->joinWindow(parent, name);
}

// The maximum is raised to at least 1, so a script that passes 0 for an unknown maximum doesn't
// hand the bar a zero to divide by. The value itself goes through as it is. Both are 64 bits wide,
// so large amounts aren't cut.
void setShare(AnyBar bar, int64_t value, int64_t maximum) {
    bar->SetProgressPercent(value, std::max<int64_t>(maximum, 1));
}

// Reads back through the call that both kinds of bar share, so no case by kind is needed.
int getPercentage(AnyBar bar) {
    return bar->GetProgressPercent();
}

void setPicture(AnyBar bar, lua::PictureKey picture, lua::FineLength width, lua::FineLength height, int style,
                const std::string& linePictures) {
    // Bars of several lines need the pictures of their lines as well, so they are picked out first
    // and have their own call. For other bars linePictures is ignored.
    if (auto* lines = bar.as<QXMultiHpProgress>())
        return lines->ResetProgressPicEx(picture.id, {width, height}, style, linePictures);
    bar->ResetProgressPic(picture.id, {width, height}, style);
}

// The counts of lines exist only for this kind of bar, hence the narrower parameter than AnyBar in
// the functions above.
int getFilledLines(QXMultiHpProgress& bar) {
    return bar.GetCurLineCount();
}

int getAllLines(QXMultiHpProgress& bar) {
    return bar.GetMaxLineCount();
}

// Three creators make three kinds of bar, while the entries for the percentage and the picture
// serve them through AnyBar. Those with Multi in their names take only the bar of several lines.
constexpr std::initializer_list<LuaEntry> functions = {
    {"ProgressCreate", lua::native<createBar>, "P_NormalProgressCreate"},
    {"P_AnimProgressCreate", lua::native<createAnimatedBar>},
    {"ProgressMultiHpCreate", lua::native<createBarOfLines>},
    {"ProgressSetPercent", lua::native<setShare>, "P_ProgressSetPercent"},
    {"ProgressGetPercent", lua::native<getPercentage>, "P_ProgressGetPercent"},
    {"ProgressResetPic", lua::native<setPicture>, "P_ProgressResetPic"},
    {"ProgressMultiNeedReset", lua::method<&QXMultiHpProgress::SetNeedResetPercent>},
    {"ProgressGetMultiCurLineCount", lua::native<getFilledLines, 1>},
    {"ProgressGetMultiMaxLineCount", lua::native<getAllLines, 1>},
    {"ProgressSetMultiDefaultLineHp", lua::method<&QXMultiHpProgress::SetMaxDefaultLineHp>},
};

}  // namespace

// Like its siblings for the other widgets, this fills "QX_UI", so these names share one space with
// theirs.
void registerProgressBarFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_UI", functions);
}
