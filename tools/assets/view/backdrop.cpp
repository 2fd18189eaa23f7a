// zrv_backdrop RESOURCE_FOLDER takes the picture behind the menus: the crew on the block at night. Menus
// stand on the left, so that side stays quiet.
#include <cstdio>
#include <filesystem>
#include <string>

#include "assets/lib/output.h"
#include "assets/view/night_stage.h"
#include "engine/anim/player.h"
#include "engine/scene/light.h"
#include "engine/scene/mesh_node.h"

namespace {

using namespace zrv;

struct Person {
  const char* body;
  Vec3f at;
  float yaw;
  const char* clip;
  float moment;  // seconds into the clip
};

constexpr Person CREW[] = {
    {"Male_Adult_10", {6.25f, 0, -7.9f}, -0.30f, "Idle_FoldArms", 0.4f},
    {"Female_Adult_01", {7.35f, 0, -7.55f}, -0.75f, "Idle_Talking", 1.1f},
    {"Male_Adult_18", {7.15f, 0, -9.0f}, -0.45f, "Phone_Talk", 0.8f},
    {"Male_Adult_06", {5.15f, 0, -8.6f}, 0.05f, "Dance", 1.3f},
};

bool place(NightStage& night, const Person& person) {
  const std::string folder = "Art/Characters/Rocketbox/" + std::string(person.body) + "/";
  Node3D* body = night.show(folder + person.body + ".fbx",
                            Transform(person.at, glm::angleAxis(person.yaw, Vec3f(0, 1, 0))));
  const ModelPtr clips = night.assets().model("Art/Animations/Clips/" + std::string(person.clip) + ".glb");
  if (!body || !clips || clips->clips().empty()) return false;
  auto library = std::make_shared<ClipLibrary>();
  (*library)[person.clip] = clips->clips().front();
  auto& player = body->add<AnimationPlayer>();
  player.add_library("", library);
  player.play(person.clip);
  player.pause();
  player.seek(person.moment);
  return true;
}

bool park_car(NightStage& night) {
  const std::string folder = "Art/Vehicles/Camaro/";
  Node3D* car = night.show(folder + "67camaro.fbx",
                           Transform({2.6f, 0, -11.6f}, glm::angleAxis(2.35f, Vec3f(0, 1, 0))));
  if (!car) return false;
  MaterialPtr paint = plain_material({1, 1, 1}, 0.55f, 0.28f);
  paint->clear_coat = 0.6f;
  paint->texture = night.assets().texture(folder + "Red.png");
  for (MeshNode* mesh : car->all<MeshNode>()) mesh->material = paint;
  return true;
}

void add_light(Stage& stage, const Vec3f& at, std::uint32_t color, float energy, float range) {
  Light& light = stage.add<Light>("PortraitLight");
  light.transform.origin = at;
  light.color = Color::hex(color);
  light.energy = energy;
  light.range = range;
}

}  // namespace

int main(int argc, char** argv) {
  if (argc != 2) {
    std::fputs("usage: zrv_backdrop RESOURCE_FOLDER\n", stderr);
    return 2;
  }
  NightStage night(1920, 1080);
  if (!night.ready() || !night.show("Art/Block01/BroxBlock.scn")) return 1;
  for (const Person& person : CREW)
    if (!place(night, person)) return 1;
  if (!park_car(night)) return 1;
  add_light(night.stage(), {4.6f, 2.5f, -5.2f}, 0xff9a5e, 5.0f, 8);
  add_light(night.stage(), {9.4f, 2.4f, -6.2f}, 0x6a9aff, 4.0f, 7);
  add_light(night.stage(), {2.0f, 2.6f, -8.6f}, 0xffb070, 5.0f, 8);
  night.stage().quality.scale = 1.5f;
  night.look({4.1f, 1.4f, -2.5f}, {5.45f, 1.95f, -9.0f}, 43);
  const Image picture = night.picture();
  assets::Image out(picture.width, picture.height);
  for (int y = 0; y < picture.height; ++y)
    for (int x = 0; x < picture.width; ++x) {
      const Color c = picture.color(x, y);
      out.set(x, y, {c.r, c.g, c.b, 1});
    }
  assets::Output folder{std::filesystem::path(argv[1])};
  folder.write("UI/menu-backdrop.jpg", assets::jpeg(out, 88));
  return folder.failed() ? 1 : 0;
}
