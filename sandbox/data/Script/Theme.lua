-- The game's one look: colours, and the pictures that sandbox/art/windows.py draws.
Theme = {}

Theme.color = {
    text = "#F3EAD5", title = "#FFF4BF", gold = "#E8BE6E", dim = "#9AA8B8",
    good = "#8FE0A8", bad = "#FF8A7A", magic = "#8FC0FF", shadow = "#111122",
}

local function picture(number)
    return string.format("60060%05d", number)
end

-- Grounds of nine pieces, which take any size.
Theme.ground = {}
for index, name in ipairs {"window", "well", "row", "chosen", "glass", "none", "band"} do
    Theme.ground[name] = "9" .. picture((index - 1) * 10)
end

-- Buttons are drawn in several widths, so that their corners stay round.
local buttonWidths = {60, 100, 140, 200, 280}
local buttonStyles = {plain = 0, danger = 1, quiet = 2}
Theme.buttonHeight = 48

function Theme.button(style, width)
    local nearest = 1
    for index, drawn in ipairs(buttonWidths) do
        if math.abs(drawn - width) < math.abs(buttonWidths[nearest] - width) then nearest = index end
    end
    return picture(100 + (buttonStyles[style] * #buttonWidths + nearest - 1) * 3)
end

Theme.close = picture(200)
Theme.switch = {[false] = picture(203), [true] = picture(204)}
Theme.redPoint = picture(205)
Theme.shade = picture(206)
Theme.bar = {life = picture(210), magic = picture(211), experience = picture(212), friend = picture(213)}
Theme.miniMap = picture(240)

-- By class and sex, 0 to 5, as the client numbers them.
function Theme.portrait(roleType)
    return picture(220 + tonumber(roleType))
end

-- These are drawn by sandbox/art/skill_bar.py. `scale` is that of the animations.
local function skillButton(first, scale)
    local function part(number) return string.format("60070%05d", first + number) end
    return {back = part(0), sweep = part(1), rim = part(2), on = part(3), empty = part(4), pressed = part(5), scale = scale}
end
Theme.skillButton, Theme.attackButton = skillButton(1, 1), skillButton(11, 1.6)
Theme.skillDigits = {coolDown = "6007000100", count = "6001500096"}
Theme.skillAnimations = {ready = "6007000200", pressed = "6007000210", on = "6007000220"}

-- Round buttons, 64 across.
Theme.icons = {}
for index, name in ipairs {"role", "bag", "skills", "horse", "fight", "settings", "team", "friends", "guild", "mail",
                           "market", "mall", "rank", "stall", "menu", "target", "pick", "chat", "bell"} do
    Theme.icons[name] = picture(300 + (index - 1) * 3)
end

Theme.classNames = {"战士", "法师", "道士"}
