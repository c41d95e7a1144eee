// Every name of QX_UI, as the table holds them at run time, with all that a script may hand it for a widget.
#include "support/scripts.h"
#include "widgets/pictures/picture_sizes.h"

namespace {

// Lua helpers, kept global so that later run() calls find them. In makeWidgets a creator that the
// table lacks gives nil, so that widget is simply absent. show() turns results into comparable
// text and writes large numbers as "handle", so that two new handles count as equal. tryNoWidget
// compares full answers with the call without arguments and also reports functions with several
// results. tryWidgets compares result types alone and passes the widget before as a second
// argument. Both speak up just for a deviation, so silence means success.
constexpr const char* walk = R"lua(
    UI = QX_UI
    local picture, frame9 = "6005200010", "96000100064"

    -- A new window with a widget of every kind that scripts can make.
    function makeWidgets()
        UI.WndCloseName("W")
        LoadLuaFileForce("W", "", "")
        local f = UI.Nivra_WndCreateWnd(AttachPartent, "Frame", "90", 0, 0, 320, 240)
        local function make(name, ...) return UI[name] and UI[name](f, name, ...) end
        local w = {
            frame = f, window = UI.WndGetParentM(f), inside = make("WndCreateWnd", "90"),
            picture = make("ImageCreate", picture), lost = make("ImageCreate", "6999900001"),
            nine = make("Nivra_ImageCreate", frame9), number = make("PicNumberCreate", "6005100000"),
            wheel = make("SlotMachinerCreate", "6005100000", 3), label = make("CreateStatic"),
            bitmap = make("CreateBMStatic", "fonts/itemFont.fnt"), link = make("LineWordCreate"),
            rich = make("RichStaticCreate"), button = make("ButtonCreate", picture),
            animation = make("AnimNodeCreate", "7302200000"), check = make("CheckBoxCreate", picture),
            group = make("RadioBtnCreate"), view = make("ScrollViewCreate", 0, 0, 99, 99),
            pages = make("PageViewCreate", 0, 0, 99, 99), slot = make("ItemCtrlCreate", "", 0, 0, 60, 60),
            edit = make("EditCreate", 0, 0, 99, 30), menu = make("MenuCreate", frame9, 1),
            tabs = make("TabCreate", frame9, 99, 99), slider = make("SliderCreate", "6005100020"),
            bar = make("ProgressCreate", picture, picture, 1, 99, 9),
            lines = make("ProgressMultiHpCreate", picture, 1, 10, 3, 1, picture),
            list = make("ListBoxCreate", 0, 0, 99, 99), tree = make("TreeCreate", 0, 0, 99, 99),
            ticker = make("BoardUI_CreateHoriMsg", 99, 20, picture), board = make("BoardUI_CreateVerMsg", 99, 99, 0, 2),
            chat = make("BoardUI_CreateMainChat", 99, 99, 2), flash = make("BoardUI_CreateFlashMsg", picture),
            skillSlot = make("SkillCtrlCreate", picture, picture, picture),
            skill = make("SkillBtnCreate", picture, picture, picture, picture, picture),
            turntable = make("TurntableCreate", 99, 99, 90, 1), clip = make("ClippingCreate"),
            shape = make("PicClippingCreate", picture), miniMap = make("Map_MiniMapCreate", picture),
            map = make("Map_MapNodeCreate", 1001, 99, 99), bigMap = make("Map_BigMapCreate", 99, 99),
        }
        w.radio, w.entry = UI.RadioBtnAdd(w.group, "a", picture), UI.MenuAddItem(w.menu, "a", 1, "a", picture)
        w.page, w.tab = UI.PageViewAddPage(w.pages, "a", picture), UI.TabAddOnePage(w.tabs, "a", picture, "a")
        w.row, w.header = UI.ListAddNewItem(w.list, "1"), UI.TreeCreateMenu(w.tree, picture, "a", 1)
        w.leaf = UI.TreeAddNewItem(w.tree, 1, "1")
        return w
    end

