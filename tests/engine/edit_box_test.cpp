/*
 * Drives EditBox with taps and typing and checks its text, its events and its picture. Typing
 * comes by two ways: type hands letters and keys straight to Input, while PhoneKeyboard queues SDL
 * events for the View to poll, and knows its own text but not what the box refused. A box gets
 * input only while it is being typed in, so the tests tap it before they type. Its picture is
 * checked by the columns in which a colour shows.
 */
#include "engine/edit_box.h"

#include <SDL2/SDL.h>

#include "engine/unicode.h"
#include "engine/view.h"
#include "support/pictures.h"

using namespace engine;
using testing::ElementsAre;

namespace {

using Mode = EditBox::InputMode;

// Types letters; '<' is the backspace, '{' and '}' go to the begin and the end, '\n' is the return key.
void type(const std::string& keys) {
    Input& input = Input::getInstance();
    std::string text;
    auto press = [&](Key key) {
        // The letters gathered so far go first and as one piece, so that the key acts after them
        // and the bytes of a Chinese character stay together.
        if (!text.empty()) input.textTyped(std::exchange(text, ""));
        if (key != Key::none) input.keyPressed(key);
    };
    for (char key : keys) {
        switch (key) {
            case '<':
                press(Key::backspace);
                break;
            case '{':
                press(Key::home);
                break;
            case '}':
                press(Key::end);
                break;
            case '\n':
                press(Key::enter);
                break;
            default:
                text += key;
        }
    }
    press(Key::none);
}

// The columns of the stage where a colour shows between two heights.
std::pair<int, int> columnsOf(const Stage& stage, char color, int low, int high) {
    // Both stay -1 when the colour doesn't show.
    int first = -1, last = -1;
    for (const std::string& row : shown(stage, 0, low, 100, high - low)) {
        for (int x = 0; x < 100; ++x) {
            if (row[x] != color) continue;
            first = first < 0 ? x : std::min(first, x);
            last = std::max(last, x);
        }
    }
    return {first, last};
}

void push(const SDL_Event& event) {
    SDL_Event copy = event;
    SDL_PushEvent(&copy);
}

void pushKey(SDL_Keycode code) {
    SDL_Event event{};
    event.key.keysym.sym = code;
    for (uint32_t type : {SDL_KEYDOWN, SDL_KEYUP}) {
        event.type = type;
        push(event);
    }
}

// A phone's screen keyboard: it knows the text that it has typed, and turns it into the next one.
class PhoneKeyboard {
public:
    void write(const std::u32string& text) {
        // What both texts begin with stays. From 独孤qiubai to 独孤求败 two characters stay, six
        // backspaces go out and two characters follow.
        size_t same = 0;
        while (same < std::min(text.size(), m_text.size()) && text[same] == m_text[same]) ++same;
        for (size_t i = same; i < m_text.size(); ++i) pushKey(SDLK_BACKSPACE);
        std::string added;
        for (char32_t character : text.substr(same)) {
            if (character < 128) pushKey(static_cast<SDL_Keycode>(character));
            added += inJava(character);
        }
        if (!added.empty()) {
            SDL_Event event{};
            event.type = SDL_TEXTINPUT;
            // The event was zeroed and its last byte is left alone, so the text stays terminated;
            // more than fits would be cut off.
            added.copy(event.text.text, sizeof(event.text.text) - 1);
            push(event);
        }
        m_text = text;
        // Polled only now, so that the backspaces and the new text arrive together.
        View::getInstance().pollEvents();
    }

private:
    // What lies beyond the first 65536 characters goes as two halves of three bytes.
    static std::string inJava(char32_t character) {
        if (character < 0x10000) {
            std::string text;
            utf32ToUtf8({character}, text);
            return text;
        }
        // For U+1F600 the halves are 0xd83d and 0xde00, sent as ed a0 bd and ed b8 80. The first
        // byte is fixed because both halves begin with the hexadecimal digit d.
        auto half = [](uint32_t unit) {
            return std::string{'\xed', static_cast<char>(0x80 | (unit >> 6 & 0x3f)),
                               static_cast<char>(0x80 | (unit & 0x3f))};
        };
        return half(0xd800 + ((character - 0x10000) >> 10)) + half(0xdc00 + (character & 0x3ff));
    }

    std::u32string m_text;
};

}  // namespace

