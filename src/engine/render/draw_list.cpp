#include "engine/render/draw_list.h"

#include <algorithm>
#include <utility>

#include "engine/anim/skeleton.h"
#include "engine/render/hidden_places.h"
#include "engine/render/linear_color.h"
#include "engine/scene/reflected.h"
#include "engine/scene/shapes.h"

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

DrawInstance instance_of(const Material& m, const Transform& at, const Color& tint, float alpha,
                         bool mirrored) {
  DrawInstance made(at);
  made.color = Vec4f(to_linear(m.color) * to_linear(tint), m.color.a * tint.a * alpha);
  made.surface = {m.metallic, m.roughness, m.clear_coat, mirrored ? -1.0f : 1.0f};
  made.emission = Vec4f(to_linear(m.emission) * m.emission_energy, m.vertex_colors ? 1.0f : 0.0f);
  return made;
}

bool gives_light(const Material& m) {
  return m.emission.r + m.emission.g + m.emission.b > 0.0f;
}

const MaterialPtr& fallback_material() {
  static const MaterialPtr GREY = plain_material({0.7f, 0.7f, 0.7f});
  return GREY;
}

constexpr float LIMBS = 0.6f;  // metres that they leave the bounds of the mesh at rest

// How far an outline may be off, in metres: more for what is farther from the eye.
struct Tolerance {
  float everywhere = 0.0f;
  float each_metre = 0.0f;
  Vec3f eye{0.0f};

  float at(const Box3& box) const {
    return everywhere + each_metre * glm::distance(eye, glm::clamp(eye, box.low, box.high));
  }
};

// The simplest version that is good enough. Surfaces in chunks choose for each chunk.
std::size_t detail_for(const Surface& surface, float tolerance) {
  std::size_t level = surface.chunks.empty() ? surface.details.size() : 0;
  while (level > 0 && surface.details[level - 1].error > tolerance) --level;
  return level;
}

// The stretches of indices that are seen, of the surface's own followed by those of its only detail. Nothing
// when no chunk is; empty for surfaces that are not cut.
template <class Sees>
std::optional<Parts> seen_parts(const Surface& surface, const Transform& world, const Sees& sees,
                                const Tolerance& tolerance) {
  if (surface.chunks.empty()) return Parts();
  Parts parts, simple;
  const auto add = [](Parts& to, std::size_t first, std::size_t count) {
    if (!to.empty() && to.back().first + to.back().second == first)
      to.back().second += count;
    else if (count > 0)
      to.emplace_back(first, count);
  };
  for (const Chunk& chunk : surface.chunks) {
    const Box3 box = world.box(chunk.box);
    if (!sees(box)) continue;
    if (surface.details[0].error <= tolerance.at(box))
      add(simple, surface.indices.size() + chunk.simple_first, chunk.simple_count);
    else
      add(parts, chunk.first, chunk.count);
  }
  parts.insert(parts.end(), simple.begin(), simple.end());
  if (parts.empty()) return std::nullopt;
  return parts;
}

// A letter's value is its place in the atlas; where it ends comes as its emission: see letter_of.
constexpr const char* LETTER_SHADER = R"(
void shade(inout Surface s) {
  vec2 at = instance_value.xy + uv * instance_value.zw;
  float edge = s.emission.r;
  vec2 texel = at * vec2(textureSize(letters, 0));
  float pixel = max(length(dFdx(texel)), length(dFdy(texel))) / (2.0 * reach);
  s.alpha *= clamp((texture(letters, at).r - edge) / min(pixel, 2.0 * edge) + 0.5, 0.0, 1.0);
  s.emission = vec3(0.0);
}
)";

DrawInstance letter_of(const TextShape::Letter& letter, const Transform& text, const Color& color,
                       float edge) {
  Transform at(text.point(Vec3f(letter.middle, 0.0f)));
  at.basis = {text.basis[0] * letter.size.x, text.basis[1] * letter.size.y, text.basis[2]};
  DrawInstance made(at);
  made.color = Vec4f(to_linear(color), color.a);
  made.surface = {0.0f, 0.0f, 0.0f, 1.0f};
  made.emission = {edge, 0.0f, 0.0f, 0.0f};
  made.value = Vec4f(letter.place, letter.extent);
  return made;
}

