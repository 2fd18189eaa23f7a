// A bar for life and armour: what was just lost stays visible for a moment.
#pragma once

#include <string>
#include <string_view>

#include "engine/ui/control.h"

namespace zrv::ZrvHudWidgets {

class Bar : public Control {
 public:
  Bar(std::string name, const Color& fill);
  std::string_view type_name() const override { return "Bar"; }

  // 0 to 1. When little is left the bar turns amber, then red.
  void set_value(float value);
  float value() const { return value_; }
  float ghost() const { return ghost_; }
  // As if all of it had been lost just now, or nothing.
  void drain();
  void settle();
  void set_label(std::string label);

 protected:
  void on_frame(double seconds) override;
  void on_draw(Canvas& canvas) override;

 private:
  Color fill_;
  std::string label_;
  float value_ = 1.0f;
  float ghost_ = 1.0f;
};

}  // namespace zrv::ZrvHudWidgets
