-- What the game asks the scripts to decide.
GameLogic = {}

-- Read on every way into the world.
LuaGlobal = {
    AttactOptType = 1,  -- a tap on a monster attacks it
}

function LoadGameLogicSetFun()
end
