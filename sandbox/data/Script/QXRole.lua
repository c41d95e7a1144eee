-- The own role: what it wears around its figure, and its attributes.
QXRole = {}

local UI, color = QX_UI, Theme.color

-- Position, picture of the empty slot, column and row.
local places = {
    {0, "6001005001", 0, 0}, {2, "6001005003", 0, 1}, {9, "6001005006", 0, 2}, {5, "6001005005", 0, 3},
    {1, "6001005002", 1, 0}, {3, "6001005004", 1, 1}, {10, "6001005006", 1, 2}, {6, "6001005005", 1, 3},
    {24, "6001005008", 0.5, 3},
}
local figureLayers = {2, 1, 24, 0}  -- clothes, helmet, hat, weapon
local figureOnly = 1

local function addEquipment(frame)
    local stage = Kit.panel(frame, 100, Kit.top, 304, 312)
    for _, position in ipairs(figureLayers) do
        local layer = Kit.slot(stage, 116, 110)
        UI.ItemCtrlSetBoxID(layer, position)
        UI.ItemCtrlSetCanTouch(layer, false)
        UI.ItemCtrlSetBoyGirlPic(layer, "3040100000", "3070100000")
        UI.ItemCtrlSetViewType(layer, figureOnly)
        UI.ItemCtrlSetViewScale(layer, 0.75)
        QX_SYS.Bag_BindEquipItemCtrl(frame, layer)
    end
    for _, place in ipairs(places) do
        local position, hint, column, row = unpack(place)
        local isHat = column == 0.5
        local slot = Kit.slot(frame, isHat and 328 or 20 + column * 392, Kit.top + row * 80 - (isHat and 4 or 0),
                              {hint = hint, name = "Worn" .. position})
        UI.ItemCtrlSetBoxID(slot, position)
        QX_SYS.Bag_BindEquipItemCtrl(frame, slot)
        Kit.tipButtons(slot, {{"卸下", function() QX_SYS.Bag_EquipTakeOff(position) end}})
    end
    QX_SYS.Bag_EquipUpdate()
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
    addEquipment(window.frame)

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
