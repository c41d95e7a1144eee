#include "app/new_package.h"

#include <filesystem>
#include <set>

#include "app/update_list.h"
#include "base/md5.h"
#include "engine/files.h"

using engine::Files;

// A phone installs each package at a path of its own.
static std::string installedPackage() {
    const std::string path = Files::getInstance().getPackagedPath();
    std::string package = path;
    for (const char* name : {update::listName, "config.xml", "deployment.ini"})
        package += '\n' + base::fileDigest(path + name);
    return package;
}

// The note of the package goes first and is written last, so whatever ends this half way, the next start does
// it again.
void update::followNewPackage(const std::string& folder) {
    const Files& files = Files::getInstance();
    const std::string note = folder + "installed_package.txt", package = installedPackage();
    if (files.readText(note) == package || !files.makeDirectories(folder)) return;

    files.remove(note);
    files.remove(folder + listName);
    files.removeDirectory(folder + "unpacked/");
    std::set<std::string> changed{folder};
    UpdateList list;
    if (folder == base::updateFolder()) {
        readJson(list, installedListPath());
        files.remove(files.getWritablePath() + lastAnswerName);
        changed.insert(files.getWritablePath());
    }
    bool isAnythingLeft = false;
    std::error_code error;
    for (std::filesystem::recursive_directory_iterator entry(folder, error), end; !error && entry != end;
         entry.increment(error)) {
        std::error_code ignored;
        if (entry->is_directory(ignored)) continue;
        const std::string copy = entry->path(), name = copy.substr(folder.size());
        if (files.exists(files.getPackagedPath() + name) && files.remove(copy)) {
            changed.insert(base::basename(copy));
        } else {
            list.erase(name);
            isAnythingLeft = true;
        }
    }
    // Without a list of its own the folder has that of the package, or a server's has everybody's. Neither
    // tells what is left here.
    if (isAnythingLeft && !writeJson(list, folder + listName)) return;
    files.flushAll({changed.begin(), changed.end()});
    if (!error) files.write(note, package);
}
