// Touches and keys, and the listeners that receive them.
#pragma once

#include <string>
#include <vector>

#include "engine/callback.h"
#include "engine/geometry.h"

namespace engine {

class Node;

// One finger on the screen, in design units. A plain value: it can be copied and kept.
struct Touch {
    int id = 0;
    Vec2 location;
    Vec2 previous;
    Vec2 start;
};

// Receives one touch at a time: `began` answers whether it claims the touch; the rest of a claimed touch goes
// to it alone, and to the claimers below it unless it swallows.
class TouchListener : public Object {
public:
    static TouchListener* create() { return make<TouchListener>(); }
    bool init() { return true; }

    Callback<bool(const Touch&)> began;
    Callback<void(const Touch&)> moved;
    Callback<void(const Touch&)> ended;
    Callback<void(const Touch&)> cancelled;
    bool swallows = false;  // may change at any time
    bool enabled = true;
};

// Receives all touches of an event at once, those that nobody swallowed.
class MultiTouchListener : public Object {
public:
    static MultiTouchListener* create() { return make<MultiTouchListener>(); }
    bool init() { return true; }

    using Touches = std::vector<Touch>;
    Callback<void(const Touches&)> began;
    Callback<void(const Touches&)> moved;
    Callback<void(const Touches&)> ended;
    Callback<void(const Touches&)> cancelled;
    bool enabled = true;
};

enum class Key { none, back, enter, backspace, remove, left, right, up, down, home, end, other };

// A key that bears a character (the one it gives without any modifier), and what was held down with it.
struct KeyStroke {
    char character = 0;
    bool shift = false, control = false, alt = false;
};

class KeyListener : public Object {
public:
    static KeyListener* create() { return make<KeyListener>(); }
    bool init() { return true; }

    Callback<void(Key)> pressed;
    Callback<void(Key)> released;
    Callback<void(const KeyStroke&)> struck;  // not while a text is being typed
};

// Hands touches and keys to the listeners. Listeners belong to nodes (Node::addTouchListener and its like)
// and work while their node is entered. The node drawn last is asked first, children before their parents; a
// node that was entered without a parent comes last. Hidden nodes are asked too.
class Input {
public:
    static Input& getInstance();

    // A finger's way. Real and injected touches arrive here, in design units, also from inside a touch.
    void touchBegan(int id, const Vec2& location);
    void touchMoved(int id, const Vec2& location);
    void touchEnded(int id, const Vec2& location);
    void touchCancelled(int id);
    void cancelAllTouches();

    void keyPressed(Key key);
    void keyReleased(Key key);
    void keyStruck(const KeyStroke& stroke);

    // The typed text and its keys go to the one receiver that asked for them last; null ends the typing.
    struct TextReceiver {
        virtual ~TextReceiver() = default;
        virtual void textTyped(const std::string& text) = 0;
        virtual void textKey(Key key) = 0;
        virtual void textEnded() = 0;                       // another receiver took over
        virtual void textTouched(const Vec2& /*place*/) {}  // a finger came down, wherever it goes
    };
    void setTextReceiver(TextReceiver* receiver);
    TextReceiver* getTextReceiver() const { return m_textReceiver; }
    void textTyped(const std::string& text);

    // Told by the nodes.
    void nodeEntered(Node* node);
    void nodeLeft(Node* node);
    void orderChanged() { m_orderKnown = false; }

private:
    struct Claimer {
        Ref<Node> node;
        Ref<TouchListener> listener;
    };
    struct Finger {
        Touch touch;
        std::vector<Claimer> claimers;  // frontmost first
        bool swallowed = false;
    };
    using Callbacks = std::pair<Callback<void(const Touch&)> TouchListener::*,
                                Callback<void(const std::vector<Touch>&)> MultiTouchListener::*>;

    Input() = default;
    Finger* find(int id);
    void offer(const Touch& touch);
    void deliver(int id, const Callbacks& callbacks, bool last);
    void deliverToAll(const Callbacks& callbacks, const Touch& touch);
    template <class Member, class Event>
    void forKeyListeners(Member KeyListener::*callback, const Event& event);
    // Calls visit(node) for each listening node, frontmost first, until it answers false. Nodes may come and
    // go meanwhile; new ones aren't visited.
    template <class Visit>
    void visitNodes(Visit visit);
    void sortNodes();

    std::vector<Finger> m_fingers;
    std::vector<Node*> m_nodes;  // entered ones with listeners, frontmost first once m_orderKnown
    bool m_orderKnown = true;
    std::vector<std::vector<Node*>*> m_visits;  // the lists that are being visited, where left nodes are null
    TextReceiver* m_textReceiver = nullptr;
    Key m_typedKey = Key::none;  // the last key, if the receiver got it; listeners don't get its release
};

}  // namespace engine
