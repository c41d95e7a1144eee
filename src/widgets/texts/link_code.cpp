/*
 * Turns the code of a text link into the fields of a LinkCode. read checks the opening, splits the
 * code at its semicolons and passes the entries between the first and the last to readEntry one by
 * one, which sets a field or hands a compound value on. Where two entries set the same field, the
 * later one wins. Names of maps, NPCs and items come from widgets::game().
 */
#include "widgets/texts/link_code.h"

#include <cstdlib>
#include <vector>

#include "base/pictures.h"
#include "base/text.h"
#include "widgets/texts/rich_markup.h"

using widgets::readNumber;

// "r,g,b"; of each number the lowest eight bits count.
static engine::Color3 readParts(const std::string& text) {
    std::vector<std::string> parts = base::split(text, ",");
    // Missing parts become empty strings, so the three accesses below stay in range.
    parts.resize(3);
    // 300, for example, becomes 44.
    auto part = [&](int i) { return static_cast<uint8_t>(readNumber(parts[i])); };
    return {part(0), part(1), part(2)};
}

// Text without a number at its start gives 0, and one too large for 64 bits gives the nearest
// limit.
static int64_t readId(const std::string& text) {
    return std::strtoll(text.c_str(), nullptr, 10);
}

bool LinkCode::read(const std::string& code, int usualLook) {
    // Emptied before the check, so a text that is no code clears the item too.
    item = {};
    const bool isCode = code.starts_with("<TouchText") || code.starts_with("<2TouchText") ||
                        code.starts_with("<*TouchText") || code.starts_with("<*2TouchText");
    if (!isCode) return false;
    look = usualLook;
    std::vector<std::string> entries;
    SplitString(code, entries, ";");
    if (entries.size() < 3) return false;

    std::string name;
    // The first and last entries are the opening and the closing bracket and are left out. The
    // work is done in the condition, and an entry that gives false ends the loop.
    for (size_t i = 1; i + 1 < entries.size() && readEntry(entries[i], name); ++i) {
    }
    // Set only now, so that a name wins over the NPC's, which readNpc writes straight into word,
    // whichever of the two entries comes first.
    if (!name.empty()) word = name;
    return true;
}

bool LinkCode::readEntry(const std::string& entry, std::string& name) {
    constexpr std::string_view itemKey = "<Equip=";
    if (entry.starts_with(itemKey)) {
        // The last character is the closing '>': "<Equip=abc>" gives "abc". For a bare "<Equip="
        // the length wraps round to the largest size_t, and substr gives an empty string.
        readItem(entry.substr(itemKey.size(), entry.size() - itemKey.size() - 1), name);
        return true;
    }
    const size_t sign = entry.find('=');
    if (sign == std::string::npos) return true;
    // Split at the first '=', so the value may contain more of them.
    const std::string key = entry.substr(0, sign), value = entry.substr(sign + 1);
    if (key == "Color") {
        color = readParts(value);
    } else if (key == "Colour") {
        color = ChangeDwordToColor(readNumber(value));
    } else if (key == "Colour2") {
        color = widgets::readColor(value);
    } else if (key == "FCR") {
        hoverColor = readParts(value);
    } else if (key == "Size") {
        fontSize = widgets::readFontSize(value).value_or(fontSize);
    } else if (key == "ShowType") {
        look = readNumber(value);
    } else if (key == "Type") {
        type = readNumber(value);
    } else if (key == "Pos") {
        return readPlace(value);
    } else if (key == "TargetID") {
        targetId = readId(value);
        // Only this key looks up an NPC; a leader's id is stored in the same field without a
        // search.
        if (targetId > 0) readNpc();
    } else if (key == "LeaderID") {
        targetId = readId(value);
    } else if (key == "SoundID") {
        soundId = readNumber(value);
    } else if (key == "Name") {
        name = value;
    } else if (key == "LuaEvent") {
        luaEvent = value;
    } else if (key == "LuaValue") {
        luaValue = value;
    } else if (key == "NpcTouchLua") {
        readScript(value);
    }
    return true;
}

// "map,x,y". With less than that the rest of the code can't be trusted.
bool LinkCode::readPlace(const std::string& value) {
    // Cleared first, so a broken place doesn't leave the map of an earlier code.
    mapId = 0;
    std::vector<std::string> parts = base::split(value, ",");
    if (parts.size() < 3) return false;
    mapId = readNumber(parts[0]);
    mapName = widgets::game().getMapName(mapId);
    cell = {static_cast<float>(readNumber(parts[1])), static_cast<float>(readNumber(parts[2]))};
    return true;
}

void LinkCode::readNpc() {
    const widgets::LinkedNpc npc = widgets::game().findNpc(static_cast<uint32_t>(targetId));
    word = npc.name;
    mapName = npc.mapName;
    cell = npc.cell;
}

void LinkCode::readItem(const std::string& code, std::string& name) {
    item = widgets::game().readItem(code);
    // An item decides what a tap does by itself, though a Type entry after it can still change
    // that.
    type = showItem;
    targetId = item.typeId;
    if (targetId != 0) name = item.name;
}

// "file|function|parameter".
void LinkCode::readScript(const std::string& value) {
    std::vector<std::string> parts = base::split(value, "|");
    // All three are taken or none, so the script's values can't be a mixture of two codes.
    if (parts.size() != 3) return;
    npcFile = parts[0];
    npcFunction = parts[1];
    npcParameter = parts[2];
}
