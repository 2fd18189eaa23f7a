#include "client/people/hero_visuals.h"

#include <algorithm>

#include "client/people/original_hero_look.h"

namespace zrv {

ModelPtr HeroVisuals::set_up(const HeroEntry& hero) const {
  const ModelPtr file = assets_.model(hero.scene);
  if (!file) return nullptr;
  Node3D scene(hero.id);
  scene.adopt(file->instance()).set_name("Model");
  OriginalHeroLook::set_up(scene, hero.id, assets_);
  return bake_model(scene);
}

HeroVisuals::Visual HeroVisuals::visual(std::string_view id) {
  const HeroPackage* package = catalog_.package(id);
  if (!package) return {};
  const HeroEntry& hero = *catalog_.entry(id);
  const auto [at, is_new] = models_.try_emplace(hero.id);
  if (is_new) at->second = set_up(hero);
  if (!at->second) return {};
  std::unique_ptr<Node3D> node = at->second->instance();
  auto* player = node->at<AnimationPlayer>(package->animation_player);
  const bool whole = player && std::ranges::all_of(package->animations, [&](const auto& role) {
                       return player->has(role.second);
                     });
  if (!whole) return {};
  return {std::move(node), player, package, sounds_.load(hero.announcement)};
}

}  // namespace zrv
