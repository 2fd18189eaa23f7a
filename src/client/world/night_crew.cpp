#include "client/world/night_crew.h"

#include <cmath>
#include <memory>
#include <string>

#include "client/people/avatar_look.h"
#include "client/people/body_kit.h"
#include "client/people/clips.h"
#include "client/world/block_presentation.h"
#include "client/world/themes.h"
#include "engine/anim/player.h"
#include "engine/scene/light.h"
#include "engine/scene/mesh_node.h"

namespace zrv {
namespace {

constexpr Vec3f UPWARDS{0.0f, 1.0f, 0.0f};

struct Person {
  const char* body;
  Vec3f at;
  float yaw;
  const char* clip;
  float moment;  // seconds into the clip at the start, so that nobody moves in step
};
// clang-format off
constexpr Person CREW[] = {
    // body              at                        yaw    clip             moment
    {"Male_Adult_04",   {-18.2f, 0.0f, -1.55f},   1.20f, "Idle_FoldArms",  0.4f},
    {"Female_Adult_04", {-18.3f, 0.0f, -2.85f},   0.80f, "Idle_Talking",   1.1f},
    {"Male_Adult_17",   {-19.1f, 0.0f, -2.45f},   1.35f, "Phone_Talk",     0.8f},
    {"Male_Adult_06",   {-19.6f, 0.0f, -0.95f},   1.60f, "Dance",          1.3f},
};
// clang-format on

Node3D* add_model(Stage& stage, Assets& assets, const std::string& path, const Vec3f& at, float yaw) {
  const ModelPtr model = assets.model(path);
  if (!model) return nullptr;
  Node3D& shown = stage.adopt(model->instance());
  shown.transform = Transform(at, glm::angleAxis(yaw, UPWARDS));
  return &shown;
}

void add_people(Stage& stage, Assets& assets) {
  const std::shared_ptr<ClipLibrary> clips = make_clips(assets);
  const MeshPtr shade = make_shade();
  for (const Person& person : CREW) {
    const std::string body = person.body;
    const std::string path = "Art/Characters/Rocketbox/" + body + "/" + body + ".fbx";
    Node3D* shown = add_model(stage, assets, path, person.at, person.yaw);
    if (!shown) continue;
    ZrvAvatarLook::keep_own(*shown);
    shown->add<MeshNode>("Shade", shade).set_position({0.0f, 0.012f, 0.0f});
    const char* clip = add_clip(*clips, assets, person.clip) ? person.clip : "Idle";
    auto& player = shown->add<AnimationPlayer>();
    player.add_library("", clips);
    if (player.play(clip)) player.seek(person.moment);
  }
}

void park_car(Stage& stage, Assets& assets) {
  const std::string folder = "Art/Vehicles/Camaro/";
  const Node3D* car = add_model(stage, assets, folder + "67camaro.fbx", {-22.9f, 0.0f, 0.9f}, 2.2f);
  if (!car) return;
  MaterialPtr paint = plain_material({1, 1, 1}, 0.55f, 0.28f);
  paint->clear_coat = 0.6f;
  paint->texture = assets.texture(folder + "Red.png");
  for (MeshNode* mesh : car->all<MeshNode>()) mesh->material = paint;
}

void add_light(Stage& stage, const Vec3f& at, std::uint32_t color, float energy, float range) {
  auto& light = stage.add<Light>("PortraitLight");
  light.set_position(at);
  light.color = Color::hex(color);
  light.energy = energy;
  light.range = range;
}

}  // namespace

void add_night_crew(Stage& stage, Assets& assets) {
  *stage.environment = make_environment(assets);
  if (Node3D* block = add_model(stage, assets, "Art/Block01/BroxBlock.scn", Vec3f(0.0f), 0.0f))
    ZrvBlockPresentation(*block, assets);
  add_people(stage, assets);
  park_car(stage, assets);
  add_light(stage, {-15.9f, 2.6f, -3.2f}, 0xffb27e, 2.6f, 6.5f);
  add_light(stage, {-19.6f, 2.8f, -0.2f}, 0x8a7aff, 3.2f, 6.5f);
}

NightCrew::NightCrew(Assets& assets) : Stage("NightCrew"), camera_(add<Camera>("Camera")) {
  add_night_crew(*this, assets);
  camera_.fov = CREW_FOV;
  camera_.make_current();
  on_frame(0.0);
}

void NightCrew::on_frame(double seconds) {
  elapsed_ += seconds;
  const auto swing = static_cast<float>(0.15 * std::sin(0.08 * elapsed_));
  const auto rise = static_cast<float>(0.15 * std::sin(0.13 * elapsed_));
  const Vec3f way = glm::angleAxis(swing, UPWARDS) * (CREW_EYE - CREW_TARGET);
  camera_.transform = Transform::looking(CREW_TARGET + way + rise * UPWARDS, CREW_TARGET);
}

}  // namespace zrv
