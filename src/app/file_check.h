// Finds out which files of an update the device lacks. It reads files, so it runs beside the main thread.
//
// A file can be here twice: as a copy in the folder of the updates, which wins, and in the installed package,
// whose list vouches for it. The device's own list tells in which versions the copies came. No list tells
// what came out of archives: those files may lie over any copy.
#pragma once

#include <string>
#include <vector>

#include "app/update_list.h"

class FileCheck {
public:
    // `known` is the list at `listPath`, or what serves while there is none; what it names may be here in
    // another version all the same, and is added then. The files of one server are in no package.
    FileCheck(std::string folder, std::string listPath, UpdateList known, bool hasPackage);

    // A file of the host's list that may be here in another version, or not at all.
    void add(const downLoadItemInfo& file) { m_doubtful.push_back(file); }
    bool isEmpty() const { return m_doubtful.empty(); }

    // Finds what is missing, and what an update had brought before it ended half way.
    void look();
    // Removes outdated copies where the package has the right version. Whatever is going to change is struck
    // from the device's list first: the update may end half way, and the host list the former version again.
    // False when the list can't be written.
    bool prepare();

    UpdateList known;  // what the device's list may go on vouching for
    std::vector<downLoadItemInfo> missing;
    std::vector<std::string> arrived;  // their paths in the list

private:
    bool isKnown(const downLoadItemInfo& file) const;
    bool isHere(const downLoadItemInfo& file);
    bool isInstalled(const downLoadItemInfo& file) const;

    const std::string m_folder, m_listPath;
    const bool m_hasPackage;
    std::vector<downLoadItemInfo> m_doubtful;

    UpdateList m_installed;
    bool m_hadArchives = false;
    std::vector<std::string> m_outdated;  // copies
};
