-- The own stall, beside the bag: it is filled, given a name and opened, and stays open without its window.
QXStall = {}

local SYS = QX_SYS
local places, silver, own = 32, 0, 1

-- Of the own stall (side 1) or the visited one (0). Their keys are their places.
function QXStall.goodsOf(side)
    return People.collect(0, places - 1, function(place)
        local goods = SYS.Stall_GetGoods(place, side)
        if goods.Count < 1 then return nil end
        return {key = place, item = goods.ItemID, typeId = goods.ItemTypeID, price = goods.Price, coin = silver, count = goods.Count,
                fill = function(slot) SYS.Stall_UpdateItemNode(slot, place, side) end}
    end)
end

local function offer(serial)
    Goods.askPrice("每一个卖多少银两？", function(price)
        for place = 0, places - 1 do
            if SYS.Stall_GetGoods(place, own).Count < 1 then return SYS.Stall_ReqAddItem(serial, price, place) end
        end
        Kit.tip("摊位摆满了")
    end)
end

local function takings(state)
    local last = SYS.Stall_GetSellLog()[1]
    if last then return string.format("刚卖出%s ×%d，一共收入 %s 银两", last.ItemName, last.Count, state.SalesTotal) end
    return state.Open == 1 and "正在等客人" or "点背包里的物品来上架"
end

function QXStall.main()
    local window = Kit.window("QXStall", "摆摊", 504, 640, {side = "left"})
    local frame, title = window.frame, SYS.Stall_GetState().Title
    Kit.label(frame, 28, 92, "招牌", {color = Theme.color.dim})
    local sign = Kit.edit(frame, 90, Kit.top, 394, {name = "Sign", length = 20, text = title ~= "" and title or Kit.own("Name") .. "的小摊"})
    local shelf = Goods.shelf(frame, Kit.margin, 124, 464, 400, {empty = "摊位是空的"})
    local foot = Kit.group(frame, Kit.margin, 528, 464, 92)

    local function show()
        local state = SYS.Stall_GetState()
        shelf:fill(QXStall.goodsOf(own))
        QX_UI.EditSetCanEdit(sign, 1 - state.Open)
        Kit.clear(foot)
        People.label(foot, 8, 20, 448, takings(state), {size = 20, color = Theme.color.dim})
        People.buttons(foot, 464, 44, state.Open == 1 and {{"收摊", SYS.Stall_ReqClose, "danger"}} or {
            {"下架", shelf:withChosen(function(goods) SYS.Stall_ReqBackToBag(goods.key) end), "quiet"},
            {"开张", function() SYS.Stall_ReqOpen(Kit.typed(sign)) end}})
    end
    window:on("Stall_MsgEvent", function(what, keeperId)
        if what == "RecvClose" and keeperId == Kit.own("Id") then window:close() else show() end
    end)
    window:every(3, function()  -- it was refused, or ended with the connection
        local state = SYS.Stall_GetState()
        if state.Prepared + state.Open == 0 then window:close() end
    end)
    show()
    QXBag.openBeside(window, function(serial)
        local isOpen = SYS.Stall_GetState().Open == 1
        for _, goods in ipairs(QXStall.goodsOf(own)) do
            if goods.item == serial and isOpen then return {"正在出售", function() Kit.tip("先收摊，才能取回") end} end
            if goods.item == serial then return {"下架", function() SYS.Stall_ReqBackToBag(goods.key) end} end
        end
        return not isOpen and Goods.handOver(serial, "上架", offer) or nil
    end, function()
        if SYS.Stall_GetState().Open == 0 then SYS.Stall_ReqClose() end
    end)
    SYS.Bag_Stall()
end
