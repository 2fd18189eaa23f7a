// Where on a map deaths pile up: walls that stand wrong show here first.
#pragma once

#include <vector>

#include "base/math.h"

namespace zrv {

class DeathPlaces {
 public:
  static constexpr double RADIUS = 5.0;  // of a place, in metres

  struct Place {
    Vec3 at{0.0};
    int deaths = 0;
    int helpless = 0;  // deaths that left no chance
  };

  void add(const Vec3& at, bool helpless) { deaths_.push_back({at, helpless}); }
  // Those with the largest shares of all deaths and of helpless ones, worst first. None overlaps another.
  std::vector<Place> worst(std::size_t count) const;

 private:
  struct Death {
    Vec3 at;
    bool helpless;
  };

  static Place place_around(const Vec3& middle, const std::vector<Death>& deaths);

  std::vector<Death> deaths_;
};

}  // namespace zrv
