#include "engine/scene/node3d.h"

namespace zrv {
namespace {

Mat3 sized(const Mat3& axes, const Vec3f& size) {
  return {axes[0] * size.x, axes[1] * size.y, axes[2] * size.z};
}

}  // namespace

Transform Node3D::world_transform() const {
  if (free_standing) return transform;
  const Node3D* up = above<Node3D>();
  return up ? up->world_transform() * transform : transform;
}

void Node3D::set_world_transform(const Transform& world) {
  const Node3D* up = free_standing ? nullptr : above<Node3D>();
  transform = up ? up->world_transform().inverse() * world : world;
}

Transform Node3D::transform_in(const Node& ancestor) const {
  Transform sum;
  for (const Node* node = this; node && node != &ancestor; node = node->parent())
    if (const auto* space = dynamic_cast<const Node3D*>(node)) sum = space->transform * sum;
  return sum;
}

void Node3D::set_rotation(float yaw, float pitch, float roll) {
  transform.basis = sized(turn(yaw, pitch, roll), transform.scale());
}

void Node3D::turn_by(float yaw, float pitch, float roll) {
  const Vec3f size = transform.scale();
  transform.basis = sized(glm::mat3_cast(transform.rotation()) * turn(yaw, pitch, roll), size);
}

void Node3D::set_scale(const Vec3f& size) {
  transform.basis = sized(glm::mat3_cast(transform.rotation()), size);
}

void Node3D::look_at(const Vec3f& target, const Vec3f& up) {
  Transform world = world_transform();
  world.basis = sized(Transform::looking(world.origin, target, up).basis, world.scale());
  set_world_transform(world);
}

}  // namespace zrv
