-- The first script of the world: what all others use. Each script leaves a global of its name and so runs once.
LoadQXLua = true

LoadLuaFile("Theme")
LoadLuaFile("Kit")
LoadLuaFile("Menu")
LoadLuaFile("People")
LoadLuaFile("Goods")
LoadLuaFile("QXBag")  -- other windows ask it for items

-- The client tells the number of the window that is being opened (AttachPartent), and whom the player speaks to
-- (NPCTYPEID, NPCID).
function QX_setCurLuaGlobal(name, value)
    _G[name] = value
end

-- Called on every way into the world, once the start scripts are there.
function LoadAllLua()
    LoadMainUI.open()
end

-- Called for each label that is bound to a kind of money.
function G_ShowMyMoneyNum(label, amount)
    Kit.setText(label, amount)
end
