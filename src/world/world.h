// The game as long as a role is in it: the layers over the map, and what many fields ask of one place.
#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "engine/node.h"
#include "net/messages.h"
#include "widgets/pictures/picture_sizes.h"
#include "widgets/previews.h"
#include "widgets/windows.h"

class World {
public:
    static World& getInstance();

    // Life: opened when the role's first state has come, closed when the game has left the world.
    void open();
    void close();
    void update(float seconds);  // every frame
    bool IsInitLuaLayerOK() const { return widgets::Windows::getInstance().areReady(); }
    void returnToSelectRole();
    void SendRoleInitState(int block);
    void ShowVersion(bool shown) { widgets::Windows::getInstance().showVersion(shown); }

    // Coming back after a lost connection: the server sends everything again.
    void InitData();
    void RelinkDeleteAllData();

    // Windows over the game, found by name. A new one lies above the others and replaces those of its name.
    void AddOtherPopLayer(engine::Node* layer, const std::string& name) {
        widgets::Windows::getInstance().add(layer, name);
    }
    bool DoDeleteLayer(const std::string& name) { return widgets::Windows::getInstance().remove(name); }

    // Words that nobody shall read. The list is read off the main thread, once.
    void doReadKeyWords();
    bool isReadKeyWords() const { return m_wordsRead; }
    void ReadBannedWordXml();                  // adds those of the table
    bool FilterText(std::string& text) const;  // whether the text changed; true also without any word

    // Sizes of the pictures of the interface, known before they are loaded.
    void ParsePngInfo(const std::string& path) { widgets::readPictureSizes(path); }
    engine::Size getPngInfo(const std::string& file) const { return widgets::getPictureSize(file); }

    // The picture behind the login screens.
    void SetLoginPic(const std::string& name) { m_loginPicture = name; }
    const std::string& getLoginPic() const { return m_loginPicture; }

    // Previews of equipment ask here for a new start, which they make together.
    void AddUpdateEquipViewTime() { widgets::Previews::ofSlots().requestStart(); }
    void AddUpdateLuaEquipViewTime() { widgets::Previews::ofScripts().requestStart(); }

    void DoTest(int);  // darkens the map, or lights it again

private:
    void InitUI();
    void onSystemInput(const game::SIS_system_input_wnd& question);

    net::Handlers m_handlers;
    bool m_wordsRead = false;
    std::string m_loginPicture;
};
