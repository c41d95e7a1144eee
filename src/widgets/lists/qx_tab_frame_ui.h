// Pages on a background, of which one is shown, and a tab for each along one side.
#pragma once

#include <vector>

#include "widgets/lists/qx_list_node.h"

class QXLuaScale9Sprite;
class QXRadioButton;
class QXRadioButtonGroup;

class QXTabFrameUI : public Widget<engine::Node, ENT_TAB_FRAME> {
public:
    enum Side { above, left, below, right };  // other numbers are right, too

    // The script's function is called with the handle and the page, from 0, on every selection.
    static QXTabFrameUI* create(const std::string& backPicture, const engine::Size& pageSize, int side,
                                const std::string& pageChangeFunction) {
        return engine::make<QXTabFrameUI>(backPicture, pageSize, side, pageChangeFunction);
    }
    QXTabFrameUI();
    ~QXTabFrameUI() override;
    bool init(const std::string& backPicture, const engine::Size& pageSize, int side,
              const std::string& pageChangeFunction);
    void setPageChangeLua(const std::string& function) { m_pageChangeLua = function; }
    void SetBacksetOpacity(int opacity);

    // Pages. The first one is shown without a word to the script. The second and third picture of a tab also
    // serve while it is disabled.
    QXListNode* AddOnePage(const std::string& back, const std::string& backSelected, const std::string& cross,
                           const std::string&, const std::string&, const std::string& text, int fontSize,
                           const engine::Color3& color, unsigned int& buttonHandle);
    QXListNode* GetListNode(int index) const;  // or null
    void TurnToPage(int index);
    void StopPlaySoundOnce() { m_silentOnce = true; }

    // Tabs: where the first one starts, the gap between them, and their distance from the pages.
    QXRadioButton* GetPageBtn(int index) const;  // or null
    void SetBtnEnable(int index, bool enabled);
    void SetBtnOffset(int start, int gap, int distance);
    void SetBtnTextPos(int index, int toRight, int down);
    void UpdateBtnPos();

private:
    struct Tab {
        WidgetPointer page, button;
    };

    bool hasTab(int index) const { return index >= 0 && index < static_cast<int>(m_tabs.size()); }
    QXRadioButton* addTab(const std::string& back, const std::string& backSelected, const std::string& cross);
    void onChangedPageEvent(QXRadioButton* selected, int);

    engine::Ref<QXLuaScale9Sprite> m_background;  // holds pages and tabs
    engine::Ref<QXRadioButtonGroup> m_group;
    std::vector<Tab> m_tabs;
    engine::Size m_pageSize;
    int m_side = left;
    int m_start = 0, m_gap = 0, m_distance = 0;
    std::string m_pageChangeLua;
    bool m_silentOnce = false;
};
