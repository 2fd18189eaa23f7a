#include "client/play/match_view.h"

#include "client/people/clips.h"
#include "client/world/themes.h"

namespace zrv {

MatchView::MatchView(const ZrvMatch& world, const Whereabouts& whereabouts, Assets& assets)
    : Stage("MatchView"),
      world_(world),
      whereabouts_(whereabouts),
      assets_(assets),
      clips_(make_clips(assets)),
      arena_(add<ArenaView>(world.arena, assets)),
      fighters_(add<Node3D>("Fighters")) {
  *environment = make_environment(world.arena.map().theme);
  arena_.show_zones(ZrvModes::has_zones(world.mode));
}

void MatchView::on_frame(double) {
  std::erase_if(bodies_, [this](const auto& entry) {
    if (world_.get_actor(entry.first)) return false;
    if (entry.second) entry.second->free_later();
    return true;
  });
  for (const auto& actor : world_.actors)
    if (!bodies_.contains(actor->actor_id))
      bodies_[actor->actor_id] =
          fighters_.add<ZrvCharacterPresentation>(world_, whereabouts_, actor->actor_id, assets_, *clips_);
}

}  // namespace zrv
