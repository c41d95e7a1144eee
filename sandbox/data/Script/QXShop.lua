-- A merchant's goods, beside the bag whose items he buys. The server opens it with "type,id" of the merchant.
QXShop = {}

local color = Theme.color
local equipment = 5

local function drawGoods(row, goods)
    QX_UI.WndSetSwallowTouches(Kit.slot(row, 2, 2, {typeId = goods.ItemTypeID}), false)
    Kit.label(row, 82, 24, Kit.itemType(goods.ItemTypeID).Name, {size = 20})
    Kit.label(row, 82, 54, goods.Price .. " 两", {size = 20, color = color.gold})
end

local function offerToBuy(merchant, merchantId, serial, itemType)
    if not QX_SYS.Shop_EnableSell(merchant, itemType.Type) then
        return {"这里不收", function() Kit.tip("这家店不收这类物品") end}
    end
    return {"卖出（" .. QX_SYS.Shop_GetSellPrice(serial) .. " 两）", function() QX_SYS.Shop_Sell(merchantId, serial) end}
end

function QXShop.main(who, remark)
    if remark ~= "open" then return end
    local merchant, merchantId = who:match("^(%d+),(%d+)")
    local window = Kit.window("QXShop", (QX_SYS.Shop_CanSell(merchant) or {}).ShopName or "商店", 504, 640, {side = "left"})
    local frame, chosen, count = window.frame, nil, 1
    local total = Kit.label(frame, 28, 540, "", {color = color.gold})

    local function countOf(goods)
        return Kit.itemType(goods.ItemTypeID).Type == equipment and 1 or count
    end
    local function showTotal()
        Kit.setText(total, chosen and string.format("%s ×%d，共 %d 两", Kit.itemType(chosen.ItemTypeID).Name,
                                                    countOf(chosen), chosen.Price * countOf(chosen)) or "")
    end
    local list = Kit.list(frame, Kit.margin, 124, 464, 392, 76, {columns = 2, onChoose = function(goods)
        chosen = goods
        showTotal()
    end})
    Kit.stepper(frame, 24, 572, count, {min = 1, max = 20}, function(value)
        count = value
        showTotal()
    end)
    Kit.button(frame, 344, 570, 140, "购买", function()
        for _ = 1, chosen and countOf(chosen) or 0 do  -- a request buys one piece
            QX_SYS.Shop_Buy(merchant, merchantId, chosen.ItemTypeID, 0)
        end
    end)

    local pages = {}
    for _, page in ipairs((QX_SYS.Shop_GetTypeTitle(merchant) or {}).SellMenu or {}) do
        if page.Menu ~= "" then pages[#pages + 1] = page.Menu end
    end
    Kit.tabs(frame, Kit.margin, Kit.top, #pages > 4 and 88 or 110, pages, function(page)
        chosen = nil
        list:fill(QX_SYS.Shop_GetItemIDList(merchant, page), drawGoods)
        list:choose(1)
        showTotal()
    end)
    QXBag.openBeside(window, function(serial, itemType) return offerToBuy(merchant, merchantId, serial, itemType) end)
end
