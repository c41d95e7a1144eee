// A real Java machine in the test's process, with the classes of a Java source text.
#pragma once

#include <dlfcn.h>
#include <jni.h>

#include <cstdio>
#include <cstdlib>
#include <fstream>

#include "support/temporary_folder.h"

inline bool javaMachineRuns = false;

#ifdef __SANITIZE_ADDRESS__
// The search for leaks at the end can't read the memory of a Java machine.
extern "C" __attribute__((used, weak)) int __lsan_is_turned_off() {
    return javaMachineRuns;
}
#endif

// There is one machine in a process, and it stays until the process ends. The class may be "in/a/package".
inline JavaVM* startJavaMachine(const std::string& className, const std::string& source) {
    TemporaryFolder folder;
    const std::string file = folder.path() + className.substr(className.rfind('/') + 1) + ".java";
    std::ofstream(file) << source;
    std::string compile = "javac -d '" + folder.path() + "' '" + file + "'";
    void* library = dlopen(JAVA_MACHINE, RTLD_NOW);
    auto create = reinterpret_cast<decltype(&JNI_CreateJavaVM)>(dlsym(library, "JNI_CreateJavaVM"));
    std::string classPath = "-Djava.class.path=" + folder.path();
    JavaVMOption options[] = {{classPath.data(), nullptr}, {const_cast<char*>("-Xcheck:jni"), nullptr}};
    JavaVMInitArgs arguments{JNI_VERSION_1_6, std::size(options), options, JNI_FALSE};
    JavaVM* machine = nullptr;
    void* environment = nullptr;
    if (std::system(compile.c_str()) != 0 || create(&machine, &environment, &arguments) != JNI_OK)
        std::abort();
    // The class is loaded while its file is there.
    if (!static_cast<JNIEnv*>(environment)->FindClass(className.c_str())) std::abort();
    javaMachineRuns = true;
    return machine;
}
