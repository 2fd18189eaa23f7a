// What the backend tells about a player and what it sells him. Read from answers that the contracts have
// checked.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/json_fwd.h"
#include "sim/rules/loadout.h"

namespace zrv {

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

struct StoreItem {
  std::string id;
  std::string kind;  // "weapon", "magazine", "armor", "consumable"
  std::string name;
  std::string description;
  std::string slot;  // "pistol", "mag_rifle" ...; empty for consumables
  bool owned = false;
  bool default_item = false;  // everybody has it; not for sale
  int count = 0;              // of a consumable
  int earned_count = 0;
  // Nothing: not sold for that.
  std::optional<std::int64_t> price_brox_points;
  std::optional<std::int64_t> price_cash;
  std::optional<std::int64_t> price_gold;
};

struct GoldPack {
  std::string id;
  std::string name;
  std::int64_t gold = 0;
  std::int64_t price_cents = 0;
};

struct Store {
  std::vector<StoreItem> items;
  std::vector<GoldPack> packs;
};

struct HeroOffer {
  std::string id;
  std::string name;
  std::int64_t brox_points = 0;  // 0: not for sale
};

Profile read_profile(const Json& record);
Store read_store(const Json& record);
std::vector<HeroOffer> read_hero_offers(const Json& record);

}  // namespace zrv
