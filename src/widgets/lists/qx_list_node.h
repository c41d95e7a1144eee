// An empty widget that scripts fill: what a list holds of one of its entries, or a slot around its item.
#pragma once

#include "widgets/widget.h"

class QXListNode : public Widget<engine::Node, ENT_LIST_NODE> {
public:
    static QXListNode* create() { return engine::make<QXListNode>(); }
};
