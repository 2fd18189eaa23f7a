/*
 * Builds each part of the content from the same Resources, in the order of declaration.
 */
#include "sim/content.h"

#include "base/resources.h"

namespace zrv {

Content::Content(const Resources& resources)
    : maps(resources),
      cosmetics(resources),
      heroes(resources),
      brox_rewards(BroxRewards::load(resources)),
      bots(BotTuning::load(resources)) {}

}  // namespace zrv
