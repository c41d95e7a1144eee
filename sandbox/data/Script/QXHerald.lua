-- Stays unseen, and opens the windows that other players cause: their questions, a trade, a stall, their looks.
QXHerald = {}

local SYS = QX_SYS

local function number(isYes) return isYes and 1 or 0 end

-- Each answers the oldest question of its kind, or nothing: whose it is, his name, its words and how to answer it.
local kinds = {
    function()
        local asker = SYS.Exchange_GetBusinessAskData()
        return asker.RoleID, asker.RoleName, "想和你交易", function(isYes) SYS.Exchange_BusinessAskDesideData(number(isYes)) end
    end,
    function()
        local asker, invitation = SYS.Team_GetTeamAskData(), 0
        local answer = asker.Type == invitation and SYS.Team_JoinTeamAskResult or SYS.Team_ApplyJoinAskResult
        return asker.RoleID, asker.RoleName, asker.Type == invitation and "邀请你加入队伍" or "想加入你的队伍",
               function(isYes) answer(number(isYes)) end
    end,
    function()
        local asker = SYS.Social_GetAskData()
        return asker.RoleID, asker.RoleName, "想和你成为好友", function(isYes) SYS.Social_AddFriendResult(number(isYes)) end
    end,
    function()
        local guild = SYS.Guild_GetGuildInvateAskData()
        return guild.id, guild.GuildName, "邀请你加入帮会", function(isYes) SYS.Guild_ReqReplyInvate(guild.id, isYes) end
    end,
    function()
        local guild = SYS.Guild_GetFriendAskData()
        return guild.GuildID, guild.GuildName, "想和你的帮会结盟", function(isYes) SYS.Guild_FriendAnswer(guild.GuildID, isYes) end
    end,
}

local function questionOf(kind)
    local id, name, words, answer = kinds[kind]()
    if (tonumber(id) or 0) > 0 then return {kind = kind, id = id, name = name, words = words, answer = answer} end
end

-- The client answers the oldest of a kind, which may be another one by now.
function QXHerald.stillStands(question)
    local oldest = questionOf(question.kind)
    return oldest ~= nil and oldest.id == question.id and oldest.words == question.words
end

-- The one that is shown stays until it is answered or void, whatever else is asked.
local function showQuestion()
    if Kit.isOpen("QXInvitation") then
        if QXHerald.stillStands(QXHerald.question) then return end
        return Kit.close("QXInvitation")
    end
    for kind in ipairs(kinds) do
        QXHerald.question = questionOf(kind)
        if QXHerald.question then return Kit.open("QXInvitation") end
    end
end

-- The client lights the guild's marks and never puts them out, and has none for applicants.
local function showGuildMarks()
    local invitation, alliance, inviting, allying = 2, 11, 4, 5
    local decides = People.isOfficer()
    if decides and SYS.Guild_GetJoinTip() then SYS.Guild_ReqJoinList() end
    QXMainMenu.light(invitation, questionOf(inviting) ~= nil or (decides and SYS.Guild_GetJoinPlayerNum() > 0))
    QXMainMenu.light(alliance, questionOf(allying) ~= nil)
end

local function remindKeeper()
    local isAwayFromStall = SYS.Stall_GetState().Open == 1 and not Kit.isOpen("QXStall")
    if isAwayFromStall ~= Kit.isOpen("QXStallNote") then Kit.toggle("QXStallNote") end
end

function QXHerald.main()
    local window = Kit.bareWindow("QXHerald", 0, 0, 1, 1, {ground = "none", through = true})
    window:every(0.3, function()  -- questions also end without an event, as with a lost connection
        showQuestion()
        showGuildMarks()
        remindKeeper()
    end)
    window:on("CHATFRAME_OTHERINFO", function(what, name, agrees)
        if what == "OpenQXExchange" then Kit.open("QXTrade", name) end
        if what == "OpenQXQXPlayerLookEquip" then Kit.open("QXPlayerLook") end
        if what == "GuildMakeFriendResult" then Kit.tip(People.short(name) .. (agrees == 1 and "同意结盟" or "不愿结盟")) end
    end)
    window:on("UPDATE_EmailUI_updateUI", function(what)  -- the client announces only what comes while he is there
        local mail = 9
        if what == "NewEmailList" then QXMainMenu.light(mail, SYS.Email_GetHadReadNumber() < SYS.Email_GetNumber()) end
    end)
    window:on("Stall_MsgEvent", function(what, keeperId)
        if what == "OpenSellUI" and not Kit.isOpen("QXStall") then Kit.open("QXStall") end
        if what == "OpenSellPlayerUI" then Kit.open("QXStallVisit", keeperId) end
    end)
end
