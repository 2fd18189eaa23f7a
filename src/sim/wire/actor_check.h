// What a fighter's record must fulfil beyond the ranges of its members.
#pragma once

#include "sim/wire/snapshot.h"

namespace zrv {

struct Content;

bool sound_actor(const ActorState& state, int tick, const Content& content);

}  // namespace zrv
