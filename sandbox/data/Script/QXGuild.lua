-- The own guild; without one, the guilds that can be joined.
QXGuild = {}

local SYS, color = QX_SYS, Theme.color
local right, buttonLine, listHeight = 760, 408, 396
local dim = {size = 20, color = color.dim}

-- Without a guild.

local function drawGuild(row, guild)
    People.label(row, 20, 30, 190, guild.name, {color = color.title})
    Kit.label(row, 220, 30, guild.level .. "级", dim)
    People.label(row, 290, 30, 210, "会长 " .. guild.leaderName, dim)
    Kit.label(row, 520, 30, guild.cur_num .. "/" .. guild.max_num, dim)
    Kit.label(row, 732, 30, guild.bState == 1 and "已申请" or guild.bPass == 1 and "直接加入" or "需要批准",
              {size = 20, color = guild.bState == 1 and color.gold or color.good, align = "right"})
end

local function askToJoin(guild)
    local name = People.short(guild.name)
    if guild.bState == 1 then return Kit.ask("撤回给" .. name .. "的申请吗？", SYS.Guild_ReqCancelJoin) end
    Kit.ask("申请加入" .. name .. "吗？", function() SYS.Guild_ReqJoin(guild.id) end)
end

local function allGuilds(page)
    local list = Kit.list(page, 0, 0, right, listHeight, People.rowHeight, {empty = "还没有帮会", onChoose = askToJoin})
    Kit.label(page, 8, buttonLine + 24, "点一个帮会来申请加入", dim)
    People.buttons(page, right, buttonLine, {{"创建帮会", function()
        Kit.prompt("帮会叫什么名字？创建要 1000 银两。", function(name) SYS.Guild_ReqCreate(name, 0) end,
                   {hint = "2 到 7 个字", length = 7, title = "创建帮会"})
    end}})
    SYS.Guild_ReqGuildList()
    return function() list:fill(People.collect(0, SYS.Guild_GetListNum() - 1, SYS.Guild_GetInfoByIndex), drawGuild) end
end

-- The own one.

local function buttonsOfOverview()
    local buttons = {People.leadsGuild() and
        {"解散帮会", function() Kit.ask("帮会解散后不能恢复。真的要解散吗？", SYS.Guild_ReqDestroy) end, "danger"} or
        {"退出帮会", function() Kit.ask("真的要退出帮会吗？", SYS.Guild_ReqLeave) end, "danger"}}
    if People.isOfficer() then
        buttons[2] = {"修改公告", function()
            Kit.prompt("写给所有成员的话：", SYS.Guild_ReqModifyNotice, {length = 100, title = "帮会公告"})
        end}
    end
    return buttons
end

local function overview(page)
    local facts, buttons = Kit.panel(page, 0, 0, 290, listHeight), Kit.group(page, 0, buttonLine, right, 48)
    Kit.label(page, 310, 18, "帮会公告", {color = color.gold})
    local showNotice = People.sheet(page, 302, 40, right - 302, listHeight - 40)
    SYS.Guild_ReqNotice()
    return function()
        local guild = SYS.Guild_SelfInfo()
        Kit.clear(facts)
        Kit.picture(facts, 113, 22, Theme.icons.guild)
        People.label(facts, 145, 116, 260, guild.name, {size = 28, color = color.title, align = "center"})
        for index, fact in ipairs {{"会长", guild.leaderName}, {"等级", guild.level}, {"成员", guild.cur_num .. "/" .. guild.max_num},
                                   {"资金", guild.money}, {"职位", SYS.Guild_GetPosStrByIdx(Kit.own("GuildPos"))}} do
            Kit.label(facts, 28, 132 + index * 46, fact[1], {color = color.dim})
            People.label(facts, 100, 132 + index * 46, 174, tostring(fact[2]))
        end
        showNotice(SYS.Guild_GetNotice())
        Kit.clear(buttons)
        People.buttons(buttons, right, 0, buttonsOfOverview())
    end
end

-- A page at a time, so that a large guild costs no more than a small one.
local function members(page)
    local perPage, shown, show = 6, 1, nil
    local fill, pageNumber = People.list(page, ""), Kit.label(page, 170, buttonLine + 24, "", {align = "center"})
    for x, direction in pairs {[0] = -1, [230] = 1} do
        Kit.button(page, x, buttonLine, 110, direction < 0 and "上一页" or "下一页", function()
            shown = shown + direction
            show()
        end, {style = "quiet"})
    end
    People.buttons(page, right, buttonLine, People.isOfficer() and {{"邀请", function()
        Kit.prompt("邀请谁加入帮会？", SYS.Guild_ReqInvateWithName, {hint = "玩家的名字"})
    end}} or {})
    SYS.Guild_ReqMemberList()

    function show()
        local pages = math.max(1, math.ceil(SYS.Guild_GetMemberNum() / perPage))
        shown = math.max(1, math.min(shown, pages))
        Kit.setText(pageNumber, shown .. "/" .. pages)
        fill(People.collect((shown - 1) * perPage, shown * perPage - 1, function(index)
            local member = SYS.Guild_GetMemberByIndex(index)
            return member and {id = member.roleId, name = member.name, class = member.roleType, sex = member.sex,
                               level = member.level, guild = SYS.Guild_GetPosStrByIdx(member.position),
                               isAway = not member.onLine}
        end))
    end
    return show
