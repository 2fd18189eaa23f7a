#include "sim/rules/loadout.h"

#include <array>
#include <string>

#include "base/json.h"
#include "sim/rules/numbers.h"
#include "sim/rules/weapons.h"

namespace zrv {

namespace {

struct Name {
  const char* api;
  const char* game;
};
constexpr std::array<Name, 6> NAMES{{{"pistol", "sidearm"},
                                     {"rifle", "rifle"},
                                     {"shotgun", "close"},
                                     {"mag_pistol", "mag_sidearm"},
                                     {"mag_rifle", "mag_rifle"},
                                     {"armor", "armor"}}};

std::string text_at(const Json& record, const char* key) {
  if (!record.is_object()) return {};
  const auto at = record.find(key);
  if (at == record.end() || at->is_null()) return {};
  return at->is_string() ? at->get<std::string>() : at->dump();
}

// Reads one choice.
template <class E>
bool read(const Json& record, std::string_view key, E& out) {
  const auto at = record.find(key);
  if (at == record.end()) return true;
  if (!at->is_string()) return false;
  const auto value = from_text<E>(at->get_ref<const std::string&>());
  if (!value) return false;
  out = *value;
  return true;
}

bool read_gun(const Json& record, Slot slot, std::optional<Model>& out) {
  if (!record.contains(text(slot))) return true;
  Model model = Model::none;
  const bool fits =
      read(record, text(slot), model) && model != Model::none && ZrvRules::row(model).slot == slot;
  if (fits) out = model;
  return fits;
}

}  // namespace

Model GameLoadout::model(Slot slot) const {
  switch (slot) {
    case Slot::sidearm:
      return sidearm.value_or(Model::none);
    case Slot::rifle:
      return rifle.value_or(Model::none);
    case Slot::close:
      return close.value_or(Model::none);
    case Slot::special:
      break;
  }
  return Model::none;
}

Mag GameLoadout::mag(Slot slot) const {
  return slot == Slot::sidearm ? mag_sidearm : slot == Slot::rifle ? mag_rifle : Mag::none;
}

namespace ZrvRules {

std::optional<GameLoadout> parse_loadout(const Json& value) {
  if (!value.is_object()) return std::nullopt;
  GameLoadout out;
  const bool known = read_gun(value, Slot::sidearm, out.sidearm) && read_gun(value, Slot::rifle, out.rifle) &&
                     read_gun(value, Slot::close, out.close) && read(value, "mag_sidearm", out.mag_sidearm) &&
                     read(value, "mag_rifle", out.mag_rifle) && read(value, "armor", out.armor);
  return known ? std::optional(out) : std::nullopt;
}

bool loadout_valid(const Json& value) {
  return parse_loadout(value).has_value();
}

}  // namespace ZrvRules

namespace ZrvLoadout {

Json from_api(const Json& value) {
  Json result = Json::object();
  for (const Name& name : NAMES) result[name.game] = text_at(value, name.api);
  return result;
}

std::optional<GameLoadout> parse_api(const Json& value) {
  Json chosen = Json::object();
  const Json choices = from_api(value);
  for (const auto& [slot, choice] : choices.items())
    if (choice != "") chosen[slot] = choice;
  return ZrvRules::parse_loadout(chosen);
}

Json to_api(const Json& value) {
  Json result = Json::object();
  for (const Name& name : NAMES) result[name.api] = text_at(value, name.game);
  return result;
}

Json record(const GameLoadout& loadout) {
  return {{"sidearm", text(loadout.model(Slot::sidearm))}, {"rifle", text(loadout.model(Slot::rifle))},
          {"close", text(loadout.model(Slot::close))},     {"mag_sidearm", text(loadout.mag_sidearm)},
          {"mag_rifle", text(loadout.mag_rifle)},          {"armor", text(loadout.armor)}};
}

ConsumableStock consumables(const Json& inventory) {
  const auto count = [&](const char* key) {
    if (!inventory.is_object()) return 0;
    const auto at = inventory.find(key);
    const auto number = at == inventory.end() ? std::nullopt : ZrvRules::whole(*at, 0, INT32_MAX);
    return static_cast<int>(number.value_or(0));
  };
  return {.grenade = count("grenade"), .medkit = count("medkit"), .hollow_points = count("hollow_points")};
}

}  // namespace ZrvLoadout
}  // namespace zrv