Vec3f unit_or(const Vec3f& v, const Vec3f& otherwise) {
  const float length = glm::length(v);
  return length > 1e-5f ? v / length : otherwise;
}

// What the ground mirrors is seen past the walls on the way to it and past those behind, as if they stood
// below it, too. Those that stand on it become one with their images: between two pieces there would be a
// gap.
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

struct DrawList::View {
  const Camera& camera;
  Transform eye;
  Frustum frustum;
  HiddenPlaces hidden;
  const RenderQuality& quality;
  std::vector<ShadowCasters> casters;  // for each shadow map that is drawn
  float pixels;                        // that a metre covers at a distance of one metre
  Mat4 to_screen;
  const View* in_ground = nullptr;  // what the eye sees of the world in wet ground; null in that view itself

  float depth_of(const Vec3f& point) const { return glm::dot(point - eye.origin, -eye.basis[2]); }
  // Where it is in the picture; x and y alone count.
  Box3 place_of(const Box3& box) const {
    Box3 place;
    for (int i = 0; i < 8; ++i) {
      const Vec3f corner(i & 1 ? box.high.x : box.low.x, i & 2 ? box.high.y : box.low.y,
                         i & 4 ? box.high.z : box.low.z);
      const Vec4f at = to_screen * Vec4f(corner, 1.0f);
      if (at.w < camera.near) return {Vec3f(-1.0f), Vec3f(1.0f)};
      place.add(Vec3f(at) / at.w);
    }
    return place;
  }
  // Of a text that faces the camera, in parts of the picture's height.
  std::optional<Rect> place_of_text(const Transform& at, const Box3& box) const {
    const Vec3f middle = at.point(box.centre());
    const std::optional<Vec2f> centre = camera.project(middle);
    if (!centre) return std::nullopt;
    const float metre = 0.5f * camera.projection()[1][1] / depth_of(middle);
    const Vec2f size = Vec2f(box.size()) * Vec2f(at.scale()) * metre;
    return Rect{*centre * Vec2f(camera.aspect, 1.0f) - size * 0.5f, size};
  }
  bool throws_shadow(const Box3& box) const {
    return std::ranges::any_of(casters, [&](const ShadowCasters& map) { return map.sees(box); });
  }
  // How much of it is still seen at its distance.
  float alpha_of(const Visual& node, const Vec3f& middle) const {
    const float alpha = 1.0f - node.transparency;
    if (node.draw_distance <= 0.0f) return alpha;
    const float left = node.draw_distance - glm::distance(middle, eye.origin);
    if (left <= 0.0f) return 0.0f;
    return node.draw_margin > 0.0f ? alpha * std::min(1.0f, left / node.draw_margin) : alpha;
  }
  // Turned so that +z meets the camera; keeps the size.
  Transform faced(const Transform& at, Material::Facing facing, float roll) const {
    if (facing == Material::Facing::fixed) return at;
    Mat3 axes = eye.basis;
    if (facing == Material::Facing::camera_upright) {
      const Vec3f back = unit_or({eye.basis[2].x, 0, eye.basis[2].z}, {0, 0, 1});
      axes = Mat3(glm::cross(Vec3f(0, 1, 0), back), Vec3f(0, 1, 0), back);
    }
    if (roll != 0.0f) axes = axes * turn(0.0f, 0.0f, roll);
    const Vec3f size = glm::abs(at.scale());
    return {Mat3(axes[0] * size.x, axes[1] * size.y, axes[2] * size.z), at.origin};
  }
};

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
  // The last one as long as it shines: a street is long to search.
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

