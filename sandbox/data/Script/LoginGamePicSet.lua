-- How the screens of the way in look. Each value is a list; what is left out stays as the client has it.
LoginGamePicSet = {}

-- The points of the window.
local CENTRE, RIGHT, BOTTOM_LEFT, BOTTOM, BOTTOM_RIGHT = 4, 5, 6, 7, 8

local CREAM, GOLD, GREY = "#FFF4BF", "#F0CC82", "#8C96A8"

local function list(...)
    return table.concat({...}, ",")
end

-- On the screen of the roles everything counts from the corner of a hidden picture of 110 x 44.
local function shifted(x, y)
    return list(x + 55, y + 22)
end

local function setAccountScreens()
    local account, password = list(340, 50, 310, 222, 0), list(340, 50, 310, 156, 0)
    local colours = list(CREAM, GREY, CREAM, GREY)
    local agreement = list(0, -238, -290, 24)
    Login_SetLoginUiInfo({
        strBoxPicData = list(6000500001, CENTRE, 0, -60),
        strAccountPicData = account,
        strPassWordPicData = password,
        strEditWordColour = colours,
        strRegisterPicData = list(6000500008, 160, 66),
        strLoginBtnPicData = list(6000500002, 400, 66),
        strFindAccountPicData = list(6012900027, 70, 55),
        strFindAccountPic2Data = list(6000500021, 476, 114),
        strAgreeOffsetData = agreement,
    })
    Login_SetRegisterInfo({
        strFrameInfo = list(6000500020, CENTRE, 0, -60),
        strEditAcountInfo = account,
        strEditPassWordInfo = password,
        strEditWordColour = colours,
        strBtnRandInfo = list(6000500011, 100, 66),
        strBtnRegistInfo = list(6000500014, 280, 66),
        strBtnCloseInfo = list(6000500005, 460, 66),
        strAgreeOffsetData = agreement,
    })
end

local function setRoleScreen()
    local slots = list(200, 340, 200, 215, 200, 90)
    local layout = {
        strManBodyPic = list(3040100000, 3000100000),
        strWomanBodyPic = list(3070100000, 3010100000),
        strRolePos = shifted(-210, 350),

        strRoleFramePic = list(6001600124, RIGHT, shifted(-250, 60)),
        BtnCreateRole = list(6001600001, slots),
        BtnSelectRole = list(6001600004, slots),
        strRoleFrameSelect = list(6001600007, 180, 55),
        BtnJobPic = list(6001600010, 6001600011, 6001600012, 6001600013, 6001600014, 6001600015, 60, 55),
        BtnSelectJobPic = list(6001600020, 6001600021, 6001600022, 6001600023, 6001600024, 6001600025),
        strRoleFrameName = list(26, CREAM, GREY, 122, 74),
        strRoleFrameJob = list(20, GOLD, GREY, 122, 34),
        strRoleFrameLevel = list(20, GOLD, GREY, 200, 34),
        BtnEnterGame = list(6001600030, BOTTOM_RIGHT, shifted(-250, 90)),
        BtnQuitGame = list(6001600033, BOTTOM_LEFT, shifted(110, 50)),
        BtnDeleteRole = list(6001600036, BOTTOM, shifted(-295, 50)),
        BtnRegainRole = list(6001600039, BOTTOM, shifted(-125, 50)),

        CreateUIFrame = list(6000900037, RIGHT, shifted(-250, 0)),
        CreateJobData = list(6000900018, 80, 425, 6000900022, 200, 425, 6000900026, 320, 425),
        CreateSexData = list(6000900030, 125, 270, 6000900040, 275, 270),
        strEditNameSizeData = list(0, 0, 186, 165, 0),
        strEditNameColour = list(CREAM, GREY),
        strRandomNamePicData = list(6000500017, 352, 165),
        strCreateOKPicData = list(6000900001, 200, 68),
        strCreateCancelPicData = list(6000500005, BOTTOM_LEFT, shifted(110, 50)),
        -- Types of equipment: for the warrior, the mage and the taoist, each as a man and as a woman.
        CreateBodyID = list(3006, 3006, 3007, 3007, 3008, 3008),
        CreateWeaponID = list(3001, 3001, 3002, 3002, 3003, 3003),

        strSaveBackCloseBtnInfo = list(6000400084, 516, 540),
        strSaveBackItemNameInfo = list(20, 95, 25, CREAM),
        strSaveBackItemLevelInfo = list(20, 270, 25, GOLD),
    }
    -- The pictures of a figure all have one size, and lie over each other.
    for _, key in ipairs({"EquipHatPos", "EquipBodyPos", "CreateHatPos", "CreateBodyPos"}) do
        layout[key] = list(0, 0, 0, 0)
    end
    for _, key in ipairs({"EquipWeaponPos", "CreateWeaponPos"}) do
        layout[key] = list(0, 0, 1, 0, 0, 1)
    end
    Login_SetSelectRoleUiInfo(layout)
end

local function setExitQuestions()
    local withOneButton, withTwoButtons = 6, 7
    local frame, question = "6002900030", list(24, 1, CREAM, 240, 144, "?")
    local function button(x, caption) return list(6002900031, 22, CREAM, x, 56, caption) end
    Login_SetMessageBoxInfo(withOneButton, {FramePicData = frame, TitleData = question, CancelPicData = button(240, "确 定")})
    Login_SetMessageBoxInfo(withTwoButtons, {FramePicData = frame, TitleData = question, OKPicData = button(140, "确 定"),
                                             CancelPicData = button(340, "取 消")})
end

function LoginGamePicSet.LoadMain()
    setExitQuestions()
    setAccountScreens()
    setRoleScreen()
end
