-- The first members of the team at the left edge of the main screen, with their life.
QXTeamFrames = {}

local color = Theme.color
local most, width, step = 4, 230, 60

-- Answers a function that shows his life anew.
local function addMate(parent, y, mate)
    local frame = Kit.onTap(Kit.panel(parent, 0, y, width, step - 4, "glass", "Mate"), function() People.openMenu(mate) end)
    local leads = mate.id == QX_SYS.Team_TeamGetLeaderID()
    Kit.picture(frame, 4, 4, People.portraitOf(mate), 48)
    People.label(frame, 58, 17, 116, mate.name, {size = 18, color = mate.isAway and color.dim or color.title})
    Kit.label(frame, width - 10, 17, mate.isAway and "离线" or leads and "队长" or mate.level .. "级",
              {size = 16, color = mate.isAway and color.dim or color.gold, align = "right"})
    local showBar = Kit.bar(frame, 56, 32, width - 64, 16, "friend")
    local function showLife()
        local state = QX_SYS.Team_GetTeamMemberByID(mate.id)
        if state then showBar(mate.isAway and 0 or state.HP, state.MaxHp) end
    end
    showLife()
    return showLife
end

function QXTeamFrames.main()
    local window = Kit.bareWindow("QXTeamFrames", 10, 154, width, most * step, {ground = "none", through = true})
    local frames, lifeOf = Kit.group(window.frame, 0, 0, width, most * step), {}
    local function show()
        Kit.clear(frames)
        lifeOf = {}
        for index, mate in ipairs(People.teamMates()) do
            if index <= most then lifeOf[mate.id] = addMate(frames, (index - 1) * step, mate) end
        end
    end
    People.followTeam(window, show)
    window:on("UPDATE_AnyRoleHead_HP", function(roleId)
        if lifeOf[roleId] then lifeOf[roleId]() end
    end)
    show()
end
