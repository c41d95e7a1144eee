// Windows that scripts build: their handles, timers and events, and that nothing stays when they close.
#include "lua/event_manage.h"
#include "net/client_state.h"
#include "support/scripts.h"

// Each test starts with an open world. Scripts answer through say(), and heard() returns what was
// said since the last call, joined by spaces, and empties it; value() evaluates a Lua expression
// and gives its result as text.
class Windows : public Scripts {
protected:
    Windows() { openWorld(); }

    // A window with one frame, whose script says what happens to it.
    void open(const std::string& name) {
        // The table is global under the window's own name, so timers and events can reach it as
        // 'W.tick' or 'V.tick'. The local W lets the same function bodies serve whatever name was
        // passed.
        data.write(
            "Script/" + name + ".lua",
            name + " = {} local W = " + name +
                " function W.main(a, b) say(a .. b) "
                "W.frame = QX_UI.Nivra_WndCreateWnd(AttachPartent, 'Frame', '90', 40, 30, 200, 100) end "
                "function W.close() QX_UI.WndClose(W.frame) end "
                "function W.tick(id, node, calls) say(id .. ':' .. calls) end ");
        // The two arguments reach main, which says them joined, so each open() leaves "ab" to be
        // heard. Tests that compare later output call heard() first to drop it.
        run("LoadLuaFileForce('" + name + "', 'a', 'b')");
    }
    int frameOf(const std::string& name) { return std::stoi(value(name + ".frame")); }
    // This moves only the world's clock; stage.frame() is a separate step. A quarter of a second
    // is exact in binary, so four ticks make exactly one second with no rounding.
    void ticks(int count, float seconds = 0.25f) {
        while (count-- > 0) World::getInstance().update(seconds);
    }
    // Counts the scene's direct children that are layers, so a window that has been told to close
    // still counts until it has left the scene.
    size_t windowsShown() {
        return std::ranges::count_if(stage.scene->getChildren(),
                                     [](const auto& child) { return dynamic_cast<QXLayer*>(child.get()); });
    }
};

TEST_F(Windows, TheSandboxNoticeClosesByTimeAndByEventAndLeavesNothing) {
    // The second round also proves that the first left nothing behind that would keep the notice
    // from opening again.
    for (const bool byEvent : {false, true}) {
        run("LoadLuaFileForce('QXNotice', 'Hello', '1')");
        EXPECT_EQ(value("QXNotice.text"), "Hello");
        const int frame = std::stoi(value("QXNotice.frame"));
        QXLayer* window = lua.GetUsedLayer("QXNotice");
        ASSERT_TRUE(window);
        const int handle = window->getThisHandleID();
        EXPECT_TRUE(window->isVisible());
        EXPECT_EQ(lua.GetNode("QXNotice", "Frame"), lua.GetNodeHandleID(frame));
        EXPECT_EQ(lua.GetNode("", "Frame"), lua.GetNodeHandleID(frame));

        stage.frame();
        // Four ticks come to exactly 1 s and the notice must still be there. Without the event it
        // is the fifth tick, at 1.25 s, that closes it.
        ticks(4);
        EXPECT_EQ(windowsShown(), 1u);
        if (byEvent) {
            raiseLuaEvent(LuaEvent::UPDATE_MAPINFO, "");
        } else {
            ticks(1);
        }
        stage.frame();
        EXPECT_EQ(windowsShown(), 0u);
        EXPECT_EQ(lua.GetUsedLayer("QXNotice"), nullptr);
        EXPECT_EQ(lua.GetNode("", "Frame"), nullptr);
        for (int gone : {frame, handle}) EXPECT_EQ(lua.GetNodeHandleID(gone), nullptr);
        // With the window gone, a listener left behind would now run against dead handles and
        // could leave a script error.
        raiseLuaEvent(LuaEvent::UPDATE_MAPINFO, "");
        EXPECT_EQ(script.getLastError(), "");
    }
}

