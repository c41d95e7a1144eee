// Whom the web library trusts. On a desktop it knows that itself; on a phone it has to be told.
#pragma once

#include <string>

namespace engine {

// From now on the certificates in the files of this folder are the trusted ones. False, and nothing changes,
// when it holds none.
bool trustCertificatesIn(const std::string& folder);

// Tells a handle of the web library, on any thread. Every handle needs it.
void applyTrustedCertificates(void* handle);

}  // namespace engine
