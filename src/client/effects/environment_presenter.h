// What stands on the map and can be shot: the barrels, and the fire engine with its crew.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "client/played/played_match.h"
#include "client/services.h"
#include "engine/anim/clip.h"
#include "engine/scene/node3d.h"
#include "sim/hazards/environment.h"

namespace zrv {

class ZrvEnvironmentPresenter : public Node3D {
 public:
  // All of it outlives the node, which stands in the world's origin.
  ZrvEnvironmentPresenter(const Services& services, const PlayedMatch& played,
                          std::shared_ptr<const ClipLibrary> clips);

 protected:
  void on_frame(double seconds) override;

 private:
  void set_up_barrels();
  void show_barrel(Node3D& shown, const ZrvEnvironmentSim::Barrel& barrel);

  const Services services_;
  const PlayedMatch& played_;
  std::string map_;               // on which the barrels stand
  std::vector<Node3D*> barrels_;  // in the match's order
  double clock_ = 0.0;
};

}  // namespace zrv
