#include "client/weapons/muzzle_flash.h"

#include <numbers>

#include "engine/scene/shapes.h"

namespace zrv {
namespace {

constexpr float QUARTER = std::numbers::pi_v<float> / 2.0f;
constexpr Color FIRELIGHT{1.0f, 0.7f, 0.36f};

Particles::Settings smoke_settings(const FlashRow& row) {
  return {.count = row.puffs,
          .lifetime = row.smoke,
          .explosiveness = 0.85f,
          .one_shot = true,
          .direction = {0.0f, 0.3f, -1.0f},
          .spread = 18.0f,
          .speed = {0.4f, 1.4f},
          .gravity = {0.0f, 0.35f, 0.0f},
          .damping = {1.5f, 2.5f},
          .scale = {0.8f, 1.6f},
          .sizes = {0.5f, 2.4f},
          .colors = {Color{0.75f, 0.72f, 0.7f, 0.38f}, Color{0.6f, 0.6f, 0.6f, 0.0f}}};
}

}  // namespace

MuzzleFlash::MuzzleFlash(const FlashRow& row, const FlashPaint& paint, bool with_smoke)
    : Node3D("MuzzleFlash"),
      row_(row),
      paint_(paint),
      fire_(add<Node3D>("Fire")),
      star_(fire_.add<MeshNode>("Star", quad_mesh(Vec2f(1.0f)), paint.stars[0])),
      glow_(fire_.add<MeshNode>("Glow", quad_mesh(Vec2f(1.0f)), paint.glow)),
      light_(fire_.add<Light>("Light")) {
  // All pieces are squares of one size in themselves, so that a street full of shots takes one draw call.
  // Two crossed planes, whose left edge is at the muzzle.
  for (std::size_t i = 0; i < sides_.size(); ++i) {
    Node3D& plane = fire_.add<Node3D>("Side");
    plane.transform.basis = turn(QUARTER) * Mat3(turn(0.0f, i == 0 ? 0.0f : QUARTER));
    sides_[i] = &plane.add<MeshNode>("Flame", quad_mesh(Vec2f(1.0f)), paint.sides[0]);
    sides_[i]->cast_shadow = false;
  }
  star_.cast_shadow = glow_.cast_shadow = false;
  glow_.set_scale(row.star * 2.2f);
  light_.color = FIRELIGHT;
  light_.range = row.range;
  fire_.hide();
  if (!with_smoke) return;
  smoke_ = &add<Particles>("Smoke", quad_mesh(Vec2f(0.09f)), paint.smoke, smoke_settings(row));
  smoke_->cast_shadow = false;
  smoke_->set_emitting(false);
}

void MuzzleFlash::fire() {
  const auto pick = [this](double from, double to) { return static_cast<float>(random_.real(from, to)); };
  const auto one_of = [this](const auto& all) {
    return all[static_cast<std::size_t>(random_.whole(0, static_cast<std::int64_t>(all.size()) - 1))];
  };
  star_.material = one_of(paint_.stars);
  star_.set_rotation(0.0f, 0.0f, pick(0.0, 4.0 * QUARTER));
  star_.set_scale(row_.star * pick(0.8, 1.25));
  for (MeshNode* side : sides_) {
    const float length = row_.side * pick(0.75, 1.3);
    side->material = one_of(paint_.sides);
    side->set_scale({length, row_.side * 0.5f * pick(0.8, 1.2), 1.0f});
    side->set_position({0.5f * length, 0.0f, 0.0f});
  }
  left_ = row_.seconds;
  fresh_ = true;
  light_up(pick(0.85, 1.15));
  fire_.show();
  if (smoke_) smoke_->restart();
}

void MuzzleFlash::light_up(float part) {
  light_.energy = row_.energy * part;
  glow_.transparency = std::max(0.0f, 1.0f - part);
}

// The frame in which a gun is fired shows the whole flash.
void MuzzleFlash::on_frame(double seconds) {
  if (left_ <= 0.0f || std::exchange(fresh_, false)) return;
  left_ -= static_cast<float>(seconds);
  light_up(std::max(0.0f, left_ / row_.seconds));
  fire_.show(left_ > 0.0f);
}

}  // namespace zrv
