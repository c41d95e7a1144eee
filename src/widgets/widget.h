// What makes a node a widget that scripts can reach: its kind, its handle, the window it belongs to and its
// place there. The base class registers the widget when it is made and unregisters it when it is destroyed:
//
//     class QXLabel : public Widget<engine::Label, ENT_LABEL> { ... };
#pragma once

#include <memory>
#include <string>

#include "engine/node.h"
#include "widgets/node_type.h"

constexpr int clickSound = 152;  // of every widget that wasn't given another

class WidgetIdentity {
public:
    // The window: its name and number.
    const std::string& getRootLayerName() const { return m_rootLayerName; }
    void setRootLayerName(const std::string& name) { m_rootLayerName = name; }
    int getRootLayerID() const { return m_rootLayerId; }
    void setRootLayerID(int id) { m_rootLayerId = id; }

    // The path inside it: the parent's path, a comma, and the widget's own name.
    const std::string& getNodeName() const { return m_nodeName; }
    void setNodeName(const std::string& path) { m_nodeName = path; }

    // Whether a script placed it from the parent's upper left corner, with y downwards.
    bool getWndTag() const { return m_wndTag; }
    void setWndTag(bool tag) { m_wndTag = tag; }

    // The number by which scripts know it; 0 for widgets that only native code uses.
    int getThisHandleID() const { return m_handle; }
    void setThisHandleID(int handle) { m_handle = handle; }
    int RegisterHandle();  // the same one, however often it is asked for

    // What every function that makes a widget for a script ends with: the widget joins the parent and its
    // window under a name, and gets its handle, which is answered.
    int joinWindow(engine::Node& parent, const std::string& name, int order = 0);

protected:
    WidgetIdentity(engine::Node* node, ENodeType kind);
    ~WidgetIdentity();
    void setKind(ENodeType kind);  // for a widget that is made from another one

private:
    friend class WidgetPointer;

    engine::Node* m_node;
    std::shared_ptr<engine::Node*> m_pointedAt;  // null until a WidgetPointer asks
    std::string m_rootLayerName;
    std::string m_nodeName;
    int m_rootLayerId = 0;
    int m_handle = 0;
    bool m_wndTag = false;
};

template <class Base, ENodeType kind>
class Widget : public Base, public WidgetIdentity {
public:
    static constexpr ENodeType nodeType = kind;

protected:
    Widget() : WidgetIdentity(this, kind) {}
};

// A widget that isn't owned: null once it is gone, and for a node that is no widget.
class WidgetPointer {
public:
    WidgetPointer(engine::Node* widget = nullptr);
    engine::Node* get() const;

private:
    std::weak_ptr<engine::Node*> m_widget;
};

namespace widgets {

// The content size or, while there is none, the size that the node publishes as its user data.
engine::Size sizeOf(const engine::Node& node);
// Puts the node's upper left corner x to the right of its parent's and y below it, on whole pixels.
void placeFromTop(engine::Node& node, float parentHeight, float x, float y);
// The position that placeFromTop would give the node if it had this size.
engine::Vec2 positionFromTop(const engine::Node& node, const engine::Size& size, float parentHeight, float x,
                             float y);

}  // namespace widgets
