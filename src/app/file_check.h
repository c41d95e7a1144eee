// Which files of an update aren't on the device? That is asked before anything is fetched and again when all
// has come. The answer follows from the host's list and the device alone, however things came: where a file
// of a name isn't the right one, what it belongs to is missing. It reads files, so it runs beside the main
// thread.
//
// The device's own list vouches for what is here in that version. Only what the lists tell apart is looked
// at, and what was noted. A file can be here twice: as a copy in the folder of the list, which wins, and in
// the package.
#pragma once

#include <set>
#include <string>
#include <vector>

#include "app/archive_records.h"
#include "app/update_list.h"
#include "base/zip_tool.h"

class FileCheck {
public:
    // Everybody's files may also be in the installed package. The list of a server may name everybody's.
    FileCheck(std::string folder, UpdateList listed, bool isForEverybody);

    // Whether the lists and notes leave anything to look at.
    bool isNeeded() const;
    void look();

    const UpdateList listed;        // by the host
    std::set<std::string> missing;  // to be fetched
    std::set<std::string> packed;   // archives that lie here and wait to be unpacked

    // Where a file belongs, and as which one it is expected.
    std::string placeOf(const downLoadItemInfo& file) const;
    const downLoadItemInfo& expected(const downLoadItemInfo& file) const;
    // It has been fetched to its place.
    void came(const downLoadItemInfo& file);

    // Unpacks the files that belong to the archive, and those of which there is none yet.
    ZipTool::Outcome unpack(const std::string& archive);

    // What is here for certain.
    UpdateList list() const;
    // Writes that once the files are on the disk: a power cut could leave them empty for good. Only then
    // outdated copies go. False when it can't be written.
    bool save();

private:
    bool store(const UpdateList& list);
    bool isKnown(const downLoadItemInfo& file) const;
    bool isEverybodys(const downLoadItemInfo& file) const { return !m_isForEverybody && file.isPreload(); }
    bool isOwnArchive(const downLoadItemInfo& file) const;
    void lookAtArchives(std::set<std::string>& names);
    void lookForPacked(const downLoadItemInfo& archive);
    void lookAt(const std::string& name);
    bool isHere(const downLoadItemInfo& file);
    bool isInstalled(const downLoadItemInfo& file) const;
    bool isThere(const std::string& name, const ArchiveRecords::File& file) const;
    bool isAnyThere(const std::string& name) const;
    ArchiveRecords::Record recordOf(const std::string& archive) const;
    std::string singleBeside(const downLoadItemInfo& archive, const std::string& name) const;

    const std::string m_folder, m_listPath;
    const bool m_isForEverybody;
    UpdateList m_stored;      // the device's list, or that of the package while there is none
    UpdateList m_known;       // what is known to be here
    UpdateList m_installed;   // what the package names
    UpdateList m_everybodys;  // for the list of a server
    ArchiveRecords m_records;
    std::string m_notes;
    std::vector<std::string> m_unsettled;  // files that may not have reached the disk
    std::set<std::string> m_outdated;      // copies
};
