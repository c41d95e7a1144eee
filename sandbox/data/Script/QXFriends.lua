-- Friends, the black list and enemies; those who are online come first.
QXFriends = {}

local SYS = QX_SYS

-- In the order of the client's numbers, from 0.
local lists = {
    {caption = "好友", empty = "还没有好友", count = SYS.Social_GetFriendNum, online = SYS.Social_GetFriendOnlineNum,
     find = SYS.Social_GetFriendDataWithID, add = SYS.Social_AddFriend, question = "想和谁做好友？"},
    {caption = "黑名单", empty = "黑名单是空的", count = SYS.Social_GetBlackNum, online = SYS.Social_GetBlackOnlineNum,
     find = SYS.Social_GetBlackDataWithID, add = SYS.Social_AddBlack, question = "不想再理谁？"},
    {caption = "仇人", empty = "你没有仇人", count = SYS.Social_GetFoeNum, online = SYS.Social_GetFoeOnlineNum,
     find = SYS.Social_GetFoeDataWithID},
}

local function personsOf(number)
    local list = lists[number]
    local ids = SYS.Social_GetContinuitiesRoleID(1, list.count(), number - 1) or {}
    return People.collect(1, #ids, function(index)
        local role = list.find(ids[index].PlayerID)
        return role and {id = role.RoleID, name = role.Name, class = role.ClassType, level = role.Level,
                         guild = role.GuildName, isAway = role.Online == 0}
    end)
end

-- The client can only ask for those whom it has heard of.
local function addByName(list, name)
    local id = SYS.Chat_GetPlayerIDWithName(name)
    if name == Kit.own("Name") then return Kit.tip("这是你自己") end
    if (tonumber(id) or 0) > 0 then list.add(id, name) else Kit.tip("你还没有遇见过这位玩家") end
end

local function pageOf(number)
    local list = lists[number]
    return {list.caption, function(page)
        local fill, tally = People.list(page, list.empty), Kit.label(page, 8, 412, "", {color = Theme.color.dim})
        if list.add then
            People.buttons(page, 680, 388, {{"添加", function()
                Kit.prompt(list.question, function(name) addByName(list, name) end, {hint = "玩家的名字"})
            end}})
        end
        return function()
            fill(personsOf(number))
            Kit.setText(tally, "在线 " .. list.online() .. "/" .. list.count())
        end
    end}
end

function QXFriends.main()
    local window = Kit.window("QXFriends", "好友", 720, 580)
    window:on("Friend_NetCallBack", People.pages(window, 140, People.collect(1, #lists, pageOf)))
    SYS.Social_GetFriendDataFromServer()
end
