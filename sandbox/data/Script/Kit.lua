-- What all windows are built of.
--
--     QXHello = {}
--     function QXHello.main()
--         local window = Kit.window("QXHello", "你好", 400, 240)
--         Kit.label(window.frame, 200, 110, "欢迎来到澄屿", {align = "center"})
--         Kit.button(window.frame, 130, 170, 140, "好的", function() window:close() end)
--     end
--
-- Places count from the parent's top left corner. They name a widget's top left corner; only a label's y is the
-- middle of its line. Parents and results are the client's handles unless an object is described.
Kit = {}

local UI, color = QX_UI, Theme.color

Kit.margin = 20  -- between a window's edge and its content
Kit.top = 68     -- where the content begins, below the title
Kit.slotSize = 72

-- Callbacks. The client calls functions by name, so closures are kept here: those of events and timers under their
-- window's name, where the next opening replaces them; those of widgets by handle, until the widget is gone.

KitCalls = {}

local function named(name, callback)
    KitCalls[name] = callback
    return "KitCalls." .. name
end

local byHandle, added = {}, 0

local function forgetTheGone()
    for handle in pairs(byHandle) do
        if not UI.IsTextureExists(handle) then byHandle[handle] = nil end
    end
end

function KitCalls.widget(handle, ...)
    if byHandle[handle] then byHandle[handle](...) end
end

-- The name to give the client for a widget's one callback, which gets the arguments after the handle.
function Kit.callback(handle, callback)
    added = added + 1
    if added % 200 == 0 then forgetTheGone() end
    byHandle[handle] = callback
    return "KitCalls.widget"
end

-- For buttons, pictures, panels and slots.
function Kit.onTap(handle, callback)
    UI.WndSetCanRevMsg(handle, 1)
    UI.WndRegistScript(handle, 0, Kit.callback(handle, callback))
    return handle
end

-- Places.

function Kit.screen()
    local size = UI.WndGetScreenSize()
    return size.width, size.height
end

-- Puts the widget's anchor there.
function Kit.place(handle, parent, x, y)
    UI.Nivra_WndSetPostion(handle, x, UI.WndGetSize(parent).height - y)
    return handle
end

Kit.show = UI.WndSetVisible
Kit.clear = UI.WndClear

-- Windows: objects with `name`, `frame`, `width` and `height`.

local Window = {}
Window.__index = Window

-- One function for each event.
function Window:on(event, callback)
    QX_SYS.P_EventListener(self.frame, event, named(self.name .. "_" .. event, callback))
end

local function addTimer(window, seconds, callback, times)
    window.timers = window.timers + 1
    UI.WndAddTimerEX(window.frame, 0, seconds, named(window.name .. "_timer" .. window.timers, callback), 0, times)
end

function Window:every(seconds, callback) addTimer(self, seconds, callback, 0) end
function Window:after(seconds, callback) addTimer(self, seconds, callback, 1) end
function Window:onClose(callback) UI.WndSetCloseLua(self.frame, named(self.name .. "_closed", callback)) end
function Window:setTitle(title) Kit.setText(self.title, title) end
function Window:isOpen() return UI.WndIsLive(self.frame) end
function Window:close() UI.WndClose(self.frame) end

-- A window without a title, for the `main` that the client is calling. Options: `ground` (of Theme.ground),
-- `closesOutside`, and `through` for one whose ground lets touches pass to the map.
function Kit.bareWindow(name, x, y, width, height, options)
    options = options or {}
    local _, screenHeight = Kit.screen()
    local frame = UI.Nivra_WndCreateWnd(AttachPartent, "Frame", Theme.ground[options.ground or "window"], x,
                                        screenHeight - y - height, width, height)
    UI.WndSetAutoClose(frame, options.closesOutside)
    if options.through then UI.WndSetCanRevMsg(frame, 0) end
    return setmetatable({name = name, frame = frame, width = width, height = height, timers = 0}, Window)
end

local framed = {}  -- the frames of the titled windows, by name

Kit.aboveAll = 7000  -- an order above every window, the tip of an item too

-- Taps one of the window's widgets as a finger would, whatever lies over it.
function Window:press(widget)
    local order, place = UI.WndGetZorder(UI.WndGetParentM(self.frame)), UI.WndGetWorldPostion(widget)
    if not place then return end
    UI.WndSetZorder(self.frame, Kit.aboveAll)
    UI.WndTouchPos(place.Pos_X, place.Pos_Y)
    UI.WndSetZorder(self.frame, order)
