// The solid world of one match: its bodies, what rules ask about them, and how fighters slide along them.
// Changes are seen by the next query. Queries reuse storage of the world: one thread only, also for reading.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "sim/collide/box_tree.h"
#include "sim/collide/shapes.h"

namespace zrv {

struct RayHit {
  double distance = 0.0;  // from the start of the ray, metres
  Vec3 point{0.0};
  Vec3 normal{0.0};
  BodyId body = BodyId::none;
  EnvironmentKind environment_kind = EnvironmentKind::none;
  int environment_id = 0;
};

// How a fighter stands and goes. The velocity is in metres a second.
struct Motion {
  Vec3 feet{0.0};
  Vec3 velocity{0.0};
  bool grounded = false;
};

class CollisionWorld {
 public:
  // Bodies to pass over: {} for none, {&id, 1} for one.
  using Ignored = std::span<const BodyId>;

  BodyId add(const Body& body);
  void remove(BodyId id);
  void clear();
  const Body& body(BodyId id) const;

  // Only for bodies that are not fixed.
  void move(BodyId id, const Vec3& centre, double yaw = 0.0);
  void set_layers(BodyId id, Layers layers);

  // The nearest surface that the line enters. A solid that holds the start is not hit.
  std::optional<RayHit> ray(const Vec3& from, const Vec3& to, Layers mask, Ignored ignored = {}) const;
  // Whether `ray` would hit anything; cheaper.
  bool blocked(const Vec3& from, const Vec3& to, Layers mask, Ignored ignored = {}) const;

  // The part of the way, 0 to 1, that an upright box can go; 0 when it overlaps something at the start.
  double sweep_box(const Vec3& size, double yaw, const Vec3& from, const Vec3& to, Layers mask,
                   Ignored ignored = {}) const;
  bool box_overlaps(const Vec3& size, double yaw, const Vec3& centre, Layers mask,
                    Ignored ignored = {}) const;
  bool capsule_overlaps(double radius, double height, const Vec3& centre, Layers mask,
                        Ignored ignored = {}) const;

  // One step of a fighter. Feet and velocity come back rounded to 0.001, as they travel to the clients:
  // server, practice and prediction only agree when all of them go on from the rounded values.
  Motion slide(const Motion& start, double dt, Layers mask = WALK_MASK) const;
  // The same before rounding.
  Motion slide_exact(const Motion& start, double dt, Layers mask = WALK_MASK) const;

 private:
  // What is not a fixed box. Here to be passed over without a look at the body.
  struct Loose {
    Bounds bounds;
    Layers layers;
    BodyId id;
  };

  Loose& loose(BodyId id);
  const BoxTree& tree() const;
  template <typename See>
  void along(const Vec3& from, const Vec3& way, Layers mask, Ignored ignored, See&& see) const;
  template <typename See>
  void within(const Bounds& bounds, Layers mask, Ignored ignored, See&& see) const;
  void gather_near(const Vec3& centre, double reach, Layers mask) const;
  Vec3 pushed_out(Vec3 centre, double reach, Layers mask) const;

  std::vector<Body> bodies_;  // by id
  std::vector<BodyId> unused_;
  std::vector<Loose> loose_;
  mutable BoxTree tree_;  // the fixed boxes
  mutable bool tree_is_old_ = false;
  mutable std::vector<const Body*> near_;  // what a fighter may meet in this step
};

}  // namespace zrv
