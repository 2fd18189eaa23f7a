#include "client/settings/setting_rows.h"

#include <utility>

namespace zrv {

Button& fit_setting(Button& button) {
  button.set_wrap(Wrap::words);
  button.track_touch_target({0.0f, 48.0f});
  return button;
}

SettingSlider::SettingSlider(const std::string& name, const std::string& title, const Slider::Range& range,
                             Words words)
    : VBox(name + "_setting"),
      words_(std::move(words)),
      label_(add<Label>("Value", "", TextTier::body)),
      slider_(add<Slider>(name, range)) {
  set_gap(Look::separation, 0.0f);
  label_.set_wrap(Wrap::words);
  slider_.tooltip = title;
  slider_.track_touch_target(Vec2f(48.0f));
  slider_.hear(slider_.changed, [this](double value) { label_.set_text(words_(value)); });
}

void SettingSlider::show_value(double value) {
  slider_.set_value_quietly(value);
  label_.set_text(words_(slider_.value()));
}

}  // namespace zrv