end

-- Above the other titled windows.
function Window:raise()
    local top = 0
    for _, frame in pairs(framed) do top = math.max(top, UI.WndGetZorder(UI.WndGetParentM(frame))) end
    UI.WndSetZorder(self.frame, top + 1)
end

-- The outermost widget around this one, which is its window if it has any. An item of a list has no parent, and notes
-- its list instead.
local function outermost(widget)
    local parent = UI.WndGetParentM(widget)
    if parent == 0 then parent = tonumber(UI.WndGetString(widget)) or 0 end
    return parent == 0 and widget or outermost(parent)
end

-- For a window about something in another one: closes with that. A link in the chat has none, and comes and goes.
function Window:closeWithThatOf(widget)
    local other = outermost(widget)
    if not UI.WndIsLive(other) then return end
    self:every(0, function()
        if not UI.WndIsLive(other) then self:close() end
    end)
end

-- For a button whose tap has just spent something: over a slow line a second tap would spend it again. The button
-- rests until the server has answered, which it does in order: what it merely sends back comes behind the answer.
-- `onAnswer` is optional.
local resting, requests = {}, 0

function KitCalls.answered(request)
    local wake = resting[request]
    resting[request] = nil
    if wake then wake() end
end

function Window:rest(button, onAnswer)
    local patience = 20  -- seconds; by then the client has given up a silent line, and the answer is lost
    requests = requests + 1
    local request = tostring(requests)
    resting[request] = function()
        Kit.enable(button, true)
        if onAnswer then onAnswer() end
    end
    Kit.enable(button, false)
    QX_SYS.SndLuaMessage("echo", "KitCalls.answered", request)
    self:after(patience, function() KitCalls.answered(request) end)
end

-- A framed window in the middle of the screen. More options: `side` ("left" or "right" of the middle, for two that
-- are used together), `x` and `y`, `noClose`, or `onCloseButton` in place of closing.
function Kit.window(name, title, width, height, options)
    options = options or {}
    local screenWidth, screenHeight = Kit.screen()
    local sides = {left = screenWidth / 2 - width - 4, right = screenWidth / 2 + 4}
    local window = Kit.bareWindow(name, options.x or sides[options.side] or (screenWidth - width) / 2,
                                  options.y or (screenHeight - height) / 2, width, height, options)
    framed[name] = window.frame
    Kit.panel(window.frame, 9, 9, width - 18, 48, "band")
    window.title = Kit.label(window.frame, width / 2, 33, title, {size = 26, color = color.title, align = "center"})
    if not options.noClose then
        Kit.onTap(UI.ButtonCreate(window.frame, "Close", Theme.close, width - 60, 7),
                  options.onCloseButton or function() window:close() end)
    end
    return window
end

-- Opens Script/NAME.lua's window anew; its `main` gets the two texts.
function Kit.open(name, a, b)
    LoadLuaFileForce(name, a or "", b or "")
end

Kit.isOpen = UI.WndIsLiveName
Kit.close = UI.WndCloseName

function Kit.toggle(name)
    if Kit.isOpen(name) then Kit.close(name) else Kit.open(name) end
end

-- One value of the own role, by a key of Player_GetSelfOtherAttri.
Kit.own = QX_DATA.Player_GetSelfOtherAttri

-- Grounds and pictures.

-- `ground` is one of Theme.ground; "well" unless told.
function Kit.panel(parent, x, y, width, height, ground, name)
    local panel = UI.Nivra_ImageCreate(parent, name or "", Theme.ground[ground or "well"], 0, 0)
    UI.WndSetSize(panel, width, height)
    return Kit.place(panel, parent, x, y + height)
end

-- Unseen: holds widgets that are shown, hidden or cleared together.
function Kit.group(parent, x, y, width, height, name)
    return Kit.panel(parent, x, y, width, height, "none", name)
end

-- With a size, it is scaled to that width.
function Kit.picture(parent, x, y, picture, size)
    local image = UI.Nivra_ImageCreate(parent, "", picture, 0, 0)
    UI.WndSetAchPoint(image, 0, 1)
    if size then
        local scale = size / math.max(UI.WndGetSize(image).width, 1)
        UI.WndSetScale(image, scale, scale)
    end
    return Kit.place(image, parent, x, y)
end

-- Texts.

local anchors = {left = 0, center = 0.5, right = 1}

