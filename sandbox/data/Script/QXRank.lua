-- The players with the highest levels: of all, and of each class. A tab's number is the type of its ranking, from 0.
QXRank = {}

local SYS = QX_SYS

local function rankedOf(kind)
    local ids = SYS.Rank_GetRankIDWithType(kind) or {}
    return People.collect(1, #ids, function(place)
        local role = SYS.Rank_GetRankRoleData(kind, ids[place].RoleID)
        return {id = role.RoleID, name = role.RoleName, class = role.RoleClass, sex = role.RoleSex, level = role.RoleLevel,
                guild = role.GuildName, remark = "第 " .. place .. " 名"}
    end)
end

local function pageOf(kind)
    return {Theme.classNames[kind] or "全部", function(page)
        local isOldEnough = Kit.own("Level") >= SYS.Rank_GetMinLevel()
        local fill = People.list(page, isOldEnough and "榜上还没有人" or SYS.Rank_GetMinLevel() .. " 级以后才能看排行")
        local ownPlace = Kit.label(page, 8, 412, "", {color = Theme.color.gold})
        if isOldEnough then SYS.Rank_AskRankData(kind) end
        return function()
            fill(rankedOf(kind))
            if not isOldEnough then return end
            local place = SYS.Rank_GetMyPos(kind)
            Kit.setText(ownPlace, place > 0 and "你排在第 " .. place .. " 名" or "你不在这张榜上")
        end
    end}
end

function QXRank.main()
    local window = Kit.window("QXRank", "排行", 720, 580)
    window:on("UPDATE_RANK_EVENT", People.pages(window, 140, People.collect(0, #Theme.classNames, pageOf)))
end
