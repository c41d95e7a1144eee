// A field that the player types into. It is drawn in the scene like everything else, so that dialogs cover
// it.
#pragma once

#include "engine/control.h"
#include "engine/label.h"
#include "engine/sprite.h"

namespace engine {

class EditBox : public Control, private Input::TextReceiver {
public:
    // What may be typed. `any` may have several lines.
    enum class InputMode { any, numbers, phone, singleLine };
    // Capitals: what an on-screen keyboard starts with.
    enum class InputFlag { none, password, capitals };
    // What the key that ends the typing says.
    enum class ReturnKind { usual, done, send, search, go };
    enum class Event { began, changed, returned, ended };
    using EditCallback = Callback<void(EditBox*, Event)>;

    // With backgrounds that fill it; the usual one shows in every state that has none of its own.
    static EditBox* create(const Size& size, Sprite* normal = nullptr, Sprite* pressed = nullptr,
                           Sprite* disabled = nullptr) {
        return make<EditBox>(size, normal, pressed, disabled);
    }
    ~EditBox() override;
    bool init(const Size& size, Sprite* normal, Sprite* pressed, Sprite* disabled);

    // Text, also while the player types. The callback hears only of what is typed.
    void setText(const std::string& text);
    std::string getText() const;
    void setPlaceholder(const std::string& text);
    const std::string& getPlaceholder() const { return m_placeholder->getString(); }

    // The look of the text and of the placeholder.
    void setFontSize(float size);
    float getFontSize() const { return m_label->getFontSize(); }
    void setFontName(const std::string& name);  // a font file or a name of the system's
    const std::string& getFontName() const { return m_fontName; }
    void setTextColor(const Color3& color);
    void setPlaceholderColor(const Color3& color) { m_placeholder->setColor(color); }
    void setAlignment(Label::Horizontal alignment);

    // Rules of typing. The length is in characters; 0 is any.
    void setMaxLength(int characters) { m_maxLength = std::max(0, characters); }
    int getMaxLength() const { return m_maxLength; }
    void setInputMode(InputMode mode);
    InputMode getInputMode() const { return m_inputMode; }
    void setInputFlag(InputFlag flag);
    InputFlag getInputFlag() const { return m_inputFlag; }
    void setReturnKind(ReturnKind kind) { m_returnKind = kind; }
    ReturnKind getReturnKind() const { return m_returnKind; }

    // A tap on the box starts the typing; one beside it, a return or the box's leaving the screen ends it.
    // Each tap asks for the screen's keyboard anew, which may have been closed without a word.
    void startTyping();
    void endTyping();
    bool isTyping() const { return m_typing; }
    // A phone's keyboard composes words in the box: it turns one text into the next by backspaces and new
    // letters, and takes back also those that the box refused.
    static void setKeyboardComposes(bool composes);
    void setEditCallback(const EditCallback& callback) { m_editCallback = callback; }

    void onTouchEnded(const Touch& touch) override;
    void setEnabled(bool enabled) override;
    void onExit() override;

protected:
    void onPressStateChangedToNormal() override;
    void onPressStateChangedToPressed() override;
    void onPressStateChangedToDisabled() override;
    void arrange() override;

private:
    void textTyped(const std::string& text) override;
    void textKey(Key key) override;
    void textEnded() override;
    void textTouched(const Vec2& place) override;

    bool isMultiLine() const { return m_inputMode == InputMode::any; }
    bool isAllowed(char32_t character) const;
    void showBackground(Sprite* wanted);
    void showText();
    void typed();
    void setCaret(size_t caret);
    size_t findCaret(const Vec2& inLabel) const;  // the place between two characters that is nearest
    void blink(float seconds);

    Ref<Sprite> m_normal, m_pressed, m_disabled;
    Ref<Container> m_field;  // cuts off what is too long
    Ref<Label> m_label, m_placeholder, m_caretLabel;
    std::u32string m_text;
    size_t m_caret = 0;  // characters before it
    // Letters that a composing keyboard has and the box hasn't: where the caret stood for each.
    std::vector<size_t> m_refused;
    std::string m_fontName;
    Label::Horizontal m_alignment = Label::Horizontal::left;
    int m_maxLength = 0;
    InputMode m_inputMode = InputMode::any;
    InputFlag m_inputFlag = InputFlag::none;
    ReturnKind m_returnKind = ReturnKind::usual;
    bool m_typing = false;
    EditCallback m_editCallback;
};

}  // namespace engine
