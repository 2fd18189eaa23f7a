#include "client/settings/presentation_settings.h"

#include <cmath>

#include "client/menu/fitting_grid.h"
#include "client/settings/live_presentation.h"
#include "engine/text/text_catalog.h"

namespace zrv {
namespace {

std::string control_name(std::string_view key) {
  return "Presentation_" + std::string(key);
}

}  // namespace

ZrvPresentationSettings::ZrvPresentationSettings(const Services& services,
                                                 ZrvPresentationPreferences& preferences)
    : SettingsForm("PresentationSettings", "Presentation", services),
      preferences_(preferences),
      draft_(preferences.values()) {
  const Halves halves = add_halves();
  add_quality(halves.first);
  add_sliders(halves.first);
  add_switches(halves.second);
  add_actions(halves.second);
  show_draft();
}

void ZrvPresentationSettings::add_quality(Control& box) {
  const ZrvTextCatalog& texts = services_.texts;
  constexpr float NARROWEST = 100.0f;
  auto& row = box.add<FittingGrid>("Quality", NARROWEST, 2);
  for (const QualityTier tier : {QualityTier::low, QualityTier::medium}) {
    const std::string_view name = text(tier);
    Button& choice =
        row.add<Button>(control_name(tier == QualityTier::low ? "quality_low" : "quality_medium"),
                        texts.message("{tier} quality", {{"tier", texts.message(name)}}));
    fit_setting(choice).expand_x();
    choice.track_touch_target({0.0f, 56.0f});  // the mark of the chosen one stands below its text
    choice.set_toggle(true);
    choice.set_group("quality");
    choice.hear(choice.pressed, [this, tier] {
      draft_.quality_tier = tier;
      edited();
    });
    tiers_[tier] = &choice;
  }
}

void ZrvPresentationSettings::add_sliders(Control& box) {
  const ZrvTextCatalog& texts = services_.texts;
  const struct {
    std::string_view key, title;
    double least;
    double most;
    double& value;
  } rows[] = {{"master_volume", "Master volume", 0.0, 1.0, draft_.master_volume},
              {"hud_scale", "HUD scale", 1.0, 1.5, draft_.ui.hud_scale},
              {"hud_opacity", "HUD opacity", 0.5, 1.0, draft_.ui.hud_opacity}};
  for (const auto& row : rows) {
    const std::string title = texts.message(row.title);
    auto& slider = box.add<SettingSlider>(
        control_name(row.key), title, Slider::Range{row.least, row.most, 0.05},
        [&texts, title](double value) {
          return texts.message("{setting}: {value}%",
                               {{"setting", title}, {"value", std::lround(value * 100.0)}});
        });
    slider.hear(slider.changed(), [this, &kept = row.value](double value) {
      kept = value;
      edited();
    });
    sliders_[&row.value] = &slider;
  }
}

void ZrvPresentationSettings::add_switches(Control& box) {
  const struct {
    std::string_view key, title;
    bool& value;
  } rows[] = {{"captions_enabled", "Captions", draft_.ui.captions_enabled},
              {"reduced_motion", "Reduced motion", draft_.ui.reduced_motion},
              {"haptics_enabled", "Haptics", draft_.haptics_enabled}};
  for (const auto& row : rows) {
    Button& toggle = fit_setting(
        box.add<Button>(control_name(row.key), services_.texts.message(row.title), Button::Form::check));
    toggle.hear(toggle.toggled, [this, &kept = row.value](bool on) {
      kept = on;
      edited();
    });
    switches_[&row.value] = &toggle;
  }
}

void ZrvPresentationSettings::add_actions(Control& box) {
  add_save(box, control_name("save"), "Save presentation");
  Button& cancel = fit_setting(
      box.add<Button>(control_name("cancel"), services_.texts.message("Cancel presentation changes")));
  cancel.hear(cancel.pressed, [this] { this->cancel(); });
  add_status(box);
}

void ZrvPresentationSettings::show_draft() {
  tiers_.at(draft_.quality_tier)->set_on_quietly(true);
  for (const auto& [value, slider] : sliders_) slider->show_value(*value);
  for (const auto& [value, toggle] : switches_) toggle->set_on_quietly(*value);
}

void ZrvPresentationSettings::edited() {
  tell("Unsaved presentation changes.", true);
}

bool ZrvPresentationSettings::commit() {
  if (!preferences_.apply_and_save(draft_)) {
    tell("Settings could not be saved. Retry.", true);
    return false;
  }
  const NodeRef<ZrvPresentationSettings> self(this);
  const bool followed = services_.presentation.apply(draft_);
  if (!self) return true;  // whoever followed has built another screen
  tell(followed ? "Presentation settings saved." : "Saved. Runtime update deferred.", false);
  saved.emit(followed);
  return true;
}

void ZrvPresentationSettings::cancel() {
  draft_ = preferences_.values();
  show_draft();
  tell("Presentation changes cancelled.", false);
}

}  // namespace zrv
