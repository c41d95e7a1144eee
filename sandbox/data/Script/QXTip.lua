-- The newest few words to the player, over all windows: those of Kit.tip, and the client's own tips.
--
-- The client writes its tips into the chat, which windows cover, and scripts can't read them. So a further list of the
-- chat's system channel lies here, and is seen for a moment whenever a line has come.
QXTip = {}

local UI = QX_UI
local systemChannel, systemIcon = 8, "6000100105"
local width, lineHeight, padding, tick = 520, 30, 16, 0.1
local zoom = 1.2  -- the chat's letters are small
local window, ground, list, own, linesSeen, secondsLeft

local function showGround(lines, seconds)
    local height = lines * lineHeight + 2 * padding
    UI.WndSetSize(ground, width, height)
    Kit.show(Kit.place(ground, window.frame, 0, height), true)
    secondsLeft = seconds
end

local function clear()
    UI.ListBoxClear(list)
    Kit.clear(own)
    Kit.show(ground, false)
    linesSeen, secondsLeft = 0, math.huge
end

-- The words are no mark-up: names of players may be among them.
function QXTip.show(words)
    if not Kit.isOpen("QXTip") then return end
    clear()
    local lines = People.wrap(words, (width - 2 * padding - 36) / 22)
    Kit.picture(own, 0, 3, systemIcon, 26)
    for index, line in ipairs(lines) do Kit.label(own, 32, (index - 0.5) * lineHeight, line) end
    showGround(#lines, 2 + #words / 40)
end

local function showNewestLine()
    if UI.ListBoxGetItemCount(list) == linesSeen then return end
    for _ = 2, UI.ListBoxGetItemCount(list) do UI.ListDeleteItemWithIndex(list, 0) end
    UI.ListUpdateItem(list)
    linesSeen = 1
    Kit.clear(own)
    showGround(1, 2.5)
end

function QXTip.main()
    local screenWidth, screenHeight = Kit.screen()
    window = Kit.bareWindow("QXTip", (screenWidth - width) / 2, screenHeight * 0.64, width, lineHeight,
                            {ground = "none", through = true})
    ground = Kit.panel(window.frame, 0, 0, width, lineHeight, "window")
    own = Kit.group(window.frame, padding + 4, padding, 1, 1)
    local holder = Kit.group(window.frame, padding + 4, padding + 1, 1, 1)
    UI.WndSetScale(holder, zoom, zoom)
    list = UI.ListBoxCreate(holder, "Lines", 0, 0, (width - 2 * padding - 8) / zoom, lineHeight / zoom)
    UI.ListSetBacksetOpacity(list, 0)
    UI.ListSetSelBoxVisible(list, false)
    UI.ListBoxSetCanTouch(list, false)
    clear()

    window:after(0, function()  -- the chat starts after the windows, and forgets further lists then
        UI.WndSetZorder(window.frame, Kit.aboveAll)
        QX_SYS.Chat_BindOtherChat(systemChannel, list)
    end)
    window:every(tick, function()
        showNewestLine()
        secondsLeft = secondsLeft - tick
        if secondsLeft <= 0 then clear() end
    end)
end
