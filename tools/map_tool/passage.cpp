#include "tools/map_tool/passage.h"

#include "tools/map_tool/walker.h"

namespace zrv::map_tool {

namespace {

constexpr double ELBOW = 0.4;

// Whether there is something to stand on not far above or below.
bool has_floor(const ZrvArena& arena, const Vec3& at) {
  return !arena.visible_between(at + UP * 0.8, at - UP * 1.2);
}

bool has_broad_floor(const ZrvArena& arena, const Vec3& from, const Vec3& to) {
  const Vec3 way = to - from;
  const double flat = std::hypot(way.x, way.z);
  const Vec3 side = Vec3{way.z, 0.0, -way.x} * (ELBOW / flat);
  const int steps = static_cast<int>(std::ceil(flat / ELBOW));
  for (int i = 0; i <= steps; ++i) {
    const Vec3 at = from + way * (1.0 * i / steps);
    if (!has_floor(arena, at + side) || !has_floor(arena, at - side)) return false;
  }
  return true;
}

// Nobody meets the foot of a slope exactly, and beside it he would walk along its side.
bool leads_up(const ZrvArena& arena, const Vec3& foot, const Vec3& top) {
  constexpr double RISE = 0.3, ASIDE = 0.35;
  if (top.y - foot.y < RISE) return true;
  const Vec3 way{top.x - foot.x, 0.0, top.z - foot.z};
  const Vec3 side = turned(way / glm::length(way) * ASIDE, PI / 2);
  return walks(arena, foot + side, top) && walks(arena, foot - side, top);
}

}  // namespace

void add_barrels(ZrvArena& arena) {
  for (const Vec3& at : arena.map().environment.barrels) {
    Body barrel;
    barrel.shape = cylinder_shape(0.38, 1.0);
    barrel.centre = at + UP * 0.5;
    barrel.layers = ENVIRONMENT_LAYER;
    arena.world().add(barrel);
  }
}

bool walks(const ZrvArena& arena, const Vec3& from, const Vec3& to) {
  Walker walker(arena.world(), from);
  const int ticks = static_cast<int>(glm::length(to - from) / ZrvRules::WALK * ZrvRules::HZ * 1.1) + 6;
  for (int tick = 0; tick < ticks; ++tick) {
    walker.step_to(to);
    if (walker.in_air > 3) return false;
  }
  return glm::length(walker.now.feet - to) < 0.2;
}

bool is_way(const ZrvArena& arena, const Vec3& a, const Vec3& b) {
  return arena.segment_clear(a, b, WALK_MASK) && has_broad_floor(arena, a, b) && walks(arena, a, b) &&
         walks(arena, b, a) && leads_up(arena, a, b) && leads_up(arena, b, a);
}

bool joins(const ZrvArena& arena, const Floor::Spot& spot, const Vec3& node) {
  if (!arena.segment_clear(spot.feet, node, WALK_MASK)) return false;
  return spot.access != Floor::Access::walk || beside_fall(arena, spot.feet) || walks(arena, spot.feet, node);
}

bool beside_fall(const ZrvArena& arena, const Vec3& feet) {
  for (int i = 0; i < 8; ++i)
    if (!has_floor(arena, feet + forward(i * TAU / 8.0) * 0.45)) return true;
  return false;
}

double room(const ZrvArena& arena, const Vec3& feet) {
  if (beside_fall(arena, feet)) return 0.0;
  for (const double half : {1.2, 0.8, 0.6, 0.46})
    if (!arena.world().box_overlaps({2 * half, 1.2, 2 * half}, 0.0, feet + UP * 1.1, WALK_MASK)) return half;
  return 0.0;
}

}  // namespace zrv::map_tool
