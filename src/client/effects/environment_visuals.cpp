#include "client/effects/environment_visuals.h"

#include "engine/anim/player.h"
#include "engine/anim/skeleton.h"
#include "engine/scene/light.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/shapes.h"

namespace zrv {
namespace {

std::unique_ptr<Node3D> instance(Assets& assets, std::string_view path, std::string name) {
  const ModelPtr model = assets.model(path);
  auto made = model ? model->instance() : std::make_unique<Node3D>();
  made->set_name(std::move(name));
  return made;
}

void add_headlight(Node3D& truck, float x) {
  auto& light = truck.add<Light>("Headlight", Light::Kind::spot);
  light.set_position({x, 1.0f, -2.4f});
  light.set_rotation(0.0f, -0.12f);
  light.color = {1.0f, 0.95f, 0.82f};
  light.energy = 4.0f;
  light.range = 24.0f;
  light.angle = 28.0f;
}

}  // namespace

std::unique_ptr<Node3D> ZrvEnvironmentVisuals::barrel(Assets& assets) {
  return instance(assets, "Art/Props/PH4/Barrel_01/Barrel_01.gltf", "ExplosiveBarrel");
}

std::unique_ptr<Node3D> ZrvEnvironmentVisuals::truck(Assets& assets) {
  auto root = instance(assets, "Art/Vehicles/fire_engine.glb", "FireEngine");
  for (const float x : {-0.7f, 0.7f}) add_headlight(*root, x);
  for (MeshNode* beacon : root->all<MeshNode>("Beacon*"))
    beacon->material = std::make_shared<Material>(*beacon->active_material(0));
  return root;
}

std::unique_ptr<Node3D> ZrvEnvironmentVisuals::firefighter(Assets& assets,
                                                           std::shared_ptr<const ClipLibrary> clips) {
  static const MaterialPtr GOLD = plain_material(Color::hex(0xd4bb48), 0.2f, 0.6f);
  static const MaterialPtr BLACK = plain_material(Color::hex(0x232a2b), 0.2f, 0.8f);
  auto root = instance(assets, "Art/Characters/firefighter.glb", "Firefighter");
  if (auto* skeleton = root->find<Skeleton>("GeneralSkeleton")) {
    skeleton->add<Socket>("AirTank", "Chest")
        .add<MeshNode>("Tank", cylinder_mesh(0.095f, 0.095f, 0.32f), GOLD)
        .set_position({0.0f, 0.11f, -0.17f});
    auto& hose = skeleton->add<Socket>("HoseSocket", "RightHand");
    const auto pipe = [&](float radius, float from, float to, const MaterialPtr& worn) {
      hose.add<MeshNode>("Nozzle", cylinder_mesh(radius, radius, to - from), worn)
          .set_position({0.0f, (from + to) / 2.0f, 0.0f});
    };
    pipe(0.034f, 0.04f, 0.28f, BLACK);  // in the palm, on towards the fingertips
    pipe(0.025f, 0.28f, 0.34f, GOLD);
  }
  auto& player = root->add<AnimationPlayer>("CrewAnimation");
  player.add_library("", std::move(clips));
  return root;
}

}  // namespace zrv
