-- What can be done with another player. It gets his id and his name.
QXPlayerMenu = {}

local SYS = QX_SYS

local function addTeam(add, id, name)
    local isMate = SYS.Team_IsMember(id) == 1
    if not isMate and (not SYS.Team_HadTeam() or People.leadsTeam()) then
        add("邀请组队", function() SYS.Team_TeamMakeTeammate(id, name) end)
    elseif isMate and People.leadsTeam() then
        add("移交队长", function() SYS.Team_ChangeLeader(id) end)
        add("请离队伍", function() SYS.Team_TeamKickMember(id) end, "quiet")
    end
end

local function addFriendship(add, id, name)
    if SYS.Social_GetBlackDataWithID(id) then return add("移出黑名单", function() SYS.Social_DelBlack(id) end) end
    if SYS.Social_GetFriendDataWithID(id) then
        add("删除好友", function()
            Kit.ask("不再和" .. People.short(name) .. "做好友了吗？", function() SYS.Social_DelFriend(id) end)
        end, "quiet")
    else
        add("加为好友", function() SYS.Social_AddFriend(id, name) end)
    end
    if SYS.Social_GetFoeDataWithID(id) then add("忘掉仇怨", function() SYS.Social_DelFoe(id) end, "quiet") end
    add("加入黑名单", function() SYS.Social_AddBlack(id, name) end, "quiet")
end

local function addGuild(add, id, name)
    if not People.isOfficer() then return end
    local fellow, position = SYS.Guild_GetMemberById(id), People.position
    if not fellow then return add("邀请入帮", function() SYS.Guild_ReqInvateWithID(id) end) end
    if fellow.position == position.leader then return end
    if People.leadsGuild() then
        local other = fellow.position == position.deputy and position.member or position.deputy
        add(other == position.deputy and "任命副会长" or "免去职位", function() SYS.Guild_ReqModifyPos(id, other) end)
        add("转让会长", function()
            Kit.ask("把会长之位让给" .. People.short(name) .. "吗？", function() SYS.Guild_ReqChangeLeader(id) end)
        end, "quiet")
    end
    add("逐出帮会", function()
        Kit.ask("把" .. People.short(name) .. "逐出帮会吗？", function() SYS.Guild_ReqFire(id) end)
    end, "quiet")
end

-- A list of {caption, action, style}, the quiet ones last.
local function choicesFor(id, name)
    local choices, quiet = {}, {}
    local function add(caption, action, style) table.insert(style and quiet or choices, {caption, action, style}) end
    add("查看", function() QX_DATA.Player_LookRoleAllInfo(id, name) end)
    add("私聊", function() QXChat.whisperTo(id, name) end)
    add("写信", function() Kit.open("QXLetter", name) end)
    if QX_DATA.Player_GetNearPlayerData(id).ID ~= "0" then add("交易", function() SYS.Exchange_InvitePlayerExchange(id) end) end
    addTeam(add, id, name)
    addFriendship(add, id, name)
    addGuild(add, id, name)
    for _, choice in ipairs(quiet) do choices[#choices + 1] = choice end
    return choices
end

function QXPlayerMenu.main(id, name)
    local choices = choicesFor(id, name)
    local window = Kit.window("QXPlayerMenu", People.short(name), 380, Kit.top + math.ceil(#choices / 2) * 56 + 14,
                              {closesOutside = true})
    for index, choice in ipairs(choices) do
        Kit.button(window.frame, 20 + (index - 1) % 2 * 174, Kit.top + math.floor((index - 1) / 2) * 56, 166, choice[1],
                   function()
                       window:close()
                       choice[2]()
                   end, {style = choice[3]})
    end
end
