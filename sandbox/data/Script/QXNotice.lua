-- A notice that closes by itself after some seconds, and when the player gets to another map.
QXNotice = {}

function QXNotice.main(text, seconds)
    local frame = QX_UI.WndCreateWnd(AttachPartent, "Frame", "6000100143", 40, 30, 200, 100)
    QXNotice.frame = frame
    QXNotice.text = text
    QX_UI.WndAddTimerEX(frame, 1, tonumber(seconds) or 5, "QXNotice.close", 0, 1)
    QX_SYS.P_EventListener(frame, "UPDATE_MAPINFO", "QXNotice.close")
    QX_UI.WndSetCloseLua(frame, "QXNotice.onClosed")
end

function QXNotice.close()
    QX_UI.WndClose(QXNotice.frame)
end

function QXNotice.onClosed()
    QXNotice.frame = nil
end
