// The eye of a stage. Looks along -z.
#pragma once

#include <array>
#include <optional>

#include "engine/scene/node3d.h"

namespace zrv {

class Camera : public Node3D {
 public:
  using Node3D::Node3D;

  float fov = 75.0f;  // degrees from the lower to the upper edge
  float near = 0.05f;
  float far = 400.0f;
  // Metres that the eye stands to the right of the node and above it; what hangs on the node stays where it
  // is. For shaking, apart from whoever places the camera.
  Vec2f view_offset{0.0f};
  float aspect = 16.0f / 9.0f;  // the picture's width by its height; the renderer keeps it up to date

  // The stage shows the last one that was made current.
  void make_current();

  Mat4 projection() const;
  Transform eye() const { return world_transform() * Transform(Vec3f(view_offset, 0.0f)); }
  Mat4 view() const { return eye().inverse().matrix(); }
  Vec3f forward() const { return -glm::normalize(world_transform().basis[2]); }

  // How much larger everything is seen than through the usual angle.
  float zoom() const;
  bool sees(const Vec3f& point) const;
  // Where the point is in the picture: 0, 0 is the top left corner, 1, 1 the bottom right. Nothing for points
  // behind.
  std::optional<Vec2f> project(const Vec3f& point) const;

  std::string_view type_name() const override { return "Camera"; }

 protected:
  std::unique_ptr<Node> copy_self() const override { return copy_as<Camera>(); }
};

}  // namespace zrv
