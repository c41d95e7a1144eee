// A Java activity loads the library; then each calls the other.
#include "android/java_bridge.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>
#include <thread>

#include "base/device_id.h"
#include "base/settings.h"
#include "base/text.h"
#include "engine/application.h"
#include "engine/files.h"
#include "engine/java.h"
#include "support/java_machine.h"

namespace {

// Notes every call with its arguments. Each answer is what the game relies on.
const char* source = R"(
package org.client;

public class AppActivity {
    static String calls = "";
    static void note(Object... call) { calls += java.util.Arrays.toString(call); }
    static String takeCalls() { String taken = calls; calls = ""; return taken; }
    static void load(String library) { System.load(library); }

    native void onKeyback(String text);
    native void onSaveOaid(String oaid);
    void pressBack() { onKeyback("back"); }
    void tellOaid(String oaid) { onSaveOaid(oaid); }

    void ToWebUrl(String address) { note("ToWebUrl", address); }
    void CopyToClipboard(String text) { note("CopyToClipboard", text); }
    String GetFrClipboard() { return "copied 名😀"; }
    float GetBatteryPercent() { return 0.25f; }
    String GetSignalStrength() { return "2|3|"; }
    static void testCrash() { note("testCrash"); throw new IllegalStateException("on purpose"); }
    static void weixinPay(String json) { note("weixinPay", json); }
    static void weixinH5pay(String json, int amount, String goods) { note("weixinH5pay", json, amount, goods); }
    static void doAliPay(String order, String json) { note("doAliPay", order, json); }
    static void shareUrl(String url, String title, String text, int scene) { note("shareUrl", url, title, text, scene); }
    static void joinQQGroup(String key) { note("joinQQGroup", key); }
    static void QQCustomerService(String text) { note("QQCustomerService", text); }
    static boolean isAppNewVersion(String installed, String offered) { return installed.compareTo(offered) < 0; }
    static void updateversion(String path) { note("updateversion", path); }
    static String GetCurVersion() { return "2.0.5"; }
    static void agreeVerifyPermissions() { note("agreeVerifyPermissions"); }
    static void umengInitSdk() { note("umengInitSdk"); }
    static void umengRegist(String text) { note("umengRegist", text); }
    static void umengLogin(String account) { note("umengLogin", account); }
    static void umengCreateRole(String name) { note("umengCreateRole", name); }
    static void umengPrePay(String text) { note("umengPrePay", text); }
    static void umengRecharge(String json) { note("umengRecharge", json); }
    static void updateTips(String text) { note("updateTips", text); }
    static void saveImage(String path, String name, String json) { note("saveImage", path, name, json); }
    static void verifyStoragePermissions() { note("verifyStoragePermissions"); }
    static String getUUID() { return "device"; }
}
)";

// The name as JNI wants it, with slashes where the Java source has dots.
constexpr const char* activityClass = "org/client/AppActivity";

// A call from the game's side, and the text that note has gathered once it is done.
// Arrays.toString gives "[name, argument, ...]", and an empty text means that nothing reached
// Java.
struct Call {
    std::function<void()> call;
    std::string arrived;
};
// The second entry passes a null address, which must end before Java. The one for testCrash throws
// in Java after its note, and the entries after it can work only if that exception has been
// cleared. Several texts hold characters outside ASCII, to test the conversion both ways.
const Call calls[] = {
    {[] { AndroidAppWebPay::GetInstance()->android_WebPayToUrl("http://pay/?a=1"); },
     "[ToWebUrl, http://pay/?a=1]"},
    {[] { AndroidAppWebPay::GetInstance()->android_WebPayToUrl(nullptr); }, ""},
    {[] { android_copyToClipboard("名😀"); }, "[CopyToClipboard, 名😀]"},
    {[] { testCrash(); }, "[testCrash]"},
    {[] { android_wenxinPay("{}"); }, "[weixinPay, {}]"},
    {[] { android_wenxinH5pay("{}", 30, "300元宝"); }, "[weixinH5pay, {}, 30, 300元宝]"},
    {[] { android_aliPay("order", "{}"); }, "[doAliPay, order, {}]"},
    {[] { android_wenxinShareUrl("url", "title", "text", 1); }, "[shareUrl, url, title, text, 1]"},
    {[] { android_joinQQGroup("key"); }, "[joinQQGroup, key]"},
    {[] { android_QQCustomerService("8"); }, "[QQCustomerService, 8]"},
    {[] { upGradeVersion("/a.apk"); }, "[updateversion, /a.apk]"},
    {[] { android_Permissions(); }, "[agreeVerifyPermissions]"},
    {[] { android_umengInit(); }, "[umengInitSdk]"},
    {[] { android_umengRegist("a"); }, "[umengRegist, a]"},
    {[] { android_umengLogin("a"); }, "[umengLogin, a]"},
    {[] { android_umengCreateRole("名"); }, "[umengCreateRole, 名]"},
    {[] { android_umengPrePay("a"); }, "[umengPrePay, a]"},
    {[] { android_umengRecharge("{}"); }, "[umengRecharge, {}]"},
    {[] { android_updateTips("a"); }, "[updateTips, a]"},
    {[] { android_saveImage("/a/b.png", "b.png", "{}"); }, "[saveImage, /a/b.png, b.png, {}]"},
    {[] { android_verifyStoragePermissions(); }, "[verifyStoragePermissions]"},
};

