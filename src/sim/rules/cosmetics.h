// The catalogue of cosmetics and all that is done with them apart from drawing them.
#pragma once

#include <array>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "base/json_fwd.h"
#include "sim/rules/gear.h"

namespace zrv {

class Files;
class Resources;

// Slot to item id: "outfit", "character", "emote", "tag", "weapon_skin.all", "weapon_skin.r_ak" ...
using EquippedCosmetics = std::map<std::string, std::string, std::less<>>;

struct SkinStyle {
  std::string finish;  // empty: plain
  int tier = 1;        // 1 to 3

  bool operator==(const SkinStyle&) const = default;
};

struct CosmeticsState {
  std::vector<std::string> owned;
  EquippedCosmetics equipped;
  std::map<std::string, int, std::less<>> tiers;             // by skin id
  std::map<std::string, std::string, std::less<>> finishes;  // by slot
  std::set<std::string> unsent;                              // slots that the backend has yet to hear of
  std::string player_id;                                     // whose it is; empty: the backend never told

  bool operator==(const CosmeticsState&) const = default;
};

struct CatalogItem {
  std::string id;
  std::string kind;
  std::string name;
  std::string slot;
  std::string text;
  int price_gold = 0;
  int price_cents = 0;
  // The whole entry: `skin`, `character`, `outfit`, `upgrades` belong to those who draw and sell.
  std::shared_ptr<const Json> source;
};

class ZrvCosmetics {
 public:
  static constexpr std::array<std::string_view, 5> KINDS{"weapon_skin", "outfit", "character", "emote",
                                                         "crew_tag"};
  static constexpr std::array<std::string_view, 4> IDENTITY_SLOTS{"outfit", "character", "emote", "tag"};
  static constexpr std::array<std::string_view, 5> FINISHES{"matte", "satin", "glossy", "metallic", "chrome"};
  static constexpr int MAX_TIER = 3;

  // A missing or refused catalogue is logged and leaves nobody with cosmetics.
  explicit ZrvCosmetics(const Resources& resources);

  const std::vector<CatalogItem>& items() const { return items_; }
  const CatalogItem* item(std::string_view id) const;
  bool known(std::string_view id) const { return item(id) != nullptr; }
  // The place in the catalogue is the wire form; -1 and "" when there is none.
  int index_of(std::string_view id) const;
  std::string id_at(std::int64_t index) const;
  std::vector<const CatalogItem*> of_kind(std::string_view kind) const;

  static std::string skin_model(std::string_view id);
  static std::string slot_for_id(std::string_view id, std::string_view kind);
  std::string slot_for(std::string_view id) const;
  static bool valid_slot(std::string_view slot);
  bool fits(std::string_view slot, std::string_view id) const;

  // What of a received map is known and in its right slot.
  EquippedCosmetics sanitize(const Json& raw) const;
  static std::string effective_skin(const EquippedCosmetics& equipped, Model model);
  static EquippedCosmetics identity(const EquippedCosmetics& equipped);
  std::string identity_wire(const EquippedCosmetics& identity) const;
  EquippedCosmetics identity_from_wire(std::string_view wire) const;
  bool valid_identity_wire(std::string_view wire) const;
  std::string emote_text(const EquippedCosmetics& identity) const;
  std::string tag_text(const EquippedCosmetics& identity) const;
  EquippedCosmetics bot_equipped(int actor_id) const;

  bool valid_finish(std::string_view skin_id, std::string_view finish, int tier) const;
  std::map<std::string, SkinStyle, std::less<>> styles_from(
      const Json& raw, const EquippedCosmetics& equipped,
      const std::map<std::string, int, std::less<>>& tiers = {}) const;
  static int finish_index(std::string_view finish);
  static int style_wire(std::string_view finish, int tier);
  static std::optional<SkinStyle> style_from_wire(std::int64_t value);

  CosmeticsState from_profile(const Json& profile) const;
  CosmeticsState load_local(Files& files) const;
  static bool save_local(Files& files, const CosmeticsState& state);
  static Json admission_shape(const CosmeticsState& state);

 private:
  std::vector<CatalogItem> items_;
  std::map<std::string, int, std::less<>> index_;
};

// The three tags that a player may carry beside his name.
namespace ZrvCosmeticLabels {

struct Tag {
  std::string_view id;
  std::string_view label;  // untranslated
};
inline constexpr std::array<Tag, 3> NAMES{
    {{"block_regular", "Block Regular"}, {"turf_runner", "Turf Runner"}, {"city_legend", "City Legend"}}};

// Empty for an unknown id.
std::string_view label(std::string_view id);

}  // namespace ZrvCosmeticLabels
}  // namespace zrv
