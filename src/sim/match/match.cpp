/*
 * Sets up a match on its map, swaps the map, and tells who is on whose side. The constructor and
 * `set_map` both end in `furnish_arena`, which needs a built arena and fills it with bodies and
 * objects.
 */
#include "sim/match/match.h"

#include <cassert>
#include <limits>

#include "base/random.h"

namespace zrv {

namespace {

// An id that cannot be loaded falls back to the default map.
const ZrvMapData& map_or_default(const ZrvMaps& maps, std::string_view id) {
  const ZrvMapData* map = maps.load_map(id);
  if (!map) map = maps.load_map(ZrvMaps::DEFAULT);
  assert(map);  // callers start no match without a default map
  return *map;
}

}  // namespace

ZrvMatch::ZrvMatch(const Content& match_content, const MatchOptions& options)
    : content(match_content),
      server(options.server),
      match_id(make_uuid()),
      mode(options.mode),
      arena(map_or_default(match_content.maps, options.map)),
      snitch_until{{Side(Team::red), 0}, {Side(Team::blue), 0}},
      bots(*this, match_content.bots),
      combat(*this),
      powerups(*this),
      fire_sim(*this),
      environment_sim(*this),
      hero_sim(*this) {
  // Runs in the body because it uses the bots and the simulations, which must all be constructed
  // by then.
  furnish_arena();
}

ZrvMatch::~ZrvMatch() = default;

// Everything that stands in the arena or depends on its map.
void ZrvMatch::furnish_arena() {
  map_id = arena.map().id;
  bots.use_map(arena.map());
  // Does nothing in a new match, which has no fighters yet; after a change of map it puts those
  // present into the rebuilt arena.
  for (const auto& actor : actors) actor->add_body();
  combat.build();
  powerups.build();
  environment_sim.build();
}

bool ZrvMatch::set_map(std::string_view value, bool presentation_only) {
  if (!content.maps.valid(value)) return false;
  // The same map again counts as success and leaves the arena as it is, even with fighters seated.
  if (value == map_id) return true;
  if (core_count() > 0 && !presentation_only) return false;
  // Heroes are cleared while the old arena still stands.
  hero_sim.clear();
  arena.build(map_or_default(content.maps, value));
  furnish_arena();
  return true;
}

Side ZrvMatch::side_of(const ZrvActor& actor, Mode mode) {
  if (ZrvModes::has_teams(mode)) return Side(actor.team);
  // Without teams everybody is a side of his own, and a homie belongs to his owner's: homie 100 of
  // fighter 3 is on the side of fighter 3, and so are that owner's other homies.
  return Side::of_fighter(actor.homie_owner > 0 ? actor.homie_owner : actor.actor_id);
}

ZrvActor* ZrvMatch::nearest_enemy(const ZrvActor& of, const Vec3& to) const {
  ZrvActor* nearest = nullptr;
  double least = std::numeric_limits<double>::infinity();
  for (const auto& actor : actors) {
    if (!actor->alive() || !hostile(of, *actor)) continue;
    const double distance = glm::distance(actor->position(), to);
    if (distance >= least) continue;
    nearest = actor.get();
    least = distance;
  }
  return nearest;
}

}  // namespace zrv
