-- A merchant's goods, beside the bag whose items he buys. The server opens it with "type,id" of the merchant.
QXShop = {}

local SYS = QX_SYS
local silver, equipment = 0, 5

local function goodsOf(merchant, page)
    local articles = SYS.Shop_GetItemIDList(merchant, page)
    return People.collect(1, #articles, function(index)
        local typeId = articles[index].ItemTypeID
        return {key = typeId, typeId = typeId, price = articles[index].Price, coin = silver}
    end)
end

-- A request buys one piece, so an order is given only when all of it can be had. Answers whether it was.
local function buy(merchant, merchantId, goods, count)
    if goods.price * count > tonumber(Kit.own("Coin")) then return Kit.tip("银两不够") end
    local slots = math.ceil(count / Kit.itemType(goods.typeId).StackNumber)
    if slots > SYS.Bag_GetOpenCount() - #SYS.Bag_GetAllItemID() then return Kit.tip("背包放不下") end
    for _ = 1, count do SYS.Shop_Buy(merchant, merchantId, goods.typeId, 0) end
    return true
end

local function offerToBuy(merchant, merchantId, serial, itemType)
    if not SYS.Shop_EnableSell(merchant, itemType.Type) then
        return {"这里不收", function() Kit.tip("这家店不收这类物品") end}
    end
    return {"卖出（" .. SYS.Shop_GetSellPrice(serial) .. " 两）", function() SYS.Shop_Sell(merchantId, serial) end}
end

function QXShop.main(who, remark)
    if remark ~= "open" then return end
    local merchant, merchantId = who:match("^(%d+),(%d+)")
    local window = Kit.window("QXShop", (SYS.Shop_CanSell(merchant) or {}).ShopName or "商店", 504, 640, {side = "left"})
    local frame, shelf = window.frame, nil
    local total = Kit.label(frame, 28, 540, "", {color = Theme.color.gold})

    local function countOf(goods)
        return Kit.itemType(goods.typeId).Type == equipment and 1 or shelf.count
    end
    local function showTotal()
        local goods = shelf.chosen
        Kit.setText(total, goods and string.format("%s ×%d，共 %d 银两", Goods.nameOf(goods), countOf(goods),
                                                   goods.price * countOf(goods)) or "")
    end
    shelf = Goods.shelf(frame, Kit.margin, 124, 464, 392, {onChoose = showTotal})
    shelf:addStepper(frame, 24, 572, 20)
    local button = Kit.button(frame, 344, 570, 140, "购买")
    Kit.onTap(button, shelf:withChosen(function(goods)
        if buy(merchant, merchantId, goods, countOf(goods)) then window:rest(button) end
    end))

    local pages = {}
    for _, page in ipairs((SYS.Shop_GetTypeTitle(merchant) or {}).SellMenu or {}) do
        if page.Menu ~= "" then pages[#pages + 1] = page.Menu end
    end
    Kit.tabs(frame, Kit.margin, Kit.top, #pages > 4 and 88 or 110, pages, function(page)
        shelf:fill(goodsOf(merchant, page))
        shelf.list:choose(1)
    end)
    QXBag.openBeside(window, function(serial, itemType) return offerToBuy(merchant, merchantId, serial, itemType) end)
end