TEST(EditBox, TakesWhatItsRulesAllow) {
    struct Case {
        const char* name;
        Mode mode;
        int maxLength;
        std::string typed, text;
        std::string given = "";  // by code, before the typing
    };
    // The length counts characters, not bytes: in 你好吗? the mark is the fourth and is refused at a
    // limit of 3. The numbers lose the minus, the letter and the dot, then stop at four digits.
    // Bytes that are no text take their whole piece with them, the a included. With abcde given at
    // a limit of 3, a letter is refused at five and at four characters, and fits only after three
    // backspaces.
    const Case cases[] = {
        {"plain", Mode::singleLine, 0, "hello", "hello"},
        {"in the middle", Mode::singleLine, 0, "bc{a}d<e", "abce"},
        {"Chinese, one character at a time", Mode::singleLine, 3, "你好吗?<<再见了", "你再见"},
        {"numbers", Mode::numbers, 4, "-1a2.3456", "1234"},
        {"phone", Mode::phone, 0, "+86 139x", "+86139"},
        {"lines", Mode::any, 0, "a\nb", "a\nb"},
        {"no bytes that are no text", Mode::any, 0, "a\xff\xfe", ""},
        {"a given text that is too long only shrinks", Mode::singleLine, 3, "}x<y", "abcd", "abcde"},
        {"until there is room again", Mode::singleLine, 3, "}<<<xy", "abx", "abcde"},
    };
    Stage stage;
    for (const Case& test : cases) {
        SCOPED_TRACE(test.name);
        Ref<EditBox> box = EditBox::create({60, 20});
        box->setPosition(32, 32);
        box->setInputMode(test.mode);
        box->setMaxLength(test.maxLength);
        // The limit set above binds only the typing, so a longer text given here stays whole.
        box->setText(test.given);
        stage.scene->addChild(box);
        stage.tap(32, 32);
        type(test.typed);
        EXPECT_EQ(box->getText(), test.text);
        box->removeFromParent();
        // Removing a box ends its typing, so no receiver is left for the next case.
        EXPECT_EQ(Input::getInstance().getTextReceiver(), nullptr);
    }
}

TEST(EditBox, APhonesKeyboardComposesInIt) {
    struct Case {
        const char* name;
        Mode mode;
        int maxLength;
        std::vector<std::u32string> written;
        std::string text;
    };
    // The keyboard sends a backspace for refused characters too, so the box has to remember them
    // in their places. At a limit of 7, 独孤qiubai loses its last i: the first of six backspaces
    // takes that i, the other five take qiuba, and 独孤 stays. In 1a2b the b goes first without a
    // trace, then the 2, then the a, which leaves 1. A smiley goes with one backspace though it
    // came as two halves.
    const Case cases[] = {
        {"a name near its limit", Mode::singleLine, 7, {U"独孤", U"独孤qiubai", U"独孤求败"}, "独孤求败"},
        {"letters beyond the limit go first", Mode::singleLine, 3, {U"abcde", U"abc"}, "abc"},
        {"and no more of them than there were", Mode::singleLine, 3, {U"abcde", U"ab", U"abxy", U"a"}, "a"},
        {"letters among numbers", Mode::numbers, 0, {U"1a2b", U"1a2", U"1", U"13"}, "13"},
        {"a phone's number", Mode::phone, 4, {U"+86 13", U"+86 1", U"+8"}, "+8"},
        {"a smiley", Mode::any, 0, {U"好", U"好😀哈", U"好😀", U"好的"}, "好的"},
        {"lines", Mode::any, 3, {U"a", U"ab好的", U"ab"}, "ab"},
    };
    Stage stage;
    EditBox::setKeyboardComposes(true);
    for (const Case& test : cases) {
        SCOPED_TRACE(test.name);
        Ref<EditBox> box = EditBox::create({60, 20});
        box->setPosition(32, 32);
        box->setInputMode(test.mode);
        box->setMaxLength(test.maxLength);
        stage.scene->addChild(box);
        stage.tap(32, 32);
        // Each box gets a new keyboard, since the keyboard's idea of the text has to start empty
        // like the box.
        PhoneKeyboard keyboard;
        for (const std::u32string& text : test.written) keyboard.write(text);
        EXPECT_EQ(box->getText(), test.text);
        box->removeFromParent();
    }

    // What was refused is forgotten with the text, the place and the typing that it belonged to.
    Ref<EditBox> box = EditBox::create({60, 20});
    box->setPosition(32, 32);
    box->setInputMode(Mode::singleLine);
    box->setMaxLength(3);
    stage.scene->addChild(box);
    const std::function<void()> changes[] = {
        [&] { box->setText("xyz"); },
        [&] { type("{}"); },
        [&] {
            box->endTyping();
            box->startTyping();
        },
    };
    for (const auto& change : changes) {
        box->setText("");
        stage.tap(32, 32);
        PhoneKeyboard().write(U"abcdef");
        change();
        // Of abcdef the box kept abc and refused three. If a change left those remembered, this
        // backspace would be spent on one of them and three letters would remain.
        type("<");
        EXPECT_EQ(box->getText().size(), 2u);
    }
}

