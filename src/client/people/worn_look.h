// A look as it is drawn: what a player chose, and what only cosmetics bring.
#pragma once

#include <optional>
#include <string>
#include <utility>

#include "base/json_fwd.h"
#include "sim/rules/avatar.h"

namespace zrv {

struct WornLook : Avatar {
  WornLook() = default;
  WornLook(Avatar chosen) : Avatar(std::move(chosen)) {}

  // Empty: none. They never travel; each client finds them in its catalogue.
  std::string shoes;    // a colour; without one they stay as the body has them
  std::string pattern;  // "camo" or "stripes" on the cloth; others are plain
  std::string extra;    // "crown"; the others are in head_wear.cpp

  bool operator==(const WornLook&) const = default;
};

// Nothing when it isn't valid as an avatar. Of the rest, what is no text counts as missing.
std::optional<WornLook> parse_look(const Json& value);
Json look_record(const WornLook& look);  // keys in alphabetical order

}  // namespace zrv
