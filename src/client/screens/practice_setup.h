// Picks mode and map of a practice match. The choice is kept for as long as the program runs.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "client/menu/menu_screen.h"
#include "client/play/practice_choice.h"
#include "sim/map/maps.h"

namespace zrv {

class PracticeSetup : MenuScreen {
 public:
  using Start = std::function<void(const PracticeChoice&)>;

  // All of it outlives the screen.
  PracticeSetup(const ScreenKit& kit, const ZrvMaps& maps, Start start)
      : MenuScreen(kit), maps_(maps), start_(std::move(start)) {}

  void open_practice_setup();
  const PracticeChoice& choice() const { return choice_; }

  static constexpr float START_SHARE = 2.5f;  // of the footer, against Back
  // What the screen says about a mode.
  static std::string practice_setup_summary(const ZrvTextCatalog& texts, Mode mode);

 private:
  void add_modes(Control& box);
  void add_maps(Control& box);
  void pick_practice_mode(Mode mode);
  void pick_practice_map(const std::string& map);
  void refresh_practice_setup();
  void show_map();

  const ZrvMaps& maps_;
  const Start start_;
  PracticeChoice choice_;
  NodeRef<Button> start_button_;
  NodeRef<Label> summary_;
};

}  // namespace zrv
