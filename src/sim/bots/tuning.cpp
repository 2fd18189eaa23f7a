#include "sim/bots/tuning.h"

#include <algorithm>
#include <string>

#include "base/json.h"
#include "base/log.h"
#include "base/resources.h"

namespace zrv {

namespace {

// Numbers that rules and file agree on. A file made for others is refused.
struct Agreed {
  const char* key;
  double value;
};
constexpr std::array<Agreed, 8> AGREED{{
    {"version", 1},
    {"navigation_interval_ticks", BotTuning::navigation_interval_ticks},
    {"perception_interval_ticks", BotTuning::perception_interval_ticks},
    {"minimum_reaction_ticks", BotTuning::minimum_reaction_ticks},
    {"memory_ticks", BotTuning::memory_ticks},
    {"stuck_ticks", BotTuning::stuck_ticks},
    {"vision_metres", BotTuning::vision_metres},
    {"fire_metres", BotTuning::fire_metres},
}};
constexpr int LONGEST = 3000;  // ticks that any setting may ask for

// Each reads one setting when it is there; false when it is no such value.
bool read(const Json& tier, const char* key, double most, double& out) {
  const Json& value = field(tier, key);
  const auto number = read_real(value, 0.0, most);
  if (number) out = *number;
  return number || value.is_null();
}

bool read(const Json& tier, const char* key, int least, int most, int& out) {
  const Json& value = field(tier, key);
  const auto number = read_whole(value, least, most);
  if (number) out = static_cast<int>(*number);
  return number || value.is_null();
}

bool read(const Json& tier, const char* key, std::array<double, 2>& out) {
  const Json& value = field(tier, key);
  if (value.is_null()) return true;
  if (!value.is_array() || value.size() != 2) return false;
  const auto from = read_real(value[0], 1.0, LONGEST), to = read_real(value[1], 1.0, LONGEST);
  if (from && to) out = {*from, *to};
  return from && to;
}

bool read_tier(const Json& tier, BotSkill& skill) {
  if (!tier.is_object()) return true;
  const bool sound =
      read(tier, "reaction_ticks", 0, LONGEST, skill.reaction_ticks) &&
      read(tier, "aim_error", PI, skill.aim_error) && read(tier, "turn_deg", 100000.0, skill.turn_deg) &&
      read(tier, "burst_ticks", skill.burst_ticks) && read(tier, "hide_ticks", skill.hide_ticks) &&
      read(tier, "cover_use", 1.0, skill.cover_use) &&
      read(tier, "grenade_chance", 1.0, skill.grenade_chance) &&
      read(tier, "flank_chance", 1.0, skill.flank_chance) &&
      read(tier, "retreat_health", 0, 1000, skill.retreat_health) &&
      read(tier, "strafe", 1.0, skill.strafe) && read(tier, "sprint", 1.0, skill.sprint) &&
      read(tier, "cook_ticks", 1, LONGEST, skill.cook_ticks);
  skill.reaction_ticks = std::max(skill.reaction_ticks, BotTuning::minimum_reaction_ticks);
  return sound;
}

// The first key that doesn't fit; empty when all do.
std::string read_tuning(const Json& file, BotTuning& tuning) {
  for (const Agreed& agreed : AGREED)
    if (read_real(field(file, agreed.key), agreed.value, agreed.value) != agreed.value) return agreed.key;
  if (!read(file, "tactic_interval_ticks", 1, LONGEST, tuning.tactic_interval_ticks))
    return "tactic_interval_ticks";
  for (const Difficulty tier : {Difficulty::easy, Difficulty::normal, Difficulty::hard})
    if (!read_tier(field(field(file, "difficulty"), text(tier)),
                   tuning.skills[static_cast<std::size_t>(tier)]))
      return "difficulty " + std::string(text(tier));
  return {};
}

}  // namespace

Difficulty normalize_difficulty(std::string_view value) {
  return from_text<Difficulty>(value).value_or(Difficulty::normal);
}

std::optional<BotTuning> BotTuning::load(const Resources& resources) {
  const std::optional<Json> file = resources.read_json("Content/bots.json");
  if (!file || !file->is_object()) {
    log_error("Missing versioned bot tuning");
    return std::nullopt;
  }
  BotTuning tuning;
  const std::string wrong = read_tuning(*file, tuning);
  if (wrong.empty()) return tuning;
  log_error("Incompatible bot tuning: " + wrong);
  return std::nullopt;
}

}  // namespace zrv
