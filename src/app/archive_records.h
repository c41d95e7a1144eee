// What was in the archives of an update. Several may hold a file of one name, and the host may list one of
// that name besides, so this decides whose file belongs there, in whatever order they came.
//
// A record stays for each archive, in the folder of its list. It is written before any of the archive's files
// is, so whatever ends the unpacking half way, the names that it may have touched are known.
#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "app/update_list.h"

class ArchiveRecords {
public:
    struct File {
        int64_t size = 0;
        uint32_t checksum = 0;  // CRC-32
        std::string single;     // the digest of the single file that was listed when the archive came
    };
    struct Record {
        std::string md5;                    // of the archive
        std::map<std::string, File> files;  // by their paths in a list
        bool hasReplaced = false;           // whether there were files of these names before
    };
    // "week10.zip" follows "week9.zip".
    struct ByNumber {
        bool operator()(const std::string& one, const std::string& other) const;
    };

    explicit ArchiveRecords(std::string folder) : m_folder(std::move(folder)) {}

    // Once for each archive that is asked for below.
    void read(const std::string& archive);
    // Null for an archive that never came, or came before there were records.
    const Record* find(const std::string& archive) const;
    // Notes the names that this record lacks and the former had: other files belong there now. False when it
    // can't be written.
    bool write(const std::string& archive, Record record);

    // The listed archive whose file belongs at a name: the last by its path, unless the single file of that
    // name has changed after the archive came. Empty when it is the single file, or nobody's.
    std::string ownerOf(const std::string& name, const UpdateList& listed) const;

    // As an archive names its files, and as a list does.
    static std::string pathOf(const std::string& archive, const std::string& entry);

private:
    std::string placeOf(const std::string& archive) const;

    const std::string m_folder;
    std::map<std::string, Record, ByNumber> m_records;
};
