-- Windows, pictures, texts, numbers, buttons, animations and actions.
local UI, frame = QX_UI, Page.frame
local emblem, button, digits, panel = "6005000001", "6005200010", "6005100000", "96000100064"
Basics = {}

-- A row of cases, each a caption and what is done with the widget that `make` gives for an x.
local function row(x, step, captionY, make, cases)
    for _, case in ipairs(cases) do
        case[2](make(x))
        Page.caption(case[1], x, captionY)
        x = x + step
    end
end

local function addButton(parent, title, x, y, onClick)
    local made = UI.ButtonCreate(parent, title, button, x, y)
    UI.ButtonSetText(made, title)
    UI.ButtonSetClickLua(made, onClick or "Gallery.tapped")
    return made
end

Page.heading("图片", 30, 12)
row(30, 112, 142, function(x) return UI.ImageCreate(frame, "", emblem, x, 42) end, {
    {"原样", function(it) UI.WndRegistScript(it, 0, "Gallery.tapped") UI.ImageSetTouchAction(it, true) end},
    {"96 x 48", function(it) UI.WndSetSize(it, 96, 48) end},
    {"灰色", function(it) UI.ImageSetGray(it, true) end},
    {"换色", function(it) UI.ImageSetCanHUE(it, true) UI.ImageSetHUE(it, 200) end},
    {"着色, 半透明", function(it) UI.ImageSetColor(it, 0xFF9696) UI.ImageSetAlpha(it, 150) end},
    {"上半", function(it) UI.ImageSetDrawRect(it, 0, 1, 0, 0.5) end},
    {"镜像, 旋转", function(it) UI.ImageSetTransfrom(it, -7000, 7000, 20) end},
})

Page.heading("四角: 两种坐标", 840, 12)
local box = UI.ImageCreate(frame, "Box", panel, 840, 42)
UI.WndSetSize(box, 400, 120)
addButton(box, "左上", 0, 0)
addButton(box, "右下", 300, 80)
UI.ButtonSetText(UI.Nivra_ButtonCreate(box, "", button, 50, 20), "左下")
UI.ButtonSetText(UI.Nivra_ButtonCreate(box, "", button, 350, 100), "右上")

Page.heading("文字", 30, 180)
row(30, 170, 274, function(x)
    UI.WndSetSize(UI.ImageCreate(frame, "", "90", x, 210), 156, 60)
    local label = UI.CreateStatic(frame, "", 0, x, 210, 156, 60)
    UI.StaticSetText(label, "等级 99")
    return label
end, {
    {"两行", function(it) UI.StaticSetText(it, "第一行\\n第二行") end},
    {"居中, 描边", function(it)
        UI.StaticSetFontCenter(it)
        UI.StaticSetColorEX(it, "#FFFFFF", "#C83C28")
        UI.StaticSetStroke(it, true)
    end},
    {"靠右, 28 号", function(it) UI.StaticSetHAlignment(it, 2) UI.StaticSetFontSize(it, 28) end},
    {"倒计时", function(it) UI.StaticSetFontCenter(it) UI.StaticSetTime(it, 93784, 0, "Gallery.tapped") end},
})
UI.StaticSetText(UI.CreateBMStatic(frame, "", "fonts/itemFont.fnt", 720, 210), "图片字体")
UI.WndSetPostion(UI.LineWordCreate(frame, "", 20, "#7CE07C", "#FFFFFF", "链接", 1, "Gallery.changed", "七"), 720, 250)
local rich = UI.RichStaticCreate(frame, "", 20, "#FFFFFF", 330, 0, 0)
UI.WndSetPostion(rich, 900, 210)
UI.RichStaticSetString(rich, "富文本到了最大的宽度就换行, ")
UI.RichStaticAddString(rich, "也可以在后面接着写。")