-- One line. Options: `size`, `color`, `align` (which end of it lies at x), `shadow` for texts over the map, `name`.
function Kit.label(parent, x, y, text, options)
    options = options or {}
    local label = UI.Nivra_CreateStatic(parent, options.name or "", "", 0, 0, 0, 0, 0, 1)
    UI.StaticSetFontSize(label, options.size or 22)
    UI.StaticSetColorEX(label, options.color or color.text, color.shadow)
    UI.StaticSetStroke(label, options.shadow)
    UI.WndSetAchPoint(label, anchors[options.align or "left"], 0.5)
    UI.StaticSetText(label, text)
    return Kit.place(label, parent, x, y)
end

-- Lines of mark-up that wrap at the width and hang below y. Options: `size`, `color`.
function Kit.text(parent, x, y, width, markUp, options)
    options = options or {}
    local text = UI.RichStaticCreate(parent, "", options.size or 20, options.color or color.text, width, 0, 0)
    UI.RichStaticLimitLenth(text, true)
    UI.RichStaticChageLineDis(text, 8)
    UI.RichStaticSetString(text, markUp)
    return Kit.place(text, parent, x, y)
end

-- For labels, texts and buttons.
function Kit.setText(handle, text)
    UI.WndSetText(handle, tostring(text))
end

local moneyKinds = {silver = {8, "银两"}, yuanbao = {9, "元宝"}, boundSilver = {10, "绑银"}, boundYuanbao = {11, "绑元"}}

-- How much of a kind of money the player has, kept up to date.
function Kit.money(parent, x, y, kind)
    local shownValue, name = unpack(moneyKinds[kind])
    Kit.label(parent, x, y, name, {size = 20, color = color.dim})
    QX_SYS.P_BindTextValue(Kit.label(parent, x + 50, y, "", {color = color.gold, name = kind}), 0, shownValue)
    QX_SYS.Bag_UpdatePlayerCapital()
end

-- Controls.

-- Options: `style` ("plain", "danger", "quiet"), `height`, `size` of the caption, `name`.
function Kit.button(parent, x, y, width, caption, onTap, options)
    options = options or {}
    local height = options.height or Theme.buttonHeight
    local button = UI.Nivra_ButtonCreate(parent, options.name or "", Theme.button(options.style or "plain", width), 0, 0)
    UI.ButtonSetSize(button, width, height)
    UI.ButtonSetFontSize(button, options.size or 22)
    UI.ButtonSetTextColor(button, color.title, color.gold)
    UI.ButtonSetText(button, caption)
    if onTap then Kit.onTap(button, onTap) end
    return Kit.place(button, parent, x + width / 2, y + height / 2)
end

Kit.enable = UI.ButtonSetShowDisable

-- One of Theme.icons over its caption. The button has the icon's name unless it is given another.
function Kit.iconButton(parent, x, y, icon, caption, onTap, name)
    local button = UI.ButtonCreate(parent, name or icon, Theme.icons[icon], x, y)
    UI.ButtonAddTipPic(button, Theme.redPoint, 55, 55)
    if onTap then Kit.onTap(button, onTap) end
    return button, Kit.label(button, 32, 66, caption, {size = 18, color = color.title, align = "center", shadow = true})
end

Kit.showRedPoint = UI.ButtonShowTipPic

-- A row of tabs; `onChoose` gets the number of one, at once that of the first. Answers a function that chooses.
function Kit.tabs(parent, x, y, width, captions, onChoose, first)
    local buttons = {}
    local function choose(chosen)
        for index, button in ipairs(buttons) do
            UI.ButtonSetImageID(button, Theme.button(index == chosen and "plain" or "quiet", width))
            UI.ButtonSetSize(button, width, Theme.buttonHeight)  -- a new picture brings its own
        end
        onChoose(chosen)
    end
    for index, caption in ipairs(captions) do
        buttons[index] = Kit.button(parent, x + (index - 1) * (width + 6), y, width, caption,
                                    function() choose(index) end)
    end
    choose(first or 1)
    return choose
end

-- A caption with a switch at the right end of the width, 40 high.
function Kit.switch(parent, x, y, width, caption, isOn, onChange)
    Kit.label(parent, x, y + 20, caption)
    local switch = UI.ImageCreate(parent, "Switch" .. caption, Theme.switch[isOn], x + width - 72, y)
    return Kit.onTap(switch, function()
        isOn = not isOn
        UI.ImageSetImageID(switch, Theme.switch[isOn])
        onChange(isOn)
    end)
end

