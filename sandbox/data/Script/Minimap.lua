-- The surroundings in the top right corner, under the map's name and the player's place. A tap opens the whole map.
Minimap = {}

local color = Theme.color

function Minimap.main()
    local width, height = 208, 178
    local window = Kit.bareWindow("Minimap", Kit.screen() - width - 8, 8, width, height, {ground = "well"})
    QX_UI.Map_MiniMapCreate(window.frame, "Surroundings", Theme.miniMap, 4, 4)
    local name = Kit.label(window.frame, 10, 18, "", {size = 20, color = color.title, name = "MapName"})
    local place = Kit.label(window.frame, width - 10, 18, "", {size = 18, align = "right"})
    Kit.onTap(Kit.group(window.frame, 0, 0, width, height, "OpenWorldMap"), function() Kit.toggle("QXWorldMap") end)

    window:every(0.2, function()
        local cell = Kit.own("MapPos")
        if cell == 0 then return end  -- there is no role
        Kit.setText(name, QX_DATA.Map_GetName(QX_DATA.Map_GetCurID()))
        Kit.setText(place, cell.PosX .. "," .. cell.PosY)
    end)
end

-- Called when the client starts or stops fighting by itself; the button for that looks for itself.
function Minimap.DoAutoFightBtnState()
end
