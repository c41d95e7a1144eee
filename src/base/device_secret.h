// Secrets kept on this device, such as the remembered password. They are enciphered with a key that never
// stands beside them, so a copied settings file gives nothing away.
#pragma once

#include <functional>
#include <optional>
#include <string>

namespace base {

// Hexadecimal text; empty for an empty secret and when the device has no key.
std::string hideSecret(const std::string& secret);
// Nothing when the text is damaged or comes from another device.
std::optional<std::string> revealSecret(const std::string& hidden);

// Hands in the system's secure key storage at the start: a function that gives the same 32 bytes every time.
// Without one the key lies in a file that nobody else can read: in the user's own data folder, on a phone in
// the one that backups leave out.
void setDeviceKey(std::function<std::string()> source);

}  // namespace base
