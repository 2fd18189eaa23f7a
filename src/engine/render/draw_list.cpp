#include "engine/render/draw_list.h"

#include <algorithm>
#include <utility>

#include "engine/anim/skeleton.h"
#include "engine/render/draw_list_view.h"
#include "engine/render/linear_color.h"

namespace zrv {
namespace {

// Whether two materials can share a draw call: all that is not written into DrawInstance is the same.
bool looks_alike(const Material& a, const Material& b) {
  return a.shades_like(b) && a.texture == b.texture && a.roughness_texture == b.roughness_texture &&
         a.normal_texture == b.normal_texture && a.emission_texture == b.emission_texture &&
         a.normal_strength == b.normal_strength && a.use_normals == b.use_normals &&
         a.triplanar == b.triplanar && a.uv_scale == b.uv_scale && a.uv_offset == b.uv_offset &&
         a.blend == b.blend && a.faces == b.faces && a.lit == b.lit && a.depth_test == b.depth_test &&
         a.receives_shadow == b.receives_shadow && a.priority == b.priority && a.near_fade == b.near_fade &&
         a.baked_light == b.baked_light && a.shiny() == b.shiny() && a.coated() == b.coated();
}

// The walls with what the ground mirrors of them, as if they stood below it, too: what is mirrored is seen
// past both. Walls that stand on the ground become one with their images, or there would be a gap between the
// two.
std::vector<Transform> with_mirror_images(const std::vector<Transform>& walls) {
  constexpr float ON_GROUND = 0.1f;  // metres
  std::vector<Transform> all;
  for (Transform wall : walls) {
    const float half = wall.basis[1].y / 2.0f, top = wall.origin.y + half;
    if (wall.origin.y - half < ON_GROUND) {
      wall.basis[1] *= top / half;
      wall.origin.y = 0.0f;
    } else {
      all.push_back({Mat3(UPSIDE_DOWN) * wall.basis, Mat3(UPSIDE_DOWN) * wall.origin});
    }
    all.push_back(wall);
  }
  return all;
}

}  // namespace

DrawList::DrawList(const Fonts* fonts) {
  if (fonts) texts_.emplace(*fonts);
}

void DrawList::build(const Stage& stage, const Camera& camera, Vec2i picture, const SunShadow* last_shadow) {
  instances.clear();
  poses.clear();
  pose_owners_.clear();
  found_lamps_.clear();
  looks_.clear();
  distinct_looks_.clear();
  objects = 0;
  find_sun(stage);
  if (sun && sun->shadows)
    sun_shadow = place_sun_shadow(camera, sun->to_sun, stage.quality.shadow_distance, last_shadow);

  std::vector<ShadowCasters> casters;
  for (std::size_t map = 0; sun && sun->shadows && map < (sun_shadow.draws_far ? 2 : 1); ++map)
    casters.emplace_back(sun_shadow, map, camera, sun->to_sun, stage.quality.shadow_distance);
  const Mat4 to_screen = camera.projection() * camera.view();
  pixels = static_cast<float>(picture.y) * stage.quality.scale * 0.5f * camera.projection()[1][1];
  const Mat4 upside_down = to_screen * UPSIDE_DOWN;
  const Transform eye = camera.eye();
  const View in_ground{camera,
                       eye,
                       Frustum(upside_down),
                       {upside_down, Mat3(UPSIDE_DOWN) * eye.origin, with_mirror_images(stage.walls)},
                       stage.quality,
                       {},
                       pixels * REFLECTION_SCALE,
                       upside_down};
  const View view{camera,
                  eye,
                  Frustum(to_screen),
                  {to_screen, eye.origin, stage.walls},
                  stage.quality,
                  std::move(casters),
                  pixels,
                  to_screen,
                  &in_ground};
  for (const auto& child : stage.children()) walk(*child, Transform(), view);
  fade_texts(stage, camera);

  lamps.fill(std::move(found_lamps_), view.eye.origin, stage.quality.lights_a_cell);
  found_lamps_.clear();
  collect(groups_, opaque);
  collect(reflected_groups_, reflected);
  collect(shadow_groups_[0], shadows[0]);
  collect(shadow_groups_[1], shadows[1]);
  collect_blended();
}

void DrawList::find_sun(const Stage& stage) {
  sun.reset();
  const auto shines = [&](const Light* light) {
    return light && light->kind == Light::Kind::sun && light->on_screen() && light->above<Stage>() == &stage;
  };
  // The sun of the frame before serves as long as it shines: a street is long to search.
  if (!shines(sun_light_.get())) {
    const std::vector<Light*> lights = stage.all<Light>();
    const auto at = std::ranges::find_if(lights, shines);
    if (at == lights.end()) return;
    sun_light_ = **at;
  }
  const Light& light = *sun_light_;
  sun = Sun{glm::normalize(light.world_transform().basis[2]), to_linear(light.color) * light.energy,
            light.shadows && stage.quality.sun_shadows};
}

void DrawList::walk(const Node& node, const Transform& above, const View& view) {
  if (!node.shown()) return;
  const auto* place = dynamic_cast<const Node3D*>(&node);
  if (!place) {
    if (dynamic_cast<const Stage*>(&node)) return;
    for (const auto& child : node.children()) walk(*child, above, view);
    return;
  }
  const Transform world = place->free_standing ? place->transform : above * place->transform;
  if (place->cull_radius > 0.0f) {
    const Box3 box{world.origin - place->cull_radius, world.origin + place->cull_radius};
    if (!view.frustum.sees(box) && !view.throws_shadow(box)) return;
  }
  const bool before = std::exchange(before_all_, before_all_ || place->before_all);
  switch (place->drawn()) {
    case Node3D::Drawn::mesh:
    case Node3D::Drawn::copies:
      add_mesh(static_cast<const MeshNode&>(*place), world, view);
      break;
    case Node3D::Drawn::text:
      add_text(static_cast<const Text3D&>(*place), world, view);
      break;
    case Node3D::Drawn::light:
      add_light(static_cast<const Light&>(*place), world, view);
      break;
    case Node3D::Drawn::nothing:
      break;
  }
  for (const auto& child : node.children()) walk(*child, world, view);
  before_all_ = before;
}

void DrawList::add_light(const Light& light, const Transform& world, const View& view) {
  if (light.kind == Light::Kind::sun || light.energy <= 0.0f) return;
  float energy = light.energy;
  if (light.fade_begin > 0.0f) {
    const float beyond = glm::distance(world.origin, view.eye.origin) - light.fade_begin;
    energy *= std::clamp(1.0f - beyond / std::max(light.fade_length, 0.01f), 0.0f, 1.0f);
  }
  const Box3 reach{world.origin - light.range, world.origin + light.range};
  if (energy <= 0.0f || !view.frustum.sees(reach)) return;
  const bool spot = light.kind == Light::Kind::spot;
  found_lamps_.push_back({world.origin, light.range, to_linear(light.color) * energy,
                          -glm::normalize(world.basis[2]), spot ? std::cos(glm::radians(light.angle)) : -1.0f,
                          light.baked});
}

int DrawList::pose_of(const MeshNode& node) {
  const auto* skeleton = node.above<Skeleton>();
  if (!skeleton) return -1;
  const std::pair<const Skeleton*, const Skin*> owner(skeleton, node.mesh->skin.get());
  const auto at = std::ranges::find(pose_owners_, owner);
  if (at != pose_owners_.end()) return static_cast<int>(at - pose_owners_.begin());
  pose_owners_.push_back(owner);
  poses.push_back(skeleton->skin_matrices(node.mesh->skin));
  return static_cast<int>(poses.size()) - 1;
}

// Numbers materials that look alike with one number, from 1.
std::uint32_t DrawList::look_of(const MaterialPtr& material) {
  std::uint32_t& look = looks_[material.get()];
  if (look) return look;
  const auto alike =
      std::ranges::find_if(distinct_looks_, [&](const auto& m) { return looks_alike(*m, *material); });
  look = static_cast<std::uint32_t>(alike - distinct_looks_.begin()) + 1;
  if (alike == distinct_looks_.end()) distinct_looks_.push_back(material);
  return look;
}

void DrawList::collect(Groups& groups, std::vector<Batch>& into) {
  into.clear();
  for (auto& [key, group] : groups) {
    group.batch.first = instances.size();
    group.batch.count = group.instances.size();
    instances.insert(instances.end(), group.instances.begin(), group.instances.end());
    into.push_back(std::move(group.batch));
  }
  groups.clear();
  std::ranges::sort(into, {}, &Batch::depth);
}

}  // namespace zrv
