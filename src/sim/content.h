// What matches read from the game's files: loaded once, shared by every match of the process, never changed.
#pragma once

#include <optional>

#include "sim/bots/tuning.h"
#include "sim/heroes/catalog.h"
#include "sim/map/maps.h"
#include "sim/rules/brox_rewards.h"
#include "sim/rules/cosmetics.h"

namespace zrv {

struct Content {
  explicit Content(const Resources& resources);

  ZrvMaps maps;
  ZrvCosmetics cosmetics;
  ZrvHeroCatalog heroes;
  BroxRewards brox_rewards;
  std::optional<BotTuning> bots;
};

}  // namespace zrv
