/*
 * Reads, lists, creates and enciphers files, mostly through engine::Files, and keeps the notes
 * about files that updates should bring again. The AES functions at the outside only choose a
 * direction; cipherText, cipherFile and cipherFolder do the work, and all of them end in run. The
 * notes are lines appended to a text file in an update folder, and removing a damaged file writes
 * them first. Messages of the cipher functions go to the standard output.
 */
#include "base/file_tools.h"

#include <openssl/evp.h>

#include <algorithm>
#include <climits>
#include <filesystem>
#include <fstream>
#include <iostream>

#include "engine/files.h"

namespace {

const engine::Files& files() {
    return engine::Files::getInstance();
}

enum class Cipher { decrypt, encrypt };

void tell(const std::string& line) {
    std::cout << line << std::endl;
}

// Allows up to 63 bytes, of which run uses the first 32.
bool isKey(const std::string& key) {
    if (key.size() < 64) return true;
    tell("The secret key is too long.");
    return false;
}

// Works in place on whole blocks of 16 bytes and leaves the rest as it is, so the length stays the
// same: of 35 bytes 32 are changed and 3 are not. Both directions must agree on this. Padding is
// off because there is no final step; with it, deciphering would hold back the last block.
bool run(Cipher direction, std::string& text, std::string key) {
    key.resize(32);
    std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> cipher(EVP_CIPHER_CTX_new(),
                                                                           EVP_CIPHER_CTX_free);
    auto* bytes = reinterpret_cast<unsigned char*>(text.data());
    int size = 0;
    // The library takes lengths as int.
    return text.size() <= INT_MAX &&
           EVP_CipherInit_ex(cipher.get(), EVP_aes_256_ecb(), nullptr,
                             reinterpret_cast<const unsigned char*>(key.data()), nullptr,
                             direction == Cipher::encrypt) &&
           EVP_CIPHER_CTX_set_padding(cipher.get(), 0) &&
           EVP_CipherUpdate(cipher.get(), bytes, &size, bytes, text.size() / 16 * 16);
}

int cipherText(Cipher direction, const std::string& path, std::string& out, const std::string& key) {
    auto text = base::readFile(path);
    if (!text) {
        tell("Can not open fin file.");
        if (direction == Cipher::decrypt) tell(path);
        return 1;
    }
    if (!isKey(key) || !run(direction, *text, key)) return 1;
    // The result is appended, and only after success; a failure leaves `out` as it was.
    out += *text;
    return 0;
}

// Both paths may be the same, since the whole file is in memory before anything is written.
// cipherByDialogue relies on that.
int cipherFile(Cipher direction, const std::string& inPath, const std::string& outPath,
               const std::string& key) {
    auto text = base::readFile(inPath);
    if (!text) {
        tell("Can not open fin file.");
        return 1;
    }
    if (!isKey(key) || !run(direction, *text, key)) return 1;
    if (files().write(outPath, *text)) return 0;
    tell("Can not open fout file.");
    return 1;
}

// Answers 0 or -1, where the functions for single files answer 0 or 1.
int cipherFolder(Cipher direction, const std::string& inDir, const std::string& outDir,
                 const std::string& key) {
    if (!files().isDirectory(inDir)) {
        tell("InDir is not exist.");
        return -1;
    }
    if (!DoMkDir(outDir)) {
        tell("DoMkDir error.");
        return -1;
    }
    std::vector<std::string> names;
    ListDir(inDir, names);
    // Leaves names that can be joined to either folder: "in" and "in/a.txt" give "/a.txt", which
    // becomes "out/a.txt". When inDir ends with "/" the names have no leading one, so outDir must
    // end with "/" too.
    SplitDir(inDir, names);
    int result = 0;
    for (const std::string& name : names) {
        bool done = name.ends_with('/') ? DoMkDir(outDir + name)
                                        : cipherFile(direction, inDir + name, outDir + name, key) == 0;
        // One failure doesn't stop the others; it only shows in the result.
        if (!done) result = -1;
    }
    return result;
}

std::string readLine() {
    std::string line;
    std::getline(std::cin, line);
    return line.substr(0, line.find('\0'));
}

void cipherByDialogue(Cipher direction, const std::string& key) {
    const std::string action = direction == Cipher::encrypt ? "Encrypt" : "Decrypt";
    tell("input " + action + " Dir or File:");
    std::string path = readLine();
    std::error_code error;
    auto status = std::filesystem::status(path, error);
    if (!std::filesystem::exists(status)) {
        tell("input Dir or File is not exist.");
    } else if (std::filesystem::is_regular_file(status)) {
        // A single file is replaced by its result, while for a folder a second one is asked for.
        cipherFile(direction, path, path, key);
    } else if (std::filesystem::is_directory(status)) {
        tell("input " + action + " Out Dir:");
        if (cipherFolder(direction, path, readLine(), key) == 0) tell(action + " complete.");
    } else {
        tell("input string is not Dir not File.");
    }
}

}  // namespace

