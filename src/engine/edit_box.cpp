/*
 * Turns typed text and keys into a string of characters with a caret, and draws both with labels
 * inside a clipping container. startTyping makes the box the text receiver; textTyped and textKey
 * then change m_text and m_caret, and typed tells the callback. Each change ends in setCaret,
 * which redraws by way of showText and arrange. endTyping only gives the receiver up; the state of
 * typing is cleared in textEnded. Places are counted in characters, not bytes, from 0 to
 * m_text.size().
 */
#include "engine/edit_box.h"

#include <algorithm>

#include "engine/files.h"
#include "engine/log.h"
#include "engine/unicode.h"
#include "engine/view.h"

namespace engine {

static constexpr float margin = 4;  // between the text and the edge

#ifdef __ANDROID__
static bool keyboardComposes = true;
#else
static bool keyboardComposes = false;
#endif

bool EditBox::init(const Size& size, Sprite* normal, Sprite* pressed, Sprite* disabled) {
    if (!Control::init()) return false;
    setSizeFollowsPicture(false);
    m_normal = normal;
    m_pressed = pressed;
    m_disabled = disabled;
    for (Sprite* background : {normal, pressed, disabled}) {
        if (background) addProtectedChild(background, -1);
    }
    m_label = Label::create();
    m_placeholder = Label::create();
    m_placeholder->setColor({128, 128, 128});
    m_caretLabel = Label::create("|", Label::defaultFontSize);
    m_caretLabel->setVisible(false);
    m_field = Container::create();
    m_field->setClipping(true);
    for (Label* label : {m_label.get(), m_placeholder.get(), m_caretLabel.get()}) m_field->addChild(label);
    addProtectedChild(m_field);
    setContentSize(size);
    showPressState();
    setTouchEnabled(true);
    return true;
}

EditBox::~EditBox() {
    // Emptied first, so that the end of the typing is not reported for a box that is being
    // destroyed.
    m_editCallback = nullptr;
    endTyping();
}

// Text.

void EditBox::setText(const std::string& text) {
    std::u32string characters;
    if (!utf8ToUtf32(text, characters)) return log("A text for an edit box is no UTF-8");
    if (characters != m_text) m_refused.clear();
    m_text = characters;
    setCaret(m_text.size());
}

std::string EditBox::getText() const {
    std::string text;
    utf32ToUtf8(m_text, text);
    return text;
}

void EditBox::setPlaceholder(const std::string& text) {
    m_placeholder->setString(text);
    arrange();
}

void EditBox::setFontSize(float size) {
    for (Label* label : {m_label.get(), m_placeholder.get(), m_caretLabel.get()}) label->setFontSize(size);
    arrange();
}

void EditBox::setFontName(const std::string& name) {
    m_fontName = name;
    for (Label* label : {m_label.get(), m_placeholder.get()}) {
        if (!Files::getInstance().exists(name) || !label->setFontFile(name)) label->setSystemFont(name);
    }
    arrange();
}

void EditBox::setTextColor(const Color3& color) {
    m_label->setColor(color);
    m_caretLabel->setColor(color);
}

void EditBox::setAlignment(Label::Horizontal alignment) {
    m_alignment = alignment;
    arrange();
}

void EditBox::setInputMode(InputMode mode) {
    m_inputMode = mode;
    arrange();
}

void EditBox::setInputFlag(InputFlag flag) {
    m_inputFlag = flag;
    showText();
}

// Look.

void EditBox::onPressStateChangedToNormal() {
    showBackground(m_normal);
}
void EditBox::onPressStateChangedToPressed() {
    showBackground(m_pressed);
}
void EditBox::onPressStateChangedToDisabled() {
    showBackground(m_disabled);
}

void EditBox::showBackground(Sprite* wanted) {
    if (!wanted) wanted = m_normal;
    for (Sprite* background : {m_normal.get(), m_pressed.get(), m_disabled.get()}) {
        if (background) background->setVisible(background == wanted);
    }
}

void EditBox::showText() {
    std::string text = getText();
    if (m_inputFlag == InputFlag::password) {
        text.clear();
        // One star for each character, not each byte, so that m_caret counts the same in the
        // label: three letters of which one takes two bytes give three stars.
        for (size_t i = 0; i < m_text.size(); ++i) text += "*";
    }
    m_label->setString(text);
    m_placeholder->setVisible(m_text.empty());
    arrange();
}

// One line stands in the middle of the height, several begin at the top. What is too long moves so far that
// the caret shows.
void EditBox::arrange() {
    if (!m_field) return;  // not initialised yet
    const Size& size = storedContentSize();
    for (Sprite* background : {m_normal.get(), m_pressed.get(), m_disabled.get()}) {
        if (!background) continue;
        background->setAnchorPoint({});
        background->setPosition(Vec2());
        background->setContentSize(size);
    }
    m_field->setAnchorPoint({});
    m_field->setContentSize(size);

    float width = size.width - 2 * margin, line = m_label->getLineHeight();
    // From the top only if two lines fit between the margins: with lines of 20 that takes a height
    // of 2 * 20 + 2 * 4 = 48.
    bool fromTop = isMultiLine() && size.height >= 2 * line + 2 * margin;
    for (Label* label : {m_label.get(), m_placeholder.get()}) {
        label->setBox({isMultiLine() ? std::max(1.f, width) : 0, 0});
        label->setAlignment(m_alignment, Label::Vertical::top);
        label->setAnchorPoint({0, 1});
        Size text = label->getContentSize();
        float room = std::max(0.f, width - text.width);
        // The alignment's number counts halves of the free room: 100 free and a 1 give 4 + 100 * 1
        // / 2 = 54.
        label->setPosition(margin + room * static_cast<int>(m_alignment) / 2,
                           fromTop ? size.height - margin : (size.height + std::max(line, text.height)) / 2);
    }
    // Worked out anew at each call, since the label moves between the uses.
    auto caret = [&] { return m_label->getTransform().apply(m_label->getPen(m_caret)); };
    if (m_typing) {
        // How far the caret stands past the right margin or under the lower one. In a box 200 wide
        // a caret at 230 gives 34, and the label goes left until the caret is at 196. The loop
        // above has put the label back, so shifts don't add up.
        Vec2 beyond(std::max(0.f, caret().x - size.width + margin), std::min(0.f, caret().y - margin));
        if (!isMultiLine()) beyond.y = 0;
        m_label->setPosition(m_label->getPosition() - beyond);
    }
    m_caretLabel->setAnchorPoint({0.5f, 0});
    m_caretLabel->setPosition(caret());
}

// Typing.

void EditBox::setKeyboardComposes(bool composes) {
    keyboardComposes = composes;
}

void EditBox::startTyping() {
    if (!isEnabled() || !isEntered()) return;
    // A second call while typing goes on stops after asking for the keyboard, so the timer, the
    // caret's jump to the end and the began event come once.
    const bool begins = !std::exchange(m_typing, true);
    Input::getInstance().setTextReceiver(this);
    View::getInstance().startTextInput(getWorldTransform().apply(Rect({}, storedContentSize())));
    if (!begins) return;
    startTimer({this, &EditBox::blink}, 0.5f);
    setCaret(m_text.size());
    m_editCallback(this, Event::began);
}

void EditBox::endTyping() {
    if (m_typing) Input::getInstance().setTextReceiver(nullptr);
}

void EditBox::textEnded() {
    // Must be false before arrange, which then leaves the label where the alignment puts it,
    // without a shift.
    m_typing = false;
    m_refused.clear();
    View::getInstance().stopTextInput();
    stopTimer({this, &EditBox::blink});
    m_caretLabel->setVisible(false);
    arrange();
    m_editCallback(this, Event::ended);
}

void EditBox::blink(float) {
    if (!isShown()) return endTyping();
    m_caretLabel->setVisible(!m_caretLabel->isVisible());
}

void EditBox::onTouchEnded(const Touch& touch) {
    // Asked before the base class deals with the touch, which may end the press.
    bool pressed = isHighlighted();
    Control::onTouchEnded(touch);
    if (!pressed || !isEnabled()) return;
    startTyping();
    // After startTyping, which puts the caret at the end when typing begins.
    setCaret(findCaret(m_label->toNode(touch.location)));
}

void EditBox::textTouched(const Vec2& place) {
    if (!containsWorldPoint(place)) endTyping();
}

void EditBox::setEnabled(bool enabled) {
    if (!enabled) endTyping();
    Control::setEnabled(enabled);
}

void EditBox::onExit() {
    endTyping();
    Control::onExit();
}

bool EditBox::isAllowed(char32_t character) const {
    bool digit = character >= '0' && character <= '9';
    switch (m_inputMode) {
        case InputMode::numbers:
            return digit;
        case InputMode::phone:
            return digit || character == '+' || character == '*' || character == '#';
        case InputMode::any:
            if (character == '\n') return true;
            [[fallthrough]];
        case InputMode::singleLine:
            return character >= ' ' && character != 0x7f;
    }
    return false;
}

// Java writes a character beyond the first 65536, such as a smiley, as two halves, which are no UTF-8. A 0
// stands for it, and is refused.
static std::string replaceHalves(const std::string& text) {
    std::string whole;
    for (size_t i = 0; i < text.size(); ++i) {
        const int next = i + 1 < text.size() ? static_cast<uint8_t>(text[i + 1]) : 0;
        // Characters that begin with ed are whole up to a second byte of 9f; from a0 come first
        // halves, from b0 second ones. U+1F600 arrives as ed a0 bd ed b8 80: the first half
        // becomes the 0, the second vanishes.
        if (text[i] != '\xed' || next < 0xa0) {
            whole += text[i];
            continue;
        }
        if (next < 0xb0) whole += '\0';
        i += 2;
    }
    return whole;
}

void EditBox::textTyped(const std::string& text) {
    std::u32string characters;
    if (!utf8ToUtf32(replaceHalves(text), characters)) return;
    size_t before = m_text.size();
    for (char32_t character : characters) {
        bool full = m_maxLength > 0 && m_text.size() >= static_cast<size_t>(m_maxLength);
        if (!full && isAllowed(character)) {
            m_text.insert(m_text.begin() + m_caret++, character);
        } else if (keyboardComposes) {
            // A composing keyboard believes that the letter is there and will take it back by a
            // backspace. With "abc" and a limit of 3, a refused d notes the place 3; the next
            // backspace uses up the note, and the one after it erases c.
            m_refused.push_back(m_caret);
        }
    }
    if (m_text.size() != before) typed();
}

void EditBox::textKey(Key key) {
    switch (key) {
        case Key::backspace:
            if (!m_refused.empty() && m_refused.back() == m_caret) return m_refused.pop_back();
            if (m_caret == 0) return;
            m_text.erase(--m_caret, 1);
            return typed();
        case Key::remove:
            if (m_caret == m_text.size()) return;
            m_text.erase(m_caret, 1);
            return typed();
        case Key::left:
            return setCaret(m_caret > 0 ? m_caret - 1 : 0);
        case Key::right:
            return setCaret(m_caret + 1);
        case Key::up:
        case Key::down: {
            float line = m_label->getLineHeight();
            // A pen stands at the foot of its line, and findCaret looks for the nearest middle.
            // With lines of 20 and the pen at 40, up aims at 70, the middle of the line from 60 to
            // 80, and down at 30, that of the line from 20 to 40.
            return setCaret(
                findCaret(m_label->getPen(m_caret) + Vec2(0, key == Key::up ? line * 1.5f : -line / 2)));
        }
        case Key::home:
            return setCaret(0);
        case Key::end:
            return setCaret(m_text.size());
        case Key::enter: {
            if (isMultiLine()) return textTyped("\n");
            // The callback may drop the last reference to the box, which endTyping still needs.
            Ref<EditBox> held(this);
            m_editCallback(this, Event::returned);
            return endTyping();
        }
        case Key::back:
            return endTyping();
        default:
            return;
    }
}

void EditBox::typed() {
    // The caret is already in place; this redraws and keeps m_refused, since the place is
    // unchanged.
    setCaret(m_caret);
    m_editCallback(this, Event::changed);
}

void EditBox::setCaret(size_t caret) {
    caret = std::min(caret, m_text.size());
    // Once the caret is moved by a key, a tap or a new text, the noted places no longer match the
    // keyboard's backspaces.
    if (caret != m_caret) m_refused.clear();
    m_caret = caret;
    m_caretLabel->setVisible(m_typing);
    showText();
}

size_t EditBox::findCaret(const Vec2& inLabel) const {
    size_t nearest = 0;
    float least = INFINITY, line = std::max(1.f, m_label->getLineHeight());
    for (size_t i = 0; i <= m_text.size(); ++i) {
        Vec2 pen = m_label->getPen(i);
        float lines = std::round(std::abs(inLabel.y - pen.y - line / 2) / line);
        // Lines count first: one line off weighs as much as 10000 sideways. Of equal places the
        // earlier stays. The loop includes m_text.size(), the place after the last character.
        float away = lines * 10000 + std::abs(inLabel.x - pen.x);
        if (away >= least) continue;
        least = away;
        nearest = i;
    }
    return nearest;
}

}  // namespace engine
