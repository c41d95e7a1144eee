// A picture with three looks, for widgets that switch them themselves. It takes no touches.
#pragma once

#include "engine/node.h"

namespace engine {

class MenuItem : public Node {
public:
    static MenuItem* create() { return make<MenuItem>(); }
    static MenuItem* create(Node* normal, Node* selected, Node* disabled) {
        return make<MenuItem>(normal, selected, disabled);
    }
    bool init() override;
    bool init(Node* normal, Node* selected, Node* disabled);

    // The item takes the size of the normal image, which also stands in for a missing one.
    void setImages(Node* normal, Node* selected, Node* disabled);
    Node* getNormalImage() const { return m_normal; }
    Node* getSelectedImage() const { return m_selected; }
    Node* getDisabledImage() const { return m_disabled; }

    virtual void selected();
    virtual void unselected();
    virtual void setEnabled(bool enabled);
    bool isSelected() const { return m_isSelected; }
    bool isEnabled() const { return m_isEnabled; }

private:
    void showImage();

    Ref<Node> m_normal, m_selected, m_disabled;
    bool m_isSelected = false, m_isEnabled = true;
};

}  // namespace engine
