// Belt-fed guns and armour that lie on the street, and the guns that fighters have dropped.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "client/played/played_match.h"
#include "client/services.h"
#include "engine/scene/node3d.h"
#include "sim/heavy/geometry.h"

namespace zrv {

class HeavyPickups : public Node3D {
 public:
  // All of it outlives the node, which stands in the world's origin.
  HeavyPickups(const Services& services, const PlayedMatch& played);

 protected:
  void on_frame(double seconds) override;

 private:
  void lay_out();

  const Services services_;
  const PlayedMatch& played_;
  std::string map_;                     // for which they lie there
  std::vector<Node3D*> belts_, armor_;  // in the order of the match's spots
  std::array<Node3D*, ZrvHeavy::MAX_DROPPED> dropped_{};
};

}  // namespace zrv
