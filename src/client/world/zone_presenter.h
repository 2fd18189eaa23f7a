// The zones that teams fight for: a disc and a ring on the ground in the colour of whoever holds it, its name
// above and a beam over the roofs. The ring rises while somebody takes it.
#pragma once

#include <array>
#include <string>

#include "client/services.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/text3d.h"
#include "sim/rules/constants.h"

namespace zrv {

class ZrvMatch;

class ZrvZonePresenter : public Node3D {
 public:
  // Both outlive it. Stands in the world's origin.
  ZrvZonePresenter(const Services& services, const ZrvMatch& match);

  static Color owner_color(Team side);

 protected:
  void on_frame(double seconds) override;

 private:
  struct Marks {
    MeshNode* ring;
    Text3D* title;
  };
  Marks add_marks();
  void place();
  void paint(std::size_t index, float pulse);

  const Services services_;
  const ZrvMatch& match_;
  std::string map_;    // whose zones they mark
  double time_ = 0.0;  // seconds
  std::array<Marks, 3> marks_;
  Instances &discs_, &beams_;
};

}  // namespace zrv
