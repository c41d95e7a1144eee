-- The whole map, its people and its doors. A tap on any of them lets the player run there.
QXWorldMap = {}

local color = Theme.color
local mapWidth, mapHeight = 720, 480

-- The client tells scripts nothing of doors. Each has the map that it leads to, and its cell as the player reads it.
local maps = {
    [1001] = {columns = 40, rows = 30, doors = {{1002, 37, 15}}},
    [1002] = {columns = 60, rows = 40, doors = {{1001, 2, 15}, {1003, 49, 8}}},
    [1003] = {columns = 50, rows = 40, doors = {{1002, 6, 27}}},
}

-- The client's mark stands at a door's corner, where a run would stop short of it: the plate takes the taps on both.
local function addDoor(signs, x, y, name, go)
    local width = 108
    local left = math.max(0, math.min(x - width / 2, mapWidth - width))
    local area = Kit.onTap(Kit.group(signs, left, y - 24, width, 66, "Door" .. name), go)
    Kit.label(Kit.panel(area, 0, 0, width, 30), width / 2, 15, name, {size = 20, color = color.gold, align = "center"})
end

-- Answers the goals for the list, each with a `name` and a function `go`.
local function showGoals(window, signs)
    local goals = {}
    local function add(name, run, tint)
        goals[#goals + 1] = {name = name, color = tint, go = function()
            run()
            window:close()
        end}
        return goals[#goals].go
    end
    for index, person in ipairs(QX_DATA.Map_GetMapNPCData("NPCList") or {}) do
        add(person.Name, function() QX_SYS.P_RunToNPC(index - 1) end)
    end
    Kit.clear(signs)
    local map = maps[tonumber(QX_DATA.Map_GetCurID())] or {doors = {}}
    for _, door in ipairs(map.doors) do
        local name, column, row = QX_DATA.Map_GetName(door[1]), door[2], door[3]
        local go = add("前往" .. name, function() QX_SYS.P_GotoPointPos(column, row) end, color.gold)
        addDoor(signs, (column + 0.5) / map.columns * mapWidth, (row + 0.5) / map.rows * mapHeight, name, go)
    end
    return goals
end

function QXWorldMap.main()
    local window = Kit.window("QXWorldMap", "", 990, 610)
    local frame, top = window.frame, Kit.top
    local well = Kit.panel(frame, Kit.margin, top, mapWidth + 8, mapHeight + 8)
    local map = QX_UI.Map_BigMapCreate(well, "WorldMap", mapWidth, mapHeight)
    Kit.place(map, well, mapWidth / 2 + 4, mapHeight / 2 + 4)
    local signs = Kit.group(well, 4, 4, mapWidth, mapHeight)
    Kit.label(frame, 28, 580, "点击地图，自动前往", {size = 20, color = color.dim})
    Kit.label(frame, 600, 580, "所在", {size = 20, color = color.dim})
    local place = Kit.label(frame, 650, 580, "", {size = 20})

    local list = Kit.list(frame, 758, top, 212, mapHeight + 8, 56, {
        empty = "这里没有居民", onChoose = function(goal) goal.go() end})
    window:on("UPDATE_MAPINFO", function()
        list:fill(showGoals(window, signs), function(row, goal) Kit.label(row, 16, 28, goal.name, {color = goal.color}) end)
    end)
    QX_UI.Map_BigMapBindLabel(map, window.title, place, 0)
end
