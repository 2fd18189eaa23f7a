#include "client/people/cosmetic_look.h"

#include <array>

#include "base/json.h"

namespace zrv {
namespace {

// clang-format off
constexpr std::array<std::array<std::string_view, 6>, 2> AVATARS{{
    {"Male_Adult_10", "Male_Adult_06", "Male_Adult_04", "Male_Adult_18", "Female_Adult_01", "Female_Adult_04"},
    {"Male_Adult_17", "Male_Adult_12", "Male_Adult_09", "Male_Adult_18", "Female_Adult_04", "Female_Adult_01"},
}};
// clang-format on

// A part of the item that is worn in a slot, such as its `outfit`; null when there is none.
const Json& entry(const ZrvCosmetics& catalogue, const EquippedCosmetics& worn, std::string_view slot) {
  static const Json NONE;
  const auto id = worn.find(slot);
  const CatalogItem* item = id == worn.end() ? nullptr : catalogue.item(id->second);
  return item ? field(*item->source, slot) : NONE;
}

void put_on(WornLook& look, const Json& outfit) {
  constexpr std::array<std::pair<const char*, std::string WornLook::*>, 3> COLOURS{
      {{"top", &WornLook::top}, {"bottom", &WornLook::bottom}, {"shoes", &WornLook::shoes}}};
  for (const auto& [key, colour] : COLOURS)
    if (const auto text = read_text(field(outfit, key))) look.*colour = *text;
  const std::string pattern = read_text(field(outfit, "pattern")).value_or("none");
  if (pattern != "none") look.pattern = pattern;
}

}  // namespace

std::string_view avatar_for(Team team, int actor_id) {
  const auto& pool = AVATARS[team == Team::blue ? 1 : 0];
  const int size = static_cast<int>(pool.size());
  return pool[static_cast<std::size_t>((actor_id % size + size) % size)];
}

WornLook ZrvCosmeticLook::default_look(Team team, int actor_id) {
  return Avatar{.base = std::string(avatar_for(team, actor_id)),
                .skin = "#8d5524",
                .hair = "#1b1b1b",
                .hair_style = "short",
                .facial_hair = "none",
                .top = "#3a3a3a",
                .bottom = "#1f2a44",
                .accessory = "none"};
}

std::optional<WornLook> ZrvCosmeticLook::compose(const ZrvCosmetics& catalogue,
                                                 const std::optional<WornLook>& chosen,
                                                 const EquippedCosmetics& worn, Team team, int actor_id) {
  std::optional<WornLook> look = chosen && ZrvRules::avatar_valid(*chosen) ? chosen : std::nullopt;
  if (auto character = parse_look(entry(catalogue, worn, "character"))) look = std::move(character);
  if (const Json& outfit = entry(catalogue, worn, "outfit"); outfit.is_object()) {
    if (!look) look = default_look(team, actor_id);
    put_on(*look, outfit);
  }
  return look;
}

}  // namespace zrv