// Serves both tests in which Java can't answer. The calls without a result merely have to return,
// so their expected texts aren't looked at here. Those with a result must give the values below.
void expectDefaults() {
    for (const Call& each : calls) each.call();
    EXPECT_EQ(android_getFrClipboard(), "");
    // Without an answer the battery counts as full.
    EXPECT_EQ(android_getBatteryPercent(), 1);
    EXPECT_EQ(android_getSignalStrength(), "");
    EXPECT_EQ(getCurVersion(), "");
    // Without an answer no version counts as newer, not even "9".
    EXPECT_FALSE(isAppNewVersion("9"));
    // The prefix is added on the game's side, so it remains when the id is empty. With the
    // activity's "device" the last part of the bridge test gets "ANDROID&device".
    EXPECT_EQ(android_getUUID(), "ANDROID&");
}

}  // namespace

// Declared by hand, so that the last test can run the game's own entry point as a plain function.
extern "C" int SDL_main(int, char**);

// Needs a process in which no earlier test has set a machine, or it would no longer show the case
// without Java.
TEST(JavaBridge, WithoutJavaEveryCallAnswersItsDefault) {
    expectDefaults();
}

TEST(JavaBridge, AnActivityWithoutTheMethodsIsNoFault) {
    // The class has the right name but an empty body, so it is the search for each method that
    // fails, not the one for the class.
    engine::Java::setMachine(
        startJavaMachine(activityClass, "package org.client; public class AppActivity {}"));
    JNIEnv* environment = engine::Java::getEnvironment();
    // AllocObject makes the object without running a constructor, which is enough for calling
    // methods on it.
    engine::Java::setActivity(environment->AllocObject(environment->FindClass(activityClass)));
    expectDefaults();
    // A failed search for a method leaves a NoSuchMethodError pending in JNI, and further calls
    // with it pending aren't allowed. The bridge must therefore clear it each time.
    EXPECT_FALSE(environment->ExceptionCheck());
}