TEST_F(Windows, HandlesOfTheDeadAndOfOthersDoNothing) {
    open("W");
    EXPECT_EQ(heard(), "ab");
    const std::string handle = value("W.frame");
    run("W.close()");
    stage.frame();
    // These are pieces of Lua source, pasted into the calls below: the handle of a closed window,
    // then numbers that belong to nothing, one too large for an int, a NaN, and values that are no
    // numbers at all.
    const std::string handles[] = {handle, "0", "-1", "123", "1e99", "0/0", "nil", "{}", "'x'"};
    for (const std::string& wrong : handles) {
        EXPECT_EQ(value("QX_UI.WndAddTimer(" + wrong + ", 1, 0, 'say')"), "0") << wrong;
        EXPECT_EQ(value("QX_UI.WndDelTimer(" + wrong + ", 1)"), "false") << wrong;
        run("QX_UI.WndClose(" + wrong + ") QX_UI.WndDelAllTimer(" + wrong + ") QX_SYS.P_EventListener(" +
            wrong + ", 'E', 'say')");
    }
    EXPECT_EQ(lua.find<engine::Node>(0), nullptr);

    open("V");
    const int frame = frameOf("V");
    EXPECT_EQ(lua.find<engine::Node>(frame), lua.GetNodeHandleID(frame));
    // find() goes by the type asked for. A node's handle gives no action, but asked for a layer it
    // gives the window around the node, while cast() looks at the node alone and gives null.
    EXPECT_EQ(lua.find<engine::Action>(frame), nullptr);
    EXPECT_EQ(lua.find<QXLayer>(frame), lua.GetUsedLayer("V")) << "the window in which the widget lies";
    EXPECT_EQ(lua.cast<QXLayer>(lua.GetNodeHandleID(frame)), nullptr);
    World::getInstance().close();
    EXPECT_EQ(lua.GetNodeHandleID(frame), nullptr);
}

TEST_F(Windows, AWindowMayCloseItselfWhereverItIsCalled) {
    // The window is closed from inside a timer, from inside an event, straight from a script and
    // from inside its own click. The steps after that still run, so they also meet a window that
    // is already gone.
    const char* const ways[] = {"QX_UI.WndAddTimerBrief(W.frame, 0, 'W.close')",
                                "QX_SYS.P_EventListener(W.frame, 'E', 'W.close')", "W.close()",
                                "W.tap = W.close"};
    for (const char* way : ways) {
        open("W");
        // The click is set by name before W.tap exists. Only the last way fills it in, so the name
        // has to be looked up when the tap comes.
        lua.GetUsedLayer("W")->SetLayerLClickEvent("W.tap");
        run(way);
        stage.frame();
        stage.tap(100, 80);
        ticks(2);
        raiseLuaEvent("E", "");
        stage.frame();
        EXPECT_EQ(windowsShown(), 0u) << way;
        run("W.tap = nil");
    }
    EXPECT_EQ(script.getLastError(), "");
}

// Its function opens the window again, as often as it is asked to close.
TEST_F(Windows, TheCloseFunctionIsCalledWhileTheGameServerIsThere) {
    run("function closed() say('closed') LoadLuaFileForce('W', '', '') end");
    auto closing = [&] {
        open("W");
        run("QX_UI.WndSetCloseLua(W.frame, 'closed')");
        // Drops the "ab" from opening, so that only what closing causes is returned.
        heard();
        run("W.close()");
        stage.frame();
        return heard();
    };
    EXPECT_EQ(closing(), "");
    ASSERT_TRUE(connect(server));
    EXPECT_EQ(closing(), "") << "the login server is no game";
    ClientState::getInstance().setLinkState(LinkState::mapServer);
    // The space at the end comes from the reopened window: its main says an empty text after
    // "closed", and heard() joins the two.
    EXPECT_EQ(closing(), "closed ");
    EXPECT_EQ(windowsShown(), 1u);
    World::getInstance().close();
    stage.frame();
    EXPECT_EQ(windowsShown(), 0u);
}

TEST_F(Windows, ANewWindowReplacesTheOneOfItsName) {
    open("W");
    const int first = lua.GetUsedLayerID("W");
    const int frame = frameOf("W");
    run("LoadLuaFileForce('W', 'c', 'd')");
    // The exact numbers need the count to start at 101 in this test. The replacement takes 102 and
    // does not reuse the number just given up.
    EXPECT_EQ(first, 101);
    EXPECT_EQ(lua.GetUsedLayerID("W"), 102);
    EXPECT_EQ(lua.GetUsedLayerWithID(first), nullptr);
    EXPECT_NE(frameOf("W"), frame);
    run("LoadLuaFileForce('UIExample', 'c', 'd') LoadLuaFileForce('', 'c', 'd', 'W')");
    stage.frame();
    EXPECT_EQ(windowsShown(), 1u);
    EXPECT_EQ(lua.GetNodeHandleID(frame), nullptr);
}

