-- The last lines of the chat at the foot of the screen, and the button that opens the chat window.
QXMainChat = {}

local privateWords = 10  -- a mark of UPDATE_RED_POINT_TIP

-- By channel: whispers that are sent and those that come, and the system's. Tips bring their own colours.
local colors = {[1] = "#F0B4FF", [100] = "#F0B4FF", [8] = Theme.color.gold}

local function setColors()
    for channel, color in pairs(colors) do
        local red, green, blue = color:match("#(..)(..)(..)")
        QX_SYS.Chat_SetTalkColour(channel, tonumber(red, 16), tonumber(green, 16), tonumber(blue, 16), 0, 0, 0, 0)
    end
end

function QXMainChat.main()
    setColors()
    local screenWidth, screenHeight = Kit.screen()
    local lines = 5
    local boardHeight = lines * 22  -- whole lines: single ones are 23 high with blank tops, wrapped ones lie closer together
    local width, height = 560, boardHeight + 8
    local window = Kit.bareWindow("QXMainChat", screenWidth / 2 - 320, screenHeight - height - 18, width, height,
                                  {ground = "well"})
    Kit.panel(window.frame, 0, 0, width, height)  -- twice, so that the client's shade behind some lines isn't seen
    local board = QX_UI.BoardUI_CreateMainChat(window.frame, "Lines", width - 96, boardHeight, lines)
    QX_UI.Nivra_WndSetPostion(board, 8, 4)
    QX_SYS.Chat_BindMainChat(board)

    local button
    button = Kit.iconButton(window.frame, width - 76, 18, "chat", "聊天", function()
        Kit.showRedPoint(button, false)
        QXChat.toggle()
    end)
    window:on("UPDATE_RED_POINT_TIP", function(mark, isOn)
        if tonumber(mark) == privateWords then Kit.showRedPoint(button, tonumber(isOn) == 1) end
    end)
    window:on("CHATFRAME_OTHERINFO", function(what, roleId)
        if what ~= "TouchChat" or roleId == Kit.own("Id") then return end
        Kit.open("QXPlayerMenu", roleId, QX_SYS.Chat_GetPlayerNameWithID(roleId))
    end)
end