    function show(...)
        if select("#", ...) ~= 1 then return select("#", ...) .. " results" end
        local value = ...
        if type(value) == "string" then return "'" .. value .. "'" end
        if type(value) == "number" and value > 9999999 then return "handle" end
        if type(value) ~= "table" then return tostring(value) end
        local fields = {}
        for key, field in pairs(value) do fields[#fields + 1] = key .. "=" .. show(field) end
        table.sort(fields)
        return "{" .. table.concat(fields, " ") .. "}"
    end

    names = {}
    for name in pairs(UI) do names[#names + 1] = name end
    table.sort(names)

    -- Says the name when it answers these handles otherwise than no argument at all.
    function tryNoWidget(name, gone)
        local usual = show(UI[name]())
        if usual:find("^[2-9] results") then say(name) end
        for _, handle in ipairs{gone, name:find('^ACT_') and 0 or UI.ACT_ActionShowCreate(), 0, -1, 12345678, 1e99, 0 / 0, "x", {}} do
            if show(UI[name](handle)) ~= usual then return say(name .. "(" .. tostring(handle) .. ")") end
        end
    end

    -- Says the name when some widget makes it answer with another type.
    function tryWidgets(name, widgets)
        local call, other = UI[name], widgets.picture
        local usual = call()
        for kind, handle in pairs(widgets) do
            local results = {call(handle), call(handle, 1, picture, 1, 1, 1, 1), (call(handle, other))}
            other = handle
            for _, result in pairs(results) do
                if usual ~= nil and type(result) ~= type(usual) then return say(name .. "(" .. kind .. ")") end
            end
        end
    end
)lua";

// Gives each test an open world, the Lua helpers above and the sorted list of function names.
class AllUiFunctions : public Scripts {
protected:
    AllUiFunctions() {
        widgets::readPictureSizes(sourceFolder() + "/sandbox/web/update/picinfo.txt");
        openWorld();
        // makeWidgets loads this script by name, so it has to exist before a test calls it. Its
        // main does nothing, because the helper builds the window itself.
        data.write("Script/W.lua", "W = {main = function() end}");
        // Collects the names at once from the live table, so the functions must be registered by
        // now.
        run(walk);
    }
    int countNames() { return std::stoi(value("#names")); }
};

TEST_F(AllUiFunctions, TakeWhatIsNoWidgetAsNothing) {
    // A handle that was valid once is the hardest case: it looks right, but its picture went with
    // the window.
    run("gone = makeWidgets().picture UI.WndCloseName('W')");
    stage.frame();
    // Stops here if the picture still lives, since the checks below would then prove nothing about
    // dead handles.
    ASSERT_EQ(value("UI.IsTextureExists(gone)"), "false");
    EXPECT_EQ(countNames(), 630)
        << "A new function is counted here; a new widget belongs into makeWidgets too";
    // Besides the dead handle each function gets an action, zero, negative, unknown, huge and
    // not-a-number values, a string and a table. Functions for actions get 0 in place of the
    // action, which they would rightly accept.
    run("for _, name in ipairs(names) do tryNoWidget(name, gone) end");
    EXPECT_EQ(heard(), "");

    // The loop above shows merely that bad handles and no argument are answered alike. This table
    // fixes what that answer is, grouped by the text that show() makes of it. "0 results" means
    // that nothing was returned at all, which Lua tells apart from nil.
    const std::pair<const char*, const char*> answers[] = {
        {"0",
         "WndCreateWnd Nivra_WndCreateWnd WndAddBackFrame ImageCreate PicNumberCreate SlotMachinerCreate "
         "CreateStatic CreateBMStatic LineWordCreate RichStaticCreate ButtonCreate AnimNodeCreate "
         "MapAnimNodeCreate FlashMan_GuideNode ACT_ActionWndMoveToCreate ACT_ActionSequenceCreate "
         "ACT_EaseSineInCreate ACT_ActionForeverCreate WndAddTimer WndAddTimerEX WndAddTimerBrief "
         "ImageGetImageID ImageSetImageID ImageGetColor ImageGetAlpha StaticSetText ButtonGetCheckPoint "
         "WndGetChildCount WndGetChild WndFindWindow WndGetParentM WndPtInWindowM WndGetMagicUI WndClick "
         "WndGetMainFrame AnimNodeGetColor AnimIsAnimPic WndGetZorder WndGetParam WndGetRotation "
         "WndGetCanRevMsg WndSetText"},
        {"-1", "WndFlagMask P_ItemCtrlGetConType"},
        {"false",
         "WndDelTimer WndDelTimerWithNode WndDelTimerWithLua WndDelTimerWithEX ImageGetGray "
         "ButtonGetShowDisable ButtonGetShine WndIsLive WndIsLiveName WndGetDepriveAllTouch "
         "AnimMagicGetGray WndGetVisible WndIsPointInFrame WndIsTouchInFrame IsTextureExists"},
        {"''", "StaticGetText RichStaticGetString ButtonGetText WndGetText"},
        {"'0'", "ImageGetParam WndGetParamString WndGetString"},
        {"{PosX=0 PosY=0}",
         "WndGetPostion Nivra_WndGetPostion WndGetTouchPosM Nivra_WndGetTouchPosM FlashMan_GuideGetNodePos"},
        {"{height=0 width=0}", "WndGetSize"},
        {"{ItemID='0' ItemTypeID=0 Type=0}", "LineWordGetItemData"},
        {"0 results",
         "WndGetWorldPostion WndClose WndCloseName WndDelAllTimer ButtonSetUseTypeItem ACT_RunAction"},
    };
    for (const auto& [answer, names] : answers) {
        std::istringstream list(names);
        // Names are split at blanks, so each part of a joined literal but the last has to end with
        // one, or two names would run together.
        for (std::string name; list >> name;) EXPECT_EQ(value("show(UI." + name + "(gone))"), answer) << name;
    }
}

// Some functions remove widgets, so each gets new ones.
TEST_F(AllUiFunctions, BearEveryKindOfWidget) {
    run("widgets = makeWidgets() for kind, handle in pairs(widgets) do if handle == 0 then say(kind) end "
        "end");
    // A kind that can't be made would be tested as handle 0 below and pass unnoticed.
    ASSERT_EQ(heard(), "") << "can't be made";
    // Counts from 1, as Lua lists do.
    for (int i = 1, count = countNames(); i <= count; ++i) {
        const std::string name = value("names[" + std::to_string(i) + "]");
        // A prefixed name is skipped when the table also holds it without the prefix, because that
        // one gets its own turn.
        if (name.starts_with("P_") && value("UI." + name.substr(2) + " ~= nil") == "true") continue;
        // makeWidgets closes the window of the round before, so nothing that a function changed or
        // removed reaches the next one.
        run("tryWidgets('" + name + "', makeWidgets())");
        EXPECT_EQ(heard(), "");
        // Lets layout, actions and removals that the calls have queued run while their cause is
        // still known.
        stage.frame();
    }
}

// Clearing takes the children that many widgets rely on but leaves the handle valid, so the
// functions find a widget without its inner parts.
TEST_F(AllUiFunctions, BearWidgetsThatWereEmptied) {
    // Frame and window are taken out of the table first, since clearing them would remove all the
    // others instead of emptying them.
    run("widgets = makeWidgets() widgets.frame, widgets.window = nil "
        "for _, handle in pairs(widgets) do UI.WndClear(handle) end");
    stage.frame();
    // One set of widgets serves all names here, so that each function meets them in the state the
    // earlier ones left. WndClose is left out because it would take the whole window away.
    run("for _, name in ipairs(names) do if name ~= 'WndClose' then tryWidgets(name, widgets) end end");
    EXPECT_EQ(heard(), "");
    // Whatever the calls have left for later must also run without the missing parts.
    stage.frames(2);
}

}  // namespace
