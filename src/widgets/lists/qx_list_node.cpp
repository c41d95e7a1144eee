/*
 * Clears the node's value type before initialising it, unless scripts will use it.
 */
#include "widgets/lists/qx_list_node.h"

#include "widgets/cpp_lua.h"

bool QXListNode::init(bool forScripts) {
    if (!forScripts) CppLua::getInstance().ClearNodeValueType(this);
    return Node::init();
}
