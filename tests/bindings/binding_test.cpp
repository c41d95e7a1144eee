// The form of native functions: how arguments are read, widgets found and held, and failures answered.
#include "bindings/binding.h"

#include "base/pictures.h"
#include "support/scripts.h"
#include "widgets/controls/qx_multi_hp_progress.h"
#include "widgets/texts/qx_label.h"

namespace {

template <class T, class Result = T>
Result same(T value) {
    return value;
}
int color(engine::Color3 value) {
    return ChangeColorToDWORD(value);
}
std::string picture(lua::PictureKey key) {
    return key.id + (key.ninePart ? "+" : "");
}
template <class Parameter>
int found(Parameter) {
    return 1;
}
lua::Record position(engine::Node& node) {
    return {{"PosX", node.getPosition().x}};
}
lua::Record noPosition() {
    return {{"PosX", 0}};
}
int removeAndCount(engine::Node& node) {
    node.removeFromParent();
    return node.getReferenceCount();
}

}  // namespace

class NativeFunctions : public Scripts {
protected:
    template <class Kind>
    Kind* add(const std::string& name, Kind* widget) {
        stage.scene->addChild(widget);
        run(name + " = " + std::to_string(widget->RegisterHandle()));
        return widget;
    }
};

TEST_F(NativeFunctions, ReadTheirArgumentsAsTheirTypesSay) {
    script.RegFuncs("T", {{"flag", lua::native<same<lua::Flag, bool>>, "olderFlag"},
                          {"truth", lua::native<same<bool>>},
                          {"id", lua::native<same<unsigned>>},
                          {"whole", lua::native<same<lua::Whole, int64_t>>},
                          {"ten", lua::native<same<lua::Or<10>, int>>},
                          {"length", lua::native<same<lua::Length, int>>},
                          {"fine", lua::native<same<lua::FineLength, float>>},
                          {"color", lua::native<color>},
                          {"picture", lua::native<picture>}});
    const std::pair<const char*, const char*> cases[] = {
        {"T.flag(1.5)", "true"},
        {"T.flag(2)", "false"},
        {"T.flag(true)", "false"},
        {"T.olderFlag(1)", "true"},
        {"T.truth(0)", "true"},
        {"T.id(-5)", "0"},
        {"T.id(4000000000)", "4000000000"},
        {"T.whole(2^40 + 0.5)", "1099511627776"},
        {"T.whole(0/0)", "0"},
        {"T.ten()", "10"},
        {"T.ten(nil)", "10"},
        {"T.ten(0)", "0"},
        {"T.length(-12.9)", "-12"},
        {"T.length(2^31)", "1000000"},
        {"T.length(0/0)", "0"},
        {"T.fine(0.25)", "0.25"},
        {"T.fine(-1/0)", "-1000000"},
        {"T.color(255)", "255"},
        {"T.color('#000100')", "256"},
        {"T.color('255')", "0"},
        {"T.picture()", "6000100143"},
        {"T.picture('96000100001')", "6000100001+"},
    };
    for (auto [call, result] : cases) EXPECT_EQ(value(call), result) << call;
}

TEST_F(NativeFunctions, TellDerivedKindsApart) {
    add("plain", QXNormalLuaProgress::create("6000100001", "0", 0, 0, 0));
    add("lines", QXMultiHpProgress::create("6000100001", 0, 10, 0, 1, "6000100001"));
    add("label", QXLabel::create(true));
    script.RegFuncs("T", {{"lines", lua::native<found<QXMultiHpProgress&>, -1>},
                          {"glinting", lua::native<found<QXAdvLuaProgress&>>},
                          {"bar", lua::native<found<lua::OneOf<QXBaseLuaProgress, QXMultiHpProgress>>>},
                          {"position", lua::native<position, noPosition>}});
    run("say(T.lines(lines)) say(T.lines(plain)) say(T.glinting(plain))");
    EXPECT_EQ(heard(), "1 -1 0");
    run("say(T.bar(plain)) say(T.bar(lines)) say(T.bar(label)) say(T.position(7).PosX)");
    EXPECT_EQ(heard(), "1 1 0 0");
}

TEST_F(NativeFunctions, HoldTheirWidgetWhichHasOneHandleUntilItsEnd) {
    QXLabel* label = add("label", QXLabel::create(true));
    const int handle = label->getThisHandleID();
    EXPECT_EQ(label->RegisterHandle(), handle);
    stage.frame();
    script.RegFunc("removeAndCount", lua::native<removeAndCount>);
    EXPECT_EQ(value("removeAndCount(label)"), "1");
    EXPECT_EQ(lua.GetNodeHandleID(handle), nullptr);
}

TEST_F(NativeFunctions, PlaceWidgetsFromEitherCorner) {
    engine::Node* parent = engine::Node::create();
    parent->setContentSize({200, 400});
    engine::Node* widget = engine::Node::create();
    engine::Size kept(100, 50);
    widget->setUserData(&kept);
    widget->setAnchorPoint({0.5f, 0.5f});
    bindings::place(*widget, *parent, Origin::window, 0, 0);
    EXPECT_EQ(widget->getPosition(), engine::Vec2(50, 375));
    bindings::place(*widget, *parent, Origin::engine, 3, 4);
    EXPECT_EQ(widget->getPosition(), engine::Vec2(3, 4));
}
