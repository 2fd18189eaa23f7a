// The form for looks and sound. What the player chooses acts once he saves it.
#pragma once

#include <map>
#include <string>
#include <string_view>

#include "client/services.h"
#include "client/settings/halves.h"
#include "client/settings/presentation_preferences.h"
#include "client/settings/setting_rows.h"
#include "engine/ui/button.h"

namespace zrv {

class ZrvPresentationSettings : public VBox {
 public:
  // All of it outlives the form.
  ZrvPresentationSettings(const Services& services, ZrvPresentationPreferences& preferences);
  std::string_view type_name() const override { return "ZrvPresentationSettings"; }

  // The buttons below the form. False when the file can't be written; then the player's changes stay.
  bool commit();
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
  void tell(std::string_view status, bool unsaved = false);

  const Services& services_;
  ZrvPresentationPreferences& preferences_;
  PresentationValues draft_;
  std::map<QualityTier, Button*> tiers_;
  std::map<double*, SettingSlider*> sliders_;  // by what they change in the draft
  std::map<bool*, Button*> switches_;
  Button* save_ = nullptr;
  Label* status_ = nullptr;
};

}  // namespace zrv
