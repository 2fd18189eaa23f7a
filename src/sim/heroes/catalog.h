// The heroes that can be called in, their abilities, and whether their packages are whole.
#pragma once

#include <array>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "sim/wire/events.h"

namespace zrv {

class Resources;

struct HeroAbility {
  AttackStyle kind = AttackStyle::beam;
  double range = 0.0;
  double speed = 0.0;
  int interval_ticks = 0;
  int damage = 0;
  double radius = 0.0;
  std::string color;
};

struct HeroEntry {
  std::string id;
  std::string name;
  std::string ability;
  bool package_ready = false;
  std::string scene;
  std::string announcement;
  std::string manifest;
};

// What the client's views need to know of a hero's package.
struct HeroPackage {
  std::string animation_player;
  std::map<std::string, std::string, std::less<>> animations;  // role to clip
};

class ZrvHeroCatalog {
 public:
  static constexpr std::array<std::string_view, 6> ORIGINAL_IDS{"ashline",    "brickline",  "mural",
                                                                "nightshift", "switchyard", "undertow"};
  static constexpr std::array<std::string_view, 5> ROLES{"idle", "run", "attack", "enter", "exit"};
  static bool original(std::string_view id);

  explicit ZrvHeroCatalog(const Resources& resources);

  bool known(std::string_view id) const { return entry(id) != nullptr; }
  const HeroEntry* entry(std::string_view id) const;
  // The ability of a known hero; null when the file defines none that clients would accept.
  const HeroAbility* ability(std::string_view id) const;
  const std::vector<HeroEntry>& entries() const { return entries_; }
  // Whether the package passes its check; looked at once a process, so ask before a match runs.
  bool available(std::string_view id) const;
  const HeroPackage* package(std::string_view id) const;

 private:
  const Resources& resources_;
  std::vector<HeroEntry> entries_;
  std::map<std::string, HeroAbility, std::less<>> abilities_;
  mutable std::map<std::string, std::optional<HeroPackage>, std::less<>> packages_;
};

}  // namespace zrv
