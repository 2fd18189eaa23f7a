#include <algorithm>

#include "engine/render/draw_list_view.h"
#include "engine/render/surface_parts.h"

namespace zrv {

namespace {

// Whether the node hides a solid surface of its mesh, such as hair under a cap.
bool hides_surface(const MeshNode& node) {
  const auto clear = [](const MaterialPtr& m) { return m && m->blend == Material::Blend::alpha; };
  const std::size_t count = std::min(node.surface_materials.size(), node.mesh->surfaces.size());
  for (std::size_t i = 0; i < count; ++i)
    if (clear(node.surface_materials[i]) && !clear(node.mesh->surfaces[i].material)) return true;
  return false;
}

}  // namespace

void DrawList::add_to_shadows(const MeshNode& node, const Transform& world, const Box3& box, int pose,
                              const View& view) {
  for (std::size_t map = 0; map < view.casters.size(); ++map) {
    if (!view.casters[map].sees(box)) continue;
    // Small things leave no more than a smudge.
    const Vec3f size = box.size();
    if (std::max({size.x, size.y, size.z}) < 8.0f * sun_shadow.texels[map]) continue;
    if (node.mesh->shadow && !node.material && !hides_surface(node)) {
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

}  // namespace zrv
