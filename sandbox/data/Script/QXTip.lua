-- The words of Kit.tip. The client's own tips go to the chat, which lies under the windows.
QXTip = {}

function QXTip.main(words)
    local screenWidth, screenHeight = Kit.screen()
    local width = math.min(#words / 3 * 22 + 64, screenWidth)
    local window = Kit.bareWindow("QXTip", (screenWidth - width) / 2, screenHeight * 0.66, width, 60, {through = true})
    Kit.label(window.frame, width / 2, 30, words, {color = Theme.color.title, align = "center"})
    window:after(1.5 + #words / 40, function() window:close() end)
end
