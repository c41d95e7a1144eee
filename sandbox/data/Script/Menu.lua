-- What the main screen's menu offers. An entry opens and closes its `window`.
-- Those that are `pinned` are always seen. `marks` are the numbers of UPDATE_RED_POINT_TIP that light its red point.
Menu = {}

Menu.entries = {
    {icon = "role", caption = "角色", window = "QXRole", pinned = true},
    {icon = "bag", caption = "背包", window = "QXBag", pinned = true},
    {icon = "skills", caption = "技能", window = "QXSkills"},
    {icon = "horse", caption = "坐骑", window = "QXHorse"},
    {icon = "fight", caption = "挂机设置", window = "QXAutoPlay"},
    {icon = "team", caption = "队伍", window = "QXTeam", marks = {6}},
    {icon = "friends", caption = "好友", window = "QXFriends", marks = {8}},
    {icon = "guild", caption = "帮会", window = "QXGuild", marks = {2, 11}},
    {icon = "mail", caption = "邮件", window = "QXMail", marks = {9}},
    {icon = "market", caption = "寄售", window = "QXMarket"},
    {icon = "mall", caption = "商城", window = "QXMall"},
    {icon = "stall", caption = "摆摊", window = "QXStall"},
    {icon = "rank", caption = "排行", window = "QXRank"},
    {icon = "settings", caption = "设置", window = "QXSettings"},
}

-- Windows that are opened with the main screen and stay, after its own: for what must hear events all the time.
Menu.residents = {"QXTeamFrames", "QXHerald", "QXTip"}
