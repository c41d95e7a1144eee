-- The last lines of the chat at the foot of the screen, and the button that opens the chat window.
QXMainChat = {}

local privateWords = 10  -- a mark of UPDATE_RED_POINT_TIP

function QXMainChat.main()
    local screenWidth, screenHeight = Kit.screen()
    local width, height = 560, 116
    local window = Kit.bareWindow("QXMainChat", screenWidth / 2 - 320, screenHeight - height - 18, width, height,
                                  {ground = "well"})
    local board = QX_UI.BoardUI_CreateMainChat(window.frame, "Lines", width - 96, height - 10, 6)
    QX_UI.Nivra_WndSetPostion(board, 8, 5)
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
