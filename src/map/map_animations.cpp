/*
 * Plays frame animations with the frame count and timing that the table lists for their id;
 * createAnimation falls back on another picture when there is no such row.
 */
#include "map/map_animations.h"

#include "config/animations.h"
#include "widgets/pictures/qx_anim_node.h"

bool playListedAnimation(QXAnimNode& node, int64_t id, int loops) {
    const AniTimeData* row = config::findAnimation(id);
    if (row) node.loadPIRAnim(std::to_string(id), row->Count, row->time, loops);
    return row != nullptr;
}

QXAnimNode* createAnimation(int64_t id, const std::string& otherPicture, int otherFrames) {
    QXAnimNode* node = QXAnimNode::create();
    if (!playListedAnimation(*node, id)) node->loadPIRAnim(otherPicture, otherFrames, 0.1f, playForEver);
    return node;
}
