#include "client/shell/performance_override.h"

#include <algorithm>
#include <array>
#include <limits>

#include "base/json.h"
#include "base/log.h"
#include "base/settings.h"
#include "base/text.h"
#include "engine/scene/scene_tree.h"

namespace zrv::PerformanceOverride {
namespace {

constexpr int ANY = std::numeric_limits<int>::max();

// Names for parts of the game, some of which stand outside of the world.
struct Group {
  std::string_view name, nodes;
};
constexpr std::array<Group, 8> GROUPS{{{"presentations", "CharacterPresentation*"},
                                       {"hud", "MatchHud"},
                                       {"first_person", "FirstPerson"},
                                       {"director", "MatchDirector"},
                                       {"narrator", "Narrator"},
                                       {"call_ins", "CallIns"},
                                       {"explosives", "Explosives"},
                                       {"combat_audio", "CombatAudio"}}};

Json values_in(Files& files) {
  return Settings(files, "zrv-perf-override.cfg").section("perf");
}

// Any other name is a pattern for nodes of the world.
void stop(const Stage& world, std::string_view name) {
  const auto* group = std::ranges::find(GROUPS, name, &Group::name);
  const bool known = group != GROUPS.end();
  const Node& place = known ? world.tree()->root() : static_cast<const Node&>(world);
  for (Node* node : place.all(known ? group->nodes : name)) node->set_running(false);
}

void stop_all(const Stage& world, std::string_view names) {
  while (!names.empty()) {
    const std::size_t end = std::min(names.find(','), names.size());
    if (const auto name = trimmed(names.substr(0, end)); !name.empty()) stop(world, name);
    names.remove_prefix(std::min(end + 1, names.size()));
  }
}

void light(const Json& values, Stage& world) {
  if (const auto on = read_bool(field(values, "glow"))) world.environment->glow.on = *on;
  if (const auto on = read_bool(field(values, "fog"))) world.environment->fog.on = *on;
  if (const auto begin = read_real(field(values, "light_fade"), 0.0, ANY))
    ZrvQualityProfiles::fade_lights(world, static_cast<float>(*begin));
  if (!read_bool(field(values, "lights_off")).value_or(false)) return;
  for (Light* lamp : world.all<Light>())
    if (lamp->kind != Light::Kind::sun) lamp->hide();
}

}  // namespace

void apply(Files& files, Stage& world, const Turns& turns) {
  constexpr double LEAST_SCALE = 0.05, LARGEST_SCALE = 2.0;
  const Json values = values_in(files);
  if (values.is_null()) return;
  if (const auto scale = read_real(field(values, "scale"), LEAST_SCALE, LARGEST_SCALE))
    world.quality.scale = static_cast<float>(*scale);
  if (const auto most = read_whole(field(values, "max_fps"), 0, ANY))
    turns.frames.most = static_cast<int>(*most);
  if (const auto on = read_bool(field(values, "auto"))) turns.governor.auto_enabled = *on;
  light(values, world);
  stop_all(world, read_text(field(values, "off")).value_or(""));
  Json names = Json::array();
  for (const auto& item : values.items()) names.push_back(item.key());
  print_diagnostic({{"values", names}, {"zrv_stage", "perf_override"}});
}

std::optional<int> thermal(Files& files) {
  const auto status = read_whole(field(values_in(files), "thermal"), -ANY, ANY);
  return status ? std::optional(static_cast<int>(*status)) : std::nullopt;
}

}  // namespace zrv::PerformanceOverride
