// Something to look at, beside what is done with it; above it on screens that are higher than wide. Fills its
// parent and keeps to the safe area.
#pragma once

#include <string>

#include "engine/ui/containers.h"

namespace zrv {

class Showcase : public Control {
 public:
  // Its first child is what is looked at, its second the rest. `share`: of the width, against 1.
  Showcase(std::string name, float share);
  std::string_view type_name() const override { return "Showcase"; }

  // Whether the second is so low there, for texts of that size, that all but the ways out has to scroll.
  static bool low(const UiRoot& ui);

 protected:
  void on_layout() override;

 private:
  const float share_;
};

}  // namespace zrv
