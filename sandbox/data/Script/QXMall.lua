-- The mall, which sells for yuanbao, and the way to more of them.
QXMall = {}

local SYS = QX_SYS

-- The client buys what was last wished for when a button with this function is tapped, and then forgets the wish.
QXMallBuyUI = {}

local function goodsOf(sheet)
    local ids = SYS.Mall_GetOnePageItemID(sheet) or {}
    return People.collect(1, #ids, function(index)
        local entry = SYS.Mall_GetItemData(sheet, ids[index].MailItemID)
        return entry and {key = entry.Id, typeId = entry.TypeId, price = entry.PurchasePrice, coin = entry.PriceType}
    end)
end

local function topUp()
    local byAliPay, yuanbao = 0, 4
    Kit.prompt("充值多少？这里不会真的扣钱。", function(typed)
        if (tonumber(typed) or 0) >= 1 then SYS.Mail_AddMoney(tonumber(typed), byAliPay, yuanbao, "元宝") end
    end, {digits = true, title = "充值", text = "100"})
end

function QXMall.main()
    local window = Kit.window("QXMall", "商城", 760, 610)
    local frame, sheet, shelf = window.frame, 0, nil
    local total = Kit.label(frame, 230, 566, "", {color = Theme.color.gold})

    local function wish()
        local goods = shelf.chosen
        local many = goods and math.min(shelf.count, Kit.itemType(goods.typeId).StackNumber) or 1  -- one stack at most
        SYS.Mail_SetBuyInfo(sheet, goods and goods.key or 0, many, 0)
        Kit.setText(total, goods and string.format("%s ×%d，共 %s", Goods.nameOf(goods), many,
                                                   Goods.priceOf {price = goods.price * many, coin = goods.coin}) or "")
    end
    shelf = Goods.shelf(frame, Kit.margin, 124, 720, 408, {columns = 3, onChoose = wish})
    shelf:addStepper(frame, 24, 544, 99)
    local button = Kit.button(frame, 600, 542, 140, "购买")
    QXMallBuyUI.Btn_OKFun = function()
        if not shelf.chosen then return Kit.tip("先选一件物品") end
        window:rest(button)
        wish()
    end
    QX_UI.ButtonSetClickLua(button, "QXMallBuyUI.Btn_OKFun")
    Kit.money(frame, 470, 92, "yuanbao")
    Kit.button(frame, 640, Kit.top, 100, "充值", topUp, {style = "quiet"})

    Kit.tabs(frame, Kit.margin, Kit.top, 110, {"道具", "装备"}, function(chosen)
        sheet = chosen - 1
        shelf:fill(goodsOf(sheet))
    end)
    window:on("Mall_UpdateAllItem", function(what)
        if what == "TurnToAddMoney" then topUp() else shelf:fill(goodsOf(sheet)) end
    end)
    SYS.Mall_AskAllItem()
end
