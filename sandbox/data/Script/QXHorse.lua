-- The player's horses: one is taken out of the stable, and can then be ridden.
QXHorse = {}

local mountPosition, riding = 13, 10005

local function horses()
    local found = {}
    local mount = QX_SYS.Bag_GetEquipItemWithIndex(mountPosition)
    if mount.TypeID ~= 0 then found[1] = {HorseID = mount.uServerID, TypeID = mount.TypeID, isOut = true} end
    for _, horse in ipairs(QX_SYS.Title_GetAllHorseID() or {}) do found[#found + 1] = horse end
    return found
end

function QXHorse.mountOrDismount()
    local first = horses()[1]
    if not first then return Kit.tip("还没有坐骑，王掌柜的杂货铺有卖") end
    if not first.isOut then return Kit.tip("先在菜单的坐骑里牵出一匹马") end
    QX_SYS.Title_OnRideHorce()
end

local function drawHorse(row, horse)
    Kit.slot(row, 4, 4, {typeId = horse.TypeID})
    Kit.label(row, 90, 40, Kit.itemType(horse.TypeID).Name)
    Kit.button(row, 290, 16, 110, horse.isOut and "休息" or "牵出", function()
        QX_SYS.Title_SendEquipHorce(horse.HorseID, horse.isOut and 0 or 1)
    end, {style = horse.isOut and "quiet" or "plain"})
end

local function rideCaption()
    return QX_DATA.Player_GetSelfOneAttri(riding) ~= "0" and "下马" or "上马"
end

function QXHorse.main()
    local window = Kit.window("QXHorse", "坐骑", 460, 440)
    local list = Kit.list(window.frame, Kit.margin, Kit.top, 420, 284, 80, {empty = "还没有坐骑，去杂货铺看看"})
    local ride = Kit.button(window.frame, 130, 368, 200, rideCaption(), function()
        QX_SYS.Title_OnRideHorce()
        window:close()
    end)
    local function show()
        local all = horses()
        list:fill(all, drawHorse)
        Kit.enable(ride, all[1] and all[1].isOut)
    end
    window:on("UPDATE_HORSE_EVENT", show)
    window:every(0.2, function() Kit.setText(ride, rideCaption()) end)
    show()
end
