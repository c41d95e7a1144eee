-- The bag. A tap tells about an item, two use it, and a long press carries it to another slot or window.
QXBag = {}

local columns, rows = 6, 6
local equipment = 5            -- a kind of item
local shownFill, shownWeight = 6, 12

-- The window beside the bag that wants its items: its `name`, and `offer`, which answers a button for an item's tip, or
-- nothing. It gets the item's serial and type.
local taker = {name = ""}

-- The client does the work of the tip's buttons that have these two names.
function QXBag.ItemUse() end
function QXBag.Discarded() end

local function buttonsFor(serial, itemType)
    local isAsked = Kit.isOpen(taker.name) and not Kit.isOpen("QXRole")  -- which lies over it
    local buttons = {isAsked and taker.offer(serial, itemType) or nil}
    if #buttons > 0 then return buttons end

    if itemType.Type == equipment then
        buttons[1] = {"穿上", "QXBag.ItemUse"}
    elseif itemType.iQuickUse ~= 0 then
        buttons[1] = {"使用", "QXBag.ItemUse"}
    end
    buttons[#buttons + 1] = {"展示", QXChat and QXChat.showItem or ""}
    local count = QX_DATA.Item_GetNum(serial)
    if count > 1 and QX_SYS.Bag_GetEmptyPos() >= 0 then
        buttons[#buttons + 1] = {"拆分", function()
            Kit.prompt("分出多少个？", function(typed)
                local part = math.min(tonumber(typed) or 0, count - 1)
                if part > 0 then QX_SYS.Bag_SplitItem(QX_DATA.Item_GetIndex(serial), QX_SYS.Bag_GetEmptyPos(), part) end
            end, {digits = true, text = math.floor(count / 2)})
        end}
    end
    buttons[#buttons + 1] = {"丢弃", "QXBag.Discarded"}
    return buttons
end

-- The slots that the player has, and a row of those that he could have. A server may name any size, and each slot
-- takes time and memory.
local function slotsFor(size)
    local mostRows = 40
    return columns * math.max(rows, math.min(math.ceil(size / columns) + 1, mostRows))
end

-- Tells the player when there is none.
function QXBag.checkRoom()
    local hasRoom = QX_SYS.Bag_GetEmptyPos() >= 0
    if not hasRoom then Kit.tip("背包已满") end
    return hasRoom
end

function QXBag.main()
    local window = Kit.window("QXBag", "背包", 504, 640, {side = "right"})
    local frame, dim = window.frame, {size = 20, color = Theme.color.dim}
    local size = QX_SYS.Bag_GetOpenCount()
    for _, slot in ipairs(Kit.grid(frame, Kit.margin, Kit.top, columns, rows, slotsFor(size))) do
        QX_SYS.Bag_BindBagItemCtrl(frame, slot)
        Kit.tipButtons(slot, buttonsFor)
    end
    Kit.money(frame, 28, 554, "silver")
    Kit.money(frame, 190, 554, "boundSilver")
    Kit.money(frame, 28, 584, "yuanbao")
    Kit.money(frame, 190, 584, "boundYuanbao")
    local weight = QX_SYS.Bag_GetAllItemWeight()
    Kit.label(frame, 28, 614, "容量", dim)
    QX_SYS.P_BindTextValue(Kit.label(frame, 78, 614, "", {size = 20}), 0, shownFill)
    Kit.label(frame, 190, 614, "负重", dim)
    QX_SYS.P_BindTextValue(Kit.label(frame, 240, 614, weight.iCurWeight .. "/" .. weight.iMaxWeight, {size = 20}), 0, shownWeight)
    Kit.button(frame, 384, 538, 100, "整理", QX_SYS.Bag_SortOut, {height = 44})
    Kit.button(frame, 384, 585, 100, "装备", function() Kit.toggle("QXRole") end, {height = 44, style = "quiet"})
    QX_SYS.Bag_Update()

    window:every(1, function()
        if QX_SYS.Bag_GetOpenCount() ~= size then Kit.open("QXBag") end
    end)
end

-- Opens the bag for a window that takes its items, in place of any other such window: they would lie over each other,
-- and a hidden one take what was meant for the one that is seen. The bag closes with its window, whose `onClose` is
-- optional.
function QXBag.openBeside(window, offer, onClose)
    local former = taker.name
    local takesOver = former ~= window.name and Kit.isOpen(former)
    taker = {name = window.name, offer = offer}
    if takesOver then Kit.close(former) end
    Kit.close("QXRole")
    if takesOver or not Kit.isOpen("QXBag") then Kit.open("QXBag") end  -- beside the storage it stands elsewhere
    window:onClose(function()
        if Kit.isOpen(window.name) then return end
        if taker.name == window.name then Kit.close("QXBag") end
        if onClose then onClose() end
    end)
end
