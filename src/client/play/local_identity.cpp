#include "client/play/local_identity.h"

#include "base/json.h"
#include "client/people/avatar_from_photo.h"
#include "sim/match/match.h"

namespace zrv {

void apply_local_identity(ZrvMatch& match, ZrvActor& fighter, const Files& files,
                          const std::optional<Profile>& profile, const CosmeticsState& cosmetics) {
  if (const auto look = ZrvAvatarFromPhoto::load_saved(files)) fighter.set_avatar(*look);
  if (profile) {
    if (!profile->name.empty()) fighter.set_name_from_wire(profile->name);
    match.hero_sim.bind_selection(fighter.actor_id, profile->heroes.selected, profile->heroes.owned);
    fighter.apply_loadout(profile->loadout, profile->inventory);
  }
  fighter.apply_cosmetics(ZrvCosmetics::admission_shape(cosmetics), match.content.cosmetics);
}

}  // namespace zrv
