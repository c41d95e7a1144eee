/*
 * Formats printf arguments into a string of fitting size, which log writes out as a line and
 * format returns.
 */
#include "engine/log.h"

#include <cstdarg>
#include <cstdio>

#ifdef __ANDROID__
#include <android/log.h>
#endif

namespace engine {

static std::string formatList(const char* format, va_list arguments) {
    // Measuring uses up a list of arguments, so it gets a copy and the original is left for the
    // writing.
    va_list again;
    va_copy(again, arguments);
    int length = std::vsnprintf(nullptr, 0, format, again);
    va_end(again);
    // A format that fails gives an empty text.
    std::string text(length > 0 ? length : 0, '\0');
    if (length > 0) std::vsnprintf(text.data(), text.size() + 1, format, arguments);
    return text;
}

void log(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    std::string line = formatList(format, arguments);
    va_end(arguments);
#ifdef __ANDROID__
    __android_log_write(ANDROID_LOG_DEBUG, "client", line.c_str());
#else
    // Added first, so that the line goes out in a single write.
    line += '\n';
    std::fwrite(line.data(), 1, line.size(), stderr);
#endif
}

std::string format(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    std::string text = formatList(format, arguments);
    va_end(arguments);
    return text;
}

}  // namespace engine
