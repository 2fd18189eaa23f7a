// How clever bots are: three tiers, from a file that designers change.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string_view>

#include "base/json_fwd.h"
#include "base/names.h"

namespace zrv {

class Resources;

enum class Difficulty : std::uint8_t { easy, normal, hard };
constexpr std::array<std::string_view, 3> names_of(Difficulty) {
  return {"easy", "normal", "hard"};
}
// Anything but a tier's name means normal.
Difficulty normalize_difficulty(std::string_view value);

struct BotSkill {
  int reaction_ticks = 8;
  double aim_error = 0.035;
  double turn_deg = 420.0;
  std::array<double, 2> burst_ticks{24, 40};
  std::array<double, 2> hide_ticks{20, 40};
  double cover_use = 0.85;
  double grenade_chance = 0.45;
  double flank_chance = 0.35;
  int retreat_health = 35;
  double strafe = 0.8;
  double sprint = 0.6;
  int cook_ticks = 12;
};

struct BotTuning {
  static constexpr int navigation_interval_ticks = 6;
  static constexpr int perception_interval_ticks = 3;
  static constexpr int minimum_reaction_ticks = 8;
  static constexpr int memory_ticks = 60;
  static constexpr int stuck_ticks = 90;
  static constexpr double vision_metres = 45.0;
  static constexpr double fire_metres = 40.0;

  int tactic_interval_ticks = 15;
  std::array<BotSkill, 3> skills;

  // Nothing for a missing or refused file, which is logged: all bots stand still then.
  static std::optional<BotTuning> load(const Resources& resources);
};

}  // namespace zrv
