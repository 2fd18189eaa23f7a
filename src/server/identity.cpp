/*
 * Applies the backend's identity record to a fighter, in two parts because equipment must not be
 * given again to one who is already fighting. Fields are read independently of each other, so a
 * bad name doesn't keep the avatar from being set.
 */
#include "server/identity.h"

#include "base/json.h"
#include "base/utf8.h"
#include "sim/match/match.h"

namespace zrv {

namespace {

constexpr std::size_t MAX_NAME = 16;

}  // namespace

void apply_identity(ZrvActor& actor, ZrvMatch& world, const Json& identity) {
  const auto name = read_text(field(identity, "name"), 1);
  // Counted in UTF-16 units: a character outside the basic plane, such as most emoji, takes two of
  // the sixteen.
  if (name && utf16_length(*name) <= MAX_NAME) actor.set_name_from_wire(*name);
  if (const auto avatar = ZrvRules::parse_avatar(field(identity, "avatar"))) actor.set_avatar(*avatar);
  actor.apply_cosmetics(field(identity, "cosmetics"), world.content.cosmetics);
  std::vector<std::string> owned;
  // Entries that aren't text are skipped, the rest of the list still counts.
  for (const Json& hero : field(field(identity, "heroes"), "owned"))
    if (const auto id = read_text(hero)) owned.push_back(*id);
  world.hero_sim.bind_selection(actor.actor_id, read_text(field(identity, "hero_id")).value_or(""), owned);
}

void apply_equipment(ZrvActor& actor, const Json& identity) {
  actor.apply_loadout(ZrvLoadout::parse_api(field(identity, "loadout")),
                      ZrvLoadout::consumables(field(identity, "consumables")));
}

}  // namespace zrv
