#include "net/client_edition.h"

#include <algorithm>
#include <array>
#include <cstdlib>

#include "base/json.h"

namespace zrv::ZrvClientEdition {

namespace {

constexpr std::array<std::string_view, 5> GET_PATHS{"/v1/config", "/v1/client-policy", "/v1/heroes",
                                                    "/v1/profile", "/v1/store"};
constexpr std::array<std::string_view, 11> POST_PATHS{
    "/v1/auth/guest",      "/v1/auth/refresh", "/v1/auth/email/start",     "/v1/auth/email/verify",
    "/v1/auth/google",     "/v1/account/name", "/v1/account/confirmation", "/v1/profile/avatar",
    "/v1/profile/loadout", "/v1/profile/hero", "/v1/heroes/unlock"};

// "*" stands for an id.
constexpr std::array<std::string_view, 13> PLAY_PATHS{"/v1/rooms",
                                                      "/v1/rooms/join",
                                                      "/v1/rooms/*",
                                                      "/v1/rooms/*/ready",
                                                      "/v1/rooms/*/settings",
                                                      "/v1/rooms/*/start",
                                                      "/v1/rooms/*/allocation",
                                                      "/v1/rooms/*/leave",
                                                      "/v1/queue",
                                                      "/v1/queue/*",
                                                      "/v1/allocations/*",
                                                      "/v1/matches/*/admission",
                                                      "/v1/matches/*/result"};

constexpr std::size_t ID_SIZE = 36;

template <class List, class Value>
bool holds(const List& list, const Value& value) {
  return std::ranges::find(list, value) != list.end();
}

bool is_id(std::string_view text) {
  return text.size() == ID_SIZE &&
         text.find_first_not_of("0123456789abcdefABCDEF-") == std::string_view::npos;
}

bool matches(std::string_view path, std::string_view pattern) {
  const std::size_t star = pattern.find('*');
  if (star == std::string_view::npos) return path == pattern;
  const std::string_view rest = pattern.substr(star + 1);
  return path.size() == star + ID_SIZE + rest.size() && path.starts_with(pattern.substr(0, star)) &&
         path.ends_with(rest) && is_id(path.substr(star, ID_SIZE));
}

// Whether both have the same entries, in any order.
bool same_record(const Json& a, const Json& b) {
  if (!a.is_object() || !b.is_object() || a.size() != b.size()) return false;
  const auto entries = a.items();
  return std::all_of(entries.begin(), entries.end(), [&](const auto& entry) {
    return b.contains(entry.key()) && b[entry.key()] == entry.value();
  });
}

bool empty_or_missing(const Json& value) {
  return value.is_null() || value.empty();
}

}  // namespace

std::string config_path(const Features& features) {
  if (demo(features)) return "Content/demo-client-config.json";
  const char* chosen = std::getenv("ZRV_CLIENT_APP_CONFIG");
  return chosen && *chosen ? chosen : "Content/client-config.json";
}

bool request_allowed(std::string_view path, std::string_view method, const Json& body) {
  path = path.substr(0, path.find('?'));
  if (method == "POST" && path == "/v1/store/buy") return field(body, "currency") == "brox_points";
  if (method == "GET" && holds(GET_PATHS, path)) return true;
  if (method == "POST" && holds(POST_PATHS, path)) return true;
  if (method == "DELETE" && path == "/v1/account") return true;
  if (method != "GET" && method != "POST" && method != "DELETE") return false;
  return std::ranges::any_of(PLAY_PATHS, [&](std::string_view pattern) { return matches(path, pattern); });
}

bool policy_valid(const Json& body) {
  return field(body, "edition") == "demo" && field(body, "earned_only") == true &&
         field(body, "ranked") == false;
}

bool profile_valid(const Json& body) {
  if (!field(body, "cash").is_null() || !field(body, "gold").is_null()) return false;
  if (!same_record(field(body, "inventory"), field(body, "earned_inventory"))) return false;

  const Json& heroes = field(body, "heroes");
  const Json& earned = field(heroes, "earned");
  const Json& owned = field(heroes, "owned");
  if (!earned.is_array() || !owned.is_array()) return false;
  if (!std::ranges::all_of(owned, [&](const Json& hero) { return holds(earned, hero); })) return false;
  const Json& selected = field(heroes, "selected");
  if (!selected.is_null() && !holds(earned, selected)) return false;

  const Json& equipped = field(body, "equipped");
  if (equipped.is_object() && !equipped.empty()) return false;
  return empty_or_missing(field(field(body, "cosmetics"), "owned"));
}

}  // namespace zrv::ZrvClientEdition