TEST_F(Windows, TimersFireOnceAFrameAndEndAsAsked) {
    open("W");
    heard();
    // The arguments are the handle, the timer's number, the interval in seconds and the function's
    // name. The result is 1 when the timer was added and 0 when it was refused.
    EXPECT_EQ(value("QX_UI.WndAddTimer(W.frame, 5, 1, 'W.tick')"), "1");
    EXPECT_EQ(value("QX_UI.WndAddTimer(W.frame, 5, 2, 'other')"), "0") << "this number is taken";
    // The last argument limits the calls: with 2, four ticks give "6:1 6:2" and no third call.
    EXPECT_EQ(value("QX_UI.WndAddTimerEX(W.frame, 6, 0, 'W.tick', 77, 2)"), "1");
    EXPECT_EQ(value("QX_UI.WndAddTimerBrief(W.frame, 1, '')"), "0");
    ticks(4);
    EXPECT_EQ(heard(), "6:1 6:2");
    // Timer 5 was silent at 1.0 s, which is not more than its interval. It is first called on the
    // fifth tick, at 1.25 s, and again by the tenth, at 2.5 s.
    ticks(6);
    EXPECT_EQ(heard(), "5:1 5:2") << "each time after slightly more than the interval";
    ticks(1, 100);
    EXPECT_EQ(heard(), "5:3") << "a long frame is one call";

    // A brief timer is given no number, so stop() has to remove itself by its function's name. It
    // was added before timer 7 and deletes that one before its first call, all while the timers
    // are being run.
    run("function stop() say('stop') QX_UI.WndDelTimer(W.frame, 7) QX_UI.WndDelTimerWithLua(W.frame, 'stop') "
        "QX_UI.WndAddTimer(W.frame, 8, 0, 'W.tick') end "
        "QX_UI.WndDelAllTimer(W.frame) QX_UI.WndAddTimerBrief(W.frame, 0, 'stop') "
        "QX_UI.WndAddTimer(W.frame, 7, 0, 'W.tick')");
    ticks(1);
    EXPECT_EQ(heard(), "stop") << "one stops another, and itself; a new one waits for the next frame";
    ticks(1);
    EXPECT_EQ(heard(), "8:1");
    run("QX_UI.WndAddTimer(W.frame, 9, 0, 'W.tick') W.close()");
    for (int i = 0; i < 20; ++i) {  // until one lies where the last one was in memory
        open("W");
        heard();
        // A timer inherited from the window before would show here as a refused number, or below
        // as a count that does not begin at 1.
        EXPECT_EQ(value("QX_UI.WndAddTimer(W.frame, 9, 0, 'W.tick')"), "1");
        ticks(1);
        EXPECT_EQ(heard(), "9:1") << "the last one's timer has ended with it";
        stage.frame();
        run("W.close()");
    }
}

TEST_F(Windows, TouchesInsideAreTheWindowsAndThoseOutsideCloseIt) {
    run("function inside(h) say('inside') end function outside(h) say('outside') end");
    auto taps = [&](auto prepare) {
        open("W");
        heard();
        QXLayer& window = *lua.GetUsedLayer("W");
        window.SetLayerLClickEvent("inside");
        prepare(window);
        stage.frame();
        stage.tap(100, 80);
        stage.tap(10, 10);
        // Read before the script closes the window, so it tells what the two taps alone have done.
        const bool isOpen = lua.GetUsedLayer("W") != nullptr;
        run("W.close()");
        stage.frame();
        return heard() + (isOpen ? " open" : " closed");
    };
    // The frame covers 100, 80 but not 10, 10. By default the first tap goes to the click function
    // and the second closes the window; an outside function is called as well and does not prevent
    // the closing.
    EXPECT_EQ(taps([](QXLayer&) {}), "inside closed");
    EXPECT_EQ(taps([](QXLayer& window) { window.SetTouchOutsideClose(false); }), "inside open");
    EXPECT_EQ(taps([](QXLayer& window) { window.SetLayerLClickOutEvent("outside"); }),
              "inside outside closed");
    EXPECT_EQ(taps([](QXLayer& window) { window.SetDepriveAllTouch(true); }), "inside open");
    // Neither tap is taken by the window, so nothing is heard and the result begins with the
    // space.
    EXPECT_EQ(taps([](QXLayer& window) { window.SetTouchThrough(true); }), " open");
}

TEST_F(Windows, TheOpenAndCloseAnimationsTakeTheirTime) {
    open("W");
    // The reference is good only while the window lives, so it is not used after the second close.
    QXLayer& window = *lua.GetUsedLayer("W");
    window.SetOpenFlash(true);
    window.FlashOpen();
    EXPECT_EQ(window.getMainFrame()->getScale(), 0.25f);
    // This close comes while the opening still plays and has no effect: the window is still there
    // three frames later, and a second close is needed.
    run("W.close()");
    stage.frames(3, 0.0625f);
    EXPECT_EQ(window.getMainFrame()->getScale(), 1);
    EXPECT_FALSE(window.IsPlayFlash());
    run("W.close()");
    // Closing is animated too: after one frame of 0.0625 s the window is still in the scene, and
    // after three it has gone.
    stage.frame(0.0625f);
    EXPECT_EQ(windowsShown(), 1u);
    stage.frames(2, 0.0625f);
    EXPECT_EQ(windowsShown(), 0u);
}
