-- Writing a letter, beside the bag from which an item may go with it. It gets the name of the receiver.
QXLetter = {}

-- Called by the server, just before the button of that letter wakes. Another letter may have been begun by then.
function QXLetter.leave() QXLetter.isOnItsWay = true end

function QXLetter.main(receiver)
    Kit.close("QXMail")
    local window = Kit.window("QXLetter", "写信", 504, 420, {side = "left", y = 40})
    local frame = window.frame
    local function line(y, caption, options)
        Kit.label(frame, 28, y + 24, caption, {color = Theme.color.dim})
        return Kit.edit(frame, 110, y, 374, options)
    end
    local name = line(76, "收信人", {name = "Receiver", text = receiver, hint = "玩家的名字"})
    local words = line(134, "内容", {name = "Content", length = 200})
    local silver = line(192, "银两", {name = "Silver", digits = true, hint = "0"})

    Kit.label(frame, 28, 288, "附件", {color = Theme.color.dim})
    Kit.label(frame, 198, 288, "点背包里的物品来附上", {size = 20, color = Theme.color.dim})
    local slot = Kit.slot(frame, 110, 252, {name = "Attached"})
    local function attach(serial) QX_UI.ItemCtrlInitWithServerID(slot, serial) end
    QX_UI.P_ItemCtrlAddListen(slot)  -- the whole stack goes with the letter, however it has changed meanwhile
    Kit.tipButtons(slot, {{"取下", function() attach("0") end}})

    -- A refused letter stays, to be sent again.
    local button = Kit.button(frame, 152, 350, 200, "寄出")
    Kit.onTap(button, function()
        local amount = tonumber(Kit.typed(silver)) or 0
        if amount > tonumber(Kit.own("Coin")) then return Kit.tip("银两不够") end
        QX_SYS.Email_Send("0", "", Kit.typed(name), Kit.typed(words), 0, amount, (Kit.itemIn(slot)))
        window:rest(button, function()
            if QXLetter.isOnItsWay then window:close() end
            QXLetter.isOnItsWay = false
        end)
    end)
    QXBag.openBeside(window, function(serial) return Goods.handOver(serial, "附上", attach) end)
end
