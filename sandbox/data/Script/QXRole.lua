-- The own role: what it wears around its figure, and its attributes.
QXRole = {}

local UI, color = QX_UI, Theme.color

-- Position, picture of the empty slot, x and y.
local places = {
    {0, "6001005001", 20, 68}, {2, "6001005003", 20, 148}, {9, "6001005006", 20, 228}, {5, "6001005005", 20, 308},
    {1, "6001005002", 412, 68}, {3, "6001005004", 412, 148}, {10, "6001005006", 412, 228}, {6, "6001005005", 412, 308},
    {24, "6001005008", 328, 72},
}
local weapon, helmet, clothes, hat = 0, 1, 2, 24
local figureOnly, figureScale = 1, 0.8
local hairs = {[0] = "1990400004", "1990400003"}  -- by sex

-- Slots that show only how their equipment looks, one over the other. The table of hair names the sheets for the
-- map, which slots can't show, so the hair is a picture of its own.
local function addFigure(window, wearer)
    local frame = window.frame
    local stage = Kit.panel(frame, 100, Kit.top, 304, 312)
    for _, position in ipairs {clothes, helmet, weapon} do
        local layer = Kit.slot(stage, 116, 110)
        UI.ItemCtrlSetBoxID(layer, position)
        UI.ItemCtrlSetCanTouch(layer, false)
        UI.ItemCtrlSetBoyGirlPic(layer, "3040100000", "3070100000")
        UI.ItemCtrlSetViewType(layer, figureOnly)
        UI.ItemCtrlSetViewScale(layer, figureScale)
        wearer.bind(layer, position)
    end
    local hair = Kit.place(UI.Nivra_ImageCreate(stage, "Hair", hairs[wearer.sex] or hairs[1], 0, 0), stage, 152, 146)
    UI.WndSetScale(hair, figureScale, figureScale)
    local function showHair() Kit.show(hair, not wearer.wears(helmet) and not wearer.wears(hat)) end
    window:every(0.1, showHair)
    showHair()
end

-- The figure and the slots around it. The wearer has a `sex`, `wears(position)` and `bind(slot, position)`, and may
-- have `takeOff(position)`.
function QXRole.addEquipment(window, wearer)
    addFigure(window, wearer)
    for _, place in ipairs(places) do
        local position, hint, x, y = unpack(place)
        local slot = Kit.slot(window.frame, x, y, {hint = hint, name = "Worn" .. position})
        UI.ItemCtrlSetBoxID(slot, position)
        wearer.bind(slot, position)
        if wearer.takeOff then Kit.tipButtons(slot, {{"卸下", function() wearer.takeOff(position) end}}) end
    end
end

local function attributes()
    local all = QX_DATA.Player_GetSelfAllAttri()
    local function range(least, most) return all[least] .. " - " .. all[most] end
    return {
        {"等级", Kit.own("Level")}, {"经验", all.CurLevelExp .. "/" .. all.MaxLevelExp},
        {"生命", all.HP .. "/" .. all.MaxHP}, {"法力", all.MP .. "/" .. all.MaxMP},
        {"攻击", range("ExAttackMin", "ExAttackMax")}, {"防御", range("ExMinDefense", "ExMaxDefense")},
        {"魔法", range("InAttackMin", "InAttackMax")}, {"魔防", range("InMinDefense", "InMaxDefense")},
        {"道术", range("ArAttackMin", "ArAttackMax")}, {"幸运", all.Luck},
        {"帮会", Kit.own("GuildName") ~= "" and Kit.own("GuildName") or "无"}, {"罪恶", all.PaValue},
    }
end

function QXRole.main()
    local title = Kit.own("Name") .. " · " .. Theme.classNames[Kit.own("Job") + 1]
    local window = Kit.window("QXRole", title, 504, 640, {side = "left"})
    QXRole.addEquipment(window, {
        sex = Kit.own("Sex"),
        takeOff = function(position)
            if QXBag.checkRoom() then QX_SYS.Bag_EquipTakeOff(position) end
        end,
        wears = function(position) return QX_SYS.Bag_GetEquipItemWithIndex(position).TypeID ~= 0 end,
        bind = function(slot) QX_SYS.Bag_BindEquipItemCtrl(window.frame, slot) end,
    })
    QX_SYS.Bag_EquipUpdate()
    Kit.button(window.frame, 106, 74, 72, "称号", function() Kit.open("QXTitles") end, {style = "quiet", height = 42, size = 20})

    local sheet, values = Kit.panel(window.frame, 20, 392, 464, 228), {}
    for index, attribute in ipairs(attributes()) do
        local x, y = 20 + (index - 1) % 2 * 228, 26 + math.floor((index - 1) / 2) * 35
        Kit.label(sheet, x, y, attribute[1], {color = color.dim})
        values[index] = Kit.label(sheet, x + 64, y, attribute[2])
    end
    window:every(0.3, function()
        for index, attribute in ipairs(attributes()) do Kit.setText(values[index], attribute[2]) end
    end)
end
