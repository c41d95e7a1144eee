/*
 * Enciphers short secrets for storage and deciphers them again. hideSecret and revealSecret both
 * go through run, which asks keySource for the key at each call. Unless setDeviceKey has replaced
 * it, that source is keyOfUser, which reads the key's file or makes a new key. Every failure on
 * the way, from a missing key to a mark that doesn't match, comes back as an empty text or as
 * nothing.
 */
#include "base/device_secret.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

#include <cstdlib>
#include <filesystem>

#include "base/codecs.h"
#include "engine/files.h"
#include "engine/view.h"

namespace base {

// Hidden form: the nonce, the enciphered secret and the mark that proves it unchanged (AES-256-GCM).
static constexpr size_t keySize = 32, nonceSize = 12, markSize = 16;
static constexpr const char* keyName = "device.key";

static std::string randomBytes(size_t size) {
    std::string bytes(size, '\0');
    // An empty answer means failure; run then refuses it because of its length.
    return RAND_bytes(reinterpret_cast<unsigned char*>(bytes.data()), size) == 1 ? bytes : "";
}

// A phone's backups take the settings along, but never this folder. A key that an earlier version left beside
// the settings moves there, and serves where it is when it can't.
static std::string keyFolderOnPhone(const std::string& besideSettings) {
    const engine::Files& files = engine::Files::getInstance();
    const std::string folder =
        (std::filesystem::path(files.getWritablePath()) / "../no_backup/").lexically_normal();
    if (!files.exists(besideSettings + keyName)) return folder;
    files.makeDirectories(folder);
    // When the move fails the old folder stays in use: a new key in the other folder would make
    // every secret stored so far unreadable.
    return files.rename(besideSettings + keyName, folder + keyName) ? folder : besideSettings;
}

// On a computer XDG_DATA_HOME comes first, then ".local/share" under HOME, and the folder beside
// the settings only when neither is set.
static std::string keyFolder() {
    auto folderIn = [](const char* variable) {
        const char* folder = std::getenv(variable);
        return std::string(folder ? folder : "");
    };
    const std::string besideSettings = engine::Files::getInstance().getWritablePath() + "key/";
    if (engine::View::getInstance().isOnPhone()) return keyFolderOnPhone(besideSettings);
    std::string folder = folderIn("XDG_DATA_HOME");
    if (folder.empty() && !folderIn("HOME").empty()) folder = folderIn("HOME") + "/.local/share";
    return folder.empty() ? besideSettings : folder + "/game_client/";
}

static void keep(const std::string& key, const std::string& folder) {
    std::error_code error;
    engine::Files::getInstance().makeDirectories(folder);
    // The folder is closed to others before the key is written into it. If that fails, the key
    // isn't written.
    std::filesystem::permissions(folder, std::filesystem::perms::owner_all, error);
    if (!error) engine::Files::getInstance().write(folder + keyName, key);
}

// A new key that can't be written serves until the process ends.
static std::string keyOfUser() {
    // Made once for the process, so that secrets hidden earlier can still be revealed when the key
    // could not be written.
    static const std::string made = randomBytes(keySize);
    const std::string folder = keyFolder();
    const std::string key = engine::Files::getInstance().readText(folder + keyName);
    // A file of any other length counts as no key, and keep writes the new one in its place.
    if (key.size() == keySize) return key;
    keep(made, folder);
    return made;
}

static std::function<std::string()>& keySource() {
    static auto* source = new std::function<std::string()>(keyOfUser);
    return *source;
}

// Belongs before the first use of a secret: what was hidden with one key can't be revealed with
// another.
void setDeviceKey(std::function<std::string()> source) {
    keySource() = std::move(source);
}

// Runs the cipher over the text; `mark` is written when enciphering and proved when deciphering.
static bool run(bool encipher, const std::string& nonce, std::string& text, std::string& mark) {
    std::string key = keySource()();
    // The cipher reads 32 and 12 bytes through bare pointers and can't notice a shorter text.
    if (key.size() != keySize || nonce.size() != nonceSize) return false;
    auto bytes = [](std::string& s) { return reinterpret_cast<unsigned char*>(s.data()); };
    std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> cipher(EVP_CIPHER_CTX_new(),
                                                                           EVP_CIPHER_CTX_free);
    int size = 0;
    // The order matters: the mark must be set before the final step when deciphering, and exists
    // only after it when enciphering. The text is changed in place and keeps its length. After a
    // failure it may hold unproved bytes, so callers must drop it.
    return EVP_CipherInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, bytes(key),
                             reinterpret_cast<const unsigned char*>(nonce.data()), encipher) &&
           EVP_CipherUpdate(cipher.get(), bytes(text), &size, bytes(text), text.size()) &&
           (encipher || EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_TAG, markSize, mark.data())) &&
           EVP_CipherFinal_ex(cipher.get(), bytes(text) + size, &size) &&
           (!encipher || EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_GET_TAG, markSize, mark.data()));
}

std::string hideSecret(const std::string& secret) {
    // Each call needs a fresh nonce, because GCM loses its protection when one is used twice with
    // the same key. The same secret therefore looks different each time; one of 8 bytes gives 36
    // bytes, or 72 digits.
    std::string nonce = randomBytes(nonceSize), text = secret, mark(markSize, '\0');
    if (secret.empty() || !run(true, nonce, text, mark)) return "";
    return toHex(nonce + text + mark);
}

std::optional<std::string> revealSecret(const std::string& hidden) {
    // The counterpart of hideSecret, which gives an empty text for an empty secret.
    if (hidden.empty()) return "";
    std::string bytes = fromHex(hidden);
    // Also catches text that isn't hexadecimal, for which fromHex answers empty, and keeps the
    // subtraction below from wrapping round.
    if (bytes.size() < nonceSize + markSize) return std::nullopt;
    std::string text = bytes.substr(nonceSize, bytes.size() - nonceSize - markSize);
    std::string mark = bytes.substr(bytes.size() - markSize);
    if (!run(false, bytes.substr(0, nonceSize), text, mark)) return std::nullopt;
    return text;
}

}  // namespace base
