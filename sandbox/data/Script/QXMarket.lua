-- The consignment market, beside the bag whose items can be offered on it.
QXMarket = {}

local SYS = QX_SYS
local mostShown, silver = 100, 0
local refusals = {"这件物品已经不在了", "钱不够了", "背包已满"}

-- `kind` is the client's number for a search; the last tab has the player's own offers.
local tabs = {{caption = "全部", kind = 0}, {caption = "装备", kind = 1}, {caption = "药品", kind = 2},
              {caption = "杂物", kind = 3}, {caption = "我的"}}

local function goodsOf(tab)
    SYS.Consign_ScreenItem(tab.kind or 0, 0, 0, 0, 0)
    local found = tab.kind and SYS.Consign_GetScreenID(1, math.min(SYS.Consign_GetScreenCount(), mostShown))
    local serials = found or not tab.kind and SYS.Consign_GetMyList() or {}
    return People.collect(1, #serials, function(index)
        local offer = SYS.Consign_GetItemData(serials[index].ConsignID)
        return offer and {key = offer.id, serial = offer.id, typeId = offer.TypeID, price = offer.TotalPirce,
                          coin = offer.PayType, isOwn = offer.MyItem == 1}
    end)
end

local function buyOrTakeBack(goods)
    if goods.isOwn then return SYS.Consign_PutOff(goods.serial) end
    Kit.ask("花 " .. Goods.priceOf(goods) .. "买下" .. Goods.nameOf(goods) .. "吗？",
            function() SYS.Consign_Buy(goods.serial, goods.price) end)
end

local function offer(serial)
    Goods.askPrice("一共卖多少银两？卖出后银两会寄给你。", function(price)
        if SYS.Consign_SendItem(serial, price, silver, 0, 0) ~= 0 then Kit.tip("这件物品不能寄售") end
    end)
end

function QXMarket.main()
    local window = Kit.window("QXMarket", "寄售", 504, 640, {side = "left"})
    local frame, tab = window.frame, nil
    local button = Kit.button(frame, 344, 572, 140, "购买")
    local shelf = Goods.shelf(frame, Kit.margin, 124, 464, 436, {empty = "没有寄售的物品", onChoose = function(goods)
        Kit.setText(button, goods and goods.isOwn and "取回" or "购买")
    end})
    Kit.onTap(button, shelf:withChosen(buyOrTakeBack))
    Kit.label(frame, 28, 596, "点背包里的物品来寄售", {size = 20, color = Theme.color.dim})

    Kit.tabs(frame, Kit.margin, Kit.top, 88, People.collect(1, #tabs, function(index) return tabs[index].caption end),
             function(chosen)
                 tab = tabs[chosen]
                 shelf:fill(goodsOf(tab))
             end)
    window:on("Consign_UpdateAllItems", function(what, _, problem)
        if what == "ConsignError" then Kit.tip(refusals[problem] or "现在不能这样做") end
        shelf:fill(goodsOf(tab))
    end)
    window:every(5, function()  -- the client forgets the offers with a lost connection, and an answer is lost with it
        SYS.Consign_ScreenItem(0, 0, 0, 0, 0)
        if SYS.Consign_GetScreenCount() == 0 then SYS.Consign_AskAll() end
    end)
    SYS.Consign_AskAll()
    QXBag.openBeside(window, function(serial) return Goods.handOver(serial, "寄售", offer) end)
end