-- A number between "-" and "+", 190 by 44. `range` has `min`, `max`, and may have `step` and a `format`.
-- Its ends are panels, because buttons refuse quick taps. Answers a function that sets the number.
function Kit.stepper(parent, x, y, value, range, onChange)
    local format = range.format or "%d"
    local label = Kit.label(Kit.panel(parent, x, y, 190, 44), 95, 22, format:format(value), {align = "center"})
    local function set(number)
        value = number
        Kit.setText(label, format:format(value))
    end
    for sign, direction in pairs {["－"] = -1, ["＋"] = 1} do
        local panel = Kit.panel(parent, x + 69 + direction * 69, y, 52, 44, "chosen")
        Kit.label(panel, 26, 22, sign, {align = "center"})
        Kit.onTap(panel, function()
            set(math.max(range.min, math.min(range.max, value + direction * (range.step or 1))))
            onChange(value)
        end)
    end
    return set
end

-- A line to type in, 48 high. Options: `hint`, `text`, `digits`, `length`, `name`.
function Kit.edit(parent, x, y, width, options)
    options = options or {}
    local edit = UI.EditCreate(Kit.panel(parent, x, y, width, 48), options.name or "Edit", 10, 4, width - 20, 40)
    UI.EditSetTextColor(edit, color.text)
    UI.EditSetPlaceHolder(edit, options.hint or "")
    if options.digits then UI.EditSetBNumber(edit, 1) else UI.EditSetMultiLineEdit(edit, 0) end
    if options.length then UI.EditSetMaxCharNum(edit, options.length) end
    UI.EditSetTextM(edit, options.text or "")
    return edit
end

Kit.typed = UI.EditGetTextM
Kit.setTyped = UI.EditSetTextM

-- `kind` is one of Theme.bar. Answers a function that takes the value and its maximum.
function Kit.bar(parent, x, y, width, height, kind, textSize)
    local groove = Kit.panel(parent, x, y, width, height)
    local fill = Kit.picture(groove, 2, 2, Theme.bar[kind])
    local drawn = UI.WndGetSize(fill)
    local label = textSize and Kit.label(groove, width / 2, height / 2, "", {size = textSize, align = "center", shadow = true})
    return function(value, max)
        local part = math.max(0, math.min(1, tonumber(value) / math.max(tonumber(max), 1)))
        UI.WndSetScale(fill, part * (width - 4) / drawn.width, (height - 4) / drawn.height)
        if label then Kit.setText(label, value .. "/" .. max) end
    end
end

-- Lists: objects with `handle`, and `rowWidth` and `rowHeight` of what is drawn in.

local List = {}
List.__index = List

local rowGap = 4

-- Options: `columns`; `empty`, the words for a list without rows; `onChoose(entry, index)`, which also makes the
-- list mark the row that was tapped.
function Kit.list(parent, x, y, width, height, rowHeight, options)
    options = options or {}
    local well, columns = Kit.panel(parent, x, y, width, height), options.columns or 1
    local handle = UI.ListBoxCreate(well, options.name or "List", rowGap, rowGap, width - 2 * rowGap, height - 2 * rowGap)
    UI.ListSetBacksetOpacity(handle, 0)
    UI.ListBoxSetColumnNum(handle, columns)
    UI.ListBoxItemHeight(handle, rowHeight + rowGap)
    UI.ListSetSelBoxVisible(handle, false)
    local list = setmetatable({
        handle = handle, entries = {}, rows = {}, onChoose = options.onChoose,
        rowWidth = math.floor((width - 2 * rowGap) / columns) - rowGap, rowHeight = rowHeight,
        emptyLabel = Kit.label(well, width / 2, height / 2, options.empty or "", {color = color.dim, align = "center"}),
    }, List)
    UI.ListSetSingleClickEvent(handle, "KitCalls.widget")  -- called with the item's handle
    return list
end