void DrawList::add_text(const Text3D& text, const Transform& world, const View& view) {
  const float alpha = view.alpha_of(text, world.origin);
  if (!texts_ || text.text.empty() || alpha <= 0.0f) return;
  const TextShape& shape = texts_->of(text);
  Transform at = view.faced(world, text.facing, 0.0f);
  at.basis *= text.pixel_size;
  const float away = view.depth_of(at.origin) / view.camera.zoom();
  if (text.whole_from > 0.0f) at.basis *= std::clamp(away / text.whole_from, 0.0f, 1.0f);
  if (shape.letters.empty()) return;
  const Box3 box = at.box(shape.box);
  if (!view.frustum.sees(box) || (text.depth_test && !before_all_ && view.hidden.hides(box))) return;
  ++objects;

  const std::size_t first = blended_instances_.size();
  const auto write = [&](const Color& color, float edge) {
    for (const TextShape::Letter& letter : shape.letters)
      blended_instances_.push_back(letter_of(letter, at, color.alpha(color.a * alpha), edge));
  };
  // All rims first, so that none covers its neighbour's letter.
  const float rim = text.outline.width * 0.5f * Fonts::FIELD_SIZE / text.font.size;
  if (rim > 0.0f) write(text.outline.color, std::max(0.5f - rim * 0.5f / Fonts::FIELD_REACH, 0.04f));
  write(text.color, 0.5f);
  const auto place =
      text.facing != Material::Facing::fixed ? view.place_of_text(at, shape.box) : std::nullopt;
  if (place)
    written_.push_back(
        {&text, *place, text.font.size * place->size.y / shape.box.size().y, see_through_.size()});
  const MaterialPtr& material = text_material(text);
  see_through_.push_back({{.mesh = quad_mesh(Vec2f(1.0f)),
                           .material = material,
                           .blended = true,
                           .depth = view.depth_of(at.origin),
                           .before_all = before_all_},
                          look_of(material),
                          view.place_of(box),
                          first,
                          blended_instances_.size() - first});
}

void DrawList::fade_texts(const Stage& stage, const Camera& camera) {
  keep_texts_apart(written_, stage.covered, camera.aspect);
  for (const WrittenText& text : written_) {
    const Blended& drawn = see_through_[text.drawn];
    for (std::size_t i = 0; i < drawn.count; ++i) blended_instances_[drawn.first + i].color.w *= text.seen;
  }
  written_.clear();
}

// Shared by all texts that are drawn alike, so that they share a call.
const MaterialPtr& DrawList::text_material(const Text3D& text) {
  const Material::Faces faces = text.one_sided ? Material::Faces::front : Material::Faces::both;
  for (const MaterialPtr& known : text_materials_)
    if (known->faces == faces && known->depth_test == text.depth_test && known->priority == text.priority)
      return known;
  static const auto SHADER = std::make_shared<const Shader>(
      Shader{"letters", LETTER_SHADER, {{"letters", TexturePtr()}, {"reach", Fonts::FIELD_REACH}}});
  auto made = shader_material(SHADER);
  made->set("letters", texts_->atlas());
  made->blend = Material::Blend::alpha;
  made->lit = false;
  made->receives_shadow = false;
  made->faces = faces;
  made->depth_test = text.depth_test;
  made->priority = text.priority;
  return text_materials_.emplace_back(std::move(made));
}

void DrawList::add_mesh(const MeshNode& node, const Transform& world, const View& view) {
  if (!node.mesh || node.mesh->surfaces.empty()) return;
  const float alpha = view.alpha_of(node, world.box(node.bounds()).centre());
  if (alpha <= 0.0f) return;
  if (node.drawn() != Node3D::Drawn::copies)
    return add_copy(node, world, {.alpha = alpha, .value = node.instance_value}, view);
  const auto& many = static_cast<const Instances&>(node);
  for (std::size_t i = 0; i < many.shown_count(); ++i) {
    const Instances::Instance& one = many.instances[i];
    add_copy(node, world * one.transform, {one.color, alpha, one.roll, node.instance_value}, view);
  }
}

