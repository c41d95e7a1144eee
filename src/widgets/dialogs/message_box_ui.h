// The box that stops the game with a message until the player presses one of its buttons. Whoever makes one
// adds it to a scene, as a rule above all else at SceneOrder::dialog.
#pragma once

#include "base/signal.h"
#include "widgets/controls/qx_normal_check_box.h"
#include "widgets/dialogs/popup.h"

class QXLabel;
class QxRichText;

class MessageBoxUi : public Popup {
public:
    // The layout is a DialogKind: one button, two, and two with a box to tick.
    static MessageBoxUi* create(int layout) { return engine::make<MessageBoxUi>(layout); }
    static MessageBoxUi* createWithOneBtn(const char* title, const char* message, const char* okCaption);
    static MessageBoxUi* createWithTwoBtn(const char* title, const char* message, const char* okCaption,
                                          const char* cancelCaption);
    static MessageBoxUi* createWithTwoBtnWithCheck(const char* title, const char* message,
                                                   const char* okCaption, const char* cancelCaption,
                                                   bool selected, const std::string& checkCaption);
    MessageBoxUi();
    ~MessageBoxUi() override;
    bool init(int layout);

    // A pressed button calls the first of these that it has: a script's function with a text, one function
    // with the box, or all listeners. Then the box leaves the scene.
    using BoxCallback = engine::Callback<void(engine::Node*)>;
    void SetLuaOKEvent(const std::string& function, const std::string& argument);
    void SetLuaCancelEvent(const std::string& function, const std::string& argument);
    void setOKCallBack(const BoxCallback& callback) { m_ok.callback = callback; }
    void setCancelCallBack(const BoxCallback& callback) { m_cancel.callback = callback; }
    c_signal<>& okPressed() { return m_ok.pressed; }
    c_signal<>& cancelPressed() { return m_cancel.pressed; }

    // Told of each tick of the box: a script's function with 1 or 0, or else all listeners.
    void SetLuaCheckEvent(const std::string& function) { m_checkLua = function; }
    c_signal<bool>& checkChanged() { return m_checkChanged; }

    // Keeps the OK button off for so many seconds, which it counts down.
    void SetWaitOK(int seconds);

    // The message: how it lies around its place, and that place on the frame.
    void SetMsgDir(int horizontal, int vertical);
    void SetMsgPos(int x, int y);

    // The look with which the texts are set. What stands already stays as it is.
    void SetFrameInfo(const std::string& picture, const engine::Size& size);
    void SetBtnInfo(int which, const std::string& picture, const engine::Vec2& position, int fontSize,
                    const engine::Color3& color);  // button 0 is OK
    void SetCheckInfo(const std::string& picture, const engine::Vec2& position, int fontSize,
                      const engine::Color3& color);
    void SetTitleInfo(const engine::Vec2& position, int fontSize, int anchorMode,
                      const engine::Color3& color);
    void SetMessageInfo(const engine::Vec2& position, int lineWidth, const engine::Vec2& alignment);

    void WaitClose() { removeFromParent(); }
    void CloseMessageBox() { removeFromParent(); }

private:
    struct Answer {
        QXNormalButton* button = nullptr;
        std::string lua, luaArgument;
        BoxCallback callback;
        c_signal<> pressed;
    };
    void place(engine::Node* piece, const engine::Vec2& position) const;
    void addButton(Answer& answer, const sMsgBoxPicData::Button& look);
    void setTexts(const char* title, const char* message, const char* okCaption, const char* cancelCaption);
    void press(Answer& answer);
    void CheckEvent(bool selected);
    void RuningTime(float);
    void showWait();

    sMsgBoxPicData m_look;
    Answer m_ok, m_cancel;
    QXLabel* m_title = nullptr;
    QxRichText* m_message = nullptr;
    QXNormalCheckBox* m_check = nullptr;
    c_signal<bool> m_checkChanged;
    std::string m_checkLua;
    std::string m_okCaption;
    int m_wait = 0;
};
