#include "client/play/match_view.h"

#include <utility>

#include "client/people/clips.h"
#include "client/people/hair_visuals.h"
#include "client/world/arena_view.h"
#include "client/world/themes.h"
#include "sim/match/match.h"

namespace zrv {

MatchView::MatchView(const ZrvMatch& world, const Whereabouts& whereabouts, Assets& assets)
    : Stage("MatchView"),
      world_(world),
      whereabouts_(whereabouts),
      clips_(make_clips(assets)),
      skins_(assets, world.content.cosmetics),
      gun_fx_(add<ZrvGunFx>(assets, world.arena)),
      kit_(*clips_, {assets, gun_fx_, skins_}),
      fighters_(add<Node3D>("Fighters")) {
  add<ArenaView>(world.arena, assets);
  adopt(ZrvHairVisuals::sample());
  walls = opaque_walls(world.arena);
  *environment = make_environment(assets, world.arena.map().theme);
}

void MatchView::look_as(int actor_id, bool out_of_eyes) {
  kit_.viewer_id = actor_id;
  const int unseen = out_of_eyes ? actor_id : 0;
  if (std::exchange(looks_out_of_, unseen) == unseen) return;
  for (const auto& [id, body] : bodies_)
    if (body) body->set_local_view(id == unseen);
}

void MatchView::on_frame(double) {
  std::erase_if(bodies_, [this](const auto& entry) {
    if (world_.get_actor(entry.first)) return false;
    if (entry.second) entry.second->free_later();
    return true;
  });
  for (const auto& actor : world_.actors) {
    const int id = actor->actor_id;
    if (bodies_.contains(id)) continue;
    auto& body = fighters_.add<ZrvCharacterPresentation>(world_, whereabouts_, id, kit_);
    body.set_local_view(id == looks_out_of_);
    bodies_[id] = body;
  }
}

}  // namespace zrv
