-- Another player's equipment and attributes, once the server has told them.
QXPlayerLook = {}

LoadLuaFile("QXRole")

local UI, DATA, color = QX_UI, QX_DATA, Theme.color
local about = DATA.Player_LookRoleGetOtherInfo

local function attributes()
    local value = DATA.Player_LookRoleGetOneAttr
    local function range(least) return value(least) .. " - " .. value(least + 1) end
    return {
        {"等级", about("Level")}, {"战力", about("Power")}, {"生命", value(8)}, {"法力", value(10)},
        {"攻击", range(33)}, {"防御", range(12)}, {"魔法", range(35)}, {"魔防", range(14)}, {"道术", range(37)},
        {"帮会", about("GuildName") ~= "" and about("GuildName") or "无"},
    }
end

function QXPlayerLook.main()
    local title = People.short(about("Name")) .. " · " .. (Theme.classNames[about("ClassType")] or "")
    local window = Kit.window("QXPlayerLook", title, 504, 606)
    QXRole.addEquipment(window, {
        sex = about("Sex"),
        wears = function(position) return DATA.Player_LookRoleGetEquipID(position) ~= "0" end,
        bind = function(slot, position)
            UI.ItemCtrlLookOtherPlayer(slot)
            QX_SYS.Bag_BindOtherEquipCtrl(window.frame, slot)
            UI.ItemCtrlInitWithServerID(slot, DATA.Player_LookRoleGetEquipID(position))
        end,
    })
    local sheet = Kit.panel(window.frame, 20, 392, 464, 194)
    for index, attribute in ipairs(attributes()) do
        local x, y = 20 + (index - 1) % 2 * 228, 26 + math.floor((index - 1) / 2) * 35
        Kit.label(sheet, x, y, attribute[1], {color = color.dim})
        People.label(sheet, x + 64, y, 146, tostring(attribute[2]))
    end
end
