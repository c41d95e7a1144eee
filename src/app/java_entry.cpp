// What the Java activity calls: it loads the library, runs the game, and tells what happens at the device.
// The methods belong to the class that src/android/java_bridge.cpp names.
#include <jni.h>

#include <cstdio>
#include <cstdlib>
#include <memory>

#include "app/app_delegate.h"
#include "config/string_mgr.h"
#include "engine/java.h"
#include "engine/log.h"
#include "engine/main_loop.h"

namespace {

std::string takeText(JNIEnv* environment, jstring text) {
    const char* characters = text ? environment->GetStringUTFChars(text, nullptr) : nullptr;
    if (!characters) return "";
    std::string copy = characters;
    environment->ReleaseStringUTFChars(text, characters);
    return copy;
}

}  // namespace

extern "C" {

JNIEXPORT jint JNI_OnLoad(JavaVM* machine, void*) {
    static std::unique_ptr<AppDelegate> application;
    engine::Java::setMachine(machine);
    engine::log("main: the library is loaded");
    application = std::make_unique<AppDelegate>();
    return JNI_VERSION_1_4;
}

// On the thread of the game, once the activity has a surface. It ends the process: a phone would keep
// that for the next start without loading the library again, and the game runs only once. The exit is the
// quick one, because the system's own threads still use what a full one destroys.
JNIEXPORT int SDL_main(int, char**) {
    const int status = engine::Application::getInstance()->run();
    std::fflush(nullptr);  // files that scripts left open
    std::quick_exit(status);
}

// The calls come on the activity's own thread.
JNIEXPORT void Java_org_client_AppActivity_onKeyback(JNIEnv* environment, jobject, jstring text) {
    engine::log("onKeyback %s", takeText(environment, text).c_str());
    engine::MainLoop::getInstance().post([] { StringMgr::getInstance().ExitGameAskEx(); });
}

JNIEXPORT void Java_org_client_AppActivity_onSaveOaid(JNIEnv* environment, jobject, jstring id) {
    engine::MainLoop::getInstance().post(
        [text = takeText(environment, id)] { StringMgr::getInstance().saveOaid(text.c_str()); });
}
}
