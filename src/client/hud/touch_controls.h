// What thumbs play with: the movement pad and the buttons around it.
#pragma once

#include <string_view>

#include "base/table.h"
#include "client/hud/round_button.h"
#include "client/input/input_router.h"
#include "client/input/touch_pad.h"
#include "client/services.h"
#include "sim/rules/gear.h"

namespace zrv {

class TouchControls : public Control {
 public:
  // Covers its parent.
  TouchControls(const Services& services, ZrvInputRouter& router);
  std::string_view type_name() const override { return "TouchControls"; }

  ZrvTouchPad& movement;
  Table<TouchAction, ZrvHudWidgets::RoundButton*> actions;
  ZrvHudWidgets::RoundButton* medkit = nullptr;
  ZrvHudWidgets::RoundButton* crouch = nullptr;
  ZrvHudWidgets::RoundButton* throwable = nullptr;
  ZrvHudWidgets::RoundButton* view = nullptr;
  Table<Slot, Button*> guns;

 private:
  ZrvHudWidgets::RoundButton& add_round(std::string name, std::string_view icon, const char* tip,
                                        const char* accessible_name, bool turns = false);
  void add_actions();
  void add_gear();
  void add_guns();
  // A short tremble, so that the thumb knows without looking.
  void tremble(Button& button);

  const Services& services_;
  ZrvInputRouter& router_;
};

}  // namespace zrv
