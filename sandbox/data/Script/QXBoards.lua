-- What the game tells in passing: the servers' notices, gains, and the bar of experience. Refusals become tips.
QXBoards = {}

local UI, color = QX_UI, Theme.color
local ribbon = "6000100125"
local alignLeft, alignCenter = 0, 1
local asList, afterWaiting = 1, 2

local function tell(tint, text)
    UI.BoardUI_AddIECInfo("<WordColour=" .. tint .. "><BackColor=" .. color.shadow .. ">" .. text)
end

local moneyNames = {JinBi = "银两", BandDingJinBi = "绑银", YuanBao = "元宝", BangDingYuanBao = "绑元"}
local forbidden = {"现在不能使用物品", "现在不能更换装备", "现在不能施放技能", "现在不能丢弃物品"}

local function onGainOrError(what, text, number)
    if moneyNames[what] then
        local isLost = number == 1
        tell(isLost and color.text or color.gold, moneyNames[what] .. (isLost and " -" or " +") .. text:gsub("^-", ""))
    elseif what == "EXP" then
        tell(color.title, "经验 +" .. text)
    elseif what == "AddItem" or what == "AddEquip" then
        tell(color.text, "获得 " .. text .. (number > 1 and " ×" .. number or ""))
    elseif what == "OtherString" then
        Kit.tip(forbidden[number] or "现在不能这样做")
    elseif what == "SkillError" or what == "other" then
        -- Of a charge that is blocked, and a few more, the client says only the skill's name and a space.
        Kit.tip(text:find(" $") and text .. "现在放不出来" or text)
    end
end

local refusals = {NoMonster = "附近没有怪物", NoPlayer = "附近没有玩家", YouHadTeam = "你已经有队伍了",
                  Package_PutdownFailError = "这件物品不能丢弃", NeedEmptyBlank = "背包已满", Ride = "现在不能骑乘"}

local function onRefusal(what, typeId, kind)
    local plainAttack, anItem = 1, 1
    if refusals[what] then
        Kit.tip(refusals[what])
    elseif what == "InCD" and kind == anItem then
        Kit.tip("物品还在冷却")
    elseif what == "InCD" and typeId ~= plainAttack then
        Kit.tip("技能还在冷却")
    end
end

local function addNotices(frame, width, height)
    local function lines(name, x, y, boardWidth, count, size, align, style)
        local board = UI.BoardUI_CreateVerMsg(frame, name, boardWidth, count * (size + 6), align, count, size)
        UI.BoardUI_SetVerMsgData(board, style, 3, 60)
        return Kit.place(board, frame, x, y)
    end
    UI.BoardUI_BindIEC(lines("Gains", width / 2 - 320, height - 196, 300, 5, 22, alignLeft, asList))
    UI.BoardUI_BindWaitVerMsg(lines("Waiting", width / 2 - 300, height - 140, 600, 2, 22, alignCenter, afterWaiting))
    UI.BoardUI_BindWarnVerMsg(lines("Warnings", width / 2 - 300, 236, 600, 2, 22, alignCenter, asList))
    UI.BoardUI_BindHoriMsg(Kit.place(UI.BoardUI_CreateHoriMsg(frame, "Running", 600, 34, ribbon), frame, width / 2, 112))
    UI.BoardUI_BindFlashMsg(Kit.place(UI.BoardUI_CreateFlashMsg(frame, "Flash", ribbon, 0.3, 0.3, 3, 0.5), frame, width / 2, 154))
end

function QXBoards.main()
    local width, height = Kit.screen()
    local window = Kit.bareWindow("QXBoards", 0, 0, width, height, {ground = "none", through = true})
    addNotices(window.frame, width, height)

    local showBar = Kit.bar(window.frame, -4, height - 12, width + 8, 14, "experience")
    local function showExperience() showBar(Kit.own("Exp"), Kit.own("MaxExp")) end
    showExperience()
    window:every(0.25, showExperience)

    window:on("UPDATE_IEC_MSG", onGainOrError)
    window:on("UPDATE_ROLE_LEVEl", function(level) tell(color.gold, "升到了 " .. level .. " 级！") end)
    for _, event in ipairs {"CHATFRAME_OTHERINFO", "UPDATE_SHOP", "UPDATE_WMSG_MSG"} do window:on(event, onRefusal) end
    window:after(0, function() QX_SYS.SYS_SetJoyStickCenterPos(150, 150) end)
end
