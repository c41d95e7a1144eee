-- What the right thumb reaches: the attack, the wheel of skills around it, potions, and the helpers of a fight.
-- The client knows this window and its button "TakeGroundItem" by name.
QXMainUI_Skill = {}

local UI = QX_UI
local width, height = 440, 400
local aSkill, aMonster = 0, 1
local perPage = 4  -- of the wheel

-- Hot keys, as the server keeps them.
QXMainUI_Skill.attackKey = 1
QXMainUI_Skill.wheelKeys = {2, 3, 4, 5, 6, 7, 8, 9}
QXMainUI_Skill.potionKeys = {11, 12}

local buttons = {}  -- by hot key

local function addButton(parent, key, look, x, y)
    local button = UI.SkillBtnCreate(parent, "Key" .. key, look.back, look.sweep, look.rim, look.on, look.empty,
                                     "QXMainUI_Skill.onEmpty")
    UI.SkillBtnSetCDNum(button, Theme.skillDigits.coolDown, 0, 14)
    UI.SkillBtnSetCountNum(button, Theme.skillDigits.count, 12, 28)
    UI.SkillBtnSetTouchLightPic(button, look.pressed)
    UI.SkillBtnSetTouchLightAnim(button, Theme.skillAnimations.pressed, look.scale)
    UI.SkillBtnSetCDOverAnim(button, Theme.skillAnimations.ready, look.scale)
    UI.SkillBtnSetLightAnim(button, Theme.skillAnimations.on, look.scale)
    UI.Nivra_WndSetPostion(button, x, y)
    buttons[key] = button
    return button
end

-- Four buttons are on the screen; a turn around its corner brings the other four.
local function addWheel(frame)
    local radius, turn = 236, 135
    local wheel = UI.TurntableCreate(frame, "Wheel", width, height, turn, 30, "")
    UI.Nivra_WndSetPostion(wheel, width, 0)
    UI.TurntableSetInsideRadius(wheel, radius - 42, radius + 42)
    for index, key in ipairs(QXMainUI_Skill.wheelKeys) do
        local page, place = math.floor((index - 1) / perPage), (index - 1) % perPage
        local angle = math.rad(168 - 22 * place - turn * page)
        UI.TurntableAddNode(wheel, addButton(frame, key, Theme.skillButton, width + radius * math.cos(angle),
                                             radius * math.sin(angle)))
    end
end

local function showKeys()
    for key, button in pairs(buttons) do
        local content = QX_SYS.Skill_GetSkillIDWithKey(key)
        if key == QXMainUI_Skill.attackKey then content = {iType = aSkill, skillId = 1} end
        UI.SkillBtnSetID(button, content.iType, content.skillId, 0)
    end
end

local function forAllButtons(act)
    return function(...)
        for _, button in pairs(buttons) do act(button, ...) end
    end
end

-- Only the server starts and stops automatic fighting.
function QXMainUI_Skill.switchAutoFight()
    QX_SYS.SndLuaMessage("autoplay", QX_SYS.AutoFight_IsRuning() and "stop" or "start")
end

function QXMainUI_Skill.nextTarget()
    QX_SYS.Skill_SelectTarget(aMonster)
end

local function addHelpers(window)
    local frame = window.frame
    QXMainUI_Skill.pickButton = Kit.iconButton(frame, 368, 8, "pick", "拾取", nil, "TakeGroundItem")
    Kit.iconButton(frame, 280, 26, "target", "换目标", QXMainUI_Skill.nextTarget)
    local glow = Kit.picture(frame, 190, 66, Theme.skillButton.on, 76)
    Kit.show(glow, false)
    local _, caption = Kit.iconButton(frame, 196, 72, "fight", "挂机", QXMainUI_Skill.switchAutoFight, "AutoFight")
    window:every(0.2, function()
        local isOn = QX_SYS.AutoFight_IsRuning()
        Kit.setText(caption, isOn and "挂机中" or "挂机")
        Kit.show(glow, isOn)
    end)
end

function QXMainUI_Skill.main()
    local screenWidth, screenHeight = Kit.screen()
    local window = Kit.bareWindow("QXMainUI_Skill", screenWidth - width, screenHeight - height - 12, width, height,
                                  {ground = "none", through = true})
    QXMainUI_Skill.window, buttons = window, {}
    addWheel(window.frame)
    addButton(window.frame, QXMainUI_Skill.attackKey, Theme.attackButton, width - 88, 84)
    for index, key in ipairs(QXMainUI_Skill.potionKeys) do
        addButton(window.frame, key, Theme.skillButton, 112, 48 + (index - 1) * 88)
    end
    addHelpers(window)

    window:on("UPDATE_SKILL_UI", showKeys)
    window:on("UPDATE_SKILL_CD", forAllButtons(function(button, kind, typeId, left)
        UI.SkillBtnRunCDTime(button, kind, typeId, 0, left)
    end))
    window:on("UPDATE_SKILL_ITEM_COUNT", forAllButtons(UI.SkillBtnUpdateCount))
    window:on("UPDATE_SKILL_PRI", forAllButtons(UI.SkillBtnUpdatePriSkill))
    showKeys()
end

function QXMainUI_Skill.onEmpty()
    Kit.open("QXSkills")
end

function QXMainUI_Skill.buttonOf(key)
    return buttons[key]
end

-- The button at a place of the wheel's page that is on the screen. A turn takes the first page below its edge.
function QXMainUI_Skill.shownOnWheel(place)
    local keys = QXMainUI_Skill.wheelKeys
    local isTurned = UI.WndGetWorldPostion(buttons[keys[1]]).Pos_Y < 0
    return buttons[keys[isTurned and place + perPage or place]]
end
