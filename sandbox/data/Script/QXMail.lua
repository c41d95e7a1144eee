-- The mailbox: its letters at the left, the newest first, and the open one at the right.
QXMail = {}

local SYS, color = QX_SYS, Theme.color
local pageWidth, mostSlots = 500, 6

local amounts = {{"money", "银两"}, {"YuanBao", "元宝"}, {"dwBindMoney", "绑银"}, {"dwBindYuanBao", "绑元"}}
local complaints = {HadItem = "先取出信里的物品", HadMoney = "先取出信里的钱"}
local takenAll = {[0] = "都取出来了", "背包放不下", "背包只放得下一部分"}

local function letters()
    local ids = SYS.Email_GetAllID()
    return People.collect(1, #ids, function(index) return SYS.Email_GetOneInfo(ids[index].EmailID) end)
end

local function dayOf(letter)
    local month, day = letter.SendTime:match("^%d+-(%d+)-(%d+)")
    return month and month .. "月" .. day .. "日" or ""
end

local function drawLetter(row, letter)
    local isNew = letter.read == 0
    People.label(row, 14, 22, 250, letter.title, {color = isNew and color.title or color.dim})
    Kit.label(row, 14, 52, dayOf(letter), {size = 18, color = color.dim})
    if letter.HadTip > 0 then Kit.label(row, 294, 52, "有附件", {size = 18, color = color.gold, align = "right"}) end
    if isNew then Kit.picture(row, 274, 10, Theme.redPoint) end
end

local function moneyIn(letter)
    local parts = {}
    for _, amount in ipairs(amounts) do
        if tonumber(letter[amount[1]]) > 0 then parts[#parts + 1] = letter[amount[1]] .. " " .. amount[2] end
    end
    return table.concat(parts, "　")
end

local function buttonsFor(letter)
    local buttons = {{"删除", function() SYS.Email_Delete(letter.id) end, "quiet"}}
    if letter.name ~= "" then buttons[2] = {"回信", function() Kit.open("QXLetter", letter.name) end, "quiet"} end
    if letter.HadTip > 0 then buttons[#buttons + 1] = {"领取", function() SYS.Email_ReceiveItem(letter.id) end} end
    return buttons
end

local function showLetter(page, letter)
    Kit.clear(page)
    if not letter then
        return Kit.label(Kit.panel(page, 0, 0, pageWidth, 452), pageWidth / 2, 226, "点一封信来读", {color = color.dim, align = "center"})
    end
    local holdsSomething = letter.HadTip > 0
    People.label(page, 8, 18, pageWidth - 16, letter.title, {size = 24, color = color.title})
    People.sheet(page, 0, 42, pageWidth, holdsSomething and 290 or 410)(letter.info)
    People.label(page, 8, 354, pageWidth - 16, moneyIn(letter), {color = color.gold})
    for index, serial in ipairs(letter.ItemID) do
        if index <= mostSlots then Kit.slot(page, 4 + (index - 1) * 80, 378, {serial = serial, name = "Attached" .. index}) end
    end
    People.buttons(page, pageWidth, 464, buttonsFor(letter))
end

function QXMail.main()
    local window = Kit.window("QXMail", "邮件", 872, 600)
    local frame, openId = window.frame, nil
    local page = Kit.group(frame, 352, Kit.top, pageWidth, 512, "Letter")
    local list = Kit.list(frame, Kit.margin, Kit.top, 320, 452, 72, {empty = "没有邮件", onChoose = function(letter)
        if letter.id ~= openId or letter.HadGetInfo == 0 then SYS.Email_Open(letter.id) end
        openId = letter.id
    end})

    local function show()
        list:fill(letters(), drawLetter)
        for index, letter in ipairs(list.entries) do
            if letter.id == openId then list:choose(index) end
        end
        showLetter(page, openId and SYS.Email_GetOneInfo(openId))
    end
    for index, button in ipairs {{"写信", function() Kit.open("QXLetter") end}, {"全部领取", SYS.Email_GetAll, "quiet"},
                                 {"清理已读", SYS.Email_DelAll, "quiet"}} do
        Kit.button(frame, Kit.margin + (index - 1) * 109, 532, 102, button[1], button[2], {style = button[3], size = 20})
    end
    window:on("UPDATE_EmailUI_updateUI", function(what, value)
        if complaints[what] then return Kit.tip(complaints[what]) end
        if what == "GetAllEmailResult" then return Kit.tip(takenAll[value]) end
        if what == "GetAllEmailItemError" then return value > 1000 and Kit.tip("没有可以领取的附件") end
        if what == "DelAllEmailItemError" then return value > 1000 and Kit.tip("没有可以清理的邮件") end
        show()
    end)
    show()
end
