// In a match on his own device the player looks, is called and is armed as everywhere else.
#pragma once

#include <optional>

#include "base/files.h"
#include "client/player/account_records.h"
#include "sim/rules/cosmetics.h"

namespace zrv {

class ZrvActor;
class ZrvMatch;

// `files` keep the look he made; `profile`: of whoever is signed in.
void apply_local_identity(ZrvMatch& match, ZrvActor& fighter, const Files& files,
                          const std::optional<Profile>& profile, const CosmeticsState& cosmetics);

}  // namespace zrv
