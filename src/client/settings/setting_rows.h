// The rows of which settings forms are made.
#pragma once

#include <functional>
#include <string>

#include "engine/ui/button.h"
#include "engine/ui/containers.h"
#include "engine/ui/label.h"
#include "engine/ui/slider.h"

namespace zrv {

// For the buttons and check boxes: texts wrap, and fingers meet them.
Button& fit_setting(Button& button);

// What a setting is and how it stands, above the slider that changes it.
class SettingSlider : public VBox {
 public:
  // `words` says it all: "HUD scale: 125%".
  using Words = std::function<std::string(double value)>;
  SettingSlider(const std::string& name, const std::string& title, const Slider::Range& range, Words words);
  std::string_view type_name() const override { return "SettingSlider"; }

  // `changed` is not emitted.
  void show_value(double value);
  // By the player.
  Signal<double>& changed() { return slider_.changed; }

 private:
  const Words words_;
  Label& label_;
  Slider& slider_;
};

}  // namespace zrv
