// What the backend tells about itself and about a player. Read from answers that the contracts have checked.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/json_fwd.h"
#include "sim/rules/loadout.h"

namespace zrv {

struct Session {
  std::string player_id;
  std::string play_session_id;
};

struct BackendConfig {
  int schema_version = 0;
  bool maintenance = false;
  int minimum_protocol = 0;
  int maximum_protocol = 0;
  std::vector<std::string> disabled_features;  // "telemetry", "ads" ...
  std::vector<std::string> allowed_placements;
  std::string content_hash;

  bool operator==(const BackendConfig&) const = default;
};

struct Profile {
  struct Heroes {
    std::vector<std::string> owned;
    std::vector<std::string> earned;  // unlocked for good
    std::string selected;             // empty: none

    bool operator==(const Heroes&) const = default;
  };

  std::string player_id;
  std::string name;  // empty until he has claimed one
  std::int64_t brox_points = 0;
  std::int64_t cash = 0;
  std::int64_t gold = 0;
  std::int64_t cosmetic_credits = 0;
  std::int64_t xp = 0;
  int level = 1;
  std::vector<std::string> unlocks;  // nameplate tags
  std::string equipped_cosmetic_id;  // the tag that he wears; empty: none
  GameLoadout loadout;
  ConsumableStock inventory;
  Heroes heroes;
  bool superadmin = false;

  bool operator==(const Profile&) const = default;
};

struct HeroOffer {
  std::string id;
  std::string name;
  std::int64_t brox_points = 0;  // 0: not for sale
};

Session read_session(const Json& record);
BackendConfig read_config(const Json& record);
Profile read_profile(const Json& record);
std::vector<HeroOffer> read_hero_offers(const Json& record);

}  // namespace zrv
