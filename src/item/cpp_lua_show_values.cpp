// Widgets that follow the player's values.
#include "base/text.h"
#include "engine/log.h"
#include "item/package_manager.h"
#include "lua/script.h"
#include "role/role_manager.h"
#include "widgets/controls/qx_lua_progress.h"
#include "widgets/cpp_lua.h"
#include "widgets/pictures/qx_pic_number.h"
#include "widgets/qx_layer.h"
#include "widgets/texts/qx_label.h"
#include "widgets/texts/qx_rich_text.h"

namespace {

// What `param` means depends on the kind of value: for pairs, anything but 0 asks for a
// percentage, and for money it is handed on to the script.
struct Follower {
    engine::Ref<engine::Node> node;
    int param;
};

// A copy of the bound widgets: updating one calls scripts, which may open and close windows.
template <class Table>
std::vector<Follower> followersOf(const Table& table) {
    std::vector<Follower> all;
    for (const auto& [window, bound] : table) {
        for (const auto& binding : bound) all.push_back({binding.pNode, binding.nParam});
    }
    return all;
}

// The percentage is cut, not rounded: 98 of 99 is 98.99 and shows as 98%, where the format alone
// would give 99%. A maximum of 0 or less shows 0%, which also avoids the division.
std::string pairText(int64_t current, int64_t maximum, bool asPercentage) {
    if (!asPercentage) return std::to_string(current) + "/" + std::to_string(maximum);
    const double percentage = maximum > 99  ? Get100_Percent(current, maximum)
                              : maximum > 0 ? current * 100.0 / maximum
                                            : 0;
    return engine::format("%.0f%%", std::trunc(percentage));
}

// A cast to the wrong type gives null, so a node that is none of these three is left alone.
void showText(engine::Node* node, const std::string& text) {
    CppLua& lua = CppLua::getInstance();
    if (auto* label = lua.cast<QXLabel>(node)) label->setString(text);
    if (auto* number = lua.cast<QXPicNumber>(node)) number->setNumber(text);
    if (auto* rich = lua.cast<QxRichText>(node)) rich->setString(text);
}

}  // namespace

// Binding doesn't fill the widget. For values that are remembered as last shown, an update with an
// unchanged value doesn't either, so the widget keeps its own text until the value changes.
bool CppLua::BindNodeShowValue(QXLayer* window, engine::Node* node, int param, int kind) {
    if (!window || !node || kind < 0 || kind >= ESV_COUNT) return false;
    m_mapShowValue[kind][window].push_back({node, param});
    m_nodes[node].isBound = true;
    return true;
}

int CppLua::getCurPercent(int current, int maximum) {
    // A negative `current` counts as 0 and a maximum below 1 as 1, so nothing divides by zero. The
    // result may exceed 100: 150 of 100 gives 150. It is capped before the cast, because a double
    // beyond the range of int can't be converted.
    const double percentage = std::max(current, 0) * 100.0 / std::max(maximum, 1);
    return static_cast<int>(std::min<double>(percentage, INT32_MAX));
}

// The arguments count for health-like pairs and, with `current` alone, for the power. Level, name,
// containers, weight and money are read from the player or his items.
void CppLua::UpdateNodeShowValue(int64_t current, int64_t maximum, int kind) {
    if (kind < 0 || kind >= ESV_COUNT) return;
    const PackageManager& items = PackageManager::getInstance();
    const LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    std::string text;  // empty for the values that come in pairs
    auto showNumber = [&text](int64_t& shown, int64_t value) {
        text = std::to_string(value);
        // The new value is stored in any case, and the answer tells whether it differs from the
        // one shown before.
        return std::exchange(shown, value) != value;
    };
    // Overwrites the arguments: a bag of 40 places with 15 blank ones gives 25 of 40.
    auto fill = [&](EItemConType container) {
        maximum = items.getConSize(container);
        current = maximum - items.getBlankCount(container);
    };
    switch (kind) {
        case ESV_HP:
        case ESV_MP:
        case ESV_EXP: {
            const std::pair values(current, maximum);
            // The whole pair is compared, so a new maximum alone also refreshes the widgets.
            // `kind` is the index here, so these kinds must stay within the array.
            if (std::exchange(m_shownPairs[kind], values) == values) return;
            break;
        }
        case ESV_LEVEL:
            if (!player || !showNumber(m_shownLevel, player->getLevel())) return;
            break;
        case ESV_NAME:
            if (!player || m_shownName == player->getNameUtf8()) return;
            text = m_shownName = player->getNameUtf8();
            break;
        case ESV_POWER:
            if (!showNumber(m_shownPower, current)) return;
            break;
        case ESV_BAG:
            fill(EICT_Bag);
            break;
        case ESV_STORAGE:
            fill(EICT_Storage);
            break;
        case ESV_WEIGHT: {
            constexpr int carryingPower = 84;
            current = items.GetAllItemBagWeight();
            // Without a player the weight serves as its own maximum, so 120 shows as 120/120.
            maximum = player ? player->getAttribute(carryingPower) : current;
            break;
        }
        default:
            return showMoney(kind);
    }
    const bool isPair = kind != ESV_LEVEL && kind != ESV_NAME && kind != ESV_POWER;
    for (const Follower& follower : followersOf(m_mapShowValue[kind])) {
        if (auto* bar = cast<QXBaseLuaProgress>(follower.node)) {
            // A bar takes the numbers themselves, never the text, whatever the kind.
            bar->SetProgressPercent(current, maximum);
        } else {
            showText(follower.node, isPair ? pairText(current, maximum, follower.param != 0) : text);
        }
    }
}

// The scripts know how money is written.
void CppLua::showMoney(int kind) {
    const PackageManager& items = PackageManager::getInstance();
    script_luac& script = *LuaControl::GetInstance();
    const std::string function = "G_ShowMyMoneyNum";
    for (const auto& [node, param] : followersOf(m_mapShowValue[kind])) {
        const int handle = GetNodeRootInfo(node).thisHandleID;
        if (kind == ESV_OTHER_COINS) {
            // Here the widget's own value tells which coin it shows, so each follower may show
            // another one. The amount goes out as a number, but as text in the other branch, and
            // the formats must match.
            const int64_t amount = items.GetOtherCoin(static_cast<int>(GetNodeValue(node)));
            script.CallFunc(function, "%ui%ll%i", handle, amount, param);
        } else {
            // The kinds of money count from ESV_MONEY, which gives coin 0, the next kind coin 1.
            // Their order must therefore agree with GetCoin's numbers.
            const std::string amount = std::to_string(items.GetCoin(kind - ESV_MONEY));
            script.CallFunc(function, "%ui%s%i", handle, amount, param);
        }
    }
}
