// The form for looks and sound. What the player chooses acts once he saves it.
#pragma once

#include <map>
#include <string>
#include <string_view>

#include "client/settings/presentation_preferences.h"
#include "client/settings/setting_rows.h"
#include "client/settings/settings_form.h"

namespace zrv {

class ZrvPresentationSettings : public SettingsForm {
 public:
  // All of it outlives the form.
  ZrvPresentationSettings(const Services& services, ZrvPresentationPreferences& preferences);
  std::string_view type_name() const override { return "ZrvPresentationSettings"; }

  bool commit() override;
  void cancel();
  // Whether the running game has followed already.
  Signal<bool> saved;

 private:
  void add_quality(Control& box);
  void add_sliders(Control& box);
  void add_switches(Control& box);
  void add_actions(Control& box);
  void show_draft();
  void edited();

  ZrvPresentationPreferences& preferences_;
  PresentationValues draft_;
  std::map<QualityTier, Button*> tiers_;
  std::map<double*, SettingSlider*> sliders_;  // by what they change in the draft
  std::map<bool*, Button*> switches_;
};

}  // namespace zrv
