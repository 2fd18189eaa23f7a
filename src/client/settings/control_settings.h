// The form for steering: sensitivities, switches, and a key or button for each action. What the player
// changes acts once he saves it.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "client/settings/bindings.h"
#include "client/settings/setting_rows.h"
#include "client/settings/settings_form.h"
#include "engine/ui/button.h"

namespace zrv {

class ZrvInputRouter;

class ZrvControlSettings : public SettingsForm {
 public:
  // All of it outlives the form.
  ZrvControlSettings(const Services& services, ZrvInputRouter& router);
  std::string_view type_name() const override { return "ZrvControlSettings"; }

  bool commit() override;
  void reset_defaults();
  Signal<> saved;

 protected:
  void on_leave() override;

 private:
  void add_sliders(Control& box);
  void add_switches(Control& box);
  void add_switch(Control& box, std::string_view name, std::string_view title,
                  std::function<void(bool)> change);
  void add_bindings(Control& box);
  void add_actions();
  void show_draft();
  void begin_capture(const Binding& binding, Button& button);
  std::optional<std::string> accept_binding(const Binding& binding, int code);
  void edited();

  ZrvInputRouter& router_;
  ZrvInputPreferences draft_;
  std::map<double*, SettingSlider*> sliders_;  // by what they change in the draft
  std::map<std::string, Button*, std::less<>> switches_;
  std::vector<std::pair<Binding, Button*>> bindings_;
  NodeRef<Control> capture_;
};

}  // namespace zrv
