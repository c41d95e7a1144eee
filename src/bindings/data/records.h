// Small answers and lookups that the sources of this folder share.
#pragma once

#include <functional>
#include <map>
#include <optional>

#include "lua/native.h"

struct ItemDataInfo;
struct stCustomVar;
struct ZVMapPoint;

namespace bindings {

// Most questions are answered with the numbers 1 and 0, not with Lua's truth.
constexpr int yesNo(bool truth) {
    return truth ? 1 : 0;
}

// A 64-bit value that scripts get as a number, not as text.
constexpr double asNumber(int64_t value) {
    return static_cast<double>(value);
}

// {"PosX", "PosY"}
lua::Record describePosition(const ZVMapPoint& cell);

// A custom variable of an item or of the role: {"sz_key", "dw_value", "sz_value"}. When there is none of that
// key, the first answers nothing and the second an empty one.
using CustomVariables = std::map<std::string, stCustomVar>;
std::optional<lua::Record> findVariable(const CustomVariables* variables, const std::string& key);
lua::Record getVariable(const CustomVariables* variables, const std::string& key);

// The array of what `describe` makes of each element.
template <class Range, class Describe>
lua::List listOf(const Range& elements, Describe describe) {
    lua::List list;
    for (const auto& element : elements) list.emplace_back(std::invoke(describe, element));
    return list;
}

// What `describe` makes of an object, or no result at all when there is none.
template <class Object, class Describe>
std::optional<lua::Record> recordOf(const Object* object, Describe describe) {
    if (!object) return {};
    return describe(*object);
}

// The element at an index that a script gave, counted from 0; null when there is none.
template <class Container>
const typename Container::value_type* elementAt(const Container& elements, int64_t index) {
    return index >= 0 && index < std::ssize(elements) ? &*std::next(elements.begin(), index) : nullptr;
}

// The item in a slot of a container (EItemConType), or the one worn at a position; null when there is none.
ItemDataInfo* findItemAt(int container, int slot);
ItemDataInfo* findWornItem(int position);

// Players count the rows of the current map from its other edge. Turns either kind of row into the other.
int flipRow(int row);

}  // namespace bindings
