-- The windows that are there as long as the player is in the world.
LoadMainUI = {}

function LoadMainUI.open()
    for _, name in ipairs(Menu.residents) do Kit.open(name) end
end
