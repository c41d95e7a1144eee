// The page view of windows: it snaps quickly to a page, tells scripts of its pages, and turns them while an
// item is carried over its edge. Pages keep their own sizes.
#pragma once

#include "engine/scroll_view.h"
#include "widgets/lists/scrolling_area.h"
#include "widgets/widget.h"

class QXPageView : public Widget<engine::PageView, ENT_PAGE_VIEW>, public ScrollingArea {
public:
    enum PageDirection { verticalPages = 1, horizontalPages = 2 };

    static QXPageView* create() { return engine::make<QXPageView>(); }
    bool init() override;

    // The scripts' functions, called with the handle and the page, from 1: when another page has come to the
    // middle, and when a turn has ended.
    void SetChangePageLua(const std::string& function) { m_changeLua = function; }
    void SetChangePageDoneLua(const std::string& function) { m_doneLua = function; }

    // Kept for whoever adds pages.
    void SetPageDir(int direction);  // a PageDirection; others change nothing
    int GetPageDir() const { return m_pageDirection; }
    void SetPageDistance(int distance) { m_pageDistance = std::max(distance, 0); }
    int GetPageDistance() const { return m_pageDistance; }

    // Touches. Without scrolling they are still taken, but no finger and no carried item turns a page.
    void SetCanTouch(bool can) { m_canTouch = can; }
    bool GetCanTouch() const { return m_canTouch; }
    void SetCanScroll(bool can) { m_canScroll = can; }
    bool hitText(const engine::Vec2& world) const { return isVisible() && containsWorldPoint(world); }
    bool onTouchBegan(const engine::Touch& touch) override;
    void onTouchMoved(const engine::Touch& touch) override;
    void onTouchEnded(const engine::Touch& touch) override;
    void onTouchCancelled(const engine::Touch& touch) override;

    // For the widgets inside.
    bool IsTouchIn(const engine::Vec2& world) const override { return isShown() && hitText(world); }
    void SetCanMove(bool follows) override;
    void MoveToNaxtPageCheck(const engine::Vec2& world) override;
    void CarringToMoveCheck(float);

protected:
    void moveInnerContainer(const engine::Vec2& delta, bool canBounce) override;
    void handleReleaseLogic() override;
    void remedyLayoutParameter(engine::Node* page) override { ListView::remedyLayoutParameter(page); }

private:
    void pageViewEvent(engine::PageView*, PageEvent);
    void tellScript(const std::string& function) const;
    void stopTurning();

    std::string m_changeLua, m_doneLua;
    int m_pageDirection = horizontalPages;
    int m_pageDistance = 0;
    int m_reportedPage = 0;
    bool m_canTouch = true, m_canScroll = true;
    bool m_follows = false;   // whether the pages follow the present finger
    int m_edgeDirection = 0;  // 1 to the next page, -1 to the one before
    int m_edgeWait = 0;       // frames
};
