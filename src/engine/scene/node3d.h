// A node with a place in space.
#pragma once

#include <cstdint>

#include "engine/scene/node.h"
#include "engine/transform.h"

namespace zrv {

class Node3D : public Node {
 public:
  using Node::Node;
  explicit Node3D(std::string name, const Transform& at) : Node(std::move(name)), transform(at) {}

  // The node's place against the nearest Node3D above; nodes of other kinds between them do not count.
  Transform transform;
  // Ignores the parent's transform: `transform` is the place in the world.
  bool free_standing = false;
  // The node is drawn over the rest of the world, with all below it, as if it were nearer: hands never reach
  // into walls.
  bool before_all = false;
  // Metres around its place within which all below it stays and shines. What is farther from all that is seen
  // is not looked at. 0: unknown.
  float cull_radius = 0.0f;

  Transform world_transform() const;
  void set_world_transform(const Transform& world);
  Vec3f world_position() const { return world_transform().origin; }
  // Where this node stands in the space of `ancestor`.
  Transform transform_in(const Node& ancestor) const;

  void set_position(const Vec3f& at) { transform.origin = at; }
  // Turns by yaw about y, then pitch, then roll; keeps the size.
  void set_rotation(float yaw, float pitch = 0.0f, float roll = 0.0f);
  // Turns on from where it is, about its own axes; for what spins.
  void turn_by(float yaw, float pitch = 0.0f, float roll = 0.0f);
  void set_scale(const Vec3f& size);
  void set_scale(float size) { set_scale(Vec3f(size)); }
  // Turns -z towards a point of the world; keeps place and size.
  void look_at(const Vec3f& target, const Vec3f& up = {0.0f, 1.0f, 0.0f});

  // What is drawn of it, for those who ask thousands of nodes in every frame.
  enum class Drawn : std::uint8_t { nothing, mesh, copies, text, light };
  virtual Drawn drawn() const { return Drawn::nothing; }

  std::string_view type_name() const override { return "Node3D"; }

 protected:
  std::unique_ptr<Node> copy_self() const override { return copy_as<Node3D>(); }
};

}  // namespace zrv
