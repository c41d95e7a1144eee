-- Why the keeper of an open stall can't walk, and the way out. QXHerald shows it while the stall's window is closed.
QXStallNote = {}

function QXStallNote.main()
    local screenWidth, screenHeight = Kit.screen()
    local frame = Kit.bareWindow("QXStallNote", screenWidth / 2 - 20, screenHeight - 194, 264, 56).frame
    Kit.label(frame, 16, 28, "摆摊中，不能走动", {size = 18})
    Kit.button(frame, 176, 8, 76, "收摊", QX_SYS.Stall_ReqClose, {style = "danger", height = 40, size = 18})
end
