#include "widgets/dialogs/dialog_layouts.h"

#include <map>

static std::map<int, sMsgBoxPicData>& layouts() {
    static auto* byType = new std::map<int, sMsgBoxPicData>;
    return *byType;
}

void widgets::setDialogLayout(int type, const sMsgBoxPicData& layout) {
    layouts()[type] = layout;
}

const sMsgBoxPicData* widgets::findDialogLayout(int type) {
    auto found = layouts().find(type);
    return found == layouts().end() ? nullptr : &found->second;
}
