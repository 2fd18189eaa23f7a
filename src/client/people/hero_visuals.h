// Heroes to be shown: each package is set up once and then copied.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "engine/anim/player.h"
#include "engine/resources/assets.h"
#include "engine/sound/sound.h"
#include "sim/heroes/catalog.h"

namespace zrv {

class HeroVisuals {
 public:
  // All of it outlives this.
  HeroVisuals(const ZrvHeroCatalog& catalog, Assets& assets, Sounds& sounds)
      : catalog_(catalog), assets_(assets), sounds_(sounds) {}

  struct Visual {
    std::unique_ptr<Node3D> node;
    AnimationPlayer* player = nullptr;     // below the node
    const HeroPackage* package = nullptr;  // names the player's clip for each role
    SoundPtr audio;                        // tells of his arrival

    explicit operator bool() const { return node != nullptr; }
  };
  // A new copy; nothing when the package fails its check. The first of each hero takes some milliseconds.
  Visual visual(std::string_view id);

 private:
  ModelPtr set_up(const HeroEntry& hero) const;

  const ZrvHeroCatalog& catalog_;
  Assets& assets_;
  Sounds& sounds_;
  std::map<std::string, ModelPtr, std::less<>> models_;  // null: broken
};

}  // namespace zrv
