-- What the keys of a desktop do. The client knows which key has which function's number.
QuickKeyTab = {}

LoadLuaFile("QXHorse")

-- Scripts can't cast, drink or pick up: a key taps the button that does.
local function press(button)
    QXMainUI_Skill.window:press(button)
end

local function hotKey(key)
    return function() press(QXMainUI_Skill.buttonOf(key)) end
end

local function onWheel(place)
    return function() press(QXMainUI_Skill.shownOnWheel(place)) end
end

local function window(name)
    return function() QXMainMenu.toggle(name) end
end

local functions = {
    hotKey(1), onWheel(1), onWheel(2), onWheel(3), onWheel(4),   -- space, 1 to 4
    hotKey(11), hotKey(12),                                      -- Q, W
    function() press(QXMainUI_Skill.pickButton) end,             -- E
    function() QXMainUI_Skill.nextTarget() end,                  -- X
    function() QXMainUI_Skill.switchAutoFight() end,             -- Z
    function() QXHorse.mountOrDismount() end,                    -- R
    function() QXChat.toggle() end,                              -- Y
    window("QXRole"), window("QXBag"), window("QXSkills"),       -- C, B, K
    window("QXWorldMap"), window("QXTeam"), window("QXFriends"), -- M, T, F
    window("QXGuild"), window("QXMail"), window("QXSettings"),   -- G, L, O
    function() QXChat.enter() end,                               -- Enter
}

function QuickKeyTab.DoQuickKey(number)
    if functions[number] then functions[number]() end
end
