-- The storage, which the client opens together with the bag. Two taps move an item to the other side.
QXStorage = {}

local columns, rows, mostSlots, shownFill = 6, 6, 120, 7

function QXStorage.main()
    local window = Kit.window("QXStorage", "仓库", 504, 640, {x = Kit.screen() / 2 - 542})
    local frame = window.frame
    for index, slot in ipairs(Kit.grid(frame, Kit.margin, Kit.top, columns, rows, mostSlots)) do
        QX_SYS.Storage_BindItem(frame, slot)
        Kit.tipButtons(slot, {{"取出", function()
            if QXBag.checkRoom() then QX_SYS.Storage_PutInBag(index - 1) end
        end}})
    end
    Kit.label(frame, 28, 584, "容量", {size = 20, color = Theme.color.dim})
    QX_SYS.P_BindTextValue(Kit.label(frame, 78, 584, "", {size = 20}), 0, shownFill)
    Kit.button(frame, 374, 560, 110, "整理", QX_SYS.Storage_SortOut)
    QX_SYS.Storage_UpdatePage()

    QXBag.openBeside(window, function(serial)
        return {"存入", function()
            if QX_SYS.Storage_GetEmptyPos() < 0 then return Kit.tip("仓库已满") end
            QX_SYS.Bag_PutInStorage(QX_DATA.Item_GetIndex(serial))
        end}
    end)
end
