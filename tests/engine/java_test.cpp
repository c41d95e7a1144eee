/*
 * Calls small Java methods through typed handles, first without a Java machine and then with one
 * running a class written here. A handle takes its signature from its template types and answers
 * its default when the call can't be made or throws. The first test needs a process in which no
 * machine has been set yet. The others set one and check the log, the conversion of values, and
 * the attaching and detaching of threads.
 */
#include "engine/java.h"

#include <thread>

#include "support/java_machine.h"

using engine::Java;
using engine::JavaMethod;

namespace {

const char* source = R"(
public class Activity {
    static String twice(String text, int times) { return text.repeat(times); }
    static float half(float value) { return value / 2; }
    static int fail(int value) { throw new IllegalStateException("secret", new Error("secret")); }
    static String nothing() { return null; }
    static void note(String text) { noted = text; }
    String getNoted() { return noted; }
    static String noted = "";
}
)";

// These are built before any test runs, so there is no machine yet when they are constructed, and
// the methods can only be looked up later.
const JavaMethod<std::string(std::string, int)> twice("Activity", "twice", "?");
const JavaMethod<float(float)> half("Activity", "half", -1.f);
const JavaMethod<int(int)> fail("Activity", "fail", -1);
const JavaMethod<std::string()> nothing("Activity", "nothing", "?"), getNoted("Activity", "getNoted", "?");
const JavaMethod<void(std::string)> note("Activity", "note");
// The class has a half, but it takes and returns a float. The types here ask for (I)Z, which
// doesn't exist.
const JavaMethod<bool(int)> missingMethod("Activity", "half", true);
const JavaMethod<void()> missingClass("Nowhere", "half");

}  // namespace

TEST(Java, WithoutAMachineEveryCallAnswersItsDefault) {
    EXPECT_EQ(Java::getEnvironment(), nullptr);
    EXPECT_EQ(twice("a", 2), "?");
    EXPECT_EQ(half.on(Java::getActivity(), 3), -1);
    EXPECT_FALSE(twice.exists());
    note("a");
}

TEST(Java, TheLogTellsWhatWasThrownAndWhatIsMissingButNoMessages) {
    Java::setMachine(startJavaMachine("Activity", source));
    testing::internal::CaptureStderr();
    fail(1);
    // Called twice, but the log below has one line for each missing method.
    for (int i = 0; i < 2; ++i) {
        missingMethod(1);
        missingClass();
    }
    EXPECT_EQ(testing::internal::GetCapturedStderr(),
              "fail of Java threw java.lang.IllegalStateException at [Activity.fail(Activity.java:5)], "
              "caused by java.lang.Error at [Activity.fail(Activity.java:5)]\n"
              "Java has no method Activity.half(I)Z\n"
              "Java has no method Nowhere.half()V\n");
}

TEST(Java, CallsMethodsByTheirDeclaredTypesOnEveryThread) {
    Java::setMachine(startJavaMachine("Activity", source));
    JNIEnv* environment = Java::getEnvironment();
    ASSERT_TRUE(environment);

    auto callAll = [] {
        // The second character needs two 16-bit units in Java, and JNI's own form of UTF-8 writes
        // it differently from the standard one, so the text has to be converted both ways.
        EXPECT_EQ(twice("名😀", 2), "名😀名😀");
        EXPECT_EQ(half(3), 1.5f);
        // A Java null reads as an empty text. The default is kept for calls that fail.
        EXPECT_EQ(nothing(), "");
        EXPECT_EQ(fail(1), -1);
        EXPECT_TRUE(missingMethod(1));
        missingClass();
        EXPECT_TRUE(note.exists());
        // getNoted is not static, so it doesn't exist for calls without an object, though it works
        // below with one.
        EXPECT_FALSE(missingMethod.exists() || missingClass.exists() || getNoted.exists());
        // An exception left pending would make most further JNI calls invalid.
        EXPECT_FALSE(Java::getEnvironment()->ExceptionCheck());
    };
    callAll();

    jclass type = environment->FindClass("Activity");
    jobject activity = environment->AllocObject(type);
    Java::setActivity(activity);
    // The activity must survive the loss of this local reference, so setActivity has to have made
    // one of its own.
    environment->DeleteLocalRef(activity);
    note("kept");
    EXPECT_EQ(getNoted.on(Java::getActivity()), "kept");
    EXPECT_EQ(getNoted.on(nullptr), "?");

    // Detached when it ends: the machine knows as many threads as before.
    const JavaMethod<int()> countThreads("java.lang.Thread", "activeCount");
    int before = countThreads();
    std::thread([&] {
        callAll();
        // However many calls the thread made, it is attached once.
        EXPECT_EQ(countThreads(), before + 1);
    }).join();
    EXPECT_EQ(countThreads(), before);
}
