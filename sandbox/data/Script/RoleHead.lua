-- The own role in the top left corner: level, life, magic, buffs, and whom it may attack.
RoleHead = {}

local color = Theme.color
local shownLevel = 3  -- a kind of P_BindTextValue
local battleModes = {[0] = "和平", "帮会", "全体", "队伍", "善恶", "阵营", "夫妻", "联盟"}
local nextBattleMode = {[0] = 3, [3] = 1, [1] = 2}

-- The icons of a role's buffs in a row. Answers a function that takes the role's id.
function RoleHead.buffRow(parent, x, y)
    local size, most = 34, 6
    local row = Kit.group(parent, x, y, most * (size + 2), size, "Buffs")
    return function(roleId)
        Kit.clear(row)
        local shown = 0
        for index = 0, QX_DATA.Player_GetNearPlayerBuffNum(roleId) - 1 do
            local buff = QX_DATA.XML_GetBufferDataWithID(QX_DATA.Player_GetNearPlayerOneBuff(roleId, index).BuffID)
            if buff.icon ~= "" and shown < most then
                Kit.onTap(Kit.picture(row, shown * (size + 2), 0, buff.icon, size),
                          function() Kit.tip(buff.name .. "：" .. buff.detail) end)
                shown = shown + 1
            end
        end
    end
end

local function addVitals(window)
    local showLife = Kit.bar(window.frame, 96, 36, 220, 24, "life", 17)
    local showMagic = Kit.bar(window.frame, 96, 62, 220, 20, "magic", 15)
    local function show()
        showLife(Kit.own("HP"), Kit.own("MaxHP"))
        showMagic(Kit.own("MP"), Kit.own("MaxMP"))
    end
    for _, event in ipairs {"UPDATE_AnyRoleHead_HP", "UPDATE_CHANGE_ARRIBUTE"} do window:on(event, show) end
    show()
end

local function addBattleMode(window)
    local button = Kit.button(window.frame, 6, 98, 80, "", function()
        QX_DATA.Player_SetSelfBattleMode(nextBattleMode[Kit.own("BattleMode")] or 0)
    end, {style = "quiet", height = 38, size = 18, name = "BattleMode"})
    local function show() Kit.setText(button, battleModes[Kit.own("BattleMode")] or "") end
    window:on("UPDATE_ModeChange_MsgEvent", show)
    show()
end

function RoleHead.main()
    local window = Kit.bareWindow("RoleHead", 8, 6, 330, 140, {ground = "none", through = true})
    local frame = window.frame
    Kit.panel(frame, 46, 4, 278, 86, "glass")
    Kit.onTap(Kit.picture(frame, 2, 3, Theme.portrait(Kit.own("RoleType"))), function() Kit.toggle("QXRole") end)
    Kit.label(frame, 98, 20, Kit.own("Name"), {size = 20, color = color.title})
    Kit.label(frame, 314, 20, "级", {size = 18, color = color.gold, align = "right"})
    local level = Kit.label(frame, 294, 20, Kit.own("Level"), {size = 20, color = color.gold, align = "right", name = "Level"})
    QX_SYS.P_BindTextValue(level, 0, shownLevel)
    addVitals(window)
    addBattleMode(window)

    local showBuffs = RoleHead.buffRow(frame, 96, 98)
    window:on("UPDATE_MY_Buff", function() showBuffs(Kit.own("Id")) end)
    showBuffs(Kit.own("Id"))
end

-- The client names what is about to wear out, or nothing.
function RoleHead.UpdateEquipDurable(warning)
    if warning ~= "" and warning ~= RoleHead.warning then QX_UI.BoardUI_AddIECInfo(warning) end
    RoleHead.warning = warning
end
