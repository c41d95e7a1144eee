-- The whole map and its people. A tap on either lets the player run there.
QXWorldMap = {}

local mapWidth, mapHeight = 720, 480

function QXWorldMap.main()
    local window = Kit.window("QXWorldMap", "", 990, 610)
    local frame, top = window.frame, Kit.top
    local well = Kit.panel(frame, Kit.margin, top, mapWidth + 8, mapHeight + 8)
    local map = QX_UI.Map_BigMapCreate(well, "WorldMap", mapWidth, mapHeight)
    Kit.place(map, well, mapWidth / 2 + 4, mapHeight / 2 + 4)
    Kit.label(frame, 28, 580, "点击地图，自动前往", {size = 20, color = Theme.color.dim})
    Kit.label(frame, 600, 580, "所在", {size = 20, color = Theme.color.dim})
    local place = Kit.label(frame, 650, 580, "", {size = 20})

    local people = Kit.list(frame, 758, top, 212, mapHeight + 8, 56, {
        empty = "这里没有居民",
        onChoose = function(_, index)
            QX_SYS.P_RunToNPC(index - 1)
            window:close()
        end,
    })
    window:on("UPDATE_MAPINFO", function()
        people:fill(QX_DATA.Map_GetMapNPCData("NPCList"), function(row, person) Kit.label(row, 16, 28, person.Name) end)
    end)
    QX_UI.Map_BigMapBindLabel(map, window.title, place, 0)
end
