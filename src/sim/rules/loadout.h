// What a player brings into a match, in the simulation's form and in the backend's.
#pragma once

#include <optional>

#include "base/json_fwd.h"
#include "sim/rules/gear.h"

namespace zrv {

struct GameLoadout {
  // Nothing: the default.
  std::optional<Model> sidearm;
  std::optional<Model> rifle;
  std::optional<Model> close;
  Mag mag_sidearm = Mag::none;
  Mag mag_rifle = Mag::none;
  Armor armor = Armor::none;

  Model model(Slot slot) const;
  Mag mag(Slot slot) const;
  bool operator==(const GameLoadout&) const = default;
};

namespace ZrvRules {

// Whether a record of texts is an acceptable loadout; an empty record means every default.
bool loadout_valid(const Json& value);
std::optional<GameLoadout> parse_loadout(const Json& value);

}  // namespace ZrvRules

// The backend speaks of "pistol" and "shotgun" where the simulation has sidearm and close.
namespace ZrvLoadout {

// A record of six texts, empty for none.
Json from_api(const Json& value);
// Nothing when a choice is unknown. A weapon that was never chosen is the default one.
std::optional<GameLoadout> parse_api(const Json& value);
Json to_api(const Json& value);
Json record(const GameLoadout& loadout);
// How much of everything the player brings. The fighter applies the caps.
ConsumableStock consumables(const Json& inventory);

}  // namespace ZrvLoadout
}  // namespace zrv
