#include "client/weapons/gun_fx.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <string>

#include "engine/scene/shapes.h"

namespace zrv {
namespace {

constexpr float LIFETIME = 2.6f;  // seconds
constexpr float GRAVITY = 9.8f, OFF_THE_FLOOR = 0.006f;
constexpr int AT_REST = 3;  // bounces

// clang-format off
constexpr std::array<FlashRow, 5> FLASHES{{
    // star  side   seconds  energy  range  puffs smoke
    {0.16f,  0.2f,  0.038f,  2.2f,   5.0f},              // sidearm
    {0.24f,  0.36f, 0.032f,  3.0f},                      // rifle
    {0.46f,  0.72f, 0.06f,   5.5f,   7.0f,  14,   1.3f}, // close
    {0.55f,  0.9f,  0.09f,   7.0f},                      // special
    {0.38f,  0.6f,  0.045f,  4.5f},                      // a car's
}};
struct CasingRow {
  float length, radius;
  Color color;
  float metallic, roughness;
};
constexpr std::array<CasingRow, 4> CASINGS{{
    {0.019f, 0.0048f, {0.86f, 0.66f, 0.28f}, 0.9f, 0.28f},  // sidearm
    {0.045f, 0.0048f, {0.84f, 0.63f, 0.25f}, 0.9f, 0.28f},  // rifle
    {0.07f,  0.0105f, {0.72f, 0.08f, 0.06f}, 0.1f, 0.55f},  // close
    {0.03f,  0.005f,  {0.86f, 0.66f, 0.28f}, 0.9f, 0.28f},  // a car's
}};
// clang-format on
constexpr std::size_t RIFLE = 1, CARS_FLASH = 4, CARS_CASING = 3;

std::size_t flash_row(Cause gun) {
  if (gun == Cause::driveby) return CARS_FLASH;
  return gun <= Cause::special ? static_cast<std::size_t>(gun) : RIFLE;
}

std::size_t casing_row(Cause gun) {
  if (gun == Cause::driveby) return CARS_CASING;
  return gun <= Cause::close ? static_cast<std::size_t>(gun) : RIFLE;
}

constexpr std::array PICTURES{"muzzle_star_0", "muzzle_star_1", "muzzle_star_2",
                              "muzzle_side_0", "muzzle_side_1", "glow"};

// One look for all pieces of fire. The number of the picture comes as the metallic part, for which fire has
// no use: materials that differ in such numbers share a draw call. Pictures are white, their alpha is the
// shape.
constexpr const char* FIRE = R"(
void shade(inout Surface s) {
  float number = s.metallic;
  s.alpha *= (number < 0.5   ? texture(muzzle_star_0, uv)
              : number < 1.5 ? texture(muzzle_star_1, uv)
              : number < 2.5 ? texture(muzzle_star_2, uv)
              : number < 3.5 ? texture(muzzle_side_0, uv)
              : number < 4.5 ? texture(muzzle_side_1, uv)
                             : texture(glow, uv)).a;
}
)";

FlashPaint mix_paint(Assets& assets) {
  static const auto SHADER = [] {
    Shader made{"muzzle_fire", FIRE};
    for (const char* picture : PICTURES) made.values.emplace_back(picture, TexturePtr());
    return std::make_shared<const Shader>(std::move(made));
  }();
  const MaterialPtr fire = shader_material(SHADER);
  for (const char* picture : PICTURES)
    fire->set(picture, assets.texture("Art/FX/" + std::string(picture) + ".png"));
  fire->lit = fire->receives_shadow = false;
  fire->blend = Material::Blend::add;
  fire->faces = Material::Faces::both;
  fire->priority = 1;  // after all smoke: among puffs each flash would need calls of its own
  int number = 0;
  const auto next = [&](const Color& tint) {
    auto made = std::make_shared<Material>(*fire);
    made->color = tint;
    made->metallic = static_cast<float>(number++);
    return made;
  };
  FlashPaint paint;
  for (MaterialPtr& star : paint.stars) star = next({1.0f, 0.92f, 0.75f});
  for (MaterialPtr& side : paint.sides) side = next({1.0f, 0.85f, 0.6f});
  paint.glow = next({1.0f, 0.7f, 0.35f, 0.55f});
  paint.smoke = plain_material({});
  paint.smoke->texture = assets.texture("Art/FX/smoke_puff.png");
  paint.smoke->lit = false;
  paint.smoke->blend = Material::Blend::alpha;
  paint.glow->facing = paint.smoke->facing = Material::Facing::camera;
  return paint;
}

}  // namespace