end

local function applicants(page)
    local fill = People.list(page, "没有人申请", function(applicant)
        if not People.isOfficer() then return Kit.tip("只有会长和副会长能决定") end
        Kit.ask("让" .. People.short(applicant.name) .. "加入帮会吗？", function() SYS.Guild_ReqAgreeJoin(applicant.id, 0) end,
                {yes = "批准", no = "拒绝", onNo = function() SYS.Guild_ReqRefuseJoin(applicant.id) end})
    end)
    if People.isOfficer() then
        Kit.switch(page, 4, buttonLine + 4, 180, "无需批准", SYS.Guild_SelfInfo().bPass,
                   function(isOn) SYS.Guild_ReqModifyPass(isOn and 1 or 0) end)
        People.buttons(page, right, buttonLine, {{"全部批准", SYS.Guild_ReqAgreeAllJoin}})
    end
    SYS.Guild_ReqJoinList()
    return function()
        fill(People.collect(0, SYS.Guild_GetJoinPlayerNum() - 1, function(index)
            local applicant = SYS.Guild_GetJoinPlayerByIdx(index)
            return {id = applicant.id, name = applicant.name, class = applicant.roleType, level = applicant.level,
                    isAway = not applicant.onLine}
        end))
    end
end

-- In the order of the client's numbers, from 0.
local relationKinds = {
    {caption = "盟友", tint = color.good, finish = SYS.Guild_DelFriend, question = "和%s解除盟约吗？"},
    {caption = "敌对", tint = color.bad, finish = SYS.Guild_DelHostile, question = "和%s停止敌对吗？"},
}

local function relations(page)
    local list = Kit.list(page, 0, 0, right, listHeight, People.rowHeight, {empty = "没有盟友，也没有敌人", onChoose = function(other)
        if not People.leadsGuild() then return end
        Kit.ask(other.kind.question:format(People.short(other.Name)), function() other.kind.finish(other.ID) end)
    end})
    local function byName(question, send)
        return function() Kit.prompt(question, send, {hint = "帮会的名字"}) end
    end
    People.buttons(page, right, buttonLine, People.leadsGuild() and {
        {"宣布敌对", byName("与哪个帮会为敌？", SYS.Guild_AddHostile), "danger"},
        {"提议结盟", byName("与哪个帮会结盟？", SYS.Guild_FriendAsk)}} or {})
    return function()
        local others = {}
        for number, kind in ipairs(relationKinds) do
            for _, other in ipairs(SYS.Guild_GetSocialGuild(number - 1).GuildInfo or {}) do
                other.kind, others[#others + 1] = kind, other
            end
        end
        list:fill(others, function(row, other)
            People.label(row, 20, 30, 500, other.Name, {color = color.title})
            Kit.label(row, 732, 30, other.kind.caption, {size = 20, color = other.kind.tint, align = "right"})
        end)
    end
end

local happenings = {[0] = "%s加入了帮会", "%s退出了帮会", "%s被逐出帮会", "与%s结盟", "与%s解除了盟约", "与%s敌对",
                    "与%s停止了敌对", "与%s开战", "与%s的战争结束了"}

local function log(page)
    local showText = People.sheet(page, 0, 0, right, buttonLine + 48)
    return function()
        local lines = {}
        for _, entry in ipairs(SYS.Guild_GetAllLog().GuildLog or {}) do
            table.insert(lines, 1, entry.Time:sub(-8) .. "　" .. (happenings[entry.Type] or "%s"):format(People.short(entry.Name)))
        end
        showText(#lines > 0 and table.concat(lines, "\n") or "这次上线以来还没有事情发生。")
    end
end

-- What decides which pages and buttons there are.
local function standing()
    return SYS.Guild_SelfInfo().id .. tostring(People.leadsGuild()) .. tostring(People.isOfficer())
end

function QXGuild.main()
    local window = Kit.window("QXGuild", "帮会", 800, 600)
    local pages = People.hasGuild() and {{"概况", overview}, {"成员", members}, {"申请", applicants}, {"外交", relations}, {"日志", log}}
                  or {{"所有帮会", allGuilds}}
    local show, builtFor, isStale = People.pages(window, 140, pages), standing(), false

    -- Events come in bursts, and founding a guild brings none.
    window:on("Guild_MsgEvent", function() isStale = true end)
    window:every(0.1, function()
        if standing() ~= builtFor then return Kit.open("QXGuild") end
        if isStale then show() end
        isStale = false
    end)
end
