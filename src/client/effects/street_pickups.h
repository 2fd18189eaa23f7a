// What lies on the street to be picked up: running shoes, pairs of pistols and rocket launchers.
#pragma once

#include <string>
#include <vector>

#include "client/played/played_match.h"
#include "client/services.h"
#include "engine/scene/node3d.h"

namespace zrv {

class StreetPickups : public Node3D {
 public:
  // All of it outlives the node, which stands in the world's origin.
  StreetPickups(const Services& services, const PlayedMatch& played);

 protected:
  void on_frame(double seconds) override;

 private:
  void lay_out();

  const Services services_;
  const PlayedMatch& played_;
  std::string map_;                // for which they lie there
  std::vector<Node3D*> powerups_;  // in the order of the match's spots
  std::vector<Node3D*> stashes_;
};

}  // namespace zrv
