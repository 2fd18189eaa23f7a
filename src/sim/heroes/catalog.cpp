#include "sim/heroes/catalog.h"

#include <algorithm>

#include "base/json.h"
#include "base/log.h"
#include "base/resources.h"
#include "sim/heroes/package.h"

namespace zrv {

namespace {

constexpr double MAX_RANGE = 1000.0;  // metres, and metres per second
constexpr int MAX_NUMBER = 100000;

std::optional<HeroAbility> parse_ability(const Json& value) {
  const auto kind = from_text<AttackStyle>(read_text(field(value, "kind")).value_or(""));
  const auto range = read_real(field(value, "range"), 0.0, MAX_RANGE);
  const auto speed = read_real(field(value, "speed"), 0.0, MAX_RANGE);
  const auto interval = read_whole(field(value, "interval_ticks"), 1, MAX_NUMBER);
  const auto damage = read_whole(field(value, "damage"), 0, MAX_NUMBER);
  if (!kind || !range || !speed || !interval || !damage) return std::nullopt;
  return HeroAbility{.kind = *kind,
                     .range = *range,
                     .speed = *speed,
                     .interval_ticks = static_cast<int>(*interval),
                     .damage = static_cast<int>(*damage),
                     .radius = read_real(field(value, "radius"), 0.0, MAX_RANGE).value_or(0.0),
                     .color = read_text(field(value, "color")).value_or("")};
}

std::optional<HeroEntry> parse_entry(const Json& value) {
  const auto id = read_text(field(value, "id"), 1);
  if (!id) return std::nullopt;
  const auto text_at = [](const Json& record, std::string_view key) {
    return read_text(field(record, key)).value_or("");
  };
  const Json& assets = field(value, "assets");
  return HeroEntry{.id = *id,
                   .name = text_at(value, "name"),
                   .ability = text_at(value, "ability"),
                   .package_ready = field(value, "package_ready") == true,
                   .scene = text_at(assets, "scene"),
                   .announcement = text_at(assets, "announcement"),
                   .manifest = text_at(assets, "manifest")};
}

}  // namespace

bool ZrvHeroCatalog::original(std::string_view id) {
  return std::ranges::find(ORIGINAL_IDS, id) != ORIGINAL_IDS.end();
}

ZrvHeroCatalog::ZrvHeroCatalog(const Resources& resources) : resources_(resources) {
  const Json file = resources.read_json("Content/heroes.json").value_or(Json());
  const Json& heroes = field(file, "heroes");
  const Json& abilities = field(file, "abilities");
  if (!heroes.is_array() || !abilities.is_object()) {
    log_error("Invalid hero catalog");
    return;
  }
  for (const auto& [id, value] : abilities.items()) {
    if (const auto ability = parse_ability(value))
      abilities_.emplace(id, *ability);
    else
      log_error("Refused hero ability " + id);
  }
  for (const Json& value : heroes) {
    std::optional<HeroEntry> hero = parse_entry(value);
    if (!hero) continue;
    const auto same = std::ranges::find(entries_, hero->id, &HeroEntry::id);
    if (same == entries_.end())
      entries_.push_back(std::move(*hero));
    else
      *same = std::move(*hero);
  }
}

const HeroEntry* ZrvHeroCatalog::entry(std::string_view id) const {
  const auto at = std::ranges::find(entries_, id, &HeroEntry::id);
  return at == entries_.end() ? nullptr : &*at;
}

const HeroAbility* ZrvHeroCatalog::ability(std::string_view id) const {
  const HeroEntry* hero = entry(id);
  const auto at = hero ? abilities_.find(hero->ability) : abilities_.end();
  return at == abilities_.end() ? nullptr : &at->second;
}

bool ZrvHeroCatalog::available(std::string_view id) const {
  return package(id) != nullptr;
}

const HeroPackage* ZrvHeroCatalog::package(std::string_view id) const {
  const HeroEntry* hero = entry(id);
  if (!hero || !hero->package_ready || !ability(id)) return nullptr;
  auto known = packages_.find(id);
  if (known == packages_.end()) known = packages_.emplace(hero->id, inspect_package(*hero, resources_)).first;
  return known->second ? &*known->second : nullptr;
}

}  // namespace zrv
