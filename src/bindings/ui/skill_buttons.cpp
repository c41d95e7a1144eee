// Skill buttons, the wheel that carries them, and the slots from which they are filled.
#include "bindings/binding.h"
#include "bindings/ui/ui.h"
#include "play/qx_skill_node.h"
#include "play/qx_skill_set_node.h"
#include "play/qx_turntable.h"
#include "widgets/pictures/qx_ui_sprite.h"

namespace {

using engine::Node;
using lua::PictureKey;

// Slots. Their setters answer whether there was one.

template <Origin origin>
int createSlot(Node& parent, const std::string& name, PictureKey back, PictureKey blank, PictureKey cover,
               int x, int y) {
    // The three pictures are passed on as ids. If no slot could be made, nothing is added and the
    // handle is 0.
    auto* slot = QXSkillSetNode::create(back.id, blank.id, cover.id);
    return slot ? bindings::add(*slot, parent, name, origin, x, y) : 0;
}

// What a slot holds is given by two numbers together, isItem and typeId, so both are replaced in
// one call. The function only runs with a slot at hand, which is why it can answer true without a
// test.
bool setContent(QXSkillSetNode& slot, int isItem, int typeId) {
    slot.initWithSkillItem(isItem, typeId);
    return true;
}

// Scripts read the content under the keys "skillId" and "iType". With a slot there is always a
// record here, even if nothing was put into the slot.
std::optional<lua::Record> getContent(QXSkillSetNode& slot) {
    return lua::Record{{"skillId", slot.GetSkillID()}, {"iType", slot.GetSkillType()}};
}

// Answers true for the same reason as setContent, and not as a sign that the setting has changed.
bool setCanTake(QXSkillSetNode& slot, bool can) {
    slot.SetEnableTake(can);
    return true;
}

bool setGray(QXSkillSetNode& slot, bool gray) {
    slot.SetShowGray(gray);
    return true;
}

// Buttons.

int createButton(Node& parent, const std::string& name, PictureKey back, PictureKey sweep, PictureKey cover,
                 PictureKey onMark, PictureKey emptyIcon, const std::string& clickFunction) {
    // Five pictures of the same type follow each other, so their order must match that of create;
    // the compiler wouldn't notice a swap.
    auto* button = QXSkillNode::create(back.id, sweep.id, cover.id, onMark.id, emptyIcon.id);
    if (!button) return 0;
    // The click function is set before the button joins the window, so the button is never there
    // without it. No position is taken; a script places the button with the general functions for
    // widgets.
    button->setLuaClickEvent(clickFunction);
    return button->joinWindow(parent, name);
}

// The flag type takes the script's argument and is turned into the bool that the button expects.
void showFireStrike(QXSkillNode& button, lua::Flag shown) {
    button.SetLieHuoVisible(shown);
}

// Scripts count y downwards.
template <auto setter>
void setDigits(QXSkillNode& button, const std::string& firstDigit, int x, int y) {
    (button.*setter)(firstDigit, engine::Vec2(x, -static_cast<float>(y)));
}

// The picture is compared by the id that PictureKey makes of it, so different spellings of one key
// are treated alike; the button still receives the text as the script gave it.
void setPriorityAnimation(QXSkillNode& button, const std::string& picture, float scale) {
    constexpr char noPicture[] = "6000100133";
    // For this id nothing is called, so an animation set earlier stays. A scale of exactly 0
    // becomes 0.1, while other values, negative ones too, go through unchanged.
    if (PictureKey(picture).id != noPicture) button.SetPriSkillAnimPic(picture, scale == 0 ? 0.1f : scale);
}

// The wheel.

int createTurntable(Node& parent, const std::string& name, lua::FineLength width, lua::FineLength height,
                    int pageAngle, int accuracy, const std::string& turnEndFunction) {
    auto* turntable = QXTurntable::create();
    // Size, angle, accuracy and the function for the end of a turn are all set before the wheel
    // joins the window. Buttons are added afterwards through TurntableAddNode.
    turntable->setContentSize({width, height});
    turntable->setTurnRotation(pageAngle);
    turntable->setAccuracy(accuracy);
    turntable->SetTurnEndEvent(turnEndFunction);
    return turntable->joinWindow(parent, name);
}

// SkillBtnSetCDNum and SkillBtnSetCountNum are one template with different setters, so a change to
// setDigits, such as the sign of y, affects both.
constexpr std::initializer_list<LuaEntry> functions = {
    {"Nivra_SkillCtrlCreate", lua::native<createSlot<Origin::engine>>, "Nivra_P_SkillCtrlCreate"},
    {"SkillCtrlCreate", lua::native<createSlot<Origin::window>>, "P_SkillCtrlCreate"},
    {"SkillCtrlSetSkill", lua::native<setContent>, "P_SkillCtrlSetSkill"},
    {"SkillCtrlGetSkill", lua::native<getContent>, "P_SkillCtrlGetSkill"},
    {"SkillCtrlSetTouchEnable", lua::native<setCanTake>, "P_SkillCtrlSetTouchEnable"},
    {"SkillCtrlSetGray", lua::native<setGray>, "P_SkillCtrlSetGray"},

    {"SkillBtnCreate", lua::native<createButton>},
    {"SkillBtnSetID", lua::method<&QXSkillNode::SetID>},
    {"SkillBtnSetCDTime", lua::method<&QXSkillNode::setCDTime>},
    {"SkillBtnRunCDTime", lua::method<&QXSkillNode::RunCDTime>},
    {"SkillBtnUpdateCount", lua::method<&QXSkillNode::UpdateItemCount>},
    {"SkillBtnUpdateLieHuo", lua::native<showFireStrike>},
    {"SkillBtnOpenLightPic", lua::method<&QXSkillNode::SetLightVisible>},
    {"SkillBtnSetLightAnim", lua::method<&QXSkillNode::setActAnimNodeInfo>},
    {"SkillBtnSetLieHuoAnim", lua::method<&QXSkillNode::setLieHuoAnimNodeInfo>},
    {"SkillBtnSetCDOverAnim", lua::method<&QXSkillNode::SetCDOverAnim>},
    {"SkillBtnSetTouchLightAnim", lua::method<&QXSkillNode::SetTouchLightAnimNodeInfo>},
    {"SkillBtnSetTouchLightPic", lua::method<&QXSkillNode::SetTouchLightImage>},
    {"SkillBtnSetCDNum", lua::native<setDigits<&QXSkillNode::SetCDNum>>},
    {"SkillBtnSetCountNum", lua::native<setDigits<&QXSkillNode::SetCountNum>>},
    {"SkillBtnAddTouchNodeEvent", lua::method<&QXSkillNode::AddNodeEvent>},
    {"SkillBtnSetPriSkillAnimPic", lua::native<setPriorityAnimation>},
    {"SkillBtnUpdatePriSkill", lua::method<&QXSkillNode::UpdatePriSkillState>},

    {"TurntableCreate", lua::native<createTurntable>, "P_TurntableCreate"},
    {"TurntableAddNode", lua::method<&QXTurntable::addTurntableChild>, "P_TurntableAddNode"},
    {"TurntableSetEnabled", lua::method<&QXTurntable::setEnabled>, "P_TurntableSetEnabled"},
    {"TurntableSetInsideRadius", lua::method<&QXTurntable::SetInsideRadius>, "P_TurntableSetInsideRadius"},
    {"TurntableUpdateBtn", lua::method<&QXTurntable::updateBtnForce>, "P_TurntableUpdateBtn"},
};

}  // namespace

// Slots, buttons and the wheel are registered together in one table, under the same "QX_UI" as the
// other widgets.
void registerSkillButtonFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_UI", functions);
}
