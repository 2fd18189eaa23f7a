#include "client/weapons/throwable_visuals.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <string>

#include "client/weapons/heavy_models.h"
#include "engine/scene/light.h"
#include "engine/scene/particles.h"
#include "engine/scene/reflected.h"
#include "engine/scene/shapes.h"
#include "engine/scene/tween.h"

namespace zrv {
namespace {

constexpr float QUARTER = std::numbers::pi_v<float> / 2.0f;

// A tongue of fire: yellow and broad below, red at its edges and its tip. It grows out of the ground, whose
// height instance_value tells.
constexpr const char* FLAME = R"(
void shade(inout Surface s) {
  float h = 1.0 - uv.y;
  float sway = 0.08 * h * sin(9.0 * h - 8.0 * time) + 0.025 * sin(17.0 * h - 5.0 * time);
  float width = mix(0.42, 0.015, pow(max(h, 0.0), 0.7));
  float edge = abs(uv.x - 0.5 + sway) / max(width, 0.01);
  float shape = (1.0 - smoothstep(0.65, 1.0, edge)) * smoothstep(0.0, 0.15, h) * (1.0 - smoothstep(0.72, 1.0, h));
  s.albedo = mix(vec3(1.0, 0.12, 0.012), vec3(1.0, 0.85, 0.19), clamp((1.0 - h) * (1.0 - edge), 0.0, 1.0));
  s.alpha *= shape * 0.85 * smoothstep(0.0, 0.4, position.y - instance_value.x);
}
)";

MaterialPtr flame_material() {
  static const auto SHADER = std::make_shared<const Shader>(Shader{"flame", FLAME});
  MaterialPtr made = shader_material(SHADER);
  made->lit = false;
  made->blend = Material::Blend::add;
  made->faces = Material::Faces::both;
  made->facing = Material::Facing::camera;
  return made;
}

constexpr Color FIRELIGHT{1.0f, 0.5f, 0.16f};

class GroundFire : public Node3D {
 public:
  GroundFire()
      : Node3D("GroundFire"),
        flames_(add<Particles>("Flames", quad_mesh({0.65f, 1.1f}), flame_material(),
                               Particles::Settings{.count = 46,
                                                   .lifetime = LIFETIME,
                                                   .pre_run = 0.4f,
                                                   .local = true,
                                                   .source_box = {1.8f, 0.02f, 1.8f},
                                                   .spread = 10.0f,
                                                   .speed = {0.0f, 0.0f},
                                                   .gravity = Vec3f(0.0f),
                                                   .colors = {Color{1, 1, 1, 0.9f}, Color{1, 1, 1, 0}}})),
        light_(add<Light>("Light")) {
    flames_.set_position({0, 0.5f, 0});
    flames_.cast_shadow = false;
    flames_.draw_distance = 200.0f;  // its own: weak devices measure it with its first flames
    light_.color = FIRELIGHT;
    light_.energy = ENERGY;
    light_.range = 10.0f;
    light_.set_position({0, 1.2f, 0});
    const auto tongue = [](float x, float z, float high) {
      return Instances::Instance{Transform({x, high / 2, z}, NO_ROTATION, {0.25f, high, 0.25f}), {0, 0, 0}};
    };
    mirrored_ =
        &add_reflection(*this,
                        {tongue(-1.5f, 0.4f, 0.6f), tongue(-0.9f, -0.6f, 0.9f), tongue(-0.3f, 0.9f, 0.7f),
                         tongue(0.2f, -1.1f, 1.0f), tongue(0.7f, 0.2f, 0.8f), tongue(1.4f, -0.4f, 0.6f)},
                        {1.0f, 0.5f, 0.14f}, 1.6f);
  }

  void die_down() {
    flames_.set_emitting(false);
    add<Tween>(
        LIFETIME,
        [this](float part) {
          heat_ = 1.0f - part;
          mirrored_->set_scale({1.0f, std::max(heat_, 0.01f), 1.0f});
        },
        [this] { free_later(); });
  }

