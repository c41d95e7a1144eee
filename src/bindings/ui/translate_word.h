// What the player has typed, made fit for the chat.
#pragma once

#include <string>

class QXEditBox;

// Brackets, which could be taken for mark-up, become "*"; the code of a face, "#001" for the first, becomes
// the tag of its picture.
void TranslateWord(std::string& text, QXEditBox* = nullptr);
