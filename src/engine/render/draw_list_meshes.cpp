#include <algorithm>
#include <utility>

#include "engine/render/draw_list_view.h"
#include "engine/render/linear_color.h"
#include "engine/render/surface_parts.h"
#include "engine/scene/reflected.h"
#include "engine/scene/shapes.h"

namespace zrv {
namespace {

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

}  // namespace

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

// Whether walls hide the whole node; some things shine through.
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

}  // namespace zrv
