// A list of two levels: menus, known by their tags, whose headers open and close the items filed under them.
#pragma once

#include <vector>

#include "widgets/lists/scrolling_frame.h"

class QXLuaScale9Sprite;
class QXNormalCheckBox;

struct QXTreeMenuData {
    QXNormalCheckBox* header = nullptr;  // ticked while the menu is open; its tag is the menu's
    engine::Ref<QXUISprite> marker;      // or null
    std::vector<QXListNode*> items;
};

class QXTreeFrame : public ScrollingFrame {
public:
    static constexpr ENodeType nodeType = ENT_TREE_FRAME;
    static constexpr int noMenu = -1;

    static QXTreeFrame* create(const engine::Size& size) { return engine::make<QXTreeFrame>(size); }
    QXTreeFrame();
    ~QXTreeFrame() override;
    bool init(const engine::Size& size);
    void setVisible(bool visible) override;

    // Look: the selection box, and the markers and texts of the menus made from then on.
    void SetTreePicData(const std::string& selectionPicture, int selectionOpacity,
                        const std::string& closedMarker, const std::string& openMarker,
                        const engine::Vec2& markerPosition, int fontSize, const engine::Color3& color);
    void ResetSelBox(const std::string& picture, int opacity, bool onTop);
    void ResetFrameSize(const engine::Size& size);

    // Adding and removing. With the flags, a menu that has become empty goes too.
    bool CreateTreeMenu(const std::string& back, const std::string& backSelected, const std::string& cross,
                        const std::string& backDisabled, const std::string& crossDisabled,
                        const std::string& text, int tag);
    void AddItem(QXListNode* item, int64_t key, int tag);
    void DelItem(int tag, int64_t key, bool dropEmptyMenu);
    void DelMenu(int tag, bool dropMenu);
    void ReleaseAllItem(bool dropMenus);

    // Finding.
    QXListNode* GetItem(int tag, int64_t key) const;
    static int64_t GetItemKey(const QXListNode* item) { return item ? item->GetKey() : noKey; }
    int GetMenuCount() const { return static_cast<int>(m_menus.size()); }
    int GetItemCount(int tag) const;
    int GetAllItemCount() const;

    // Layout. An item is as large as its children would be if all stood at its origin.
    void UpdateNodeFrame();
    static engine::Size GetNodeCurSize(const QXListNode* item);
    void MoveBegin() override;
    void MoveEnd() override;

    // Selection. Selecting in code opens the menu and calls the script's function for a tap.
    void SetSelItem(int tag, int64_t key);
    int GetCurSelMenu() const { return m_selectedMenu; }
    int GetSelItemIndex() const;  // in its menu; -1 for none
    QXListNode* UpdateSelect();   // the item on which the box is shown now, or null

    // Like the functions for taps, but with the key as a text. They are called where those aren't named.
    void setSingleClickLuaStrEvent(const std::string& function) { m_singleClickTextLua = function; }
    void setDoubleClickLuaStrEvent(const std::string& function) { m_doubleClickTextLua = function; }

private:
    const QXTreeMenuData* findMenu(int tag) const;
    QXTreeMenuData* findMenu(int tag);
    template <class Visit>
    void forEachRow(Visit visit) const;  // the headers and the items of open menus, from the top
    void showMarker(const QXTreeMenuData& menu) const;
    void collectRows(const QXTreeMenuData& menu, bool dropMenu,
                     std::vector<engine::Ref<engine::Node>>& rows) const;
    void remove(const std::vector<engine::Ref<engine::Node>>& rows);
    void forget(const engine::Node* node) override;
    void onTap(const engine::Vec2& world) override;
    bool tellScript(bool isDouble, const QXListNode& item) const;

    engine::Ref<QXLuaScale9Sprite> m_back;
    std::vector<QXTreeMenuData> m_menus;  // headers and items are children of the column
    int m_selectedMenu = noMenu;

    std::string m_closedMarker = "6000100026", m_openMarker = "6000100029";
    engine::Vec2 m_markerPosition;
    int m_fontSize = 18;
    engine::Color3 m_textColor{255, 255, 255};
    std::string m_singleClickTextLua, m_doubleClickTextLua;
};