 protected:
  void on_frame(double seconds) override {
    time_ = std::fmod(time_ + static_cast<float>(seconds), 100.0f);
    light_.energy =
        ENERGY * heat_ * (1.0f + 0.09f * std::sin(11.0f * time_) + 0.07f * std::sin(17.3f * time_ + 1.0f));
    flames_.instance_value.x = world_position().y;
  }

 private:
  static constexpr float ENERGY = 9.0f;
  static constexpr float LIFETIME = 0.85f;  // of a flame, in seconds

  Particles& flames_;
  Light& light_;
  Instances* mirrored_;
  float heat_ = 1.0f;  // 0: it is out
  float time_ = 0.0f;  // seconds
};

void part(Node3D& root, MeshPtr mesh, const MaterialPtr& worn, const Vec3f& at,
          const Mat3& turned = Mat3(1.0f)) {
  root.add<MeshNode>("", std::move(mesh), worn).transform = {turned, at};
}

}  // namespace

std::unique_ptr<Node3D> ZrvThrowableVisuals::grenade() {
  static const MaterialPtr BODY = plain_material({0.22f, 0.26f, 0.16f}, 0.3f, 0.6f);
  const MaterialPtr& steel = ZrvWeaponVisuals::heavy_material(ZrvWeaponVisuals::HeavyPaint::steel);
  auto root = std::make_unique<Node3D>("HeldGrenade");
  part(*root, sphere_mesh(0.04f, 0.1f, 12, 6), BODY, {});
  part(*root, box_mesh({0.012f, 0.07f, 0.02f}), steel, {0.03f, 0.035f, 0});
  part(*root, cylinder_mesh(0.012f, 0.012f, 0.025f, 8), steel, {0, 0.055f, 0});
  part(*root, torus_mesh(0.008f, 0.013f), steel, {-0.012f, 0.07f, 0}, turn(0, 0, QUARTER));
  return root;
}

std::unique_ptr<Node3D> ZrvThrowableVisuals::bottle() {
  static const MaterialPtr GLASS = plain_material({0.13f, 0.29f, 0.12f}, 0.0f, 0.18f);
  static const MaterialPtr BAND = plain_material(Color::hex(0xc8b683), 0.0f, 0.9f);
  static const MaterialPtr RAG = plain_material(Color::hex(0xd4c5aa), 0.0f, 0.9f);
  static const MaterialPtr FIRE = [] {
    MaterialPtr made = plain_material(Color::hex(0xffad39));
    made->lit = false;
    made->emission = Color::hex(0xff6b18);
    return made;
  }();
  auto root = std::make_unique<Node3D>("MolotovBottle");
  part(*root, cylinder_mesh(0.035f, 0.035f, 0.18f, 12), GLASS, {0, 0.03f, 0});
  part(*root, cylinder_mesh(0.014f, 0.014f, 0.08f, 10), GLASS, {0, 0.15f, 0});
  part(*root, cylinder_mesh(0.036f, 0.036f, 0.06f, 12), BAND, {0, 0.02f, 0});
  part(*root, box_mesh({0.016f, 0.07f, 0.016f}), RAG, {0.018f, 0.2f, 0});
  part(*root, sphere_mesh(0.018f, 0.08f), FIRE, {0.018f, 0.25f, 0});
  return root;
}

std::unique_ptr<Node3D> ZrvThrowableVisuals::prop(Throwable kind) {
  static constexpr Table<Throwable, std::unique_ptr<Node3D> (*)()> PROPS{{grenade, bottle}};
  return PROPS[kind]();
}

std::unique_ptr<Node3D> ZrvThrowableVisuals::fire() {
  return std::make_unique<GroundFire>();
}

void ZrvThrowableVisuals::die_down(Node3D& fire) {
  static_cast<GroundFire&>(fire).die_down();
}

}  // namespace zrv
