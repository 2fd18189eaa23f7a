// The small life of a street at night: steam over manholes, moths around lamps, a sign that flickers.
#pragma once

#include "base/random.h"
#include "client/services.h"
#include "engine/scene/light.h"
#include "engine/scene/mesh_node.h"
#include "sim/map/map_data.h"

namespace zrv {

class ZrvAmbientFx : public Node3D {
 public:
  // Stands in the world's origin.
  explicit ZrvAmbientFx(const Services& services) : Node3D("AmbientFx"), services_(services) {}

  // In place of what was there. `block`: the street's scene, in which the sign hangs; null for none.
  void bind(const MapAmbience& ambience, const Node3D* block);

 protected:
  void on_frame(double seconds) override;

 private:
  void find_sign(const Node3D& block, const std::string& name);

  const Services services_;
  Random random_{1};
  MaterialPtr sign_;  // of its own, so that nothing else flickers; null without a sign
  NodeRef<Light> light_;
  double next_flip_ = 0.0;  // in seconds
  bool lit_ = true;
};

}  // namespace zrv
