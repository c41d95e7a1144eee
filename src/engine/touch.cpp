/*
 * Brings touches and keys to the listeners of the entered nodes, frontmost node first. A new
 * finger is offered to the touch listeners one by one; those that claim it are kept with the
 * finger, and its later moves and its end go to them without asking again. A finger that nobody
 * swallowed also goes to the multi-touch listeners at each step. Handlers may change nodes,
 * listeners and fingers from inside a call, so the code walks over copies, holds the node it works
 * on and finds fingers by their id.
 */
#include "engine/touch.h"

#include <algorithm>

#include "engine/main_loop.h"
#include "engine/scene.h"
#include "engine/view.h"

namespace engine {

Input& Input::getInstance() {
    static Input* instance = new Input;
    return *instance;
}

void Input::nodeEntered(Node* node) {
    m_nodes.push_back(node);
    m_orderKnown = false;
}

// A running visit walks its own copy of the list, so the node is blanked there rather than erased,
// which would shift the rest and skip one. If B leaves A, B, C while A is visited, the visit goes
// on with null and C.
void Input::nodeLeft(Node* node) {
    std::erase(m_nodes, node);
    for (std::vector<Node*>* visited : m_visits) {
        std::replace(visited->begin(), visited->end(), node, static_cast<Node*>(nullptr));
    }
}

// Only the branches of the tree that lead to listening nodes are walked.
void Input::sortNodes() {
    if (std::exchange(m_orderKnown, true)) return;
    static uint32_t round = 0;
    // The new number makes the marks of earlier rounds stale, so nobody has to clear them.
    ++round;
    for (Node* node : m_nodes) {
        // A node that the numbering doesn't reach keeps 0 and sorts behind the numbered ones of
        // its global order.
        node->m_drawNumber = 0;
        // The climb ends at an ancestor already marked in this round, as those above it are marked
        // too.
        for (Node* above = node->m_parent; above && above->m_listeningBelow != round; above = above->m_parent)
            above->m_listeningBelow = round;
    }
    uint32_t next = 1;
    if (Scene* scene = MainLoop::getInstance().getRunningScene()) scene->numberDrawOrder(round, next);
    std::stable_sort(m_nodes.begin(), m_nodes.end(), [](const Node* a, const Node* b) {
        return a->m_globalOrder != b->m_globalOrder ? a->m_globalOrder > b->m_globalOrder
                                                    : a->m_drawNumber > b->m_drawNumber;
    });
}

template <class Visit>
void Input::visitNodes(Visit visit) {
    sortNodes();
    std::vector<Node*> nodes = m_nodes;
    // A listener may set off another event, so visits nest and their lists form a stack. The pop
    // must be reached on every way out, or nodeLeft would write into a dead list.
    m_visits.push_back(&nodes);
    for (size_t i = 0; i < nodes.size(); ++i) {
        if (nodes[i] && !visit(*nodes[i])) break;
    }
    m_visits.pop_back();
}

Input::Finger* Input::find(int id) {
    auto found =
        std::find_if(m_fingers.begin(), m_fingers.end(), [id](const Finger& f) { return f.touch.id == id; });
    return found == m_fingers.end() ? nullptr : &*found;
}

void Input::touchBegan(int id, const Vec2& location) {
    // Ids stay unique among the fingers, so one that is still down is cancelled before it begins
    // anew.
    if (find(id)) touchCancelled(id);
    if (m_textReceiver) m_textReceiver->textTouched(location);
    if (!View::getInstance().isOnPicture(location)) return;  // the hand that holds the device
    Touch touch{id, location, location, location};
    m_fingers.push_back({touch, {}, false});
    offer(touch);
    // Looked up again, as a listener may have ended the finger or moved it in memory by adding
    // another.
    Finger* finger = find(id);
    if (finger && !finger->swallowed) deliverToAll({nullptr, &MultiTouchListener::began}, touch);
}

void Input::offer(const Touch& touch) {
    std::vector<Ref<TouchListener>> listeners;  // a copy, as they may come and go meanwhile
    visitNodes([&](Node& node) {
        if (node.m_listeners->touch.empty()) return true;
        Ref<Node> held(&node);
        listeners = node.m_listeners->touch;
        for (size_t i = 0; i < listeners.size(); ++i) {
            const Ref<TouchListener>& listener = listeners[i];
            // A function that was bound twice gets the touch once.
            bool told = std::any_of(listeners.begin(), listeners.begin() + i,
                                    [&](const auto& earlier) { return earlier->began == listener->began; });
            if (told || !listener->enabled || !node.hasListener(listener) || !listener->began(touch))
                continue;
            Finger* finger = find(touch.id);
            if (!finger) return false;  // ended from inside
            finger->claimers.push_back({&node, listener});
            if (!listener->swallows) continue;
            // Ends the visit, and later keeps the finger from the multi-touch listeners as well.
            finger->swallowed = true;
            return false;
        }
        return true;
    });
}

void Input::touchMoved(int id, const Vec2& location) {
    Finger* finger = find(id);
    if (!finger) return;
    finger->touch.previous = std::exchange(finger->touch.location, location);
    deliver(id, {&TouchListener::moved, &MultiTouchListener::moved}, false);
}

void Input::touchEnded(int id, const Vec2& location) {
    Finger* finger = find(id);
    if (!finger) return;
    finger->touch.previous = std::exchange(finger->touch.location, location);
    deliver(id, {&TouchListener::ended, &MultiTouchListener::ended}, true);
}

void Input::touchCancelled(int id) {
    if (find(id)) deliver(id, {&TouchListener::cancelled, &MultiTouchListener::cancelled}, true);
}

void Input::cancelAllTouches() {
    while (!m_fingers.empty()) touchCancelled(m_fingers.back().touch.id);
}

void Input::deliver(int id, const Callbacks& callbacks, bool last) {
    // The listeners may change the fingers. The copy's memory is used again, so that a drag allocates
    // nothing.
    static std::vector<Claimer> spare;
    // A nested call finds the spare memory taken and simply allocates its own.
    Finger finger{{}, std::move(spare), false};
    finger = *find(id);
    // The finger goes before its listeners hear of the end, so they may begin a new one with the
    // same id.
    if (last) std::erase_if(m_fingers, [id](const Finger& f) { return f.touch.id == id; });
    for (const Claimer& claimer : finger.claimers) {
        // Whoever left or was removed since the claim is skipped, but `enabled` isn't asked again:
        // a claimed touch is followed to its end.
        if (claimer.node->hasListener(claimer.listener)) (claimer.listener->*callbacks.first)(finger.touch);
    }
    if (!finger.swallowed) deliverToAll(callbacks, finger.touch);
    finger.claimers.clear();
    spare = std::move(finger.claimers);
}

void Input::deliverToAll(const Callbacks& callbacks, const Touch& touch) {
    visitNodes([&](Node& node) {
        if (node.m_listeners->multiTouch.empty()) return true;
        Ref<Node> held(&node);
        for (const auto& listener : std::vector(node.m_listeners->multiTouch)) {
            if (listener->enabled && node.hasListener(listener)) (listener->*callbacks.second)({touch});
        }
        return true;
    });
}

template <class Member, class Event>
void Input::forKeyListeners(Member KeyListener::*callback, const Event& event) {
    visitNodes([&](Node& node) {
        if (node.m_listeners->key.empty()) return true;
        Ref<Node> held(&node);
        for (const auto& listener : std::vector(node.m_listeners->key)) {
            if (node.hasListener(listener)) (listener->*callback)(event);
        }
        return true;
    });
}

void Input::keyPressed(Key key) {
    // Noted before the receiver is called, which may end the typing from inside. If enter does so,
    // its release still finds enter here and doesn't reach the key listeners.
    m_typedKey = m_textReceiver ? key : Key::none;
    if (m_textReceiver) {
        m_textReceiver->textKey(key);
    } else {
        forKeyListeners(&KeyListener::pressed, key);
    }
}

void Input::keyReleased(Key key) {
    if (m_typedKey == key && key != Key::none) return;
    forKeyListeners(&KeyListener::released, key);
}

void Input::keyStruck(const KeyStroke& stroke) {
    if (!m_textReceiver) forKeyListeners(&KeyListener::struck, stroke);
}

void Input::setTextReceiver(TextReceiver* receiver) {
    // The new receiver is in place before the old one hears of it, so textEnded may itself set
    // another.
    TextReceiver* before = std::exchange(m_textReceiver, receiver);
    if (before && before != receiver) before->textEnded();
}

void Input::textTyped(const std::string& text) {
    if (m_textReceiver) m_textReceiver->textTyped(text);
}

}  // namespace engine
