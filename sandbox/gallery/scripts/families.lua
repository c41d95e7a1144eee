-- Slots, boxes, bars, lists, trees, tabs, views, menus and boards.
local UI, frame = QX_UI, Page.frame
local emblem, tick, button, header = "6005000001", "6005200000", "6005200010", "6005200020"
local groove, redBar, blueBar, panel = "6005000002", "6005000003", "6005000004", "6000100064"
local white, changed = "#FFFFFF", "Gallery.changed"
Families = {}

Page.heading("物品格", 30, 12)
for i, fill in ipairs({
    function(slot) UI.ItemCtrlSetEquipPic(slot, "6001005001") end,
    function(slot) UI.ItemCtrlSetItemWithID(slot, "hp_small", 25) end,
    function(slot) UI.ItemCtrlSetItemWithID(slot, 3001, 1) UI.ItemCtrlSetItemBind(slot, 1) end,
    function(slot) UI.ItemCtrlSetItemWithID(slot, 3006, 1) UI.ItemCtrlSetItemGray(slot, true) end,
    function(slot) UI.ItemCtrlSetBlock(slot) end,
}) do
    -- A slot is drawn around the lower left corner of its area.
    local slot = UI.ItemCtrlCreate(frame, "", "0", 78 * i - 12, 6, 72, 72)
    UI.ItemCtrlAllowEffect(slot, false)
    UI.ItemCtrlTouchShowTip(slot, false)
    UI.ItemCtrlSetSingleClick(slot, "Gallery.tapped")
    fill(slot)
end

Page.heading("选择与输入", 450, 12)
local check = UI.CheckBoxCreate(frame, "", tick, "同意", 450, 44)
UI.CheckBoxSetCheck(check, 1)
UI.CheckSetClickLua(check, changed)
local group = UI.RadioBtnCreate(frame, "", changed)
for i, text in ipairs({"战士", "法师", "道士"}) do
    local radio = UI.RadioBtnAdd(group, "", tick, 470 + 90 * i, 44)
    UI.RadioBtnSetString(radio, text, 34, 14)
    UI.RadioBtnSetSizeColor(radio, 18, "#FFD600")
end
for i, setUp in ipairs({
    function(box) UI.EditSetPlaceHolder(box, "请输入") end,
    function(box) UI.EditSetProp(box, 1, 1, 0, 1, "#66FF66", 1, "1234") end,
    function(box) UI.EditSetIsPassWord(box, 1) UI.EditSetTextM(box, "secret") end,
}) do
    local ground = UI.ImageCreate(frame, "", "9" .. panel, 320 + 130 * i, 82)
    UI.WndSetSize(ground, 122, 34)
    local box = UI.EditCreate(ground, "", 6, 2, 110, 30)
    UI.EditSetMultiLineEdit(box, 0)
    setUp(box)
end

Page.heading("滑块带动三种进度条", 880, 12)
local bars = {
    UI.ProgressCreate(frame, "", redBar, groove, 1, 150, 16),
    UI.P_AnimProgressCreate(frame, "", "6005000011", blueBar, 1, 150, 16, 0, 0, 0, 0),
    UI.ProgressMultiHpCreate(frame, "", redBar, 1, 50, 0, 1, redBar .. "," .. blueBar),
}
UI.Nivra_WndSetPostion(bars[1], 955, 535)
UI.Nivra_WndSetPostion(bars[2], 1125, 535)
UI.Nivra_WndSetPostion(bars[3], 1006, 510)
function Families.slid(_, value, maximum)
    for _, bar in ipairs(bars) do UI.ProgressSetPercent(bar, value, maximum) end
end
UI.SliderSetPercent(UI.SliderCreate(frame, "", "6005100020", "Families.slid", 880, 52), 70)

Page.heading("列表与树", 30, 140)
local lines = UI.ListBoxCreate(frame, "", 30, 170, 240, 200)
UI.ListBoxSetColumnNum(lines, 2)
UI.ListBoxItemHeight(lines, 36)
for i = 1, 30 do UI.ListBoxAddString(lines, "第 " .. i .. " 项", 18, i % 3 == 0 and "#FFD600" or white) end
UI.ListUpdateItem(lines)
UI.ListSetCurSelIndex(lines, 3)
UI.ListSetSingleClickEvent(lines, changed)

