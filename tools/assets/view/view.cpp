// zrv_view MODEL OUT.png X Y Z AT_X AT_Y AT_Z [FIELD_OF_VIEW] shows a model of the resource folder as the
// game draws it, from one point towards another. More models may be joined with "+"; MODEL*PICTURE wears one
// paint all over.
#include <cstdio>
#include <cstdlib>
#include <string>

#include "assets/view/night_stage.h"
#include "base/files.h"
#include "engine/scene/light.h"
#include "engine/scene/mesh_node.h"

namespace {

using namespace zrv;

bool show(NightStage& night, std::string_view entry) {
  const std::string_view name = entry.substr(0, entry.find('*'));
  Node3D* shown = night.show(name);
  if (!shown || name == entry) return shown;
  MaterialPtr paint = plain_material({1, 1, 1}, 0.55f, 0.28f);
  paint->clear_coat = 0.6f;
  paint->texture = night.assets().texture(entry.substr(name.size() + 1));
  for (MeshNode* mesh : shown->all<MeshNode>()) mesh->material = paint;
  return true;
}

// Lights a single thing that brings no light of its own.
void make_day(Stage& stage) {
  Light& sun = stage.add<Light>("Sun", Light::Kind::sun);
  sun.look_at({-1, -1.6f, -1.2f});
  sun.energy = 2.2f;
  sun.shadows = true;
  stage.environment->ambient_energy = 2;
  stage.environment->fog.on = false;
  stage.environment->sky.top = stage.environment->sky.horizon = Color::hex(0x8c98a8);
}

}  // namespace

int main(int argc, char** argv) {
  if (argc < 9) {
    std::fputs("usage: zrv_view MODEL[+MODEL..] OUT.png X Y Z AT_X AT_Y AT_Z [FIELD_OF_VIEW]\n", stderr);
    return 2;
  }
  const auto number = [&](int i) { return std::strtof(argv[i], nullptr); };
  NightStage night(1280, 720);
  if (!night.ready()) return 1;
  std::string_view models = argv[1];
  while (!models.empty()) {
    const std::size_t end = std::min(models.find('+'), models.size());
    if (!show(night, models.substr(0, end))) return 1;
    models.remove_prefix(std::min(end + 1, models.size()));
  }
  if (night.stage().all<Light>().empty()) make_day(night.stage());
  night.look({number(3), number(4), number(5)}, {number(6), number(7), number(8)}, argc > 9 ? number(9) : 60);
  const auto file = encode_png(night.picture());
  return write_file(argv[2], {reinterpret_cast<const char*>(file.data()), file.size()}) ? 0 : 1;
}
