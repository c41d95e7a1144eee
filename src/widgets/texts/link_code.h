// What a text link shows and what a tap on it does, as its code says it:
//
//     <TouchText;Colour2=#00FF00;Size=18;Name=Old harbour 12,40;Type=1;Pos=5,12,40;>
#pragma once

#include <string>

#include "engine/geometry.h"
#include "widgets/game.h"

struct LinkCode {
    enum Look { underlined, bracketed, plain };  // greater numbers are plain too
    enum Type { goToPlace = 1, goToNpc = 2, idle3 = 3, showItem = 4, idle5 = 5, joinTeam = 7 };

    // Takes what the code says; what it doesn't mention stays, except for the item. False for what is no
    // code.
    bool read(const std::string& code, int usualLook);

    std::string word = "NULL";  // without the brackets
    int look = underlined;
    engine::Color3 color = engine::white;
    engine::Color3 hoverColor{255, 0, 255};
    int fontSize = 14;
    int soundId = 152;

    int type = 0;
    int mapId = 0;
    std::string mapName;
    engine::Vec2 cell;
    int64_t targetId = 0;  // of an NPC, a team's leader, or a type of item
    widgets::LinkedItem item;

    std::string luaEvent, luaValue;
    std::string npcFile, npcFunction, npcParameter;  // a script of the server

private:
    // Reads one entry; the name it gives is shown whatever else the code says. False ends the reading.
    bool readEntry(const std::string& entry, std::string& name);
    bool readPlace(const std::string& value);
    void readNpc();
    void readItem(const std::string& code, std::string& name);
    void readScript(const std::string& value);
};
