-- What the keys of a desktop do. The client knows which key has which function's number.
QuickKeyTab = {}

-- Scripts can't cast or pick up: a key taps the button that does.
local function press(button)
    local place = QX_UI.WndGetWorldPostion(button)
    if place and not Kit.isCovered(place.Pos_X, place.Pos_Y) then QX_UI.WndTouchPos(place.Pos_X, place.Pos_Y) end
end

local function hotKey(key)
    return function() press(QXMainUI_Skill.buttonOf(key)) end
end

local function window(name)
    return function() QXMainMenu.toggle(name) end
end

local functions = {
    hotKey(1), hotKey(2), hotKey(3), hotKey(4), hotKey(5),       -- space, 1 to 4
    hotKey(11), hotKey(12),                                      -- Q, W
    function() press(QXMainUI_Skill.pickButton) end,             -- E
    function() QXMainUI_Skill.nextTarget() end,                  -- X
    function() QXMainUI_Skill.switchAutoFight() end,             -- Z
    function() QX_SYS.Title_OnRideHorce() end,                   -- R
    function() QXChat.toggle() end,                              -- Y
    window("QXRole"), window("QXBag"), window("QXSkills"),       -- C, B, K
    window("QXWorldMap"), window("QXTeam"), window("QXFriends"), -- M, T, F
    window("QXGuild"), window("QXMail"), window("QXSettings"),   -- G, L, O
    function() QXChat.sendIfShown() end,                         -- Enter
}

function QuickKeyTab.DoQuickKey(number)
    if functions[number] then functions[number]() end
end
