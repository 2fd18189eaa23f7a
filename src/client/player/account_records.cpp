#include "client/player/account_records.h"

#include "client/player/fields.h"

namespace zrv {

Session read_session(const Json& record) {
  return {text_of(record, "player_id"), text_of(record, "play_session_id")};
}

BackendConfig read_config(const Json& record) {
  return {.schema_version = whole_of(record, "schema_version"),
          .maintenance = flag_of(record, "maintenance"),
          .minimum_protocol = whole_of(record, "minimum_protocol"),
          .maximum_protocol = whole_of(record, "maximum_protocol"),
          .disabled_features = texts_of(record, "disabled_features"),
          .allowed_placements = texts_of(record, "allowed_placements"),
          .content_hash = text_of(record, "content_hash")};
}

Profile read_profile(const Json& record) {
  const Json& heroes = field(record, "heroes");
  return {.player_id = text_of(record, "player_id"),
          .name = text_of(record, "name"),
          .brox_points = whole_of<std::int64_t>(record, "brox_points"),
          .cash = whole_of<std::int64_t>(record, "cash"),
          .gold = whole_of<std::int64_t>(record, "gold"),
          .cosmetic_credits = whole_of<std::int64_t>(record, "cosmetic_credits"),
          .xp = whole_of<std::int64_t>(record, "xp"),
          .level = whole_of(record, "level"),
          .unlocks = texts_of(record, "unlocks"),
          .equipped_cosmetic_id = text_of(record, "equipped_cosmetic_id"),
          .loadout = ZrvLoadout::parse_api(field(record, "loadout")).value_or(GameLoadout()),
          .inventory = ZrvLoadout::consumables(field(record, "inventory")),
          .heroes = {.owned = texts_of(heroes, "owned"),
                     .earned = texts_of(heroes, "earned"),
                     .selected = text_of(heroes, "selected")},
          .superadmin = flag_of(record, "superadmin")};
}

std::vector<HeroOffer> read_hero_offers(const Json& record) {
  std::vector<HeroOffer> offers;
  for (const Json& offer : field(record, "offers")) {
    offers.push_back({.id = text_of(offer, "id"),
                      .name = text_of(offer, "name"),
                      .brox_points = whole_of<std::int64_t>(offer, "brox_points")});
  }
  return offers;
}

}  // namespace zrv
