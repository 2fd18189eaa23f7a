// The clock, the sides and the plain numbers of the game. One tick is 1/30 s.
#pragma once

#include <array>
#include <cstdint>
#include <string_view>

#include "base/names.h"

namespace zrv {

enum class Team : std::uint8_t { none, red, blue };
constexpr std::array<std::string_view, 3> names_of(Team) {
  return {"none", "red", "blue"};
}
constexpr Team other_team(Team team) {
  return team == Team::red ? Team::blue : Team::red;
}

enum class Phase : std::uint8_t { warmup, active, finishing };
constexpr std::array<std::string_view, 3> names_of(Phase) {
  return {"warmup", "active", "finishing"};
}

namespace ZrvRules {

inline constexpr int HZ = 30;
inline constexpr double TICK_SECONDS = 1.0 / HZ;

inline constexpr double WALK = 5.0;
inline constexpr double SPRINT = 7.5;
inline constexpr double JUMP = 4.5;
inline constexpr double GRAVITY = -18.0;

inline constexpr int PHONE_TICKS = 54;
inline constexpr int MAX_ACTORS = 12;  // homies included
inline constexpr int MAX_CORE_ACTORS = 8;
inline constexpr int MAX_TEAM = 4;
inline constexpr int RESPAWN_TICKS = 150;
inline constexpr int PROTECTION_TICKS = 60;
inline constexpr int REWIND_TICKS = 20;
inline constexpr int ASSIST_TICKS = 300;

inline constexpr int REP_KILL = 100;
inline constexpr int REP_CAPTURE = 150;
inline constexpr int REP_DRIVEBY_KILL = 50;
inline constexpr int REP_MAX = 2000;

inline constexpr int GRENADE_FUSE_TICKS = 90;
inline constexpr double GRENADE_RADIUS = 6.0;
inline constexpr int GRENADE_DAMAGE = 110;
inline constexpr double GRENADE_THROW_SPEED = 14.0;
inline constexpr int GRENADE_COOLDOWN_TICKS = 30;
inline constexpr int MEDKIT_HEAL = 50;
inline constexpr int MEDKIT_COOLDOWN_TICKS = 90;
inline constexpr double HOLLOW_POINT_MULT = 1.15;
inline constexpr int RPG_RESPAWN_TICKS = 1800;
inline constexpr double THIRD_PERSON_SPREAD = 1.6;
inline constexpr double AIM_SPREAD = 0.55;

inline constexpr double DRIVEBY_OUTER = 55.0;
inline constexpr double DRIVEBY_INNER = 36.0;
inline constexpr double DRIVEBY_ENTRY_SPEED = 12.0;
inline constexpr double DRIVEBY_CRUISE_SPEED = 4.5;

// The nickname that a bot goes by when it has no name of its own.
std::string_view bot_name(int actor_id);

}  // namespace ZrvRules
}  // namespace zrv
