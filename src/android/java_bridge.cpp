/*
 * Carries calls from the game to the Java activity by method name. Three templates do the work:
 * one calls on the activity object, one on its class, and one on its class with log lines around
 * the call. The C++ types of the arguments make up the method's signature, so the types at each
 * call have to agree with the Java side. No state is kept between calls.
 */
#include "android/java_bridge.h"

#include "engine/java.h"
#include "engine/log.h"

using engine::Java;
using engine::JavaMethod;

namespace {

// src/app/java_entry.cpp names it too.
constexpr const char* activityClass = "org/client/AppActivity";

// A method of the activity itself.
template <class Result, class... Arguments>
Result call(const char* name, const Arguments&... arguments) {
    // The types are deduced from what is passed. Texts therefore have to arrive as std::string; a
    // bare literal would be deduced as an array of char.
    return JavaMethod<Result(Arguments...)>(activityClass, name).on(Java::getActivity(), arguments...);
}

// A method of its class.
template <class Result, class... Arguments>
Result callStatic(const char* name, const Arguments&... arguments) {
    return JavaMethod<Result(Arguments...)>(activityClass, name)(arguments...);
}

// Logs the start when it is built and the end when its scope is left, so a caller can return a
// result directly and still have both lines. It keeps only the pointer, so the name has to outlive
// it; the callers here pass literals.
struct Trace {
    explicit Trace(const char* function) : function(function) { engine::log("%s start", function); }
    ~Trace() { engine::log("%s end", function); }
    const char* function;
};

// Like callStatic, and writes the call to the log: that is where one looks when a payment, a call of another
// program or a statistic didn't arrive. The arguments are never logged.
template <class Result, class... Arguments>
Result callTraced(const char* function, const char* name, const Arguments&... arguments) {
    // Written before the lookup, so the attempt shows in the log even when the method turns out to
    // be missing.
    engine::log("%s", function);
    const JavaMethod<Result(Arguments...)> method(activityClass, name);
    // A missing method gives Result(), which is false for a bool and nothing for void. The log
    // names it only when there is a Java environment, since without one no method could be found.
    if (!method.exists()) {
        if (Java::getEnvironment()) engine::log("static method %s is not find!", function);
        return Result();
    }
    // It needs a name: an unnamed object would be destroyed at the end of this line and log the
    // end before the call.
    Trace trace(function);
    return method(arguments...);
}

}  // namespace

void android_copyToClipboard(const std::string& text) {
    call<void>("CopyToClipboard", text);
}

std::string android_getFrClipboard() {
    return call<std::string>("GetFrClipboard");
}

float android_getBatteryPercent() {
    // Built here rather than through call, which has no way to pass a default other than the
    // type's own. The 1.f is that default.
    return JavaMethod<float()>(activityClass, "GetBatteryPercent", 1.f).on(Java::getActivity());
}

std::string android_getSignalStrength() {
    return call<std::string>("GetSignalStrength");
}

std::string android_getUUID() {
    // The prefix is added to whatever comes back, so without Java the result is "ANDROID&" alone
    // and not an empty text.
    return "ANDROID&" + callStatic<std::string>("getUUID");
}

void android_Permissions() {
    callStatic<void>("agreeVerifyPermissions");
}

void android_verifyStoragePermissions() {
    callStatic<void>("verifyStoragePermissions");
}

void android_saveImage(const std::string& path, const std::string& fileName, const std::string& json) {
    callStatic<void>("saveImage", path, fileName, json);
}

void android_updateTips(const std::string& text) {
    callStatic<void>("updateTips", text);
}

void android_testCrash() {
    callStatic<void>("testCrash");
}

void testCrash() {
    android_testCrash();
}

std::string android_getVersion() {
    return callStatic<std::string>("GetCurVersion");
}

bool android_checkVersion(const std::string& installed, const std::string& offered) {
    return callTraced<bool>("android_checkVersion", "isAppNewVersion", installed, offered);
}

void android_upatdVersion(const std::string& packagePath) {
    callTraced<void>("android_upatdVersion", "updateversion", packagePath);
}

std::string getCurVersion() {
    return android_getVersion();
}

bool isAppNewVersion(const std::string& offered) {
    // Two calls into Java: the first fetches the installed version, the second compares it with
    // the offered one. If the first gives nothing, an empty text is compared.
    return android_checkVersion(getCurVersion(), offered);
}

void upGradeVersion(const std::string& packagePath) {
    android_upatdVersion(packagePath);
}

void android_wenxinPay(const std::string& json) {
    callTraced<void>("android_wenxinPay", "weixinPay", json);
}

void android_wenxinH5pay(const std::string& json, int amount, const std::string& goods) {
    callTraced<void>("android_wenxinH5pay", "weixinH5pay", json, amount, goods);
}

void android_aliPay(const std::string& order, const std::string& json) {
    callTraced<void>("android_aliPay", "doAliPay", order, json);
}

AndroidAppWebPay* AndroidAppWebPay::GetInstance() {
    // Made at the first call and never deleted, so the pointer stays valid until the process ends.
    static auto* instance = new AndroidAppWebPay;
    return instance;
}

void AndroidAppWebPay::android_WebPayToUrl(const char* address) {
    // The check comes first because a std::string can't be made from null.
    if (address) call<void>("ToWebUrl", std::string(address));
}

void android_wenxinShareUrl(const std::string& address, const std::string& title,
                            const std::string& description, int scene) {
    callTraced<void>("android_wenxinShareUrl", "shareUrl", address, title, description, scene);
}

void android_joinQQGroup(const std::string& key) {
    callTraced<void>("android_joinQQGroup", "joinQQGroup", key);
}

void android_QQCustomerService(const std::string& text) {
    callStatic<void>("QQCustomerService", text);
}

void android_umengInit() {
    callStatic<void>("umengInitSdk");
}

void android_umengRegist(const std::string& text) {
    callTraced<void>("android_umengRegist", "umengRegist", text);
}

void android_umengLogin(const std::string& account) {
    callStatic<void>("umengLogin", account);
}

void android_umengCreateRole(const std::string& roleName) {
    // Stands in the log without the "android_" that the other traced calls have.
    callTraced<void>("umengCreateRole", "umengCreateRole", roleName);
}

void android_umengPrePay(const std::string& text) {
    callStatic<void>("umengPrePay", text);
}

void android_umengRecharge(const std::string& json) {
    callTraced<void>("android_umengRecharge", "umengRecharge", json);
}
