// Actions, which move and change widgets over time. The handle of one serves once: it ends when the action is
// run or becomes part of another.
#include "engine/actions.h"

#include "bindings/binding.h"
#include "bindings/ui/ui.h"

namespace {

using engine::Action;
using engine::Vec2;
using Curve = engine::Ease::Curve;

// A step that takes no time and calls a script's function by its name, for instance between two
// movements of a sequence.
class LuaCallFunc : public engine::InstantAction {
public:
    bool init(const std::string& function) {
        // A copy is kept because the action runs long after the script's call has returned.
        m_function = function;
        return true;
    }
    void update(float) override {
        // An empty name makes this a step that does nothing.
        if (!m_function.empty()) LuaControl::GetInstance()->CallFunc(m_function, "");
    }

private:
    std::string m_function;
};

// Tells a script's function the widget's key, then removes the widget.
class LuaRemoveSelf : public engine::RemoveSelf {
public:
    // The name isn't empty, as removeWidget() takes the plain RemoveSelf for that case; update()
    // therefore doesn't test it.
    bool init(const std::string& function) {
        m_function = function;
        return RemoveSelf::init(true);
    }
    void update(float) override {
        const engine::Ref<engine::Node> widget = getTarget();  // the function may stop this action
        if (!widget) return;
        // The script is told first, while the widget is still in its place. The reference held
        // above keeps the widget alive until the removal below, whatever the function does.
        LuaControl::GetInstance()->CallFunc(m_function, "%ll", CppLua::keyOf(widget));
        widget->removeFromParent();
    }

private:
    std::string m_function;
};

// 0 means that there is no action. Scripts get it when a creation fails, and combine() reads it as
// the end of its list.
unsigned handleFor(Action* action) {
    return action ? CppLua::getInstance().RegisterNodeHandle(action) : 0;
}

// Ends an action's handle. If a script passed a widget's handle by mistake, that one stays valid.
void forget(unsigned handle) {
    CppLua& lua = CppLua::getInstance();
    // The search is for actions alone, so a handle of anything else finds nothing and is left as
    // it is.
    if (lua.find<Action>(handle)) lua.DeleterNodeHodeHandle(handle);
}

// Running.

void run(engine::Node& widget, unsigned handle) {
    // This reference keeps the action alive until the end of the function, independently of its
    // handle.
    const engine::Ref<Action> action = CppLua::getInstance().find<Action>(handle);
    if (!action) return;
    // A widget runs one action at a time through this function: a new one replaces those before
    // it. To have two at once, a script must combine them first. An unknown handle has already
    // returned above, so it doesn't stop what is running.
    widget.stopAllActions();
    widget.runAction(action);
    forget(handle);
}

// Single steps.

unsigned moveTo(float seconds, int x, int y) {
    // The numbers are the engine's own coordinates, passed on without conversion; moveCornerTo()
    // is the form that counts from the upper left corner.
    return handleFor(engine::MoveTo::create(seconds, Vec2(x, y)));
}

// To where this widget would have its upper left corner at x and y of its parent, y downwards.
unsigned moveCornerTo(float seconds, int x, int y, engine::Node& widget) {
    const engine::Node* parent = widget.getParent();
    // The widget's size and parent are read now, when the action is made. If either changes before
    // the action runs, the target stays where it was computed. Without a parent there is nothing
    // to convert against, so the numbers are used as they are.
    const Vec2 place =
        parent ? bindings::toEngine(widget, bindings::sizeOf(widget), *parent, x, y) : Vec2(x, y);
    return handleFor(engine::MoveTo::create(seconds, place));
}

unsigned moveBy(float seconds, int right, int down) {
    // Scripts count downwards and the engine upwards, so 10 down becomes -10.
    return handleFor(engine::MoveBy::create(seconds, Vec2(right, -static_cast<float>(down))));
}

unsigned rotateTo(float seconds, int degrees) {
    return handleFor(engine::RotateTo::create(seconds, degrees));
}

unsigned rotateBy(float seconds, int degrees) {
    return handleFor(engine::RotateBy::create(seconds, degrees));
}

unsigned scaleTo(float seconds, float scale) {
    return handleFor(engine::ScaleTo::create(seconds, scale));
}

unsigned delay(float seconds) {
    return handleFor(engine::Delay::create(seconds));
}

unsigned show() {
    return handleFor(engine::Show::create());
}

unsigned hide() {
    return handleFor(engine::Hide::create());
}

unsigned fadeIn(float seconds) {
    return handleFor(engine::FadeTo::in(seconds));
}

unsigned fadeOut(float seconds) {
    return handleFor(engine::FadeTo::out(seconds));
}

unsigned callFunction(const std::string& function) {
    return handleFor(engine::make<LuaCallFunc>(function));
}

unsigned removeWidget(const std::string& function) {
    return handleFor(function.empty() ? engine::RemoveSelf::create() : engine::make<LuaRemoveSelf>(function));
}

// Actions made of others.

unsigned replace(unsigned inner, Action* outer) {
    // The outer action has been made by the time this is called, so the inner one's handle can
    // end. If making it failed, the inner handle stays valid and the script gets 0 from the next
    // line.
    if (outer) forget(inner);
    return handleFor(outer);
}

// The curve is a template argument, so that each curve becomes a native function of its own that
// takes just a handle. Only interval actions are looked up, because easing bends progress over a
// duration, which an instant action doesn't have.
template <Curve curve>
unsigned ease(unsigned inner) {
    return replace(inner,
                   engine::Ease::create(curve, CppLua::getInstance().find<engine::IntervalAction>(inner)));
}

unsigned repeat(unsigned inner) {
    return replace(inner, engine::Repeat::endless(CppLua::getInstance().find<Action>(inner)));
}

// Combines the actions before the first handle 0; it takes two at least. The handles behind the 0 end too.
template <class Compound>
unsigned combine(unsigned a, unsigned b, unsigned c, unsigned d, unsigned e, unsigned f, unsigned g,
                 unsigned h) {
    // For example, with the handles 5, 7, 0, 9 the actions 5 and 7 are combined, but the handles
    // 5, 7 and 9 all end.
    const unsigned handles[] = {a, b, c, d, e, f, g, h};
    std::vector<Action*> members;
    for (unsigned handle : handles) {
        if (handle == 0) break;
        // A handle that finds no action is skipped and doesn't end the list: 5, an unknown one and
        // 7 still combine 5 with 7.
        if (Action* member = CppLua::getInstance().find<Action>(handle)) members.push_back(member);
    }
    Action* whole = members.size() >= 2 ? Compound::create(members) : nullptr;
    // On failure no handle has been ended yet, so the script can go on using its actions.
    if (!whole) return 0;
    for (unsigned handle : handles) forget(handle);
    return handleFor(whole);
}

// Scripts call these names, so they must stay letter for letter, ACT_ActioRemoveCreate included.
constexpr std::initializer_list<LuaEntry> functions = {
    {"ACT_RunAction", lua::native<run>},
    {"ACT_StopAction", lua::method<&engine::Node::stopAllActions>},
    {"ACT_ActionMoveToCreate", lua::native<moveTo>},
    {"ACT_ActionWndMoveToCreate", lua::native<moveCornerTo>},
    {"ACT_ActionMoveByCreate", lua::native<moveBy>},
    {"ACT_ActionRotateToCreate", lua::native<rotateTo>},
    {"ACT_ActionRotateByCreate", lua::native<rotateBy>},
    {"ACT_ActionScaleToCreate", lua::native<scaleTo>},
    {"ACT_ActionDelayTimeCreate", lua::native<delay>},
    {"ACT_ActionShowCreate", lua::native<show>},
    {"ACT_ActionHideCreate", lua::native<hide>},
    {"ACT_ActionFadeInCreate", lua::native<fadeIn>},
    {"ACT_ActionFadeOutCreate", lua::native<fadeOut>},
    {"ACT_ActionCallFuncCreate", lua::native<callFunction>},
    {"ACT_ActioRemoveCreate", lua::native<removeWidget>},
    {"ACT_EaseSineInCreate", lua::native<ease<Curve::sineIn>>},
    {"ACT_EaseSineOutCreate", lua::native<ease<Curve::sineOut>>},
    {"ACT_EaseExponentialInCreate", lua::native<ease<Curve::exponentialIn>>},
    {"ACT_EaseExponentialOutCreate", lua::native<ease<Curve::exponentialOut>>},
    {"ACT_ActionForeverCreate", lua::native<repeat>},
    {"ACT_ActionSequenceCreate", lua::native<combine<engine::Sequence>>},
    {"ACT_ActionSpawnCreate", lua::native<combine<engine::Together>>},
};

}  // namespace

void registerActionFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_UI", functions);
}
