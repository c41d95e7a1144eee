// One line to the system's log (the Android log there, standard error on a desktop).
#pragma once

#include <string>

namespace engine {

// Formats like printf. Lines may come from every thread and are never mixed.
[[gnu::format(printf, 1, 2)]] void log(const char* format, ...);

// Text in printf's form, of any length.
[[gnu::format(printf, 1, 2)]] std::string format(const char* format, ...);

}  // namespace engine
