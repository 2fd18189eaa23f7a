#include "client/play/local_identity.h"

#include "base/json.h"

namespace zrv {

void apply_local_identity(ZrvMatch& match, ZrvActor& fighter, const std::optional<Profile>& profile,
                          const CosmeticsState& cosmetics) {
  if (profile) {
    if (!profile->name.empty()) fighter.set_name_from_wire(profile->name);
    match.hero_sim.bind_selection(fighter.actor_id, profile->heroes.selected, profile->heroes.owned);
    fighter.apply_loadout(profile->loadout, profile->inventory);
  }
  fighter.apply_cosmetics(ZrvCosmetics::admission_shape(cosmetics), match.content.cosmetics);
}

}  // namespace zrv
