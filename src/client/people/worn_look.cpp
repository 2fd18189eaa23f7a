/*
 * Turns a look into JSON and back, leaving the avatar's part to ZrvRules and taking the remaining
 * texts through one table that both directions share.
 */
#include "client/people/worn_look.h"

#include <array>
#include <map>

#include "base/json.h"

namespace zrv {
namespace {

constexpr std::array<std::pair<const char*, std::string WornLook::*>, 3> EXTRAS{
    {{"shoes", &WornLook::shoes}, {"pattern", &WornLook::pattern}, {"extra", &WornLook::extra}}};

}  // namespace

std::optional<WornLook> parse_look(const Json& value) {
  const auto avatar = ZrvRules::parse_avatar(value);
  if (!avatar) return std::nullopt;
  WornLook look(*avatar);
  for (const auto& [key, member] : EXTRAS) look.*member = read_text(field(value, key)).value_or("");
  return look;
}

Json look_record(const WornLook& look) {
  const Json avatar = ZrvRules::avatar_record(look);
  std::map<std::string, Json> sorted;
  for (const auto& [key, value] : avatar.items()) sorted[key] = value;
  // Empty texts are left out; parse_look reads a missing key as empty, so they survive the way
  // there and back.
  for (const auto& [key, member] : EXTRAS)
    if (!(look.*member).empty()) sorted[key] = look.*member;
  return Json(sorted);
}

}  // namespace zrv
