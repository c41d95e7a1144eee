// The scrolling list of windows: items known by their keys, in the order of their adding, in one or more
// columns. Items that were removed are kept and used again. It takes touches once setVisible(true) was
// called.
#pragma once

#include <deque>
#include <unordered_map>
#include <vector>

#include "widgets/lists/scrolling_area.h"
#include "widgets/lists/scrolling_frame.h"

class QXLayer;
class QXRadioButton;
class QXRadioButtonGroup;

class QXScrollFrame : public ScrollingFrame, public ScrollingArea {
public:
    static constexpr ENodeType nodeType = ENT_SCROLL_FRAME;

    static QXScrollFrame* create(const engine::Size& size, QXLayer* = nullptr, bool = false,
                                 bool twoColumns = false) {
        return engine::make<QXScrollFrame>(size, twoColumns);
    }
    QXScrollFrame();
    ~QXScrollFrame() override;
    bool init(const engine::Size& size, bool twoColumns);
    void setVisible(bool visible) override;

    // Adding and removing. Nothing is laid out until UpdateNodeFrame.
    QXListNode* AddItem(int64_t key);  // or the one that has this key
    QXRadioButton* AddRadioBtn(const std::string& back, const std::string& backSelected,
                               const std::string& cross, const std::string& backDisabled,
                               const std::string& crossDisabled, int64_t key);
    void DelItem(int64_t key);
    void DelItemWithIndex(int index, bool = false);
    void ReleaseAllItem(bool = false);
    // Whether removed items lose their children.
    void SetDelRecycle(bool empties) { m_emptiesRemoved = empties; }
    void SetRegistListNode(bool forScripts) { m_itemsForScripts = forScripts; }

    // Finding. Null for what isn't there.
    QXListNode* GetItem(int64_t key) const;
    QXListNode* GetItemWithIndex(int index, bool = false) const;
    QXListNode* GetItemWithLine(int line) const { return GetItemWithLineAndColumn(line, 0); }
    QXListNode* GetItemWithLineAndColumn(int line, int column) const;
    int GetItemCount() const { return static_cast<int>(m_items.size()); }
    int GetLineCount() const;
    int64_t GetCurMaxKey() const { return m_largestKey; }

    // Layout. The item size is that of the items added from then on; ResetItemSize resizes the frame.
    void SetItemHeight(int height);
    void SetColumnCount(int columns);
    const engine::Size& GetItemSize() const { return m_cellSize; }
    void ResetItemSize(const engine::Size& size);
    void UpdateNodeFrame(bool resetPosition);  // to the top, or with SetLockDown to the end
    void SetLockDown(bool on) { m_locksDown = on; }

    // Position.
    void SetMovePos(const engine::Vec2& position);
    bool IsInDown() const;
    bool IsHightThanFrame() const;
    void MoveBegin() override;
    void MoveEnd() override;

    // Selection. Selecting in code calls the script's function for a tap.
    int GetSelItemIndex() const;  // -1 for none
    int GetSelItemColumn() const;
    void SetSelItem(int64_t key);
    void SetSelItemWithIndex(int index);
    void ShowSelect(QXUISprite* box, QXListNode* item, bool show);
    void ResetSelBox(const std::string& picture, int opacity, bool onTop);

    // Touches that hit no item.
    void setEmptyClickEvent(const std::string& function) { m_emptyClickLua = function; }
    void SetCallTouchOutsideEvent(const engine::Callback<void(engine::Node*)>& callback) {
        m_touchedOutside = callback;
    }
    bool onTouchBegan(const engine::Touch& touch) override;
    void onTouchMoved(const engine::Touch& touch) override;
    void onTouchEnded(const engine::Touch& touch) override;
    void onTouchCancelled(const engine::Touch& touch) override;

    // For the widgets inside.
    bool IsTouchIn(const engine::Vec2& world) const override;
    void SetCanMove(bool follows) override;
    void MoveToNaxtPageCheck(const engine::Vec2& world) override;
    void CarringToMoveCheck(float);

private:
    int indexOf(const QXListNode* item) const;
    QXListNode* takeItem();
    void park(QXListNode* item);
    void unlist(const QXListNode* item);
    void forget(const engine::Node* node) override;
    void showSelection();
    void announceSelection(int index);
    void placeItems();
    void onRadioSelected(QXRadioButton* button, int index);
    bool takesTouches() const override { return m_madeVisible && ScrollingFrame::takesTouches(); }
    void onTap(const engine::Vec2& world) override;
    void tellScript(const std::string& function, const QXListNode& item, int index) const;
    void stopEdgeScrolling();

    // All of these are children of the column.
    std::vector<QXListNode*> m_items;  // in the order of adding
    std::unordered_map<int64_t, QXListNode*> m_itemsByKey;
    std::deque<QXListNode*> m_parked;

    engine::Size m_frameSize;  // published as the node's user data
    engine::Size m_cellSize;   // published as the items' user data
    int m_columns = 1;
    int64_t m_largestKey = 0;
    bool m_madeVisible = false;
    bool m_emptiesRemoved = true, m_itemsForScripts = true, m_locksDown = false;
    engine::Ref<QXRadioButtonGroup> m_radios;  // null until the first button
    std::string m_emptyClickLua;
    engine::Callback<void(engine::Node*)> m_touchedOutside;

    int m_edgeDirection = 0;  // 1 towards the end, -1 towards the top
    int m_edgeWait = 0;       // frames
};
