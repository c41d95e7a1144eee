-- What the game asks the scripts to decide.
GameLogic = {}

function LoadGameLogicSetFun()
end
