// The four arms around the point that shots go to.
#pragma once

#include "engine/ui/control.h"

namespace zrv {

class ZrvCrosshair : public Control {
 public:
  // Covers its parent.
  explicit ZrvCrosshair(std::string name = "Crosshair") : Control(std::move(name)) {
    fill_parent();
    filter = Filter::ignore;
  }
  std::string_view type_name() const override { return "Crosshair"; }

 protected:
  void on_draw(Canvas& canvas) override;
};

}  // namespace zrv
