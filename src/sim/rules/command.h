// What a player or a bot wants to do in one tick.
#pragma once

#include <cstdint>
#include <optional>

#include "base/json_fwd.h"
#include "sim/rules/call_ins.h"
#include "sim/rules/constants.h"
#include "sim/rules/hands.h"
#include "sim/rules/throwables.h"

namespace zrv {

struct Command {
  std::int64_t tick = 0;
  std::int64_t view_tick = 0;  // the tick of the world that the player saw when acting
  std::int64_t sequence = 0;
  double move_x = 0.0;  // to the right
  double move_y = 0.0;  // backwards: -1 is straight ahead
  double yaw = 0.0;
  double pitch = 0.0;
  bool fire = false;
  bool aim = false;
  bool interact = false;
  bool reload = false;
  bool jump = false;
  bool sprint = false;
  int weapon_slot = 1;
  CallIn call_in = CallIn::none;
  bool grenade = false;  // held to cook, released to throw
  bool medkit = false;
  ViewMode view_mode = ViewMode::first_person;
  // Unset: the fighter keeps what it has.
  std::optional<bool> crouch;
  std::optional<Throwable> throwable;

  bool operator==(const Command&) const = default;
};

namespace ZrvRules {

inline constexpr double MAX_PITCH = 85.0 * 3.14159265358979323846 / 180.0;
// The most that a command may turn from the one before, about each axis: 720 degrees a second.
inline constexpr double TURN_PER_TICK = 4.0 * 3.14159265358979323846 / HZ;
inline constexpr int COMMAND_LATE_TICKS = 6;
inline constexpr int COMMAND_EARLY_TICKS = 2;
inline constexpr int HOLD_TICKS = 7;  // how long the last command is repeated when none arrives

// The neutral command: stands upright and still, holds the rifle slot and a frag grenade.
Command command(std::int64_t tick, std::int64_t sequence);

// What stands for a missing command: the last one again, but nothing is pressed anew.
Command held(const Command& last, std::int64_t tick);

// The command together with what was pressed in an earlier one that did not go out.
Command with_presses(Command command, const Command& earlier);

// Ranges, order and age. Callers without a previous sequence pass -1.
bool valid_command(const Command& command, std::int64_t server_tick, std::int64_t previous_sequence);

// The shape of a received record: all 18 fields, of their types, and none but the two optional ones.
std::optional<Command> parse_command(const Json& value);
Json command_record(const Command& command);

}  // namespace ZrvRules
}  // namespace zrv
