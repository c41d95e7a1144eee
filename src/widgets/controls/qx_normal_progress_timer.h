// A picture, named by its id, of which a share is shown. It can be set up before the picture has arrived.
#pragma once

#include "engine/progress_timer.h"
#include "widgets/pictures/atlas_picture.h"

class QXNormalProgressTimer : public engine::ProgressTimer {
public:
    static QXNormalProgressTimer* create(const std::string& id) {
        return engine::make<QXNormalProgressTimer>(id);
    }
    bool init(const std::string& id);

    void ResetProgressPic(const std::string& id);

    // The size as shown, of this picture and the next ones; none is their own.
    void setSize(const engine::Size& size);

    // 0 a sweep around the centre; a bar from 1 the left, 2 the lower, 3 the right edge. Others change
    // nothing.
    void setFillStyle(int style);

private:
    void showPicture(bool late);
    void fitSize();

    AtlasPicture m_picture;
    engine::Size m_wantedSize;
    engine::Size m_pictureSize;  // published as the node's user data
};
