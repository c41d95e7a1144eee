// The sandbox's game data with its tables loaded, and a writable folder that is gone with the test. What a
// test writes there is found before the sandbox's files.
#pragma once

#include "config/text_loader.h"
#include "engine/files.h"
#include "support/places.h"
#include "support/temporary_folder.h"

class GameData {
public:
    GameData();

    void write(const std::string& name, const std::string& text) {
        const std::string path = m_folder.path() + name;
        engine::Files::getInstance().makeDirectories(path.substr(0, path.rfind('/')));
        engine::Files::getInstance().write(path, text);
    }

private:
    TemporaryFolder m_folder;
};
