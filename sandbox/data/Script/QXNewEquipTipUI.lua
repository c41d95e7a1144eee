-- Offers equipment that has just come and is better than what is worn.
QXNewEquipTipUI = {}

-- The client also offers what the role can't wear.
local function obstacleTo(typeId)
    local class, level = Kit.itemType(typeId).vocation, QX_DATA.XML_GetEquipDataWithTypeID(typeId).Level
    if Theme.classNames[class] and class ~= Kit.own("Job") + 1 then return Theme.classNames[class] .. "专用" end
    return level > Kit.own("Level") and "需要 " .. level .. " 级" or ""
end

function QXNewEquipTipUI.main()
    local screenWidth, screenHeight = Kit.screen()
    -- Between the unfolded menu, the skills and the lines of the chat.
    local window = Kit.window("QXNewEquipTipUI", "更好的装备", 260, 196, {
        x = screenWidth - 630, y = screenHeight - 331,
        onCloseButton = function()
            QX_SYS.P_NewEquipClearAll()
            Kit.close("QXNewEquipTipUI")
        end,
    })
    local slot = Kit.slot(window.frame, 18, 62)
    local name = Kit.label(window.frame, 100, 84, "", {color = Theme.color.good})
    local need = Kit.label(window.frame, 100, 114, "", {size = 18, color = Theme.color.bad})

    local function showNext()
        local offered = QX_SYS.NewEquip_GetData()
        if not offered then return window:close() end
        QX_UI.ItemCtrlInitWithServerID(slot, offered.ID)
        Kit.setText(name, offered.Name)
        Kit.setText(need, obstacleTo(QX_DATA.Item_GetTypeID(offered.ID)))
    end
    Kit.button(window.frame, 30, 138, 200, "立即穿上", function()
        QX_SYS.NewEquip_Change()
        showNext()
    end, {height = 44})
    window:on("UPDATE_NEW_EQUIP_TIP", showNext)
    window:every(0.5, showNext)  -- it may be worn, sold or dropped meanwhile
    showNext()
end
