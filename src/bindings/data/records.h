// Small answers and lookups that the functions of several fields share.
#pragma once

#include <functional>
#include <optional>

#include "lua/native.h"

struct ItemDataInfo;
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

// The array of what `describe` makes of each element.
template <class Range, class Describe>
lua::List listOf(const Range& elements, Describe describe) {
    lua::List list;
    for (const auto& element : elements) list.emplace_back(std::invoke(describe, element));
    return list;
}

// The element at an index that a script gave, counted from 0; null when there is none.
template <class Container>
const typename Container::value_type* elementAt(const Container& elements, int64_t index) {
    return index >= 0 && index < std::ssize(elements) ? &*std::next(elements.begin(), index) : nullptr;
}

// The item in a slot of a container (EItemConType), or the one worn at a position; null when there is none.
ItemDataInfo* findItemAt(int container, int slot);
ItemDataInfo* findWornItem(int position);

}  // namespace bindings
