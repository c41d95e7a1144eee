-- Skill buttons in each of their states, their slots and their wheel; clipping; the maps.
local UI, frame = QX_UI, Page.frame
local small, large, late, skill, item = 6007000001, 6007000011, 6005400001, 0, 1
Skills = {}

local function addButton(look, kind, typeId)
    local button = UI.SkillBtnCreate(frame, "", look, look + 1, look + 2, look + 3, look + 4, "Gallery.tapped")
    UI.SkillBtnSetTouchLightPic(button, look + 5)
    UI.SkillBtnSetCDNum(button, 6007000100, 0, 14)
    UI.SkillBtnSetCountNum(button, 6001500096, 12, 28)
    UI.SkillBtnSetCDOverAnim(button, 6007000200, 1)
    UI.SkillBtnSetTouchLightAnim(button, 6007000210, 1)
    UI.SkillBtnSetLightAnim(button, 6007000220, 1)
    UI.SkillBtnSetLieHuoAnim(button, 6007000230, 1)
    UI.SkillBtnSetID(button, kind, typeId, 0)
    return button
end

Page.heading("技能按钮", 30, 12)
for index, case in ipairs {
    {"空", skill, 0},
    {"技能", skill, 10101},
    {"冷却", skill, 10101, function(it) UI.SkillBtnSetCDTime(it, 40000, 60000) end},
    {"锁定", skill, 10107, function(it) UI.SkillBtnSetCDTime(it, -2, 1000) end},
    {"冷却结束", skill, 10201, function(it) UI.SkillBtnSetCDTime(it, -1, 2300) end},
    {"开启", skill, 10103, function(it) UI.SkillBtnOpenLightPic(it, true) end},
    {"炎斩就绪", skill, 10104},
    {"优先", skill, 10204, function(it) Skills.chosen = it end},
    {"物品", item, 1001},
    {"用完", item, 1002},
} do
    local button = addButton(small, case[2], case[3])
    UI.WndSetPostion(button, index * 90 - 60, 44)
    Page.caption(case[1], index * 90 - 50, 128)
    if case[4] then case[4](button) end
end

function Skills.showChosen() UI.SkillBtnUpdatePriSkill(Skills.chosen) end

Page.heading("技能格", 950, 12)
for index, case in ipairs {{"技能", skill, 10202}, {"物品, 灰色", item, 1003}, {"未学", skill, 10308}} do
    local slot = UI.SkillCtrlCreate(frame, "", small, small + 4, small + 2, 900 + index * 90, 6)
    UI.SkillCtrlSetSkill(slot, case[2], case[3])
    UI.SkillCtrlSetGray(slot, case[2] == item)
    UI.WndRegistScript(slot, 9, "Gallery.changed")
    Page.caption(case[1], 870 + index * 90, 128)
end

Page.heading("世界地图", 30, 170)
local world = UI.Map_BigMapCreate(frame, "World", 640, 320)
UI.Nivra_WndSetPostion(world, 350, 265)
UI.Map_BigMapBindLabel(world, Page.text(frame, "", 30, 545, 18, "#FFFFFF"), Page.text(frame, "", 180, 545, 18, "#FFFFFF"),
                       Page.text(frame, "", 300, 545, 18, "#FFFFFF"))
for areaType = 0, 10 do UI.Map_BigMapShowArea(world, areaType, 1) end

Page.heading("小地图", 700, 170)
UI.Nivra_ImageCreate(frame, "", 6007000021, 789, 340)
UI.Map_MiniMapCreate(frame, "Mini", 6007000021, 705, 256)
UI.Nivra_ImageCreate(frame, "", 6007000022, 789, 340)

Page.heading("地图图片", 700, 400)
UI.Nivra_WndSetPostion(UI.Map_MapNodeCreate(frame, "Wood", 1002, 225, 100), 700, 95)

Page.heading("图片迟到", 470, 575)
UI.WndSetPostion(addButton(late, skill, 0), 590, 550)
local cooling = addButton(late, skill, 10101)
UI.WndSetPostion(cooling, 680, 550)
UI.SkillBtnSetCDTime(cooling, 40000, 60000)
UI.SkillCtrlSetSkill(UI.SkillCtrlCreate(frame, "", late, late + 4, late + 2, 810, 512), skill, 10202)
UI.Map_MiniMapCreate(frame, "LateMini", late, 860, 4)

Page.heading("裁剪", 950, 170)
local clipping = UI.ClippingCreate(frame, "", 1, false)
UI.ClippingAddArea(clipping, 45, 50, 45)
UI.ClippingAddArea(clipping, 100, 20, 120, 60)
UI.Map_MapNodeCreate(clipping, "", 1003, 225, 120)
UI.Nivra_WndSetPostion(clipping, 950, 325)

Page.heading("转盘", 950, 400)
local wheel = UI.TurntableCreate(frame, "Wheel", 260, 260, 135, 30, "")
UI.TurntableSetInsideRadius(wheel, 140, 260)
UI.Nivra_WndSetPostion(wheel, 1270, 0)
for index, typeId in ipairs {10101, 10102, 10107, 10201, 10202, 0} do
    local angle = math.rad(105 + (index - 1) % 3 * 30 - (index > 3 and 135 or 0))
    local button = addButton(small, skill, typeId)
    UI.TurntableAddNode(wheel, button)
    UI.Nivra_WndSetPostion(button, 260 + 200 * math.cos(angle), 200 * math.sin(angle))
end
UI.Nivra_WndSetPostion(addButton(large, skill, 1), 1205, 65)
