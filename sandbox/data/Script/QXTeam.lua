-- The own team, and the players and teams nearby.
QXTeam = {}

local SYS = QX_SYS
local buttonLine, right = 388, 680

local function inviteByName()
    Kit.prompt("邀请谁加入队伍？", function(name) SYS.Team_TeamMakeTeammate("-1", name) end, {hint = "玩家的名字"})
end

local function buttonsOfTeam()
    if not SYS.Team_HadTeam() then return {{"邀请", inviteByName, "quiet"}, {"创建队伍", SYS.Team_CreateTeam}} end
    local leave = {"离开队伍", SYS.Team_TeamLeave, "quiet"}
    if not People.leadsTeam() then return {leave} end
    return {{"解散队伍", function() Kit.ask("解散这支队伍吗？", SYS.Team_DestoryTeam) end, "danger"}, leave, {"邀请", inviteByName}}
end

local function members()
    if not SYS.Team_HadTeam() then return {} end
    local all = People.teamMates()
    table.insert(all, 1, People.own())
    for _, member in ipairs(all) do
        if member.id == SYS.Team_TeamGetLeaderID() then member.remark = "队长" end
    end
    return all
end

local function ownTeam(page)
    local fill = People.list(page, "你还没有队伍")
    Kit.switch(page, 4, buttonLine + 4, 180, "自动同意", SYS.Team_TeamGetAutoAllow() == 1,
               function(isOn) SYS.Team_TeamSetAutoAllow(isOn and 1 or 0) end)
    local buttons = Kit.group(page, 220, buttonLine, right - 220, 48)
    return function()
        fill(members())
        Kit.clear(buttons)
        People.buttons(buttons, right - 220, 0, buttonsOfTeam())
    end
end

local function nearPlayers(page)
    local fill = People.list(page, "附近没有别的玩家")
    local function show()
        fill(People.collect(0, SYS.Team_GetNearPlayerCount() - 1, function(index)
            local near = SYS.Team_GetNearPlayerInfo(index)
            return near and {id = near.RoleID, name = near.Name, class = near.ClassEx, sex = near.Sex, level = near.Level,
                             guild = near.GuildName, remark = SYS.Team_IsMember(near.RoleID) == 1 and "队友" or ""}
        end))
    end
    People.buttons(page, right, buttonLine, {{"刷新", show, "quiet"}})
    return show
end

local function drawTeam(row, team)
    People.label(row, 20, 30, 280, People.short(team.Name) .. "的队伍", {color = Theme.color.title})
    People.label(row, 320, 30, 200, team.GuildName, {size = 20, color = Theme.color.dim})
    Kit.label(row, 652, 30, team.MemberNum .. " 人", {size = 20, color = Theme.color.good, align = "right"})
end

local function nearTeams(page)
    local list = Kit.list(page, 0, 0, right, buttonLine - 12, People.rowHeight, {empty = "这里没有队伍", onChoose = function(team)
        Kit.ask("申请加入" .. People.short(team.Name) .. "的队伍吗？", function() SYS.Team_ApplyJoinToTeam(team.RoleID) end)
    end})
    People.buttons(page, right, buttonLine, {{"刷新", SYS.Team_pdateNearTeamInfo, "quiet"}})
    SYS.Team_pdateNearTeamInfo()
    return function() list:fill(People.collect(0, SYS.Team_GetNearTeamCount() - 1, SYS.Team_GetNearTeamInfo), drawTeam) end
end

function QXTeam.main()
    local window = Kit.window("QXTeam", "队伍", 720, 580)
    local show = People.pages(window, 140, {{"我的队伍", ownTeam}, {"附近玩家", nearPlayers}, {"附近队伍", nearTeams}})
    People.followTeam(window, show)
    window:on("UPDATE_NEARTEAM_INFO", show)
end
