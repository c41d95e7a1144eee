// Unpacks the archives of the hot update.
#pragma once

#include <string>

class ZipTool {
public:
    // Unpacks into the folder that holds the archive. Unless the existing ones are kept, the files there are
    // removed first, but for folders and ".zip" files. An archive that would write outside the folder is
    // refused before anything changes. On a later failure the files written so far stay, each of them whole.
    static bool decompress(const std::string& zipPath, bool keepExisting);
};
