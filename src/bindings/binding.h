// Widgets in native functions: as parameters beside those of "lua/native.h", and placed by their creators.
//
// A parameter is found by its handle and held while the function runs, whatever a script does meanwhile:
//     QXLabel&, engine::Node&      the widget of that kind, or of any. When there is none the function isn't
//                                  called
//     QXLabel*                     the same, but the function is called, with null
//     QXLayer&, QXLayer*           the open window in which the widget lies
//     lua::OneOf<QXLabel, QXBMLabel>   a widget of one of these kinds; like a reference it has to be there
//     engine::Action&              the action of a handle
//
// An operation whose parameters and result are just those of the script is offered as it is, with the handle
// in front. The kind of widget is named where the operation is inherited:
//
//     {"ItemCtrlSetBoxID", lua::method<&QXItemNode::setBoxID>},
//     {"ListMoveToDown", lua::method<&QXScrollFrame::MoveToDown, QXScrollFrame>},
//
// Most creators come as a pair that differs only in where x and y count from:
//
//     template <Origin origin>
//     int createBox(engine::Node& parent, const std::string& name, lua::PictureKey picture, int x, int y) {
//         auto* box = QXNormalCheckBox::create(picture.id);
//         return bindings::add(*box, parent, name, origin, x, y);
//     }
//     {"Nivra_CheckBoxCreate", lua::native<createBox<Origin::engine>>, "Nivra_P_CheckBoxCreate"},
//     {"CheckBoxCreate", lua::native<createBox<Origin::window>>, "P_CheckBoxCreate"},
#pragma once

#include "lua/native.h"
#include "widgets/cpp_lua.h"
#include "widgets/widget.h"

namespace lua {

template <class First, class... Others>
class OneOf {
public:
    explicit OneOf(engine::Object* node) : m_node(node) {}
    bool isThere() const { return as<First>() || (as<Others>() || ...); }

    // The widget when it is of this kind, otherwise null.
    template <class Kind>
    Kind* as() const {
        return CppLua::getInstance().cast<Kind>(m_node);
    }
    // Where the other kinds derive from the first one.
    First* operator->() const requires(std::is_base_of_v<First, Others>&&...) {
        return static_cast<First*>(m_node.get());
    }
    // Where they only share the name of an operation: `text.visit([](auto& label) { label.clear(); })`.
    template <class Visitor>
    void visit(Visitor visitor) const {
        visitAs<First>(visitor) || (visitAs<Others>(visitor) || ...);
    }

private:
    template <class Kind, class Visitor>
    bool visitAs(Visitor& visitor) const {
        Kind* widget = as<Kind>();
        if (widget) visitor(*widget);
        return widget;
    }

    engine::Ref<engine::Object> m_node;
};

template <class... Kinds>
class Reader<OneOf<Kinds...>> {
public:
    Reader(lua_State* state, int index)
        : m_widget(CppLua::getInstance().find<engine::Node>(read<unsigned>(state, index))) {}
    bool isThere() const { return m_widget.isThere(); }
    OneOf<Kinds...>&& get() { return std::move(m_widget); }

private:
    OneOf<Kinds...> m_widget;
};

template <class T>
requires std::is_base_of_v<engine::Object, T>
class Reader<T*> {
public:
    Reader(lua_State* state, int index)
        : m_object(CppLua::getInstance().find<std::remove_const_t<T>>(read<unsigned>(state, index))) {}
    static constexpr bool isThere() { return true; }
    T* get() const { return m_object; }

private:
    engine::Ref<std::remove_const_t<T>> m_object;
};

template <class T>
requires std::is_base_of_v<engine::Object, T>
class Reader<T&> {
public:
    Reader(lua_State* state, int index) : m_pointer(state, index) {}
    bool isThere() const { return m_pointer.get() != nullptr; }
    T& get() const { return *m_pointer.get(); }

private:
    Reader<T*> m_pointer;
};

template <class Operation>
struct Method;

template <class Result, class Class, class... Parameters>
struct Method<Result (Class::*)(Parameters...)> {
    using Owner = Class;
    template <auto operation, class Kind>
    static Result call(Kind& widget, Parameters... arguments) {
        return (widget.*operation)(arguments...);
    }
};

template <class Result, class Class, class... Parameters>
struct Method<Result (Class::*)(Parameters...) const> : Method<Result (Class::*)(Parameters...)> {};

template <auto operation, class Kind = typename Method<decltype(operation)>::Owner>
inline constexpr LuaFunction method = native<&Method<decltype(operation)>::template call<operation, Kind>>;

}  // namespace lua

// Where a creator's x and y count from.
enum class Origin {
    engine,  // the widget's anchor from the parent's lower left corner, y upwards
    window,  // its upper left corner from the parent's, y downwards; the widget gets the window tag
};

// The name of a widget's window; empty for null and for what is no widget.
std::string LuaGetRootLayerName(const engine::Node* node);

namespace bindings {

using widgets::sizeOf;

// The table {PosX, PosY} of a place, in whole numbers.
lua::Record positionOf(const engine::Vec2& place);
lua::Record noPosition();

// Whether the node is an item of a list or lies in one, with only widgets between them.
bool liesInListItem(const engine::Node& node);

// The position that puts the upper left corner of a widget of this size x to the right of its parent's and y
// below it, on whole points.
engine::Vec2 toEngine(const engine::Node& widget, const engine::Size& size, const engine::Node& parent, int x,
                      int y);

// Places a widget that has its size and anchor already, on whole points.
void place(engine::Node& widget, const engine::Node& parent, Origin origin, int x, int y);

// The handle of a widget; 0 when it has none, and for null.
inline int handleOf(const WidgetIdentity* widget) {
    return widget ? widget->getThisHandleID() : 0;
}

// What a creator ends with: places the widget, adds it to the parent and its window, and answers its handle.
template <class Kind>
int add(Kind& widget, engine::Node& parent, const std::string& name, Origin origin, int x, int y,
        int order = 0) {
    place(widget, parent, origin, x, y);
    widget.setWndTag(origin == Origin::window);
    return widget.joinWindow(parent, name, order);
}

}  // namespace bindings
