#include "sim/collide/world.h"

#include <cassert>
#include <cstdlib>

namespace zrv {

BodyId CollisionWorld::add(const Body&) {
  std::abort();
}
void CollisionWorld::remove(BodyId) {
  std::abort();
}
void CollisionWorld::clear() {
  std::abort();
}
const Body& CollisionWorld::body(BodyId) const {
  std::abort();
}
void CollisionWorld::move(BodyId, const Vec3&) {
  std::abort();
}
void CollisionWorld::move(BodyId, const Vec3&, const Axes&) {
  std::abort();
}
void CollisionWorld::set_layers(BodyId, Layers) {
  std::abort();
}
std::optional<RayHit> CollisionWorld::ray(const Vec3&, const Vec3&, Layers, Ignored) const {
  std::abort();
}
bool CollisionWorld::blocked(const Vec3&, const Vec3&, Layers, Ignored) const {
  std::abort();
}
double CollisionWorld::sweep_box(const Vec3&, const Axes&, const Vec3&, const Vec3&, Layers, Ignored) const {
  std::abort();
}
bool CollisionWorld::box_overlaps(const Vec3&, const Axes&, const Vec3&, Layers, Ignored) const {
  std::abort();
}
bool CollisionWorld::capsule_overlaps(double, double, const Vec3&, Layers, Ignored) const {
  std::abort();
}
Motion CollisionWorld::slide(const Motion&, double, Layers) const {
  std::abort();
}
Motion CollisionWorld::slide_exact(const Motion&, double, Layers) const {
  std::abort();
}

}  // namespace zrv
