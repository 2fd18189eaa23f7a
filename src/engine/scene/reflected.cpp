#include "engine/scene/reflected.h"

#include <utility>

#include "engine/scene/shapes.h"

namespace zrv {
namespace {

constexpr std::string_view TAG = "reflected";

}  // namespace

void set_reflected(Node& node, Reflected how) {
  node.tags.set(TAG, how);
}

Reflected reflected(const Node& node) {
  return node.tags.empty() ? Reflected::no : node.tags.get<Reflected>(TAG).value_or(Reflected::no);
}

Instances& add_reflection(Node& parent, std::vector<Instances::Instance> boxes, const Color& light,
                          float energy) {
  MaterialPtr worn = plain_material({1.0f, 1.0f, 1.0f});
  worn->emission = light;
  worn->emission_energy = energy;
  auto& made = parent.add<Instances>("Reflection", box_mesh(Vec3f(1.0f)), std::move(worn));
  made.instances = std::move(boxes);
  made.cast_shadow = false;
  set_reflected(made, Reflected::shape);
  return made;
}

}  // namespace zrv
