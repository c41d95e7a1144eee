// The device: its clock, battery and signal, its other programs, and pictures fetched ahead of use.
#include <algorithm>
#include <cstdio>
#include <ctime>

#include "android/java_bridge.h"
#include "base/clock.h"
#include "base/deployment.h"
#include "base/player_text.h"
#include "bindings/data/data.h"
#include "bindings/data/records.h"
#include "config/tables.h"
#include "engine/application.h"
#include "engine/log.h"
#include "engine/user_gesture.h"
#include "resource/down_load_manager.h"
#include "widgets/dialogs/message_box_ui.h"
#include "widgets/windows.h"

namespace {

// Clock, battery and signal.

double getSeconds() {
    return bindings::asNumber(timeout_gettime());
}

// Years count from 1900, months from 0.
lua::Record getLocalTime() {
    const std::time_t now = timeout_gettime();
    std::tm time{};
    localtime_r(&now, &time);
    return {{"Year", time.tm_year}, {"Month", time.tm_mon},  {"Day", time.tm_mday},
            {"Hour", time.tm_hour}, {"Minute", time.tm_min}, {"Second", time.tm_sec}};
}

int getBatteryBars() {
    const float charge = android_getBatteryPercent();
    int bars = 0;
    for (float step : {0.2f, 0.4f, 0.6f, 0.8f}) bars += !(charge < step);
    return bars;
}

int getWifiBars() {
    constexpr int mobile = 1, wifi = 2, mostBars = 3;
    int kind = mobile, bars = mostBars;
    std::sscanf(android_getSignalStrength().c_str(), "%9d|%9d|", &kind, &bars);
    return kind == wifi ? std::min(bars, mostBars) : 0;
}

// Other programs.

// Any other kind of address would start a program or open a file of the device.
bool isWebAddress(const std::string& address) {
    const bool hasScheme =
        strncasecmp(address.c_str(), "http://", 7) == 0 || strncasecmp(address.c_str(), "https://", 8) == 0;
    return hasScheme && std::none_of(address.begin(), address.end(), [](unsigned char c) { return c < ' '; });
}

// An address may come from another player's text. So it opens at once only in answer to a touch; at any other
// moment the player is asked first.
void openWebPage(const std::string& address) {
    if (!isWebAddress(address)) return engine::log("A script's address isn't opened: it is no web page");
    if (engine::isAnsweringTouch()) {
        engine::Application::openAddress(address);
        return;
    }
    constexpr size_t mostShown = 80;  // characters
    const std::string text = "是否打开网页？\n" + base::plainText(address, mostShown);
    MessageBoxUi* box = MessageBoxUi::createWithTwoBtn("提示", text.c_str(), "确定", "取消");
    box->setOKCallBack([address](engine::Node*) { engine::Application::openAddress(address); });
    widgets::Windows::getInstance().showDialog(box);
}

void joinGroup(std::string_view, const std::string& key) {
    android_joinQQGroup(key);
}

// What is shared is always the game's own address, not the script's.
void share(std::string_view address, const std::string& title, const std::string& description, int scene) {
    if (address.empty() || title.empty() || description.empty()) return;
    android_wenxinShareUrl(base::deployment().shareAddress, title, description, scene);
}

// Pictures.

enum class Download { packedAtlas, usualActions, actionsOfModel, plainAtlas };

void download(const std::string& name, Download what) {
    auto fetch = [](const std::string& atlas, bool isPacked) {
        DownLoadManager::sharedInstance().downloadImage(atlas, nullptr, isPacked, true);
    };
    auto fetchAction = [&](int action) { fetch(engine::format("%s%02d.png", name.c_str(), action), false); };
    switch (what) {
        case Download::packedAtlas:
            return fetch(name, true);
        case Download::plainAtlas:
            return fetch(name, false);
        case Download::usualActions:
            for (int action : {0, 1, 2, 3, 4, 5, 6, 7, 10}) fetchAction(action);
            return;
        case Download::actionsOfModel:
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

    {"P_SocialOpenNet", lua::native<openWebPage>},
    {"JoinQQGroup", lua::native<joinGroup>},
    {"P_HelpQQ", lua::native<android_QQCustomerService>},
    {"WeiXinShare", lua::native<share>},

    {"SysDownLoadResources", lua::native<download>},
};

}  // namespace

void registerDeviceFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_SYS", functions);
}
