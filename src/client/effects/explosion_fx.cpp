#include "client/effects/explosion_fx.h"

#include <cmath>
#include <numbers>
#include <utility>

#include "engine/scene/light.h"
#include "engine/scene/particles.h"
#include "engine/scene/shapes.h"
#include "engine/scene/tween.h"

namespace zrv {
namespace {

struct Swell {
  float from, to, seconds, fades_in;
};
void swell(MeshNode& shown, const Swell& how) {
  shown.cast_shadow = false;
  // It grows most in the first moments, and stays bright until it is large.
  shown.add<Tween>(how.seconds, [&shown, how](float part) {
    shown.set_scale(std::lerp(how.to, how.from, (1.0f - part) * (1.0f - part)));
  });
  shown.add<Tween>(
      how.fades_in, [&shown](float part) { shown.transparency = part * part; }, [&shown] { shown.hide(); });
}

// Weak devices would cut off what grows as small as it begins.
void see_from_afar(const Node3D& root) {
  for (Visual* part : root.all<Visual>()) part->draw_distance = 200.0f;
}

void add_flash(Node3D& root, float size) {
  auto& flash = root.add<Light>("Flash");
  flash.color = {1.0f, 0.62f, 0.28f};
  flash.range = 14.0f * size;
  flash.set_position({0.0f, 0.6f, 0.0f});
  flash.add<Tween>(
      0.5, [&flash, size](float part) { flash.energy = 9.0f * size * (1.0f - part); },
      [&flash] { flash.hide(); });
}

}  // namespace

ExplosionFx::ExplosionFx(Assets& assets, MaterialPtr sparks)
    : sparks_(std::move(sparks)),
      debris_(plain_material({0.15f, 0.14f, 0.13f}, 0.0f, 0.9f)),
      hull_(plain_material({0.33f, 0.36f, 0.25f}, 0.4f, 0.5f)) {
  const TexturePtr glow = assets.texture("Art/FX/glow.png");
  for (std::size_t i = 0; i < fireballs_.size(); ++i) {
    fireballs_[i] = glow_material({1.0f, 0.55f + 0.1f * static_cast<float>(i), 0.2f, 0.9f}, glow);
    fireballs_[i]->facing = Material::Facing::camera;
    fireballs_[i]->emission = {1.0f, 0.45f, 0.12f};
    fireballs_[i]->emission_energy = 2.0f;
  }
  ring_ = glow_material({1.0f, 0.8f, 0.55f, 0.9f}, assets.texture("Art/FX/ping_ring.png"));
  scorch_ = plain_material({0.02f, 0.02f, 0.02f, 0.85f});
  scorch_->texture = glow;
  scorch_->lit = false;
  scorch_->blend = Material::Blend::alpha;
  smoke_ = smoke_material({}, assets.texture("Art/FX/smoke_puff.png"));
}

void ExplosionFx::add_fire(Node3D& root, float size) {
  const auto aside = [this] { return static_cast<float>(random_.real(-0.3, 0.3)); };
  for (std::size_t i = 0; i < fireballs_.size(); ++i) {
    const float step = static_cast<float>(i);
    auto& ball = root.add<MeshNode>("Fireball", quad_mesh(Vec2f((1.4f + 0.5f * step) * size)), fireballs_[i]);
    ball.set_position({aside(), 0.4f + 0.25f * step, aside()});
    swell(ball, {.from = 0.3f, .to = 2.2f, .seconds = 0.45f, .fades_in = 0.55f});
  }
  auto& ring = root.add<MeshNode>("Ring", quad_mesh(Vec2f(1.0f), true), ring_);
  ring.set_position({0.0f, 0.08f, 0.0f});
  swell(ring, {.from = 0.5f, .to = 11.0f * size, .seconds = 0.5f, .fades_in = 0.5f});
}

void ExplosionFx::add_burst(Node3D& root, float size) const {
  root.add<Particles>("Sparks", quad_mesh(Vec2f(0.06f)), sparks_,
                      Particles::Settings{.count = 48,
                                          .lifetime = 1.1f,
                                          .explosiveness = 1.0f,
                                          .one_shot = true,
                                          .spread = 80.0f,
                                          .speed = {5.0f, 13.0f * size}});
  root.add<Particles>("Debris", box_mesh(Vec3f(0.07f)), debris_,
                      Particles::Settings{.count = 18,
                                          .lifetime = 1.6f,
                                          .explosiveness = 0.95f,
                                          .one_shot = true,
                                          .spread = 70.0f,
                                          .speed = {3.0f, 8.0f},
                                          .gravity = {0.0f, -14.0f, 0.0f},
                                          .spin = {-400.0f, 400.0f}});
  root.add<Particles>(
          "Smoke", quad_mesh(Vec2f(1.1f * size)), smoke_,
          Particles::Settings{.count = 22,
                              .lifetime = 3.2f,
                              .explosiveness = 0.6f,
                              .one_shot = true,
                              .source_radius = 0.4f * size,
                              .spread = 35.0f,
                              .speed = {0.8f, 2.4f},
                              .gravity = {0.0f, 0.6f, 0.0f},
                              .damping = {0.6f, 1.2f},
                              .sizes = {0.6f, 3.0f},
                              .colors = {Color{0.35f, 0.3f, 0.27f, 0.85f}, Color{0.25f, 0.25f, 0.25f, 0.0f}}})
      .set_position({0.0f, 0.6f * size, 0.0f});  // or the ground cuts the puffs
}

std::unique_ptr<Node3D> ExplosionFx::explosion(float size, std::optional<float> floor) {
  auto root = std::make_unique<Node3D>("Explosion");
  add_flash(*root, size);
  add_fire(*root, size);
  add_burst(*root, size);
  see_from_afar(*root);
  if (floor) {
    auto& scorch = root->add<MeshNode>("Scorch", quad_mesh(Vec2f(3.2f * size), true), scorch_);
    scorch.set_position({0.0f, *floor + 0.03f, 0.0f});
    scorch.cast_shadow = false;
  }
  return root;
}

std::unique_ptr<Node3D> ExplosionFx::rocket() const {
  auto root = std::make_unique<Node3D>("Rocket");
  root->add<MeshNode>("Body", cylinder_mesh(0.035f, 0.035f, 0.5f), hull_)
      .set_rotation(0.0f, std::numbers::pi_v<float> / 2.0f);
  auto& flame = root->add<Light>("Flame");
  flame.color = {1.0f, 0.6f, 0.2f};
  flame.energy = 4.0f;
  flame.set_position({0.0f, 0.0f, 0.3f});
  root->add<Particles>(
      "Trail", quad_mesh(Vec2f(0.35f)), smoke_,
      Particles::Settings{.count = 60,
                          .lifetime = 1.4f,
                          .spread = 40.0f,
                          .speed = {0.1f, 0.4f},
                          .gravity = {0.0f, 0.4f, 0.0f},
                          .sizes = {0.4f, 2.6f},
                          .colors = {Color{1.0f, 0.75f, 0.45f, 0.9f}, Color{0.7f, 0.68f, 0.65f, 0.55f},
                                     Color{0.5f, 0.5f, 0.5f, 0.0f}},
                          .color_places = {0.0f, 0.15f, 1.0f}});
  see_from_afar(*root);
  return root;
}

void ExplosionFx::burn_out(Node3D& rocket) {
  rocket.find<Particles>("Trail")->set_emitting(false);
  rocket.find("Body")->hide();
  rocket.find("Flame")->hide();
  rocket.free_after(1.6);
}

}  // namespace zrv
