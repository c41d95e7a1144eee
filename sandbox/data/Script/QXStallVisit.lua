-- Another player's stall. It gets his id.
QXStallVisit = {}

LoadLuaFile("QXStall")

local visited = 0

function QXStallVisit.main(keeperId)
    local window = Kit.window("QXStallVisit", People.short(QX_DATA.Player_GetNearPlayerData(keeperId).Name) .. "的摊位", 504, 600)
    local frame, shelf = window.frame, nil
    local total = Kit.label(frame, 28, 504, "", {color = Theme.color.gold})

    local function countOf(goods) return math.min(shelf.count, goods.count) end
    local function showTotal()
        local goods = shelf.chosen
        Kit.setText(total, goods and string.format("%s ×%d，共 %.0f 银两", Goods.nameOf(goods), countOf(goods),
                                                   goods.price * countOf(goods)) or "")
    end
    shelf = Goods.shelf(frame, Kit.margin, Kit.top, 464, 412, {empty = "都卖完了", onChoose = showTotal})
    shelf:addStepper(frame, 24, 534, 99)
    local button = Kit.button(frame, 344, 532, 140, "购买")
    Kit.onTap(button, shelf:withChosen(function(goods)
        QX_SYS.Stall_ReqBuy(goods.key, countOf(goods))
        window:rest(button)
    end))

    window:on("Stall_MsgEvent", function(what, roleId)
        if what == "RecvClose" and roleId == keeperId then return window:close() end
        shelf:fill(QXStall.goodsOf(visited))
    end)
    window:every(0.5, function()  -- the client forgets the stall with a lost connection
        if QX_SYS.Stall_GetState().SellerID ~= keeperId then window:close() end
    end)
    shelf:fill(QXStall.goodsOf(visited))
end