ZrvGunFx::ZrvGunFx(Assets& assets, const ZrvArena& arena)
    : Node3D("GunFx"), arena_(arena), paint_(mix_paint(assets)) {
  for (const CasingRow& row : CASINGS) {
    auto& kind = add<Instances>("Casings", cylinder_mesh(row.radius * 0.82f, row.radius, row.length, 8),
                                plain_material(row.color, row.metallic, row.roughness));
    kind.cast_shadow = false;
    kind.draw_distance = 200.0f;  // its own: weak devices measure it while it is empty
    kinds_.push_back(&kind);
  }
}

std::unique_ptr<MuzzleFlash> ZrvGunFx::flash(Cause gun, bool with_smoke) const {
  return std::make_unique<MuzzleFlash>(FLASHES[flash_row(gun)], paint_, with_smoke);
}

void ZrvGunFx::eject(const Transform& port, Cause gun, const Vec3f& inherit, float sideways) {
  constexpr float LARGER = 1.15f, DEEPEST = 30.0f;  // metres down to a floor
  if (casings_.size() >= MAX_CASINGS) casings_.pop_front();
  const auto pick = [this](double from, double to) { return static_cast<float>(random_.real(from, to)); };
  const Mat3 axes = glm::mat3_cast(port.rotation());
  const Vec3f speed(sideways * pick(1.6, 2.6), pick(1.0, 1.9), pick(0.1, 0.6));
  const Vec3 from(port.origin);
  const auto floor = arena_.world().ray(from, from - UP * static_cast<double>(DEEPEST), WORLD_LAYER);
  // A shell leaves the gun lying across it.
  const Mat3 lying = axes * turn(0.0f, 0.0f, std::numbers::pi_v<float> / 2.0f) * LARGER;
  casings_.push_back({.kind = kinds_[casing_row(gun)],
                      .at = {lying, port.origin},
                      .velocity = inherit + axes * speed,
                      .spin = {pick(-25, 25), pick(-30, 30), pick(-25, 25)},
                      .floor = floor ? static_cast<float>(floor->point.y) : 0.0f});
  show_casings();
}

// A shell lies down after the third bounce, or when it has no swing left.
void ZrvGunFx::bounce(Casing& c) {
  constexpr float LEAST_SWING = 0.25f;
  c.at.origin.y = c.floor + OFF_THE_FLOOR;
  if (++c.bounces == 1) clinked.emit(c.at.origin);
  c.velocity = {c.velocity.x * 0.5f, -c.velocity.y * 0.38f, c.velocity.z * 0.5f};
  c.spin *= 0.4f;
  if (c.bounces < AT_REST && c.velocity.y >= LEAST_SWING) return;
  c.bounces = AT_REST;
  const float heading = std::atan2(c.at.basis[1].x, c.at.basis[1].z);
  const float size = glm::length(c.at.basis[1]);
  c.at.basis = turn(heading, std::numbers::pi_v<float> / 2.0f) * size;
}

// False when its time is over.
bool ZrvGunFx::move(Casing& c, float seconds) {
  c.age += seconds;
  if (c.bounces >= AT_REST) return c.age < LIFETIME;
  c.velocity.y -= GRAVITY * seconds;
  c.at.origin += c.velocity * seconds;
  const Vec3f turned = c.spin * seconds;
  c.at.basis = c.at.basis * turn(turned.y, turned.x, turned.z);
  if (c.at.origin.y <= c.floor + OFF_THE_FLOOR && c.velocity.y < 0.0f) bounce(c);
  return c.age < LIFETIME;
}

void ZrvGunFx::show_casings() {
  for (Instances* kind : kinds_) kind->instances.clear();
  for (const Casing& casing : casings_) casing.kind->instances.push_back({.transform = casing.at});
}

void ZrvGunFx::on_frame(double seconds) {
  constexpr double LONGEST = 0.05;  // or slow frames throw them through the floor
  if (casings_.empty()) return;
  const auto step = static_cast<float>(std::min(seconds, LONGEST));
  std::erase_if(casings_, [&](Casing& casing) { return !move(casing, step); });
  show_casings();
}

}  // namespace zrv
