-- Offers equipment that has just come and is better than what is worn.
QXNewEquipTipUI = {}

function QXNewEquipTipUI.main()
    local screenWidth, screenHeight = Kit.screen()
    local window = Kit.window("QXNewEquipTipUI", "更好的装备", 280, 224, {
        x = screenWidth - 540, y = screenHeight - 560,
        onCloseButton = function()
            QX_SYS.P_NewEquipClearAll()
            Kit.close("QXNewEquipTipUI")
        end,
    })
    local slot = Kit.slot(window.frame, 24, 72)
    local name = Kit.label(window.frame, 108, 108, "", {color = Theme.color.good})

    local function showNext()
        local offered = QX_SYS.NewEquip_GetData()
        if not offered then return window:close() end
        QX_UI.ItemCtrlInitWithServerID(slot, offered.ID)
        Kit.setText(name, offered.Name)
    end
    Kit.button(window.frame, 40, 156, 200, "立即穿上", function()
        QX_SYS.NewEquip_Change()
        showNext()
    end)
    window:on("UPDATE_NEW_EQUIP_TIP", showNext)
    window:every(0.5, showNext)  -- it may be worn, sold or dropped meanwhile
    showNext()
end
