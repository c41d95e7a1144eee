-- Sound, what is shown on the map, and the ways out of the game.
QXSettings = {}

local SYS = QX_SYS

-- Numbers of the role's settings.
local switches = {{"玩家名字", 0}, {"怪物名字", 84}, {"帮会名字", 11}, {"所有掉落物名字", 36}, {"隐藏其他玩家", 91},
                  {"隐藏称号", 22}}

-- The functions named "Mute" say whether it is heard.
local function addSound(well, y, caption, isHeard, setHeard, volume, setVolume)
    Kit.switch(well, 20, y + 2, 150, caption, isHeard() == 1, function(isOn) setHeard(isOn and 1 or 0) end)
    Kit.label(well, 346, y + 22, "音量")
    Kit.stepper(well, 430, y, volume(), {min = 0, max = 100, step = 10}, setVolume)
end

-- A switch of the role's settings, which the client saves.
function QXSettings.addSwitch(parent, x, y, width, caption, number)
    Kit.switch(parent, x, y, width, caption, SYS.Auto_GetGameFuc(number) == 1, function(isOn)
        SYS.Auto_SetGameFuc(number, isOn and 1 or 0)
    end)
end

function QXSettings.main()
    local window = Kit.window("QXSettings", "设置", 680, 540)
    local frame = window.frame
    local sound = Kit.panel(frame, Kit.margin, Kit.top, 640, 128)
    addSound(sound, 14, "音乐", SYS.SYS_GetMusicMute, SYS.SYS_SetMusicMute, SYS.SYS_GetMusicValue, SYS.SYS_SetMusicValue)
    addSound(sound, 70, "音效", SYS.SYS_GetSoundMute, SYS.SYS_SetSoundMute, SYS.SYS_GetSoundValue, SYS.SYS_SetSoundValue)

    local shown = Kit.panel(frame, Kit.margin, 206, 640, 172)
    for index, switch in ipairs(switches) do
        QXSettings.addSwitch(shown, 20 + (index - 1) % 2 * 326, 14 + math.floor((index - 1) / 2) * 52, 274, unpack(switch))
    end
    Kit.text(frame, 28, 392, 624, "键盘：空格攻击　1-4 技能　Q W 药品　E 拾取　X 换目标　Z 挂机　R 骑马</n>" ..
             "C 角色　B 背包　K 技能　M 地图　Y 聊天　T 队伍　F 好友　G 帮会　L 邮件", {size = 17, color = Theme.color.dim})
    Kit.button(frame, 120, 468, 200, "切换角色", SYS.SYS_BackToLogin, {style = "quiet"})
    Kit.button(frame, 360, 468, 200, "退出游戏", SYS.SYS_ExitGame, {style = "danger"})
end
