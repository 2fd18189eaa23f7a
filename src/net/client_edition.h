// The two editions of the client, and what the demo may ask of a backend and accept from it.
#pragma once

#include <string>
#include <string_view>

#include "base/features.h"
#include "base/json_fwd.h"

namespace zrv::ZrvClientEdition {

inline bool demo(const Features& features) {
  return features.brox_demo;
}

// The file that names the backend: a logical path of the shipped content, or the one that
// ZRV_CLIENT_APP_CONFIG tells.
std::string config_path(const Features& features);

// What the demo lets out; the query of the path does not count.
bool request_allowed(std::string_view path, std::string_view method, const Json& body);
// True for the rules of an earned-only, unranked economy.
bool policy_valid(const Json& body);
// True for a profile in which nothing was bought.
bool profile_valid(const Json& body);

}  // namespace zrv::ZrvClientEdition
