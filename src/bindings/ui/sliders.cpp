// Sliders.
#include <algorithm>

#include "bindings/binding.h"
#include "bindings/ui/ui.h"
#include "widgets/controls/qx_normal_slider.h"

namespace {

template <Origin origin>
int createSlider(engine::Node& parent, const std::string& name, lua::PictureKey picture,
                 const std::string& changeFunction, int x, int y) {
    QXNormalSlider* slider = QXNormalSlider::create();
    slider->LoadByPIR(picture.id, picture.plus(1), picture.plus(2), picture.plus(3), picture.plus(4));
    slider->SetLuaChangeEvent(changeFunction);
    return bindings::add(*slider, parent, name, origin, x, y);
}

// Only the player's finger gets beyond 100, whatever the maximum.
void setValue(QXNormalSlider& slider, int value) {
    slider.setPercent(std::clamp(value, 0, 100));
}

void setMaximum(QXNormalSlider& slider, int maximum) {
    slider.setMaxPercent(std::max(maximum, 2));
}

constexpr std::initializer_list<LuaEntry> functions = {
    {"Nivra_SliderCreate", lua::native<createSlider<Origin::engine>>, "Nivra_P_SliderCreate"},
    {"SliderCreate", lua::native<createSlider<Origin::window>>, "P_SliderCreate"},
    {"SliderSetPercent", lua::native<setValue>, "P_SliderSetPercent"},
    {"SliderGetPercent", lua::method<&QXNormalSlider::getPercent, QXNormalSlider>, "P_SliderGetPercent"},
    {"SliderSetMaxPercent", lua::native<setMaximum>},
    {"Slider_SetBallDownLua", lua::method<&QXNormalSlider::SetLuaBallDownEvent>},
    {"Slider_SetBallUpLua", lua::method<&QXNormalSlider::SetLuaBallUpEvent>},
    {"SliderLuaTouchOnly", lua::method<&QXNormalSlider::SetOnlyTouchActLua>},
};

}  // namespace

void registerSliderFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_UI", functions);
}
