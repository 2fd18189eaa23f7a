// Skins of weapons: one material for each style, laid over a whole model, and the count of kills at its side.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <tuple>
#include <vector>

#include "engine/resources/assets.h"
#include "engine/scene/material.h"
#include "engine/scene/node3d.h"
#include "sim/rules/cosmetics.h"

namespace zrv {

class ZrvWeaponSkins {
 public:
  // Both outlive the skins.
  ZrvWeaponSkins(Assets& assets, const ZrvCosmetics& catalogue) : assets_(assets), catalogue_(catalogue) {}

  // What the skin may wear at that tier, in the skin's own order.
  std::vector<std::string> allowed_finishes(std::string_view skin, int tier = 1) const;

  // Null for what is no skin. A finish that is not allowed gives the skin's own. Shared: never change it.
  MaterialPtr material(std::string_view skin, const SkinStyle& style = {});

  // Over every mesh of a weapon from `ZrvWeaponVisuals::instantiate`; an empty skin brings its own look back.
  // Call it before anything else is hung on the weapon. True when there is such a skin.
  bool apply(Node3D& weapon, std::string_view skin, const SkinStyle& style = {},
             std::optional<int> kills = std::nullopt);

  // The plate of the highest tier. Without a count it names the tier.
  static void update_plate(Node3D& weapon, bool shown, std::optional<int> kills = std::nullopt);

 private:
  struct Key {
    std::string skin, finish;
    int tier;
    bool operator<(const Key& other) const {
      return std::tie(skin, finish, tier) < std::tie(other.skin, other.finish, other.tier);
    }
  };
  MaterialPtr make(const Json& look, const std::string& finish, int tier);

  Assets& assets_;
  const ZrvCosmetics& catalogue_;
  std::map<Key, MaterialPtr> made_;
};

}  // namespace zrv
