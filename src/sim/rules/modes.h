// The three modes and when a match ends.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

#include "base/json_fwd.h"
#include "base/math.h"
#include "base/table.h"
#include "sim/rules/constants.h"

namespace zrv {

enum class Mode : std::uint8_t { turf, ffa, tdm };
constexpr std::array<std::string_view, 3> names_of(Mode) {
  return {"turf", "ffa", "tdm"};
}

enum class EndReason : std::uint8_t { score_limit, timeout, cancelled };
constexpr std::array<std::string_view, 3> names_of(EndReason) {
  return {"score_limit", "timeout", "cancelled"};
}

struct ModeRow {
  std::string_view name;
  bool teams;
  bool zones;
  int score_limit;
  int duration_ticks;
  std::string_view blurb;
};

struct EndDecision {
  EndReason reason = EndReason::timeout;
  Team winner = Team::none;
  int winner_actor_id = 0;

  bool operator==(const EndDecision&) const = default;
};

struct ActorKills {
  int actor_id;
  int kills;
};

namespace ZrvModes {

inline constexpr std::array<Mode, 3> IDS{Mode::turf, Mode::ffa, Mode::tdm};

// clang-format off
inline constexpr Table<Mode, ModeRow> DEFS{{
    // name              teams  zones  limit  ticks
    {"Turf War",         true,  true,   200,   9000, "4v4 · Hold the corners, stack points."},
    {"Free For All",     false, false,   20,  14400, "Everybody for themselves · First to 20 kills."},
    {"Team Deathmatch",  true,  false,   40,  14400, "Red vs blue · First crew to 40 kills."},
}};
// clang-format on

inline constexpr std::string_view DEFAULT_MAP = "block";
inline constexpr std::array<std::string_view, 7> MAP_IDS{"block", "projects", "docks", "strip",
                                                         "yard",  "rooftops", "mall"};

// Where fighters of a Free For All appear on a map that offers fewer than 8 points of its own.
inline constexpr std::array<Vec3, 16> BLOCK_FFA_SPAWNS{{
    {-40, 0.1, -24},
    {40, 0.1, 24},
    {-40, 0.1, 24},
    {40, 0.1, -24},
    {0, 0.1, -24},
    {0, 0.1, 24},
    {-28, 0.1, 0},
    {28, 0.1, 0},
    {-40, 0.1, 0},
    {40, 0.1, 0},
    {-12, 0.1, 0},
    {12, 0.1, 0},
    {-28, 0.1, -24},
    {28, 0.1, 24},
    {-28, 0.1, 24},
    {28, 0.1, -24},
}};

// Anything but a mode's id means turf.
Mode normalize(std::string_view mode);
Mode normalize(const Json& mode);

constexpr const ModeRow& def(Mode mode) {
  return DEFS[mode];
}
constexpr std::string_view display_name(Mode mode) {
  return def(mode).name;
}
constexpr bool has_teams(Mode mode) {
  return def(mode).teams;
}
constexpr bool has_zones(Mode mode) {
  return def(mode).zones;
}
constexpr int score_limit(Mode mode) {
  return def(mode).score_limit;
}
constexpr int duration_ticks(Mode mode) {
  return def(mode).duration_ticks;
}
constexpr int duration_seconds(Mode mode) {
  return duration_ticks(mode) / ZrvRules::HZ;
}
int remaining_seconds(Mode mode, int active_ticks);

constexpr Team leader(int red, int blue) {
  return red > blue ? Team::red : blue > red ? Team::blue : Team::none;
}
// Nothing while the match goes on.
std::optional<EndDecision> team_end(Mode mode, int red, int blue, int ticks);
std::optional<EndDecision> ffa_end(std::span<const ActorKills> kills, int ticks);

struct TopScores {
  int first = 0;
  int second = 0;
};
TopScores ffa_scores(std::span<const ActorKills> kills);

}  // namespace ZrvModes
}  // namespace zrv