TEST(EditBox, ATapAsksForTheClosedKeyboardAgain) {
    Stage stage;
    Ref<EditBox> box = EditBox::create({60, 20});
    box->setPosition(32, 32);
    stage.scene->addChild(box);
    stage.tap(32, 32);
    ASSERT_TRUE(SDL_IsTextInputActive());

    // The back key closes it: SDL ends the text input on the activity's thread.
    SDL_StopTextInput();
    stage.tap(32, 32);
    EXPECT_TRUE(SDL_IsTextInputActive()) << "in the same frame";
    SDL_StopTextInput();
    // Without a tap, the next frame notices the closed keyboard and ends the typing.
    stage.frame();
    EXPECT_FALSE(box->isTyping());
    stage.tap(32, 32);
    EXPECT_TRUE(box->isTyping() && SDL_IsTextInputActive());
}

TEST(EditBox, TypingBeginsAndEnds) {
    Stage stage;
    std::vector<std::string> told;
    auto add = [&](float y) {
        Ref<EditBox> box = EditBox::create({60, 20});
        box->setPosition(32, y);
        box->setInputMode(Mode::singleLine);
        box->setEditCallback([&told](EditBox* sender, EditBox::Event event) {
            const char* names[] = {"began", "changed", "returned", "ended"};
            told.push_back(names[static_cast<int>(event)] + (" " + sender->getText()));
        });
        stage.scene->addChild(box);
        return box;
    };
    auto take = [&] { return std::exchange(told, {}); };
    Ref<EditBox> low = add(11), high = add(40);

    type("nobody");
    stage.tap(32, 11);
    type("a");
    low->setText("new");  // in code, also meanwhile
    type("er");
    // Text set by code tells nothing, and the two letters typed after it are one piece and so one
    // change.
    EXPECT_THAT(take(), ElementsAre("began ", "changed a", "changed newer"));
    stage.tap(32, 40);
    type("b\nc");
    // The old box ends before the new one begins. The return key ends the typing in a single line,
    // so the c reaches nobody.
    EXPECT_THAT(take(), ElementsAre("ended newer", "began ", "changed b", "returned b", "ended b"));

    stage.tap(32, 40);
    stage.tap(32, 60);  // beside both
    high->setEnabled(false);
    stage.tap(32, 40);
    stage.tap(32, 11);
    low->setVisible(false);
    stage.frame(0.5f);
    EXPECT_FALSE(low->isTyping());
    // The disabled box takes no tap, hence no second beginning for b, and hiding the other one
    // ends its typing.
    EXPECT_THAT(take(), ElementsAre("began b", "ended b", "began newer", "ended newer"));
    low->setVisible(true);

    // Its own callback may remove it.
    low->setEditCallback([](EditBox* sender, EditBox::Event) { sender->removeFromParent(); });
    // The box is removed at its first event, in the middle of this tap, and letters typed later
    // must find no receiver.
    stage.tap(32, 11);
    low = nullptr;
    stage.frame();
    type("nobody");
}

TEST(EditBox, ShowsWhatIsTyped) {
    Stage stage(100, 60);
    Sprite* back = Sprite::create(textureOf({"b"}));
    Ref<EditBox> box = EditBox::create({80, 24}, back);
    box->setPosition(50, 30);
    box->setInputMode(Mode::singleLine);
    box->setTextColor({255, 0, 0});
    box->setPlaceholderColor({0, 255, 0});
    // Solid blocks show in the plain text colour, which columnsOf looks for.
    box->setPlaceholder("███");
    stage.scene->addChild(box);
    auto columns = [&](char color) {
        stage.frame(0);
        return columnsOf(stage, color, 20, 40);
    };
    EXPECT_GT(columns('g').second, 40);
    EXPECT_EQ(columns('r').first, -1);
    box->setAlignment(Label::Horizontal::right);
    EXPECT_GT(columns('g').second, 80);
    box->setAlignment(Label::Horizontal::left);

    stage.tap(50, 30);
    type("██");
    EXPECT_EQ(columns('g').first, -1);
    int width = columns('r').second - columns('r').first;
    type("██████");  // longer than the box: the end shows, and nothing outside
    // The box is 80 wide around x 50, so it reaches from 10 to 90, and no text may show beyond
    // that.
    EXPECT_GE(columns('r').first, 10);
    EXPECT_GT(columns('r').second, 80);
    EXPECT_LT(columns('r').second, 90);
    type("{");
    // With the caret at the begin, the text scrolls back and starts just inside the left edge.
    EXPECT_NEAR(columns('r').first, 14, 2);
    box->setText("██");
    EXPECT_EQ(columns('r').second - columns('r').first, width);
    box->setInputFlag(EditBox::InputFlag::password);
    // The marks shown for a password are narrower than the blocks, while the text itself is
    // unchanged.
    EXPECT_LT(columns('r').second - columns('r').first, width);
    EXPECT_EQ(box->getText(), "██");
}