Page.heading("按钮", 30, 312)
row(30, 130, 396, function(x) return addButton(frame, "确定", x, 346) end, {
    {"标题颜色", function(it) UI.ButtonSetTextColor(it, "#FFE070", "#FF4040") end},
    {"120 x 30", function(it) UI.ButtonSetSize(it, 120, 30) UI.ButtonSetFontSize(it, 14) end},
    {"禁用", function(it) UI.ButtonSetShowDisable(it, false) end},
    {"闪烁", function(it) UI.ButtonSetShine(it, true) end},
    {"标记", function(it) UI.ButtonAddTipPic(it, "6005200030", 94, 36) UI.ButtonShowTipPic(it, true) end},
    {"可拖动", function(it) UI.ButtonSetCanMoving(it, true) end},
})

Page.heading("数字", 840, 312)
UI.PicNumberSetNumber(UI.PicNumberCreate(frame, "", digits, 0, 840, 350), "+12.5%")
UI.PicNumberSetTime(UI.PicNumberCreate(frame, "", digits, 0, 990, 350), 3661, 0, "Gallery.tapped")
local wheel = UI.SlotMachinerCreate(frame, "", digits, 10, 1190, 336, 0)  -- drawn around its lower left corner
UI.SlotMachinerSetSpeed(wheel, 500)
UI.SlotMachinerSetStartAndEnd(wheel, 0, 7)
UI.SlotMachinerSetCallBack(wheel, "Gallery.changed")
UI.SlotMachinerPlay(wheel)

Page.heading("动画", 30, 434)
UI.AnimNodeCreate(frame, "", "7302200000", 0, 30, 480)
UI.AnimMagicSetGray(UI.AnimNodeCreate(frame, "", "7302200000", 0, 90, 480), true)
UI.Nivra_MapAnimNodeCreate(frame, "", "6005100030", 0, 190, 116, "", 8, 80)
UI.AnimNodePlayMonsterAnim(UI.Nivra_AnimNodeCreate(frame, "", "0", 0, 290, 90), 3001, 0, 0, 4)

Page.heading("动作", 380, 434)
local function thereAndBack(there, back)
    return UI.ACT_ActionForeverCreate(UI.ACT_ActionSequenceCreate(there, back))
end
row(380, 112, 580, function(x) return UI.ImageCreate(frame, "", "6005100030", x, 480) end, {
    {"移动", function(it)
        UI.ACT_RunAction(it, thereAndBack(UI.ACT_EaseSineOutCreate(UI.ACT_ActionMoveByCreate(1, 30, 30)),
                                          UI.ACT_ActionWndMoveToCreate(1, 380, 480, it)))
    end},
    {"缩放并淡出", function(it)
        UI.ACT_RunAction(it, thereAndBack(
            UI.ACT_ActionSpawnCreate(UI.ACT_ActionScaleToCreate(1, 0.4), UI.ACT_ActionFadeOutCreate(1)),
            UI.ACT_ActionSpawnCreate(UI.ACT_ActionScaleToCreate(1, 1), UI.ACT_ActionFadeInCreate(1))))
    end},
    {"旋转", function(it) UI.ACT_RunAction(it, UI.ACT_ActionForeverCreate(UI.ACT_ActionRotateByCreate(2, 360))) end},
})

Page.heading("窗口", 760, 434)
function Basics.openInside()
    local inside = UI.WndCreateWnd(frame, "Inside", panel, 0, 0, 240, 130)
    UI.Nivra_WndSetPostion(inside, 1000, 24)
    Page.text(inside, "窗口里的窗口", 20, 16, 20, "#FFFFFF")
    addButton(inside, "关闭", 70, 70, "QX_UI.WndClose")
end
function Basics.guide()
    UI.FlashMan_GuideNode(160, 0.5, "Gallery.tapped", UI.WndFindWindow(frame, "Frame,打开"))
end
addButton(frame, "打开", 760, 480, "Basics.openInside")
addButton(frame, "引导", 870, 480, "Basics.guide")
Basics.openInside()
