// An empty widget that scripts fill: an item of a list or a tree, a page of a tab frame, or the effects of a
// slot.
#pragma once

#include "widgets/widget.h"

class QXListNode : public Widget<engine::Node, ENT_LIST_NODE> {
public:
    // Without the flag it has no kind, and the scripts' functions refuse it.
    static QXListNode* create(bool forScripts = true) { return engine::make<QXListNode>(forScripts); }
    bool init() override { return init(true); }
    bool init(bool forScripts);

    void SetKey(int64_t key) { m_key = key; }
    int64_t GetKey() const { return m_key; }
    void SetParentList(engine::Node* list) { m_list = list; }
    engine::Node* GetParentList() const { return m_list.get(); }
    // Left out of the layout: an item of a closed menu.
    void SetTrueHide(bool hidden) { m_leftOut = hidden; }
    bool GetTrueHide() const { return m_leftOut; }

private:
    WidgetPointer m_list;
    int64_t m_key = 0;
    bool m_leftOut = false;
};
