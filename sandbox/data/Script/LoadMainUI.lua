-- The windows that are there as long as the player is in the world.
LoadMainUI = {}

-- From the lowest to the highest.
local mainScreen = {"QXBoards", "QXMainChat", "RoleHead", "QXTarget", "Minimap", "QXMainUI_Skill", "QXMainMenu"}

function LoadMainUI.open()
    LoadLuaFile("Overhead")
    LoadLuaFile("QuickKeyTab")
    Overhead.arrange()
    for _, name in ipairs(mainScreen) do Kit.open(name) end
    for _, name in ipairs(Menu.residents) do Kit.open(name) end
    Kit.open("QXChat")
end
