#include "client/world/ambient_fx.h"

#include "client/quality/frame_profile.h"
#include "engine/resources/assets.h"
#include "engine/scene/particles.h"
#include "engine/scene/shapes.h"

namespace zrv {
namespace {

Particles::Settings steam() {
  return {.count = 10,
          .lifetime = 3.2f,
          .pre_run = 3.0f,
          .spread = 12.0f,
          .speed = {0.35f, 0.7f},
          .gravity = {0.15f, 0.05f, 0.0f},
          .scale = {0.6f, 1.8f},
          .colors = {Color{1, 1, 1, 0.0f}, Color{1, 1, 1, 0.9f}, Color{1, 1, 1, 0.0f}},
          .color_places = {0.0f, 0.25f, 1.0f}};
}

Particles::Settings moths() {
  return {.count = 7,
          .lifetime = 2.0f,
          .pre_run = 2.0f,
          .source_radius = 0.4f,
          .spread = 180.0f,
          .speed = {0.4f, 0.9f},
          .gravity = {},
          .orbit = {0.6f, 1.2f}};
}

// No puff is cut off by the ground out of which it comes.
constexpr const char* RISES = R"(
void shade(inout Surface s) { s.alpha *= smoothstep(0.0, 0.5, position.y - instance_value.x); }
)";

}  // namespace

void ZrvAmbientFx::bind(const MapAmbience& ambience, const Node3D* block) {
  drop_children();
  sign_ = nullptr;
  light_ = {};
  if (block) find_sign(*block, ambience.flicker);
  const auto add_swarm = [this](const char* name, const Vec3& at, const MeshPtr& mesh,
                                const MaterialPtr& worn, Particles::Settings settings, float seen) {
    auto& swarm = add<Particles>(name, mesh, worn, std::move(settings));
    swarm.set_position(Vec3f(at));
    swarm.cast_shadow = false;
    swarm.draw_distance = seen;
    swarm.instance_value.x = static_cast<float>(at.y);
  };
  static const auto SHADER = std::make_shared<const Shader>(Shader{"steam", RISES});
  const MaterialPtr vapour =
      smoke_material({0.75f, 0.78f, 0.85f, 0.18f}, services_.assets.texture("Art/FX/smoke_puff.png"));
  vapour->shader = SHADER;
  for (const Vec3& spot : ambience.steam)
    add_swarm("Steam", spot, quad_mesh(Vec2f(0.9f)), vapour, steam(), 45.0f);
  const MaterialPtr wing = plain_material({1.0f, 0.9f, 0.7f});
  wing->lit = false;
  wing->facing = Material::Facing::camera;
  for (const Vec3& spot : ambience.moths)
    add_swarm("Moths", spot, quad_mesh(Vec2f(0.03f)), wing, moths(), 25.0f);
}

void ZrvAmbientFx::find_sign(const Node3D& block, const std::string& name) {
  constexpr float BESIDE = 1.5f;  // metres
  auto* sign = block.find<MeshNode>(name);
  if (!sign || !sign->material) return;
  sign_ = sign->material = std::make_shared<Material>(*sign->material);
  for (const auto& child : block.children())
    if (auto* light = dynamic_cast<Light*>(child.get());
        light && light->kind == Light::Kind::omni &&
        glm::distance(light->transform.origin, sign->transform.origin) < BESIDE)
      light_ = *light;
}

void ZrvAmbientFx::on_frame(double seconds) {
  const auto measured = services_.profile.measure("ambient");
  if (!sign_ || (next_flip_ -= seconds) > 0.0) return;
  // Dark moments stand alone: after one the sign always comes on again.
  lit_ = random_.real(0.0, 1.0) >= 0.7 || !lit_;
  next_flip_ = random_.real(0.0, 1.0) < 0.3 ? random_.real(0.04, 0.14) : random_.real(0.9, 3.5);
  sign_->emission_energy = lit_ ? 3.2f : 0.15f;
  if (light_) light_->show(lit_);
}

}  // namespace zrv
