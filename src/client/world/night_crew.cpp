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
#include "engine/anim/skeleton.h"
#include "engine/scene/light.h"
#include "engine/scene/mesh_node.h"

namespace zrv {
namespace {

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
  shown.transform = Transform(turn(yaw), at);
  return &shown;
}

// Feet seem to stand where it is darkest right below them.
void add_shade(Skeleton& skeleton, const MeshPtr& shade) {
  auto& dark = skeleton.add<Instances>("Shade", shade);
  dark.cast_shadow = false;
  dark.instances.resize(3);  // below each shoe and, wider, between them
  dark.instances[2].color.a = 0.8f;
  dark.hear(skeleton.updated, [&skeleton, &dark] {
    constexpr float ABOVE_GROUND = 0.012f, TO_SHOE = 0.07f;  // metres; the second from the ankle
    const auto place = [&](const char* ankle, const char* toes) {
      const Vec3f from = skeleton.global_pose(skeleton.bone(ankle)).origin;
      const Vec3f way = skeleton.global_pose(skeleton.bone(toes)).origin - from;
      const Mat3 turned = turn(std::atan2(way.x, way.z));
      const Vec3f middle = from + TO_SHOE * turned[2];
      return Transform({0.36f * turned[0], turned[1], 0.55f * turned[2]}, {middle.x, ABOVE_GROUND, middle.z});
    };
    const Transform left = place("LeftFoot", "LeftToes"), right = place("RightFoot", "RightToes");
    dark.instances[0].transform = left;
    dark.instances[1].transform = right;
    dark.instances[2].transform.origin = (left.origin + right.origin) / 2.0f;
  });
}

void add_people(Stage& stage, Assets& assets) {
  const std::shared_ptr<ClipLibrary> clips = make_clips(assets);
  const MeshPtr shade = make_shade(0.95f);
  for (const Person& person : CREW) {
    const std::string body = person.body;
    const std::string path = "Art/Characters/Rocketbox/" + body + "/" + body + ".fbx";
    Node3D* shown = add_model(stage, assets, path, person.at, person.yaw);
    if (!shown) continue;
    ZrvAvatarLook::keep_own(*shown);
    add_shade(*shown->find<Skeleton>("GeneralSkeleton"), shade);
    const char* clip = add_clip(*clips, assets, person.clip) ? person.clip : "Idle";
    auto& player = shown->add<AnimationPlayer>();
    player.add_library("", clips);
    if (player.play(clip)) player.seek(person.moment);
  }
}

void park_car(Stage& stage, Assets& assets) {
  const std::string folder = "Art/Vehicles/Camaro/";
  Node3D* car = add_model(stage, assets, folder + "67camaro.fbx", {-22.9f, 0.0f, 0.9f}, 2.2f);
  if (!car) return;
  MaterialPtr paint = plain_material({1, 1, 1}, 0.55f, 0.28f);
  paint->clear_coat = 0.6f;
  paint->texture = assets.texture(folder + "Red.png");
  for (MeshNode* mesh : car->all<MeshNode>()) mesh->material = paint;
  auto& shade = car->add<MeshNode>("Shade", make_shade(0.95f));
  shade.cast_shadow = false;
  shade.transform = Transform({0.0f, 0.012f, 0.0f}, NO_ROTATION, {3.6f, 1.0f, 7.5f});
}

void add_light(Stage& stage, const Vec3f& at, std::uint32_t color, float energy, float range) {
  auto& light = stage.add<Light>("PortraitLight");
  light.set_position(at);
  light.color = Color::hex(color);
  light.energy = energy;
  light.range = range;
}

// The moon is the only light that throws shadows, so here it shines brighter, and lays them before the crew.
void light_from_behind(Stage& stage) {
  auto* moon = stage.find<Light>("Moon");
  if (!moon) return;
  moon->color = Color::hex(0x8a78ff);
  moon->energy = 1.6f;
  moon->transform = Transform::looking({-0.5f, 1.0f, 0.3f}, Vec3f(0.0f));
}

}  // namespace

void add_night_crew(Stage& stage, Assets& assets) {
  *stage.environment = make_environment(assets);
  if (Node3D* block = add_model(stage, assets, "Art/Block01/BroxBlock.scn", Vec3f(0.0f), 0.0f))
    ZrvBlockPresentation(*block, assets);
  add_people(stage, assets);
  park_car(stage, assets);
  add_light(stage, {-15.9f, 2.6f, -3.2f}, 0xffb27e, 2.6f, 6.5f);
  add_light(stage, {-19.6f, 2.8f, -0.2f}, 0x8a7aff, 1.2f, 6.5f);
  light_from_behind(stage);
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
  const Vec3f way = turn(swing) * (CREW_EYE - CREW_TARGET);
  camera_.transform = Transform::looking(CREW_TARGET + way + Vec3f(0.0f, rise, 0.0f), CREW_TARGET);
}

}  // namespace zrv
