-- What an item is, and what can be done with it: opened by a tap on its slot.
QXItemTip = {}

local color = Theme.color
local width, lineHeight, equipment = 380, 30, 5

-- Attributes that come as a least and a most value, by the number of the least.
local ranges = {{33, "攻击"}, {35, "魔法"}, {37, "道术"}, {12, "防御"}, {14, "魔防"}}
local singles = {{8, "生命"}, {10, "法力"}, {16, "准确"}, {17, "敏捷"}}

local function describeAttributes(serial, add)
    local function valueOf(attribute)
        return math.max(0, tonumber(QX_DATA.GetItemEntityPropByGUID(serial, attribute)))
    end
    for _, range in ipairs(ranges) do
        local least, most = valueOf(range[1]), valueOf(range[1] + 1)
        if most > 0 then add(range[2], least .. " - " .. most, color.good) end
    end
    for _, single in ipairs(singles) do
        if valueOf(single[1]) > 0 then add(single[2], "+" .. valueOf(single[1]), color.good) end
    end
    local luck = QX_DATA.Item_GetLuck(serial)
    if luck ~= 0 then add("幸运", string.format("%+d", luck), color.gold) end
end

-- Lines of {caption, value, colour}.
local function factsOf(serial, itemType)
    local facts = {}
    local function add(...) facts[#facts + 1] = {...} end
    local level = itemType.uselv
    if itemType.Type == equipment then
        local piece = QX_DATA.XML_GetEquipDataWithTypeID(itemType.TypeId)
        local worn = math.floor(QX_DATA.Item_GetUseTimes(serial) / math.max(piece.NewnessUseTimes, 1))
        level = math.max(level, piece.Level)
        add("部位", piece.Pos)
        describeAttributes(serial, add)
        if piece.Durability > 0 then add("持久", math.max(piece.Durability - worn, 0) .. "/" .. piece.Durability) end
    end
    local class = Theme.classNames[itemType.vocation]
    if class then add("职业", class, itemType.vocation ~= Kit.own("Job") + 1 and color.bad or nil) end
    if level > 1 then add("等级", level, level > Kit.own("Level") and color.bad or nil) end
    return facts
end

local function call(functionName, slot)
    local owner, name = functionName:match("^(.-)%.(.*)$")
    local found = owner and _G[owner][name] or _G[functionName]
    if found then found(slot) end
end

-- The client looks for the buttons by these names, to make those for using and dropping work.
local function addButtons(window, slot, buttons, y)
    local holder = Kit.group(window.frame, 20, y, width - 40, window.height - y, "ItemFrame_1")
    local buttonWidth = #buttons == 1 and width - 40 or 166
    for index, button in ipairs(buttons) do
        Kit.button(holder, (index - 1) % 2 * 174, math.floor((index - 1) / 2) * 56, buttonWidth, button.BtnName, function()
            window:close()
            call(button.BtnEvent, slot)
        end, {name = "Btn_Menu" .. index, style = index == 1 and "plain" or "quiet"})
    end
end

-- Beside the finger, on the side that has more room.
local function placeFor(height)
    local screenWidth, screenHeight = Kit.screen()
    local finger = QX_UI.WndGetTouchPos()
    local x = finger.PosX > screenWidth / 2 and finger.PosX - width - 50 or finger.PosX + 50
    return x, math.max(8, math.min(finger.PosY - 80, screenHeight - height - 8))
end

function QXItemTip.main(slot)
    QXItemTip.slot = slot
    local serial, typeId = Kit.itemIn(slot)
    local itemType = Kit.itemType(typeId)
    local facts, buttons = factsOf(serial, itemType), QX_UI.ItemCtrlGetAllTipBtnData(slot) or {}
    local textTop = 104 + #facts * lineHeight
    local buttonTop = textTop + math.ceil(#itemType.Desc / 3 / 16) * lineHeight + 12
    local height = buttonTop + math.ceil(#buttons / 2) * 56 + 12
    local x, y = placeFor(height)
    local window = Kit.bareWindow("QXItemTip", x, y, width, height, {closesOutside = true})
    local frame = window.frame

    Kit.picture(Kit.panel(frame, 20, 20, 72, 72), 0, 0, itemType.Icon)
    local strength = QX_DATA.Item_GetConsolidateLevel(serial)
    Kit.label(frame, 106, 40, itemType.Name .. (strength > 0 and " +" .. strength or ""), {size = 26, color = itemType.color})
    Kit.label(frame, 106, 74, (QX_DATA.Item_GetBind(serial) and "已绑定　" or "") .. "重量 " .. itemType.Weight,
              {size = 18, color = color.dim})
    for index, fact in ipairs(facts) do
        local line = 86 + index * lineHeight
        Kit.label(frame, 24, line, fact[1], {size = 20, color = color.dim})
        Kit.label(frame, 106, line, fact[2], {size = 20, color = fact[3]})
    end
    Kit.text(frame, 24, textTop + 4, width - 48, itemType.Desc)
    addButtons(window, slot, buttons, buttonTop)
    window:closeWithThatOf(slot)
end