void DrawList::add_copy(const MeshNode& node, const Transform& world, const Copy& copy, const View& view) {
  Box3 box = world.box(node.mesh->bounds());
  if (const MaterialPtr worn = node.active_material(0); worn && worn->facing != Material::Facing::fixed) {
    const Box3& rest = node.mesh->bounds();  // it may be turned any way
    const Vec3f size = glm::abs(world.scale()), reach = glm::max(glm::abs(rest.low), glm::abs(rest.high));
    const Vec3f radius(glm::length(reach * size));
    box = {world.origin - radius, world.origin + radius};
  }
  const float margin = node.extra_margin + (node.mesh->skin ? LIMBS : 0.0f);
  box.low -= margin;
  box.high += margin;
  const Reflected in_ground = zrv::reflected(node);
  if (in_ground != Reflected::no && view.in_ground->frustum.sees(box))
    add_reflected(node, world, copy, *view.in_ground);
  if (in_ground == Reflected::shape) return;
  const bool seen = copy.alpha > 0.0f && view.frustum.sees(box) && !is_hidden(node, box, view);
  const bool throws = node.cast_shadow && view.throws_shadow(box);
  if (!seen && !throws) return;
  const int pose = node.mesh->skin ? pose_of(node) : -1;
  if (throws) add_to_shadows(node, world, box, pose, view);
  if (!seen) return;
  ++objects;
  for (std::size_t i = 0; i < node.mesh->surfaces.size(); ++i) {
    add_surface(node.mesh, i, node.active_material(i), world, copy, pose, view);
    if (node.overlay && node.overlay_shown) add_surface(node.mesh, i, node.overlay, world, copy, pose, view);
  }
}

// Whether walls hide all of it; some things shine through.
bool DrawList::is_hidden(const MeshNode& node, const Box3& box, const View& view) const {
  if (before_all_ || !view.hidden.hides(box)) return false;
  const auto shines_through = [](const MaterialPtr& worn) { return worn && !worn->depth_test; };
  for (std::size_t i = 0; i < node.mesh->surfaces.size(); ++i)
    if (shines_through(node.active_material(i))) return false;
  return !(node.overlay_shown && shines_through(node.overlay));
}

void DrawList::add_reflected(const MeshNode& node, const Transform& world, const Copy& copy,
                             const View& in_ground) {
  for (std::size_t i = 0; i < node.mesh->surfaces.size(); ++i) {
    const MaterialPtr worn = node.active_material(i);
    if (zrv::reflected(node) == Reflected::shape || (worn && gives_light(*worn)))
      add_surface(node.mesh, i, worn, world, copy, node.mesh->skin ? pose_of(node) : -1, in_ground);
  }
}

void DrawList::add_surface(const MeshPtr& mesh, std::size_t surface, const MaterialPtr& worn,
                           const Transform& world, const Copy& copy, int pose, const View& view) {
  const MaterialPtr& material = worn ? worn : fallback_material();
  Transform at = view.faced(world, material->facing, copy.roll);
  MeshPtr drawn = mesh;
  // Textures that are laid on by place need the true size.
  if (mesh->unit && material->triplanar != Material::Triplanar::object && !material->shader) {
    drawn = mesh->unit;
    for (int i = 0; i < 3; ++i) at.basis[i] *= mesh->unit_scale[i];
  }
  const bool coverable = material->depth_test && !before_all_;
  const auto sees = [&](const Box3& box) {
    return view.frustum.sees(box) && !(coverable && view.hidden.hides(box));
  };
  const std::optional<Parts> parts = seen_parts(drawn->surfaces[surface], at, sees,
                                                {0.0f, view.quality.detail / view.pixels, view.eye.origin});
  if (!parts) return;
  const bool mirrored = glm::determinant(at.basis) < 0.0f;
  DrawInstance instance = instance_of(*material, at, copy.tint, copy.alpha, mirrored);
  instance.value = copy.value;
  const bool see_through = material->see_through(copy.tint.a * copy.alpha);
  if (see_through && (!view.in_ground || (instance.color.w <= 0.0f && !material->shader))) return;
  if (!see_through) instance.surface.w *= 2.0f;
  const float depth = view.depth_of(world.box(mesh->bounds()).centre());
  const std::uint32_t look = look_of(material);
  const std::size_t detail =
      detail_for(drawn->surfaces[surface], view.quality.detail * std::max(depth, 0.1f) / view.pixels);
  Batch batch{drawn, surface, detail, material, pose, mirrored, see_through, depth};
  batch.parts = *parts;
  batch.before_all = before_all_;
  if (see_through) {
    Box3 box = at.box(drawn->bounds());
    if (pose >= 0) box = {box.low - LIMBS, box.high + LIMBS};
    see_through_.push_back({std::move(batch), look, view.place_of(box), blended_instances_.size(), 1});
    blended_instances_.push_back(instance);
    return;
  }
  Groups& groups = view.in_ground ? groups_ : reflected_groups_;
  Group& group = groups[Key{drawn->id(), static_cast<std::uint32_t>(surface),
                            static_cast<std::uint32_t>(detail), look, pose, mirrored, before_all_}];
  if (group.instances.empty())
    group.batch = std::move(batch);
  else
    group.batch.parts.clear();  // another copy stands elsewhere and may need the rest
  group.batch.depth = std::min(group.batch.depth, depth);
  group.instances.push_back(instance);
}