-- `draw(row, entry, index)` builds in each row. The list stays where it is scrolled while the count is the same.
function List:fill(entries, draw)
    entries = entries or {}
    local isResized = #entries ~= #self.entries
    if isResized then UI.ListBoxClear(self.handle) end
    self.entries, self.rows = entries, {}
    for index, entry in ipairs(entries) do
        local item = UI.ListAddNewItem(self.handle, index)
        Kit.callback(item, function() self:choose(index) end)
        UI.WndSetString(item, self.handle)
        Kit.clear(item)
        local row = UI.Nivra_ImageCreate(item, "", Theme.ground.row, rowGap / 2, rowGap / 2)
        UI.WndSetSize(row, self.rowWidth, self.rowHeight)
        self.rows[index] = row
        draw(row, entry, index)
    end
    if isResized then UI.ListUpdateItem(self.handle) end
    Kit.show(self.emptyLabel, #entries == 0)
end

function List:choose(chosen)
    if not self.onChoose or not self.entries[chosen] then return end
    for index, row in ipairs(self.rows) do
        UI.ImageSetImageID(row, index == chosen and Theme.ground.chosen or Theme.ground.row)
    end
    self.onChoose(self.entries[chosen], chosen)
end

-- Items.

-- A tap on a full slot opens QXItemTip. Options: what it shows, a `serial` or a `typeId` with a `count`; `onTap` in
-- place of the tip; `hint`, the picture of an empty one; `name`.
function Kit.slot(parent, x, y, options)
    options = options or {}
    local size = Kit.slotSize
    local slot = UI.Nivra_ItemCtrlCreate(parent, options.name or "", options.hint or "0", 0, 0, size, size)
    if options.serial then UI.ItemCtrlInitWithServerID(slot, options.serial) end
    if options.typeId then UI.ItemCtrlSetItemWithID(slot, options.typeId, options.count or 1) end
    if options.onTap then
        UI.ItemCtrlTouchShowTip(slot, false)
        Kit.onTap(slot, options.onTap)
    end
    return Kit.place(slot, parent, x + size / 2, y + size / 2)
end

Kit.gridStep = Kit.slotSize + 4

-- Empty slots "Slot0", "Slot1" and so on, with these box ids. It scrolls when there are more than `rows` hold, and
-- is 8 wider and higher than its steps. Answers the slots, from 1.
function Kit.grid(parent, x, y, columns, rows, count)
    local step, slots = Kit.gridStep, {}
    local well = Kit.panel(parent, x, y, columns * step + 2 * rowGap, rows * step + 2 * rowGap)
    -- Not a list: what lies in a list's rows belongs to no window, and the bag's slots must.
    local view = UI.ScrollViewCreate(well, "Grid", rowGap, rowGap, columns * step, rows * step)
    local height = math.max(rows, math.ceil(count / columns)) * step
    UI.ScrollViewSetDir(view, 1)
    UI.ScrollViewSetInnerSize(view, columns * step, height)
    for index = 0, count - 1 do
        local slot = Kit.slot(view, 0, 0, {name = "Slot" .. index})
        UI.Nivra_WndSetPostion(slot, (index % columns + 0.5) * step, height - (math.floor(index / columns) + 0.5) * step)
        UI.ItemCtrlSetBoxID(slot, index)
        UI.WndSetSwallowTouches(slot, false)
        slots[index + 1] = slot
    end
    UI.ScrollViewJump(view, 0)
    return slots
end

-- The buttons of a slot's tip: a list of {caption, action}, or a function that makes one from the item's serial and
-- type. An action gets the serial and the slot; it may also be the name of a function.
function Kit.tipButtons(slot, buttons)
    Kit.onTap(slot, function()
        local serial, typeId = Kit.itemIn(slot)
        UI.ItemCtrlClearTipBtnData(slot)
        if typeId == 0 then return end
        for index, button in ipairs(type(buttons) == "table" and buttons or buttons(serial, Kit.itemType(typeId))) do
            local caption, action = button[1], button[2]
            local name = type(action) == "string" and action or named("tip" .. index, function() action(serial, slot) end)
            UI.ItemCtrlAddTipBtnData(slot, "", caption, name)
        end
    end)
end

-- The serial and the type's id of what a slot shows; "0" and 0 for nothing.
function Kit.itemIn(slot)
    local item = QX_DATA.Item_GetDataWithItemCtrl(slot)
    return item.ItemID, item.ItemTypeID
end

Kit.itemType = QX_DATA.XML_GetPackageDataWithID

-- Questions.

-- The question is mark-up. Options: the captions `yes` and `no`, `title`, `onNo`.
function Kit.ask(question, onYes, options)
    Kit.question = {text = question, onYes = onYes, options = options or {}}
    Kit.open("QXQuestion")
end

-- Asks for a text, which `onYes` gets. Also takes the options of Kit.edit.
function Kit.prompt(question, onYes, options)
    Kit.question = {text = question, onYes = onYes, options = options or {}, isTyped = true}
    Kit.open("QXQuestion")
end

-- A few words over all windows, for a moment.
function Kit.tip(words)
    QXTip.show(words)
end
