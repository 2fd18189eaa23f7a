// Flies through the match: mouse or right stick to look, W A S D or left stick to move, Space and Ctrl up and
// down, Shift faster.
#pragma once

#include "engine/scene/camera.h"
#include "engine/window/window.h"

namespace zrv {

class FreeCamera : public Camera {
 public:
  // A click captures the pointer, Escape lets it go. `window` outlives this node.
  explicit FreeCamera(Window& window) : Camera("FreeCamera"), window_(window) {}

  void look(const Vec3f& from, const Vec3f& at);

 protected:
  void on_frame(double seconds) override;
  bool on_unhandled_input(const InputEvent& event) override;

 private:
  Vec3f wish() const;

  Window& window_;
  float yaw_ = 0.0f;
  float pitch_ = 0.0f;
};

}  // namespace zrv
