/*
 * Keeps a record of each archive's files, in memory and as a text file under "unpacked/", and
 * decides from these which archive a file name belongs to. Lookups see only what is in memory, so
 * an archive has to be read before it is looked up, replaced or considered as an owner. The order
 * of the map, by the numbers in the names, settles which archive is the last.
 */
#include "app/archive_records.h"

#include <algorithm>
#include <cctype>
#include <filesystem>
#include <ranges>
#include <sstream>

#include "base/file_tools.h"
#include "engine/files.h"

using engine::Files;

// Takes the number at the front of a text, without zeros before it.
static std::string_view takeNumber(std::string_view& text) {
    const std::string_view digits = text.substr(0, text.find_first_not_of("0123456789"));
    text.remove_prefix(digits.size());
    // For "007" this gives "7". For "000" nothing but zeros is found, and the minimum keeps the
    // start within the text, where substr would otherwise throw; the result is empty and so less
    // than any other number.
    return digits.substr(std::min(digits.find_first_not_of('0'), digits.size()));
}

// Runs of digits are compared first by length, then as text, so no number is too long. For
// "week9.zip" and "week10.zip", "week" is equal, then "9" is shorter than "10" and comes first.
bool ArchiveRecords::ByNumber::operator()(const std::string& one, const std::string& other) const {
    std::string_view left = one, right = other;
    while (!left.empty() && !right.empty()) {
        if (std::isdigit(static_cast<unsigned char>(left.front())) &&
            std::isdigit(static_cast<unsigned char>(right.front()))) {
            const std::string_view number = takeNumber(left), otherNumber = takeNumber(right);
            if (number.size() != otherNumber.size()) return number.size() < otherNumber.size();
            if (number != otherNumber) return number < otherNumber;
            continue;
        }
        if (left.front() != right.front()) return left < right;
        left.remove_prefix(1);
        right.remove_prefix(1);
    }
    // Names such as "week1" and "week01" are equal up to here. The plain comparison keeps them
    // apart, as the map would otherwise take them for one key.
    return left.empty() && right.empty() ? one < other : left.empty();
}

std::string ArchiveRecords::pathOf(const std::string& archive, const std::string& entry) {
    // Entries count from the archive's own folder: "b.txt" in "map/week9.zip" becomes "map/b.txt".
    // Only the text is worked on, not the disk.
    const std::filesystem::path folder = std::filesystem::path(archive).parent_path();
    return (folder / entry).lexically_normal().string();
}

std::string ArchiveRecords::placeOf(const std::string& archive) const {
    return m_folder + "unpacked/" + archive + ".txt";
}

// Plain lines, as the names may be in any encoding.
void ArchiveRecords::read(const std::string& archive) {
    if (m_records.contains(archive)) return;
    std::istringstream text(Files::getInstance().readText(placeOf(archive)));
    Record record;
    // A missing or empty file fails here and leaves no record, so find gives null.
    if (!(std::getline(text, record.md5, '\t') >> record.hasReplaced >> std::ws)) return;
    File file;
    std::string name;
    // The digest may be empty between its two tabs. The name stands last and runs to the end of
    // the line, so it may hold spaces. The first line that doesn't fit ends the reading, and the
    // files before it are kept.
    while (text >> file.size >> file.checksum && text.get() == '\t' &&
           std::getline(text, file.single, '\t') && std::getline(text, name)) {
        record.files[name] = file;
    }
    m_records[archive] = std::move(record);
}

const ArchiveRecords::Record* ArchiveRecords::find(const std::string& archive) const {
    const auto record = m_records.find(archive);
    return record == m_records.end() ? nullptr : &record->second;
}

bool ArchiveRecords::write(const std::string& archive, Record record) {
    // Has to happen before the new record takes the former's place below.
    if (const Record* former = find(archive)) {
        std::string gone;
        for (const auto& [name, file] : former->files) {
            if (!record.files.contains(name)) gone += name + '\n';
        }
        if (!gone.empty()) base::noteForUpdate(gone, m_folder);
    }
    std::ostringstream text;
    text << record.md5 << '\t' << record.hasReplaced << '\n';
    for (const auto& [name, file] : record.files)
        text << file.size << ' ' << file.checksum << '\t' << file.single << '\t' << name << '\n';
    const std::string place = placeOf(archive);
    Files::getInstance().makeDirectories(base::basename(place));
    // Memory changes only after the file is written; on failure the former record stays in force.
    if (!Files::getInstance().write(place, text.str())) return false;
    m_records[archive] = std::move(record);
    return true;
}

std::string ArchiveRecords::ownerOf(const std::string& name, const UpdateList& listed) const {
    // From the last archive to the first, so "week10.zip" is asked before "week9.zip".
    for (const auto& [archive, record] : m_records | std::views::reverse) {
        const auto file = record.files.find(name);
        if (file == record.files.end() || !listed.contains(archive)) continue;
        const auto single = listed.find(name);
        // If the digest noted with the archive was "a1" and the list now has "b2", the single file
        // is the newer one and the search ends, without trying earlier archives. A name that isn't
        // listed singly counts as unchanged.
        const bool hasChanged = single != listed.end() && single->second.md5 != file->second.single;
        return hasChanged ? "" : archive;
    }
    return "";
}
