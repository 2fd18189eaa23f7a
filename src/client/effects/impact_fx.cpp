#include "client/effects/impact_fx.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/camera.h"
#include "engine/scene/particles.h"
#include "engine/scene/shapes.h"
#include "engine/scene/stage.h"

namespace zrv {

struct ZrvImpactFx::Rod {
  float radius, longest, part;  // metres, and at most so much of the way
  float ahead;                  // of the muzzle, where its middle begins
  float speed, shortest_flight, longest_flight;
};

struct ZrvImpactFx::Layer {
  const char* name;
  MaterialPtr ZrvImpactFx::* material;
  int count;
  float size, lifetime, spread;
  Particles::Range speed;
  float gravity;
  Particles::Range scale{1.0f, 1.0f};
  float fades_from = 0.0f;  // its alpha at the start; 0: does not fade
  float explosiveness = 1.0f;
  float off = 0.05f;  // metres in front of the surface
};

namespace {

constexpr Vec3f UPWARDS{0.0f, 1.0f, 0.0f};
constexpr float SHORTEST_SHOT = 0.3f, SHORTEST_SPRAY = 0.1f;  // metres; nearer ones are not drawn

MaterialPtr bright(const Color& color, const Color& emission, float energy) {
  MaterialPtr m = plain_material(color);
  m->lit = false;
  m->emission = emission;
  m->emission_energy = energy;
  return m;
}

// The upright axis turned onto `direction`.
Mat3 along(const Vec3f& direction) {
  const Vec3f other = std::abs(direction.y) >= 0.99f ? Vec3f(1, 0, 0) : UPWARDS;
  const Vec3f side = glm::normalize(glm::cross(other, direction));
  return {side, direction, glm::cross(side, direction)};
}

}  // namespace

ZrvImpactFx::ZrvImpactFx(const ZrvArena& arena, Assets& assets)
    : Node3D("ImpactFx"),
      arena_(arena),
      spark_(bright({1.0f, 0.8f, 0.4f}, {1.0f, 0.7f, 0.3f}, 5.0f)),
      dust_(smoke_material({0.55f, 0.5f, 0.45f, 0.45f}, assets.texture("Art/FX/smoke_puff.png"))),
      blood_(smoke_material({0.55f, 0.03f, 0.03f, 0.85f}, assets.texture("Art/FX/smoke_puff.png"))),
      rods_(add<Instances>("Tracers", cylinder_mesh(1.0f, 1.0f, 1.0f, 4),
                           bright({1.0f, 0.82f, 0.45f}, {1.0f, 0.75f, 0.35f}, 4.0f))) {
  spark_->texture = assets.texture("Art/FX/glow.png");
  spark_->blend = Material::Blend::add;
  spark_->facing = Material::Facing::camera;
  spark_->near_fade = {0.3f, 1.5f};
  rods_.material->near_fade = {0.2f, 1.0f};  // or one that passes the eye is a bar across the picture
  rods_.cast_shadow = false;
  rods_.draw_distance = 200.0f;  // its own: weak devices measure it while it is empty
}

bool ZrvImpactFx::near_camera(const Node& node, const Vec3f& at, float limit) {
  const Camera* camera = camera_of(node);
  return !camera || glm::distance(camera->world_position(), at) <= limit;
}

void ZrvImpactFx::fly(const Rod& rod, const Vec3f& origin, const Vec3f& direction, float distance) {
  const float length = std::min(rod.longest, distance * rod.part);
  const Mat3 axes = along(direction);
  // Never longer than what has left the barrel, or it would reach back to the eye.
  flights_.push_back({.from = origin + direction * std::max(rod.ahead, length * 0.5f),
                      .to = origin + direction * distance,
                      .axes = Mat3(axes[0] * rod.radius, axes[1] * length, axes[2] * rod.radius),
                      .seconds = std::clamp(distance / rod.speed, rod.shortest_flight, rod.longest_flight)});
  show_rods();
}

void ZrvImpactFx::show_rods() {
  rods_.instances.clear();
  for (const Flight& flight : flights_) {
    const Vec3f at = glm::mix(flight.from, flight.to, std::max(flight.passed, 0.0f) / flight.seconds);
    rods_.instances.push_back({.transform = {flight.axes, at}});
  }
}

void ZrvImpactFx::on_frame(double seconds) {
  if (flights_.empty() && rods_.instances.empty()) return;
  // The frame in which a shot is fired shows it at the muzzle.
  for (Flight& flight : flights_)
    flight.passed = flight.passed < 0.0f ? 0.0f : flight.passed + static_cast<float>(seconds);
  std::erase_if(flights_, [](const Flight& flight) { return flight.passed >= flight.seconds; });
  show_rods();
}

void ZrvImpactFx::burst(const Layer& layer, const Vec3f& at, const Vec3f& direction) {
  Particles::Settings settings{.count = layer.count,
                               .lifetime = layer.lifetime,
                               .explosiveness = layer.explosiveness,
                               .one_shot = true,
                               .frees_itself = true,
                               .direction = direction,
                               .spread = layer.spread,
                               .speed = layer.speed,
                               .gravity = {0.0f, layer.gravity, 0.0f},
                               .scale = layer.scale};
  if (layer.fades_from > 0.0f) settings.colors = {Color{1, 1, 1, layer.fades_from}, Color{1, 1, 1, 0}};
  add<Particles>(layer.name, quad_mesh(Vec2f(layer.size)), this->*layer.material, std::move(settings))
      .set_position(at + direction * layer.off);
}

void ZrvImpactFx::shot(const Vec3f& origin, const Vec3f& impact, bool hit_player) {
  // clang-format off
  static constexpr Rod ROD{.radius = 0.012f, .longest = 3.5f, .part = 0.5f, .ahead = 0.6f,
                           .speed = 320.0f, .shortest_flight = 0.03f, .longest_flight = 0.12f};
  static constexpr std::array<Layer, 2> WORLD{{
      // name    material               count              size    life   spread speed          gravity
      {"spark", &ZrvImpactFx::spark_, WORLD_SPARK_COUNT,  0.035f, 0.28f, 55.0f, {2.5f, 6.0f},  -9.8f},
      {"dust",  &ZrvImpactFx::dust_,  WORLD_DUST_COUNT,   0.18f,  0.7f,  30.0f, {0.3f, 0.9f},   0.2f,
       {1.0f, 1.0f}, 0.6f, 0.9f},
  }};
  static constexpr std::array<Layer, 2> FIGHTER{{
      {"spray", &ZrvImpactFx::blood_, PLAYER_SPRAY_COUNT, 0.09f,  0.35f, 38.0f, {0.8f, 2.2f},  -7.0f,
       {0.65f, 1.35f}},
      {"mist",  &ZrvImpactFx::blood_, PLAYER_MIST_COUNT,  0.14f,  0.42f, 72.0f, {0.25f, 0.85f}, -2.5f,
       {0.9f, 1.6f}, 0.38f},
  }};
  // clang-format on
  const float distance = glm::distance(origin, impact);
  if (distance < SHORTEST_SHOT) return;
  const Vec3f direction = (impact - origin) / distance;
  fly(ROD, origin, direction, distance);
  if (!near_camera(*this, impact, PARTICLE_REACH)) return;
  for (const Layer& layer : hit_player ? FIGHTER : WORLD) burst(layer, impact, -direction);
}

void ZrvImpactFx::pellet(const Vec3f& origin, const Vec3f& direction, float reach, const Vec3f* fighter) {
  // clang-format off
  static constexpr Rod ROD{.radius = 0.008f, .longest = 1.2f, .part = 0.4f, .ahead = 0.5f,
                           .speed = 380.0f, .shortest_flight = 0.02f, .longest_flight = 0.06f};
  static constexpr std::array<Layer, 2> WALL{{
      {"spark", &ZrvImpactFx::spark_, 4, 0.03f, 0.25f, 50.0f, {2.0f, 4.5f}, -9.8f, {1.0f, 1.0f}, 0.0f, 1.0f, 0.03f},
      {"dust",  &ZrvImpactFx::dust_,  2, 0.15f, 0.6f,  30.0f, {0.2f, 0.6f}, -9.8f, {1.0f, 1.0f}, 0.5f, 0.9f, 0.04f},
  }};
  // clang-format on
  const auto wall = arena_.world().ray(Vec3(origin), Vec3(origin + direction * reach), WORLD_LAYER);
  const Vec3f end = fighter ? *fighter : wall ? Vec3f(wall->point) : origin + direction * reach;
  const float distance = glm::distance(origin, end);
  if (distance > 0.0f) fly(ROD, origin, (end - origin) / distance, distance);
  if (!wall || !near_camera(*this, Vec3f(wall->point), PARTICLE_REACH)) return;
  for (const Layer& layer : WALL) burst(layer, Vec3f(wall->point), Vec3f(wall->normal));
}

void ZrvImpactFx::spray(const Vec3f& origin, const Vec3f& impact, bool hit_player, const Pattern& pattern) {
  const float distance = glm::distance(origin, impact);
  if (distance < SHORTEST_SPRAY) return;
  const Vec3f ahead = (impact - origin) / distance;
  const Vec3f side = std::abs(ahead.y) >= 0.98f ? Vec3f(1, 0, 0) : glm::normalize(glm::cross(ahead, UPWARDS));
  const Vec3f up = glm::cross(side, ahead);
  for (int i = 0; i < pattern.pellets; ++i) {
    // The root makes the pattern even over its disc.
    const auto turn = static_cast<float>(random_.real(0.0, TAU));
    const float off = pattern.cone * static_cast<float>(std::sqrt(random_.real(0.0, 1.0)));
    const Vec3f way = glm::normalize(ahead + (side * std::cos(turn) + up * std::sin(turn)) * off);
    pellet(origin, way, pattern.reach, i == 0 && hit_player ? &impact : nullptr);
  }
  if (hit_player) shot(origin, impact, true);
}

}  // namespace zrv
