// Asks the player for a line of text on behalf of a script of the game server, and sends it there.
#pragma once

#include "engine/edit_box.h"
#include "widgets/dialogs/popup.h"

class MessageBoxInputUI : public Popup {
public:
    // The script's file and function, and a text that goes back to it. It closes by itself after so many
    // seconds; 0 is never. Input type 0 takes any text, others digits.
    struct Question {
        std::string file, function;
        int seconds = 0;
        std::string parameter;
        std::string title;
        int inputType = 0;
        int maxLength = 0;
    };
    static MessageBoxInputUI* create(const Question& question) {
        return engine::make<MessageBoxInputUI>(question);
    }
    bool init(const Question& question);

private:
    void InitItem();
    void UpdateWaitClose(float);
    void OnOkCallBack();

    Question m_question;
    engine::EditBox* m_edit = nullptr;
};
