/*
 * Keeps one layout per kind of dialog in a map made on first use and never destroyed; a later
 * layout replaces the earlier.
 */
#include "widgets/dialogs/dialog_layouts.h"

#include <map>

#include "base/lookup.h"

static std::map<int, sMsgBoxPicData>& layouts() {
    static auto* byType = new std::map<int, sMsgBoxPicData>;
    return *byType;
}

void widgets::setDialogLayout(int type, const sMsgBoxPicData& layout) {
    layouts()[type] = layout;
}

const sMsgBoxPicData* widgets::findDialogLayout(int type) {
    return base::findIn(layouts(), type);
}
