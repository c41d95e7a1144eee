/*
 * Keeps one function, handed in at run time, and calls it anew for each question; the answer is
 * empty until there is one.
 */
#include "base/app_version.h"

static std::function<std::string()>& ask() {
    static auto* function = new std::function<std::string()>;
    return *function;
}

std::string getCurVersion() {
    return ask() ? ask()() : "";
}

void base::setAppVersion(std::function<std::string()> function) {
    ask() = std::move(function);
}
