// How a fighter walks, climbs, falls and lands: an upright capsule that keeps a thin skin of air around it.
#include <algorithm>
#include <array>

#include "sim/collide/gap.h"
#include "sim/collide/world.h"

namespace zrv {
namespace {

constexpr Capsule FIGHTER{0.35, 0.55};
constexpr Vec3 FEET_TO_CENTRE{0.0, 0.9, 0.0};
constexpr double SKIN = 0.002;
constexpr double FLOOR_Y = 0.7;  // normals of floors point up at least this much: 45 degrees
constexpr double SNAP = 0.35;    // how far the floor may drop in a step and still be followed
// How near a floor counts as reached: else the last bit decides whether a jump ends at its start height.
constexpr double LAND = 0.02;
constexpr double SPARE = 0.05;  // how much farther than needed we look for bodies
constexpr int TRIES = 8;

using Near = std::vector<const Body*>;

Contact cast(const Near& near, const Vec3& centre, const Vec3& way, Layers mask = ~Layers{0}) {
  Contact first;
  for (const Body* body : near)
    if ((body->layers & mask) != 0) approach(first, *body, centre, way, FIGHTER, SKIN);
  return first;
}

// The level walls met in this step.
class Walls {
 public:
  void add(const Vec3& normal) { normals_[count_++] = normal; }

  // What the walls leave of a level motion. Always asked for the whole first one: turned by one wall after
  // the other, it would come back out of a blunt corner, and he would jitter there.
  Vec3 allow(const Vec3& motion) const {
    for (int i = count_ - 1; i >= 0; --i) {
      const Vec3 along = motion - normals_[i] * std::min(0.0, glm::dot(motion, normals_[i]));
      if (is_free(along)) return along;
    }
    return Vec3{0.0};
  }

 private:
  bool is_free(const Vec3& motion) const {
    return std::all_of(normals_.begin(), normals_.begin() + count_,
                       [&](const Vec3& normal) { return glm::dot(motion, normal) > -1e-9; });
  }

  std::array<Vec3, TRIES> normals_;
  int count_ = 0;
};

// Goes along the ground plan, up slopes and along walls. Takes out of the velocity what walls stop.
void go_level(const Near& near, Vec3& centre, Vec3& velocity, double dt) {
  const Vec3 wish{velocity.x, 0.0, velocity.z};
  Vec3 go = wish, floor = UP;
  Walls walls;
  for (int i = 0; i < TRIES; ++i) {
    Vec3 way = go * dt;
    way.y = -(floor.x * way.x + floor.z * way.z) / floor.y;
    if (glm::dot(way, way) < 1e-14) break;
    const Contact hit = cast(near, centre, way);
    centre += way * hit.at;
    if (!hit.body) break;
    dt *= 1.0 - hit.at;
    if (hit.normal.y >= FLOOR_Y) {
      floor = hit.normal;
      continue;
    }
    const Vec3 wall = hit.normal - floor * (hit.normal.y / floor.y);
    const double length = std::sqrt(glm::dot(wall, wall));
    if (length < 1e-6) break;
    walls.add(wall / length);
    go = walls.allow(wish);
  }
  velocity.x = go.x;
  velocity.z = go.z;
}

// Sinks up to `reach`, round edges and along steep faces. Returns whether there is a floor to stand on.
bool descend(const Near& near, Vec3& centre, double reach) {
  const double start = centre.y;
  Vec3 down{0.0, -reach, 0.0};
  for (int i = 0; i < 6; ++i) {
    const Contact hit = cast(near, centre, down);
    centre += down * hit.at;
    if (!hit.body) return false;
    if (hit.normal.y >= FLOOR_Y) return true;
    down *= 1.0 - hit.at;
    down -= hit.normal * glm::dot(down, hit.normal);
  }
  return start - centre.y < 0.001;  // wedged between edges
}

}  // namespace

// Away from the nearest body until there is a skin of air to all of them.
Vec3 CollisionWorld::pushed_out(Vec3 centre, double reach, Layers mask) const {
  gather_near(centre, reach, mask);
  for (int i = 0; i < TRIES; ++i) {
    const Body* nearest = nullptr;
    Gap least{SKIN - 1e-6, UP};
    for (const Body* body : near_) {
      const Gap g = gap(*body, centre, FIGHTER);
      if (g.distance >= least.distance) continue;
      least = g;
      nearest = body;
    }
    if (!nearest) break;
    const double missing = SKIN - least.distance;
    // Straight up from floors, or he creeps down slopes.
    Vec3 step = least.normal.y >= FLOOR_Y ? UP * (missing / least.normal.y) : least.normal * missing;
    if (!nearest->fixed) {
      gather_near(centre, reach + missing, mask);
      step *= cast(near_, centre, step, WORLD_LAYER).at;  // a truck must not press him into a wall
    }
    centre += step;
    if (!nearest->fixed || missing > SPARE) gather_near(centre, reach, mask);
  }
  return centre;
}

Motion CollisionWorld::slide_exact(const Motion& start, double dt, Layers mask) const {
  Vec3 velocity = start.velocity;
  const double reach = std::sqrt(glm::dot(velocity, velocity)) * dt + SNAP + SPARE;
  Vec3 centre = pushed_out(start.feet + FEET_TO_CENTRE, reach, mask);
  go_level(near_, centre, velocity, dt);

  bool grounded = false;
  if (velocity.y > 0.0) {
    const Contact hit = cast(near_, centre, UP * (velocity.y * dt));
    centre.y += velocity.y * dt * hit.at;
    if (hit.body) velocity.y = 0.0;
  } else {
    Vec3 lower = centre;
    if (start.grounded) {
      velocity.y = 0.0;
      grounded = descend(near_, lower, SNAP);
    } else {
      const double height = centre.y;
      grounded = descend(near_, centre, -velocity.y * dt);
      velocity.y = (centre.y - height) / dt;
      lower = centre;
      if (!grounded) grounded = descend(near_, lower, LAND);
    }
    if (grounded) {
      centre = lower;
      velocity.y = 0.0;
    }
  }
  return {centre - FEET_TO_CENTRE, velocity, grounded};
}

Motion CollisionWorld::slide(const Motion& start, double dt, Layers mask) const {
  const Motion end = slide_exact(start, dt, mask);
  return {snap_milli(end.feet), snap_milli(end.velocity), end.grounded};
}

}  // namespace zrv