std::optional<std::string> base::readFile(const std::string& path) {
    std::error_code error;
    std::string full = std::filesystem::absolute(path, error);  // a plain path, not one of the game's data
    int64_t size = files().size(full);
    std::string bytes = files().readText(full);
    // The size tells an empty file from one that can't be read, since both give an empty text. A
    // file that was read only in part is refused too.
    if (size < 0 || bytes.size() != static_cast<size_t>(size)) return std::nullopt;
    return bytes;
}

// Answers the folder without its last slash: "a/b.txt" gives "a". A path without a slash comes
// back whole, by which DoMkFile recognises it.
std::string base::basename(const std::string& path) {
    return path.substr(0, path.find_last_of("/\\"));
}

// Adds to the list without clearing it, each name with the folder in front.
void ListDir(const std::string& path, std::vector<std::string>& list) {
    std::string folder = path.empty() || path.ends_with('/') ? path : path + '/';
    for (const std::string& name : files().list(path)) list.push_back(folder + name);
}

void SplitDir(const std::string& dir, std::vector<std::string>& list) {
    for (std::string& entry : list) {
        if (entry.starts_with(dir)) entry.erase(0, dir.size());
    }
}

bool DoMkDir(const std::string& path) {
    return files().makeDirectories(path);
}

bool DoMkFile(const std::string& path) {
    std::error_code error;
    // An empty path also answers true, although nothing is created.
    if (path.empty() || std::filesystem::exists(path, error)) return true;
    std::string folder = base::basename(path);
    if (folder == path) return false;
    DoMkDir(folder);
    // Opening for appending creates the file, and would not cut one that has appeared in the
    // meantime.
    return std::ofstream(path, std::ios::app).is_open();
}

void WriteToFile(const std::string& path, const std::string& text) {
    if (DoMkFile(path)) std::ofstream(path, std::ios::app) << text;
}

void LogOut(const std::string& text, bool) {
    static const std::string* path = [] {
        constexpr int64_t mostKept = 1 << 20;
        const auto* file = new std::string(files().getWritablePath() + "LogOut.txt");
        // Checked once, at the first line of a run: a log above 1 MiB is dropped and begun anew,
        // but within the run it may grow past that.
        if (files().size(*file) > mostKept) files().remove(*file);
        return file;
    }();
    WriteToFile(*path, text);
}

int EncryptAes(const std::string& path, std::string& out, const std::string& key) {
    return cipherText(Cipher::encrypt, path, out, key);
}

int DecryptAes(const std::string& path, std::string& out, const std::string& key) {
    return cipherText(Cipher::decrypt, path, out, key);
}

int EncryptAesFile(const std::string& inPath, const std::string& outPath, const std::string& key) {
    return cipherFile(Cipher::encrypt, inPath, outPath, key);
}

int DecryptAesFile(const std::string& inPath, const std::string& outPath, const std::string& key) {
    return cipherFile(Cipher::decrypt, inPath, outPath, key);
}

int EncryptAesDir(const std::string& inDir, const std::string& outDir, const std::string& key) {
    return cipherFolder(Cipher::encrypt, inDir, outDir, key);
}

int DecryptAesDir(const std::string& inDir, const std::string& outDir, const std::string& key) {
    return cipherFolder(Cipher::decrypt, inDir, outDir, key);
}

void ToCmdEncrypt(const std::string& key) {
    cipherByDialogue(Cipher::encrypt, key);
}
void ToCmdDecrypt(const std::string& key) {
    cipherByDialogue(Cipher::decrypt, key);
}

std::string base::updateFolder() {
    return engine::Files::getInstance().getWritablePath() + "upd/";
}

void base::noteForUpdate(const std::string& names, const std::string& folder) {
    WriteToFile(notesPath(folder), names + '\n');
}

std::string base::notesPath(const std::string& folder) {
    return folder + "fetched.txt";
}

void base::noteFetched(const std::string& name) {
    noteForUpdate(name);
}

// Only the chosen server's folder is searched before that of everybody's updates. What is gone may have been
// in either.
void base::noteDamagedFile(const std::string& name) {
    const std::vector<std::string> folders = files().getSearchPaths();
    const auto everybodys = std::ranges::find(folders, updateFolder());
    // Compared as text, so the search path must spell the folder exactly as updateFolder does,
    // with the closing slash. Without it nothing is noted.
    if (everybodys == folders.end()) return;
    // Includes the folder of everybody's updates itself: if a server's folder stands before it,
    // both get the note, and folders behind it get none.
    for (auto folder = folders.begin(); folder <= everybodys; ++folder) noteForUpdate(name, *folder);
}

void base::removeDamagedFile(const std::string& name) {
    const std::string found = files().fullPath(name);
    // Only what lies in the writable folder may go; a file found elsewhere, such as in the
    // package, is neither noted nor removed.
    if (!found.starts_with(files().getWritablePath())) return;
    // Noted before it is removed, so that an interruption between the two can't lose the file
    // without a note.
    noteDamagedFile(name);
    files().remove(found);
}
