#include "client/effects/throw_preview.h"

#include <algorithm>
#include <span>

#include "engine/scene/shapes.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

const MaterialPtr& paint() {
  static const MaterialPtr MADE = [] {
    MaterialPtr made = plain_material({1.0f, 0.86f, 0.35f, 0.9f});
    made->lit = false;
    made->blend = Material::Blend::alpha;
    made->depth_test = false;
    made->near_fade = {0.5f, 1.0f};  // from a wall it comes back past the eye
    return made;
  }();
  return MADE;
}

}  // namespace

bool holding_grenade(const ZrvActor& fighter, const ZrvInputRouter& router) {
  return fighter.alive() && fighter.mounted < 0 && fighter.throwable_count() > 0 &&
         (router.grenade_hold() || fighter.cook_tick >= 0);
}

ThrowPreview::ThrowPreview(const PlayedMatch& played, const ZrvInputRouter& router)
    : Node3D("ThrowPreview"),
      played_(played),
      router_(router),
      dots_(add<Instances>("GrenadeArc", sphere_mesh(0.035f, 0.07f, 6, 3), paint())),
      ring_(add<MeshNode>("GrenadeLanding", torus_mesh(0.42f, 0.5f, 24, 4), paint())) {
  dots_.cast_shadow = ring_.cast_shadow = false;
  hide();
}

void ThrowPreview::on_frame(double) {
  const ZrvActor* fighter = played_.fighter();
  show(fighter && holding_grenade(*fighter, router_));
  if (!shown()) return;
  const Transform stands(turn(static_cast<float>(router_.yaw())),
                         Vec3f(played_.whereabouts().of(*fighter).position));
  if (frame_++ % PREVIEW_EVERY == 0) {
    trace(*fighter);
    traced_from_ = stands;
  }
  // In between it turns and walks with him, or it would jerk before his eyes.
  transform = stands * traced_from_.inverse();
}

void ThrowPreview::trace(const ZrvActor& fighter) {
  constexpr int FUSE = ZrvRules::GRENADE_FUSE_TICKS, SHORTEST = 6, STRIDE = 2;  // ticks
  constexpr double OFF_THE_GROUND = 0.03;
  const ZrvMatch& match = played_.match();
  const ThrowableRow& thrown = ZrvRules::row(fighter.throwable);
  const int cooked = thrown.cooks && fighter.cook_tick >= 0 ? match.tick - fighter.cook_tick : 0;
  const Vec3 feet = played_.whereabouts().of(fighter).position;
  const int count = ZrvGrenadeArc::trace(
      ZrvGrenadeArc::hand(feet, router_.yaw(), fighter.crouched),
      ZrvGrenadeArc::launch(router_.yaw(), router_.pitch(), fighter.velocity()),
      std::clamp(FUSE - cooked, SHORTEST, FUSE), STRIDE, match.arena.world(), points_, thrown.breaks);
  dots_.instances.clear();
  for (const Vec3& at : std::span(points_).first(static_cast<std::size_t>(count)))
    dots_.instances.push_back({.transform = Transform(Vec3f(at))});
  if (count > 0) ring_.set_position(dots_.instances.back().transform.origin + Vec3f(0, OFF_THE_GROUND, 0));
}

}  // namespace zrv