void DrawList::add_to_shadows(const MeshNode& node, const Transform& world, const Box3& box, int pose,
                              const View& view) {
  for (std::size_t map = 0; map < view.casters.size(); ++map) {
    if (!view.casters[map].sees(box)) continue;
    // Too small to leave more than a smudge.
    const Vec3f size = box.size();
    if (std::max({size.x, size.y, size.z}) < 8.0f * sun_shadow.texels[map]) continue;
    if (node.mesh->shadow && !node.material) {
      const std::vector<Surface>& thrown = node.mesh->shadow->surfaces;
      for (std::size_t i = 0; i < thrown.size(); ++i)
        add_shadow(map, node.mesh->shadow, i, thrown[i].material, world, pose, view);
      continue;
    }
    for (std::size_t i = 0; i < node.mesh->surfaces.size(); ++i) {
      const MaterialPtr worn = node.active_material(i);
      if (worn &&
          (worn->blend == Material::Blend::alpha || worn->blend == Material::Blend::add || !worn->lit))
        continue;
      add_shadow(map, node.mesh, i, worn, world, pose, view);
    }
  }
}

void DrawList::add_shadow(std::size_t map, const MeshPtr& mesh, std::size_t surface, const MaterialPtr& worn,
                          const Transform& world, int pose, const View& view) {
  Transform at = world;
  const MeshPtr drawn = mesh->unit ? mesh->unit : mesh;
  if (mesh->unit)
    for (int axis = 0; axis < 3; ++axis) at.basis[axis] *= mesh->unit_scale[axis];
  const Surface& shown = drawn->surfaces[surface];
  const float tolerance = 3.0f * sun_shadow.texels[map];  // texels that are not seen in a soft edge
  const std::optional<Parts> parts =
      seen_parts(shown, at, [&](const Box3& box) { return view.casters[map].sees(box); }, {tolerance});
  if (!parts) return;
  const std::size_t detail = detail_for(shown, tolerance);
  const MaterialPtr cut = worn && worn->blend == Material::Blend::cut ? worn : nullptr;
  const bool one_sided = !worn || worn->faces == Material::Faces::front;
  constexpr std::uint32_t SOLID = 0, SOLID_BOTH_SIDES = ~0u;
  const std::uint32_t look = cut ? look_of(cut) : one_sided ? SOLID : SOLID_BOTH_SIDES;
  const bool mirrored = glm::determinant(at.basis) < 0.0f;
  Group& group = shadow_groups_[map][Key{drawn->id(), static_cast<std::uint32_t>(surface),
                                         static_cast<std::uint32_t>(detail), look, pose, mirrored}];
  if (group.instances.empty()) {
    group.batch = Batch{drawn, surface, detail, cut, pose, mirrored};
    group.batch.one_sided = one_sided;
    group.batch.parts = *parts;
  } else {
    group.batch.parts.clear();  // another copy stands elsewhere and may need the rest
  }
  group.instances.emplace_back(at);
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
