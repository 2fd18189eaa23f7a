// How a fighter walks, climbs stairs, falls and lands. He is a capsule that keeps a thin skin of air around
// him.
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
constexpr double LAND = 0.02;    // without it the last bit decides whether a jump ends at its start height
constexpr double SPARE = 0.05;   // how much farther than needed we look for bodies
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

  // Takes out of a motion what runs into the newest wall. What then runs into an earlier one is in a wedge.
  void turn(Vec3& motion) const {
    const Vec3& newest = normals_[count_ - 1];
    motion -= newest * std::min(0.0, glm::dot(motion, newest));
    for (int i = 0; i < count_ - 1; ++i)
      if (glm::dot(motion, normals_[i]) < -1e-9) motion.x = motion.z = 0.0;
  }

 private:
  std::array<Vec3, TRIES> normals_;
  int count_ = 0;
};

// Goes along the ground plan, up slopes and along walls. Takes out of the velocity what walls stop.
void go_level(const Near& near, Vec3& centre, Vec3& velocity, double dt) {
  Vec3 rest{velocity.x * dt, 0.0, velocity.z * dt};
  Vec3 floor = UP;
  Walls walls;
  for (int i = 0; i < TRIES && glm::dot(rest, rest) > 1e-14; ++i) {
    const Contact hit = cast(near, centre, rest);
    centre += rest * hit.at;
    if (!hit.body) return;
    rest *= 1.0 - hit.at;
    if (hit.normal.y >= FLOOR_Y) {
      floor = hit.normal;
    } else {
      const Vec3 wall = hit.normal - floor * (hit.normal.y / floor.y);
      const double length = std::sqrt(glm::dot(wall, wall));
      if (length < 1e-6) return;
      walls.add(wall / length);
      walls.turn(rest);
      walls.turn(velocity);
    }
    rest.y = -(floor.x * rest.x + floor.z * rest.z) / floor.y;
  }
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
