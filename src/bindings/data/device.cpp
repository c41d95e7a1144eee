// The device: its clock, battery and signal, its other programs, and pictures fetched ahead of use.
#include <algorithm>
#include <cctype>
#include <cstdio>
#include <cstring>
#include <ctime>

#include "android/java_bridge.h"
#include "base/clock.h"
#include "base/deployment.h"
#include "bindings/data/data.h"
#include "bindings/data/records.h"
#include "config/tables.h"
#include "engine/application.h"
#include "engine/log.h"
#include "resource/down_load_manager.h"

namespace {

// Clock, battery and signal.

double getSeconds() {
    return bindings::asNumber(timeout_gettime());
}

// Years count from 1900, months from 0.
lua::Record getLocalTime() {
    // The same clock as in getSeconds, so the seconds and the calendar fields a script reads
    // agree.
    const std::time_t now = timeout_gettime();
    std::tm time{};
    // Converts to the time zone of the device. The result goes into the local variable, not into a
    // buffer shared with other callers.
    localtime_r(&now, &time);
    // The fields go out as the C library has them: 5 March 2024 gives Year 124, Month 2 and Day 5,
    // so a script must add 1900 and 1 itself.
    return {{"Year", time.tm_year}, {"Month", time.tm_mon},  {"Day", time.tm_mday},
            {"Hour", time.tm_hour}, {"Minute", time.tm_min}, {"Second", time.tm_sec}};
}

int getBatteryBars() {
    const float charge = android_getBatteryPercent();
    int bars = 0;
    // Adds one bar for each step the charge has reached, from 0 to 4. A charge of 0.5 has passed
    // 0.2 and 0.4 and gives 2; one that equals a step counts as having reached it.
    for (float step : {0.2f, 0.4f, 0.6f, 0.8f}) bars += !(charge < step);
    return bars;
}

int getWifiBars() {
    constexpr int mobile = 1, wifi = 2, mostBars = 3;
    // These values stay where the text can't be read. Empty text thus counts as a mobile
    // connection and gives 0 bars, while "2|" alone gives Wi-Fi with 3.
    int kind = mobile, bars = mostBars;
    // At most nine digits are read for each number, so neither can overflow an int. "2|5|" is read
    // as kind 2 with 5 bars, which the next line cuts down to 3.
    std::sscanf(android_getSignalStrength().c_str(), "%9d|%9d|", &kind, &bars);
    return kind == wifi ? std::min(bars, mostBars) : 0;
}

// Other programs.

// Web pages and the addresses of stores and other apps are fine. Not so what names a file or a component of
// the device, or is a program itself.
bool mayOpen(const std::string& address) {
    constexpr const char* refusedSchemes[] = {"file", "content", "intent", "javascript"};
    // The character comes as unsigned because isalnum is undefined for negative values, which the
    // bytes of non-English text can have as a plain char.
    auto isOfScheme = [](unsigned char c) { return std::isalnum(c) || c == '+' || c == '-' || c == '.'; };
    const auto end = std::ranges::find_if_not(address, isOfScheme);
    if (end == address.end() || *end != ':' || !std::isalpha(static_cast<unsigned char>(address[0])))
        return false;
    const std::string scheme(address.begin(), end);
    // The case of letters doesn't matter in a scheme, so "FILE:" must be refused just like
    // "file:".
    auto isScheme = [&](const char* refused) { return strcasecmp(scheme.c_str(), refused) == 0; };
    // Control characters are refused anywhere in the address, not just in the scheme. Bytes from
    // 0x80 on pass, since they are compared as unsigned.
    return std::ranges::none_of(refusedSchemes, isScheme) &&
           std::ranges::none_of(address, [](unsigned char c) { return c < ' ' || c == 0x7F; });
}

// A refusal goes only to the log; the script gets no result that would tell it.
void openAddress(const std::string& address) {
    if (!mayOpen(address))
        return engine::log("A script's address isn't opened: it would reach the device itself");
    engine::Application::openAddress(address);
}

// The first argument is accepted but not used. It must keep its place, or the key would be taken
// from the wrong argument.
void joinGroup(std::string_view, const std::string& key) {
    android_joinQQGroup(key);
}

// What is shared is always the game's own address, not the script's.
void share(std::string_view address, const std::string& title, const std::string& description, int scene) {
    // The script's address decides only whether anything is shared: if it is empty, nothing
    // happens, although its text is used nowhere else.
    if (address.empty() || title.empty() || description.empty()) return;
    android_wenxinShareUrl(base::deployment().shareAddress, title, description, scene);
}

// Pictures.

enum class Download { packedAtlas, usualActions, actionsOfModel, plainAtlas };

// A value outside the four kinds matches no case and fetches nothing.
void download(const std::string& name, Download what) {
    auto fetch = [](const std::string& atlas, bool isPacked) {
        DownLoadManager::sharedInstance().downloadImage(atlas, nullptr, isPacked, true);
    };
    // Action numbers are padded to two digits: the name "m" with action 7 gives "m07.png", with
    // action 10 "m10.png".
    auto fetchAction = [&](int action) { fetch(engine::format("%s%02d.png", name.c_str(), action), false); };
    switch (what) {
        case Download::packedAtlas:
            return fetch(name, true);
        case Download::plainAtlas:
            return fetch(name, false);
        case Download::usualActions:
            // A fixed set that needs no table row; 8 and 9 aren't part of it.
            for (int action : {0, 1, 2, 3, 4, 5, 6, 7, 10}) fetchAction(action);
            return;
        case Download::actionsOfModel:
            // Only the keys of the model's row are used, as action numbers. A model without a row
            // has no actions, so nothing is fetched.
            for (const auto& [action, row] :
                 lua::orDefault(ConfigTable::ModelActionConfig::s_kInstance.Get(name)))
                fetchAction(action);
            return;
    }
}

constexpr std::initializer_list<LuaEntry> functions = {
    {"SYS_LuaGetCurTime", lua::native<getSeconds>},
    {"SYS_GetSystemTimeData", lua::native<getLocalTime>},
    {"SYS_GetSysPower", lua::native<getBatteryBars>},
    {"SYS_GetSysWifi", lua::native<getWifiBars>},

    {"P_SocialOpenNet", lua::native<openAddress>},
    {"JoinQQGroup", lua::native<joinGroup>},
    {"P_HelpQQ", lua::native<android_QQCustomerService>},
    {"WeiXinShare", lua::native<share>},

    {"SysDownLoadResources", lua::native<download>},
};

}  // namespace

// The friends, guild and heads files register under the same table name, so scripts find the
// functions of all these subjects in QX_SYS.
void registerDeviceFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_SYS", functions);
}
