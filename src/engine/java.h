// Calls into the Java machine that loaded the library. Where there is none, every call answers its default.
#pragma once

#include <jni.h>

#include <cstdint>
#include <string>
#include <type_traits>
#include <variant>
#include <vector>

namespace engine {

class Java {
public:
    // The machine, known from the moment it loads the library.
    static void setMachine(JavaVM* machine);

    // The environment of the calling thread, or null without a machine. A thread that Java doesn't know is
    // attached, and detached when it ends.
    static JNIEnv* getEnvironment();

    // The activity. Once it is known its own classes are found on every thread.
    static void setActivity(jobject activity);
    static jobject getActivity();
};

// A value passed to Java or back; std::monostate stands for no result.
using JavaValue = std::variant<std::monostate, bool, int32_t, float, std::string>;

class AnyJavaMethod {
public:
    // Whether the class has such a static method.
    bool exists() const;

protected:
    AnyJavaMethod(std::string className, std::string name, const std::vector<JavaValue>& arguments,
                  JavaValue fallback);
    // Of the object, or of the class when there is none.
    JavaValue call(jobject object, const std::vector<JavaValue>& arguments) const;
    const JavaValue& getFallback() const { return m_fallback; }

private:
    std::string m_className, m_name, m_descriptor;
    JavaValue m_fallback;
};

// A Java method, declared once with its types, which are those of JavaValue:
//     const JavaMethod<bool(std::string, int)> check("org/game/Shop", "check");
//     bool known = check("sword", 3);
template <class Signature>
class JavaMethod;

template <class Result, class... Arguments>
class JavaMethod<Result(Arguments...)> : public AnyJavaMethod {
    using Value = std::conditional_t<std::is_void_v<Result>, std::monostate, Result>;

public:
    // The fallback is the answer when the call can't be made or throws.
    JavaMethod(std::string className, std::string name, Value fallback = {})
        : AnyJavaMethod(std::move(className), std::move(name), {JavaValue(Arguments())...},
                        JavaValue(std::move(fallback))) {}

    // As a static method of the class.
    Result operator()(const Arguments&... arguments) const {
        return static_cast<Result>(std::get<Value>(call(nullptr, {JavaValue(arguments)...})));
    }
    // As a method of an object; without one the call can't be made.
    Result on(jobject object, const Arguments&... arguments) const {
        return static_cast<Result>(
            std::get<Value>(object ? call(object, {JavaValue(arguments)...}) : getFallback()));
    }
};

}  // namespace engine
