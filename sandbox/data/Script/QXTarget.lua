-- Whom the player has picked out, at the top of the screen. A tap on another player's head opens his menu.
QXTarget = {}

local color = Theme.color
local aPerson, aPlayer = 1, 2  -- "Npc" of Player_GetFindOutRoleInfo
local aThing = 0               -- and "ShowType", also of nobody
local target
local awaitedId        -- of the person who was tapped and hasn't spoken yet
local isPause = false  -- after a tap, in which the client drops the next one

-- A tap on the target is told to nobody, so a person stays the target only as long as he speaks.
local function dropPerson()
    if target.Npc == aPerson then QX_SYS.Skill_SetFindOut("0") end
end

-- The client drops a tap on a person without a word within two seconds of the last talk, or when he is far. Then the
-- server is asked from here: it lets him speak, or says why not. Only the first is sure at once; else an answer may
-- be on its way, and on a slow line it takes long.
local function awaitTalk(window, id)
    local pause = 2
    local function ask()
        if awaitedId ~= id then return end
        awaitedId = nil
        QX_SYS.SndNpcMessage(0, tonumber(id))
        dropPerson()
    end
    awaitedId = id
    if isPause then return window:after(0, ask) end
    isPause = true
    window:after(pause, function()
        isPause = false
        ask()
    end)
end

-- Things to gather are no target: the server is asked for them, as often as they are tapped.
local function gather(window, id)
    window:after(0, function()
        QX_SYS.SndNpcMessage(0, tonumber(id))
        QX_SYS.Skill_SetFindOut("0")
    end)
end

function QXTarget.followTalk(talkWindow)
    awaitedId = nil
    talkWindow:onClose(dropPerson)
end

function QXTarget.main()
    isPause = false  -- its timer went with the last window
    local window = Kit.bareWindow("QXTarget", 360, 10, 310, 120, {ground = "none", through = true})
    local head = Kit.panel(window.frame, 0, 0, 310, 76, "glass", "Target")
    local face = Kit.group(head, 6, 6, 64, 64)
    local name = Kit.label(head, 78, 20, "", {size = 20})
    local level = Kit.label(head, 300, 20, "", {size = 18, color = color.gold, align = "right"})
    local showLife = Kit.bar(head, 76, 40, 226, 24, "life", 17)
    local showBuffs = RoleHead.buffRow(head, 76, 80)

    local function showLifeOf(roleId)
        if roleId ~= target.RoleID then return end
        local life = QX_DATA.Player_GetFindOutRoleHP(roleId)
        showLife(life.HP, life.MaxHP)
    end

    local function show(roleId)
        target = QX_DATA.Player_GetFindOutRoleInfo(roleId)
        local isThing = target.ShowType == aThing
        Kit.show(head, not isThing)
        if target.RoleID ~= "0" and isThing then gather(window, roleId) end
        if isThing then return end
        if target.Npc == aPerson then awaitTalk(window, roleId) end
        Kit.clear(face)
        Kit.picture(face, 0, 0, target.Npc == aPlayer and Theme.portrait(target.Face) or target.Face, 64)
        Kit.setText(name, People.short(target.Name))
        QX_UI.StaticSetColor(name, target.Color)
        Kit.setText(level, target.Npc == aPerson and "" or target.Level .. "级")
        showLifeOf(roleId)
        showBuffs(roleId)
    end

    Kit.onTap(head, function()
        if target.Npc == aPlayer then Kit.open("QXPlayerMenu", target.RoleID, target.Name) end
    end)
    window:on("UPDATE_SelectRoleHead_Show", show)
    window:on("UPDATE_SelectRoleHead_HP", showLifeOf)
    window:on("UPDATE_AnyRoleHead_HP", showLifeOf)
    window:on("UPDATE_SelectRoleHead_Buff", function() showBuffs(target.RoleID) end)
    show("0")
end
