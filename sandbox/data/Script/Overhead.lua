-- What stands and floats over the creatures' heads.
Overhead = {}

-- Rows of Player_SetNamePos, and how far each lies below the top of the figure's box. Name and guild just fit between
-- the hair and the board of a stall, whose place the client fixes.
local rows = {name = {0, 6}, lifeBar = {2, 2}, lifeNumber = {3, -12}, bubble = {4, -4}}
local ownRole, players, others = 1, 2, 3

-- Floating numbers beyond the client's own: kind, the digit 0, the server's word.
local numbers = {{10, "6003900081", "回蓝"}, {11, "6003900070", "耗蓝"}}

function Overhead.arrange()
    for _, row in pairs(rows) do QX_DATA.Player_SetNamePos(row[1], row[2]) end
    QX_DATA.Player_SetNameSizeAndStroke(15, 1)
    -- The number when whole and when hurt, then the bar when whole and when hurt.
    QX_DATA.Player_SetHPShow(ownRole, 0, 0, 0, 1, 0)
    QX_DATA.Player_SetHPShow(players, 0, 0, 0, 1, 0)
    QX_DATA.Player_SetHPShow(others, 0, 0, 0, 1, 0)
    for _, number in ipairs(numbers) do
        QX_SYS.P_SetCustomHPChange(number[1], number[2], -4, 0, 80, 0, 40, "", 0, 0, number[3], "", "", "")
    end
end
