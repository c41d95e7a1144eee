// The scroll view of windows: an area larger than its frame, which scripts fill as they like.
#pragma once

#include "engine/scroll_view.h"
#include "widgets/widget.h"

class QXScrollView : public Widget<engine::ScrollView, ENT_SCROLL_VIEW> {
public:
    static QXScrollView* create() { return engine::make<QXScrollView>(); }

    bool onTouchBegan(const engine::Touch& touch) override;
};
