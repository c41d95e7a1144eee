-- The learned skills and the potions of the bag, and which of them lie on the hot keys.
QXSkills = {}

local UI, color = QX_UI, Theme.color
local aSkill, anItem, plainAttack = 0, 1, 1

local function choices()
    local found = {}
    for index = 0, QX_SYS.Skill_GetDataNum() - 1 do
        local skill = QX_SYS.Skill_GetDataByIndex(index)
        local skillType = math.floor(skill.id / 100)
        if skillType ~= plainAttack then
            local row = QX_DATA.XML_GetSkillDataWithID(skill.id)
            found[#found + 1] = {
                kind = aSkill, id = skillType, icon = row.ICON, name = skill.skillName .. " " .. skill.level .. "级",
                text = skill.desc, note = string.format("法力 %d　冷却 %g秒", skill.mp, row.CD / 1000),
                isPassive = skill.iPassive == 1,
            }
        end
    end
    for _, item in ipairs(QX_SYS.P_AutoGetUseItemList()) do
        local itemType = Kit.itemType(item.ID)
        found[#found + 1] = {kind = anItem, id = item.ID, icon = itemType.Icon, name = item.Name, text = itemType.Desc,
                             note = "背包里有 " .. QX_DATA.Item_GetNumWithType(item.ID)}
    end
    return found
end

local function drawChoice(row, choice)
    Kit.picture(row, 8, 8, choice.icon, 60)
    Kit.label(row, 80, 22, choice.name, {color = color.title})
    Kit.label(row, 510, 22, choice.isPassive and "被动" or choice.note, {size = 18, color = color.magic, align = "right"})
    Kit.label(row, 80, 54, choice.text, {size = 18, color = color.dim})
end

-- A tap on a key lays the chosen skill or item on it, or takes it off again.
local function addKeys(frame, x, y, caption, keys, onTap)
    Kit.label(frame, x, y, caption, {size = 20, color = color.dim})
    local look, slots = Theme.skillButton, {}
    for index, key in ipairs(keys) do
        local place = Kit.group(frame, x + (index - 1) % 4 * 82, y + 20 + math.floor((index - 1) / 4) * 84, 76, 76, "Set" .. key)
        slots[key] = UI.Nivra_SkillCtrlCreate(place, "", look.back, look.empty, look.rim, 38, 38)
        UI.WndSetAchPoint(slots[key], 0, 0)
        UI.SkillCtrlSetTouchEnable(slots[key], false)
        Kit.onTap(place, function() onTap(key) end)
    end
    return slots
end

function QXSkills.main()
    local window = Kit.window("QXSkills", "技能", 920, 560)
    local frame, chosen = window.frame, nil
    local list = Kit.list(frame, Kit.margin, Kit.top, 536, 472, 76, {onChoose = function(choice) chosen = choice end})
    list:fill(choices(), drawChoice)

    local function setKey(key)
        if not chosen then return Kit.tip("先在左边选一个技能或物品") end
        if chosen.isPassive then return Kit.tip("被动技能不用施放") end
        local old = QX_SYS.Skill_GetSkillIDWithKey(key)
        QX_SYS.Skill_SetQuickKey(key, chosen.kind, old.skillId == chosen.id and 0 or chosen.id)
    end
    local groups = {addKeys(frame, 576, 88, "技能轮盘（转动可换页）", QXMainUI_Skill.wheelKeys, setKey),
                    addKeys(frame, 576, 304, "药品", QXMainUI_Skill.potionKeys, setKey)}
    Kit.text(frame, 576, 450, 320, "先在左边选一个技能或物品，再点它要放的位置。再点一次就取下。", {color = color.dim})

    local function showKeys()
        for _, slots in ipairs(groups) do
            for key, slot in pairs(slots) do
                local content = QX_SYS.Skill_GetSkillIDWithKey(key)
                UI.SkillCtrlSetSkill(slot, content.iType, content.skillId)
            end
        end
    end
    window:on("UPDATE_SKILL_UI", showKeys)
    showKeys()
end
