// The layouts that the game's scripts give the shared dialogs: where their parts stand, and how they look.
#pragma once

#include <functional>
#include <string>

#include "widgets/dialogs/dialog_layouts.h"

class LoadGameToLua {
public:
    static LoadGameToLua& getInstance();

    // Offers the scripts the functions by which they give the layouts.
    void Init();

    // The script's function "Login_SetMessageBoxInfo": `text` gives the texts of its table by their keys.
    void SetMessageBoxInfo(int type, const std::function<std::string(const char* key)>& text);

    // Null for a kind of dialog that no script laid out.
    const sMsgBoxPicData* GetMessageBoxUIPicData(int type) const;
};
