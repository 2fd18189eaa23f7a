// Choices side by side, as many as the room allows.
#pragma once

#include <string>

#include "engine/ui/containers.h"

namespace zrv {

class FittingGrid : public Grid {
 public:
  // No cell gets narrower than `least`, which grows with the texts, unless there is room for one only.
  FittingGrid(std::string name, float least, int most_columns);

 private:
  void fit();

  float least_;
  int most_;
};

}  // namespace zrv
