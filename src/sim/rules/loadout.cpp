#include "sim/rules/loadout.h"

#include <array>
#include <string>

#include "base/json.h"
#include "sim/rules/numbers.h"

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

// Reads one choice; `required` refuses the empty text, which stands for none.
template <class E>
bool read(const Json& record, const char* key, bool required, E& out) {
  const auto at = record.find(key);
  if (at == record.end()) return true;
  if (!at->is_string()) return false;
  const auto value = from_text<E>(at->get_ref<const std::string&>());
  if (!value || (required && *value == E::none)) return false;
  out = *value;
  return true;
}

bool fits(Slot slot, Model model) {
  return model == Model::none || ZrvRules::row(model).slot == slot;
}

}  // namespace

Model GameLoadout::model(Slot slot) const {
  switch (slot) {
    case Slot::sidearm:
      return sidearm;
    case Slot::rifle:
      return rifle;
    case Slot::close:
      return close;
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
  const bool known = read(value, "sidearm", true, out.sidearm) && read(value, "rifle", true, out.rifle) &&
                     read(value, "close", true, out.close) &&
                     read(value, "mag_sidearm", false, out.mag_sidearm) &&
                     read(value, "mag_rifle", false, out.mag_rifle) && read(value, "armor", false, out.armor);
  if (!known || !fits(Slot::sidearm, out.sidearm) || !fits(Slot::rifle, out.rifle) ||
      !fits(Slot::close, out.close))
    return std::nullopt;
  return out;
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
  return {{"sidearm", text(loadout.sidearm)},     {"rifle", text(loadout.rifle)},
          {"close", text(loadout.close)},         {"mag_sidearm", text(loadout.mag_sidearm)},
          {"mag_rifle", text(loadout.mag_rifle)}, {"armor", text(loadout.armor)}};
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
