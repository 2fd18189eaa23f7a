// Where the grenade in the player's hand would fly: dots along its way, and a ring where it ends.
#pragma once

#include <array>

#include "client/input/input_router.h"
#include "client/played/played_match.h"
#include "engine/scene/mesh_node.h"

namespace zrv {

// Whether the player is about to throw something.
bool holding_grenade(const ZrvActor& fighter, const ZrvInputRouter& router);

class ThrowPreview : public Node3D {
 public:
  static constexpr std::size_t PREVIEW_POINTS = 40;
  static constexpr int PREVIEW_EVERY = 3;  // frames

  // Both outlive the node, which stands in the world's origin.
  ThrowPreview(const PlayedMatch& played, const ZrvInputRouter& router);

 protected:
  void on_frame(double seconds) override;

 private:
  void trace(const ZrvActor& fighter);

  const PlayedMatch& played_;
  const ZrvInputRouter& router_;
  Instances& dots_;
  MeshNode& ring_;
  std::array<Vec3, PREVIEW_POINTS> points_{};
  Transform traced_from_;  // where the thrower stood and looked
  int frame_ = 0;
};

}  // namespace zrv