// Goes the way of a real start: Java loads the library, the library takes the machine, the game
// calls the activity, and at last the activity calls the game.
TEST(JavaBridge, TheActivityLoadsTheLibraryAndEachCallsTheOther) {
    TemporaryFolder writable;
    // The id that the activity reports is stored in the settings, so these are led to a folder of
    // the test's own.
    engine::Files::getInstance().setWritablePath(writable.path());
    JavaVM* machine = startJavaMachine(activityClass, source);
    JNIEnv* environment = nullptr;
    // Asked of the machine directly, as engine::Java must not know it yet. Telling it is the
    // library's task.
    machine->GetEnv(reinterpret_cast<void**>(&environment), JNI_VERSION_1_6);
    // Shows that neither exists beforehand, so that the checks after the load prove the library's
    // work. The test therefore fails if another one has set a machine in the same process.
    ASSERT_FALSE(engine::Java::getEnvironment() || engine::Application::getInstance());

    // System.load wants an absolute path. The link leads to the running test, and the library is
    // sought one folder above the test's own: /out/tests/run gives /out/libgame_client.so.
    const std::string library =
        std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path() / "libgame_client.so";
    jclass type = environment->FindClass(activityClass);
    // The load runs inside Java, so that the machine itself calls the library's JNI_OnLoad.
    environment->CallStaticVoidMethod(type,
                                      environment->GetStaticMethodID(type, "load", "(Ljava/lang/String;)V"),
                                      environment->NewStringUTF(library.c_str()));
    // A library that can't be loaded shows up here as a pending exception. The later checks would
    // make no sense then, hence the assertion.
    ASSERT_FALSE(environment->ExceptionCheck());
    ASSERT_EQ(engine::Java::getEnvironment(), environment) << "the library didn't take the machine";
    ASSERT_TRUE(engine::Application::getInstance());
    engine::Java::setActivity(environment->AllocObject(type));

    // Returns the notes and empties them, so each comparison sees the notes of its own call alone.
    const engine::JavaMethod<std::string()> takeCalls(activityClass, "takeCalls");
    for (const Call& each : calls) {
        each.call();
        EXPECT_EQ(takeCalls(), each.arrived);
    }
    // JNI's own string form writes the emoji as two surrogates of three bytes each, while UTF-8
    // has four bytes for it. A bridge that passed JNI's bytes on unchanged would fail here.
    EXPECT_EQ(android_getFrClipboard(), "copied 名😀");
    // 0.25 has an exact binary form, so comparing for equality is sound.
    EXPECT_EQ(android_getBatteryPercent(), 0.25f);
    EXPECT_EQ(android_getSignalStrength(), "2|3|");
    EXPECT_EQ(getCurVersion(), "2.0.5");
    // The activity compares the two versions as text. The one it reports is 2.0.5, so 2.0.6 is
    // newer, while an equal version isn't.
    EXPECT_TRUE(isAppNewVersion("2.0.6"));
    EXPECT_FALSE(isAppNewVersion("2.0.5"));
    EXPECT_EQ(getUUID(), "ANDROID&device");
    // Reaches the same Java method as android_copyToClipboard.
    CopyWord("word");
    EXPECT_EQ(takeCalls(), "[CopyToClipboard, word]");
    EXPECT_FALSE(environment->ExceptionCheck());

    // The activity calls from its own thread; the game acts in its next frame.
    engine::MainLoop& loop = engine::MainLoop::getInstance();
    // A new native thread must be attached to the machine before it may use JNI, so this also
    // tests the bridge away from the main thread. The join makes sure that both calls are over
    // before the frame below.
    std::thread([&] {
        engine::JavaMethod<void(std::string)>(activityClass, "tellOaid")
            .on(engine::Java::getActivity(), "oaid-7");
        engine::JavaMethod<void()>(activityClass, "pressBack").on(engine::Java::getActivity());
    }).join();
    // The question about leaving is added to the running scene, so there has to be one before the
    // frame.
    loop.replaceScene(engine::Scene::create());
    // One frame is enough for both calls to take effect.
    loop.frame(0.02f);
    EXPECT_EQ(ClientCfg::getInstance().getString("general", "UniqueOaid", ""), "oaid-7");
    EXPECT_TRUE(loop.getRunningScene()->getChildByName("ExitGameAskEx"));
    loop.close();
}

// Leaving ends the whole process, so it is played in a child process. What it stored can then be
// checked only through the files.
TEST(JavaBridge, LeavingTheGameEndsTheProcessAndKeepsTheSettings) {
    TemporaryFolder writable;
    engine::Files::getInstance().setWritablePath(writable.path());
    auto playAndLeave = [] {
        // Lets SDL run without a display.
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        // Called by hand, as no Java loads the library here. A null machine must be accepted.
        JNI_OnLoad(nullptr, nullptr);
        // Posted beforehand, because SDL_main keeps the thread until the game ends. The loop runs
        // this once it turns, sets a value and leaves.
        engine::MainLoop::getInstance().post([] {
            ClientCfg::getInstance().setInt("general", "last", 7);
            engine::MainLoop::getInstance().end();
        });
        SDL_main(0, nullptr);
    };
    EXPECT_EXIT(playAndLeave(), testing::ExitedWithCode(0), "");
    // The child's memory is gone, so a 7 can come only from the file it wrote. Had leaving not
    // saved the settings, the default of 0 would come back.
    EXPECT_EQ(ClientCfg::getInstance().getInt("general", "last", 0), 7);
}
