-- What the windows about other players share: their names and words, and lists of them.
--
-- The client takes the mark-up out of what players write, but not its length. So it is only shown through the
-- functions here, which keep it within its place.
People = {}

local UI, color = QX_UI, Theme.color
local character = "[^\128-\191][\128-\191]*"

-- A label would break its line at a backslash before an "n".
local function charactersOf(text)
    local characters = {}
    for each in text:gmatch(character) do characters[#characters + 1] = each == "\\" and "＼" or each end
    return characters
end

-- For a name within a sentence or a title.
function People.short(name)
    local most, characters = 8, charactersOf(name)
    return #characters <= most and table.concat(characters) or table.concat(characters, "", 1, most - 1) .. "…"
end

-- A Kit.label that ends in "…" where it would be wider than `width`.
function People.label(parent, x, y, width, text, options)
    local characters = charactersOf((text:sub(1, 300):gsub("\n", " ")))
    local label = Kit.label(parent, x, y, table.concat(characters), options)
    local count, drawn = #characters, UI.WndGetSize(label).width
    while drawn > width and count > 0 do
        count = math.min(count - 1, math.floor(count * width / drawn))
        Kit.setText(label, table.concat(characters, "", 1, count) .. "…")
        drawn = UI.WndGetSize(label).width
    end
    return label
end

-- The lines of a text, each as wide as so many Chinese characters at most.
function People.wrap(text, perLine)
    local lines, line, used = {}, {}, 0
    for _, each in ipairs(charactersOf(text)) do
        local wide = each:match("^[%l%d ,.]") and not each:match("[mw]") and 0.62 or 1
        if each == "\n" or used + wide > perLine then
            lines[#lines + 1], line, used = table.concat(line), {}, 0
        end
        if each ~= "\n" then line[#line + 1], used = each, used + wide end
    end
    lines[#lines + 1] = table.concat(line)
    return lines
end

-- A place for a longer text, which scrolls. Answers a function that takes the text.
function People.sheet(parent, x, y, width, height)
    local size, mostLines, shown = 21, 80, nil
    local list = UI.ListBoxCreate(Kit.panel(parent, x, y, width, height), "Sheet", 14, 8, width - 28, height - 16)
    UI.ListSetBacksetOpacity(list, 0)
    UI.ListBoxItemHeight(list, 32)
    UI.ListSetSelBoxVisible(list, false)
    return function(text)
        if text == shown then return end
        shown = text
        UI.ListBoxClear(list)
        for index, line in ipairs(People.wrap((text:gsub("\n\n\n+", "\n\n")), (width - 32) / size)) do
            if index > mostLines then break end
            Kit.label(UI.ListAddNewItem(list, index), 0, 16, line, {size = size})
        end
        UI.ListUpdateItem(list)
    end
end

-- Lists.

-- A row of buttons that ends at `right`: a list of {caption, action, style}.
function People.buttons(parent, right, y, buttons)
    local width = 140
    for index, button in ipairs(buttons) do
        Kit.button(parent, right - (#buttons - index + 1) * (width + 10) + 10, y, width, button[1], button[2],
                   {style = button[3]})
    end
end

-- Tabs over a group that is built anew for each: a list of {caption, build(group)}. Answers a function that shows
-- the page's data again, which is what `build` answers.
function People.pages(window, tabWidth, pages, first)
    local group = Kit.group(window.frame, Kit.margin, 124, window.width - 2 * Kit.margin, window.height - 144)
    local captions, show = {}, nil
    for index, page in ipairs(pages) do captions[index] = page[1] end
    Kit.tabs(window.frame, Kit.margin, Kit.top, tabWidth, captions, function(chosen)
        Kit.clear(group)
        show = pages[chosen][2](group)
        show()
    end, first)
    return function() show() end
end

-- The entries `first` to `last` of a function that takes a number.
function People.collect(first, last, entryAt)
    local entries = {}
    for index = first, last do entries[#entries + 1] = entryAt(index) end
    return entries
end

-- A person has `id`, `name`, `class` (from 1) and `level`, and may have `sex`, `isAway`, `guild` and a `remark`.
People.rowHeight = 60

function People.portraitOf(person)
    local class = Theme.classNames[person.class] and person.class or 1
    return Theme.portrait((class - 1) * 2 + (person.sex == 0 and 1 or 0))
end

function People.standingOf(person)
    return person.level .. "级 " .. (Theme.classNames[person.class] or "")
end

function People.drawRow(row, person)
    local width, small = UI.WndGetSize(row).width, {size = 20, color = color.dim}
    local left = person.sex and 68 or 20  -- some lists don't tell enough for a portrait
    if person.sex then Kit.picture(row, 6, 4, People.portraitOf(person), 52) end
    People.label(row, left, 30, 250 - left, person.name, {color = person.isAway and color.dim or color.title})
    Kit.label(row, 260, 30, People.standingOf(person), small)
    if person.guild then People.label(row, 380, 30, width - 520, person.guild, small) end
    local remark = person.remark or person.isAway and "离线" or "在线"
    People.label(row, width - 16, 30, 120, remark, {size = 20, align = "right", color = person.isAway and color.dim or color.good})
end

function People.openMenu(person)
    if person.id ~= Kit.own("Id") then Kit.open("QXPlayerMenu", person.id, person.name) end
end

-- A list of persons, which fills the parent down to a row of buttons. Answers a function that takes them.
function People.list(parent, empty, onChoose)
    local size = UI.WndGetSize(parent)
    local list = Kit.list(parent, 0, 0, size.width, size.height - 60, People.rowHeight,
                          {empty = empty, onChoose = onChoose or People.openMenu})
    return function(persons) list:fill(persons, People.drawRow) end
end

-- The own role as a person.
function People.own()
    return {id = Kit.own("Id"), name = Kit.own("Name"), class = Kit.own("Job") + 1, sex = Kit.own("Sex"),
            level = Kit.own("Level"), guild = Kit.own("GuildName")}
end

-- The team's other members; the records of the client are their `state`.
function People.teamMates()
    return People.collect(1, QX_SYS.Team_GetTeamMeberNum(), function(place)
        local mate = QX_SYS.Team_GetTeamMemberByIndex(place)
        return {id = mate.RoleID, name = mate.Name, class = mate.ClassEx, sex = mate.Sex, level = mate.Level,
                guild = mate.GuildName, isAway = mate.Online == 0, state = mate}
    end)
end

function People.leadsTeam()
    return QX_SYS.Team_TeamGetLeaderID() == Kit.own("Id")
end

-- Calls `show` whenever the team changes. No event tells of a team that ended while the connection was lost.
function People.followTeam(window, show)
    for _, event in ipairs {"UPDATE_TEAM_LIST", "UPDATE_TEAM_STATE", "UPDATE_TEAM_LEADER"} do window:on(event, show) end
    local hadTeam = QX_SYS.Team_HadTeam()
    window:every(0.5, function()
        if hadTeam and not QX_SYS.Team_HadTeam() then show() end
        hadTeam = QX_SYS.Team_HadTeam()
    end)
end

-- Positions in a guild.
People.position = {member = 0, leader = 1, deputy = 2, elite = 3}

function People.hasGuild()
    return tonumber(QX_SYS.Guild_SelfInfo().id) ~= 0
end

function People.leadsGuild()
    return People.hasGuild() and QX_SYS.Guild_SelfInfo().leaderId == Kit.own("Id")
end

function People.isOfficer()
    return People.leadsGuild() or (People.hasGuild() and Kit.own("GuildPos") == People.position.deputy)
end
