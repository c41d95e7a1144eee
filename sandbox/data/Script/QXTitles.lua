-- The titles that the player has or can get; one of them is worn over his head.
QXTitles = {}

local SYS, color = QX_SYS, Theme.color

local function titles()
    local ids = SYS.Title_GetAllTitleID() or {}
    return People.collect(1, #ids, function(index) return SYS.Title_GetTitleInfoWithID(ids[index].TitleID) end)
end

local function drawTitle(row, title)
    Kit.label(row, 16, 30, title.Name, {color = title.Had == 1 and color.title or color.dim})
    if title.EquipUp == 1 then Kit.label(row, 214, 30, "佩戴中", {size = 18, color = color.good, align = "right"}) end
end

local function buttonsFor(title)
    if title.Had == 0 then return {{"领取", function() SYS.Title_SendBuyTitle(title.ID) end}} end
    if title.EquipUp == 0 then return {{"佩戴", function() SYS.Title_SendSetTitle(title.ID) end}} end
    return {{title.Show == 1 and "隐藏" or "显示", function() SYS.Title_SendShowTitle(title.ID, 1 - title.Show) end, "quiet"},
            {"摘下", function() SYS.Title_SendStopTitle(title.ID) end}}
end

local function describe(page, title)
    Kit.clear(page)
    local sheet = Kit.panel(page, 0, 0, 348, 272)
    Kit.label(sheet, 174, 40, title.Name, {size = 28, color = color.gold, align = "center"})
    Kit.text(sheet, 24, 80, 300, title.stDesc)
    for index, attribute in ipairs(title.AttriData) do
        Kit.label(sheet, 24, 116 + index * 34, attribute.AttriName .. " " .. attribute.AttriValue, {color = color.good})
    end
    People.buttons(page, 348, 284, buttonsFor(title))
end

function QXTitles.main()
    local window = Kit.window("QXTitles", "称号", 640, 420)
    local page, chosen = Kit.group(window.frame, 272, Kit.top, 348, 332, "Title"), 1
    local list = Kit.list(window.frame, Kit.margin, Kit.top, 240, 332, People.rowHeight, {
        empty = "还没有称号", onChoose = function(title, index)
            chosen = index
            describe(page, title)
        end})
    local function show()
        list:fill(titles(), drawTitle)
        list:choose(chosen)
    end
    window:on("UPDATE_TITLE_EVENT", show)
    show()
end
