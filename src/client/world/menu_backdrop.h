// The block at night behind the menus: a picture that slowly wanders and breathes.
#pragma once

#include <string_view>

#include "engine/ui/control.h"

namespace zrv {

class Assets;

class ZrvMenuBackdrop : public Control {
 public:
  // Its file, for whoever has time to read it ahead.
  static constexpr std::string_view STREET = "UI/menu-backdrop.jpg";

  explicit ZrvMenuBackdrop(Assets& assets);
  std::string_view type_name() const override { return "ZrvMenuBackdrop"; }

 protected:
  void on_layout() override { move(); }
  void on_frame(double seconds) override;

 private:
  void move();

  Control* picture_ = nullptr;  // null: the block itself is shown
  double elapsed_ = 0.0;
};

}  // namespace zrv
