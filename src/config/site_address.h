// Addresses on the login site. They hold accounts, orders and what the player typed, so none is ever logged.
#pragma once

#include <initializer_list>
#include <string>
#include <utility>

namespace config {

// A page of the site, with a query whose values may be any text.
using SiteQuery = std::initializer_list<std::pair<const char*, std::string>>;
std::string siteAddress(const std::string& path, SiteQuery query);

// The signature that the site expects over the values of a request, written one after the other.
std::string siteSignature(const std::string& values);

}  // namespace config
