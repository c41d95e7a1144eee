// Tools over files and folders named by plain paths, and the cipher of the game's script files.
#pragma once

#include <optional>
#include <string>
#include <vector>

namespace base {

// Where updated and downloaded files lie, ending in a separator.
std::string updateFolder();

// What an update list vouches for can change without it: files are fetched into the folder of everybody's
// updates when they are needed, and damaged ones go. Their names, by which a list knows them, are noted in
// the list's folder, and its next update looks at them again.
void noteForUpdate(const std::string& names, const std::string& folder = updateFolder());  // one a line
std::string notesPath(const std::string& folder = updateFolder());
void noteFetched(const std::string& name);
// One that is damaged or gone, in that folder and the chosen server's.
void noteDamagedFile(const std::string& name);

// Notes it and removes the copy that the search paths find, lest it hide the one that is fetched. What came
// with the game stays.
void removeDamagedFile(const std::string& name);

// The whole file, or nothing when it can't be read to its end.
std::optional<std::string> readFile(const std::string& path);

// The part before the last "/" or backslash: the folder. The whole path when there is none. Not a global
// name: the C library's function of that name answers the other part.
std::string basename(const std::string& path);

}  // namespace base

// Appends the full path of every entry, folders ending in "/"; SplitDir cuts the folder off again.
void ListDir(const std::string& path, std::vector<std::string>& list);
void SplitDir(const std::string& dir, std::vector<std::string>& list);

// Make what is missing, with the folders above. True when it stands.
bool DoMkDir(const std::string& path);
bool DoMkFile(const std::string& path);  // false for a missing file named without a folder

// Appends to a file, making it when it is missing; texts end their lines themselves. LogOut appends to
// "LogOut.txt" in the writable directory; a start that finds more than a megabyte in it begins it anew.
void WriteToFile(const std::string& path, const std::string& text);
void LogOut(const std::string& text, bool unused = false);

// The cipher: every whole block of 16 bytes on its own with AES-256, the rest of the file in the clear. A key
// has fewer than 64 bytes, of which 32 count. Failures are told on standard output. 0 is success.

// A file to a text, which is appended.
int EncryptAes(const std::string& path, std::string& out, const std::string& key);
int DecryptAes(const std::string& path, std::string& out, const std::string& key);

// A file to another or to itself; the old target stands until the new one is complete.
int EncryptAesFile(const std::string& inPath, const std::string& outPath, const std::string& key);
int DecryptAesFile(const std::string& inPath, const std::string& outPath, const std::string& key);

// Every file directly in a folder. Both names end in a separator.
int EncryptAesDir(const std::string& inDir, const std::string& outDir, const std::string& key);
int DecryptAesDir(const std::string& inDir, const std::string& outDir, const std::string& key);

// Enciphering and deciphering as a dialogue with the user on the console.
void ToCmdEncrypt(const std::string& key);
void ToCmdDecrypt(const std::string& key);
