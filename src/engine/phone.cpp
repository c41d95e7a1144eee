/*
 * Tells the view, the files and the fonts where a phone keeps things, starting from the package
 * path that Java gives. The package is opened before any path is set, so after a failure only the
 * view has changed.
 */
#include "engine/phone.h"

#include "engine/certificates.h"
#include "engine/files.h"
#include "engine/font_folder.h"
#include "engine/java.h"
#include "engine/log.h"
#include "engine/view.h"

namespace engine {

bool settleOnPhone(const std::string& writableFolder, const std::string& root) {
    const JavaMethod<std::string()> getPackageCodePath("android/content/Context", "getPackageCodePath");
    const std::string package = getPackageCodePath.on(Java::getActivity());
    View::getInstance().setOnPhone();
    Files& files = Files::getInstance();
    if (!files.openPackage(package)) {
        log("The package \"%s\" can't be read", package.c_str());
        return false;
    }
    // The package file is treated like a folder: "game.apk" gives "game.apk/assets".
    files.setPackagedPath(package + "/assets");
    files.setWritablePath(writableFolder);
    setFontFolder(root + "system/fonts");
    // Newer systems keep the first of the two up to date.
    if (!trustCertificatesIn(root + "apex/com.android.conscrypt/cacerts") &&
        !trustCertificatesIn(root + "system/etc/security/cacerts"))
        log("The system has no trusted certificates");
    // Missing certificates only leave a line in the log; the launch goes on.
    return true;
}

}  // namespace engine
