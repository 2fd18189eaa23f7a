/*
 * Turns the backend's JSON answers into the plain records that the client keeps: profile, store
 * and hero offers. Each reader copies what it needs field by field, so its result does not depend
 * on the JSON afterwards. None of them reports an error or touches shared state.
 */
#include "client/online/account_records.h"

#include "client/online/fields.h"

namespace zrv {

namespace {

// The lower bound is 0, so a price of zero is a value of its own and differs from no price at all.
std::optional<std::int64_t> price_of(const Json& item, std::string_view key) {
  return read_whole(field(item, key), 0, std::numeric_limits<std::int64_t>::max());
}

}  // namespace

Profile read_profile(const Json& record) {
  // Owned, earned and selected heroes lie one level deeper, in an object of their own.
  const Json& heroes = field(record, "heroes");
  // Designated initializers must follow the order in which Profile declares its fields. A loadout
  // that cannot be parsed becomes a default one, so the rest of the profile is still usable.
  // Balances and xp are read with 64 bits, as Profile holds them.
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

// Items and packs keep the order in which the backend lists them.
Store read_store(const Json& record) {
  Store store;
  for (const Json& item : field(record, "items")) {
    // The three prices are read independently, so an item may be sold for several currencies, for
    // one or for none.
    store.items.push_back({.id = text_of(item, "id"),
                           .kind = text_of(item, "kind"),
                           .name = text_of(item, "name"),
                           .description = text_of(item, "description"),
                           .slot = text_of(item, "slot"),
                           .owned = flag_of(item, "owned"),
                           .default_item = flag_of(item, "default_item"),
                           .count = whole_of(item, "count"),
                           .earned_count = whole_of(item, "earned_count"),
                           .price_brox_points = price_of(item, "price_brox_points"),
                           .price_cash = price_of(item, "price_cash"),
                           .price_gold = price_of(item, "price_gold")});
  }
  for (const Json& pack : field(record, "packs")) {
    // The price is a whole number of cents, so 499 means 4.99 and nothing is rounded. Unlike the
    // prices of an item it is not optional.
    store.packs.push_back({.id = text_of(pack, "id"),
                           .name = text_of(pack, "name"),
                           .gold = whole_of<std::int64_t>(pack, "gold"),
                           .price_cents = whole_of<std::int64_t>(pack, "price_cents")});
  }
  return store;
}

// Offers that are not for sale stay in the list with their 0; callers must tell them apart.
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
