// The login site: the addresses of its pages and of its signed requests. They hold what the player typed, so
// none of them is ever logged.
#pragma once

#include <string>

#include "engine/http_client.h"

namespace login::site {

std::string userAgreementAddress(const std::string& site);
std::string privacyAddress();

// The answer of the real-name check carries the account as its tag.
using Answered = engine::Callback<void(const engine::HttpResponse&)>;
void checkRealName(const std::string& account, const std::string& name, const std::string& identityCard,
                   const Answered& answered);
void sendPhoneCode(const std::string& phone, const Answered& answered);
void listAccounts(const std::string& phone, const std::string& code, const Answered& answered);

}  // namespace login::site
