/*
 * Finds Java classes and methods by name and calls them through JNI. setMachine has to come first:
 * without a machine getEnvironment gives null and calls answer their fallback. AnyJavaMethod makes
 * a descriptor from the types of its arguments and fallback; call then looks up class and method
 * anew each time, converts the arguments, lets invoke pick the JNI function for the result's type,
 * and turns an exception into a line in the log and the fallback. setActivity supplies the class
 * loader that findClass prefers. Machine, activity and loader are atomics shared by all threads.
 */
#include "engine/java.h"

#include <algorithm>
#include <atomic>
#include <mutex>
#include <set>

#include "engine/log.h"
#include "engine/unicode.h"

namespace engine {

namespace {

std::atomic<JavaVM*> machine{nullptr};
// Global references, owned here and replaced by setActivity.
std::atomic<jobject> activity{nullptr}, classLoader{nullptr};

// Android's JNI header wants a JNIEnv** here, that of a desktop JDK a void**.
JNIEnv* attach(JavaVM* to) {
#ifdef __ANDROID__
    JNIEnv* environment = nullptr;
    return to->AttachCurrentThread(&environment, nullptr) == JNI_OK ? environment : nullptr;
#else
    void* environment = nullptr;
    return to->AttachCurrentThread(&environment, nullptr) == JNI_OK ? static_cast<JNIEnv*>(environment)
                                                                    : nullptr;
#endif
}

// The Java objects met during its life are given up with it.
class LocalObjects {
public:
    // Opens a frame with room for at least 16 local references. A native thread that stays
    // attached would otherwise gather them until it is detached. If no frame could be opened, the
    // object tests as false and closes none.
    explicit LocalObjects(JNIEnv* environment)
        : m_environment(environment && environment->PushLocalFrame(16) == JNI_OK ? environment : nullptr) {}
    ~LocalObjects() {
        if (m_environment) m_environment->PopLocalFrame(nullptr);
    }
    explicit operator bool() const { return m_environment != nullptr; }

private:
    JNIEnv* m_environment;
};

// Whether something was thrown; it isn't left for the next call.
bool threw(JNIEnv* environment) {
    // Most JNI functions must not be called while an exception is pending.
    if (!environment->ExceptionCheck()) return false;
    environment->ExceptionClear();
    return true;
}

// NewString takes UTF-16. NewStringUTF would expect a modified UTF-8, which writes characters
// beyond U+FFFF, such as emoji, in another way.
jstring toJava(JNIEnv* environment, const std::string& text) {
    std::u16string units;
    if (!utf8ToUtf16(text, units)) log("A text for Java isn't UTF-8 and stays empty");
    return environment->NewString(reinterpret_cast<const jchar*>(units.data()),
                                  static_cast<jsize>(units.size()));
}

std::string fromJava(JNIEnv* environment, jobject object) {
    std::string text;
    // A pending exception gives an empty text and stays pending, for AnyJavaMethod::call has yet
    // to see it.
    if (environment->ExceptionCheck() || !object) return text;
    jstring string = static_cast<jstring>(object);
    std::u16string units(environment->GetStringLength(string), u'\0');
    environment->GetStringRegion(string, 0, static_cast<jsize>(units.size()),
                                 reinterpret_cast<jchar*>(units.data()));
    utf16ToUtf8(units, text);
    return text;
}

jvalue toJava(JNIEnv* environment, const JavaValue& value) {
    jvalue result{};
    if (auto* flag = std::get_if<bool>(&value)) result.z = *flag;
    if (auto* number = std::get_if<int32_t>(&value)) result.i = *number;
    if (auto* number = std::get_if<float>(&value)) result.f = *number;
    if (auto* text = std::get_if<std::string>(&value)) result.l = toJava(environment, *text);
    return result;
}

const char* descriptorOf(const JavaValue& value) {
    // In the order of JavaValue's alternatives, since index() picks the entry: 0 is "V", 4 the
    // string. A new type needs its entry at the same position.
    static const char* const descriptors[] = {"V", "Z", "I", "F", "Ljava/lang/String;"};
    return descriptors[value.index()];
}

// A method without arguments whose result is an object; null when it throws.
jobject callPlain(JNIEnv* environment, jobject object, const char* name, const char* descriptor) {
    // A failed lookup gives null and leaves an exception as well, which threw clears.
    jmethodID method = environment->GetMethodID(environment->GetObjectClass(object), name, descriptor);
    jobject result = method ? environment->CallObjectMethod(object, method) : nullptr;
    return threw(environment) ? nullptr : result;
}

// The kind of an exception, where it was thrown, and the same of so many causes. Without their messages,
// which may repeat what the method was given, such as an account or a signed payment.
std::string describe(JNIEnv* environment, jobject thrown, int causes) {
    LocalObjects local(environment);
    if (!local) return "an exception";
    jclass arrays = environment->FindClass("java/util/Arrays");
    jmethodID toString =
        environment->GetStaticMethodID(arrays, "toString", "([Ljava/lang/Object;)Ljava/lang/String;");
    // getName is asked of the exception's class, as in "java.lang.IllegalStateException".
    jobject kind =
        callPlain(environment, environment->GetObjectClass(thrown), "getName", "()Ljava/lang/String;");
    jobject places = callPlain(environment, thrown, "getStackTrace", "()[Ljava/lang/StackTraceElement;");
    std::string text = fromJava(environment, kind) + " at " +
                       fromJava(environment, environment->CallStaticObjectMethod(arrays, toString, places));
    jobject cause = callPlain(environment, thrown, "getCause", "()Ljava/lang/Throwable;");
    // Started with 3, this tells of the exception and at most three causes, however long the chain
    // is.
    if (cause && causes > 0) text += ", caused by " + describe(environment, cause, causes - 1);
    return text;
}

// Once for each method, as some are called every few seconds.
void tellMissing(const std::string& method) {
    static std::mutex mutex;
    // Never deleted, so threads that still run while the program ends can use it.
    static auto* told = new std::set<std::string>;
    std::lock_guard lock(mutex);
    if (told->insert(method).second) log("Java has no method %s", method.c_str());
}

jclass findClass(JNIEnv* environment, std::string name) {
    // loadClass wants org.game.Shop and FindClass org/game/Shop, so a name may be given in either
    // spelling. FindClass serves while no loader is known.
    if (jobject loader = classLoader) {
        std::replace(name.begin(), name.end(), '/', '.');
        jmethodID load = environment->GetMethodID(environment->GetObjectClass(loader), "loadClass",
                                                  "(Ljava/lang/String;)Ljava/lang/Class;");
        jobject found = environment->CallObjectMethod(loader, load, toJava(environment, name));
        return threw(environment) ? nullptr : static_cast<jclass>(found);
    }
    std::replace(name.begin(), name.end(), '.', '/');
    jclass found = environment->FindClass(name.c_str());
    return threw(environment) ? nullptr : found;
}

// Calls the method. `sample` only tells which type the result has.
JavaValue invoke(JNIEnv* environment, jclass type, jobject object, jmethodID method, const jvalue* values,
                 const JavaValue& sample) {
    // A null object means a static method. The result must hold the same alternative as sample,
    // because JavaMethod takes it out with std::get. After an exception the value means nothing,
    // and call drops it.
    if (std::holds_alternative<bool>(sample)) {
        return JNI_TRUE == (object ? environment->CallBooleanMethodA(object, method, values)
                                   : environment->CallStaticBooleanMethodA(type, method, values));
    }
    if (std::holds_alternative<int32_t>(sample)) {
        return object ? environment->CallIntMethodA(object, method, values)
                      : environment->CallStaticIntMethodA(type, method, values);
    }
    if (std::holds_alternative<float>(sample)) {
        return object ? environment->CallFloatMethodA(object, method, values)
                      : environment->CallStaticFloatMethodA(type, method, values);
    }
    if (std::holds_alternative<std::string>(sample)) {
        return fromJava(environment, object ? environment->CallObjectMethodA(object, method, values)
                                            : environment->CallStaticObjectMethodA(type, method, values));
    }
    if (object) {
        environment->CallVoidMethodA(object, method, values);
    } else {
        environment->CallStaticVoidMethodA(type, method, values);
    }
    return {};
}

}  // namespace

void Java::setMachine(JavaVM* known) {
    machine = known;
}

JNIEnv* Java::getEnvironment() {
    JavaVM* known = machine;
    void* environment = nullptr;
    if (!known) return nullptr;
    if (known->GetEnv(&environment, JNI_VERSION_1_6) == JNI_OK) return static_cast<JNIEnv*>(environment);
    struct Attached {
        ~Attached() { to->DetachCurrentThread(); }
        JavaVM* to;
    };
    // Made when a thread first gets here; its destructor detaches the thread at its end, as JNI
    // demands. Threads that the machine already knows have returned above, so those that Java
    // started are never detached by this.
    thread_local Attached attached{known};
    return attach(known);
}

void Java::setActivity(jobject known) {
    JNIEnv* environment = getEnvironment();
    LocalObjects local(environment);
    if (!local) return;
    // Threads that Java didn't start see the system's classes alone, unless they ask the activity's loader.
    jobject type = known ? environment->GetObjectClass(known) : nullptr;
    jobject loader =
        type ? callPlain(environment, type, "getClassLoader", "()Ljava/lang/ClassLoader;") : nullptr;
    // Local references end with the frame, so global ones are kept. A null activity clears both,
    // and findClass goes back to FindClass.
    for (auto [kept, object] : {std::pair(&activity, known), std::pair(&classLoader, loader)}) {
        jobject old = kept->exchange(object ? environment->NewGlobalRef(object) : nullptr);
        if (old) environment->DeleteGlobalRef(old);
    }
}

// Lends the kept reference: the next setActivity deletes it.
jobject Java::getActivity() {
    return activity;
}

AnyJavaMethod::AnyJavaMethod(std::string className, std::string name, const std::vector<JavaValue>& arguments,
                             JavaValue fallback)
    : m_className(std::move(className)),
      m_name(std::move(name)),
      m_descriptor("("),
      m_fallback(std::move(fallback)) {
    // Only the types of the arguments matter here, not their values. For bool(std::string, int)
    // the descriptor becomes (Ljava/lang/String;I)Z.
    for (const JavaValue& argument : arguments) m_descriptor += descriptorOf(argument);
    m_descriptor += ')';
    m_descriptor += descriptorOf(m_fallback);
}

bool AnyJavaMethod::exists() const {
    JNIEnv* environment = Java::getEnvironment();
    LocalObjects local(environment);
    jclass type = local ? findClass(environment, m_className) : nullptr;
    bool found = type && environment->GetStaticMethodID(type, m_name.c_str(), m_descriptor.c_str());
    // A failed lookup leaves an exception, which would disturb the caller's next use of JNI.
    if (local) threw(environment);
    return found;
}

JavaValue AnyJavaMethod::call(jobject object, const std::vector<JavaValue>& arguments) const {
    JNIEnv* environment = Java::getEnvironment();
    LocalObjects local(environment);
    if (!local) return m_fallback;
    // An object brings its own class, so m_className then serves only the log.
    jclass type = object ? environment->GetObjectClass(object) : findClass(environment, m_className);
    const char *name = m_name.c_str(), *descriptor = m_descriptor.c_str();
    jmethodID method = !type    ? nullptr
                       : object ? environment->GetMethodID(type, name, descriptor)
                                : environment->GetStaticMethodID(type, name, descriptor);
    if (!method) {
        threw(environment);
        tellMissing(m_className + "." + m_name + m_descriptor);
        return m_fallback;
    }
    std::vector<jvalue> values;
    for (const JavaValue& argument : arguments) values.push_back(toJava(environment, argument));
    JavaValue result = invoke(environment, type, object, method, values.data(), m_fallback);
    jthrowable thrown = environment->ExceptionOccurred();
    if (!thrown) return result;
    // Cleared before describe, which makes JNI calls of its own. thrown stays valid, being a local
    // reference of this frame.
    environment->ExceptionClear();
    log("%s of Java threw %s", name, describe(environment, thrown, 3).c_str());
    return m_fallback;
}

}  // namespace engine
