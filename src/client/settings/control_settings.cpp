#include "client/settings/control_settings.h"

#include <cstdio>

#include "client/input/input_router.h"
#include "client/menu/fitting_grid.h"
#include "client/settings/binding_capture.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/ui_root.h"

namespace zrv {
namespace {

std::string two_decimals(double value) {
  char text[16];
  std::snprintf(text, sizeof text, "%.2f", value);
  return text;
}

}  // namespace

ZrvControlSettings::ZrvControlSettings(const Services& services, ZrvInputRouter& router)
    : SettingsForm("ControlSettings", "Controls", services), router_(router), draft_(router.preferences) {
  const Halves halves = add_halves();
  add_sliders(halves.first);
  add_switches(halves.first);
  add_bindings(halves.second);
  add_actions();
  show_draft();
}

void ZrvControlSettings::add_sliders(Control& box) {
  constexpr Slider::Range SENSITIVITY{0.25, 3.0, 0.01};
  const struct {
    const char* key;
    std::string_view title;
    Slider::Range range;
    double& value;
  } rows[] = {{"touch_sensitivity", "Touch Sensitivity", SENSITIVITY, draft_.touch_sensitivity},
              {"gamepad_sensitivity", "Gamepad Sensitivity", SENSITIVITY, draft_.gamepad_sensitivity},
              {"mouse_sensitivity", "Mouse Sensitivity", SENSITIVITY, draft_.mouse_sensitivity},
              {"dead_zone", "Dead Zone", {0.05, 0.5, 0.01}, draft_.dead_zone},
              {"field_of_view", "Field Of View", {60.0, 90.0, 1.0}, draft_.field_of_view}};
  const ZrvTextCatalog& texts = services_.texts;
  for (const auto& row : rows) {
    const std::string title = texts.message(row.title);
    auto& slider = box.add<SettingSlider>(row.key, title, row.range, [&texts, title](double value) {
      return texts.message("{setting}: {value}", {{"setting", title}, {"value", two_decimals(value)}});
    });
    slider.hear(slider.changed(), [this, &kept = row.value](double value) {
      kept = value;
      edited();
    });
    sliders_[&row.value] = &slider;
  }
}

void ZrvControlSettings::add_switch(Control& box, std::string_view name, std::string_view title,
                                    std::function<void(bool)> change) {
  Button& toggle =
      fit_setting(box.add<Button>(std::string(name), services_.texts.message(title), Button::Form::check));
  toggle.hear(toggle.toggled, [this, change = std::move(change)](bool on) {
    change(on);
    edited();
  });
  switches_[toggle.name()] = &toggle;
}

void ZrvControlSettings::add_switches(Control& box) {
  add_switch(box, "invert_y", "Invert Y", [this](bool on) { draft_.invert_y = on; });
  add_switch(box, "southpaw", "Southpaw", [this](bool on) { draft_.southpaw = on; });
  add_switch(box, "trigger_swap", "Swap fire and aim triggers", [this](bool on) {
    draft_.fire_axis = on ? PadAxis::left_trigger : PadAxis::right_trigger;
    draft_.aim_axis = on ? PadAxis::right_trigger : PadAxis::left_trigger;
  });
}

void ZrvControlSettings::add_bindings(Control& box) {
  box.track_touch_gap(Look::separation, 4.0f, 4.0f);
  for (const Binding& binding : all_bindings()) {
    Button& button = fit_setting(box.add<Button>(binding.name()));
    button.set_text_align(Align::start);
    button.hear(button.pressed, [this, binding, &button] { begin_capture(binding, button); });
    bindings_.emplace_back(binding, &button);
  }
}

void ZrvControlSettings::add_actions() {
  add_status(*this);
  auto& row = add<FittingGrid>("Actions", 240.0f, 2);
  Button& reset = fit_setting(row.add<Button>("ResetControls", services_.texts.message("Reset controls")));
  reset.hear(reset.pressed, [this] { reset_defaults(); });
  add_save(row, "SaveControls", "Save controls");
  for (Control* button : row.controls()) button->expand_x();
}

void ZrvControlSettings::show_draft() {
  for (const auto& [value, slider] : sliders_) slider->show_value(*value);
  switches_.at("invert_y")->set_on_quietly(draft_.invert_y);
  switches_.at("southpaw")->set_on_quietly(draft_.southpaw);
  switches_.at("trigger_swap")->set_on_quietly(draft_.fire_axis == PadAxis::left_trigger);
  for (const auto& [binding, button] : bindings_)
    button->set_text(binding.caption(services_.texts, draft_, router_.input()));
}

void ZrvControlSettings::edited() {
  tell("Unsaved control changes.", true);
}

// --- Bindings

void ZrvControlSettings::begin_capture(const Binding& binding, Button& button) {
  auto& capture = ui()->add<BindingCapture>(
      services_,
      BindingCapture::Wanted{binding.group, button.text(), router_.preferences.ui_bindings[MenuAction::back]},
      [this, binding, &button](int code) {
        const auto refusal = accept_binding(binding, code);
        if (!refusal) button.grab_focus();
        return refusal;
      });
  hear(capture.cancelled, [this, &button] {
    tell("Binding cancelled.", draft_ != router_.preferences);
    button.grab_focus();
  });
  capture_ = NodeRef<Control>(capture);
}

// Why not, or nothing when the action has it now.
std::optional<std::string> ZrvControlSettings::accept_binding(const Binding& binding, int code) {
  const ZrvTextCatalog& texts = services_.texts;
  if (const auto rival = binding.rival(draft_, code))
    return texts.message("Binding unavailable: {error}",
                         {{"error", rival->caption(texts, draft_, router_.input())}});
  binding.set_code(draft_, code);
  show_draft();
  tell("Binding changed. Save to keep it.", true);
  return std::nullopt;
}

void ZrvControlSettings::on_leave() {
  if (capture_) capture_->free_later();
}

// --- What the buttons below the form do

bool ZrvControlSettings::commit() {
  if (!draft_.save_to(services_.user_files)) {
    tell("Controls could not be saved. Retry.", true);
    return false;
  }
  router_.preferences = draft_;
  router_.clear_held_actions();
  tell("Controls saved.", false);
  saved.emit();
  return true;
}

void ZrvControlSettings::reset_defaults() {
  draft_ = {.controller_intro_seen = router_.preferences.controller_intro_seen};
  show_draft();
  tell("Defaults restored. Save to keep them.", true);
}

}  // namespace zrv
