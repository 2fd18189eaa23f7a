/*
 * Reads the rewards from a JSON resource, starting from the defaults and replacing those for which
 * the file has a usable value. Without a rewards object it logs an error and returns the defaults.
 */
#include "sim/rules/brox_rewards.h"

#include "base/json.h"
#include "base/log.h"
#include "base/resources.h"
#include "sim/rules/numbers.h"

namespace zrv {

BroxRewards BroxRewards::load(const Resources& resources) {
  BroxRewards result;
  const std::optional<Json> file = resources.read_json("Content/brox-points.json");
  const Json* rewards =
      file && file->is_object() && file->contains("rewards") ? &(*file)["rewards"] : nullptr;
  if (!rewards || !rewards->is_object()) {
    log_error("Missing Brox Points rewards");
    return result;
  }
  const auto read = [&](const char* key, int& out) {
    const auto at = rewards->find(key);
    // Only whole numbers from 0 to INT32_MAX are taken, so the cast to int can't overflow.
    const auto value = at == rewards->end() ? std::nullopt : ZrvRules::whole(*at, 0, INT32_MAX);
    if (value) out = static_cast<int>(*value);
  };
  read("kill", result.kill);
  read("assist", result.assist);
  read("capture", result.capture);
  read("firefighter", result.firefighter);
  // A missing value keeps the default and passes; a different one, say 300, is logged and set back
  // to 250.
  if (result.firefighter != FIREFIGHTER) {
    log_error("Refused Brox Points reward for a firefighter");
    result.firefighter = FIREFIGHTER;
  }
  return result;
}

}  // namespace zrv
