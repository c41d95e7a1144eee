-- A trade with another player, beside the bag. It gets his name.
-- Both lock their offers and then confirm; every change opens both locks again.
QXTrade = {}

local SYS, color = QX_SYS, Theme.color
local places, columns = 10, 5
local partners, own = 0, 1  -- the client's numbers of the sides
local noRoom = 2            -- the one refusal after which the trade goes on

local coins = {
    {event = "RecvSetCion", name = "银两", purse = "Coin", offer = SYS.Exchange_ReqSetCoin},
    {event = "RecvSetMoney", name = "元宝", purse = "Money", offer = SYS.Exchange_ReqSetMoney},
}

-- For a button that changes the own items, which the client refuses in silence once they are locked.
local function unlessLocked(change)
    return function()
        if SYS.Exchange_GetLockState().MyLock then Kit.tip("你已经锁定了") else change() end
    end
end

local function takeBack(place)
    return {"取回", unlessLocked(function() SYS.Exchange_ReqBackToBag(place) end)}
end

local function addAmount(panel, x, coin, side)
    local field = Kit.panel(panel, x, 196, 196, 40, side == own and "chosen" or "row", coin.event)
    Kit.label(field, 12, 20, coin.name, {size = 20, color = color.dim})
    if side == own then
        Kit.onTap(field, function()
            Kit.prompt("给对方多少" .. coin.name .. "？", function(typed)
                local amount = tonumber(typed) or 0
                if amount > tonumber(Kit.own(coin.purse)) then return Kit.tip(coin.name .. "不够") end
                coin.offer(amount)
            end, {digits = true, title = coin.name})
        end)
    end
    return Kit.label(field, 184, 20, "0", {size = 20, color = color.gold, align = "right"})
end

-- Answers its `slots`, the label of its `lock`, and those of the amounts by their events.
local function addOffer(frame, y, name, side)
    local panel, offer = Kit.panel(frame, Kit.margin, y, 464, 244, "well", side == own and "Own" or "Partners"), {slots = {}}
    People.label(panel, 32, 21, 300, name, {color = color.title})
    offer.lock = Kit.label(panel, 432, 21, "", {size = 20, align = "right"})
    for place = 0, places - 1 do
        local slot = Kit.slot(panel, 32 + place % columns * 82, 42 + math.floor(place / columns) * 76, {name = "Place" .. place})
        if side == own then Kit.tipButtons(slot, {takeBack(place)}) end
        offer.slots[place] = slot
    end
    for index, coin in ipairs(coins) do offer[coin.event] = addAmount(panel, 32 + (index - 1) * 204, coin, side) end
    return offer
end

-- What the partner takes away after one has looked, and what he changes after one has locked, is said over all windows.
-- His offer still shows what it was.
local function tellLoss(offer, what, value, wasLocked)
    local loss
    if offer[what] then
        local before = QX_UI.WndGetText(offer[what])
        loss = tonumber(value) < tonumber(before) and "对方给的钱从 " .. before .. " 减到了 " .. value
    else
        local _, typeId = Kit.itemIn(offer.slots[value])
        loss = typeId ~= 0 and "对方取回了" .. Kit.itemType(typeId).Name
    end
    if loss or wasLocked then Kit.tip((loss or "对方改了交易") .. (wasLocked and "，请看过再锁定" or "")) end
end

local function showLock(offer, isLocked)
    Kit.setText(offer.lock, isLocked and "已锁定" or "未锁定")
    QX_UI.StaticSetColor(offer.lock, isLocked and color.good or color.dim)
end

function QXTrade.main(partnerName)
    local window = Kit.window("QXTrade", "交易", 504, 640, {side = "left"})
    local frame, isOver, isLocked, isConfirmed = window.frame, false, false, false
    local offers = {[partners] = addOffer(frame, Kit.top, partnerName, partners), [own] = addOffer(frame, 318, Kit.own("Name"), own)}
    local buttons = Kit.group(frame, Kit.margin, 572, 464, 48)

    local function showState()
        local locks = SYS.Exchange_GetLockState()
        local areBothLocked = locks.MyLock and locks.PlayerLock
        isLocked, isConfirmed = locks.MyLock, isConfirmed and areBothLocked
        showLock(offers[own], locks.MyLock)
        showLock(offers[partners], locks.PlayerLock)
        Kit.clear(buttons)
        -- The two steps lie apart, so that a tap that was meant for one never takes the other.
        if not locks.MyLock then
            Kit.button(buttons, 0, 0, 200, "锁定", SYS.Exchange_ReqItemLock, {name = "Lock"})
        elseif areBothLocked and not isConfirmed then
            Kit.button(buttons, 264, 0, 200, "确认交易", function()
                isConfirmed = true
                SYS.Exchange_ReqConfirm()
                showState()
            end)
        else
            Kit.label(buttons, 232, 24, "等待对方…", {color = color.dim, align = "center"})
        end
    end
    local function finish()
        isOver = true
        window:close()
    end

    window:on("Exchange_MsgEvent", function(what, value, side)
        if what == "RecvCancel" then Kit.tip("交易取消了") end
        if what == "RecvCancel" or (what == "RecvConfirm" and value ~= noRoom) then return finish() end
        local isItem = what == "RecvAddItem" or what == "RecvBackBag"
        local amount = offers[side] and offers[side][what]
        if side == partners and (isItem or amount) then tellLoss(offers[side], what, value, isLocked) end
        if isItem then SYS.Exchange_UpdateItemNode(offers[side].slots[value], value, side) end
        if amount then Kit.setText(amount, value) end
        showState()
    end)
    showState()
    QXBag.openBeside(window, function(serial)
        for place, slot in pairs(offers[own].slots) do
            if Kit.itemIn(slot) == serial then return takeBack(place) end
        end
        return Goods.handOver(serial, "放入交易",
                              unlessLocked(function() SYS.Exchange_ReqAddItem(serial, QX_DATA.Item_GetNum(serial)) end))
    end, function()
        if not isOver then SYS.Exchange_ReqCancle() end
    end)
end
