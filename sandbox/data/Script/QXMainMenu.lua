-- The buttons beside the mini map: the pinned entries of Menu, and one that unfolds the others.
QXMainMenu = {}

local step, columns = 84, 4
local lit = {}      -- by the number of a mark
local buttons = {}  -- by entry
local unfolder

local function isLit(entry)
    for _, mark in ipairs(entry.marks or {}) do
        if lit[mark] then return true end
    end
    return false
end

local function showRedPoints()
    local isAnyFolded = false
    for entry, button in pairs(buttons) do
        Kit.showRedPoint(button, isLit(entry))
        isAnyFolded = isAnyFolded or (isLit(entry) and not entry.pinned)
    end
    Kit.showRedPoint(unfolder, isAnyFolded)
end

function QXMainMenu.light(mark, isOn)
    if (lit[mark] or false) == isOn then return end
    lit[mark] = isOn
    showRedPoints()
end

-- Looking at a window puts its red point out.
function QXMainMenu.toggle(windowName)
    for _, entry in ipairs(Menu.entries) do
        for _, mark in ipairs(entry.window == windowName and entry.marks or {}) do lit[mark] = nil end
    end
    showRedPoints()
    Kit.toggle(windowName)
end

local function entriesThatAre(pinned)
    local found = {}
    for _, entry in ipairs(Menu.entries) do
        if (entry.pinned or false) == pinned then found[#found + 1] = entry end
    end
    return found
end

function QXMainMenu.main()
    local width = columns * step + 16
    local pinned, folded = entriesThatAre(true), entriesThatAre(false)
    local sheetHeight = math.ceil(#folded / columns) * 92 + 16
    local window = Kit.bareWindow("QXMainMenu", Kit.screen() - 222 - width, 8, width, 88 + sheetHeight,
                                  {ground = "none", through = true})
    local sheet = Kit.onTap(Kit.panel(window.frame, 0, 88, width, sheetHeight, "well", "Sheet"), function() end)
    Kit.show(sheet, false)
    lit, buttons = {}, {}

    local function add(parent, x, y, entry)
        buttons[entry] = Kit.iconButton(parent, x, y, entry.icon, entry.caption, function()
            Kit.show(sheet, false)
            QXMainMenu.toggle(entry.window)
        end, "Open" .. entry.window)
        if entry.window == "QXBag" then LuaGlobal.BagBtnHandle = buttons[entry] end  -- picked items fly to it
    end
    for index, entry in ipairs(pinned) do
        add(window.frame, 18 + (columns - #pinned + index - 2) * step, 0, entry)
    end
    for index, entry in ipairs(folded) do
        add(sheet, 18 + (index - 1) % columns * step, 12 + math.floor((index - 1) / columns) * 92, entry)
    end
    unfolder = Kit.iconButton(window.frame, 18 + (columns - 1) * step, 0, "menu", "菜单", function()
        Kit.show(sheet, not QX_UI.WndGetVisible(sheet))
    end)

    window:on("UPDATE_RED_POINT_TIP", function(mark, isOn) QXMainMenu.light(tonumber(mark), tonumber(isOn) == 1) end)
end
