-- The items of the bag that fit an empty slot: opened by a tap on a slot that wants something.
QXTempBag = {}

-- The serials are joined by "#".
function QXTempBag.main(slot, serials)
    local window = Kit.window("QXTempBag", "选择物品", 440, 420, {closesOutside = true})
    local fitting = {}
    for serial in serials:gmatch("[^#]+") do fitting[#fitting + 1] = serial end
    local list = Kit.list(window.frame, Kit.margin, Kit.top, 400, 332, 76, {
        empty = "背包里没有合适的物品",
        onChoose = function(serial)
            window:close()
            QX_UI.ItemCtrlInitWithServerID(slot, serial)
            QX_UI.ItemCtrlDoPutLua(slot)
        end,
    })
    list:fill(fitting, function(row, serial)
        QX_UI.ItemCtrlSetCanTouch(Kit.slot(row, 2, 2, {serial = serial}), false)
        Kit.label(row, 88, 38, Kit.itemType(QX_DATA.Item_GetTypeID(serial)).Name)
    end)
end
