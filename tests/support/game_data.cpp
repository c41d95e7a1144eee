/*
 * Puts a temporary folder before the sandbox's data, with a main screen that does nothing, then
 * loads the tables and ends the program if that fails.
 */
#include "support/game_data.h"

#include <cstdlib>

#include "app/introductions.h"
#include "support/places.h"

GameData::GameData() {
    engine::Files& files = engine::Files::getInstance();
    files.setWritablePath(m_folder.path());
    files.setPackagedPath(sourceFolder() + "/sandbox/data");
    files.addSearchPath(m_folder.path(), true);
    write("Script/LoadMainUI.lua", "LoadMainUI = {open = function() end}");  // a screen without windows
    app::introduce();
    if (!TextLoader::LoadAllTable()) std::abort();
}
