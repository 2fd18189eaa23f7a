// Who stands with whom: a team, or in Free For All a fighter with his homies.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "sim/rules/modes.h"

namespace zrv {

class ZrvActor;

// Compared and copied like a number. On the wire "red", "blue", or "a" and an actor id; "a0" is nobody's.
class Side {
 public:
  constexpr Side() = default;
  constexpr explicit Side(Team team) : key_(team == Team::red ? -1 : team == Team::blue ? -2 : 0) {}
  static constexpr Side of_fighter(int actor_id) {
    Side side;
    side.key_ = actor_id;
    return side;
  }
  static std::optional<Side> parse(std::string_view text);
  std::string text() const;

  constexpr bool operator==(const Side&) const = default;
  constexpr auto operator<=>(const Side&) const = default;

 private:
  int key_ = 0;
};

}  // namespace zrv
