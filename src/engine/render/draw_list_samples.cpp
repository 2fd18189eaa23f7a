#include "engine/render/draw_list.h"
#include "engine/scene/reflected.h"
#include "engine/scene/shapes.h"

namespace zrv {

void DrawList::build_samples(const Node& things, const Stage& stage) {
  opaque.clear();
  reflected.clear();
  const auto add = [&](const MeshPtr& mesh, std::size_t surface, const MaterialPtr& worn, float alpha,
                       Reflected in_ground = Reflected::no) {
    if (!worn) return;
    const Batch sample{.mesh = mesh,
                       .surface = surface,
                       .material = worn,
                       .pose = mesh->skin ? 0 : -1,
                       .blended = worn->see_through(alpha),
                       .count = 1,
                       .parts = {{0, 3}}};
    if (in_ground != Reflected::shape) opaque.push_back(sample);
    if (in_ground != Reflected::no && !sample.blended) reflected.push_back(sample);
  };
  for (const MeshNode* node : things.all<MeshNode>())
    for (std::size_t i = 0; node->mesh && i < node->mesh->surfaces.size(); ++i)
      for (const MaterialPtr& worn : {node->active_material(i), node->overlay})
        add(node->mesh, i, worn, 1.0f - node->transparency, zrv::reflected(*node));
  if (texts_)
    for (const Text3D* text : things.all<Text3D>())
      add(quad_mesh(Vec2f(1.0f)), 0, text_material(*text), 1.0f);
  instances = {DrawInstance{}};
  poses = {{}};
  lamps.fill({}, Vec3f(0.0f), 0);
  find_sun(stage);
}

}  // namespace zrv
