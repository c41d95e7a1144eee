// What only the Java activity can do for the game. Texts are UTF-8. Where there is no Java, or it has no such
// method, or the method throws, nothing happens and the answer is the default: empty or false, unless said
// otherwise.
#pragma once

#include <string>

// The device. The battery is a part of 1, which is also the default; the signal is "KIND|LEVEL|".
void android_copyToClipboard(const std::string& text);
std::string android_getFrClipboard();
float android_getBatteryPercent();
std::string android_getSignalStrength();
std::string android_getUUID();  // "ANDROID&" and the device's identifier
void android_Permissions();     // asks the player for those that the game needs
void android_verifyStoragePermissions();
void android_saveImage(const std::string& path, const std::string& fileName, const std::string& json);
void android_updateTips(const std::string& text);
void android_testCrash();
void testCrash();

// The installed program, and the package of a newer one, which the system installs.
std::string android_getVersion();
bool android_checkVersion(const std::string& installed, const std::string& offered);
void android_upatdVersion(const std::string& packagePath);
std::string getCurVersion();
bool isAppNewVersion(const std::string& offered);  // newer than the installed one
void upGradeVersion(const std::string& packagePath);

// Payments.
void android_wenxinPay(const std::string& json);
void android_wenxinH5pay(const std::string& json, int amount, const std::string& goods);
void android_aliPay(const std::string& order, const std::string& json);

class AndroidAppWebPay {
public:
    static AndroidAppWebPay* GetInstance();
    void android_WebPayToUrl(const char* address);  // null opens nothing
};

// Other programs of the device.
void android_wenxinShareUrl(const std::string& address, const std::string& title,
                            const std::string& description, int scene);
void android_joinQQGroup(const std::string& key);
void android_QQCustomerService(const std::string& text);

// Statistics.
void android_umengInit();
void android_umengRegist(const std::string& text);
void android_umengLogin(const std::string& account);
void android_umengCreateRole(const std::string& roleName);
void android_umengPrePay(const std::string& text);
void android_umengRecharge(const std::string& json);
