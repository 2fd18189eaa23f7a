// Writes under each sponsor's board where he is found.
#pragma once

#include "client/services.h"
#include "engine/scene/node3d.h"
#include "sim/map/map_data.h"

namespace zrv {

class ZrvSponsorUrls : public Node3D {
 public:
  static constexpr std::size_t MAX_PLACEMENTS = 192;

  // Stands in the world's origin.
  explicit ZrvSponsorUrls(const Services& services) : Node3D("SponsorDestinations"), services_(services) {}

  // Makes the labels of this map in place of another's. Without sponsors, as in the demo edition, there are
  // none.
  void setup(const ZrvMapData& map);

 private:
  const Services services_;
};

}  // namespace zrv
