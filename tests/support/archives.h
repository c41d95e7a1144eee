// Zip archives, written as the tools for a phone's packages write them.
#pragma once

#include <minizip/zip.h>

#include <stdexcept>
#include <string>
#include <vector>

#include "engine/files.h"

using ArchiveEntries = std::vector<std::pair<std::string, std::string>>;  // names and contents

// Pictures, sounds and films are stored as they are; all else is compressed.
inline void writeArchive(const std::string& path, const ArchiveEntries& entries) {
    zipFile archive = zipOpen(path.c_str(), APPEND_STATUS_CREATE);
    if (!archive) throw std::runtime_error("can't write " + path);
    for (const auto& [name, content] : entries) {
        const bool isStored = name.ends_with(".png") || name.ends_with(".mp3") || name.ends_with(".mp4");
        const char padding[3] =
            {};  // the tools align stored files so, and the table of contents doesn't tell
        zipOpenNewFileInZip(archive, name.c_str(), nullptr, padding, isStored ? sizeof padding : 0, nullptr,
                            0, nullptr, isStored ? 0 : Z_DEFLATED, 1);
        zipWriteInFileInZip(archive, content.data(), content.size());
        zipCloseFileInZip(archive);
    }
    zipClose(archive, nullptr);
}

// Makes these files the game's packaged ones, inside "base.apk" in the folder.
inline void installPackage(const std::string& folder, ArchiveEntries assets) {
    for (auto& [name, content] : assets) name.insert(0, "assets/");
    writeArchive(folder + "base.apk", assets);
    if (!engine::Files::getInstance().openPackage(folder + "base.apk"))
        throw std::runtime_error("no package");
    engine::Files::getInstance().setPackagedPath(folder + "base.apk/assets");
}
