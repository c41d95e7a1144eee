-- The chat window. The client writes into its lists all the time, so it is hidden and never closed.
QXChat = {}

local UI = QX_UI
local near, private = 0, 1
-- `shows` is the channel of the list, `sends` that of what is typed there.
local tabs = {
    {caption = "综合", shows = -1, sends = near}, {caption = "附近", shows = near, sends = near},
    {caption = "喊话", shows = 4, sends = 4}, {caption = "队伍", shows = 2, sends = 2},
    {caption = "帮会", shows = 3, sends = 3}, {caption = "私聊", shows = private, sends = private},
}
local privateTab = 6
local window, edit, chooseTab, tab, partner

local function setShown(isShown)
    UI.WndSetWndVisible("QXChat", isShown)
    Kit.show(window.frame, isShown)
    if isShown then window:raise() end
end

function QXChat.toggle()
    setShown(not UI.WndGetVisible(window.frame))
end

function QXChat.whisperTo(roleId, name)
    partner = {id = roleId, name = name}
    QX_SYS.Chat_AddSecretPlayerNameAndID(name, roleId)
    QX_SYS.Chat_SetCurSecretPlayerID(roleId)
    chooseTab(privateTab)
    setShown(true)
end

-- With the function for an open channel or the one for private talk.
local function sendWith(openly, privately, ...)
    if tab.sends ~= private then return openly(tab.sends, ...) end
    if partner then return privately(partner.id, ...) end
    Kit.tip("先点一位玩家的名字，选择私聊")
end

local function sendTyped()
    local text = Kit.typed(edit)
    if text == "" then return end
    sendWith(QX_SYS.Chat_SendChatInfo, QX_SYS.Chat_SendChatSiLiao, text)
    Kit.setTyped(edit, "")
end

-- The key has ended the typing. A tap on the box begins it again, or the next line's letters would be hot keys.
function QXChat.enter()
    if not UI.WndGetVisible(window.frame) or Kit.isOpen("QXQuestion") then return end
    sendTyped()
    window:press(edit)
end

function QXChat.showItem(serial)
    sendWith(QX_SYS.Chat_SendShowItem, QX_SYS.Chat_SendShowSiLiaoItem, serial)
end

local function addFaces(frame, x, y)
    for index, face in ipairs(QX_SYS.Chat_GetFaceData().FaceID) do
        Kit.onTap(Kit.picture(frame, x + (index - 1) * 48, y, face, 36), function()
            Kit.setTyped(edit, Kit.typed(edit) .. string.format("#%03d", index))
        end)
    end
end

function QXChat.main()
    local width, height = 622, 560
    window = Kit.window("QXChat", "聊天", width, height, {x = 8, onCloseButton = QXChat.toggle})
    local frame = window.frame
    partner = nil
    QX_SYS.Chat_BindChatWnd(frame)

    local well, captions, lists = Kit.panel(frame, 20, 124, width - 40, 306), {}, {}
    for index, each in ipairs(tabs) do
        captions[index] = each.caption
        lists[index] = UI.ListBoxCreate(well, "Channel" .. each.shows, 8, 6, width - 56, 294)
        UI.ListSetBacksetOpacity(lists[index], 0)
        UI.ListBoxItemHeight(lists[index], 28)
        UI.ListSetCanTouch(lists[index], false)
        QX_SYS.Chat_BindTotalWndMainChat(each.shows, lists[index])
    end

    Kit.button(frame, width - 160, 438, 140, "发送位置", function()
        sendWith(QX_SYS.Chat_SendMyPosInfo, QX_SYS.Chat_SendChatMyPosSiLiao, Theme.color.good, 20)
    end, {style = "quiet", height = 44, size = 20})
    edit = Kit.edit(frame, 20, 490, width - 190, {name = "Words", length = 60})
    Kit.button(frame, width - 160, 490, 140, "发送", sendTyped)

    chooseTab = Kit.tabs(frame, 20, Kit.top, 92, captions, function(chosen)
        tab = tabs[chosen]
        for index, list in ipairs(lists) do Kit.show(list, index == chosen) end
        UI.EditSetPlaceHolder(edit, tab.sends == private and partner and "对" .. partner.name .. "说" or "说点什么")
    end)
    Kit.show(frame, false)
    -- The client shows a window when its `main` is through, and reads the faces after that.
    window:after(0, function()
        setShown(false)
        addFaces(frame, 24, 442)
    end)
end
