// What a fighter looks like: his own choice, and the character or outfit that he has put on over it.
#pragma once

#include <optional>
#include <string_view>

#include "client/people/worn_look.h"
#include "sim/rules/constants.h"
#include "sim/rules/cosmetics.h"

namespace zrv {

// The body that a fighter without a look gets; by his number, so that all clients show the same.
std::string_view avatar_for(Team team, int actor_id);

namespace ZrvCosmeticLook {

// Plain clothes on the body that his team deals him.
WornLook default_look(Team team, int actor_id);

// Nothing for somebody who has neither chosen nor put on anything: he is as his body comes.
std::optional<WornLook> compose(const ZrvCosmetics& catalogue, const std::optional<WornLook>& chosen,
                                const EquippedCosmetics& worn, Team team = Team::red, int actor_id = 0);

}  // namespace ZrvCosmeticLook
}  // namespace zrv
