// What a phone has in other places than a desktop: the game's data, fonts and trusted certificates.
#pragma once

#include <string>

namespace engine {

// Before the launch. The activity, which Java knows by now, names the application's package; the game's data
// lie in its "assets/". The system's folders are looked for below `root`, which ends in a separator. The view
// learns that it is on a phone. False, with a line in the log, when the package can't be read.
bool settleOnPhone(const std::string& writableFolder, const std::string& root);

}  // namespace engine
