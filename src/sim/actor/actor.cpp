#include "sim/actor/actor.h"

#include "sim/map/arena.h"

namespace zrv {

namespace {

constexpr double RADIUS = 0.35;
constexpr double HEIGHT = 1.8;
constexpr Vec3 CENTRE{0.0, HEIGHT / 2, 0.0};

}  // namespace

ZrvActor::ZrvActor(int id, Team its_team, ZrvArena& arena) : actor_id(id), team(its_team), arena_(arena) {
  add_body();
}

ZrvActor::~ZrvActor() {
  leave_arena();
}

void ZrvActor::leave_arena() {
  if (body_ != BodyId::none) arena_.world().remove(body_);
  body_ = BodyId::none;
}

void ZrvActor::add_body() {
  body_ = arena_.world().add({.shape = capsule_shape(RADIUS, HEIGHT),
                              .centre = motion_.feet + CENTRE,
                              .layers = FIGHTER_LAYER,
                              .fixed = false});
}

void ZrvActor::place(const Vec3& feet, const Vec3& velocity, bool on_ground) {
  motion_ = {snap_milli(feet), snap_milli(velocity), on_ground};
  if (body_ != BodyId::none) arena_.world().move(body_, motion_.feet + CENTRE);
}

}  // namespace zrv
