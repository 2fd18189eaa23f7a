#include "client/quality/quality_profiles.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <string_view>

#include "engine/scene/mesh_node.h"
#include "engine/scene/scene_tree.h"

namespace zrv {
namespace {

constexpr float LIGHT_FADE_LENGTH = 8.0f, LEAN_LIGHT_FADE_LENGTH = 4.0f;
constexpr float LEAN_DETAIL = 8.0f;
constexpr float FOG_BEFORE_THE_EDGE = 5.0f;
constexpr std::string_view TIER_TAG = "zrv_quality_tier", LEAN_TAG = "zrv_lean";

// Fighters, and what the player holds before his eyes, are never cut off.
bool lean_exempt(const Node& node, const Stage& world) {
  for (const Node* at = &node; at && at != &world; at = at->parent())
    if (at->type_name() == "Camera" || at->type_name() == "CharacterPresentation" ||
        at->name().starts_with("FirstPerson"))
      return true;
  return false;
}

// Draws only the first copies at the low tier: facades list first what it needs.
bool draw_fewer(Instances& node, bool low) {
  const auto count = node.tags.get<double>("zrv_low_instance_count");
  if (!count) return !node.tags.has("zrv_low_instance_count");
  if (*count != std::floor(*count) || *count < 0.0 || *count > static_cast<double>(node.instances.size()))
    return false;
  node.visible_count = low ? static_cast<int>(*count) : -1;
  return true;
}

}  // namespace

bool ZrvQualityProfiles::lean_requested(const Features& features) {
  const char* wish = std::getenv("ZRV_LEAN");
  return features.web || (wish && std::string_view(wish) == "1");
}

void ZrvQualityProfiles::fade_lights(Stage& world, float begin) {
  for (Light* light : world.all<Light>()) {
    if (light->kind == Light::Kind::sun) continue;
    light->fade_begin = begin;
    light->fade_length = LIGHT_FADE_LENGTH;
  }
}

bool ZrvQualityProfiles::apply(Stage& world, QualityTier tier, bool lean) {
  const bool low = tier == QualityTier::low;
  lean = lean && low;
  if (!lean || world_.get() != &world) remove_lean();
  world.quality = low ? RenderQuality{.scale = scale_for(tier),
                                      .sun_shadows = false,
                                      .fxaa = false,
                                      .normal_maps = false,
                                      .lights_a_cell = 4,
                                      .lamp_highlights = false,
                                      .detail = 4.0f}
                      : RenderQuality{.scale = scale_for(tier)};
  world.tags.set(TIER_TAG, text(tier));
  fade_lights(world, low ? 20.0f : 36.0f);
  Environment::Glow& glow = world.environment->glow;
  glow.on = true;
  glow.levels = low ? std::array<float, 7>{0, 0, 1, 0.6f} : std::array<float, 7>{0, 0, 1, 0, 0.6f};
  for (Instances* node : world.all<Instances>())
    if (!draw_fewer(*node, low)) return false;
  if (lean) apply_lean(world);
  return true;
}

float ZrvQualityProfiles::lean_range_for(const Vec3f& size) {
  const float largest = std::max({size.x, size.y, size.z});
  if (largest < 2.5f) return LEAN_SMALL_RANGE;
  if (largest < 8.0f) return LEAN_MEDIUM_RANGE;
  return largest < 40.0f ? LEAN_LARGE_RANGE : 0.0f;
}

bool ZrvQualityProfiles::lean_geometry(Visual& node, const Stage& world) {
  if (node.draw_distance > 0.0f || lean_exempt(node, world)) return false;
  const Mat3 axes = node.world_transform().basis;
  const Vec3f scale(glm::length(axes[0]), glm::length(axes[1]), glm::length(axes[2]));
  const float range = lean_range_for(node.bounds().size() * scale);
  if (range == 0.0f) return false;
  ranged_.push_back({node, node.draw_distance, node.draw_margin, node.cast_shadow});
  node.draw_distance = range;
  node.draw_margin = 0.0f;
  node.cast_shadow = false;
  return true;
}

void ZrvQualityProfiles::lean_light(Light& light) {
  if (!std::ranges::any_of(dimmed_, [&](const Dimmed& known) { return known.light.get() == &light; }))
    dimmed_.push_back({light, light.shadows, light.fade_begin, light.fade_length});
  light.shadows = false;
  if (light.kind == Light::Kind::sun) return;
  light.fade_begin = LEAN_LIGHT_FADE;
  light.fade_length = LEAN_LIGHT_FADE_LENGTH;
}

void ZrvQualityProfiles::lean_environment(Stage& world) {
  Environment& e = *world.environment;
  if (!air_) air_ = Air{world.environment, e.glow.on, e.fog};
  e.glow.on = false;
  e.fog.on = true;
  e.fog.begin = LEAN_SMALL_RANGE;
  e.fog.end = LEAN_LARGE_RANGE - FOG_BEFORE_THE_EDGE;
  e.fog.color = {0.07f, 0.08f, 0.13f};
  e.fog.density = 1.0f;
}

int ZrvQualityProfiles::apply_lean(Stage& world) {
  if (world_.get() != &world) remove_lean();
  int count = 0;
  for (Visual* node : world.all<Visual>()) count += lean_geometry(*node, world) ? 1 : 0;
  for (Light* light : world.all<Light>()) lean_light(*light);
  if (!world_) detail_ = world.quality.detail;
  world.quality.detail = LEAN_DETAIL;
  world.tags.set(LEAN_TAG, true);
  lean_environment(world);
  if (!world_) follow(world);
  world_ = world;
  return count;
}

// What comes into the world later is ranged at the end of its frame: by then it has set what it wants itself.
void ZrvQualityProfiles::follow(Stage& world) {
  if (!world.tree()) return;
  tree_.push_back(world.tree()->node_entered.connect([this](Node* node) {
    if (!world_ || !node->is_inside(*world_)) return;
    if (auto* visual = dynamic_cast<Visual*>(node)) {
      visual->call_later([this, added = NodeRef<Visual>(*visual)] {
        if (world_ && added && added->is_inside(*world_)) lean_geometry(*added, *world_);
      });
    } else if (auto* light = dynamic_cast<Light*>(node)) {
      light->call_later([this, added = NodeRef<Light>(*light)] {
        if (world_ && added && added->is_inside(*world_)) lean_light(*added);
      });
    }
  }));
  tree_.push_back(world.tree()->node_left.connect([this](Node* node) {
    if (node == world_.get()) remove_lean();
  }));
}

int ZrvQualityProfiles::remove_lean() {
  int count = 0;
  for (const Ranged& was : ranged_) {
    if (!was.node) continue;
    was.node->draw_distance = was.draw_distance;
    was.node->draw_margin = was.draw_margin;
    was.node->cast_shadow = was.cast_shadow;
    ++count;
  }
  for (const Dimmed& was : dimmed_) {
    if (!was.light) continue;
    was.light->shadows = was.shadows;
    was.light->fade_begin = was.fade_begin;
    was.light->fade_length = was.fade_length;
  }
  if (air_) {
    air_->environment->glow.on = air_->glow;
    air_->environment->fog = air_->fog;
  }
  if (world_) {
    world_->quality.detail = detail_;
    world_->tags.set(LEAN_TAG, false);
  }
  ranged_.clear();
  dimmed_.clear();
  air_.reset();
  tree_.clear();
  world_ = {};
  return count;
}

}  // namespace zrv