local zones = UI.ListBoxCreate(frame, "", 290, 170, 130, 200)
UI.ListBoxItemHeight(zones, 44)
for zone = 1, 8 do UI.RadioBtnSetString(UI.ListAddRadioBtn(zones, button, zone), zone .. " 区", 28, 20) end
UI.ListUpdateItem(zones)
UI.ListSetSingleClickEvent(zones, changed)
UI.ListSetCurSel(zones, 2)

local tree = UI.TreeCreate(frame, "", 440, 170, 240, 200)
UI.TreeSetPicData(tree, "6000100073", 100, "6000100026", "6000100029", 22, 20, 18, white)
for tag, menu in ipairs({"武器", "防具", "药品"}) do
    UI.TreeCreateMenu(tree, header, menu, tag)
    for key = 1, 2 do
        local row = UI.Nivra_ImageCreate(UI.TreeAddNewItem(tree, tag, key), "", "96000100133", 0, 0)
        UI.WndSetSize(row, 236, 32)
        UI.Nivra_WndSetPostion(row, 0, 0)
        Page.text(row, key * 10 .. " 级" .. menu, 40, 6, 18, white)
    end
end
UI.TreeUpdateItem(tree)
UI.TreeSetItemAct(tree, 2, 1)
UI.TreeSetIDSingleClickEvent(tree, changed)

Page.heading("页签", 710, 140)
local tabs = UI.TabCreate(frame, "", panel, 310, 158, 0, changed, 710, 212)
for _, name in ipairs({"装备", "属性", "停用"}) do
    Page.text(UI.TabAddOnePage(tabs, "", button, name, 18, white), name .. "页", 16, 14, 18, white)
end
UI.TabSetBtnDistance(tabs, 0, 4, 2)
UI.TabSetBtnEnable(tabs, 2, false)
UI.TabChangePage(tabs, 1)

Page.heading("翻页与滚动", 30, 396)
local pages = UI.PageViewCreate(frame, "", 30, 426, 240, 170, 2, 20)
UI.PageViewTurnDoneLua(pages, changed)
for number = 1, 3 do
    local page = UI.PageViewAddPage(pages, "", "")
    UI.ImageCreate(page, "", emblem, 72, 10)
    Page.text(page, "第 " .. number .. " 页", 90, 120, 18, white)
end
UI.PageViewJumpToPage(pages, 1)

local view = UI.ScrollViewCreate(frame, "", 290, 426, 130, 170)
UI.ScrollViewSetInnerSize(view, 130, 400)
for i = 0, 3 do UI.Nivra_ImageCreate(UI.ScrollViewAddNewItem(view), "", emblem, 65, 50 + 100 * i) end

Page.heading("公告", 440, 396)
local board = UI.BoardUI_CreateVerMsg(frame, "", 240, 170, 0, 5, 18)
UI.BoardUI_SetVerMsgData(board, 1, 60, 0)
UI.Nivra_WndSetPostion(board, 440, 34)

function Families.answered(answer)
    UI.BoardUI_AddVerMsgInfo("回答了: " .. answer)
end
Families.answered("还没有")

Page.heading("菜单打开对话框", 710, 396)
local menu = UI.MenuCreate(frame, "", panel, 3, "Families.chosen")
UI.MenuSetDistance(menu, 10, 10, 10, 10, 6, 6)
UI.MenuSetFontSize(menu, 18)
UI.MenuSetTouchThrough(menu, true)
for tag, text in ipairs({"一个按钮", "两个按钮", "带选择框"}) do
    UI.MenuAddItem(menu, "", tag, text, "6002900022", white)
end
UI.Nivra_WndSetPostion(menu, 710, 100)

function Families.chosen(_, tag)
    local answered = "Families.answered"
    if tag == 1 then
        UI.Wnd_MessageBoxCreate1("提示", "脚本的对话框", "确定", answered, "确定")
    else
        UI["Wnd_MessageBoxCreate" .. tag]("提示", "脚本的对话框", "确定", "取消", answered, "确定", answered, "取消",
                                          "不再提示", 1, answered)
    end
end

function Families.openMenu()
    UI.WndSetVisible(menu, 1)
end
local opener = UI.ButtonCreate(frame, "", button, 710, 430)
UI.ButtonSetText(opener, "菜单")
UI.ButtonSetClickLua(opener, "Families.openMenu")
