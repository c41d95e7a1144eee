-- What the windows of market, mall and stalls share: goods in two columns, and the line about the chosen ones.
--
-- Goods have a `key`, a `typeId`, a `price` and its `coin`, and may have a `serial` or a `fill(slot)`. Prices stay the
-- texts that the client gives, because numbers would round the largest.
Goods = {}

local color = Theme.color

Goods.coinNames = {[0] = "银两", "元宝", "绑银", "绑元"}

function Goods.priceOf(goods)
    return goods.price .. " " .. (Goods.coinNames[goods.coin] or "")
end

function Goods.nameOf(goods)
    return Kit.itemType(goods.typeId).Name
end

local function draw(row, goods)
    local slot = Kit.slot(row, 2, 2, goods.serial and {serial = goods.serial} or {typeId = goods.typeId})
    if goods.fill then goods.fill(slot) end
    QX_UI.WndSetSwallowTouches(slot, false)
    local width = QX_UI.WndGetSize(row).width - 86
    Kit.label(row, 82, 24, Goods.nameOf(goods), {size = 20, color = Kit.itemType(goods.typeId).color})
    People.label(row, 82, 54, width, Goods.priceOf(goods), {size = 18, color = color.gold})
end

local Shelf = {}
Shelf.__index = Shelf

-- An object whose `chosen` are the goods that were tapped, as long as they are there: others never take their place.
-- `count` is how many of them the player wants; it begins anew with each article.
-- Options: `columns`, `empty`, `onChoose`.
function Goods.shelf(parent, x, y, width, height, options)
    local function nothing() end
    local shelf = setmetatable({onChoose = options.onChoose or nothing, count = 1, showCount = nothing}, Shelf)
    shelf.list = Kit.list(parent, x, y, width, height, 76, {
        columns = options.columns or 2, empty = options.empty, name = "Shelf",
        onChoose = function(goods)
            if goods.key ~= shelf.countedKey then
                shelf.countedKey, shelf.count = goods.key, 1
                shelf.showCount(1)
            end
            shelf.chosen = goods
            shelf.onChoose(goods)
        end})
    return shelf
end

function Shelf:fill(allGoods)
    local key = self.chosen and self.chosen.key
    self.chosen = nil
    self.list:fill(allGoods, draw)
    for index, goods in ipairs(allGoods) do
        if goods.key == key then return self.list:choose(index) end
    end
    self.onChoose(nil)
end

-- A stepper for the count.
function Shelf:addStepper(parent, x, y, most)
    self.showCount = Kit.stepper(parent, x, y, self.count, {min = 1, max = most}, function(count)
        self.count = count
        self.onChoose(self.chosen)
    end)
end

-- For a button: hands the chosen goods to the action.
function Shelf:withChosen(action)
    return function()
        if self.chosen then action(self.chosen) else Kit.tip("先选一件物品") end
    end
end

function Goods.askPrice(question, onPrice)
    Kit.prompt(question, function(typed)
        if (tonumber(typed) or 0) >= 1 then onPrice(typed) else Kit.tip("价格至少是 1") end
    end, {digits = true, title = "价格"})
end

-- A button for the tip of an item of the bag. What is bound doesn't change hands.
function Goods.handOver(serial, caption, action)
    if not QX_DATA.Item_GetBind(serial) then return {caption, action} end
    return {"已绑定", function() Kit.tip("绑定的物品不能给别人") end}
end
