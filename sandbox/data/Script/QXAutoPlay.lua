-- What the role does by itself: potions at a threshold, the habits of its class, what it picks up.
QXAutoPlay = {}

LoadLuaFile("QXSettings")

local SYS = QX_SYS
local protections = {{1, "生命低于"}, {5, "法力低于"}, {9, "生命低于"}}  -- places among the client's ten
local equipment = 5  -- a Type of items

local function addProtection(well, y, place, caption)
    local entry = SYS.Auto_GetBaoHuData(place)
    if not entry then return end
    Kit.label(well, 20, y + 22, caption)
    Kit.stepper(well, 120, y, entry.iValueNum, {min = 10, max = 90, step = 10, format = "%d%%"},
                function(value) SYS.Auto_SetBaoHuValue(place, value) end)
    Kit.switch(well, 330, y + 2, 290, "使用" .. Kit.itemType(entry.iItemTypeID).Name, entry.iStartUp == 1,
               function(isOn) SYS.Auto_SetBaoHuStart(place, isOn and 1 or 0) end)
end

-- The pick filter knows all items but money. Here it takes everything, or leaves all that isn't worn.
local function addPickFilter(well, x, y, width)
    local others = {}
    SYS.Auto_SortPickItem(-1, "")
    for place = 1, SYS.Auto_GetPickItemNum() do
        local item = SYS.Auto_GetPickItemData(place)
        if item.Type ~= equipment then others[#others + 1] = item end
    end
    Kit.switch(well, x, y, width, "只拾取装备和银两", others[1].Take == 0, function(isOn)
        for _, item in ipairs(others) do SYS.Auto_SetPickItemTakeUp(item.Id, isOn and 0 or 1) end
        SYS.Auto_SavePickItemData()
    end)
end

function QXAutoPlay.main()
    local window = Kit.window("QXAutoPlay", "挂机设置", 680, 480)
    local potions = Kit.panel(window.frame, Kit.margin, Kit.top, 640, 184)
    for index, protection in ipairs(protections) do addProtection(potions, index * 56 - 42, unpack(protection)) end

    local habits = Kit.panel(window.frame, Kit.margin, 262, 640, 124)
    local byClass = {
        {{"自动隔位穿刺", 30003}, {"敌人多时才横扫", 30004}, {"自动炎斩", 10104}}, {{"自动开魔法盾", 10203}}, {{"自动施毒", 10302}},
    }
    addPickFilter(habits, 20, 16, 290)
    for index, habit in ipairs(byClass[Kit.own("Job") + 1]) do
        QXSettings.addSwitch(habits, 20 + index % 2 * 310, 16 + math.floor(index / 2) * 52, 290, unpack(habit))
    end
    Kit.button(window.frame, 240, 406, 200, SYS.AutoFight_IsRuning() and "停止挂机" or "开始挂机", function()
        QXMainUI_Skill.switchAutoFight()
        window:close()
    end)
end
