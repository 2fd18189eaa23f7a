// What a player owns and wears: in his profile, in the file on his device, and on his way into a match.
#include <algorithm>

#include "base/settings.h"
#include "sim/rules/cosmetics.h"

namespace zrv {

namespace {

constexpr const char* FILE_NAME = "zrv-cosmetics.cfg";
constexpr const char* SECTION = "cosmetics";
constexpr std::string_view SKIN_SLOT = "weapon_skin.";

using Tiers = std::map<std::string, int, std::less<>>;

std::optional<int> read_tier(const Json& value) {
  const auto tier = read_whole(value, 1, ZrvCosmetics::MAX_TIER);
  return tier ? std::optional(static_cast<int>(*tier)) : std::nullopt;
}

int tier_of(const Tiers& tiers, const std::string& skin) {
  const auto at = tiers.find(skin);
  return at == tiers.end() ? 1 : std::clamp(at->second, 1, ZrvCosmetics::MAX_TIER);
}

bool owns(const CosmeticsState& state, const std::string& id) {
  return std::ranges::find(state.owned, id) != state.owned.end();
}

// The known ids of a list, each once.
std::vector<std::string> known_ids(const ZrvCosmetics& catalogue, const Json& list) {
  std::vector<std::string> ids;
  if (!list.is_array()) return ids;
  for (const Json& entry : list) {
    const auto id = read_text(entry);
    if (id && catalogue.known(*id) && std::ranges::find(ids, *id) == ids.end()) ids.push_back(*id);
  }
  return ids;
}

// A skin that lists no finishes has them all.
bool has_finish(const Json& look, std::string_view finish) {
  const Json& finishes = field(look, "finishes");
  return !finishes.is_array() ||
         std::ranges::any_of(finishes, [&](const Json& one) { return one == finish; });
}

}  // namespace

bool ZrvCosmetics::valid_finish(std::string_view skin_id, std::string_view finish, int tier) const {
  if (finish.empty()) return true;
  const CatalogItem* skin = item(skin_id);
  if (!skin || finish_index(finish) == 0) return false;
  const Json& look = field(*skin->source, "skin");
  if (!look.is_object() || look.empty() || !has_finish(look, finish)) return false;
  return tier >= 2 || finish == "matte" || finish == "satin" ||
         finish == read_text(field(look, "default_finish")).value_or("glossy");
}

std::map<std::string, SkinStyle, std::less<>> ZrvCosmetics::styles_from(const Json& raw,
                                                                        const EquippedCosmetics& equipped,
                                                                        const Tiers& known_tiers) const {
  Tiers tiers = known_tiers;
  std::map<std::string, std::string, std::less<>> finishes;
  const Json& skins = field(raw, "weapon_skins");
  if (skins.is_array()) {
    for (const Json& entry : skins) {
      const auto weapon = read_text(field(entry, "weapon"));
      if (!weapon) continue;
      if (const auto finish = read_text(field(entry, "finish")))
        finishes[std::string(SKIN_SLOT) + *weapon] = *finish;
      const auto skin = read_text(field(entry, "skin"));
      const auto tier = read_tier(field(entry, "tier"));
      if (skin && tier) tiers[*skin] = *tier;
    }
  }
  std::map<std::string, SkinStyle, std::less<>> styles;
  for (const auto& [slot, skin] : equipped) {
    if (!slot.starts_with(SKIN_SLOT)) continue;
    const int tier = tier_of(tiers, skin);
    const std::string& finish = finishes[slot];
    styles[slot] = {valid_finish(skin, finish, tier) ? finish : "", tier};
  }
  return styles;
}

CosmeticsState ZrvCosmetics::from_profile(const Json& profile) const {
  CosmeticsState state;
  const Json& cosmetics = field(profile, "cosmetics");
  if (!cosmetics.is_object()) return state;
  state.owned = known_ids(*this, field(cosmetics, "owned"));
  if (const Json& skins = field(cosmetics, "skins"); skins.is_array()) {
    for (const Json& entry : skins) {
      const auto id = read_text(field(entry, "item_id"));
      const auto tier = read_tier(field(entry, "tier"));
      if (id && tier && owns(state, *id)) state.tiers[*id] = *tier;
    }
  }
  if (const Json& finishes = field(cosmetics, "finishes"); finishes.is_array()) {
    for (const Json& entry : finishes) {
      const auto slot = read_text(field(entry, "slot"));
      const auto finish = read_text(field(entry, "finish"));
      if (slot && finish) state.finishes[*slot] = *finish;
    }
  }
  const Json& equipped = field(cosmetics, "equipped");
  state.equipped = sanitize(equipped.is_null() ? field(profile, "equipped") : equipped);
  return state;
}

CosmeticsState ZrvCosmetics::load_local(Files& files) const {
  const Settings settings(files, FILE_NAME);
  CosmeticsState state;
  state.owned = known_ids(*this, settings.get(SECTION, "owned"));
  state.equipped = sanitize(settings.get(SECTION, "equipped"));
  std::erase_if(state.equipped, [&](const auto& worn) { return !owns(state, worn.second); });
  if (const Json& tiers = settings.get(SECTION, "tiers"); tiers.is_object()) {
    for (const auto& [id, value] : tiers.items())
      if (const auto tier = read_tier(value); tier && owns(state, id)) state.tiers[id] = *tier;
  }
  if (const Json& finishes = settings.get(SECTION, "finishes"); finishes.is_object()) {
    for (const auto& [slot, value] : finishes.items()) {
      const auto skin = state.equipped.find(slot);
      const auto finish = read_text(value);
      if (skin == state.equipped.end() || !finish) continue;
      if (valid_finish(skin->second, *finish, tier_of(state.tiers, skin->second)))
        state.finishes[slot] = *finish;
    }
  }
  if (const Json& unsent = settings.get(SECTION, "unsent"); unsent.is_array()) {
    for (const Json& entry : unsent)
      if (const auto slot = read_text(entry); slot && valid_slot(*slot)) state.unsent.insert(*slot);
  }
  state.player_id = read_text(settings.get(SECTION, "player_id")).value_or("");
  return state;
}

bool ZrvCosmetics::save_local(Files& files, const CosmeticsState& state) {
  Settings settings(files, FILE_NAME);
  settings.set(SECTION, "owned", state.owned);
  settings.set(SECTION, "equipped", state.equipped);
  settings.set(SECTION, "tiers", state.tiers);
  settings.set(SECTION, "finishes", state.finishes);
  settings.set(SECTION, "unsent", state.unsent);
  settings.set(SECTION, "player_id", state.player_id);
  return settings.save();
}

Json ZrvCosmetics::admission_shape(const CosmeticsState& state) {
  Json shape = Json::object();
  Json skins = Json::array();
  for (const auto& [slot, id] : state.equipped) {
    if (!slot.starts_with(SKIN_SLOT)) {
      shape[slot] = id;
      continue;
    }
    const auto finish = state.finishes.find(slot);
    skins.push_back({{"weapon", slot.substr(SKIN_SLOT.size())},
                     {"skin", id},
                     {"finish", finish == state.finishes.end() ? Json() : Json(finish->second)},
                     {"tier", tier_of(state.tiers, id)}});
  }
  if (!skins.empty()) shape["weapon_skins"] = std::move(skins);
  return shape;
}

}  // namespace zrv
