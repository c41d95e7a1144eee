/*
 * Reads a script's item filter by fetching each key of the table as text and cutting the numeric
 * ones at commas, so single numbers and lists take the same path. Missing numbers fall back to a
 * default, and a value that is no table gives the untouched defaults.
 */
#include "bindings/item_filter.h"

#include "base/fields.h"
#include "base/text.h"

namespace {

std::string readField(lua_State* state, int table, const char* key) {
    lua_getfield(state, table, key);
    std::string text = lua::textOf(state, -1);
    // The text is a copy by now, so it outlives the popped value and the stack ends as it began.
    lua_pop(state, 1);
    return text;
}

std::vector<int> toNumbers(const std::string& text) {
    std::vector<int> numbers;
    for (base::Fields fields(text, ","); !fields.atEnd();) numbers.push_back(fields.number());
    return numbers;
}

}  // namespace

template <>
NeedItemData lua::read<NeedItemData>(lua_State* state, int index) {
    NeedItemData filter;
    if (!lua_istable(state, index)) return filter;
    auto text = [&](const char* key) { return readField(state, index, key); };
    // Only the first number counts: "3,5" gives 3.
    auto number = [&](const char* key, int usual) {
        const std::vector<int> numbers = toNumbers(text(key));
        return numbers.empty() ? usual : numbers.front();
    };
    filter.iNeedType = number("iNeedType", filter.iNeedType);
    filter.iBind = number("iBind", filter.iBind);
    filter.iForbiddenConsign = number("iForbiddenConsign", filter.iForbiddenConsign);
    filter.iTransaction = number("iTransaction", filter.iTransaction);
    filter.iSellShop = number("iSellShop", filter.iSellShop);
    // Just 1 switches this on; 2 counts as off.
    filter.iAllBag = number("iAllBag", 0) == 1;
    filter.FindItem = toNumbers(text("FindItem"));
    filter.EquipPart = toNumbers(text("EquipPart"));
    filter.ItemKey = base::split(text("ItemKey"), ",");
    return filter;
}
